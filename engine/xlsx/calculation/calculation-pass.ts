// One calculation: works out each formula of a set once, the ones that it reads before it.
import type { Paced } from '#core/bytes/paced.ts';
import type { SheetArea } from '#xlsx/formula/evaluate/context.ts';
import { evaluateProgram } from '#xlsx/formula/evaluate/evaluator.ts';
import { type Program, programOf } from '#xlsx/formula/parser/program.ts';
import { Arr, type FormulaValue, type Scalar, scalarOf } from '#xlsx/formula/values/arr.ts';
import { ERR, type FormulaError, UnsupportedFormula } from '#xlsx/formula/values/errors.ts';
import { mapValue } from '#xlsx/formula/values/operators.ts';
import { equalKeyOf } from '#xlsx/functions/criteria/criterion.ts';
import type { EqualKey } from '#xlsx/functions/criteria/equal-cells.ts';
import { addedNumbers } from '#xlsx/functions/math/sums.ts';
import { isSingleCell, type Range, samePosition } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import type { CellPlace, Workbook } from '#xlsx/model/workbook.ts';
import { placeArray } from './arrays/place-array.ts';
import { withResult } from './cell-result.ts';
import type { ChangedArea } from './changes/changed-areas.ts';
import { CellState, type DirtySpan, type DirtyStates } from './changes/dirty-cells.ts';
import type { FormulaRun } from './changes/moved-runs.ts';
import { PauseClock } from './pause-clock.ts';
import type { FormulaIndex } from './readers/formula-index.ts';
import { shownNumber } from './shown-precision.ts';
import { leavesSheet, wholeReach } from './spills/whole-lines.ts';
import { type HostOptions, WorkbookHost } from './workbook-host.ts';

/** Where results go. */
export interface CalculationTarget {
  readonly book: Workbook;
  /** The grid of a sheet that may be written. */
  writableCells(sheet: number): CellGrid;
}

/** As many evaluations may be under way within each other; deeper ones wait until these are unwound. */
const deepest = 64;

/** Below a formula that waits for others stand more of them: so many rows are calculated by the path. */
const fullRows = 32;

/** Thrown to give up the evaluations under way, down to that place of the path; the one before goes on. */
class Unwinding extends Error {
  readonly to: number;

  constructor(to: number) {
    super('Unwinding');
    this.to = to;
  }
}

interface PendingArray extends CellPlace {
  readonly range: Range;
  readonly dynamic: boolean;
}

/** A cell that was begun, and needs the next one of the path before it can be finished. */
interface Frame extends CellPlace {
  /** Its place among the open cells. */
  readonly start: number;
  /**
   * The lowest place among the open cells that this one reads, directly or not: when that is its own, no cell before it
   * depends on it and it depends on none of them.
   */
  low: number;
  readsItself: boolean;
}

interface RunningCounts {
  readonly bottom: number;
  readonly counts: Map<EqualKey, number> | undefined;
}

/** More values than this aren't kept at a time. */
const mostKeptCells = 4_000_000;

/** Only a damaged number asks for more, and the circle would go on for days. */
const mostIterations = 32_767;

export class CalculationPass extends WorkbookHost {
  /** The cells that lie on a circular reference. */
  readonly circular: CellPlace[] = [];
  /** Areas beside their formulas that dynamic arrays have filled or given up. */
  readonly spilled: ChangedArea[] = [];
  /** The formulas of these arrays. */
  readonly resized: CellPlace[] = [];
  readonly #dirty: DirtyStates;
  readonly #formulas: FormulaIndex | undefined;
  /** The last run of formulas that say the same: mostly the next one belongs to it, too. */
  #run: FormulaRun | undefined;
  readonly #target: CalculationTarget;
  readonly #written = new Set<number>();
  /** Areas that array formulas of this calculation will fill, by sheet. */
  readonly #arrays = new Map<number, PendingArray[]>();
  /** Each cell reads the next. The last ones are being evaluated, within each other; those before are to be begun anew. */
  readonly #path: Frame[] = [];
  /** How many evaluations are under way. */
  #depth = 0;
  /**
   * Cells that were begun and may yet turn out to depend on each other in a circle. Unless circles are calculated in
   * rounds, these are those of the path.
   */
  readonly #open: CellPlace[] = [];
  /** What areas hold in which nothing is left to calculate. */
  readonly #areas = new Map<string, Arr>();
  /** The longest area that was read from each top edge on: running totals take over what the one before held. */
  readonly #grown = new Map<string, Arr>();
  readonly #askedOnce = new Set<string>();
  /** The last sum from each top edge on, and the row to which it reaches. */
  readonly #running = new Map<string, { readonly bottom: number; readonly sum: number | FormulaError }>();
  /** How often each value stands in the last area from each top edge on, and the row to which that reaches. */
  readonly #counts = new Map<string, RunningCounts>();
  #keptCells = 0;
  /** The bounds of sheets. Results go to cells that count as used already; only spills change them. */
  readonly #bounds = new Map<number, ReturnType<WorkbookHost['bounds']>>();
  #iterating = false;
  /** The formula under way was begun without a place in the path, and must not wait for another cell. */
  #isAtOnce = false;

