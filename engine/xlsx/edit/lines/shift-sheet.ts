// Moves the cells of a sheet, and with them everything in the workbook that names them.
import { setAttribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { numberFormatter } from '#xlsx/edit/cells/looks/style-patch.ts';
import { releaseArrays } from '#xlsx/edit/cells/release-results.ts';
import { rewriteFormulas } from '#xlsx/edit/cells/rewrite-formulas.ts';
import { keepPoints, pointsOn } from '#xlsx/edit/charts/chart-points.ts';
import { dropLostSeries } from '#xlsx/edit/charts/lost-series.ts';
import { nameFilterRange } from '#xlsx/edit/data/filters/follow-list.ts';
import { shiftedColumns, storeColumns } from '#xlsx/edit/data/imports/imported-columns.ts';
import { importedInto } from '#xlsx/edit/data/imports/imported-texts.ts';
import { shiftedOwnRows, storeOwnRows } from '#xlsx/edit/data/imports/own-lines.ts';
import { queryTablesOn, removeQueryTable } from '#xlsx/edit/data/imports/query-tables.ts';
import { notePlaces } from '#xlsx/edit/links/follow-places.ts';
import { changeParts, editPart, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import { reportsOn } from '#xlsx/edit/reports/guard-reports.ts';
import { dropLostSlicers } from '#xlsx/edit/slicers/lost-slicers.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetFilter } from '#xlsx/filters/filter-place.ts';
import { type FormulaReference, isFixed, isFixedAlong } from '#xlsx/formula/language/reference.ts';
import { shiftFormula } from '#xlsx/formula/rewrite/shift-formula.ts';
import { plainShifts, reorders, type Shift, shiftRange } from '#xlsx/formula/rewrite/shift-range.ts';
import { removeTableColumns } from '#xlsx/formula/rewrite/table-columns.ts';
import { rangeText } from '#xlsx/model/address.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';
import { keepMergedContents } from './keep-merged-contents.ts';
import { keptNeighbors } from './kept-neighbors.ts';
import { assertShiftable, partsRange, tearsRange } from './may-shift.ts';
import { inheritingCells, shiftedCells } from './shift-cells.ts';
import { shiftedLines, shiftedPanes } from './shift-line-fields.ts';
import { shiftAnchors, shiftObjects } from './shift-objects.ts';
import { shiftPlaces } from './shift-places.ts';
import { shiftTables } from './shift-tables.ts';
import { shiftedTogether } from './spans-of-sheets.ts';

/** Runs within a step. Throws a `UserFacingError` before any change when something stands against it. */
export function shiftSheet(editor: WorkbookEditor, ref: SheetRef, shift: Shift): void {
  // The check stands before the first change, so a refusal leaves the workbook as it was.
  assertShiftable(editor, editor.sheet(ref), shift);
  releaseArrays(editor, ref, range => partsRange(range, shift));
  if (shift.count < 0) keepMergedContents(editor, ref, shift);
  // Taken after the two preparations and before the first move. The steps for series, moved cells
  // and slicers compare with this state; taken any later, it would no longer hold what the shift
  // removed.
  const before = editor.book;
  // The sheet before the move. Old positions are measured on it, while steps that need the moved
  // state ask the editor again.
  const sheet = editor.sheet(ref);
  const points = pointsOn(editor, sheet);
  // Comes before the formulas are rewritten, because `follow` has to know which table columns
  // went.
  const { tables, gone } = shiftTables(editor, sheet, shift);
  shiftPivotTables(editor, sheet, shift);
  shiftQueryTables(editor, sheet, shift);
  shiftStoredPlaces(editor, sheet, shift);
  const { band } = shift;
  const together = shiftedTogether(editor, sheet, shift);
  // Rewrites one formula for the shift. `home` is the sheet that it stands on; `cells` names the
  // ranges that a rule applies to and is left out for the formula of a cell.
  const follow = (formula: string, home: Sheet | undefined, cells?: string) => {
    // Where only some cells of a rule move, or change places, its relative references go on meaning those beside each cell.
    const ranges = cells === undefined ? [] : rangesIn(cells);
    const isTorn = ranges.some(range => tearsRange(range, shift));
    const isReordered = home?.id === sheet.id && ranges.some(range => reorders(range, shift));
    // A torn rule takes precedence over a reordered one. In the first, just the fixed references
    // follow the shift; in the second, those fixed along its axis. With neither, the choice falls
    // to `isAmong`.
    const isFollowing = isTorn ? isFixed : isReordered ? isFixedAlong(shift.axis) : undefined;
    const isAmong = home?.id === sheet.id && ranges.length > 0 && !band;
    // Undefined leaves a reference to the ordinary shift, and returning the reference keeps it as
    // it is. In a torn rule `$A$7` is shifted, while `A7` stays `A7`.
    const instead = isFollowing
      ? (reference: FormulaReference) => (isFollowing(reference) ? undefined : reference)
      : isAmong
        ? keptNeighbors(ranges, shift)
        : undefined;
    const moved = shiftFormula(formula, home?.name ?? '', sheet.name, shift, together, instead);
    return gone.size === 0 ? moved : removeTableColumns(moved, table => gone.get(table) ?? []);
  };
  // All formulas pass through here as their lines move; where a block of cells does, many of them stay in place.
  const cells = shiftedCells(sheet, shift, formula => (band ? formula : follow(formula, sheet)));
  // Heights, widths and the list of shifts belong to whole lines, so a shift within a band leaves
  // them alone.
  editor.changeSheet(ref, {
    cells,
    merges: shiftedMerges(sheet, shift),
    protection: shiftedProtection(sheet, shift),
    tables,
    ...(band
      ? {}
      : { ...shiftedLines(sheet, shift), shifts: [...(sheet.shifts ?? []), ...plainShifts(shift)] }),
  });
  const frozen = shiftedPanes(sheet.view.frozen, shift);
  if (frozen !== sheet.view.frozen) editor.changeView(ref, { frozen });
  // Where whole lines move, `shiftedCells` has already rewritten the formulas of this sheet, so
  // the sheet is named here. A second pass after inserting a row at 5 would take `A7` to `A8` and
  // on to `A9`. Within a band they were left as they were, and no sheet is named.
  rewriteFormulas(editor, follow, band ? undefined : sheet);
  rewriteStoredFormulas(editor, sheet.name, follow);
  if (shift.coming) nameFilterRange(editor, ref, sheetFilter(editor.book, editor.sheet(ref))?.range);
  // The points were collected before the move, so their old cells are mapped through the same
  // shift.
  keepPoints(editor, editor.sheet(ref), points, cell => shiftRange(cell, shift));
  if (shift.count < 0) dropLostSeries(editor, before);
  for (const each of plainShifts(shift))
    notePlaces(editor, { kind: 'shift', sheet: sheet.name, shift: each, together });
  editor.noteMovedCells(before, ref, shift);
  const plain = numberFormatter(editor.book, 'General');
  // Needs the old cells and the moved sheet together, so it has to wait until the cells are
  // changed.
  for (const cell of inheritingCells(sheet.cells, editor.sheet(ref), shift)) {
    // Beside texts a new column is no column of texts, which would keep formulas from calculating.
    const isText = shift.axis === 'column' && cell.style.numberFormat === '@';
    editor.putCell(ref, isText ? plain(cell) : cell);
  }
  // Tables and pivot tables on deleted cells have left the book by now, so the comparison with
  // `before` can tell.
  if (shift.count < 0) dropLostSlicers(editor, before);
}

/** A merged range that only a part of moves is parted. */
function shiftedMerges({ merges }: Sheet, shift: Shift): Sheet['merges'] {
  const kept = merges.flatMap(merge => {
    if (shift.band && partsRange(merge, shift)) return [];
    const moved = shiftRange(merge, shift);
    // A merge needs more than one cell: `A1:B1` becomes `A1:A1` when column B is deleted, and is
    // dropped.
    const isMerge = moved && (moved.top !== moved.bottom || moved.left !== moved.right);
    return isMerge ? [moved] : [];
  });
  // An unmoved range comes back from `shiftRange` as the same object, so comparing by identity is
  // enough. Returning the old list shows that nothing changed.
  const isSame = kept.length === merges.length && kept.every((merge, index) => merge === merges[index]);
  return isSame ? merges : kept;
}

/** Ranges that some people may change go with their cells. */
function shiftedProtection({ protection }: Sheet, shift: Shift): Sheet['protection'] {
  if (!protection || protection.ranges.length === 0) return protection;
  // An entry loses its deleted ranges and keeps the others; it goes when none is left.
  const ranges = protection.ranges.flatMap(each => {
    const kept = each.ranges.flatMap(range => shiftRange(range, shift) ?? []);
    return kept.length > 0 ? [{ ...each, ranges: kept }] : [];
  });
  return { ...protection, ranges };
}

/**
 * The place of a pivot table stands in its own part, not in the sheet's markup. A table whose
 * cells are all deleted loses that part, and one that moved gets a new `ref`.
 */
function shiftPivotTables(editor: WorkbookEditor, sheet: Sheet, shift: Shift): void {
  for (const { part, range } of reportsOn(editor.book, sheet)) {
    const moved = shiftRange(range, shift);
    if (!moved) {
      changeParts(editor, parts => {
        parts.remove(part);
      });
    } else if (moved !== range) {
      editPart(editor, part, root => {
        const location = first(root, 'location');
        if (location) setAttribute(location, 'ref', rangeText(moved));
        // Tells `editPart` whether the markup changed.
        return location !== undefined;
      });
    }
  }
}

/**
 * Looks the part up in the current book, so it sees what an edit just before has left.
 */
const isEmptied = ({ book }: WorkbookEditor, part: string) => book.package.xml(part).children.length === 0;

/** Imported texts know which columns somebody deleted or added, and which lines; those that filled only deleted cells go. */
function shiftQueryTables(editor: WorkbookEditor, sheet: Sheet, shift: Shift): void {
  for (const { part, range, columns, ownRows } of importedInto(editor.book, sheet)) {
    const moved = shiftedColumns(columns, range, shift);
    if (moved) storeColumns(editor, part, moved);
    const own = shiftedOwnRows(ownRows, range, shift);
    if (own !== ownRows) storeOwnRows(editor, part, shiftRange(range, shift)!, own);
  }
  // Inserting lines can't delete a table's whole range, so the search for lost ones is spared.
  if (shift.count > 0) return;
  for (const table of queryTablesOn(editor.book, sheet)) {
    if (!shiftRange(table.range, shift)) removeQueryTable(editor, table);
  }
}

/**
 * Moves what is stored as markup: drawn objects, parts linked to the sheet, then the sheet's own
 * part.
 */
function shiftStoredPlaces(editor: WorkbookEditor, sheet: Sheet, shift: Shift): void {
  const source = editor.book.package;
  // Without a part in the package there is no markup to move.
  if (!source.has(sheet.part)) return;
  shiftObjects(editor, sheet, shift);
  for (const { type, target, external } of source.relationships(sheet.part)) {
    // External targets lie outside the package and can't be edited. Of the others, the end of the
    // relationship type picks those that name cells.
    if (external || !/\/(?:comments|threadedComment|tableSingleCells)$/.test(type)) continue;
    editPart(editor, target, root => shiftPlaces(root, shift));
    // A list of cells for XML data may not be empty.
    if (type.endsWith('Cells') && isEmptied(editor, target)) {
      changeParts(editor, parts => {
        parts.remove(target);
      });
    }
  }
  editSheetMarkup(editor, sheet, root => {
    // Kept in a constant so that both functions run. Joined directly by `||`, a change in the
    // places would skip the anchors.
    const placesMoved = shiftPlaces(root, shift);
    return shiftAnchors(root, shift) || placesMoved;
  });
}
