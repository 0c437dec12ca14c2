// A table that is made anew keeps what somebody did to the look of its rows, columns and cells.
import { cloneTree, opened } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { gridWidths, setGridWidths } from '#docx/edit/tables/grid/column-widths.ts';
import { cellSpan, rowCells, tableRows } from '#docx/edit/tables/grid/table-grid.ts';

/** How cells are joined follows the new table; further rows look like those above them. */
export function keepTableLooks(old: LosslessNode, made: LosslessNode, prefix: string): void {
  take(old, made, 'tblPr');
  const widths = gridWidths(old);
  const own = gridWidths(made);
  const formerColumn = formerColumns(tableRows(old)[0], tableRows(made)[0]);
  setGridWidths(
    made,
    own.map((width, at) => widths[formerColumn(at)] ?? width),
    prefix,
  );
  for (const [row, before] of formerRows(tableRows(old), tableRows(made))) {
    take(before, row, 'trPr');
    const cells = rowCells(before);
    for (const [index, cell] of rowCells(row).entries()) {
      const like = cells[Math.min(formerColumn(index), cells.length - 1)];
      if (like && cellSpan(like) === cellSpan(cell)) keepCellLook(like, cell);
    }
  }
}

const textOf = (cell: LosslessNode | undefined) => walk(cell, 't').map(textContent).join('').trim();

/** With as many columns as before, each has its place; else they are known by their headers. */
function formerColumns(
  old: LosslessNode | undefined,
  made: LosslessNode | undefined,
): (column: number) => number {
  const [before, now] = [old, made].map(row => (row ? rowCells(row).map(textOf) : []));
  if (before!.length === now!.length) return column => column;
  return column => {
    const found = before!.indexOf(now![column] ?? '');
    return found < 0 ? column : found;
  };
}

/**
 * With as many rows as before, each has its place; else they are known by their first cells, and the last one by being the
 * last.
 */
function formerRows(
  old: readonly LosslessNode[],
  made: readonly LosslessNode[],
): readonly (readonly [row: LosslessNode, before: LosslessNode])[] {
  const nameOf = (row: LosslessNode) => textOf(rowCells(row)[0]);
  const named = new Map(old.map(row => [nameOf(row), row]));
  let above: LosslessNode | undefined;
  return made.flatMap((row, at) => {
    const isHeaded = at === 1 && above === old[0];
    const own = old.length === made.length ? old[at] : named.get(nameOf(row));
    const like = at === made.length - 1 ? old.at(-1) : isHeaded ? old[1] : undefined;
    above = own ?? like ?? above ?? old[0];
    return above ? [[row, above] as const] : [];
  });
}

const JOINS = ['tcW', 'gridSpan', 'vMerge', 'hMerge'];

function keepCellLook(old: LosslessNode, cell: LosslessNode): void {
  const own = elements(first(cell, 'tcPr') ?? cell).filter(each => anyLocalName(each, JOINS));
  take(old, cell, 'tcPr');
  const properties = first(cell, 'tcPr');
  if (properties) {
    const looks = elements(properties).filter(each => !anyLocalName(each, JOINS));
    opened(properties).children = [...own, ...looks];
  }
  const like = walk(old, 'p')[0];
  const look = first(
    walk(old, 'r').find(run => first(run, 't')),
    'rPr',
  );
  for (const paragraph of elements(cell, 'p')) {
    if (like) take(like, paragraph, 'pPr');
    for (const run of walk(paragraph, 'r')) {
      const { children } = opened(run);
      run.children = [
        ...(look ? [cloneTree(look)] : []),
        ...children.filter(each => typeof each === 'string' || !hasLocalName(each, 'rPr')),
      ];
    }
  }
}

/** Properties come first in what they describe. */
function take(from: LosslessNode, to: LosslessNode, name: string): void {
  const properties = first(from, name);
  const rest = opened(to).children.filter(each => typeof each === 'string' || !hasLocalName(each, name));
  to.children = [...(properties ? [cloneTree(properties)] : []), ...rest];
}