  /** `formulas` spares reading each formula's text, where an index is at hand. */
  constructor(target: CalculationTarget, dirty: DirtyStates, options: HostOptions, formulas?: FormulaIndex) {
    super(target.book, options);
    this.#dirty = dirty;
    this.#formulas = formulas;
    this.#target = target;
    for (const span of dirty.spans()) this.#notePendingArrays(span);
  }

  /** Calculates all; whoever gives it up must forget what was written. */
  *run(): Paced<void> {
    const spans = [...this.#dirty.spans()];
    const all = spans.reduce((sum, { open }) => sum + open, 0);
    const clock = new PauseClock();
    for (const span of spans) {
      clock.beginSpan();
      let quickFrom = span.from;
      for (let row = span.from; row <= span.to && span.open > 0; row++) {
        if (stateAt(span, row) === CellState.done) continue;
        if (row >= quickFrom) {
          if (this.#calculateAtOnce(span, row)) {
            if (clock.isDue()) yield Math.min(clock.evaluated / all, 1);
            continue;
          }
          quickFrom = row + fullRows;
        }
        this.#begin({ sheet: span.sheet, row, column: span.column });
        while (this.#path.length > 0) {
          this.#evaluateSafely();
          if (clock.isDue()) yield Math.min(clock.evaluated / all, 1);
        }
      }
    }
  }

  /** Calculates a formula that reads only what is calculated, as most do; false where it has to wait for others. */
  #calculateAtOnce(span: DirtySpan, row: number): boolean {
    const { sheet, column } = span;
    const cell = this.grid(sheet).formulaAt(row, column);
    if (cell) {
      let value: FormulaValue | undefined;
      this.#isAtOnce = true;
      try {
        value = this.#evaluate(cell, { sheet, row, column });
      } catch (error) {
        if (error instanceof Unwinding) return false;
        throw error;
      } finally {
        this.#isAtOnce = false;
      }
      if (value !== undefined) this.#place(cell, value, sheet);
    }
    span.states[row - span.from] = CellState.done;
    span.open--;
    return true;
  }

