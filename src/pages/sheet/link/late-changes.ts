// Edits and entries are unsaved work from the moment they are asked for, also while a busy worker hasn't heard of them:
// who closes the workbook meanwhile would lose them without a question.
import { Store } from '#pages/shared/store.ts';
import type { ActionName } from '#pages/sheet/worker/actions/actions.ts';

/**
 * Only actions listed here are followed. The type catches a misspelled name but not a missing one,
 * so a new action that changes the workbook has to be added by hand. Reading ones such as
 * `listNames` stay out.
 */
const changes: ReadonlySet<ActionName> = new Set([
  'addMacroSheet',
  'addSheet',
  'addSheetHere',
  'answerQuestion',
  'autoSum',
  'beginTyping',
  'breakLinks',
  'changeDecimals',
  'changeGroups',
  'changeObjects',
  'changePictures',
  'changeStoredRule',
  'chooseOnControl',
  'clearFilter',
  'clearHere',
  'colorSheet',
  'convertToNumbers',
  'copySheetTo',
  'cropPicture',
  'deleteFormat',
  'deleteHere',
  'deleteRule',
  'doOtherwise',
  'dropSubtotals',
  'duplicateObjects',
  'duplicateSheet',
  'edit',
  'editChart',
  'editDiagram',
  'editHeader',
  'editPivot',
  'enter',
  'filterAgain',
  'filterByCells',
  'filterByColor',
  'filterColumn',
  'fit',
  'formatControl',
  'formatText',
  'groupSelected',
  'hideSheet',
  'importText',
  'includeNumbers',
  'insertCarried',
  'insertChart',
  'insertChartSheet',
  'insertControl',
  'insertCopied',
  'insertDiagram',
  'insertEquation',
  'insertHere',
  'insertInCells',
  'insertNew',
  'insertPivot',
  'insertPulled',
  'insertSlicers',
  'insertTimelines',
  'justify',
  'leadLine',
  'leadLinkedFile',
  'linkSelected',
  'linkText',
  'makeNames',
  'moveChart',
  'movePivot',
  'moveSheetBefore',
  'nameSheet',
  'orderRules',
  'orderSelected',
  'paste',
  'pasteCarried',
  'pasteChart',
  'pasteCopied',
  'pasteIntoChart',
  'pasteLinked',
  'pasteNames',
  'pasteOwn',
  'pastePart',
  'pasteTable',
  'placeHeaderPicture',
  'placeInCells',
  'placeObjects',
  'placeOverCells',
  'placeSheet',
  'placeSummaries',
  'protectSheet',
  'protectWorkbook',
  'putRule',
  'redo',
  'refreshTexts',
  'removeDoubles',
  'removeName',
  'removeObjects',
  'removeSheet',
  'renameTable',
  'repeat',
  'replace',
  'replacePicture',
  'reshapeObject',
  'resizeHeaderPicture',
  'saveName',
  'setCalculation',
  'setObjectDuties',
  'setPrecisionAsDisplayed',
  'setUpChartSheet',
  'sort',
  'sortBy',
  'sortExpanded',
  'sortFilter',
  'splitSelection',
  'stopAtRule',
  'subtotal',
  'summarizeScenarios',
  'takeFormats',
  'toggleFilter',
  'turnCheckboxes',
  'typeText',
  'undo',
  'ungroupSelected',
  'unhideSheet',
  'unprotectSheet',
  'unprotectWorkbook',
  'updateLinkedFiles',
  'writeEquation',
]);

/** A worker at rest answers sooner, and its own state tells of the change. */
const lateAfterMs = 50;

/**
 * Counts the changes that the worker hasn't answered and sets `wait` once they take too long.
 * Quick answers leave `wait` as it was, so nothing flickers.
 */
export class LateChanges {
  /** Whether a change waits for the worker. */
  readonly wait = new Store(false);
  #onTheirWay = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;

  follow(action: ActionName, answer: Promise<unknown>): void {
    if (!changes.has(action)) return;
    // Only the first of overlapping changes starts the timer. If one is asked for at 0 ms and
    // another at 30, and the first is answered at 40, the timer still fires at 50 and `wait` holds
    // until the second is answered.
    if (this.#onTheirWay++ === 0) this.#timer = setTimeout(this.tellNow, lateAfterMs);
    const done = () => {
      if (--this.#onTheirWay > 0) return;
      // A timer left running would fire too early for the next change, since its delay began with
      // an earlier one.
      clearTimeout(this.#timer);
      this.wait.set(false);
    };
    // A failed change counts down as well; otherwise `wait` could stay true for good. The caller
    // still has to handle the failure of its own promise.
    answer.then(done, done);
  }

  /**
   * An arrow function, so that `this` survives being handed to `setTimeout`. It can also be called
   * directly, to have `wait` tell of pending changes before the delay is over; with none pending
   * it sets false.
   */
  readonly tellNow = (): void => this.wait.set(this.#onTheirWay > 0);
}
