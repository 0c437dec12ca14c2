// One calculation: works out each formula of a set once, the ones that it reads before it.

import type { SheetArea } from '#xlsx/formula/evaluate/context.ts';
import { evaluateProgram } from '#xlsx/formula/evaluate/evaluator.ts';
import { programOf, UnsupportedFormula } from '#xlsx/formula/parser/program.ts';
import { Arr, type FormulaValue, type Scalar, scalarOf } from '#xlsx/formula/values/arr.ts';
import type { FormulaError } from '#xlsx/formula/values/errors.ts';
import { addedNumbers } from '#xlsx/functions/math/sums.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cell-grid.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { withResult } from './cell-result.ts';
import { CellState, type DirtySpan, type DirtyStates } from './dirty-cells.ts';
import { placeArray } from './place-array.ts';
import { type HostOptions, WorkbookHost } from './workbook-host.ts';

/** Where results go. */
export interface CalculationTarget {
  readonly book: Workbook;
  /** The grid of a sheet that may be written. */
  writableCells(sheet: number): CellGrid;
}

export interface CellPlace {
  readonly sheet: number;
  readonly row: number;
  readonly column: number;
}

export interface ChangedArea extends Range {
  readonly sheet: number;
}

/** As many evaluations may be under way within each other; deeper ones wait until these are unwound. */
const deepest = 64;

/** Thrown to unwind: this cell is to be calculated before those that wait for it. */
class DeferredPrecedent extends Error {
  readonly place: CellPlace;

  constructor(place: CellPlace) {
    super('Deferred');
    this.place = place;
  }
}

interface PendingArray extends CellPlace {
  readonly range: Range;
}

/** An evaluation under way. */
interface Frame extends CellPlace {
  /**
   * The lowest place among the open cells that this one reads, directly or not: when that is its own, no cell before it
   * depends on it and it depends on none of them.
   */
  low: number;
  readsItself: boolean;
}

/** More values than this aren't kept at a time. */
const mostKeptCells = 4_000_000;

export class CalculationPass extends WorkbookHost {
  /** The cells that lie on a circular reference. */
  readonly circular: CellPlace[] = [];
  /** Areas beside their formulas that dynamic arrays have filled or given up. */
  readonly spilled: ChangedArea[] = [];
  /** The formulas of these arrays. */
  readonly resized: CellPlace[] = [];
  readonly #dirty: DirtyStates;
  readonly #target: CalculationTarget;
  readonly #written = new Set<number>();
  /** Areas that array formulas of this calculation will fill, by sheet. */
  readonly #arrays = new Map<number, PendingArray[]>();
  /** The evaluations under way, the outermost first. */
  readonly #stack: Frame[] = [];
  /** Cells that were begun and may yet turn out to depend on each other in a circle. */
  readonly #open: CellPlace[] = [];
  /** What areas hold in which nothing is left to calculate. */
  readonly #areas = new Map<string, Arr>();
  /** The longest area that was read from each top edge on: running totals take over what the one before held. */
  readonly #grown = new Map<string, Arr>();
  readonly #askedOnce = new Set<string>();
  /** The last sum from each top edge on, and the row to which it reaches. */
  readonly #running = new Map<string, { readonly bottom: number; readonly sum: number | FormulaError }>();
  #keptCells = 0;
  /** The bounds of sheets. Results go to cells that count as used already; only spills change them. */
  readonly #bounds = new Map<number, ReturnType<WorkbookHost['bounds']>>();
  #iterating = false;

  constructor(target: CalculationTarget, dirty: DirtyStates, options: HostOptions) {
    super(target.book, options);
    this.#dirty = dirty;
    this.#target = target;
  }

