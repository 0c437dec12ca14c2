// What somebody typed goes into cells, and cells are named for a formula that is being typed.
import { type Paced, pauseEvery } from '#core/bytes/paced.ts';
import { nextCell } from '#pages/sheet/selection/moves.ts';
import { rangeOf } from '#pages/sheet/selection/selection.ts';
import type { MarkedRange } from '#pages/sheet/worker/painting/paint-marks.ts';
import { type CellInput, cellInput } from '#pages/sheet/worker/session/cell-input.ts';
import { type Done, longChange } from '#pages/sheet/worker/session/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { cellOrBlank, clearingContents, setArrayInput, setInput } from '#xlsx/edit/cells/enter.ts';
import { autoCorrectLink } from '#xlsx/edit/cells/hyperlinks.ts';
import { inputText } from '#xlsx/edit/cells/input-text.ts';
import { keptRuns } from '#xlsx/edit/cells/looks/rich-text.ts';
import { refuseTooManyCells } from '#xlsx/edit/cells/too-many-cells.ts';
import { fillingCells } from '#xlsx/edit/data/series/fill.ts';
import { widenColumns } from '#xlsx/edit/lines/widen-columns.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { shownFormula, storedFormula } from '#xlsx/entry/typed-formula.ts';
import { sheetPrefixText } from '#xlsx/formula/language/sheet-prefix.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import {
  columnName,
  lastColumn,
  lastRow,
  type Position,
  type Range,
  rangeText,
} from '#xlsx/model/address.ts';
import type { TextRun } from '#xlsx/model/cell.ts';
import { type Sheet, tableAt } from '#xlsx/model/sheet.ts';
import { shownRanges } from '#xlsx/model/shown-ranges.ts';
import { sheetNamed } from '#xlsx/model/workbook.ts';
import { directionOf, type KeyPress, step } from './keys.ts';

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
  const own = editedText(text, edited, cellInputAt(session, sheet, row, column));
  const sheets = session.groupOf(sheet);
  let taken = false;
  const done = longChange(
    session,
    { doing: tr('Calculating…'), step: tr('Typing') },
    // biome-ignore lint/correctness/useYield: only what follows from the entry takes time
    function* () {
      const cell = { top: row, left: column, bottom: row, right: column };
      for (const id of sheets) {
        setInput(editor, id, row, column, own.text, own.runs);
        widenColumns(editor, id, [cell], options.measure, options.locale);
      }
    },
    () => {
      taken = true;
      if (sheets.length === 1) autoCorrectLink(editor, sheet, row, column, own.text);
      stopTyping(session);
      if (after !== 'stay') {
        step(session, after === 'right' || after === 'left', after === 'up' || after === 'left');
      }
    },
  );
  return done ? done.then(() => taken) : taken;
}

/** The same entry in every selected cell, as Ctrl+Enter gives it; formulas follow their cells. */
export function enterInAll(session: SheetSession, text: string): Done {
  const areas = shownRanges(session.sheet, session.selection.ranges);
  const count = areas.reduce(
    (sum, area) => sum + (area.bottom - area.top + 1) * (area.right - area.left + 1),
    0,
  );
  refuseTooManyCells(count);
  return longChange(
    session,
    { doing: tr('Filling…'), step: tr('Typing') },
    () => enteringInAll(session, areas, count, text),
    () => stopTyping(session),
  );
}

/** The formula as it can be typed in any cell: columns of the table that it was typed in get the table's name. */
function withTable({ book, options }: WorkbookEditor, sheet: Sheet, at: Position, typed: string): string {
  const table = typed.includes('[') ? tableAt(sheet, at.row, at.column) : undefined;
  return table ? shownFormula(storedFormula(typed, book, options, table.name), book, options) : typed;
}

