// Flash Fill: the empty cells of a column are filled as somebody began to, from what stands beside them.
import type { Paced } from '#core/bytes/paced.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { formatCell } from '#xlsx/display/cell-text.ts';
import { setInput, setValue } from '#xlsx/edit/cells/enter.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { lastColumn, type Range } from '#xlsx/model/address.ts';
import { type Sheet, type SheetRef, sheetRowFiltered } from '#xlsx/model/sheet.ts';
import { patternOf } from './pattern.ts';

/** `range` are the cells of one column, examples included. Rows that a filter leaves out stay as they are. */
export function* fillingByExample(editor: WorkbookEditor, ref: SheetRef, range: Range): Paced<void> {
  const sheet = editor.sheet(ref);
  const { cells } = sheet;
  const { left: column, top } = range;
  const bottom = Math.min(range.bottom, cells.usedBounds().rows);
  const rows = Array.from({ length: Math.max(bottom - top + 1, 0) }, (_, at) => top + at);
  const sources = columnsBeside(sheet, { ...range, bottom });
  const look = { date1904: editor.book.date1904, locale: editor.options.locale };
  const textAt = (row: number, at: number) => {
    const cell = cells.at(row, at);
    return cell ? formatCell(cell, look) : '';
  };
  const fieldsOf = (row: number) => sources.map(at => textAt(row, at));
  const [typed, empty] = [[] as number[], [] as number[]];
  for (const row of rows) (textAt(row, column) === '' ? empty : typed).push(row);
  if (typed.length === 0 || sources.length === 0)
    throw new UserFacingError(
      tr('Type an example beside the list first: the other rows are filled like it.'),
    );
  const examples = typed.map(row => ({ fields: fieldsOf(row), text: textAt(row, column) }));
  // The first one may be the column's name.
  const pattern = patternOf(examples) ?? patternOf(examples.slice(1));
  if (!pattern) {
    throw new UserFacingError(
      tr('No pattern was found that leads from the cells beside to these examples. Type another one.'),
    );
  }
  const areTexts = typeof cells.valueAt(typed.at(-1)!, column) === 'string';
  for (const [at, row] of empty.entries()) {
    if (at % rowsAtOnce === 0) yield at / empty.length;
    if (cells.at(row, column)?.formula !== undefined || sheetRowFiltered(sheet, row)) continue;
    const text = pattern(fieldsOf(row));
    if (!text) continue;
    // Where examples are texts, "007" and "1-2" are, too.
    if (areTexts) setValue(editor, ref, row, column, text, 's');
    else setInput(editor, ref, row, column, text);
  }
}

/** Rows that are filled between two pauses. */
const rowsAtOnce = 64;

/** The filled columns on both sides, the nearest first: no empty one lies between. */
function columnsBeside({ cells }: Sheet, { top, bottom, left: column }: Range): readonly number[] {
  const found: number[] = [];
  for (const by of [-1, 1]) {
    for (let at = column + by; at > 0 && at <= lastColumn; at += by) {
      let isFilled = false;
      cells.forEachIn({ top, bottom, left: at, right: at }, ({ value }) => {
        isFilled ||= value !== null;
      });
      if (!isFilled) break;
      found.push(at);
    }
  }
  return found.sort((one, other) => Math.abs(one - column) - Math.abs(other - column));
}
