// The editable workbook. Every change runs in a step with a name that can be taken back; when the step ends, the
// formulas that it reaches are calculated.

import { finished, type Paced, portion } from '#core/bytes/paced.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import type { PartVersion } from '#core/part/write-archive.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { undoBudget } from '#types/undo-budget.ts';
import type { CalculationTarget } from '#xlsx/calculation/calculation-pass.ts';
import { Calculator, type CalculatorOptions } from '#xlsx/calculation/calculator.ts';
import {
  afterChangedArea,
  afterMovedLines,
  changesSince,
  type StepChanges,
} from '#xlsx/calculation/changes/changed-areas.ts';
import { type Shift, shiftRange } from '#xlsx/formula/rewrite/shift-range.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import { changedSheet, type Sheet, type SheetRef, type SheetView } from '#xlsx/model/sheet.ts';
import type { CellFont } from '#xlsx/model/style.ts';
import { tabOf } from '#xlsx/model/tabs.ts';
import { type CellPlace, macroSheet, type Workbook } from '#xlsx/model/workbook.ts';
import { firstSheet } from '#xlsx/read/empty-sheet.ts';
import { releaseResults } from './cells/release-results.ts';
import { assertAreasWhole } from './cells/whole-areas.ts';
import { followHiddenLines } from './charts/chart-points.ts';
import { keepControlPlaces } from './controls/keep-control-places.ts';
import { followFilteredLists } from './data/filters/follow-list.ts';
import {
  emptyHistory,
  type History,
  type HistoryBudget,
  pushed,
  type Selection,
  type Step,
} from './history/history.ts';
import { stepSize } from './history/step-size.ts';
import { differsBesideViews, keptViews } from './history/views.ts';
import { keepNoteSizes } from './notes/keep-note-sizes.ts';
import { keepObjectPlaces } from './objects/anchors/keep-places.ts';
import { refreshTextLinks } from './objects/text/refresh-links.ts';
import { guardReports } from './reports/guard-reports.ts';
import { followColumnFormulas } from './tables/column-formula.ts';
import { followTotalCells } from './tables/follow-totals.ts';
import { followHeaderCells } from './tables/header-cells.ts';
import type { WorkbookStep } from './workbook-step.ts';

export interface EditorOptions extends CalculatorOptions {
  /** What the window shows as selected; asked when a step begins. */
  readonly selection?: () => Selection | undefined;
  /** Writes what the window shows of the sheets into their views, which follow it only where somebody asks for them. */
  readonly keepViews?: () => void;
  /** Who signs notes and comments, unless an edit names somebody. */
  readonly author?: string;
  /** The region of the user: how typed numbers and dates are read. */
  readonly locale?: string;
  /** The language in which formulas are typed and shown, such as "de"; English without one. */
  readonly formulaLanguage?: string;
  readonly history?: HistoryBudget;
  /** How many pixels wide the digits of the Normal font are: objects keep their places by it when columns change. */
  readonly digitWidth?: number;
  /** The height in points of a row with one line of a font: new sheets have such rows. */
  readonly lineHeight?: (font: CellFont) => number;
  /** The workbook may only be looked at. */
  readonly viewOnly?: boolean;
}

/** What happened: "change" for an edit, an undo or a redo, "view" when only the way a sheet is looked at changed. */
export type Notice = 'change' | 'view';

class XlsxViewOnlyError extends UserFacingError {
  override name = 'XlsxViewOnlyError';
}

interface OpenStep {
  readonly before: Workbook;
  /** The sheets whose grid belongs to this step alone, so that it may be written. */
  readonly ownCells: Set<number>;
  ownsPackage: boolean;
  /** What is to be calculated when it ends. */
  changes: StepChanges;
  /** What waits for the results. */
  readonly afterwards: (() => void)[];
}

const openStep = (before: Workbook): OpenStep => ({
  before,
  ownCells: new Set(),
  ownsPackage: false,
  afterwards: [],
  changes: changesSince(before),
});

/** What a step takes note of before it changes anything. */
interface Beginning {
  readonly before: Workbook;
  readonly selectionBefore: Selection | undefined;
}