function* enteringInAll(
  { editor, sheet, selection: { active } }: SheetSession,
  areas: readonly Range[],
  count: number,
  text: string,
): Paced<void> {
  const isFormula = text.startsWith('=') && text.length > 1;
  const moved = isFormula ? formulaTranslator(withTable(editor, sheet, active, text.slice(1))) : undefined;
  let done = 0;
  for (const { top, left, bottom, right } of areas) {
    for (let row = top; row <= bottom; row++) {
      for (let column = left; column <= right; column++) {
        if (++done % pauseEvery === 0) yield done / count;
        const own = moved ? `=${moved(row - active.row, column - active.column)}` : text;
        setInput(editor, sheet, row, column, own);
      }
    }
  }
}

/** One formula for the whole selection. */
export function enterArray(session: SheetSession, text: string): void {
  const [range] = session.selection.ranges;
  session.change(tr('Array Formula'), () => setArrayInput(session.editor, session.sheet, range, text));
  stopTyping(session);
}

export function clearSelection(session: SheetSession): Done {
  const { editor, sheet, selection } = session;
  return longChange(session, { doing: tr('Clearing…'), step: tr('Clear') }, function* () {
    for (const range of shownRanges(sheet, selection.ranges)) yield* clearingContents(editor, sheet, range);
  });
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
  if (typing && session.book.sheets.some(sheet => sheet.id === typing.sheet)) session.showSheet(typing.sheet);
  session.options.changed();
}

/** Escape: what was copied is no longer marked, the brush is put back, and selecting goes on as usual. */
export function dismiss(session: SheetSession): void {
  session.copied = undefined;
  session.painter = undefined;
  session.afterwards = undefined;
  session.mode = undefined;
  session.ending = false;
  stopTyping(session);
}

/** Arrow keys name a cell beside the last one, or beside the active cell at first. */
export function pickByKey(session: SheetSession, { key, shift }: KeyPress): string | undefined {
  const direction = directionOf(session, key);
  if (!direction) return undefined;
  const { target } = session;
  const from = target ? { row: target.bottom, column: target.right } : session.selection.active;
  const next = nextCell(session.ground, from, direction);
  const start = shift && target ? { row: target.top, column: target.left } : next;
  session.target = rangeOf(start, next);
  session.reveal(next);
  return referenceTo(session, session.target);
}

/** The range of the sheet in front as the formula that is being typed names it. */
export function referenceTo(session: SheetSession, range: Range): string {
  const { sheet, typing } = session;
  const prefix = typing && typing.sheet !== sheet.id ? `${sheetPrefixText(sheet.name)}!` : '';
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

/** The first line of the selection, seen from where the filling comes, goes on over the rest. */
export function fillSelection(session: SheetSession, to: FillDirection): Done {
  const { editor, sheet, selection } = session;
  const names = {
    down: tr('Fill Down'),
    right: tr('Fill Right'),
    up: tr('Fill Up'),
    left: tr('Fill Left'),
  };
  return longChange(session, { doing: tr('Filling…'), step: names[to] }, function* () {
    for (const range of selection.ranges) {
      const filled = withSource(range, to);
      if (filled) yield* fillingCells(editor, sheet, sourceLine(filled, to), filled, 'copy');
    }
  });
}

/** A single line takes what stands before it; nothing where the sheet ends. */
function withSource(range: Range, to: FillDirection): Range | undefined {
  const { top, left, bottom, right } = range;
  const isLine = to === 'down' || to === 'up' ? top === bottom : left === right;
  if (!isLine) return range;
  switch (to) {
    case 'down':
      return top > 1 ? { ...range, top: top - 1 } : undefined;
    case 'up':
      return bottom < lastRow ? { ...range, bottom: bottom + 1 } : undefined;
    case 'right':
      return left > 1 ? { ...range, left: left - 1 } : undefined;
    case 'left':
      return right < lastColumn ? { ...range, right: right + 1 } : undefined;
  }
}

function sourceLine(range: Range, to: FillDirection): Range {
  const { top, left, bottom, right } = range;
  return {
    down: { ...range, bottom: top },
    up: { ...range, top: bottom },
    right: { ...range, right: left },
    left: { ...range, left: right },
  }[to];
}
