// How text looks: font, size, switches, colors.
import type { TextFormat } from '#docx/edit/format/format-at.ts';
import type { TextLook } from '#docx/edit/format/text-look.ts';
import { command } from '#pages/shared/commands/command.ts';
import { letterCases } from '#pages/shared/commands/usual-choices.ts';
import type { CommandArea } from '#pages/word/commands/command-list.ts';
import { tr } from '#types/tr.ts';
import { nearestHighlight } from './highlight-colors.ts';

/** The sizes that growing and shrinking go through. */
const sizes = [8, 9, 10, 10.5, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48, 72];

export const fontCommands: CommandArea = (view, { text }) => {
  const { format } = view;
  const enabled = !view.readOnly;
  const toggle = (
    id: string,
    label: string,
    icon: string,
    isOn: boolean,
    change: (on: boolean) => TextLook,
    look: Partial<TextFormat>,
    shortcut?: string,
  ) =>
    command(id, label, () => format.choose(change(!isOn), look), {
      icon,
      checked: isOn,
      enabled,
      ...(shortcut && { shortcut }),
    });
  const size = text.size ?? 11;
  const resize = (points: number) => {
    const size = Math.min(Math.max(Math.round(points * 2) / 2, 1), 1638);
    format.choose({ size }, { size });
  };
  const bigger = sizes.find(each => each > size) ?? size + 10;
  const smaller = sizes.findLast(each => each < size) ?? size - 1;
  return [
    command(
      'font.family',
      tr('Font'),
      family => {
        if (family) format.choose({ family }, { family });
      },
      { enabled, value: text.family ?? '' },
    ),
    command('font.size', tr('Font Size'), value => resize(Number(value) || size), {
      enabled,
      value: text.size === undefined ? '' : String(text.size),
    }),
    command('font.grow', tr('Increase Font Size'), () => resize(bigger), {
      enabled,
      icon: 'FontIncrease',
      shortcut: 'Mod+Shift+> Mod+Shift+.',
    }),
    command('font.shrink', tr('Decrease Font Size'), () => resize(smaller), {
      enabled,
      icon: 'FontDecrease',
      shortcut: 'Mod+Shift+< Mod+Shift+,',
    }),
    toggle(
      'font.bold',
      tr('Bold'),
      'TextBold',
      text.bold,
      on => ({ bold: on }),
      { bold: !text.bold },
      'Mod+B',
    ),
    toggle(
      'font.italic',
      tr('Italic'),
      'TextItalic',
      text.italic,
      on => ({ italic: on }),
      { italic: !text.italic },
      'Mod+I',
    ),
    toggle(
      'font.underline',
      tr('Underline'),
      'TextUnderline',
      text.underline,
      on => ({ underline: on ? 'single' : 'none' }),
      { underline: !text.underline },
      'Mod+U',
    ),
    toggle('font.strike', tr('Strikethrough'), 'TextStrikethrough', text.strike, on => ({ strike: on }), {
      strike: !text.strike,
    }),
    toggle(
      'font.subscript',
      tr('Subscript'),
      'TextSubscript',
      text.verticalAlign === 'subscript',
      on => ({ subscript: on }),
      { verticalAlign: text.verticalAlign === 'subscript' ? 'baseline' : 'subscript' },
      'Mod+=',
    ),
    toggle(
      'font.superscript',
      tr('Superscript'),
      'TextSuperscript',
      text.verticalAlign === 'superscript',
      on => ({ superscript: on }),
      { verticalAlign: text.verticalAlign === 'superscript' ? 'baseline' : 'superscript' },
      'Mod+Shift+Plus Mod+Shift+=',
    ),
    command(
      'font.color',
      tr('Font Color'),
      value => {
        const color = value ?? 'auto';
        format.choose({ color }, { color: color.split(':').at(-1)! });
      },
      { enabled, icon: 'TextColor', value: text.color },
    ),
    command(
      'font.highlight',
      tr('Text Highlight Color'),
      value => {
        const name = !value || value === 'none' ? undefined : nearestHighlight(value);
        format.choose({ highlight: name ?? 'none' }, { highlight: name ?? 'none' });
      },
      { enabled, icon: 'Highlight', value: text.highlight },
    ),
    command(
      'font.clear',
      tr('Clear All Formatting'),
      () => view.apply({ op: 'clear_formatting', what: 'all' }),
      { enabled, icon: 'TextClearFormatting' },
    ),
    command('font.plain', tr('No Character Style'), () =>
      view.apply({ op: 'format_text', characterStyle: '' }),
    ),
    ...letterCases.map(([mode, label]) =>
      command(`case.${mode}`, label, () => view.apply({ op: 'change_case', to: mode }), { enabled }),
    ),
  ];
};
