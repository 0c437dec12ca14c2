// How characters look, in all editors: font, size, switches, colors.
import type { LetterCase } from '#types/letter-case.ts';
import { tr } from '#types/tr.ts';
import { type CommandRow, commandTable, withShortcuts } from './command-table.ts';
import { letterCases } from './usual-choices.ts';

/** What a command changes; all else stays as it is. */
export interface FontLook {
  readonly family?: string;
  /** In points. */
  readonly size?: number;
  readonly bold?: boolean;
  readonly italic?: boolean;
  readonly underline?: boolean;
  readonly strike?: boolean;
  readonly script?: 'sub' | 'super' | 'none';
  /** As the ribbon's palette gives it. */
  readonly color?: string;
  readonly highlight?: string;
}

/** What an editor answers about its text. */
export interface FontSource {
  readonly enabled: boolean;
  /** The text can't be raised or marked, as that of charts. */
  readonly isPlain?: boolean;
  /** What can be set where nothing else can. */
  readonly switches?: readonly Switch[];
  /** The look of the selected text; a size or family is missing where it has several. */
  readonly font: FontLook;
  /** `step` is what undo calls it. */
  change(step: string, look: FontLook): void | Promise<void>;
  /** The next larger or smaller usual size. */
  resize(by: 1 | -1): void | Promise<void>;
}

type Switch = 'bold' | 'italic' | 'underline' | 'strike';

const switches: readonly (readonly [id: Switch, label: string, icon: string, shortcut?: string])[] = [
  ['bold', tr('Bold'), 'TextBold', tr('Mod+B ¦keys')],
  ['italic', tr('Italic'), 'TextItalic', tr('Mod+I ¦keys')],
  ['underline', tr('Underline'), 'TextUnderline', tr('Mod+U ¦keys')],
  ['strike', tr('Strikethrough'), 'TextStrikethrough'],
];

const fontRows: readonly CommandRow<FontSource>[] = [
  {
    id: 'font.family',
    label: tr('Font'),
    now: ({ font }) => ({ value: font.family ?? '' }),
    run: (source, family) => (family ? source.change(tr('Font'), { family }) : undefined),
  },
  {
    id: 'font.size',
    label: tr('Font Size'),
    now: ({ font }) => ({ value: font.size === undefined ? '' : String(font.size) }),
    run: (source, value) => {
      const size = Number(value);
      return size >= 1 ? source.change(tr('Font Size'), { size }) : undefined;
    },
  },
  {
    id: 'font.grow',
    label: tr('Increase Font Size'),
    icon: 'FontIncrease',
    shortcut: 'Mod+Shift+> Mod+Shift+.',
    run: source => source.resize(1),
  },
  {
    id: 'font.shrink',
    label: tr('Decrease Font Size'),
    icon: 'FontDecrease',
    shortcut: tr('Mod+Shift+< Mod+Shift+, ¦keys'),
    run: source => source.resize(-1),
  },
  ...switches.map(
    ([name, label, icon, shortcut]): CommandRow<FontSource> => ({
      id: `font.${name}`,
      label,
      icon,
      shortcut,
      now: ({ enabled, switches: own, font }) => ({
        enabled: enabled || own?.includes(name) === true,
        checked: font[name] === true,
      }),
      run: source => source.change(label, { [name]: !source.font[name] }),
    }),
  ),
  {
    id: 'font.color',
    label: tr('Font Color'),
    icon: 'TextColor',
    now: ({ font }) => ({ value: font.color ?? '' }),
    run: (source, color = 'auto') => source.change(tr('Font Color'), { color }),
  },
];

/** What every text has, the cells of a sheet included. */
export const fontCommands = (shortcuts = {}) =>
  commandTable((source: FontSource) => source, withShortcuts(fontRows, shortcuts));

export interface LetterSource extends FontSource {
  /** Makes text look as its surroundings do. */
  clear(): void | Promise<void>;
  /** `next` goes through them in turn. */
  changeCase(to: LetterCase | 'next'): void | Promise<void>;
}

const scripts = [
  ['sub', 'font.subscript', tr('Subscript'), 'TextSubscript', tr('Mod+= ¦keys')],
  ['super', 'font.superscript', tr('Superscript'), 'TextSuperscript', tr('Mod+Shift+Plus Mod+Shift+= ¦keys')],
] as const;

const letterRows: readonly CommandRow<LetterSource>[] = [
  ...scripts.map(
    ([script, id, label, icon, shortcut]): CommandRow<LetterSource> => ({
      id,
      label,
      icon,
      shortcut,
      now: ({ font }) => ({ checked: font.script === script }),
      run: source => source.change(label, { script: source.font.script === script ? 'none' : script }),
    }),
  ),
  {
    id: 'font.highlight',
    label: tr('Text Highlight Color'),
    icon: 'Highlight',
    now: ({ font }) => ({ value: font.highlight ?? 'none' }),
    run: (source, color) => source.change(tr('Highlight'), { highlight: color || 'none' }),
  },
  {
    id: 'font.clear',
    label: tr('Clear All Formatting'),
    icon: 'TextClearFormatting',
    run: source => source.clear(),
  },
  {
    id: 'case.next',
    label: tr('Change Case'),
    shortcut: 'Shift+F3',
    run: source => source.changeCase('next'),
  },
  ...letterCases.map(
    ([to, label]): CommandRow<LetterSource> => ({
      id: `case.${to}`,
      label,
      run: source => source.changeCase(to),
    }),
  ),
];

/** What running text has beyond that, in documents and on slides. */
export const letterCommands = (shortcuts = {}) =>
  commandTable(
    (source: LetterSource) => (source.isPlain ? { ...source, enabled: false } : source),
    withShortcuts(letterRows, shortcuts),
  );
