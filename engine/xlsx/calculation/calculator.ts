// Keeps the results of a workbook's formulas right: after a change it calculates what the change reaches, and only that.

import { finished, type Paced, portion } from '#core/bytes/paced.ts';
import { rangesTouch } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { CellPlace, Workbook } from '#xlsx/model/workbook.ts';
import { readingSheet } from '#xlsx/read/sheet.ts';
import { edgesOf, type StoredTable, trialsOf, triedResults } from './arrays/data-table.ts';
import { placeTable } from './arrays/place-array.ts';
import { CalculationPass, type CalculationTarget } from './calculation-pass.ts';
import {
  type ChangedArea,
  changedAreas,
  changesSince,
  hasSameLines,
  namesChanged,
  type StepChanges,
} from './changes/changed-areas.ts';
import { changedLinks } from './changes/changed-links.ts';
import { DirtyCells } from './changes/dirty-cells.ts';
import type { FormulaRun } from './changes/moved-runs.ts';
import { FormulaIndex, isBlocked } from './readers/formula-index.ts';
import { edgeAt } from './readers/reads.ts';
import { scratchOf } from './scratch-book.ts';
import { type HostOptions, WorkbookHost } from './workbook-host.ts';

/** A spill may change what others read, so that more is to be calculated; each round settles one layer of them. */
const mostRounds = 50;

/** Data tables whose input cells would be set more often than this together keep what they show. */
const mostTrials = 100_000;

/** Circles are searched by calculating; beyond so many formulas that isn't worth it. */
const mostSearched = 200_000;

/** Cells that changed, or were calculated since a change. */
interface Touched {
  readonly areas: readonly ChangedArea[];
  readonly formulas: DirtyCells;
}

export interface CalculatorOptions extends HostOptions {
  /**
   * The rows of one sheet that have been read. Formulas that see more than these keep their results, and so do those of
   * other sheets.
   */
  readonly rowsRead?: RowsRead;
}

export interface RowsRead {
  readonly sheet: number;
  readonly last: number;
}

export class Calculator {
  readonly options: CalculatorOptions;
  #book: Workbook | undefined;
  #index: FormulaIndex | undefined;
  #tables: readonly StoredTable[] = [];

  constructor(options: CalculatorOptions = {}) {
    this.options = options;
  }

  /**
   * Calculates what depends on the changes of a step that began with `before`. This and the other calculations tell all
   * cells that now depend on themselves, as far as that is known: the same list while it stays the same.
   */
  recalculate(
    before: Workbook,
    target: CalculationTarget,
    changes: StepChanges = changesSince(before),
  ): readonly CellPlace[] {
    return finished(this.recalculating(before, target, changes));
  }

  /** The same with pauses. */
  recalculating(
    before: Workbook,
    target: CalculationTarget,
    changes: StepChanges,
  ): Paced<readonly CellPlace[]> {
    const after = target.book;
    if (before.calculation !== after.calculation || before.date1904 !== after.date1904) {
      return this.calculatingAll(target);
    }
    this.#follow(before);
    const restructured = namesChanged(before, after);
    const { since, earlier, seams } = changes;
    const waiting = restructured ? this.#waitingForSheets() : [];
    const changed = [...earlier, ...seams, ...changedAreas(since, after), ...waiting];
    const hasMoved = this.#followMoves(changes);
    const renamed = this.#follow(after);
    const known = new Set(before.sheets.map(({ id }) => id));
    const isStale = (run: FormulaRun) => {
      const { sheet, reads } = run;
      if (reads.isVolatile || (!known.has(sheet) && readsNamedSheet(reads))) return true;
      if (!reads.usesNames) return false;
      return known.has(sheet) ? hasMoved || !renamed : !this.#isLikeSource(run, after);
    };
    const rowsCameOrWent = visibilityChanged(before, after);
    const linesMoved = seams.length > 0;
    const links = changedLinks(before, after);
    const seeds = [...(renamed ?? [])];
    if (restructured || rowsCameOrWent || linesMoved || links.size > 0) {
      for (const run of this.#index!.all()) {
        const { seesHidden, seesPlaces, links: read } = run.reads;
        const isReached =
          (restructured && isStale(run)) ||
          (rowsCameOrWent && seesHidden) ||
          (linesMoved && seesPlaces) ||
          !links.isDisjointFrom(read);
        if (isReached) seeds.push(run);
      }
    }
    return this.#settle(target, changed, seeds, this.#automaticTables(after));
  }

