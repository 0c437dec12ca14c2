// Adds, removes and moves the rows and columns of a table, and merges and splits its cells.

import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened, renamed } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { type CellArea, type CellPosition, holdsCell, overlaps } from './cell-area.ts';
import { areasOf, cellsOf, markArea } from './table-cells.ts';
import { fitFrame, keepOnSlide, tableWidth } from './table-size.ts';

/** A row or column of the new table: the present one that it is, or null for a new one. */
export interface TableLine {
  readonly source: number | null;
}

export interface TableStructure {
  /** All rows as they shall be; missing leaves them. */
  readonly rows?: readonly TableLine[];
  readonly columns?: readonly TableLine[];
  /** Cells of the new table that become one, with the texts of all of them. */
  readonly merge?: CellArea | null;
  /** A merged cell of the new table that becomes single cells again. */
  readonly split?: CellPosition | null;
}

/**
 * Rebuilds a table. What was merged stays merged where it still lies together. Where the width of the slide is told (in
 * EMU), new columns don't push others over its edge.
 */
export function restructureTable(
  table: LosslessNode,
  frame: LosslessNode,
  edit: TableStructure,
  slideWidth = Number.POSITIVE_INFINITY,
): void {
  const widthBefore = tableWidth(table);
  const cells = cellsOf(table);
  const columnCount = Math.max(0, ...cells.map(row => row.length));
  const keep = (count: number): TableLine[] => Array.from({ length: count }, (_, source) => ({ source }));
  const rows = edit.rows ?? keep(cells.length);
  const columns = edit.columns ?? keep(columnCount);
  if (edit.rows || edit.columns) rebuild(table, cells, rows, columns);
  const now = cellsOf(table);
  if (edit.split) splitCell(now, edit.split);
  if (edit.merge) mergeCells(now, edit.merge);
  if (edit.columns) keepOnSlide(table, frame, widthBefore, slideWidth);
  if (edit.rows || edit.columns) fitFrame(table, frame);
}

/** For each new line the present one that it takes its look from. */
function models(lines: readonly TableLine[], count: number): number[] {
  const outside = lines.find(({ source }) => source !== null && source >= count);
  if (outside !== undefined) throw new Error(`The table has no row or column ${outside.source}`);
  const first = lines.find(line => line.source !== null)?.source ?? 0;
  let last = first;
  return lines.map(({ source }) => {
    last = source ?? last;
    return last;
  });
}

function rebuild(
  table: LosslessNode,
  cells: readonly (readonly LosslessNode[])[],
  rows: readonly TableLine[],
  columns: readonly TableLine[],
): void {
  if (rows.length === 0 || columns.length === 0) throw new Error('A table needs a row and a column');
  const grid = first(table, 'tblGrid');
  const oldRows = elements(table, 'tr');
  const oldColumns = grid ? elements(grid, 'gridCol') : [];
  const rowModels = models(rows, oldRows.length);
  const columnModels = models(columns, cells[0]?.length ?? 0);
  const areas = areasAfter(areasOf(cells), rows, columns);
  const made = rows.map(({ source: row }, rowIndex) =>
    columns.map(({ source: column }, columnIndex) => {
      const model = cells[rowModels[rowIndex]!]?.[columnModels[columnIndex]!] ?? create('a:tc');
      return row === null || column === null ? emptiedCell(model) : cloneTree(model);
    }),
  );
  for (const { area, origin } of areas) {
    // The text of a merged cell outlives the row or column that held it.
    const source = cells[origin.row]?.[origin.column];
    const body = source && first(source, 'txBody');
    const target = made[area.row]![area.column]!;
    const isMerged = area.rows * area.columns > 1;
    if (isMerged && body && first(target, 'txBody')) setBody(target, cloneTree(body));
    markArea(made, area);
  }
  const written = made.map((cellsOfRow, index) => {
    const model = oldRows[rowModels[index]!]!;
    const row = cloneTree(model);
    row.children = row.children.filter(each => typeof each !== 'string' && !hasLocalName(each, 'tc'));
    if (rows[index]!.source === null) removeChildren(row, 'extLst');
    opened(row).children.unshift(...cellsOfRow);
    return row;
  });
  if (grid !== undefined && oldColumns.length > 0) {
    grid.children = columns.map(({ source }, index) => {
      const column = cloneTree(oldColumns[columnModels[index]!] ?? oldColumns.at(-1)!);
      if (source === null) removeChildren(column, 'extLst');
      return column;
    });
  }
  const place = table.children.indexOf(oldRows[0]!);
  const gone = new Set<LosslessNode | string>(oldRows);
  table.children = [
    ...table.children.slice(0, place),
    ...written,
    ...table.children.slice(place).filter(each => !gone.has(each)),
  ];
}

/** The merged areas in the new table, each with the place of its text in the old one. */
function areasAfter(
  areas: readonly CellArea[],
  rows: readonly TableLine[],
  columns: readonly TableLine[],
): { readonly area: CellArea; readonly origin: CellPosition }[] {
  const places = new Map<string, { area: CellArea; origin: CellPosition }>();
  rows.forEach((_, row) => {
    columns.forEach((_, column) => {
      const origin = { row: -1, column: -1 };
      places.set(`${row}/${column}`, { area: { row, column, rows: 1, columns: 1 }, origin });
    });
  });
  for (const area of areas) {
    if (area.rows * area.columns === 1) continue;
    const [down, across] = [within(rows, area.row, area.rows), within(columns, area.column, area.columns)];
    if (down === undefined || across === undefined) continue;
    for (let row = down.start; row < down.end; row++)
      for (let column = across.start; column < across.end; column++) places.delete(`${row}/${column}`);
    places.set(`${down.start}/${across.start}`, {
      area: {
        row: down.start,
        column: across.start,
        rows: down.end - down.start,
        columns: across.end - across.start,
      },
      origin: { row: area.row, column: area.column },
    });
  }
  return [...places.values()];
}

