// Everything that the page may ask of a workbook's session, by name.

import { readDocumentProperties } from '#core/document-properties/package-properties.ts';
import { watchActions } from '#pages/sheet/checks/watch-actions.ts';
import { controlActions } from '#pages/sheet/controls/control-actions.ts';
import { insertEquation, writeEquation } from '#pages/sheet/equations/equation-actions.ts';
import { formulaActions } from '#pages/sheet/formulas/formula-actions.ts';
import { linkActions } from '#pages/sheet/formulas/links/link-actions.ts';
import { followAgain } from '#pages/sheet/formulas/links/open-books.ts';
import { goToNote } from '#pages/sheet/notes/notes-state.ts';
import { chartActions } from '#pages/sheet/objects/charts/chart-actions.ts';
import { diagramActions } from '#pages/sheet/objects/diagram-actions.ts';
import { insertPulled } from '#pages/sheet/objects/insert-pulled.ts';
import {
  changeObjects,
  copyObjects,
  cropPicture,
  duplicateObjects,
  formatText,
  groupSelected,
  insertNew,
  insertSeveral,
  leadLine,
  lineConnections,
  linkSelected,
  linkText,
  objectLinkToAsk,
  orderSelected,
  pasteCopied,
  pasteEquation,
  pictureToCrop,
  placeObjects,
  removeObjects,
  replacePicture,
  reshapeObject,
  selectObjects,
  selectText,
  setDefaultObject,
  setObjectDuties,
  shownSites,
  typeText,
  ungroupSelected,
} from '#pages/sheet/objects/object-actions.ts';
import { allPicturesActions } from '#pages/sheet/objects/pictures/all-pictures.ts';
import { cellPictureActions } from '#pages/sheet/objects/pictures/cell-picture-actions.ts';
import { selectedPicture, selectionAsPicture } from '#pages/sheet/objects/pictures/selected-picture.ts';
import { gridLines } from '#pages/sheet/objects/snap-to-grid.ts';
import { changeGroups, placeSummaries, showDetail } from '#pages/sheet/outline/outline-actions.ts';
import { pivotActions } from '#pages/sheet/pivots/pivot-actions.ts';
import { protectionActions } from '#pages/sheet/protection/protection-actions.ts';
import { slicerActions } from '#pages/sheet/slicers/slicer-actions.ts';
import { turnFrame } from '#pages/sheet/slicers/turn-frame.ts';
import { sparklinePlaces } from '#pages/sheet/sparklines/sparkline-actions.ts';
import { textCells } from '#pages/sheet/spelling/text-cells.ts';
import {
  checkEntry,
  choicesForCell,
  circleInvalid,
  validationHere,
} from '#pages/sheet/validation/validation-actions.ts';
import { whatIfActions } from '#pages/sheet/what-if/what-if-actions.ts';
import { longWork } from '#pages/sheet/worker/session/requests/long-work.ts';
import { runEdit } from '#pages/sheet/worker/session/requests/run-edit.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { describeStyle } from '#pages/sheet/worker/session/told-to-page/own-styles.ts';
import { returnTo } from '#pages/sheet/worker/session/told-to-page/sheet-place.ts';
import { tr } from '#types/tr.ts';
import { customViews } from '#xlsx/edit/views/custom-views.ts';
import { action } from './action.ts';
import { answerQuestion, doOtherwise } from './clipboard/afterwards.ts';
import { copySelection, cutSelection, paste, pasteOwn } from './clipboard/clipboard.ts';
import { clearHere, deleteHere, insertHere } from './insert-here.ts';
import { fit, lineSize, usualWidth } from './lines.ts';
import { dataActions } from './lists/list-actions.ts';
import { filterButtonHere } from './lists/sort-and-filter.ts';
import { changeDecimals } from './looks/formatting.ts';
import { describeFound, filesToReplace, find, replace } from './navigation/find.ts';
import { followLink, goTo, openPlace } from './navigation/go-to.ts';
import {
  goToCorner,
  moveByKey,
  selectActive,
  selectAll,
  selectLines,
  selectRegion,
  showActive,
  toggleMode,
} from './navigation/keys.ts';
import { startPointing, stopPointing } from './navigation/pointing.ts';
import {
  editHeader,
  headerPicturesToAsk,
  placeHeaderPicture,
  resizeHeaderPicture,
  viewAs,
} from './printing.ts';
import {
  addMacroSheet,
  addSheet,
  addSheetHere,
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
  reachSheetBeside,
  removeSheet,
  showNotes,
  showSheetBeside,
  spanSheets,
  toggleSplit,
  unhideSheet,
} from './sheets.ts';
import { autoSum } from './typing/auto-sum.ts';
import {
  beginTyping,
  dismiss,
  enter,
  pickByKey,
  referenceTo,
  showTyping,
  stopTyping,
  textAbove,
} from './typing/typing.ts';
import { workbookAsWebPage } from './web-page.ts';