  /** Calculates only the formulas that were entered since `before`; those that read them keep their results. */
  calculateEntered(before: Workbook, target: CalculationTarget, changes: StepChanges): void {
    this.#follow(before);
    const areas = [...changes.earlier, ...changedAreas(changes.since, target.book)];
    this.#followMoves(changes);
    this.#follow(target.book);
    const entered = new DirtyCells();
    for (const area of areas) {
      this.#markFormulasIn(area, ({ sheet, column }, from, to) => entered.add(sheet, column, from, to));
    }
    this.#calculateOnly(entered, target);
  }

  /** Calculates the formulas of one sheet; other sheets keep their results, also those that read it. */
  calculateSheet(sheet: number, target: CalculationTarget): void {
    this.#follow(target.book);
    const own = new DirtyCells();
    for (const run of this.#index!.all()) {
      if (run.sheet === sheet) own.add(sheet, run.column, run.from, run.to);
    }
    this.#calculateOnly(own, target);
    const tables = this.#tables.filter(table => table.sheet === sheet);
    const touched = tables.flatMap(edgesOf).map(edge => ({ sheet, ...edge }));
    finished(this.#fillTables(target, tables, [{ areas: touched, formulas: own }]));
  }

  #calculateOnly(cells: DirtyCells, target: CalculationTarget): void {
    const pass = new CalculationPass(target, cells.settled(), this.options, this.#index);
    finished(pass.run());
    this.#followSizes(pass);
    this.#book = target.book;
  }

  /** Calculates every formula anew, with pauses. */
  calculatingAll(target: CalculationTarget): Paced<readonly CellPlace[]> {
    this.#follow(target.book);
    return this.#settle(target, [], [...this.#index!.all()], this.#tables);
  }

  /**
   * Calculates what a workbook needs when it was opened: formulas that were saved without a result, those whose result
   * changes by itself, and what depends on them.
   */
  *calculatingOpened(target: CalculationTarget): Paced<readonly CellPlace[]> {
    const { book } = target;
    for (const sheet of book.sheets) yield* readingSheet(sheet);
    if (!this.#index) yield* portion(this.#filing(book), 0, 0.5);
    if (book.calculation.calculateOnOpen) return yield* this.calculatingAll(target);
    this.#follow(book);
    const cellsOf = new Map(book.sheets.map(sheet => [sheet.id, sheet.cells]));
    const seeds: FormulaRun[] = [];
    for (const run of this.#index!.all()) {
      if (run.reads.isVolatile) seeds.push(run);
      else
        seeds.push(...partsWhere(run, row => cellsOf.get(run.sheet)?.at(row, run.column)?.uncached === true));
    }
    return yield* this.#settle(target, [], seeds, this.#automaticTables(book));
  }

  /** Calculates the formulas that tell where the workbook's file is, and what depends on them. */
  calculatingMoved(target: CalculationTarget): Paced<readonly CellPlace[]> {
    this.#follow(target.book);
    const seeds = [...this.#index!.restless()].filter(({ reads }) => reads.tellsFile);
    return this.#settle(target, [], seeds, this.#automaticTables(target.book));
  }

  /**
   * Finds all cells that depend on themselves, which a file doesn't tell. The workbook stays as it is, and so does the
   * answer for one with very many formulas.
   */
  *findingCircles(book: Workbook): Paced<readonly CellPlace[]> {
    this.#follow(book);
    const runs = [...this.#index!.all()];
    const formulas = runs.reduce((sum, { from, to }) => sum + to - from + 1, 0);
    if (formulas > mostSearched) return book.circular;
    const pass = new CalculationPass(
      scratchOf(book),
      this.#reached([], runs).settled(),
      this.options,
      this.#index,
    );
    yield* pass.run();
    return inReadingOrder(book, pass.circular, book.circular);
  }

  *#settle(
    target: CalculationTarget,
    changed: readonly ChangedArea[],
    seeds: readonly FormulaRun[],
    tables: readonly StoredTable[],
  ): Paced<readonly CellPlace[]> {
    const known = target.book.circular;
    let circular = known;
    let areas = changed;
    let runs = [...seeds, ...(changed.length + seeds.length > 0 ? this.#index!.restless() : [])];
    let touched: Touched[] = [];
    let isThrough = false;
    let hasFilled = false;
    try {
      for (let round = 0; round < mostRounds; round++) {
        if (areas.length === 0 && runs.length === 0) {
          areas = yield* this.#fillTables(target, tables, touched);
          touched = [];
          if (areas.length === 0) break;
          // Formulas that find cells as they run may read the tables' results. Random ones would never come to rest.
          if (!hasFilled) runs = [...this.#index!.restless()];
          hasFilled = true;
        }
        const formulas = this.#reached(areas, runs);
        if (tables.length > 0) touched.push({ areas, formulas });
        const dirty = formulas.settled();
        // Whether a cell still lies on a circle is found out anew wherever it is calculated.
        const kept = circular.filter(({ sheet, row, column }) => !dirty.spanAt(sheet, row, column));
        const pass = new CalculationPass(target, dirty, this.options, this.#index);
        yield* pass.run();
        circular = [...kept, ...pass.circular];
        this.#followSizes(pass);
        // The formulas themselves are right now; who reads the cells beside them may not be, nor who waits for room.
        areas = pass.spilled;
        runs = areas.length > 0 ? [...this.#index!.restless()] : [];
      }
      isThrough = true;
    } finally {
      // Given up halfway, the index may hold sizes of arrays that never came to be.
      if (!isThrough) this.#index = undefined;
    }
    // What changed since the index was brought up to date are results, and these it doesn't hold.
    this.#book = target.book;
    return inReadingOrder(target.book, circular, known);
  }

  /** Fills the data tables anew that were touched; gives the areas in which they show something else now. */
  *#fillTables(
    target: CalculationTarget,
    tables: readonly StoredTable[],
    touched: readonly Touched[],
  ): Paced<readonly ChangedArea[]> {
    const filled: ChangedArea[] = [];
    let left = mostTrials;
    for (const table of tables) {
      if (!isTouched(table, touched)) continue;
      const trials = trialsOf(table);
      if (trials.length === 0 || trials.length > left) continue;
      left -= trials.length;
      const inputs = trials[0].inputs.map(({ place: { sheet, row, column } }) => {
        return { sheet, top: row, bottom: row, left: column, right: column };
      });
      const { book } = target;
      const reached = this.#reached(inputs, [...this.#index!.restless()]);
      const results = yield* triedResults(table, trials, { book, reached, options: this.options });
      const sheet = book.sheets.find(({ id }) => id === table.sheet)!;
      const { row, column, dataTable } = table.cell;
      const write = () => target.writableCells(sheet.id);
      const cell = sheet.cells.at(row, column)!;
      if (placeTable(cell, results, { sheet, grid: sheet.cells, taken: [], write })) {
        filled.push({ sheet: sheet.id, ...dataTable!.range });
      }
    }
    return filled;
  }

  #automaticTables({ calculation }: Workbook): readonly StoredTable[] {
    return calculation.mode === 'automatic' ? this.#tables : [];
  }

  /** Arrays may fill other cells than before. */
  #followSizes(pass: CalculationPass): void {
    for (const { sheet, row, column } of pass.resized) {
      const cell = pass.grid(sheet).at(row, column);
      if (cell) this.#index!.set(sheet, cell);
    }
  }

  /** All formulas that read the areas, that read what those give, and so on. */
  #reached(areas: readonly ChangedArea[], seeds: readonly FormulaRun[]): DirtyCells {
    const index = this.#index!;
    const dirty = new DirtyCells();
    const open: ChangedArea[] = [...areas];
    const { rowsRead } = this.options;
    const mark = (run: FormulaRun, from: number, to: number) => {
      if (rowsRead && !seesOnly(rowsRead, run, to)) return;
      const { sheet, column, output } = run;
      const end = readsRowAbove(run) ? run.to : to;
      for (const span of dirty.add(sheet, column, from, end)) {
        open.push({ sheet, top: span.from, bottom: span.to, left: column, right: column });
        if (output) open.push({ sheet, ...output });
      }
    };
    for (const run of seeds) mark(run, run.from, run.to);
    for (const area of areas) this.#markFormulasIn(area, mark);
    for (let area = open.pop(); area; area = open.pop()) index.readersOf(area.sheet, area, mark);
    return dirty;
  }

  /** Whether the formula stands on a copy, and its names mean there what they do on the sheet that was copied. */
  #isLikeSource({ sheet, from, column, reads }: FormulaRun, { sheets }: Workbook): boolean {
    const source = sheets.find(({ id }) => id === sheet)?.copyOf;
    const same = source === undefined ? undefined : this.#index!.runAt(source, from, column);
    return same?.reads.meaning === reads.meaning;
  }

  /** A formula that was just entered is to be calculated itself. */
  #markFormulasIn(area: ChangedArea, mark: (run: FormulaRun, from: number, to: number) => void): void {
    this.#index!.runsIn(area.sheet, area, run => {
      mark(run, Math.max(run.from, area.top), Math.min(run.to, area.bottom));
    });
  }

