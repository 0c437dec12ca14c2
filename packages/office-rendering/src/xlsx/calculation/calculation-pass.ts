// One calculation: works out each formula of a set once, the ones that it reads before it.

import type { SheetArea } from '#xlsx/formula/evaluate/context.ts';
import { evaluateProgram } from '#xlsx/formula/evaluate/evaluator.ts';
import { programOf, UnsupportedFormula } from '#xlsx/formula/parser/program.ts';
import { Arr, type FormulaValue, type Scalar, scalarOf } from '#xlsx/formula/values/arr.ts';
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
  readonly #stack: CellPlace[] = [];
  /** What areas hold of which no formula is calculated here. */
  readonly #areas = new Map<string, Arr>();

  constructor(target: CalculationTarget, dirty: DirtyStates, options: HostOptions) {
    super(target.book, options);
    this.#dirty = dirty;
    this.#target = target;
  }

  run(): void {
    for (const span of this.#dirty.spans()) this.#notePendingArrays(span);
    for (const span of this.#dirty.spans()) {
      for (let row = span.from; row <= span.to && span.open > 0; row++) {
        if (span.states[row - span.from] !== CellState.done) {
          this.#settle({ sheet: span.sheet, row, column: span.column });
        }
      }
    }
  }

  override value(sheet: number, row: number, column: number): Scalar {
    const span = this.#dirty.spanAt(sheet, row, column);
    if (span && span.states[row - span.from] !== CellState.done) {
      if (this.#compute(span, { sheet, row, column }) === 'circular') return 0;
    } else if (this.#arrays.size > 0)
      this.#awaitArrays(sheet, { top: row, left: column, bottom: row, right: column });
    return super.value(sheet, row, column);
  }

  override area(area: SheetArea): Arr {
    const key = `${area.sheet},${area.top},${area.left},${area.bottom},${area.right}`;
    const known = this.#areas.get(key);
    if (known) return known;
    let calculated = false;
    let circular = false;
    this.#dirty.forEachOpen(area.sheet, area, (row, column) => {
      calculated = true;
      const span = this.#dirty.spanAt(area.sheet, row, column);
      if (!span || span.states[row - span.from] === CellState.done) return;
      if (this.#compute(span, { sheet: area.sheet, row, column }) === 'circular') circular = true;
    });
    if (this.#arrays.size > 0) this.#awaitArrays(area.sheet, area);
    const values = super.area(area);
    // Once its formulas are done, nothing in the area changes any more but by spills, which come in another round.
    if (!circular && !(calculated && this.#arrays.size > 0)) this.#areas.set(key, values);
    return values;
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
      if (span && span.states[row - span.from] === CellState.pending)
        this.#compute(span, { sheet, row, column });
    }
  }

  /** Calculates a cell and, where it reads too deep, first what lies at the bottom. */
  #settle(place: CellPlace): void {
    const waiting = [place];
    while (waiting.length > 0) {
      const next = waiting.at(-1)!;
      const span = this.#dirty.spanAt(next.sheet, next.row, next.column);
      if (!span || span.states[next.row - span.from] === CellState.done) {
        waiting.pop();
        continue;
      }
      try {
        span.states[next.row - span.from] = CellState.pending;
        this.#compute(span, next);
        waiting.pop();
      } catch (error) {
        if (!(error instanceof DeferredPrecedent)) throw error;
        this.#waitFor(error.place, waiting);
      }
    }
  }

  /** A cell that already waits for this one closes a circle. */
  #waitFor(place: CellPlace, waiting: CellPlace[]): void {
    const at = waiting.findIndex(
      each => each.sheet === place.sheet && each.row === place.row && each.column === place.column,
    );
    if (at < 0) {
      waiting.push(place);
      return;
    }
    for (const each of waiting.splice(at)) this.#closeCircle(each);
  }

  #closeCircle({ sheet, row, column }: CellPlace): void {
    const span = this.#dirty.spanAt(sheet, row, column);
    const cell = this.grid(sheet).at(row, column);
    if (!span || span.states[row - span.from] === CellState.done) return;
    this.circular.push({ sheet, row, column });
    if (cell) this.#write(cell, 0, sheet);
    this.#finish(span, row);
  }

  #compute(span: DirtySpan, place: CellPlace): 'circular' | undefined {
    const { sheet, row, column } = place;
    const at = row - span.from;
    if (span.states[at] === CellState.active) {
      this.#markCircle(place);
      return 'circular';
    }
    if (this.#stack.length >= deepest) throw new DeferredPrecedent(place);
    const cell = this.grid(sheet).at(row, column);
    if (cell?.formula === undefined) {
      this.#finish(span, row);
      return undefined;
    }
    span.states[at] = CellState.active;
    this.#stack.push(place);
    const circles = this.circular.length;
    try {
      const value = this.#evaluate(cell, place);
      const onCircle = this.circular
        .slice(circles)
        .some(each => each.sheet === sheet && each.row === row && each.column === column);
      if (value !== undefined) this.#place(cell, onCircle ? 0 : value, sheet);
      this.#finish(span, row);
    } catch (error) {
      span.states[at] = CellState.pending;
      throw error;
    } finally {
      this.#stack.pop();
    }
    return undefined;
  }

  /** All evaluations from the given cell's on read each other in a circle. */
  #markCircle({ sheet, row, column }: CellPlace): void {
    const start = this.#stack.findIndex(
      each => each.sheet === sheet && each.row === row && each.column === column,
    );
    this.circular.push(...this.#stack.slice(Math.max(start, 0)));
  }

  #finish(span: DirtySpan, row: number): void {
    const at = row - span.from;
    if (span.states[at] === CellState.done) return;
    span.states[at] = CellState.done;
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
