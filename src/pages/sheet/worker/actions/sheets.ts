// The tabs below the grid, and how a sheet is looked at.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { Axis } from '#pages/sheet/worker/window/axis.ts';
import { snappedSplitTwips, splitOrNone, twipSize } from '#pages/sheet/worker/window/split-bars.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { insertMacroSheet } from '#xlsx/edit/sheets/insert-macro-sheet.ts';
import { copyTabs, moveTabs } from '#xlsx/edit/sheets/several-tabs.ts';
import {
  deleteSheet,
  insertSheet,
  renameSheet,
  setSheetState,
  setTabColor,
} from '#xlsx/edit/sheets/sheet-commands.ts';
import type { SheetView } from '#xlsx/model/sheet.ts';
import { tabOf, tabsInOrder } from '#xlsx/model/tabs.ts';
import { pickedText } from './typing/typing.ts';

export function addSheet(session: SheetSession, before?: number): void {
  insertSheet(session.editor, undefined, before);
}

/** Before the one in front, so that it also counts in sums over the sheets around. */
export function addSheetHere({ editor }: SheetSession): void {
  const { book } = editor;
  insertSheet(editor, undefined, tabOf(book, book.activeSheet).tab);
}

/** Only the formats with macros keep such a sheet. */
export function addMacroSheet({ editor, names }: SheetSession): void {
  if (!/\.(?:xlsm|xltm)$/i.test(names.file)) {
    throw new UserFacingError(
      tr('Only macro-enabled workbooks keep macro sheets. Save this one as such a workbook (.xlsm) first.'),
    );
  }
  insertMacroSheet(editor, tabOf(editor.book, editor.book.activeSheet).tab);
}

/** A copy behind the sheet itself, and behind all that are selected with it. */
export function duplicateSheet(session: SheetSession, id: number): void {
  const { editor, book } = session;
  const ids = session.groupOf(id);
  copyTabs(editor, ids, Math.max(...ids.map(each => tabOf(book, each).tab)) + 1);
}

export const copySheetTo = (session: SheetSession, id: number, to: number): void =>
  copyTabs(session.editor, session.groupOf(id), to);

/** Without a sheet to stand before, it comes last. All that are selected with it go along. */
export function moveSheetBefore(
  session: SheetSession,
  id: number,
  before: number | undefined,
  copies: boolean,
): void {
  const at = tabsInOrder(session.book).findIndex(tab => tab.id === before);
  const place = copies ? copyTabs : moveTabs;
  place(session.editor, session.groupOf(id), at < 0 ? undefined : at);
}

/** All that are selected with it go as well. */
export function removeSheet(session: SheetSession, id: number): void {
  const { editor } = session;
  editor.transact(tr('Delete Sheet'), () => {
    for (const each of session.groupOf(id)) deleteSheet(editor, each);
  });
}
export const nameSheet = ({ editor }: SheetSession, id: number, name: string): void =>
  renameSheet(editor, id, name);

/** To another place, counted without it; with all that are selected with it. */
export function placeSheet(session: SheetSession, id: number, to: number): void {
  const others = tabsInOrder(session.book).filter(tab => tab.id !== id);
  moveTabs(session.editor, session.groupOf(id), others[to] && tabOf(session.book, others[to]).tab);
}

/** With all that are selected with it. */
export function hideSheet(session: SheetSession, id: number): void {
  const { editor } = session;
  editor.transact(tr('Hide Sheet'), () => {
    for (const each of session.groupOf(id)) setSheetState(editor, each, 'hidden');
  });
}

export const unhideSheet = ({ editor }: SheetSession, id: number): void =>
  setSheetState(editor, id, 'visible');

/** Without a color the tabs are plain again. */
export function colorSheet(session: SheetSession, id: number, color: string | undefined): void {
  const { editor } = session;
  editor.transact(tr('Tab Color'), () => {
    for (const each of session.groupOf(id)) setTabColor(editor, each, color);
  });
}

/** Of all selected sheets. */
export function changeView(session: SheetSession, changes: Partial<SheetView>): void {
  for (const id of session.groupOf(session.sheet.id)) session.editor.changeView(id, changes);
}

export function showNotes(session: SheetSession, shown: boolean): void {
  session.showsNotes = shown;
  session.options.changed();
}

