// How paragraphs are set, in documents, on slides and, as far as alignment goes, in cells.
import { tr } from '#types/tr.ts';
import { type CommandRow, commandTable, withShortcuts } from './command-table.ts';

export type Alignment = 'left' | 'center' | 'right' | 'justify';

export interface AlignSource {
  readonly enabled: boolean;
  readonly align: string | undefined;
  /** `step` is what undo calls it. */
  setAlign(step: string, align: Alignment): void | Promise<void>;
}

const alignments = [
  ['left', tr('Align Left'), 'TextAlignLeft'],
  ['center', tr('Center'), 'TextAlignCenter'],
  ['right', tr('Align Right'), 'TextAlignRight'],
  ['justify', tr('Justify'), 'TextAlignJustify'],
] as const;

const alignRows = alignments.map(
  ([align, label, icon]): CommandRow<AlignSource> => ({
    id: `align.${align}`,
    label,
    icon,
    now: source => ({ checked: source.align === align }),
    run: source => source.setAlign(label, align),
  }),
);

/** The keys of running text; in cells they have other meanings. */
export const alignKeys = {
  'align.left': 'Mod+L',
  'align.center': 'Mod+E',
  'align.right': 'Mod+R',
  'align.justify': 'Mod+J',
};

export const alignCommands = (shortcuts = {}) =>
  commandTable((source: AlignSource) => source, withShortcuts(alignRows, shortcuts));

export type ListKind = 'bullet' | 'number';

export interface ListSource {
  readonly enabled: boolean;
  /** The kind of list that the paragraph with the caret belongs to. */
  readonly list: ListKind | undefined;
  toggleList(kind: ListKind): void | Promise<void>;
}

export const listCommands = commandTable(
  (source: ListSource) => source,
  [
    {
      id: 'list.bullet',
      label: tr('Bullets'),
      icon: 'TextBulletList',
      shortcut: 'Mod+Shift+L',
      now: ({ list }) => ({ checked: list === 'bullet' }),
      run: source => source.toggleList('bullet'),
    },
    {
      id: 'list.number',
      label: tr('Numbering'),
      icon: 'TextNumberListLtr',
      now: ({ list }) => ({ checked: list === 'number' }),
      run: source => source.toggleList('number'),
    },
  ],
);
