// What somebody typed goes into cells, and cells are named for a formula that is being typed.

import { fittingReport } from '#pages/sheet/pivots/pivot-actions.ts';
import { extendedTo, selectedCell, selectedRange } from '#pages/sheet/selection/selection.ts';
import { unmarkCopied } from '#pages/sheet/worker/actions/clipboard/clipboard.ts';
import { type KeyPress, placeByKey, step } from '#pages/sheet/worker/actions/navigation/keys.ts';
import type { MarkedRange } from '#pages/sheet/worker/painting/paint-marks.ts';
import { openedLinks, type ReadLink } from '#pages/sheet/worker/session/requests/linked-step.ts';
import { longChange } from '#pages/sheet/worker/session/requests/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { type CellInput, cellInput } from '#pages/sheet/worker/session/told-to-page/cell-input.ts';
import { tr } from '#types/tr.ts';
import { cellOrBlank, setInput } from '#xlsx/edit/cells/enter.ts';
import { extendTotals } from '#xlsx/edit/cells/extend-totals.ts';
import { goOnWithList } from '#xlsx/edit/cells/go-on-with-list.ts';
import { autoCorrectLink } from '#xlsx/edit/cells/hyperlinks.ts';
import { inputText } from '#xlsx/edit/cells/input-text.ts';
import { keptRuns } from '#xlsx/edit/cells/looks/rich-text.ts';
import { widenColumns } from '#xlsx/edit/lines/fitting/widen-columns.ts';
import { enterLinked } from '#xlsx/edit/links/update-links.ts';
import { nameLabel } from '#xlsx/edit/pivots/fields/name-label.ts';
import { goOnWithTexts } from '#xlsx/edit/tables/grow-table.ts';
import { withTypedSum } from '#xlsx/entry/parse-cell-input.ts';
import { tableCells } from '#xlsx/entry/table-cells.ts';
import { shownFormula } from '#xlsx/entry/typed-formula.ts';
import { columnName, isSingleCell, lastColumn, lastRow, type Range, rangeText } from '#xlsx/model/address.ts';
import { isBlank, type TextRun } from '#xlsx/model/cell.ts';
import { type Sheet, tableAt } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import { sheetNamed } from '#xlsx/model/workbook.ts';
import { askForPivotValue } from '#xlsx/pivots/data/ask-for-value.ts';
import { reportAt } from '#xlsx/pivots/reports.ts';
import { fillTableColumns, takeIntoTable } from './table-growth.ts';

/** What comes after an entry: the next cell, below or beside, or none. */
export type AfterEntry = 'down' | 'up' | 'right' | 'left' | 'stay';

/** The entry belongs to the cell that is active now, whatever sheet is looked at until it is finished. Gives its content. */
export function beginTyping(session: SheetSession): CellInput {
  session.typing = { sheet: session.sheet.id, ...session.selection.active };
  // An entry is unsaved work from its first letter on: who closes the workbook over it is asked.
  session.generation++;
  session.options.changed();
  const { sheet, selection } = session;
  return cellInputAt(session, sheet.id, selection.active.row, selection.active.column);
}

export interface EditedText {
  /** The parts of the text, where they have fonts of their own. */
  readonly runs?: readonly TextRun[];
  /** What the cell seemed to hold when it was opened, where nobody could know yet what it does. */
  readonly guessed?: string;
  /** The other workbooks that a formula names for the first time. */
  readonly links?: readonly ReadLink[];
}

/** Whoever selects a cell and types on in it at once adds to what it holds, not to what the last one held. */
function editedText(text: string, { runs, guessed }: EditedText, { input, richText }: CellInput) {
  if (guessed === undefined || guessed === input || !text.startsWith(guessed)) return { text, runs };
  const own = input + text.slice(guessed.length);
  return { text: own, runs: richText && keptRuns(richText, own) };
}

function cellInputAt({ editor }: SheetSession, id: number, row: number, column: number): CellInput {
  const sheet = editor.sheet(id);
  return cellInput(editor, sheet, cellOrBlank(editor, sheet, row, column));
}