  /** What one cell shows once it is calculated; of the others, only those that it needs are. */
  resultOf(place: CellPlace): Scalar {
    const span = this.#dirty.spanAt(place.sheet, place.row, place.column);
    if (span && stateAt(span, place.row) !== CellState.done) {
      this.#begin(place);
      while (this.#path.length > 0) this.#evaluateSafely();
    }
    return this.value(place.sheet, place.row, place.column);
  }

  override value(sheet: number, row: number, column: number): Scalar {
    const span = this.#dirty.spanAt(sheet, row, column);
    if (span && stateAt(span, row) !== CellState.done) {
      this.#compute(span, { sheet, row, column });
    } else if (this.#arrays.size > 0) {
      this.#awaitArrays(sheet, { top: row, left: column, bottom: row, right: column });
    }
    return super.value(sheet, row, column);
  }

  override area(area: SheetArea): Arr {
    const key = `${area.sheet},${area.top},${area.left},${area.bottom},${area.right}`;
    const known = this.#iterating ? undefined : this.#areas.get(key);
    if (known) return known;
    // From here on the area changes only by spills, and who reads those is calculated in another round.
    if (!this.#settleArea(area)) return super.area(area);
    if (this.#keptCells > mostKeptCells) {
      this.#areas.clear();
      this.#grown.clear();
      this.#keptCells = 0;
    }
    const corner = `${area.sheet},${area.top},${area.left},${area.right}`;
    const before = this.#grown.get(corner);
    const values = before ? this.#fromGrown(before, area) : super.area(area);
    if (!before || values.rows > before.rows) this.#grown.set(corner, values);
    // Who reads one row more each time reads no area twice.
    if (before && !this.#askedOnce.has(key)) {
      this.#askedOnce.add(key);
      return values;
    }
    this.#areas.set(key, values);
    this.#keptCells += values.data.length;
    return values;
  }

  override sum(area: SheetArea): number | FormulaError {
    const isSteady = this.#settleArea(area);
    const corner = `${area.sheet},${area.top},${area.left},${area.right}`;
    const before = isSteady ? this.#running.get(corner) : undefined;
    if (!before || before.bottom > area.bottom) {
      const sum = super.sum(area);
      if (isSteady) this.#running.set(corner, { bottom: area.bottom, sum });
      return sum;
    }
    if (before.bottom === area.bottom || typeof before.sum !== 'number') return before.sum;
    const sum = addedNumbers(before.sum, super.area({ ...area, top: before.bottom + 1 }).data);
    this.#running.set(corner, { bottom: area.bottom, sum });
    return sum;
  }

  override spill(sheet: number, row: number, column: number): Range | undefined {
    // How far an array reaches is known once it is calculated.
    this.value(sheet, row, column);
    return super.spill(sheet, row, column);
  }

  override countEqual(area: SheetArea, key: EqualKey): number | undefined {
    if (!this.#settleArea(area)) return undefined;
    const corner = `${area.sheet},${area.top},${area.left},${area.right}`;
    const before = this.#counts.get(corner);
    // Counting pays from the second row on.
    if (!before) this.#counts.set(corner, { bottom: area.bottom, counts: undefined });
    if (!before || before.bottom > area.bottom) return undefined;
    if (before.bottom === area.bottom) return before.counts && (before.counts.get(key) ?? 0);
    const counts = before.counts ?? new Map<EqualKey, number>();
    const top = before.counts ? before.bottom + 1 : area.top;
    for (const value of super.area({ ...area, top }).data) {
      const own = equalKeyOf(value);
      if (own !== undefined) counts.set(own, (counts.get(own) ?? 0) + 1);
    }
    this.#counts.set(corner, { bottom: area.bottom, counts });
    return counts.get(key) ?? 0;
  }

  /** Calculates what the area still needs; tells whether it then holds its last values. */
  #settleArea(area: SheetArea): boolean {
    let isSteady = !this.#iterating;
    this.#dirty.forEachOpen(area.sheet, area, (row, column) => {
      const span = this.#dirty.spanAt(area.sheet, row, column);
      if (!span || stateAt(span, row) === CellState.done) return;
      this.#compute(span, { sheet: area.sheet, row, column });
      if (stateAt(span, row) !== CellState.done) isSteady = false;
    });
    // What an array fills beyond the cells that it has now is read again in another round.
    if (this.#arrays.size > 0 && !this.#awaitArrays(area.sheet, area)) isSteady = false;
    return isSteady;
  }

  /** The area out of a longer or shorter one that begins at the same cell and is as wide. */
  #fromGrown({ rows: known, cols, data }: Arr, area: SheetArea): Arr {
    const rows = area.bottom - area.top + 1;
    if (known >= rows) return new Arr(rows, cols, data.slice(0, rows * cols));
    return new Arr(rows, cols, data.concat(super.area({ ...area, top: area.top + known }).data));
  }

  override bounds(sheet: number): ReturnType<WorkbookHost['bounds']> {
    const known = this.#bounds.get(sheet) ?? super.bounds(sheet);
    this.#bounds.set(sheet, known);
    return known;
  }

