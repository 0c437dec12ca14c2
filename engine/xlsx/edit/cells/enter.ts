// Entering what somebody types, and setting values that are known already.
import { finished, type Paced, pauseEvery } from '#core/bytes/paced.ts';
import { isDateFormat } from '#formats/number-format/format-number.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { shownNumber } from '#xlsx/calculation/shown-precision.ts';
import { plainEquivalent } from '#xlsx/calculation/spills/implicit-intersection.ts';
import { spillsArray } from '#xlsx/calculation/spills/returns-array.ts';
import { noteUnread } from '#xlsx/edit/links/unread.ts';
import { assertCellsEditable } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type CellInput, parseCellInput } from '#xlsx/entry/parse-cell-input.ts';
import { type FormulaWriting, storedFormula } from '#xlsx/entry/typed-formula.ts';
import { type Range, rangeHolds } from '#xlsx/model/address.ts';
import { blankCell, emptied, inheritedStyle } from '#xlsx/model/blank-cell.ts';
import { type Cell, type CellValue, longestText, type TextRun, type ValueType } from '#xlsx/model/cell.ts';
import { type Sheet, type SheetRef, tableAt } from '#xlsx/model/sheet.ts';
import type { StylePatch } from '#xlsx/model/style.ts';
import { arrayAround } from './array-around.ts';
import { inputText, isPercent } from './input-text.ts';
import { richEntry } from './looks/rich-text.ts';
import { patchedFormat } from './looks/style-patch.ts';
import { resultFormat } from './result-format.ts';

/** The stored cell, or a blank one with the format that its row or column gives it. */
export function cellOrBlank(editor: WorkbookEditor, ref: SheetRef, row: number, column: number): Cell {
  const sheet = editor.sheet(ref);
  return sheet.cells.at(row, column) ?? blankCell(sheet, row, column);
}

/** The cell with its format changed. */
export function restyled(editor: WorkbookEditor, cell: Cell, patch: StylePatch): Cell {
  const { formats, theme } = editor.book;
  const styleIndex = patchedFormat(formats, cell.styleIndex, patch, theme);
  return styleIndex === cell.styleIndex ? cell : { ...cell, styleIndex, style: formats.style(styleIndex) };
}

/**
 * Enters a text as if it was typed into the cell: a number or date by the user's region, a formula behind an equals
 * sign, nothing to clear it. `runs` are the parts of a text with fonts of their own. Throws a `UserFacingError` for a
 * formula that can't be read.
 */
export function setInput(
  editor: WorkbookEditor,
  ref: SheetRef,
  row: number,
  column: number,
  text: string,
  runs?: readonly TextRun[],
): void {
  editor.transact(tr('Typing'), () => {
    const before = cellOrBlank(editor, ref, row, column);
    refuseWrite(editor, ref, [before]);
    // Whoever opens the cell of a picture and leaves it again has changed nothing.
    if (before.valueMetadata !== undefined && text === inputText(editor, before)) return;
    const { book, options } = editor;
    // In a cell formatted as text, everything is text, with or without the apostrophe that says so.
    const asText = before.style.numberFormat === '@' && text !== '' && !text.startsWith("'");
    const { locale, formulaLanguage } = options;
    const typed = asText
      ? parseCellInput(`'${text}`)
      : parseCellInput(asFraction(text, before), book.date1904, locale, formulaLanguage);
    const isName = typed.kind === 'value' && isHeader(editor.sheet(ref), row, column);
    const input: CellInput = isName && !typed.quoted ? { kind: 'value', value: text, valueType: 's' } : typed;
    const blank = emptied(before);
    if (input.kind === 'empty') {
      const stored = editor.sheet(ref).cells.at(row, column) !== undefined;
      if (stored) putBlank(editor, ref, blank);
      return;
    }
    if (input.kind === 'formula') {
      // Entered as it stood, a formula keeps its stored text, however another program wrote it.
      const isSame =
        before.formula !== undefined &&
        !before.array &&
        text === inputText(editor, before, editor.sheet(ref));
      const cell = isSame ? { ...before, uncached: true as const } : undefined;
      editor.putCell(ref, cell ?? formulaCell(editor, ref, blank, input.formula));
      return;
    }
    const { value, valueType, numberFormat, quoted } = input;
    if (typeof value === 'string' && value.length > longestText)
      throw new UserFacingError(tr('A cell holds at most {count} characters.', { count: longestText }));
    const richText = runs && richEntry(value, runs);
    const cell: Cell = { ...blank, value, valueType, ...(richText && { richText }) };
    const patch: StylePatch = {
      ...(numberFormat !== undefined && takesFormat(before, numberFormat) && { numberFormat }),
      ...((quoted === true && !asText) !== before.style.quotePrefix && {
        quotePrefix: quoted === true && !asText,
      }),
      // Somebody who breaks a line wants to see two.
      ...(typeof value === 'string' && value.includes('\n') && !before.style.wrap && { wrap: true }),
    };
    const inPercent = typeof value === 'number' && numberFormat === undefined && isPercent(before);
    const entered = inPercent ? { ...cell, value: value / 100 } : cell;
    const formatted = Object.keys(patch).length > 0 ? restyled(editor, entered, patch) : entered;
    editor.putCell(ref, book.calculation.precisionAsDisplayed ? asShown(formatted) : formatted);
  });
}

