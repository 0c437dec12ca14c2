// Makes a table plain cells again: they look and calculate as before.
import { type Paced, pauseEvery } from '#core/bytes/paced.ts';
import { patchedFormat, stylePatchOf } from '#xlsx/edit/cells/looks/style-patch.ts';
import { clearFilters } from '#xlsx/edit/data/filters/filter-commands.ts';
import { removeTable } from '#xlsx/edit/lines/shift-tables.ts';
import { rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import { replaceNamedSource } from '#xlsx/edit/pivots/cache/named-sources.ts';
import { assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import { dropLostSlicers } from '#xlsx/edit/slicers/lost-slicers.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { tableFilter } from '#xlsx/filters/filter-place.ts';
import { tableToCells } from '#xlsx/formula/rewrite/table-to-cells.ts';
import { tableLooks } from '#xlsx/grid/tables/table-looks.ts';
import { cellCount, rangeText } from '#xlsx/model/address.ts';
import { blankCell } from '#xlsx/model/blank-cell.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { aboveTotals, type Sheet, type SheetRef, type Table } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { CellStyle, StylePatch } from '#xlsx/model/style.ts';

/** Rows that the table's filter left out show again. Run it within a step. */
export function* convertingTable(editor: WorkbookEditor, ref: SheetRef, table: Table): Paced<void> {
  // Comes before any change, so a protected sheet stops the conversion with nothing done.
  assertUnprotected(editor.sheet(ref));
  // The book as it stood at the start: the last step holds it against the converted one to find
  // slicers that lost their table.
  const before = editor.book;
  const filter = tableFilter(before, table);
  if (filter?.active) clearFilters(editor, ref, filter);
  // Has to run while the table is still in the sheet, as its looks are worked out from there. All
  // pauses happen in here; the steps after it run in one go.
  yield* keepLooks(editor, ref, table);
  // Read again, since clearing filters and keeping looks may have replaced the sheet.
  const home = editor.sheet(ref);
  // Formulas on the table's own sheet can do without its name; those elsewhere, or with no sheet
  // at all, need it before the range.
  const prefixFor = (sheet: Sheet | undefined) =>
    sheet?.id === home.id ? '' : `${sheetPrefixText(home.name)}!`;
  rewriteCells(editor, table, prefixFor);
  // A defined name can be used from any sheet, so its formula gets the prefix even for the table's
  // own. Names that don't mention the table stay the same objects, by which the next check sees
  // whether the book changes at all.
  const names = editor.book.names.map(each => {
    const formula = tableToCells(each.formula, table, { prefix: `${sheetPrefixText(home.name)}!` });
    return formula === each.formula ? each : { ...each, formula };
  });
  if (names.some((each, at) => each !== editor.book.names[at])) editor.changeBook({ names });
  removeTable(editor, editor.sheet(ref), table);
  rewriteStoredFormulas(editor, table.name, (formula, sheet) =>
    tableToCells(formula, table, { prefix: prefixFor(sheet) }),
  );
  replaceNamedSource(editor, table.name, { sheet: home.name, ref: rangeText(aboveTotals(table)) });
  // Compared by part, because the steps before may have put another object in the place of
  // `table`.
  editor.changeSheet(ref, { tables: editor.sheet(ref).tables.filter(({ part }) => part !== table.part) });
  dropLostSlicers(editor, before);
}

/**
 * Collects the changed cells of a sheet first and writes them afterwards, so that no cell is
 * replaced while the formulas are being walked through.
 */
function rewriteCells(
  editor: WorkbookEditor,
  table: Table,
  prefixFor: (sheet: Sheet | undefined) => string,
): void {
  for (const sheet of editor.book.sheets) {
    const changed: Cell[] = [];
    const prefix = prefixFor(sheet);
    sheet.cells.forEachFormula(cell => {
      const { row, column } = cell;
      // Unlike a name, a cell has a row and column of its own, which go along for references that
      // depend on where the formula stands.
      const formula = tableToCells(cell.formula ?? '', table, { prefix, row, column });
      if (formula !== cell.formula) changed.push({ ...cell, formula });
    });
    for (const cell of changed) editor.putCell(sheet, cell);
  }
}

/** What the table's style gave the cells becomes their own. */
function* keepLooks(editor: WorkbookEditor, ref: SheetRef, { range, look }: Table): Paced<void> {
  // Asks for each cell how it looks with the table's style, and gives it a format of its own where
  // that differs. Without a table style there is nothing to do.
  const sheet = editor.sheet(ref);
  const paint = look && tableLooks(editor.book, sheet);
  if (!paint) return;
  const { formats, theme } = editor.book;
  // Formats already made, by the cell's old format and its painted style. Rows of one look thus
  // need `patchedFormat` just once.
  const known = new Map<string, number>();
  const ids = new Map<CellStyle, number>();
  // Numbers style objects by identity, from 0 on: format 5 painted in two ways gives the keys "5
  // 0" and "5 1".
  const idOf = (style: CellStyle) => ids.get(style) ?? ids.set(style, ids.size).get(style)!;
  let done = 0;
  const count = cellCount(range);
  for (let row = range.top; row <= range.bottom; row++) {
    for (let column = range.left; column <= range.right; column++) {
      // Progress ends at 0.9, as the formulas are still to come: halfway through the cells it
      // tells 0.45.
      if (++done % pauseEvery === 0) yield (done / count) * 0.9;
      // Empty places count as well, since a table's stripes and borders run through them.
      const cell = editor.sheet(ref).cells.at(row, column) ?? blankCell(sheet, row, column);
      const painted = paint(row, column, cell.style, cell);
      // The same object back means that the table adds nothing here, so an empty place gets no
      // cell.
      if (painted === cell.style) continue;
      const key = `${cell.styleIndex} ${idOf(painted)}`;
      let styleIndex = known.get(key);
      if (styleIndex === undefined) {
        styleIndex = patchedFormat(formats, cell.styleIndex, lookPatch(cell.style, painted), theme);
        known.set(key, styleIndex);
      }
      if (styleIndex !== cell.styleIndex)
        editor.putCell(ref, { ...cell, styleIndex, style: formats.style(styleIndex) });
    }
  }
}

/** Only what the table changed: all else still follows the theme. */
function lookPatch(before: CellStyle, painted: CellStyle): StylePatch {
  // Number format and the like are left out: the patch goes onto the cell's present format, which
  // keeps them.
  const { font, fill, pattern, gradient, borders } = stylePatchOf(painted);
  const own = stylePatchOf(before);
  // Values may be objects made anew by each `stylePatchOf`, so they are compared by their content
  // as JSON.
  const changedIn = <T extends object>(now: T | undefined, then: T | undefined) =>
    Object.fromEntries(
      Object.entries(now ?? {}).filter(
        ([key, value]) => JSON.stringify(value) !== JSON.stringify((then as Record<string, unknown>)?.[key]),
      ),
    );
  // Fill, pattern and gradient go together or not at all. Those that the painted style lacks are
  // left out of the patch.
  const isFilled = painted.fill !== before.fill;
  return {
    font: changedIn(font, own.font),
    borders: changedIn(borders, own.borders),
    ...(isFilled && {
      ...(fill !== undefined && { fill }),
      ...(pattern && { pattern }),
      ...(gradient && { gradient }),
    }),
  };
}
