// Cells that come from other programs: texts as if somebody typed them, with the look that they had there.
import { type Paced, pauseEvery } from '#core/bytes/paced.ts';
import { cellOrBlank, restyled, setInput, setValue } from '#xlsx/edit/cells/enter.ts';
import { extendTotals } from '#xlsx/edit/cells/extend-totals.ts';
import { goOnWithList } from '#xlsx/edit/cells/go-on-with-list.ts';
import { putLink, typedAddress } from '#xlsx/edit/cells/hyperlinks.ts';
import { patchedFont } from '#xlsx/edit/cells/looks/style-patch.ts';
import { CoveredPlaces } from '#xlsx/edit/clipboard/covered-places.ts';
import { pastedArea } from '#xlsx/edit/clipboard/placement.ts';
import { goOnWithTexts } from '#xlsx/edit/tables/grow-table.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseCellInput } from '#xlsx/entry/parse-cell-input.ts';
import { type Position, type Range, rangesMeet } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { StylePatch } from '#xlsx/model/style.ts';

export interface ForeignCell {
  readonly text: string;
  /** With all its digits, where the program tells it beside the text. */
  readonly number?: number;
  /** It was a text there, whatever it looks like. */
  readonly isText?: true;
  /** How many rows and columns the cell covers. */
  readonly rows?: number;
  readonly columns?: number;
  readonly look?: StylePatch;
  /** The parts of the text, where some of them look different. */
  readonly letters?: readonly ForeignLetters[];
  readonly link?: string;
}

export interface ForeignLetters {
  readonly text: string;
  readonly font?: NonNullable<StylePatch['font']>;
}

/** A picture that stands among the rows, over the cells there. */
export interface ForeignPicture {
  readonly bytes: Uint8Array;
  readonly type: string;
  readonly vector?: Uint8Array;
  /** In points. */
  readonly width: number;
  readonly height: number;
}

/** A place in a table, counted from its first cell. */
export interface PlacedCell extends ForeignCell {
  readonly row: number;
  readonly column: number;
  /** In place of a text. */
  readonly picture?: ForeignPicture;
}

/** Texts row by row, as they come from a text. */
export const placedTexts = (rows: readonly (readonly string[])[]): readonly PlacedCell[] =>
  rows.flatMap((cells, row) => cells.map((text, column) => ({ row, column, text })));

function readsAsText({ book, options }: WorkbookEditor, text: string): boolean {
  const read = parseCellInput(text, book.date1904, options.locale, options.formulaLanguage);
  return read.kind === 'empty' || (read.kind === 'value' && typeof read.value === 'string' && !read.quoted);
}

/**
 * Gives the area that was written, whose first cell is the given one. Rows that a filter left out keep what they hold. Run
 * it within a step.
 */
export function* pastingTable(
  editor: WorkbookEditor,
  ref: SheetRef,
  { row: top, column: left }: Position,
  cells: readonly PlacedCell[],
): Paced<Range> {
  let [height, width] = [1, 1];
  for (const { row, column, rows = 1, columns = 1 } of cells) {
    height = Math.max(height, row + rows);
    width = Math.max(width, column + columns);
  }
  const first = { top, left, bottom: top, right: left };
  const copied = { top: 1, left: 1, bottom: height, right: width };
  const { range: target, rows: spans } = pastedArea(editor.sheet(ref), first, copied, 'once');
  const taken: number[] = [];
  for (const { from, to } of spans) for (let row = from; row <= to; row++) taken.push(row);
  const old = editor.sheet(ref).cells.fork();
  const merges: Range[] = [];
  for (const [at, cell] of cells.entries()) {
    if (at % pauseEvery === 0) yield at / cells.length;
    const { row, column, text, number, isText, rows = 1, columns = 1, look, letters, link, picture } = cell;
    if (picture) continue;
    const [y, x] = [taken[row]!, left + column];
    const { numberFormat } = look ?? {};
    // What is entered into such a cell stays as it stands.
    if (numberFormat === '@')
      editor.putCell(ref, restyled(editor, cellOrBlank(editor, ref, y, x), { numberFormat }));
    else if (number === undefined) goOnWithTexts(editor, ref, { row: y, column: x }, text, top);
    const isQuoted = isText && numberFormat !== '@' && !readsAsText(editor, text);
    const entered = isQuoted ? `'${text}` : text;
    const enter = () => setInput(editor, ref, y, x, entered);
    if (look) enter();
    else goOnWithList(editor, ref, { row: y, column: x }, entered, enter);
    // The text brought the format along in which it is written.
    if (number !== undefined) setValue(editor, ref, y, x, number, 'n');
    if (look) editor.putCell(ref, restyled(editor, cellOrBlank(editor, ref, y, x), look));
    if (letters) putLetters(editor, ref, y, x, letters);
    const address = link && typedAddress(link);
    if (address) putLink(editor, ref, { top: y, left: x, bottom: y, right: x }, { address });
    if (rows > 1 || columns > 1)
      merges.push({ top: y, left: x, bottom: taken[row + rows - 1]!, right: x + columns - 1 });
  }
  const sheet = editor.sheet(ref);
  // Cells of a table are never merged.
  const made = merges.filter(merge => !sheet.tables.some(table => rangesMeet(merge, table.range)));
  const kept = sheet.merges.filter(merge => !made.some(each => rangesMeet(each, merge)));
  if (made.length > 0) editor.changeSheet(ref, { merges: [...kept, ...made] });
  const covered = new CoveredPlaces(kept);
  for (const { row, column } of cells) {
    const place = cellOrBlank(editor, ref, taken[row]!, left + column);
    covered.hides(place, place, place);
  }
  covered.refuseLoss();
  extendTotals(editor, ref, old, target);
  return target;
}

/** What became a number, a date or a formula has one look. */
function putLetters(
  editor: WorkbookEditor,
  ref: SheetRef,
  row: number,
  column: number,
  letters: readonly ForeignLetters[],
): void {
  const cell = cellOrBlank(editor, ref, row, column);
  const isWhole = cell.formula === undefined && cell.value === letters.map(({ text }) => text).join('');
  if (!isWhole) return;
  const { theme } = editor.book;
  const richText = letters.map(({ text, font }) => ({
    text,
    ...(font && { font: patchedFont(cell.style.font, font, theme) }),
  }));
  editor.putCell(ref, { ...cell, richText });
}