/** The next visible sheet, or the one before. */
export function showSheetBeside(session: SheetSession, by: 1 | -1): void {
  const front = session.chart?.id ?? session.sheet.id;
  const visible = tabsInOrder(session.book).filter(tab => tab.state === 'visible');
  const next = visible[visible.findIndex(({ id }) => id === front) + by];
  if (next) session.showSheet(next.id);
}

/**
 * Takes the next sheet in as well, or leaves the last one out again: of those that are edited together, or that the formula
 * which is being typed names at once. Gives the new reference where `goesOn` says that there is one.
 */
export function reachSheetBeside(session: SheetSession, by: 1 | -1, goesOn: boolean): string | undefined {
  const { book, sheet, typing, spanned, group } = session;
  const order = book.sheets.filter(({ state }) => state === 'visible').map(({ id }) => id);
  const front = order.indexOf(sheet.id);
  const taken = (typing ? spanned : group.others).map(id => order.indexOf(id));
  // The end that moves is the one farther away from the sheet in front.
  const end = taken.reduce((far, at) => (Math.abs(at - front) > Math.abs(far - front) ? at : far), front);
  const next = order[end + by];
  if (next === undefined || session.chart) return undefined;
  if (typing) return spanSheets(session, next, goesOn);
  groupSheet(session, next, true);
  return undefined;
}

export type Freezing = 'panes' | 'row' | 'column' | 'none';

/** Panes freeze above and before the active cell, with what the window shows there. */
export function freeze(session: SheetSession, what: Freezing): void {
  const { editor, sheet, selection } = session;
  const window = session.window();
  const top = window.rows.spans().at(-1)!.first;
  const left = window.columns.spans().at(-1)!.first;
  const { row, column } = selection.active;
  const inView = row > top || column > left;
  const counts = {
    none: { rows: 0, columns: 0 },
    row: { rows: 1, columns: 0 },
    column: { rows: 0, columns: 1 },
    panes: inView
      ? { rows: Math.max(row - top, 0), columns: Math.max(column - left, 0) }
      : { rows: Math.max(Math.floor((window.rows.lineAt(window.place.height) - top) / 2), 1), columns: 0 },
  }[what];
  const frozen = counts.rows > 0 || counts.columns > 0 ? { ...counts, top, left } : undefined;
  editor.changeView(sheet, { frozen, split: undefined });
  session.scrollTo(0, 0);
  if (!frozen) session.reveal({ row: top, column: left });
}

/** Bars above and before the active cell, or through the middle of the window; or none any more. */
export function toggleSplit(session: SheetSession): void {
  const { sheet, selection } = session;
  if (sheet.view.split) {
    session.joinSplit();
    return;
  }
  if (sheet.view.frozen) freeze(session, 'none');
  const window = session.window();
  const { rows, columns, headings, place } = window;
  const { row, column } = selection.active;
  const unit = twipSize(place, sheet.view);
  const bar = (axis: Axis, line: number, heading: number) =>
    snappedSplitTwips(axis, axis.placeOf(line), heading, unit);
  const atCell = { x: bar(columns, column, headings.width), y: bar(rows, row, headings.height) };
  const middle = {
    x: snappedSplitTwips(columns, (place.width - headings.width) / 2, headings.width, unit),
    y: snappedSplitTwips(rows, (place.height - headings.height) / 2, headings.height, unit),
  };
  session.splitAt(splitOrNone(atCell) ?? middle);
}

/** The formula that is being typed names the same cells of all sheets from the one in front to that one. */
export function spanSheets(session: SheetSession, id: number, goesOn: boolean): string | undefined {
  session.spanEnd = id === session.sheet.id ? undefined : id;
  session.options.changed();
  return goesOn && session.target ? pickedText(session, session.target) : undefined;
}

/** Takes a sheet into the group or out of it; `through` takes all from the one in front to it. */
export function groupSheet(session: SheetSession, id: number, through: boolean): void {
  const { front, others } = session.group;
  if (id === front && !through) return;
  const order = session.book.sheets.filter(({ state }) => state === 'visible').map(sheet => sheet.id);
  if (through) {
    const ends = [order.indexOf(front), order.indexOf(id)];
    session.groupWith(order.slice(Math.min(...ends), Math.max(...ends) + 1));
  } else session.groupWith(others.includes(id) ? others.filter(each => each !== id) : [...others, id]);
}

export function groupAll(session: SheetSession): void {
  session.groupWith(session.book.sheets.filter(({ state }) => state === 'visible').map(({ id }) => id));
}