/**
 * The key is the name by which the page asks, as in `run('seekGoal', …)`, and the session is put
 * before the arguments that the page sends. Groups of actions are spread into one flat object, so
 * two actions of the same name don't clash visibly: the later one replaces the earlier. A new name
 * has to be looked for in the spread groups too. Entries made with `action` carry their traits as
 * properties of the function itself, so wrapping such an entry in another function would lose
 * them.
 */
export const actions = {
  ...dataActions,
  changeGroups,
  checkEntry,
  choicesForCell,
  circleInvalid,
  validationHere,
  placeSummaries,
  showDetail,
  ...formulaActions,
  ...linkActions,
  ...protectionActions,
  ...pivotActions,
  ...whatIfActions,
  ...slicerActions,
  ...watchActions,
  sparklinePlaces,
  ...chartActions,
  ...diagramActions,
  ...controlActions,
  ...cellPictureActions,
  ...allPicturesActions,
  changeObjects,
  copyObjects,
  cropPicture,
  pictureToCrop,
  pasteCopied,
  duplicateObjects,
  gridLines,
  groupSelected,
  insertEquation,
  insertNew,
  insertSeveral,
  insertPulled,
  leadLine,
  lineConnections,
  writeEquation,
  orderSelected,
  placeHeaderPicture,
  headerPicturesToAsk,
  resizeHeaderPicture,
  placeObjects,
  removeObjects,
  replacePicture,
  setDefaultObject,
  setObjectDuties,
  shownSites,
  formatText,
  linkSelected,
  objectLinkToAsk,
  reshapeObject,
  selectObjects,
  selectText,
  selectedPicture,
  selectionAsPicture,
  workbookAsWebPage,
  linkText,
  pasteEquation,
  typeText,
  ungroupSelected,
  addSheet,
  addMacroSheet,
  addSheetHere,
  answerQuestion,
  autoSum,
  beginTyping,
  changeDecimals,
  changeView,
  clearHere,
  colorSheet,
  copySheetTo,
  copySelection,
  cutSelection,
  deleteHere,
  describeFound,
  describeStyle,
  filesToReplace,
  dismiss,
  doOtherwise,
  edit: runEdit,
  duplicateSheet,
  editHeader,
  enter,
  find,
  textCells,
  followLink,
  fit,
  lineSize,
  usualWidth,
  freeze,
  goTo,
  goToCorner,
  goToNote,
  filterButtonHere,
  groupAll,
  groupSheet,
  spanSheets,
  // Ungrouping is grouping with an empty list of sheets.
  ungroup: (session: SheetSession) => session.groupWith([]),
  hideSheet,
  insertHere,
  moveByKey,
  nameSheet,
  openPlace,
  returnTo,
  paste,
  pasteOwn: action({ repeats: true }, pasteOwn),
  pickByKey,
  placeSheet,
  referenceTo,
  removeSheet,
  replace,
  selectActive,
  selectAll,
  selectLines,
  selectRegion,
  showActive,
  showNotes,
  reachSheetBeside,
  showSheetBeside,
  showTyping,
  startPointing,
  stopPointing,
  stopTyping,
  textAbove,
  toggleMode,
  toggleSplit,
  unhideSheet,
  viewAs,
  /** The last edit that means the same on any cells, on those that are selected now. */
  repeat: async (session: SheetSession): Promise<void> => void (await session.repeat()),
  // The links are followed after the step back, because what they have to agree with is the state
  // that undo restores. Called before it, `followAgain` would work on the state that is about to
  // go. The block body hands no result to the page.
  undo: (session: SheetSession) => {
    session.undo();
    followAgain(session);
  },
  // The same order as for undo: first the workbook changes, then the links follow it.
  redo: (session: SheetSession) => {
    session.redo();
    followAgain(session);
  },
  // Small wrappers like this one call the method on the session, so that it keeps its `this`, and
  // fix which arguments the page may send.
  showSheet: (session: SheetSession, id: number) => session.showSheet(id),
  selectCell: (session: SheetSession, row: number, column: number) => session.selectCell(row, column),
  scrollTo: action({ duringWork: true }, (session: SheetSession, x: number, y: number) =>
    session.scrollTo(x, y),
  ),
  // The page gets the names alone, not the views with what they store.
  customViewNames: (session: SheetSession) => customViews(session.book).map(({ name }) => name),
  documentProperties: (session: SheetSession) => session.told(readDocumentProperties(session.book.package)),
  /** What headers, footers and formulas call the document. */
  nameDocument: (session: SheetSession, file: string, path: string) => {
    // Compared before the names are replaced; one line later both paths would be equal and a move
    // would never be noticed. Only the path counts: another file name with the same path starts no
    // calculation.
    const isMoved = session.names.path !== path;
    session.names = { file, path };
    // Told even where the path stayed, since the file name may be new and is shown too.
    session.options.changed();
    // A read-only workbook takes the new names but isn't calculated again. In this case, and where
    // nothing moved, the answer is undefined and no long work starts.
    if (!isMoved || session.options.readOnly) return undefined;
    // After a move, say from /a/x.xlsx to /b/x.xlsx, the calculation for moved workbooks runs in
    // steps, not the full one that `calculate` asks for.
    return longWork(session, tr('Calculating…'), session.editor.calculateMovedInSteps());
  },
  /** `at` tells which part of a split window scrolls. */
  scrollBy: action(
    { duringWork: true },
    (session: SheetSession, x: number, y: number, at?: { readonly x: number; readonly y: number }) => {
      // A frame under the pointer gets the first chance to take the scrolling; it is asked only if
      // a place was given and no chart is set on the session. It gets one distance, the vertical
      // one unless that is 0: x 30 and y 40 give 40, x 30 and y 0 give 30.
      const isFrame = !session.chart && at !== undefined && turnFrame(session, at, y || x);
      // Where no frame took it, the window scrolls by both distances.
      if (!isFrame) session.scrollBy(x, y, at);
    },
  ),
  // Runs as long work in steps, as the calculation after a move does, and under the same words.
  calculate: (session: SheetSession) =>
    longWork(session, tr('Calculating…'), session.editor.calculateInSteps()),
};

/**
 * Taken from the object itself, so an action that is added, renamed or given other parameters
 * changes the types of the page's requests with it.
 */
export type Actions = typeof actions;
/**
 * For `seekGoal`, the types below leave the formula, the wanted number and the changing cell as
 * what the page sends; an action that takes the session alone leaves an empty list.
 */
export type ActionName = keyof Actions;

/** What the page hands over: everything but the session itself. */
export type Question<Name extends ActionName> =
  Parameters<Actions[Name]> extends [unknown, ...infer Rest] ? Rest : [];
/**
 * Promises are unwrapped, so an action that answers at once and one that answers later look the
 * same to the caller.
 */
export type Answer<Name extends ActionName> = Awaited<ReturnType<Actions[Name]>>;