/** The same goes into all sheets of a group. Tells whether it was taken: an entry whose calculation was stopped wasn't. */
export function enter(
  session: SheetSession,
  text: string,
  after: AfterEntry,
  edited: EditedText = {},
): boolean | Promise<boolean> {
  const { sheet, row, column } = session.typing ?? { sheet: session.sheet.id, ...session.selection.active };
  const { editor, options } = session;
  const entry = editedText(text, edited, cellInputAt(session, sheet, row, column));
  const isText = cellOrBlank(editor, sheet, row, column).style.numberFormat === '@';
  const { date1904 } = session.book;
  const own = isText ? entry : { ...entry, text: withTypedSum(entry.text, date1904, options.locale) };
  const sheets = session.groupOf(sheet);
  const links = openedLinks(edited.links ?? []);
  let taken = false;
  const done = longChange(
    session,
    { doing: tr('Calculating…'), step: tr('Typing') },
    function* () {
      const cell = { top: row, left: column, bottom: row, right: column };
      for (const id of sheets) {
        const before = cellOrBlank(editor, id, row, column);
        const report = reportAt(editor.book, editor.sheet(id), row, column);
        if (report && !isBlank(before)) {
          nameLabel(editor, id, report.part, { row, column }, own.text);
          yield* fittingReport(session, { sheet: editor.sheet(id), part: report.part });
          continue;
        }
        const old = editor.sheet(id).cells.fork();
        enterLinked(editor, links, () => {
          if (sheets.length === 1) goOnWithTexts(editor, id, { row, column }, own.text);
          const write = () => setInput(editor, id, row, column, own.text, own.runs);
          goOnWithList(editor, id, { row, column }, own.text, write);
        });
        extendTotals(editor, id, old, cell);
        editor.whenCalculated(() => widenColumns(editor, id, [cell], options.measure, options.locale));
      }
    },
    () => {
      taken = true;
      // Its files were asked for before it was entered.
      if (/^=.*\[/s.test(own.text)) session.linksRead = session.book;
      if (sheets.length === 1) {
        autoCorrectLink(editor, sheet, row, column, own.text);
        const cell = { top: row, left: column, bottom: row, right: column };
        fillTableColumns(session, sheet, cell);
        takeIntoTable(session, sheet, cell);
      }
      stopTyping(session);
      if (after !== 'stay') {
        step(session, after === 'right' || after === 'left', after === 'up' || after === 'left');
      }
    },
  );
  return done ? done.then(() => taken) : taken;
}

/** References of the formula as it stands, to be marked on the sheet; `sheet` names another one than the formula's. */
export function showTyping(
  session: SheetSession,
  references: readonly (MarkedRange & { readonly sheet?: string })[],
): void {
  const home = session.typing?.sheet;
  session.references = references.filter(
    ({ sheet }) => (sheet === undefined ? home : sheetNamed(session.book, sheet)?.id) === session.sheet.id,
  );
  session.options.changed();
}

export function stopTyping(session: SheetSession): void {
  const { typing } = session;
  if (typing) session.generation++;
  session.typing = undefined;
  session.references = [];
  session.target = undefined;
  session.spanEnd = undefined;
  if (typing && session.book.sheets.some(sheet => sheet.id === typing.sheet)) session.showSheet(typing.sheet);
  session.options.changed();
}

/** Escape: what was copied is no longer marked, the brush is put back, and selecting goes on as usual. */
export function dismiss(session: SheetSession): void {
  unmarkCopied(session);
  session.painter = undefined;
  session.afterwards = undefined;
  session.mode = undefined;
  session.ending = false;
  stopTyping(session);
}

/**
 * Keys name the cell that they would select. Each reference begins beside the active cell, `goesOn` beside the last one;
 * Shift then makes that longer.
 */
export function pickByKey(session: SheetSession, press: KeyPress, goesOn: boolean): string | undefined {
  const { target, ground, selection, pointed } = session;
  const isKnown = pointed?.ranges[0] === target;
  const last = goesOn && target ? (isKnown ? pointed : selectedRange(target)) : undefined;
  const place = placeByKey(session, press, last?.focus ?? selection.active);
  if (!place) return undefined;
  const next =
    last && press.shift ? extendedTo(last, place, ground.merges) : selectedCell(place, ground.merges);
  session.pointed = next;
  session.target = next.ranges[0];
  session.reveal(place);
  return pickedText(session, session.target);
}

/**
 * What a formula takes for cells that are pointed at. A value of a PivotTable is asked for by its items, and so is found
 * wherever the report shows it later; columns of a table have their names.
 */
export function pickedText(session: SheetSession, range: Range): string {
  const { book, sheet, typing, editor } = session;
  const asked =
    typing && session.spanEnd === undefined && isSingleCell(range)
      ? askForPivotValue(book, sheet, { row: range.top, column: range.left }, typing.sheet !== sheet.id)
      : undefined;
  if (asked) return shownFormula(asked, book, editor.options);
  return (typing && cellsOfTable(session, range, typing)) ?? referenceTo(session, range);
}

function cellsOfTable(
  { book, sheet, spanEnd, editor }: SheetSession,
  range: Range,
  typing: NonNullable<SheetSession['typing']>,
): string | undefined {
  const named =
    spanEnd === undefined && tableCells(sheet, range, typing.sheet === sheet.id ? typing : undefined);
  const tableHere = tableAt(editor.sheet(typing.sheet), typing.row, typing.column)?.name;
  return named ? shownFormula(named, book, editor.options, tableHere) : undefined;
}

/** The first and the last sheet of those that a formula names at once, in the order of their tabs. */
function spannedSheets({ book: { sheets }, sheet, spanEnd }: SheetSession): readonly Sheet[] {
  return sheets.some(({ id }) => id === spanEnd)
    ? sheets.filter(({ id }) => id === spanEnd || id === sheet.id)
    : [];
}

/** The range of the sheet in front as the formula that is being typed names it. */
export function referenceTo(session: SheetSession, range: Range): string {
  const { sheet, typing } = session;
  const home = typing?.sheet ?? session.pointingFrom ?? sheet.id;
  const span = typing ? spannedSheets(session) : [];
  const [first = sheet, last] = span;
  const prefix = home !== sheet.id || last ? `${sheetPrefixText(first.name, last?.name)}!` : '';
  const { top, left, bottom, right } = range;
  if (top === 1 && bottom === lastRow) return `${prefix}${columnName(left)}:${columnName(right)}`;
  if (left === 1 && right === lastColumn) return `${prefix}${top}:${bottom}`;
  const merge = session.look().cells.merged(top, left);
  const isCell = merge && merge.bottom === bottom && merge.right === right;
  return prefix + rangeText(isCell ? { top, left, bottom: top, right: left } : range);
}

/** What the cell above holds, as it would be typed, or the value that it has now. */
export function textAbove({ editor, sheet, selection }: SheetSession, what: 'input' | 'value'): string {
  const { row, column } = selection.active;
  const cell = row > 1 ? sheet.cells.at(row - 1, column) : undefined;
  if (!cell) return '';
  // A formula is shown as it would be typed here, which may be another table or none.
  return inputText(editor, what === 'input' ? { ...cell, row } : { ...cell, formula: undefined }, sheet);
}

export type FillDirection = 'down' | 'right' | 'up' | 'left';
