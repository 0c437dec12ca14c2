// Tables in documents and on slides: their rows, columns and cells. The look of their parts also serves those of sheets.
import { tr } from '#types/tr.ts';
import { boxed, type CommandRow, commandTable, withShortcuts } from './command-table.ts';
import type { RibbonGroup } from './ribbon.ts';
import { rows, toggle } from './ribbon-controls.ts';

/**
 * The order counts: `tablePartGroup` puts the first three before `rows` and the others after it,
 * so a part added at the top moves `bandedRows` into the second half. `TablePart` is drawn from
 * the first entries, which `as const` keeps literal; a new part therefore also becomes a key that
 * each `TableStyleSource` must answer for.
 */
const parts = [
  ['headerRow', tr('Header Row')],
  ['totalRow', tr('Total Row')],
  ['bandedRows', tr('Banded Rows')],
  ['firstColumn', tr('First Column')],
  ['lastColumn', tr('Last Column')],
  ['bandedColumns', tr('Banded Columns')],
] as const;

/** What a table's style may make look different. */
export type TablePart = (typeof parts)[number][0];

export interface TableStyleSource {
  readonly enabled: boolean;
  readonly parts: Readonly<Record<TablePart, boolean>>;
  showPart(part: TablePart, on: boolean): void | Promise<void>;
}

/**
 * The ids, such as `table.headerRow`, are built once more in `tablePartGroup`; both must follow
 * the same pattern, or a toggle names a command that isn't there.
 */
const partRows = parts.map(
  ([part, label]): CommandRow<TableStyleSource> => ({
    id: `table.${part}`,
    label,
    now: source => boxed(source.parts[part]),
    // Hands over the opposite of what the source says at that moment: with `parts.totalRow` true,
    // this calls `showPart('totalRow', false)`.
    run: source => source.showPart(part, !source.parts[part]),
  }),
);

/**
 * The source serves as its own facts. It is a function, as each caller may bring shortcuts of its
 * own; without them it gets an empty object.
 */
export const tablePartCommands = (shortcuts = {}) =>
  commandTable((source: TableStyleSource | undefined) => source, withShortcuts(partRows, shortcuts));

export const tablePartGroup: RibbonGroup = {
  label: tr('Table Style Options'),
  controls: [
    ...parts.slice(0, 3).map(([part]) => toggle(`table.${part}`, true)),
    rows,
    ...parts.slice(3).map(([part]) => toggle(`table.${part}`, true)),
  ],
};

export interface TableLinesSource {
  readonly enabled: boolean;
  /** Cells are selected, or the caret stands in one. */
  readonly inCells: boolean;
  readonly canMerge: boolean;
  insertLines(step: string, side: 'above' | 'below' | 'left' | 'right'): void | Promise<void>;
  deleteLines(step: string, axis: 'rows' | 'columns'): void | Promise<void>;
  merge(step: string): void | Promise<void>;
  /** Makes the selected ones alike in size. */
  distribute(step: string, axis: 'rows' | 'columns'): void | Promise<void>;
}

/**
 * What `now` gives is spread over the default state in `stateOf` and replaces its `enabled`. The
 * source's own `enabled` must therefore be asked again here, or the caret in a cell would be
 * enough to switch the command on.
 */
const ofCells = ({ enabled, inCells }: TableLinesSource) => ({ enabled: enabled && inCells });

/**
 * Id, label, icon and side. The ids get `table.` before them, and the side goes to the source as
 * it stands: `rowAbove` becomes `table.rowAbove` and calls `insertLines` with `above`.
 */
const insertions = [
  ['rowAbove', tr('Insert Above'), 'TableStackAbove', 'above'],
  ['rowBelow', tr('Insert Below'), 'TableStackBelow', 'below'],
  ['columnLeft', tr('Insert Left'), 'TableStackLeft', 'left'],
  ['columnRight', tr('Insert Right'), 'TableStackRight', 'right'],
] as const;

export const tableLineCommands = commandTable(
  (source: TableLinesSource | undefined) => source,
  [
    ...insertions.map(
      ([id, label, icon, side]): CommandRow<TableLinesSource> => ({
        id: `table.${id}`,
        label,
        icon,
        now: ofCells,
        // The translated label is also the name of the step.
        run: source => source.insertLines(label, side),
      }),
    ),
    {
      id: 'table.deleteRows',
      label: tr('Delete Rows'),
      icon: 'TableDeleteRow',
      now: ofCells,
      run: source => source.deleteLines(tr('Delete Rows'), 'rows'),
    },
    {
      id: 'table.deleteColumns',
      label: tr('Delete Columns'),
      icon: 'TableDeleteColumn',
      now: ofCells,
      run: source => source.deleteLines(tr('Delete Columns'), 'columns'),
    },
    {
      id: 'table.merge',
      label: tr('Merge Cells'),
      icon: 'TableCellsMerge',
      // `canMerge` alone isn't enough: all three must hold.
      now: ({ enabled, inCells, canMerge }) => ({ enabled: enabled && inCells && canMerge }),
      run: source => source.merge(tr('Merge Cells')),
    },
    {
      id: 'table.distributeRows',
      label: tr('Distribute Rows'),
      icon: 'TableResizeRow',
      // Having no `now`, this row is left with the default of `stateOf`, which looks at `enabled`
      // and not at `inCells`.
      run: source => source.distribute(tr('Distribute Rows'), 'rows'),
    },
    {
      id: 'table.distributeColumns',
      label: tr('Distribute Columns'),
      icon: 'TableResizeColumn',
      run: source => source.distribute(tr('Distribute Columns'), 'columns'),
    },
  ],
);
