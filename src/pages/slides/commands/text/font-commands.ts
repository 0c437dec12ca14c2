// How characters look.
import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { CharacterLook } from '#drawing/model/text.ts';
import { command } from '#pages/shared/commands/command.ts';
import { letterCases } from '#pages/shared/commands/usual-choices.ts';
import type { CommandArea } from '#pages/slides/commands/command-list.ts';
import {
  type CharacterChange,
  changeCharacters,
  isPartSelected,
  textLookOf,
} from '#pages/slides/typing/text-format.ts';
import { drawnSize } from '#text/paragraphs/paragraph-spans.ts';
import { tr } from '#types/tr.ts';
import { surroundingsOf } from '#viewer/stage/slide-layers.ts';
import { changeCase } from './change-case.ts';

/** The sizes that growing and shrinking go through. */
const sizes = [
  8, 9, 10, 10.5, 11, 12, 14, 16, 18, 20, 24, 28, 32, 36, 40, 44, 48, 54, 60, 66, 72, 80, 88, 96,
];

/** What makes text look as if nobody had changed it: all that a run may state is taken away. */
const plainLook: Partial<CharacterLook> = {
  bold: false,
  italic: false,
  underline: false,
  strikethrough: false,
  doubleStrikethrough: false,
  baseline: 0,
  letterSpacing: 0,
};

const hasFont = (family: string): Partial<CharacterLook> =>
  ({
    fontName: family,
    themeFontKind: undefined,
    themeFontResolved: undefined,
  }) as Partial<CharacterLook>;

const hasColor = (color: string): Partial<CharacterLook> =>
  ({
    color,
    themeColor: undefined,
    textNoFill: undefined,
    textGradientFill: undefined,
    textPatternFill: undefined,
    textPictureFill: undefined,
  }) as Partial<CharacterLook>;

export const fontCommands: CommandArea = view => {
  const { characters: look, fontScale = 1 } = textLookOf(view) ?? {};
  const enabled = look !== undefined && !view.readOnly;
  const set = (name: string, change: CharacterChange | Partial<CharacterLook>) =>
    changeCharacters(view, name, typeof change === 'function' ? change : () => change);
  const toggle = (
    id: string,
    label: string,
    icon: string,
    isOn: boolean,
    on: Partial<CharacterLook>,
    off: Partial<CharacterLook>,
    shortcut?: string,
  ) =>
    command(id, label, () => set(label, isOn ? off : on), {
      icon,
      checked: isOn,
      enabled,
      ...(shortcut && { shortcut }),
    });
  const { fontSize: size = 18, baseline = 0, underline = false, strikethrough = false } = look ?? {};
  const sized = (name: string, next: (size: number) => number) =>
    set(name, ({ fontSize = size }) => ({ fontSize: Math.min(Math.max(next(fontSize), 1), 4000) }));
  const colors = view.slide ? surroundingsOf(view.deck, view.slide).theme.colors : {};
  return [
    command('font.family', tr('Font'), family => void (family && set(tr('Font'), hasFont(family))), {
      enabled,
      value: look?.fontName ?? '',
    }),
    command(
      'font.size',
      tr('Font Size'),
      value => {
        // The rest of the text goes on shrinking, and what is selected with it.
        const points = Number(value) / (isPartSelected(view) ? fontScale : 1);
        if (points >= 1) set(tr('Font Size'), { fontSize: Math.min(Math.round(points * 10) / 10, 4000) });
      },
      { enabled, value: look ? String(Math.round(drawnSize(look, fontScale) * 10) / 10) : '' },
    ),
    command(
      'font.grow',
      tr('Increase Font Size'),
      () => sized(tr('Font Size'), now => sizes.find(each => each > now) ?? now + 10),
      { enabled, icon: 'FontIncrease', shortcut: 'Mod+Shift+. Mod+Shift+>' },
    ),
    command(
      'font.shrink',
      tr('Decrease Font Size'),
      () => sized(tr('Font Size'), now => sizes.findLast(each => each < now) ?? now - 1),
      { enabled, icon: 'FontDecrease', shortcut: 'Mod+Shift+, Mod+Shift+<' },
    ),
    toggle(
      'font.bold',
      tr('Bold'),
      'TextBold',
      look?.bold === true,
      { bold: true },
      { bold: false },
      'Mod+B',
    ),
    toggle(
      'font.italic',
      tr('Italic'),
      'TextItalic',
      look?.italic === true,
      { italic: true },
      { italic: false },
      'Mod+I',
    ),
    toggle(
      'font.underline',
      tr('Underline'),
      'TextUnderline',
      underline,
      { underline: true, underlineStyle: 'sng' },
      { underline: false },
      'Mod+U',
    ),
    toggle(
      'font.strike',
      tr('Strikethrough'),
      'TextStrikethrough',
      strikethrough,
      { strikethrough: true },
      { strikethrough: false, doubleStrikethrough: false },
    ),
    toggle(
      'font.subscript',
      tr('Subscript'),
      'TextSubscript',
      baseline < 0,
      { baseline: -25 },
      { baseline: 0 },
      'Mod+=',
    ),
    toggle(
      'font.superscript',
      tr('Superscript'),
      'TextSuperscript',
      baseline > 0,
      { baseline: 30 },
      { baseline: 0 },
      'Mod+Shift+= Mod+Shift+Plus',
    ),
    command('font.color', tr('Font Color'), color => void (color && set(tr('Font Color'), hasColor(color))), {
      enabled,
      icon: 'TextColor',
      value: resolveColorText(look?.color, colors) ?? '',
    }),
    command(
      'font.highlight',
      tr('Text Highlight Color'),
      color =>
        set(tr('Highlight'), {
          highlightColor: !color || color === 'none' ? undefined : color,
        } as Partial<CharacterLook>),
      { enabled, icon: 'Highlight', value: resolveColorText(look?.highlightColor, colors) ?? 'none' },
    ),
    command('font.clear', tr('Clear All Formatting'), () => set(tr('Clear Formatting'), plainLook), {
      enabled,
      icon: 'TextClearFormatting',
      shortcut: 'Mod+Space',
    }),
    ...letterCases.map(([mode, label]) =>
      command(`case.${mode}`, label, () => changeCase(view, mode), { enabled }),
    ),
  ];
};