  #notePendingArrays(span: DirtySpan): void {
    const grid = this.grid(span.sheet);
    if (!grid.mayFill) return;
    for (let row = span.from; row <= span.to; row++) {
      const array = grid.formulaAt(row, span.column)?.array;
      if (!array) continue;
      const { range, dynamic } = array;
      if (isSingleCell(range)) continue;
      const list = this.#arrays.get(span.sheet) ?? [];
      list.push({ sheet: span.sheet, row, column: span.column, range, dynamic });
      this.#arrays.set(span.sheet, list);
    }
  }

  /** Calculates the arrays first that will fill cells of the area; tells whether all of them are through. */
  #awaitArrays(sheet: number, { top, left, bottom, right }: Range): boolean {
    let areThrough = true;
    for (const { row, column, range } of this.#arrays.get(sheet) ?? []) {
      if (range.top > bottom || range.bottom < top || range.left > right || range.right < left) continue;
      const span = this.#dirty.spanAt(sheet, row, column);
      if (!span || stateAt(span, row) === CellState.done) continue;
      this.#compute(span, { sheet, row, column });
      areThrough &&= stateAt(span, row) === CellState.done;
    }
    return areThrough;
  }

  /** The last cell of the path, with nothing under way; it may turn out that others have to come first. */
  #evaluateSafely(): void {
    try {
      this.#evaluateLast();
    } catch (error) {
      if (!(error instanceof Unwinding)) throw error;
    }
  }

  /** Calculates a cell that another one reads. */
  #compute(span: DirtySpan, place: CellPlace): void {
    if (this.#isAtOnce) throw new Unwinding(-1);
    if (stateAt(span, place.row) === CellState.active) {
      this.#meetOpen(place);
      return;
    }
    const at = this.#path.length;
    this.#begin(place);
    // Too deep: it is calculated with nothing under way, and then the path backwards from it.
    if (this.#depth >= deepest && !this.#iterating) throw new Unwinding(-1);
    try {
      this.#evaluateLast();
    } catch (error) {
      if (!(error instanceof Unwinding) || error.to !== at) throw error;
    }
  }

  #begin(place: CellPlace): void {
    const start = this.#open.length;
    this.#open.push(place);
    this.#path.push({ ...place, start, low: start, readsItself: false });
    this.#setState(place, CellState.active);
  }

  /**
   * The last cell of the path reads one that waits for it.
   *
   * Each cell of such a circle needs the next before it can say what else it reads, so the same cells are found
   * wherever a calculation begins. That is why none of them may go on with a value that the other doesn't have yet.
   */
  #meetOpen(place: CellPlace): void {
    const at = this.#open.findLastIndex(each => samePlace(each, place));
    if (this.book.calculation.iterate) {
      const reader = this.#path.at(-1);
      if (!reader) return;
      reader.low = Math.min(reader.low, at);
      reader.readsItself ||= at === reader.start;
      return;
    }
    this.#path.length = at;
    this.#closeCircle(this.#open.splice(at));
    throw new Unwinding(at);
  }

  #evaluateLast(): void {
    const frame = this.#path.at(-1)!;
    const { sheet, row, column, start } = frame;
    const cell = this.grid(sheet).formulaAt(row, column);
    let value: FormulaValue | undefined;
    this.#depth++;
    try {
      if (cell) value = this.#evaluate(cell, frame);
    } finally {
      this.#depth--;
    }
    this.#path.pop();
    if (frame.low < start) {
      const reader = this.#path.at(-1)!;
      reader.low = Math.min(reader.low, frame.low);
      return;
    }
    if (this.#open.length > start + 1 || frame.readsItself) {
      this.#closeCircle(this.#open.splice(start));
      return;
    }
    this.#open.length = start;
    if (cell && value !== undefined) this.#place(cell, value, sheet);
    this.#setState(frame, CellState.done);
  }

  /** Cells that depend on each other in a circle show 0, or are calculated in rounds where the workbook says so. */
  #closeCircle(group: readonly CellPlace[]): void {
    const { iterate, maxIterations, maxChange } = this.book.calculation;
    this.circular.push(...group);
    for (const place of group) {
      const cell = this.grid(place.sheet).at(place.row, place.column);
      // A spilled array keeps its size: without its cells there would be no circle, and they would come back.
      const spilled = cell?.array?.dynamic ? cell.array.range : undefined;
      // An error would go round for good, though what gave it is mended.
      if (cell && (!iterate || cell.valueType === 'e')) this.#place(cell, zeros(spilled), place.sheet);
      this.#setState(place, CellState.done);
    }
    if (!iterate) return;
    const inOrder = group.toSorted((one, other) => one.row - other.row || one.column - other.column);
    const within = this.#iterating;
    this.#iterating = true;
    try {
      const rounds = Math.min(maxIterations, mostIterations);
      for (let round = 0; round < rounds; round++) if (this.#iterated(inOrder) <= maxChange) break;
    } finally {
      this.#iterating = within;
    }
  }

  /** Calculates each cell once with the values of the others as they are; gives the largest change of a number. */
  #iterated(group: readonly CellPlace[]): number {
    let largest = 0;
    for (const place of group) {
      const cell = this.grid(place.sheet).at(place.row, place.column);
      const value = cell && this.#evaluate(cell, place);
      if (!cell || value === undefined) continue;
      const next = scalarOf(value);
      const [before, after] = [Number(cell.value ?? 0), typeof next === 'number' ? next : 0];
      if (Number.isFinite(before)) largest = Math.max(largest, Math.abs(after - before));
      this.#place(cell, value, place.sheet);
    }
    return largest;
  }

  #setState({ sheet, row, column }: CellPlace, state: number): void {
    const span = this.#dirty.spanAt(sheet, row, column);
    if (!span || stateAt(span, row) === CellState.done) return;
    span.states[row - span.from] = state;
    if (state === CellState.done) span.open--;
  }

  /**
   * Nothing when the formula can't be calculated here: its cell keeps what it shows, also where the formula was entered
   * again. Where it shows nothing yet, it tells so.
   */
  #evaluate(cell: Cell, { sheet, row, column }: CellPlace): FormulaValue | undefined {
    try {
      const arrayRange = cell.array && !cell.array.dynamic ? cell.array.range : undefined;
      const program = this.#programAt(sheet, row, column) ?? programOf(cell.formula!, row, column);
      const site = { sheet, row, column, arrayRange };
      if (cell.array?.dynamic && leavesSheet(program.expr, row, column)) return ERR.spill;
      const value = evaluateProgram(program, this, site, cell.array ? 'arrays' : 'intersection');
      return this.book.calculation.precisionAsDisplayed ? shownValue(value, cell) : value;
    } catch (error) {
      if (error instanceof UnsupportedFormula) {
        if (cell.uncached && cell.value === null) return error.shown;
        const { uncached, ...kept } = cell;
        if (uncached) this.#cellsToWrite(sheet).set(kept);
        return undefined;
      }
      if (error instanceof RangeError && /call stack/i.test(error.message)) return undefined;
      throw error;
    }
  }

  #programAt(sheet: number, row: number, column: number): Program | undefined {
    const known = this.#run;
    const holds = known?.sheet === sheet && known.column === column && known.from <= row && known.to >= row;
    if (!holds) this.#run = this.#formulas?.runAt(sheet, row, column);
    return this.#run?.program;
  }

  #place(cell: Cell, value: FormulaValue, sheet: number): void {
    if (!cell.array) {
      this.#write(cell, scalarOf(value), sheet);
      return;
    }
    const array = value instanceof Arr ? value : Arr.scalar(value);
    const { row, column } = cell;
    const program = this.#programAt(sheet, row, column) ?? programOf(cell.formula!, row, column);
    const changes = placeArray(cell, array, {
      reach: range => wholeReach(program.expr, range),
      grid: this.grid(sheet),
      sheet: this.sheet(sheet),
      taken: (this.#arrays.get(sheet) ?? []).filter(each => !each.dynamic).map(({ range }) => range),
      write: () => this.#cellsToWrite(sheet),
    });
    if (changes.length > 0) this.#bounds.delete(sheet);
    const now = this.grid(sheet).at(row, column);
    const blocks = (now?.value === '#SPILL!') !== (cell.value === '#SPILL!');
    if (changes.length > 0 || blocks) this.resized.push({ sheet, row, column });
    for (const change of changes) this.spilled.push({ ...change, sheet });
  }

  #write(cell: Cell, value: Scalar, sheet: number): void {
    const result = value ?? 0;
    if (typeof result === 'number' && holdsNumber(cell)) {
      const { row, column } = cell;
      if (this.#written.has(sheet) || this.grid(sheet).valueAt(row, column) !== result)
        this.#cellsToWrite(sheet).setResult(row, column, result);
      return;
    }
    const next = withResult(cell, value);
    if (next !== cell) this.#cellsToWrite(sheet).set(next);
  }

  #cellsToWrite(sheet: number): CellGrid {
    if (!this.#written.has(sheet)) {
      this.#written.add(sheet);
      this.replaceGrid(sheet, this.#target.writableCells(sheet));
    }
    return this.grid(sheet);
  }
}

function shownValue(value: FormulaValue, { style }: Cell): FormulaValue {
  return mapValue(value, element =>
    typeof element === 'number' ? shownNumber(element, style.numberFormat) : element,
  );
}

/** Only its number may become another one. */
const holdsNumber = ({ valueType, uncached, valueMetadata }: Cell): boolean =>
  valueType === 'n' && !uncached && valueMetadata === undefined;

function stateAt(span: DirtySpan, row: number): number {
  return span.states[row - span.from];
}

function samePlace(one: CellPlace, other: CellPlace): boolean {
  return one.sheet === other.sheet && samePosition(one, other);
}

function zeros(range: Range | undefined): FormulaValue {
  if (!range) return 0;
  const [rows, columns] = [range.bottom - range.top + 1, range.right - range.left + 1];
  return new Arr(rows, columns, new Array(rows * columns).fill(0));
}