  run(): void {
    for (const span of this.#dirty.spans()) this.#notePendingArrays(span);
    for (const span of this.#dirty.spans()) {
      for (let row = span.from; row <= span.to && span.open > 0; row++) {
        if (stateAt(span, row) !== CellState.done) {
          this.#settle({ sheet: span.sheet, row, column: span.column });
        }
      }
    }
  }

  override value(sheet: number, row: number, column: number): Scalar {
    const span = this.#dirty.spanAt(sheet, row, column);
    if (span && stateAt(span, row) !== CellState.done) {
      this.#compute(span, { sheet, row, column });
      if (stateAt(span, row) !== CellState.done) return 0;
    } else if (this.#arrays.size > 0) {
      this.#awaitArrays(sheet, { top: row, left: column, bottom: row, right: column });
    }
    return super.value(sheet, row, column);
  }

  override area(area: SheetArea): Arr {
    const key = `${area.sheet},${area.top},${area.left},${area.bottom},${area.right}`;
    const known = this.#iterating ? undefined : this.#areas.get(key);
    if (known) return known;
    const circular = this.#settleArea(area);
    if (circular.length > 0) return withZeros(super.area(area), area, circular);
    // From here on the area changes only by spills, and who reads those is calculated in another round.
    if (this.#iterating || this.#arrays.size > 0) return super.area(area);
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
    const isSteady = this.#settleArea(area).length === 0 && !this.#iterating && this.#arrays.size === 0;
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

  /** Calculates what the area still needs; gives the cells that wait for the one that asks. */
  #settleArea(area: SheetArea): readonly CellPlace[] {
    const circular: CellPlace[] = [];
    this.#dirty.forEachOpen(area.sheet, area, (row, column) => {
      const place = { sheet: area.sheet, row, column };
      const span = this.#dirty.spanAt(area.sheet, row, column);
      if (!span || stateAt(span, row) === CellState.done) return;
      this.#compute(span, place);
      if (stateAt(span, row) !== CellState.done) circular.push(place);
    });
    if (this.#arrays.size > 0) this.#awaitArrays(area.sheet, area);
    return circular;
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
    for (let row = span.from; row <= span.to; row++) {
      const range = grid.at(row, span.column)?.array?.range;
      if (!range || (range.top === range.bottom && range.left === range.right)) continue;
      const list = this.#arrays.get(span.sheet) ?? [];
      list.push({ sheet: span.sheet, row, column: span.column, range });
      this.#arrays.set(span.sheet, list);
    }
  }

  /** Calculates the arrays first that will fill cells of the area. */
  #awaitArrays(sheet: number, { top, left, bottom, right }: Range): void {
    for (const { row, column, range } of this.#arrays.get(sheet) ?? []) {
      if (range.top > bottom || range.bottom < top || range.left > right || range.right < left) continue;
      const span = this.#dirty.spanAt(sheet, row, column);
      if (span && stateAt(span, row) === CellState.pending) this.#compute(span, { sheet, row, column });
    }
  }

