// New tables: empty ones, and those made of text.
import { cloneTree, creator } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { setProperty } from '#core/lossless/properties.ts';
import { textStyleBehind } from '#docx/edit/clipboard/looks/look-of-neighbors.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { tableRows } from '#docx/edit/tables/grid/table-grid.ts';
import { textWidthAt } from '#docx/edit/tables/grid/text-width.ts';
import { markInserted } from '#docx/edit/tables/tracking/tracked-parts.ts';
import { lookBeside } from '#docx/edit/text/look-beside.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { withoutRowsAtEnds } from '#docx/edit/typing/rows-at-ends.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { tableBorders } from './borders.ts';
import { cellsSelected } from './table-command.ts';

/**
 * Builds a table as markup and puts it into the document in place of the selection. The text
 * width, paragraph style and look are read at the start of the range first, then `createTable`
 * checks the counts and returns a table that belongs to no document yet. Its paragraphs take on
 * that style and look and its rows are marked as inserted, before `putTable` replaces the range
 * and sets the table above the caret's paragraph. The column limit also guards cells that are
 * split elsewhere.
 */
export const mostRows = 32767;
export const mostColumns = 63;

/** What Word can't open isn't written. */
export function assertColumns(count: number): void {
  // Only the upper bound is checked: 63 passes, 64 throws.
  if (count > mostColumns)
    throw new UserFacingError(tr('A table has at most {count} columns.', { count: mostColumns }));
}

/** A table with lines around every cell; `width` is in points. */
export function createTable(rows: number, columns: number, width: number, prefix: string): LosslessNode {
  const isCount = (count: number, most: number) => Number.isInteger(count) && count >= 1 && count <= most;
  if (!isCount(rows, mostRows) || !isCount(columns, mostColumns))
    throw new UserFacingError(tr('A table has 1 to 63 columns and 1 to 32767 rows.'));
  // At least a point for each column also rules out zero and negative widths, and keeps every
  // column at 20 twips or more.
  if (!Number.isFinite(width) || width < columns)
    throw new UserFacingError(tr('Table columns need at least 1 pt of available width'));
  // Twenty twips make a point. The last column takes what rounding down leaves over, so the
  // columns add up exactly: 451 pt are 9020 twips, and seven columns get six times 1288 and then
  // 1292.
  const total = Math.round(width * 20);
  const usual = Math.floor(total / columns);
  const widths = Array.from({ length: columns }, (_, at) =>
    at === columns - 1 ? total - usual * at : usual,
  );
  const make = creator(prefix);
  const margin = (side: string, w: number) => make(side, { w, type: 'dxa' });
  const properties = make('tblPr', {}, [
    make('tblW', { w: total, type: 'dxa' }),
    make('tblLayout', { type: 'fixed' }),
    make('tblCellMar', {}, [
      margin('top', 0),
      margin('left', 108),
      margin('bottom', 0),
      margin('right', 108),
    ]),
  ]);
  const grid = make(
    'tblGrid',
    {},
    widths.map(w => make('gridCol', { w })),
  );
  // Each call makes new nodes, so no two cells share any. The paragraph has to come with its
  // `pPr`, which `insertTable` expects to find.
  const cell = (w: number) =>
    make('tc', {}, [
      make('tcPr', {}, [make('tcW', { w, type: 'dxa' })]),
      make('p', {}, [make('pPr', {}, [make('spacing', { after: 0 })])]),
    ]);
  const table = make('tbl', {}, [
    properties,
    grid,
    ...Array.from({ length: rows }, () => make('tr', {}, widths.map(cell))),
  ]);
  tableBorders(table, 'all', prefix);
  return table;
}

/** Puts an empty table at the caret, whose paragraph goes on below it. Its text is set as that at the caret. */
export const insertTable =
  (rows: number, columns: number): WordCommand =>
  edit => {
    const { start } = edit.range;
    const { document, prefix } = edit;
    // The table's text stands in line with the text around it, its lines a cell's margin further out.
    const width = textWidthAt(document, start.paragraph);
    const table = createTable(rows, columns, width, prefix);
    // Look and style are read before `putTable` replaces the range they are taken from.
    const look = lookBeside(document, start);
    const style = textStyleBehind(edit, start.paragraph);
    // These are the paragraphs of the cells, one in each, not the cells themselves.
    for (const cell of walk(table, 'p')) {
      const properties = first(cell, 'pPr')!;
      if (style) setProperty(properties, `${prefix}:pStyle`, { [`${prefix}:val`]: style });
      // A copy for each paragraph: with one shared node, changing the look of one cell would
      // change them all.
      if (look) properties.children.push(cloneTree(look));
    }
    for (const row of tableRows(table)) markInserted(edit, row);
    return putTable(edit, table);
  };

/** The text before the caret stays above the table, an empty line doesn't. */
function putTable(edit: Parameters<WordCommand>[0], table: LosslessNode): ReturnType<WordCommand> {
  const range = withoutRowsAtEnds(edit, edit.range);
  const { start } = range;
  const isAtStart = start.offset === 0;
  // At the start of a paragraph one line is enough, the one that goes on below the table. Further
  // in, two lines split the paragraph: with the caret behind "Hello" in "Hello world", "Hello"
  // stays above and the rest goes below.
  const lines = isAtStart ? [{ content: [] }] : [{ content: [] }, { content: [] }];
  const { caret } = replaceWith(edit, range, lines);
  const holder = edit.holder(start.paragraph);
  // Set in front of the caret's paragraph, so a paragraph follows the table even at the end of a
  // story.
  holder.children.splice(holder.children.indexOf(caret.paragraph), 0, table);
  const cell = firstCell(table);
  return cell && cellsSelected([cell]);
}

function firstCell(table: LosslessNode): LosslessNode | undefined {
  // Names carry a prefix, so only their ends are compared. Case matters here: `tblPr` doesn't end
  // with `tr`, nor `tcPr` with `tc`.
  const row = table.children.find(each => typeof each !== 'string' && each.name.endsWith('tr'));
  const cell =
    typeof row === 'object'
      ? row.children.find(each => typeof each !== 'string' && /tc$/.test(each.name))
      : undefined;
  return typeof cell === 'object' ? cell : undefined;
}
