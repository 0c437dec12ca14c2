// Splits the texts of one column over the columns beside it.

import type { Paced } from '#core/bytes/paced.ts';
import { punctuationOf } from '#formats/locale/punctuation.ts';
import { isDateFormat } from '#formats/number-format/format-number.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { cellOrBlank, setValue } from '#xlsx/edit/cells/enter.ts';
import { inputText } from '#xlsx/edit/cells/input-text.ts';
import { formatCell } from '#xlsx/edit/cells/looks/format.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Position, Range } from '#xlsx/model/address.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import { type SheetRef, sheetRowFiltered } from '#xlsx/model/sheet.ts';
import { type SplitOptions, splitText } from '#xlsx/text-files/split-text.ts';
import { enterField, type FieldFormat, type NumberSigns } from './entered-fields.ts';

/** The fields of each row's text; what a formula gives is one field. */
export function splitColumn(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  options: SplitOptions,
): readonly (readonly string[])[] {
  if (range.left !== range.right) {
    throw new UserFacingError(tr('Text to Columns can convert only one column at a time.'));
  }
  const { cells } = editor.sheet(ref);
  const rows: (readonly string[])[] = [];
  for (let row = range.top; row <= Math.min(range.bottom, cells.rowsEnd - 1); row++) {
    const cell = cells.at(row, range.left);
    const text = heldText(editor, cell);
    rows.push(cell?.formula === undefined ? fieldsOf(editor, cell, text, options) : [text]);
  }
  return rows;
}

/** What the cell holds or its formula gives: a text as it is, all else as it would be typed. */
function heldText(editor: WorkbookEditor, cell: Cell | undefined): string {
  if (typeof cell?.value === 'string') return cell.value;
  return inputText(editor, cell && { ...cell, formula: undefined });
}

/** Whatever they do in texts, the decimal sign doesn't part a number, and the blank before "PM" no time. */
function fieldsOf(
  editor: WorkbookEditor,
  cell: Cell | undefined,
  text: string,
  options: SplitOptions,
): readonly string[] {
  if (options.kind === 'fixed' || typeof cell?.value !== 'number') return splitText(text, options);
  const { decimal } = punctuationOf(editor.options.locale ?? 'en-US');
  const cuts = { ...options, delimiters: options.delimiters.replace(decimal, '') };
  const fields = splitText(text.replace(/(?<=\d) (?=\D+$)/, heldBlank), cuts);
  return fields.map(field => field.replace(heldBlank, ' '));
}

const heldBlank = '\uE000';

export interface SplitTarget {
  readonly formats: readonly FieldFormat[];
  readonly signs: NumberSigns;
  /** The first cell that is written; the column's own one when it isn't given. */
  readonly destination?: Position;
}

/** Whether cells that hold something else would be lost. */
export function overwrites(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  options: SplitOptions,
  { formats, destination = { row: range.top, column: range.left } }: SplitTarget,
): boolean {
  const sheet = editor.sheet(ref);
  const { cells } = sheet;
  return splitColumn(editor, ref, range, options).some((fields, at) => {
    if (sheetRowFiltered(sheet, range.top + at)) return false;
    const kept = fields.filter((_, index) => formats[index] !== 'skip');
    return kept.some((_, index) => {
      const [row, column] = [destination.row + at, destination.column + index];
      const isSource = column === range.left && row === range.top + at;
      return !isSource && !isBlank(cells.at(row, column));
    });
  });
}

/**
 * Run it within a step. Rows that a filter leaves out stay as they are. A formula stays where it is; its result may go elsewhere. Numbers that aren't split are no texts
 * whose signs had to be read.
 */
export function* splittingToColumns(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  options: SplitOptions,
  { formats, signs, destination = { row: range.top, column: range.left } }: SplitTarget,
): Paced<void> {
  const { separators } = signs;
  if (separators && separators.decimal === separators.thousands) {
    throw new UserFacingError(tr('The decimal and thousands separators must differ.'));
  }
  const rows = splitColumn(editor, ref, range, options);
  const isInPlace = destination.row === range.top && destination.column === range.left;
  const sheet = editor.sheet(ref);
  const { cells } = sheet;
  for (const [at, fields] of rows.entries()) {
    if (at % rowsAtOnce === 0) yield at / rows.length;
    if (sheetRowFiltered(sheet, range.top + at)) continue;
    const cell = cells.at(range.top + at, range.left);
    const isNumber =
      typeof cell?.value === 'number' && fields.length === 1 && staysNumber(cell, formats[0] ?? 'general');
    if (isInPlace && (isNumber || cell?.formula !== undefined)) continue;
    const [row, column] = [destination.row + at, destination.column];
    if (isNumber) {
      formatCell(editor, ref, row, column, { numberFormat: cell.style.numberFormat });
      setValue(editor, ref, row, column, cell.value, 'n');
      continue;
    }
    leaveTextFormat(editor, ref, row, column, fields, formats);
    enterFields(editor, ref, row, column, fields, { formats, signs });
  }
}

/** In a column of written dates, the order is theirs: a cell that holds a real date was understood before. */
const staysNumber = ({ style }: Cell, format: FieldFormat): boolean =>
  format === 'general' || (format !== 'text' && format !== 'skip' && isDateFormat(style.numberFormat));

/** Where fields are to be read, cells that keep everything as text would stand against that. */
function leaveTextFormat(
  editor: WorkbookEditor,
  ref: SheetRef,
  row: number,
  column: number,
  fields: readonly string[],
  formats: readonly FieldFormat[],
): void {
  const taken = fields.map((_, at) => formats[at] ?? 'general').filter(format => format !== 'skip');
  for (const [at, format] of taken.entries()) {
    if (format === 'text' || cellOrBlank(editor, ref, row, column + at).style.numberFormat !== '@') continue;
    formatCell(editor, ref, row, column + at, { numberFormat: 'General' });
  }
}

/** Rows that are entered between two pauses. */
const rowsAtOnce = 64;

/** The fields of one row from that cell on. Call it within a step. */
export function enterFields(
  editor: WorkbookEditor,
  ref: SheetRef,
  row: number,
  column: number,
  fields: readonly string[],
  { formats, signs }: Pick<SplitTarget, 'formats' | 'signs'>,
): void {
  let next = column;
  for (const [index, field] of fields.entries()) {
    const format = formats[index] ?? 'general';
    if (format !== 'skip') enterField(editor, ref, row, next++, field, format, signs);
  }
}