/** Where the lines of an area lie now, new ones among them included; nothing when they no longer lie together. */
function within(
  lines: readonly TableLine[],
  from: number,
  count: number,
): { readonly start: number; readonly end: number } | undefined {
  const isIn = ({ source }: TableLine) => source !== null && source >= from && source < from + count;
  const start = lines.findIndex(isIn);
  const end = lines.findLastIndex(isIn) + 1;
  if (start < 0) return undefined;
  const isTogether = lines.slice(start, end).every(line => line.source === null || isIn(line));
  return isTogether ? { start, end } : undefined;
}

/** A cell that looks like another and holds no text. */
function emptiedCell(cell: LosslessNode): LosslessNode {
  const copy = cloneTree(cell);
  for (const name of ['gridSpan', 'rowSpan', 'hMerge', 'vMerge', 'id']) removeAttribute(copy, name);
  const body = first(copy, 'txBody');
  if (body !== undefined) emptyBody(body);
  return copy;
}

/** One empty paragraph, set as the first was, that remembers how its text looked. */
function emptyBody(body: LosslessNode): void {
  const paragraphs = elements(body, 'p');
  const properties = first(paragraphs[0], 'pPr');
  const [run] = paragraphs[0] ? walk(paragraphs[0], 'rPr') : [];
  // The end of a paragraph often keeps an older look than its text.
  const mark = run ? renamed(run, 'endParaRPr') : first(paragraphs.at(-1), 'endParaRPr');
  if (run && mark) removeAttribute(mark, 'err');
  const content = [properties, mark].filter(each => each !== undefined).map(cloneTree);
  const at = paragraphs[0] ? body.children.indexOf(paragraphs[0]) : body.children.length;
  const gone = new Set<LosslessNode | string>(paragraphs);
  const rest = body.children.filter(each => !gone.has(each));
  opened(body).children = [...rest.slice(0, at), create('a:p', {}, content), ...rest.slice(at)];
}

function setBody(cell: LosslessNode, body: LosslessNode): void {
  const old = cell.children.findIndex(each => typeof each !== 'string' && hasLocalName(each, 'txBody'));
  if (old >= 0) cell.children[old] = body;
  else setChild(cell, body);
}

function splitCell(cells: readonly (readonly LosslessNode[])[], at: CellPosition): void {
  const area = areasOf(cells).find(each => holdsCell(each, at));
  if (area === undefined) throw new Error(`The table has no cell r${at.row}c${at.column}`);
  for (let row = area.row; row < area.row + area.rows; row++)
    for (let column = area.column; column < area.column + area.columns; column++)
      markArea(cells, { row, column, rows: 1, columns: 1 });
}

/** The texts of all cells come together in the first; areas that the new one cuts are split before. */
function mergeCells(cells: readonly (readonly LosslessNode[])[], area: CellArea): void {
  const members = cells.flatMap((row, rowIndex) =>
    row.filter((_, column) => holdsCell(area, { row: rowIndex, column })),
  );
  if (members.length !== area.rows * area.columns)
    throw new Error('The cells to be merged are not all there');
  for (const each of areasOf(cells)) {
    const last = { row: each.row + each.rows - 1, column: each.column + each.columns - 1 };
    const isWithin = holdsCell(area, each) && holdsCell(area, last);
    if (!isWithin && overlaps(area, each)) splitCell(cells, each);
  }
  const [origin, ...others] = members;
  const paragraphs = members
    .flatMap(cell => elements(first(cell, 'txBody') ?? create('a:txBody'), 'p'))
    .filter(paragraph => walk(paragraph, 't').some(text => text.children.length > 0));
  const body = first(origin, 'txBody');
  if (body !== undefined && paragraphs.length > 0) {
    const rest = body.children.filter(each => typeof each === 'string' || !hasLocalName(each, 'p'));
    opened(body).children = [...rest, ...paragraphs.map(cloneTree)];
  }
  for (const cell of others) {
    const text = first(cell, 'txBody');
    if (text !== undefined) emptyBody(text);
  }
  markArea(cells, area);
}

/** The look of a table as a whole. */
export interface TableProperties {
  readonly firstRow?: boolean;
  readonly lastRow?: boolean;
  readonly firstCol?: boolean;
  readonly lastCol?: boolean;
  readonly bandRow?: boolean;
  readonly bandCol?: boolean;
  readonly rtl?: boolean;
  readonly tableStyleId?: string | null;
}

/** Switches the parts of a table's style on and off, or gives it another style. */
export function writeTableProperties(table: LosslessNode, change: TableProperties): void {
  let properties = first(table, 'tblPr');
  if (properties === undefined) {
    properties = create('a:tblPr');
    opened(table).children.unshift(properties);
  }
  const { tableStyleId, ...flags } = change;
  for (const [name, on] of Object.entries(flags)) {
    if (on && attribute(properties, name) !== '1') setAttribute(properties, name, '1');
    else if (on === false) removeAttribute(properties, name);
  }
  if (tableStyleId === null) removeChildren(properties, 'tableStyleId');
  else if (tableStyleId !== undefined) setChild(properties, create('a:tableStyleId', {}, [tableStyleId]));
}
