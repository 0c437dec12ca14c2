// How wide columns are and how high rows, and what the table says of itself.
import { attribute } from '#core/lossless/attributes.ts';
import { opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { gridWidths, setGridWidths, sum, writeGrid } from '#docx/edit/tables/grid/column-widths.ts';
import { tableRows } from '#docx/edit/tables/grid/table-grid.ts';
import { columnWidthAt } from '#docx/edit/tables/grid/text-width.ts';
import type { Margins } from '#docx/model/table.ts';
import { type TableEdit, tableCommand } from './table-command.ts';

const twips = (points: number) => Math.max(1, Math.round(points * 20));

/**
 * The widths of the columns. What pages show of a table that fits its text may differ from what is stored: a person who
 * changes one column expects the others to stay as they are seen.
 */
function seenWidths(table: LosslessNode, shown: readonly number[] | undefined): number[] {
  const stored = gridWidths(table);
  return shown?.length === stored.length ? shown.map(twips) : stored;
}

/** All columns that the selection touches, in points. `shown` is what the page makes of the columns now. */
export const setColumnWidth = (points: number, shown?: readonly number[]): WordCommand =>
  tableCommand(({ table, area, prefix }) => {
    const widths = seenWidths(table, shown).map((width, column) =>
      column >= area.columnStart && column <= area.columnEnd ? twips(points) : width,
    );
    fixLayout(table, prefix);
    setWidths(table, widths, prefix);
    return undefined;
  });

/** Writes widths that a person chose. A table that takes a share of the page has a width of its own from now on. */
function setWidths(table: LosslessNode, widths: readonly number[], prefix: string): void {
  const before = sum(gridWidths(table));
  const properties = ensure(table, `${prefix}:tblPr`);
  const isShare = attribute(first(properties, 'tblW'), 'type') === 'pct';
  if (isShare && Math.abs(sum(widths) - before) > 20)
    setProperty(properties, `${prefix}:tblW`, { [`${prefix}:w`]: 0, [`${prefix}:type`]: 'dxa' });
  setGridWidths(table, widths, prefix);
}

/**
 * Moves the edge behind a column of the table around a paragraph. The column beyond it gives or takes the room;
 * behind the last one the table grows.
 */
export const moveColumnEdge = (
  column: number,
  points: number,
  paragraph?: number,
  shown?: readonly number[],
): WordCommand =>
  tableCommand(({ table, prefix }) => {
    const widths = seenWidths(table, shown);
    const by = Math.round(points * 20);
    const [own, next] = [widths[column]!, widths[column + 1]];
    const most = next === undefined ? Number.POSITIVE_INFINITY : Math.max(0, next - leastColumn);
    const moved = Math.min(Math.max(by, Math.min(0, leastColumn - own)), most);
    widths[column] = own + moved;
    if (next !== undefined) widths[column + 1] = next - moved;
    fixLayout(table, prefix);
    setWidths(table, widths, prefix);
    return undefined;
  }, paragraph);

/** In twips; a narrower column could hardly be pulled again. */
const leastColumn = 60;

/** Widths that a person has set aren't fitted to the text any more. */
function fixLayout(table: LosslessNode, prefix: string): void {
  setProperty(ensure(table, `${prefix}:tblPr`), `${prefix}:tblLayout`, { [`${prefix}:type`]: 'fixed' });
}

/** The least height of the selected rows in points; 0 leaves it to their text. */
export const setRowHeight = (points: number, rule: 'atLeast' | 'exact' = 'atLeast'): WordCommand =>
  tableCommand(table => {
    for (const row of selectedRows(table)) writeHeight(row, points, rule, table.prefix);
    return undefined;
  });

/** The same for one row of the table around a paragraph, by its number. */
export const setHeightOfRow = (row: number, points: number, paragraph?: number): WordCommand =>
  tableCommand(({ table, prefix }) => {
    const node = tableRows(table)[row];
    if (node) writeHeight(node, points, 'atLeast', prefix);
    return undefined;
  }, paragraph);

const selectedRows = ({ table, area }: TableEdit): LosslessNode[] =>
  tableRows(table).slice(area.rowStart, area.rowEnd + 1);

function writeHeight(row: LosslessNode, points: number, rule: 'atLeast' | 'exact', prefix: string): void {
  const says =
    points > 0
      ? { [`${prefix}:val`]: twips(points), ...(rule === 'exact' && { [`${prefix}:hRule`]: rule }) }
      : null;
  setProperty(ensure(row, `${prefix}:trPr`), `${prefix}:trHeight`, says);
}

/** The selected columns share their room evenly. */
export const distributeColumns = (shown?: readonly number[]): WordCommand =>
  tableCommand(({ table, area, prefix }) => {
    const widths = seenWidths(table, shown);
    const { columnStart, columnEnd } = area;
    const isOne = columnStart === columnEnd;
    const [from, to] = isOne ? [0, widths.length] : [columnStart, columnEnd + 1];
    const share = sum(widths.slice(from, to)) / (to - from);
    fixLayout(table, prefix);
    setGridWidths(
      table,
      widths.map((width, column) => (column >= from && column < to ? share : width)),
      prefix,
    );
    return undefined;
  });

/** The selected rows get this height, that of the highest of them; a caret means all rows. */
export const distributeRows = (points: number): WordCommand =>
  tableCommand(table => {
    const { area } = table;
    const rows = area.rowStart === area.rowEnd ? tableRows(table.table) : selectedRows(table);
    for (const row of rows) writeHeight(row, points, 'atLeast', table.prefix);
    return undefined;
  });

export type TableFit = 'contents' | 'window' | 'fixed';

/** Columns follow their text, the page, or stay as they are. */
export const fitTable = (fit: TableFit): WordCommand =>
  tableCommand(({ edit, table, prefix, stored }) => {
    const name = (local: string) => `${prefix}:${local}`;
    const properties = ensure(table, name('tblPr'));
    const layout = fit === 'fixed' ? 'fixed' : 'autofit';
    setProperty(properties, name('tblLayout'), layout === 'fixed' ? { [name('type')]: layout } : null);
    if (fit === 'fixed') return undefined;
    if (fit === 'window') {
      const widths = gridWidths(table);
      const scale = (columnWidthAt(edit.document, stored.paragraph) * 20) / sum(widths);
      setGridWidths(
        table,
        widths.map(width => Math.max(1, width * scale)),
        prefix,
      );
    }
    const width = fit === 'window' ? { w: 5000, type: 'pct' } : { w: 0, type: 'auto' };
    setProperty(properties, name('tblW'), { [name('w')]: width.w, [name('type')]: width.type });
    if (fit === 'window') return undefined;
    // Without widths of their own, cells are as wide as their text asks for.
    for (const row of tableRows(table))
      for (const cell of elements(row, 'tc'))
        setProperty(ensure(cell, name('tcPr')), name('tcW'), { [name('w')]: 0, [name('type')]: 'auto' });
    return undefined;
  });

/** Stores the widths that the page gave the columns of a table that fits its text, in points. */
export const keepShownGrid = (shown: readonly number[] | undefined): WordCommand =>
  tableCommand(({ table, prefix }) => {
    writeGrid(table, seenWidths(table, shown), prefix);
    return undefined;
  });

/**
 * The table's first row stands again at the top of each page, and those that are selected together with it; a second
 * time, none does.
 */
export const repeatHeaderRows: WordCommand = tableCommand(({ table, area, prefix }) => {
  const rows = tableRows(table);
  const isOn = isHeaderRow(rows[0]!);
  const last = area.rowStart === 0 ? area.rowEnd : 0;
  for (const row of isOn ? rows : rows.slice(0, last + 1))
    setProperty(ensure(row, `${prefix}:trPr`), `${prefix}:tblHeader`, isOn ? null : {});
  return undefined;
});

export function isHeaderRow(row: LosslessNode): boolean {
  const mark = first(first(row, 'trPr'), 'tblHeader');
  return mark !== undefined && !/^(?:0|false|off)$/.test(attribute(mark, 'val') ?? '');
}

/** Whether the selected rows may break across pages. */
export const breakRows = (may: boolean): WordCommand =>
  tableCommand(table => {
    for (const row of selectedRows(table))
      setProperty(ensure(row, `${table.prefix}:trPr`), `${table.prefix}:cantSplit`, may ? null : {});
    return undefined;
  });

/** Where the table stands between the margins. */
export const alignTable = (side: 'left' | 'center' | 'right'): WordCommand =>
  tableCommand(({ table, prefix }) => {
    const properties = ensure(table, `${prefix}:tblPr`);
    setProperty(properties, `${prefix}:jc`, side === 'left' ? null : { [`${prefix}:val`]: side });
    if (side !== 'left') setProperty(properties, `${prefix}:tblInd`, null);
    return undefined;
  });

/** In points; the columns keep their shares. */
export const setTableWidth = (points: number): WordCommand => resizeTable(points, []);

/** The same for the table around a paragraph, with the least heights of its first rows. */
export const resizeTable = (width: number, heights: readonly number[], paragraph?: number): WordCommand =>
  tableCommand(({ table, prefix }) => {
    const widths = gridWidths(table);
    const scale = twips(width) / sum(widths);
    const properties = ensure(table, `${prefix}:tblPr`);
    setProperty(properties, `${prefix}:tblW`, { [`${prefix}:w`]: twips(width), [`${prefix}:type`]: 'dxa' });
    setGridWidths(
      table,
      widths.map(each => Math.max(1, each * scale)),
      prefix,
    );
    const rows = tableRows(table);
    for (const [row, height] of heights.entries())
      if (rows[row]) writeHeight(rows[row], height, 'atLeast', prefix);
    return undefined;
  }, paragraph);

/** How far text keeps from its cell's edges, in points; sides that are left out stay as they are. */
export const setCellMargins = (margins: Partial<Margins>): WordCommand =>
  tableCommand(({ table, prefix }) => {
    const holder = opened(ensure(ensure(table, `${prefix}:tblPr`), `${prefix}:tblCellMar`));
    for (const [side, points] of Object.entries(margins))
      setProperty(holder, `${prefix}:${side}`, {
        [`${prefix}:w`]: Math.round(points * 20),
        [`${prefix}:type`]: 'dxa',
      });
    return undefined;
  });

/** From the left margin to the table, in points. */
export const indentTable = (points: number): WordCommand =>
  tableCommand(({ table, prefix }) => {
    const says = { [`${prefix}:w`]: Math.round(points * 20), [`${prefix}:type`]: 'dxa' };
    setProperty(ensure(table, `${prefix}:tblPr`), `${prefix}:tblInd`, says);
    return undefined;
  });