export class WorkbookEditor implements WorkbookStep {
  readonly options: EditorOptions;
  #book: Workbook;
  #saved: Workbook;
  /** Versions that have nothing to save: the saved one, and those with what came to it by itself since. */
  #clean: readonly Workbook[];
  #history: History = emptyHistory;
  #step: OpenStep | undefined;
  #awaitsCalculation = false;
  #changeCount = 0;
  #version = 0;
  readonly #listeners = new Set<(notice: Notice) => void>();
  readonly #openedRanges = new Map<number, ReadonlySet<string>>();
  readonly #calculator: Calculator;
  readonly #target: CalculationTarget;

  constructor(book: Workbook, options: EditorOptions = {}) {
    this.#book = book;
    this.#saved = book;
    this.#clean = [book];
    this.options = options;
    this.#calculator = new Calculator(options);
    const current = () => this.#book;
    this.#target = {
      get book() {
        return current();
      },
      writableCells: sheet => this.#writableCells(sheet),
    };
  }

  /** The workbook as it is now; within a step, with the step's changes so far. */
  get book(): Workbook {
    return this.#book;
  }

  /** Grows with every change: within a step, cells change in their place, and the workbook stays the same. */
  get changeCount(): number {
    return this.#changeCount;
  }

  /**
   * The version that the file holds. A save writes what differs between it and `book`, and tells `markSaved`: both share
   * all that stayed, so the difference is found without looking at the rest.
   */
  get saved(): Workbook {
    return this.#saved;
  }

  get hasUnsavedChanges(): boolean {
    return this.#clean.every(each => differsBesideViews(this.#book, each));
  }

  /** Takes note that the file now holds that version, which may be older than the current one. */
  markSaved(version: Workbook): void {
    this.#saved = version;
    this.#clean = [version];
    this.#notify('view');
  }

  /** Something changed since all was calculated, in a workbook where that happens only by hand. */
  get awaitsCalculation(): boolean {
    return this.#awaitsCalculation && this.#book.calculation.mode === 'manual';
  }

  /** Grows with every notice. */
  get version(): number {
    return this.#version;
  }

  get transacting(): boolean {
    return this.#step !== undefined;
  }

  /** What can be taken back and made again; `undo` and `redo` take the last one of each. */
  get history(): History {
    return this.#history;
  }

  /** The names of the steps that `undo` and `redo` would take. */
  get undoLabel(): string | undefined {
    return this.#history.done.at(-1)?.label;
  }

  get redoLabel(): string | undefined {
    return this.#history.undone.at(-1)?.label;
  }

  /** Calls the listener after every change; the result ends that. */
  subscribe(listener: (notice: Notice) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  /** The sheet as it is now, also a macro sheet, which can't be changed. Throws when it is no longer in the workbook. */
  sheet(ref: SheetRef): Sheet {
    const id = typeof ref === 'number' ? ref : ref.id;
    const found = this.#book.sheets.find(sheet => sheet.id === id) ?? macroSheet(this.#book, id);
    if (!found && id === 0) return firstSheet(this.#book);
    if (!found) throw new Error(`The workbook has no sheet with the id ${id}`);
    return found;
  }

  /**
   * Runs `change` as one step and gives its result. A call within a step joins it. When anything throws, the workbook is
   * as before; a step that changes nothing leaves no trace.
   */
  transact<T>(label: string, change: () => T, selectionAfter?: Selection): T {
    if (this.#step) return change();
    const begun = this.#beginning();
    const result = this.#inStep(change, () => {
      this.#followEdits(begun.before);
      this.#recalculate(begun.before);
      this.#followResults();
    });
    this.#record(label, begun, selectionAfter);
    return result;
  }

  /**
   * The same for work that takes long: it may pause, and until it ends the workbook shows nothing of it. Given up, it has
   * changed nothing; it can't go on after another change.
   */
  *transactInSteps<T>(label: string, change: () => Paced<T>): Paced<T> {
    if (this.#step) return yield* change();
    const begun = this.#beginning();
    const work = this.#changeAndCalculate(change);
    const result = yield* this.#aside(work);
    this.#record(label, begun);
    return result;
  }

  *#changeAndCalculate<T>(change: () => Paced<T>): Paced<T> {
    const before = this.#book;
    const result = yield* portion(change(), 0, 0.5);
    if (this.#book === before) return result;
    this.#followEdits(before);
    if (this.#book.calculation.mode === 'manual') this.#recalculate(before);
    else {
      const calculation = this.#calculator.recalculating(before, this.#target, this.changes);
      this.#keepCircular(yield* portion(calculation, 0.5, 1));
    }
    this.#followResults();
    return result;
  }

  /** Runs work as an open step, which is put aside with all that it changed so far whenever the work pauses. */
  *#aside<T>(work: Paced<T>): Paced<T> {
    const before = this.#book;
    let open: { readonly book: Workbook; readonly step: OpenStep } = {
      book: before,
      step: openStep(before),
    };
    try {
      for (;;) {
        if (this.#book !== before || this.#step) {
          throw new UserFacingError(tr('The workbook was changed meanwhile. Try again.'));
        }
        this.#book = open.book;
        this.#step = open.step;
        let next: IteratorResult<number, T>;
        try {
          next = work.next();
          open = { book: this.#book, step: open.step };
        } finally {
          this.#book = before;
          this.#step = undefined;
        }
        if (next.done) {
          this.#book = open.book;
          return next.value;
        }
        yield next.value;
      }
    } finally {
      work.return(undefined as T);
    }
  }

  #beginning(): Beginning {
    if (this.options.viewOnly) throw new XlsxViewOnlyError(tr('This workbook is open for viewing only.'));
    return { before: this.#book, selectionBefore: this.options.selection?.() };
  }

  /** What belongs to every change of cells. */
  #followEdits(before: Workbook): void {
    assertAreasWhole(before, this.#book);
    guardReports(this, before);
    followHeaderCells(this, before);
    followTotalCells(this, before);
    followColumnFormulas(this, before);
    followFilteredLists(this, before);
    keepObjectPlaces(this, before, this.options.digitWidth);
    keepControlPlaces(this, before);
    followHiddenLines(this, before);
    keepNoteSizes(this, before, this.options.digitWidth);
  }

  /** What drawings keep of the cells' results, and what was waiting for them. */
  #followResults(): void {
    refreshTextLinks(this, this.options.locale);
    for (const work of this.#openStep().afterwards.splice(0)) work();
  }

  /** Runs at the end of the open step, when its formulas have their results; what it changes belongs to the step. */
  whenCalculated(work: () => void): void {
    this.#openStep().afterwards.push(work);
  }

  *#calculated<T>(work: Paced<T>): Paced<T> {
    const result = yield* work;
    this.#followResults();
    return result;
  }

  #record(label: string, { before, selectionBefore }: Beginning, selectionAfter = selectionBefore): void {
    if (this.#book === before) return;
    const after = this.#book;
    const step: Step = {
      label,
      before,
      after,
      selectionBefore,
      selectionAfter,
      ...stepSize(before, after),
    };
    this.#history = pushed(this.#history, step, this.options.history ?? undoBudget().excel);
    this.#awaitsCalculation = before.calculation.mode === 'manual' && after.calculation.mode === 'manual';
    this.#notify('change');
  }

  /**
   * Makes a change that is part of the workbook as it opened, such as results that the file lacks: undo never takes it
   * back, and the steps stay as they are.
   */
  changeAsOpened<T>(change: () => T): T {
    const isClean = !this.#step && !this.hasUnsavedChanges;
    const result = this.#inStepWithoutName(change);
    if (isClean) this.#keepClean();
    return result;
  }

  /** What came by itself has nothing to save. Undo and redo lead back to versions without it, which have nothing either. */
  #keepClean(): void {
    const { done, undone } = this.#history;
    const within = [...done, ...undone].flatMap(({ before, after }) => [before, after]);
    const reached = this.#clean.filter(each => within.some(version => !differsBesideViews(version, each)));
    this.#clean = [...reached, this.#book];
  }

  /**
   * Makes a change that follows one of another workbook: undo never takes it back, but the file has yet to hold it. Who may
   * only look at the workbook has nothing to save.
   */
  changeAlong<T>(change: () => T): T {
    return this.options.viewOnly ? this.changeAsOpened(change) : this.#inStepWithoutName(change);
  }

  /**
   * Takes over what another workbook holds now: undo never takes it back. The file has yet to hold it where cells show
   * something else than before.
   */
  changeLinked(change: () => void): void {
    const isClean = !this.#step && !this.hasUnsavedChanges;
    const { sheets } = this.#book;
    this.changeAlong(change);
    if (isClean && this.#book.sheets === sheets) this.#keepClean();
  }

  #inStepWithoutName<T>(change: () => T): T {
    if (this.#step) return change();
    const before = this.#book;
    const result = this.#inStep(change, () => {
      this.#recalculate(before);
      this.#followResults();
    });
    if (this.#book !== before) this.#notify('change');
    return result;
  }

  /**
   * Makes a step that a dialog shows while it is open. The result takes it back without a trace, as long as nothing else
   * was done since; nothing when the change did nothing.
   */
  preview(label: string, change: () => void): (() => void) | undefined {
    if (this.options.viewOnly) return undefined;
    const history = this.#history;
    this.transact(label, change);
    const step = this.#history.done.at(-1);
    if (this.#history === history || !step) return undefined;
    return () => {
      if (this.#step || this.#history.done.at(-1) !== step) return;
      this.#history = history;
      this.#book = keptViews(step.before, this.#book);
      this.#notify('change');
    };
  }

  /** Calculates all formulas anew, whatever the calculation mode. */
  calculate(): void {
    finished(this.calculateInSteps());
  }

  /** Calculates the formulas of one sheet anew; undo never takes it back, except with the step that it belongs to. */
  calculateSheet(ref: SheetRef): void {
    const before = this.#book;
    const { id } = this.sheet(ref);
    if (this.#step) {
      this.#calculator.calculateSheet(id, this.#target);
      return;
    }
    this.#inStep(
      () => this.#calculator.calculateSheet(id, this.#target),
      () => this.#followResults(),
    );
    if (this.#book !== before) this.#notify('change');
  }

  /** The same with pauses, as `transactInSteps` makes them; undo never takes it back. */
  *calculateInSteps(): Paced<void> {
    const before = this.#book;
    this.#keepCircular(yield* this.#aside(this.#calculated(this.#calculator.calculatingAll(this.#target))));
    this.#awaitsCalculation = false;
    this.#notify(this.#book === before ? 'view' : 'change');
  }

  /**
   * Calculates what a workbook needs that was just opened: results that the file lacks, and those that change by
   * themselves, such as today's date. Undo never takes it back.
   */
  calculateOpened(): void {
    finished(this.calculateOpenedInSteps());
  }

  /** The same with pauses. */
  calculateOpenedInSteps(): Paced<void> {
    return this.#calculateAsOpened(this.#calculator.calculatingOpened(this.#target));
  }

  /** Calculates the formulas that tell the file's name, once that has changed. */
  calculateMovedInSteps(): Paced<void> {
    return this.#calculateAsOpened(this.#calculator.calculatingMoved(this.#target));
  }

  *#calculateAsOpened(work: Paced<readonly CellPlace[]>): Paced<void> {
    const before = this.#book;
    const isClean = !this.hasUnsavedChanges;
    this.#keepCircular(yield* this.#aside(this.#calculated(work)));
    if (isClean) this.#keepClean();
    if (this.#book !== before) this.#notify('change');
  }

  /**
   * Looks for formulas that depend on themselves in a workbook that was just opened. A change meanwhile ends that: it
   * finds those that matter to it.
   */
  *findCirclesInSteps(): Paced<void> {
    const book = this.#book;
    const work = this.#calculator.findingCircles(book);
    for (let next = work.next(); ; next = work.next()) {
      if (this.#book.sheets !== book.sheets || this.#step) return;
      if (next.done) {
        this.#keepCircular(next.value);
        if (next.value !== book.circular) this.#notify('view');
        return;
      }
      yield next.value;
    }
  }

  /** Takes the newest step back; gives the selection that belongs to what is shown now. */
  undo(): Selection | undefined {
    const step = this.#history.done.at(-1);
    if (!step || this.#step) return undefined;
    this.#history = { done: this.#history.done.slice(0, -1), undone: [...this.#history.undone, step] };
    this.#book = keptViews(step.before, this.#book, step.after);
    this.#notify('change');
    return step.selectionBefore;
  }

  /** Makes the step again that was taken back last. */
  redo(): Selection | undefined {
    const step = this.#history.undone.at(-1);
    if (!step || this.#step) return undefined;
    this.#history = { done: [...this.#history.done, step], undone: this.#history.undone.slice(0, -1) };
    this.#book = keptViews(step.after, this.#book, step.before);
    this.#notify('change');
    return step.selectionAfter;
  }

  /** Writes a cell at its row and column. */
  putCell(sheet: SheetRef, cell: Cell): void {
    const cells = this.#writableCells(sheet);
    releaseResults(cells, cell.row, cell.column, cell);
    cells.set(cell);
  }

  /** Takes a cell away, its format included. */
  removeCell(sheet: SheetRef, row: number, column: number): void {
    const cells = this.#writableCells(sheet);
    releaseResults(cells, row, column);
    cells.delete(row, column);
  }

  /** Gives each stored cell of an area the format that `next` makes of its own. */
  restyleCells(sheet: SheetRef, range: Range, next: (styleIndex: number) => number): void {
    this.#writableCells(sheet).restyle(range, next);
  }

  /** Changes fields of a sheet other than its view. */
  changeSheet(ref: SheetRef, changes: Partial<Omit<Sheet, 'id' | 'view'>>): void {
    this.#openStep();
    this.#replaceSheet(changedSheet(this.sheet(ref), changes));
  }

  /** The ranges of a protected sheet that were opened with their password since the workbook is open. */
  openedRanges(ref: SheetRef): ReadonlySet<string> {
    return this.#openedRanges.get(typeof ref === 'number' ? ref : ref.id) ?? new Set();
  }

  /** Opens ranges of a protected sheet to edits, by their names; who calls has checked the password. */
  openRanges(ref: SheetRef, names: readonly string[]): void {
    const opened = [...this.openedRanges(ref), ...names.map(name => name.toUpperCase())];
    this.#openedRanges.set(this.sheet(ref).id, new Set(opened));
  }

  /** Closes all ranges of a sheet that were opened with their password. */
  closeRanges(ref: SheetRef): void {
    this.#openedRanges.delete(this.sheet(ref).id);
  }

  /** Changes fields of the workbook: its list of sheets, names, settings. */
  changeBook(changes: Partial<Omit<Workbook, 'package'>>): void {
    this.#openStep();
    this.#book = { ...this.#book, ...changes };
  }

  /** Changes what a sheet's window remembers. This is no step: undo keeps it. */
  changeView(ref: SheetRef, changes: Partial<SheetView>): void {
    const sheet = this.sheet(ref);
    if (!this.#book.sheets.includes(sheet)) return;
    this.#replaceSheet(changedSheet(sheet, { view: { ...sheet.view, ...changes } }));
    if (!this.#step) this.#notify('view');
  }

  /** Brings a tab of any kind to the front. This is no step, and nothing that has to be saved. */
  showSheet(ref: SheetRef): void {
    const { id } = tabOf(this.#book, ref);
    if (id === this.#book.activeSheet) return;
    this.#book = { ...this.#book, activeSheet: id };
    if (!this.#step) this.#notify('view');
  }

  /** Has formulas that lie outside of the file go with their cells, in place of earlier ones. This is no step. */
  followFormulas(followed: readonly string[]): void {
    this.#book = { ...this.#book, followed };
  }

  /** The workbook as it was when the open step began. */
  get before(): Workbook {
    return this.#openStep().before;
  }

  /** What the open step changed so far. */
  get changes(): StepChanges {
    return this.#openStep().changes;
  }

  /**
   * Takes note that since `before` nothing happened but that cells of a sheet moved. Where whole lines did, results and
   * heights moved along.
   */
  noteMovedCells(before: Workbook, ref: SheetRef, shift: Shift): void {
    const step = this.#openStep();
    const { id } = this.sheet(ref);
    const { circular } = this.#book;
    if (circular.length > 0) this.#keepCircular(circular.flatMap(place => movedPlace(place, id, shift)));
    step.changes = shift.band
      ? changesSince(step.before)
      : afterMovedLines(step.changes, this.#book, { sheet: id, shift, before });
    // That version stays as it is, to be compared with.
    step.ownCells.clear();
  }

  /** Puts a sheet's cells in place of its own, from which they differ in that area: nobody needs to search for it. */
  replaceCells(ref: SheetRef, cells: CellGrid, area: Range): void {
    const step = this.#openStep();
    const before = this.#book;
    this.changeSheet(ref, { cells });
    step.changes = afterChangedArea(step.changes, before, this.#book, { sheet: this.sheet(ref).id, ...area });
    step.ownCells.clear();
  }

  /** Stores other bytes for a part, which nobody may change afterwards; no bytes remove it. */
  replacePart(name: string, bytes: PartVersion | undefined): void {
    const step = this.#openStep();
    // The sheet behind charts that stand alone isn't the workbook's own.
    if (name === '') throw onlyLookedAt(name);
    if (!step.ownsPackage) {
      const old = this.#book.package;
      this.#book = { ...this.#book, package: OfficePackage.fromParts(old.partVersions(), { template: old }) };
      step.ownsPackage = true;
    }
    this.#book.package.adoptPart(name, bytes);
  }

  /** Runs a change and what belongs to it; when either throws, the workbook is as before. */
  #inStep<T>(change: () => T, settle: () => void): T {
    const before = this.#book;
    this.#step = openStep(before);
    try {
      const result = change();
      if (this.#book !== before) settle();
      return result;
    } catch (error) {
      this.#book = before;
      throw error;
    } finally {
      this.#step = undefined;
    }
  }

  #recalculate(before: Workbook): void {
    const { changes } = this;
    if (this.#book.calculation.mode === 'manual') {
      this.#calculator.calculateEntered(before, this.#target, changes);
      return;
    }
    this.#keepCircular(this.#calculator.recalculate(before, this.#target, changes));
  }

  #keepCircular(circular: readonly CellPlace[]): void {
    if (circular !== this.#book.circular) this.#book = { ...this.#book, circular };
  }

  #openStep(): OpenStep {
    if (!this.#step) throw new Error('A workbook changes only within a step: use transact');
    this.#changeCount += 1;
    return this.#step;
  }

  #writableCells(ref: SheetRef) {
    const step = this.#openStep();
    const sheet = this.sheet(ref);
    if (step.ownCells.has(sheet.id)) return sheet.cells;
    const cells = sheet.cells.fork();
    this.#replaceSheet(changedSheet(sheet, { cells }));
    step.ownCells.add(sheet.id);
    return cells;
  }

  #replaceSheet(next: Sheet): void {
    if (!this.#book.sheets.some(sheet => sheet.id === next.id)) throw onlyLookedAt(next.part);
    const sheets = this.#book.sheets.map(sheet => (sheet.id === next.id ? next : sheet));
    this.#book = { ...this.#book, sheets };
  }

  #notify(notice: Notice): void {
    this.#version++;
    for (const listener of [...this.#listeners]) {
      // The change is made; a listener that fails must not keep the others from hearing of it.
      try {
        listener(notice);
      } catch (error) {
        console.error(error);
      }
    }
  }
}

const onlyLookedAt = (part: string) =>
  new UserFacingError(
    part === ''
      ? tr('This workbook has charts alone. Insert a worksheet first.')
      : tr('Macro and dialog sheets can only be looked at.'),
  );

function movedPlace(place: CellPlace, sheet: number, shift: Shift): readonly CellPlace[] {
  if (place.sheet !== sheet) return [place];
  const { row, column } = place;
  const moved = shiftRange({ top: row, bottom: row, left: column, right: column }, shift);
  return moved ? [{ sheet, row: moved.top, column: moved.left }] : [];
}