/** In a cell that shows fractions, "1/2" is a half, elsewhere a day. */
function asFraction(text: string, { style }: Cell): string {
  const found = /^\s*(-?)(\d+\/\d+)\s*$/.exec(text);
  return found && /[?#0] *\/ *[?#\d]/.test(style.numberFormat) ? `${found[1]}0 ${found[2]}` : text;
}

/** Whether the cell names a column of a table, which only a text does: "Jan-26" is no day there. */
function isHeader({ tables }: Sheet, row: number, column: number): boolean {
  return tables.some(
    ({ range, headerRows }) => headerRows > 0 && row === range.top && rangeHolds(range, row, column),
  );
}

function asShown(cell: Cell): Cell {
  const { value, style } = cell;
  return typeof value === 'number' ? { ...cell, value: shownNumber(value, style.numberFormat) } : cell;
}

/** A format that the text implies holds where the cell has none, a date's also over a plain number's, money over percents. */
function takesFormat(before: Cell, implied: string): boolean {
  const { style } = before;
  if (style.numberFormat === 'General') return true;
  if (isPercent(before) && /["[]/.test(implied)) return true;
  return isDateFormat(implied) && !isDateFormat(style.numberFormat) && /^[#0,.]+$/.test(style.numberFormat);
}

/** The cell with a formula that is to be calculated; a General cell takes the format that the formula implies. */
function formulaCell(
  editor: WorkbookEditor,
  ref: SheetRef,
  blank: Cell,
  typed: string,
  writing: FormulaWriting = editor.options,
): Cell {
  const { row, column } = blank;
  const sheet = editor.sheet(ref);
  const entered = storedFormula(typed, editor.book, writing, tableAt(sheet, row, column)?.name);
  noteUnread(editor, entered);
  const single: Range = { top: row, left: column, bottom: row, right: column };
  const place = { book: editor.book, sheet: sheet.id, row, column };
  const plain = plainEquivalent(entered, place);
  const formula = plain ?? entered;
  const spills = plain === undefined && spillsArray(formula, place);
  const cell: Cell = {
    ...blank,
    formula,
    uncached: true,
    ...(spills && { array: { range: single, dynamic: true } }),
  };
  const numberFormat =
    blank.style.numberFormat === 'General' ? resultFormat(editor.book, sheet, formula) : undefined;
  return numberFormat === undefined ? cell : restyled(editor, cell, { numberFormat });
}

/** Enters a formula that a command makes, in the names and signs of files, whatever those are in which people type. */
export function setFormula(
  editor: WorkbookEditor,
  ref: SheetRef,
  row: number,
  column: number,
  formula: string,
): void {
  editor.transact(tr('Typing'), () => {
    const before = cellOrBlank(editor, ref, row, column);
    refuseWrite(editor, ref, [before]);
    editor.putCell(ref, formulaCell(editor, ref, emptied(before), formula, {}));
  });
}

/** Sets a value that is known already, as pasting and sorting do: the text isn't read. */
export function setValue(
  editor: WorkbookEditor,
  ref: SheetRef,
  row: number,
  column: number,
  value: CellValue,
  valueType: ValueType,
  richText?: readonly TextRun[],
): void {
  editor.transact(tr('Set Value'), () => {
    const before = cellOrBlank(editor, ref, row, column);
    refuseWrite(editor, ref, [before]);
    editor.putCell(ref, { ...emptied(before), value, valueType, ...(richText && { richText }) });
  });
}

/**
 * Enters one formula for a whole area, whose cells can then only be changed together. In a part of such an area, the
 * formula is that of all of it.
 */
export function setArrayInput(editor: WorkbookEditor, ref: SheetRef, wanted: Range, text: string): void {
  editor.transact(tr('Array Formula'), () => {
    const input = parseCellInput(text, editor.book.date1904, editor.options.locale);
    if (input.kind !== 'formula') {
      setInput(editor, ref, wanted.top, wanted.left, text);
      return;
    }
    const known = arrayAround(editor.sheet(ref).cells, wanted.top, wanted.left);
    const isPart =
      known?.source.array && !known.dynamic && rangeHolds(known.range, wanted.bottom, wanted.right);
    const range = isPart ? known.range : wanted;
    const { top, left, bottom, right } = range;
    const cells: Cell[] = [];
    for (let row = top; row <= bottom; row++) {
      for (let column = left; column <= right; column++) cells.push(cellOrBlank(editor, ref, row, column));
    }
    refuseWrite(editor, ref, cells);
    const [first, ...others] = cells.map(emptied);
    const { array, ...anchor } = formulaCell(editor, ref, first, input.formula);
    editor.putCell(ref, { ...anchor, array: { range, dynamic: false } });
    for (const cell of others) editor.putCell(ref, { ...cell, spilled: true });
  });
}

/** Empties the cells of an area; their formats stay. */
export function clearContents(editor: WorkbookEditor, ref: SheetRef, range: Range): void {
  editor.transact(tr('Clear'), () => finished(clearingContents(editor, ref, range)));
}

/** The same with pauses, within a step. */
export function* clearingContents(editor: WorkbookEditor, ref: SheetRef, range: Range): Paced<void> {
  const filled: Cell[] = [];
  editor.sheet(ref).cells.forEachIn(range, cell => {
    if (cell.value !== null || cell.formula !== undefined) filled.push(cell);
  });
  refuseWrite(editor, ref, filled);
  for (const [at, cell] of filled.entries()) {
    if (at % pauseEvery === pauseEvery - 1) yield at / filled.length;
    putBlank(editor, ref, emptied(cell));
  }
}

/** A blank cell that looks as its row and column isn't stored. */
function putBlank(editor: WorkbookEditor, ref: SheetRef, blank: Cell): void {
  const { row, column, styleIndex } = blank;
  if (styleIndex === inheritedStyle(editor.sheet(ref), row, column)) editor.removeCell(ref, row, column);
  else editor.putCell(ref, blank);
}

/** Throws when the cells are protected. */
function refuseWrite(editor: WorkbookEditor, ref: SheetRef, written: readonly Cell[]): void {
  assertCellsEditable(editor.sheet(ref), written, editor.openedRanges(ref));
}