  /** Where formulas name a sheet that isn't there: another one may get its name. */
  #waitingForSheets(): readonly ChangedArea[] {
    return Array.from(this.#index!.waitingForSheets(), ({ sheet, column, from, to }) => ({
      sheet,
      top: from,
      bottom: to,
      left: column,
      right: column,
    }));
  }

  /** Formulas that moved with their lines keep what is known of them; whether any did. */
  #followMoves({ since, moves }: StepChanges): boolean {
    if (!this.#index || moves.length !== 1 || moves[0].shift.apart) return false;
    const [move] = moves;
    if (namesChanged(this.#book!, move.before)) return false;
    // Formulas may have come or gone earlier in the step.
    this.#follow(move.before);
    this.#index = this.#index.afterMovedLines(new WorkbookHost(since, this.options), move);
    this.#tables = since.sheets.flatMap(tablesOn);
    this.#book = since;
    return true;
  }

  /** Files all formulas of a version. Given up halfway, nothing is filed. */
  *#filing(book: Workbook): Paced<void> {
    this.#index = undefined;
    const { rowsRead } = this.options;
    const index = new FormulaIndex(new WorkbookHost(book, this.options));
    const sheets = rowsRead ? book.sheets.filter(({ id }) => id === rowsRead.sheet) : book.sheets;
    for (const [at, sheet] of sheets.entries())
      yield* portion(index.filling(sheet), at / sheets.length, (at + 1) / sheets.length);
    this.#tables = sheets.flatMap(tablesOn);
    this.#index = index;
    this.#book = book;
  }

  /**
   * Brings the index to the formulas of that version. Gives those that were there before and to whose names something else
   * answers now; nothing where that isn't known.
   */
  #follow(book: Workbook): ReadonlySet<FormulaRun> | undefined {
    const known = this.#book;
    this.#book = book;
    const isOther = known !== undefined && namesChanged(known, book);
    const isPart = this.options.rowsRead !== undefined;
    if (!this.#index || !known || (isOther && isPart) || !hasSameLines(known, book)) {
      finished(this.#filing(book));
      return undefined;
    }
    const index = this.#index;
    let renamed: ReadonlySet<FormulaRun> = new Set();
    if (isOther) {
      renamed = index.followStructure(new WorkbookHost(book, this.options));
      this.#tables = this.#tables.filter(({ sheet }) => book.sheets.some(({ id }) => id === sheet));
    }
    for (const sheet of book.sheets) {
      const old = known.sheets.find(each => each.id === sheet.id);
      if (!old) {
        finished(index.filling(sheet));
        this.#tables = [...this.#tables, ...tablesOn(sheet)];
        continue;
      }
      if (old === sheet || old.cells === sheet.cells) continue;
      let changesTables = false;
      sheet.cells.forEachNewContent(old.cells, (now, before) => {
        changesTables ||= now?.dataTable !== undefined || before?.dataTable !== undefined;
        const same = now?.formula === before?.formula && now?.array === before?.array;
        if (same && (!now || !before || isBlocked(now) === isBlocked(before))) return;
        if (now?.formula !== undefined) index.set(sheet.id, now);
        else if (before) index.delete(sheet.id, before.row, before.column);
      });
      if (!changesTables) continue;
      this.#tables = [...this.#tables.filter(table => table.sheet !== sheet.id), ...tablesOn(sheet)];
    }
    return renamed;
  }
}

