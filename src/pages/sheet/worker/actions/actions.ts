// Everything that the page may ask of a workbook's session, by name.
import { formulaActions } from '#pages/sheet/formulas/formula-actions.ts';
import {
  flipSelected,
  leaveObjects,
  nudgeObjects,
  orderSelected,
  pullObject,
  removeObjects,
  selectObjectBeside,
  turnSelected,
} from '#pages/sheet/objects/object-actions.ts';
import { gridLines } from '#pages/sheet/objects/snap-to-grid.ts';
import {
  changeGroups,
  placeSummaries,
  removeOutline,
  showDetail,
} from '#pages/sheet/outline/outline-actions.ts';
import { protectionActions } from '#pages/sheet/protection/protection-actions.ts';
import { checkEntry, choicesForCell } from '#pages/sheet/validation/validation-actions.ts';
import { longWork } from '#pages/sheet/worker/session/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { answerQuestion, doOtherwise } from './afterwards.ts';
import { autoSum } from './auto-sum.ts';
import { copySelection, cutSelection, paste, pasteOwn } from './clipboard.ts';
import { describeFound, find, replace } from './find.ts';
import { followLink, goTo, openPlace } from './go-to.ts';
import {
  goToCorner,
  moveByKey,
  selectActive,
  selectAll,
  selectLines,
  selectRegion,
  showActive,
  toggleMode,
} from './keys.ts';
import { fit, hide, insert, insertBlock, remove, removeBlock, size } from './lines.ts';
import { dataActions } from './lists/list-actions.ts';
import { hasFilterButton } from './lists/sort-and-filter.ts';
import { changeDecimals, clear, drawBorders, format, merge } from './looks/formatting.ts';
import { changeBreaks, choosePrintArea, chooseTitles, editHeader, setUpPage, viewAs } from './printing.ts';
import {
  addSheet,
  changeView,
  colorSheet,
  copySheetTo,
  duplicateSheet,
  freeze,
  groupAll,
  groupSheet,
  hideSheet,
  nameSheet,
  placeSheet,
  removeSheet,
  showNotes,
  showSheetBeside,
  toggleSplit,
  unhideSheet,
} from './sheets.ts';
import {
  beginTyping,
  clearSelection,
  dismiss,
  enter,
  enterArray,
  enterInAll,
  fillSelection,
  pickByKey,
  referenceTo,
  showTyping,
  stopTyping,
  textAbove,
} from './typing.ts';

export const actions = {
  ...dataActions,
  changeGroups,
  checkEntry,
  choicesForCell,
  placeSummaries,
  removeOutline,
  showDetail,
  ...formulaActions,
  ...protectionActions,
  flipSelected,
  gridLines,
  leaveObjects,
  nudgeObjects,
  orderSelected,
  pullObject,
  removeObjects,
  selectObjectBeside,
  turnSelected,
  changeBreaks,
  choosePrintArea,
  chooseTitles,
  setUpPage,
  addSheet,
  answerQuestion,
  autoSum,
  beginTyping,
  changeDecimals,
  changeView,
  clear,
  clearSelection,
  colorSheet,
  copySheetTo,
  copySelection,
  cutSelection,
  describeFound,
  dismiss,
  doOtherwise,
  drawBorders,
  duplicateSheet,
  editHeader,
  enter,
  enterArray,
  enterInAll,
  fillSelection,
  find,
  followLink,
  fit,
  format,
  freeze,
  goTo,
  goToCorner,
  hasFilterButton,
  hide,
  groupAll,
  groupSheet,
  ungroup: (session: SheetSession) => session.groupWith([]),
  hideSheet,
  insert,
  insertBlock,
  merge,
  moveByKey,
  nameSheet,
  openPlace,
  paste,
  pasteOwn,
  pickByKey,
  placeSheet,
  referenceTo,
  remove,
  removeBlock,
  removeSheet,
  replace,
  selectActive,
  selectAll,
  selectLines,
  selectRegion,
  showActive,
  showNotes,
  showSheetBeside,
  showTyping,
  size,
  stopTyping,
  textAbove,
  toggleMode,
  toggleSplit,
  unhideSheet,
  viewAs,
  undo: (session: SheetSession) => session.undo(),
  redo: (session: SheetSession) => session.redo(),
  showSheet: (session: SheetSession, id: number) => session.showSheet(id),
  selectCell: (session: SheetSession, row: number, column: number) => session.selectCell(row, column),
  scrollTo: (session: SheetSession, x: number, y: number) => session.scrollTo(x, y),
  /** What headers, footers and formulas call the document. */
  nameDocument: (session: SheetSession, file: string, path: string) => {
    const isMoved = session.names.path !== path;
    session.names = { file, path };
    session.options.changed();
    if (!isMoved || session.options.readOnly) return undefined;
    return longWork(session, tr('Calculating…'), session.editor.calculateMovedInSteps());
  },
  /** `at` tells which part of a split window scrolls. */
  scrollBy: (session: SheetSession, x: number, y: number, at?: { readonly x: number; readonly y: number }) =>
    session.scrollBy(x, y, at),
  calculate: (session: SheetSession) =>
    longWork(session, tr('Calculating…'), session.editor.calculateInSteps()),
};

export type Actions = typeof actions;
export type ActionName = keyof Actions;

/** What the page hands over: everything but the session itself. */
export type Question<Name extends ActionName> =
  Parameters<Actions[Name]> extends [unknown, ...infer Rest] ? Rest : [];
export type Answer<Name extends ActionName> = Awaited<ReturnType<Actions[Name]>>;