  /** Calculates a cell and, where it reads too deep, first what lies at the bottom. */
  #settle(place: CellPlace): void {
    const waiting = [place];
    while (waiting.length > 0) {
      const next = waiting.at(-1)!;
      const span = this.#dirty.spanAt(next.sheet, next.row, next.column);
      if (!span || stateAt(span, next.row) === CellState.done) {
        waiting.pop();
        continue;
      }
      try {
        this.#compute(span, next);
        waiting.pop();
      } catch (error) {
        if (!(error instanceof DeferredPrecedent)) throw error;
        const circle = waiting.findIndex(each => samePlace(each, error.place));
        if (circle < 0) waiting.push(error.place);
        // It waits for this one already: a circle longer than evaluations may be deep.
        else this.#closeCircle(waiting.splice(circle));
      }
    }
  }

  #compute(span: DirtySpan, place: CellPlace): void {
    const { sheet, row, column } = place;
    const reader = this.#stack.at(-1);
    if (stateAt(span, row) === CellState.active) {
      const at = this.#open.findLastIndex(each => samePlace(each, place));
      if (reader) {
        reader.low = Math.min(reader.low, at);
        reader.readsItself ||= samePlace(reader, place);
      }
      return;
    }
    if (this.#stack.length >= deepest) throw new DeferredPrecedent(place);
    const cell = this.grid(sheet).at(row, column);
    if (cell?.formula === undefined) {
      this.#finish(span, row);
      return;
    }
    const start = this.#open.length;
    const frame: Frame = { ...place, low: start, readsItself: false };
    span.states[row - span.from] = CellState.active;
    this.#open.push(place);
    this.#stack.push(frame);
    let value: FormulaValue | undefined;
    try {
      value = this.#evaluate(cell, place);
    } catch (error) {
      // All that was begun since is begun anew.
      for (const each of this.#open.splice(start)) this.#reopen(each);
      throw error;
    } finally {
      this.#stack.pop();
    }
    if (frame.low < start) {
      if (reader) reader.low = Math.min(reader.low, frame.low);
      return;
    }
    const group = this.#open.splice(start);
    if (group.length > 1 || frame.readsItself) {
      this.#closeCircle(group);
      return;
    }
    if (value !== undefined) this.#place(cell, value, sheet);
    this.#finish(span, row);
  }

  #reopen({ sheet, row, column }: CellPlace): void {
    const span = this.#dirty.spanAt(sheet, row, column);
    if (span) span.states[row - span.from] = CellState.pending;
  }

  /** Cells that depend on each other in a circle show 0, or are calculated in rounds where the workbook says so. */
  #closeCircle(group: readonly CellPlace[]): void {
    const { iterate, iterations, largestChange } = this.book.calculation;
    this.circular.push(...group);
    for (const { sheet, row, column } of group) {
      const span = this.#dirty.spanAt(sheet, row, column);
      const cell = this.grid(sheet).at(row, column);
      if (cell && !iterate) this.#write(cell, 0, sheet);
      if (span) this.#finish(span, row);
    }
    if (!iterate) return;
    const inOrder = group.toSorted((one, other) => one.row - other.row || one.column - other.column);
    this.#iterating = true;
    try {
      for (let round = 0; round < iterations; round++) if (this.#iterated(inOrder) <= largestChange) break;
    } finally {
      this.#iterating = false;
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
      this.#write(cell, next, place.sheet);
    }
    return largest;
  }

  #finish(span: DirtySpan, row: number): void {
    if (stateAt(span, row) === CellState.done) return;
    span.states[row - span.from] = CellState.done;
    span.open--;
  }

  /** Nothing when the formula can't be calculated here: its cell keeps what it shows. */
  #evaluate(cell: Cell, { sheet, row, column }: CellPlace): FormulaValue | undefined {
    try {
      const arrayRange = cell.array && !cell.array.dynamic ? cell.array.range : undefined;
      const program = programOf(cell.formula!, row, column);
      const site = { sheet, row, column, arrayRange };
      return evaluateProgram(program, this, site, cell.array ? 'arrays' : 'intersection');
    } catch (error) {
      if (error instanceof UnsupportedFormula) return undefined;
      if (error instanceof RangeError && /call stack/i.test(error.message)) return undefined;
      throw error;
    }
  }

  #place(cell: Cell, value: FormulaValue, sheet: number): void {
    if (!cell.array) {
      this.#write(cell, scalarOf(value), sheet);
      return;
    }
    const array = value instanceof Arr ? value : Arr.scalar(value);
    const changes = placeArray(cell, array, {
      grid: this.grid(sheet),
      sheet: this.sheet(sheet),
      write: () => this.#cellsToWrite(sheet),
    });
    if (changes.length > 0) this.#bounds.delete(sheet);
    const { row, column } = cell;
    const now = this.grid(sheet).at(row, column);
    const blocks = (now?.value === '#SPILL!') !== (cell.value === '#SPILL!');
    if (changes.length > 0 || blocks) this.resized.push({ sheet, row, column });
    for (const change of changes) this.spilled.push({ ...change, sheet });
  }

  #write(cell: Cell, value: Scalar, sheet: number): void {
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

function stateAt(span: DirtySpan, row: number): number {
  return span.states[row - span.from];
}

function samePlace(one: CellPlace, other: CellPlace): boolean {
  return one.row === other.row && one.column === other.column && one.sheet === other.sheet;
}

function withZeros(values: Arr, area: Range, places: readonly CellPlace[]): Arr {
  const data = [...values.data];
  for (const { row, column } of places) data[(row - area.top) * values.cols + column - area.left] = 0;
  return new Arr(values.rows, values.cols, data);
}