function tablesOn({ id, cells }: Sheet): readonly StoredTable[] {
  const tables: StoredTable[] = [];
  cells.forEachDataTable(cell => tables.push({ sheet: id, cell }));
  return tables;
}

/** Whether the run's formulas down to a row read nothing but rows that are there. */
function seesOnly({ sheet, last }: RowsRead, run: FormulaRun, to: number): boolean {
  const { areas, usesNames, isVolatile } = run.reads;
  if (usesNames || isVolatile) return false;
  return areas.every(
    ({ sheet: on = run.sheet, top, bottom }) =>
      on === sheet && edgeAt(top, to) <= last && edgeAt(bottom, to) <= last,
  );
}

/** Whether the formulas or values beside the table may have changed. */
function isTouched(table: StoredTable, touched: readonly Touched[]): boolean {
  const edges = edgesOf(table);
  return touched.some(({ areas, formulas }) =>
    edges.some(
      edge =>
        formulas.touches(table.sheet, edge) ||
        areas.some(area => area.sheet === table.sheet && rangesTouch([edge], area)),
    ),
  );
}

/** The stretches of a run for whose rows the test holds. */
function partsWhere(run: FormulaRun, test: (row: number) => boolean): FormulaRun[] {
  const parts: FormulaRun[] = [];
  let from = 0;
  for (let row = run.from; row <= run.to + 1; row++) {
    const holds = row <= run.to && test(row);
    if (holds && from === 0) from = row;
    if (holds || from === 0) continue;
    parts.push({ ...run, from, to: row - 1 });
    from = 0;
  }
  return parts;
}

