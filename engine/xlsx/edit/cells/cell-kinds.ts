// The edits of what cells hold, and of how they look.
import { type Paced, pauseEvery } from '#core/bytes/paced.ts';
import { listOf } from '#core/checks/list-checks.ts';
import { must, oneOf, requireString } from '#core/checks/value-checks.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { clearCells, clearFormats } from '#xlsx/edit/clipboard/empty-cells.ts';
import { kind } from '#xlsx/edit/records/edit-kind.ts';
import { dropLostSlicers } from '#xlsx/edit/slicers/lost-slicers.ts';
import { calculateColumn, columnsToCalculate } from '#xlsx/edit/tables/column-formula.ts';
import { goOnWithTexts, growTable, growthFor } from '#xlsx/edit/tables/grow-table.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import {
  cellAddress,
  lastColumn,
  lastRow,
  type Position,
  type Range,
  rangeHolds,
} from '#xlsx/model/address.ts';
import { isBlank } from '#xlsx/model/cell.ts';
import { bodyOf, type Sheet } from '#xlsx/model/sheet.ts';
import { cellOrBlank, clearingContents, setArrayInput, setInput, setValue } from './enter.ts';
import { enteringInAll } from './enter-in-all.ts';
import { extendTotals } from './extend-totals.ts';
import { lookLikeList } from './go-on-with-list.ts';
import { type MergeKind, mergeCells, unmergeCells } from './merge.ts';

/** A text counts as typed: "=A1*2" is a formula, "" empties the cell. Null leaves it as it is. */
export type EnteredValue = string | number | boolean | null;

/**
 * Number.isFinite turns away NaN and both infinities, which JSON-like records couldn't carry as
 * numbers anyway. Null is tested by itself because typeof gives "object" for it.
 */
const enteredValue = must(
  value => value === null || ['string', 'boolean'].includes(typeof value) || Number.isFinite(value),
  'must be a text, a number, true, false or null',
);

export const cellKinds = {
  set_cells: kind<{ readonly values: readonly (readonly EnteredValue[])[] }>({
    fields: { values: listOf(listOf(enteredValue)) },
    step: () => tr('Typing'),
    run: (editor, { sheet, active }, { values }) => entering(editor, sheet, active, values),
    help: 'Enters rows of values from the first cell of “at” on, as if they were typed: numbers, texts, formulas such as "=B2*2"; "" empties a cell, null leaves it. Whole rows right below a table become part of it, and a formula in an empty column of a table fills that. Headings right beside those of a table give it new columns. Totals whose range ends right before new numbers or ticks take these in. A text such as "0012" stays one; others that would become numbers or dates, such as 1-2, need an apostrophe in front.',
  }),
  enter_in_all: kind<{ readonly text: string }>({
    fields: { text: requireString },
    step: () => tr('Typing'),
    doing: () => tr('Filling…'),
    run: (editor, { sheet, shown, active }, { text }) => enteringInAll(editor, sheet, shown, active, text),
    inGroups: true,
    help: 'Enters the same into every cell of “at”; a formula is written for its first cell, and follows the others.',
  }),
  enter_array: kind<{ readonly text: string }>({
    fields: { text: requireString },
    step: () => tr('Array Formula'),
    // Only the first range takes the formula. Where that range lies inside a fixed array,
    // setArrayInput widens it to the whole array.
    run: (editor, { sheet, ranges }, { text }) => setArrayInput(editor, sheet, ranges[0]!, text),
    help: 'Enters one formula for all cells of “at” together.',
  }),
  clear_cells: kind<{ readonly what: 'all' | 'contents' | 'formats' }>({
    fields: { what: oneOf('all', 'contents', 'formats') },
    step: ({ what }) => (what === 'formats' ? tr('Clear Formats') : tr('Clear')),
    doing: () => tr('Clearing…'),
    *run(editor, { sheet, shown }, { what }) {
      // The book is kept before anything is emptied, because the callback runs only after
      // calculation and needs the earlier state to compare with.
      const before = editor.book;
      // Emptied as a whole, a PivotTable goes at the end of the step.
      if (what !== 'formats') editor.whenCalculated(() => dropLostSlicers(editor, before));
      for (const range of shown) {
        // With "all", both this call and clearCells run. The contents go first, since
        // clearingContents checks the filled cells for protection before it changes the first of
        // them, and pauses on the way through large areas.
        if (what !== 'formats') yield* clearingContents(editor, sheet, range);
        if (what === 'formats') clearFormats(editor, sheet, range);
        if (what === 'all') clearCells(editor, sheet, range);
      }
    },
    repeats: true,
    inGroups: true,
    help: 'Empties cells, takes their formats away, or both.',
  }),
  merge_cells: kind<{ readonly how: MergeKind | 'unmerge' }>({
    fields: { how: oneOf('center', 'across', 'plain', 'unmerge') },
    step: ({ how }) => (how === 'unmerge' ? tr('Unmerge Cells') : tr('Merge Cells')),
    run(editor, { sheet, ranges, shown }, { how }) {
      if (how === 'unmerge') unmergeCells(editor, sheet, ranges);
      else mergeCells(editor, sheet, how === 'across' ? shown : ranges, how);
    },
    repeats: true,
    inGroups: true,
    help: 'Makes one cell of several; “across” merges each row by itself, “unmerge” parts them again.',
  }),
};

/**
 * Cells are written row by row from the active position. The steps that look at their surroundings
 * follow in a fixed order, each relying on what was written before it.
 */