/** A formula that reads the one above it passes a change on to the end of its run: that is told at once. */
function readsRowAbove({ column, reads }: FormulaRun): boolean {
  return reads.areas.some(({ sheet, top, bottom, left, right }) => {
    const above = top.relative && bottom.relative && top.at <= -1 && bottom.at >= -1;
    const own = (edge: typeof left) => (edge.relative ? column + edge.at : edge.at);
    return sheet === undefined && above && own(left) <= column && own(right) >= column;
  });
}

/** A copied sheet's formula that names the first sheet reads other cells, seen from its own, than the one there. */
function readsNamedSheet({ areas }: FormulaRun['reads']): boolean {
  return areas.some(({ sheet }) => sheet !== undefined);
}

/** Whether rows were hidden or shown, by hand, by a filter or by their height. */
function visibilityChanged(before: Workbook, after: Workbook): boolean {
  return after.sheets.some(sheet => {
    const old = before.sheets.find(({ id }) => id === sheet.id);
    if (!old || old === sheet) return false;
    return (
      old.hiddenRows !== sheet.hiddenRows ||
      old.rowsHiddenByDefault !== sheet.rowsHiddenByDefault ||
      old.filtered !== sheet.filtered ||
      old.tables !== sheet.tables ||
      (old.rowHeights !== sheet.rowHeights && flatRows(old) !== flatRows(sheet))
    );
  });
}

const flatRows = ({ rowHeights }: Sheet): string =>
  rowHeights
    .runs()
    .filter(({ value }) => value === 0)
    .map(({ from, to }) => `${from}:${to}`)
    .join();

/** Without cells that hold no formula any more; `before` itself where that says the same. */
function inReadingOrder(
  { sheets }: Workbook,
  places: readonly CellPlace[],
  before: readonly CellPlace[],
): readonly CellPlace[] {
  if (places.length === 0) return before.length === 0 ? before : places;
  const tabs = new Map(sheets.map((sheet, tab) => [sheet.id, tab]));
  const holdsFormula = ({ sheet, row, column }: CellPlace) =>
    sheets[tabs.get(sheet) ?? -1]?.cells.at(row, column)?.formula !== undefined;
  const sorted = places
    .filter(holdsFormula)
    .toSorted(
      (one, other) =>
        tabs.get(one.sheet)! - tabs.get(other.sheet)! || one.row - other.row || one.column - other.column,
    );
  const same = (one: CellPlace, other: CellPlace | undefined) =>
    one.sheet === other?.sheet && one.row === other.row && one.column === other.column;
  const isOld = sorted.length === before.length && sorted.every((place, at) => same(place, before[at]));
  return isOld ? before : sorted;
}