function* entering(
  editor: WorkbookEditor,
  sheet: Sheet,
  { row, column }: Position,
  values: readonly (readonly EnteredValue[])[],
): Paced<void> {
  // Rows may differ in length, so the longest decides the width: rows of 2, 5 and 3 values count
  // as 5 columns.
  const width = values.reduce((most, { length }) => Math.max(most, length), 0);
  // The whole block is measured before the first write. Three rows from the last but one on would
  // end at lastRow + 1, so none of them is entered.
  if (row + values.length - 1 > lastRow || column + width - 1 > lastColumn) {
    throw new UserFacingError(tr('The values reach beyond the end of the sheet.'));
  }
  // Forked before the first write, so that lookLikeList and extendTotals can tell what stood there
  // earlier from what is new.
  const old = editor.sheet(sheet).cells.fork();
  let done = 0;
  for (const [down, line] of values.entries()) {
    for (const [across, value] of line.entries()) {
      // Cells are counted for the pauses, nulls included, but progress is told in rows: at index
      // 50 of 200 rows it is 0.25.
      if (++done % pauseEvery === 0) yield down / values.length;
      const [at, beside] = [row + down, column + across];
      try {
        if (typeof value === 'string') {
          goOnWithTexts(editor, sheet, { row: at, column: beside }, value, row);
          // A format such as 00000 shows the zeros of a number.
          const { numberFormat } = cellOrBlank(editor, sheet, at, beside).style;
          // "0012" gets an apostrophe and stays a text. Under the format 00000 it goes in without
          // one and becomes the number 12, which that format shows as 00012.
          const isText = isCode(value) && !numberFormat.startsWith('00');
          setInput(editor, sheet, at, beside, isText ? `'${value}` : value);
        } else if (value !== null)
          setValue(editor, sheet, at, beside, value, typeof value === 'number' ? 'n' : 'b');
      } catch (error) {
        // Of a single cell everybody knows which it is.
        if (error instanceof UserFacingError && values.length * width > 1)
          error.message = `${cellAddress(at, beside)}: ${error.message}`;
        // The same error object goes on, so its class survives the longer message. The first cell
        // that is refused ends the entry, and the values after it aren't tried.
        throw error;
      }
    }
    if (down === 0) goOnWithHeadings(editor, sheet, { row, column }, values);
  }
  // The rectangle around the block, with short rows counted at full width: two rows of up to three
  // values from B2 on give B2:D3.
  const written = { top: row, left: column, bottom: row + values.length - 1, right: column + width - 1 };
  lookLikeList(editor, sheet, old, written);
  extendTotals(editor, sheet, old, written);
  goOnWithTable(editor, sheet, written, values);
  fillEmptyColumns(editor, sheet, written);
}

/** Customer, phone and card numbers: as numbers they would lose some of their digits. */
const isCode = (text: string) => /^(?:0\d+|\+\d{7,}|\d{16,})$/.test(text);

/** Headings right beside those of a table name new columns of it, for which formulas of its rows may come at once. */
function goOnWithHeadings(
  editor: WorkbookEditor,
  { id }: Sheet,
  { row, column }: Position,
  [headings = [], ...below]: readonly (readonly EnteredValue[])[],
): void {
  // At least one character is needed, and it can't be an equals sign: "Total" passes, "" and "=A1"
  // don't.
  const isHeading = (value: EnteredValue) => typeof value === 'string' && /^[^=]/.test(value);
  const readsRow = (value: EnteredValue) =>
    typeof value === 'string' && /^=.*\[(?:@|#This Row)/is.test(value);
  // A row of headings alone passes, as there is nothing below to test. A single number or null
  // under the headings stops the growth.
  if (!headings.every(isHeading) || !below.flat().every(readsRow)) return;
  const written = { top: row, bottom: row, left: column, right: column + headings.length - 1 };
  const growth = growthFor(editor.sheet(id), written);
  // Only a table with a header row counts, and the headings must stand in exactly that row.
  if (growth && growth.table.headerRows > 0 && growth.table.range.top === row) growTable(editor, id, growth);
}

/** A formula that is alone in its column of a table is meant for all rows. */
function fillEmptyColumns(editor: WorkbookEditor, { id }: Sheet, written: Range): void {
  // Runs last, so that the columns are looked up in tables that may just have grown.
  for (const each of columnsToCalculate(editor, id, written)) {
    const { top, bottom } = bodyOf(each.table);
    let isAlone = true;
    // Cells inside the written area don't count as company. With a formula entered in C2 and a 7
    // already in C5 of the same column, isAlone becomes false and the column stays as it is.
    editor.sheet(id).cells.forEachIn({ top, bottom, left: each.column, right: each.column }, cell => {
      if (!isBlank(cell) && !rangeHolds(written, cell.row, cell.column)) isAlone = false;
    });
    if (isAlone) calculateColumn(editor, id, each);
  }
}

/** Whole rows right below a table are more of its records. A single cell may be the beginning of anything else. */
function goOnWithTable(
  editor: WorkbookEditor,
  { id }: Sheet,
  written: Range,
  values: readonly (readonly EnteredValue[])[],
): void {
  const growth = growthFor(editor.sheet(id), written);
  // A growth that keeps the bottom row goes sideways only, and new columns are left to
  // goOnWithHeadings.
  if (!growth || growth.range.bottom === growth.table.range.bottom) return;
  const { left, right } = growth.table.range;
  const isFilled = (value: EnteredValue) => value !== null && value !== '';
  // Each row needs two filled values: "Ann" beside "" has one, so the table doesn't grow. A table
  // of one column is exempt, since its rows can't hold two.
  if (left !== right && values.some(line => line.filter(isFilled).length < 2)) return;
  growTable(editor, id, growth);
}
