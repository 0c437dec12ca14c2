// The cells of one worksheet, by row and column.
//
// Rows stand in blocks. What a file holds of plain cells is packed into typed arrays, some 15 bytes a cell, and `at`
// makes the record when somebody asks; formulas and everything written since are kept as records beside them. A block
// belongs to one grid and is copied when another one writes to it, so a copy of a million cells costs next to nothing
// and an undo step holds only what it changed.
import { finished, type Paced } from '#core/bytes/paced.ts';
import { cellAddress, lastRow, position, type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Cell, CellValue, ValueType } from '#xlsx/model/cell.ts';
import type { Formats } from '#xlsx/model/formats.ts';
import type { Refont, Texts } from '#xlsx/model/strings.ts';
import { changesBetween, differencesOf } from './block-differences.ts';
import { boundsOf, forEachFormat, forEachSharedText, usedBounds } from './block-scans.ts';
import { Block, blockBits, columnBits, placeOf } from './cell-block.ts';
import { firstAtLeast, KeptCells } from './kept-cells.ts';
import { blockRows, emptyBlock, type PackedCells, PackedKind } from './packed-cells.ts';
import type { PackedRows } from './packed-rows.ts';
import { type Rearrangement, rearrangedBlocks } from './rearranged-blocks.ts';
import { blocksWithShiftedRows } from './shifted-blocks.ts';

/** What packed cells refer to. */
export interface CellTables {
  readonly formats: Formats;
  readonly strings: Texts;
}

/** Gets a cell as it is now and as it was. */
export type CellChange = (now: Cell | undefined, before: Cell | undefined) => unknown;

/** Asked about the rows from one to another. */
export type RowsQuestion = (from: number, to: number) => boolean;

export class CellGrid {
  readonly tables: CellTables;
  #blocks: (Block | undefined)[] = [];
  #owner = {};
  #size = 0;
  #writes = 0;
  /** Whether a formula or a data table may fill an area: most sheets have none, and needn't be searched. */
  #mayFill = false;

  constructor(tables: CellTables) {
    this.tables = tables;
  }

  /** A grid over blocks of packed rows, the first of which starts at row 1. */
  static packed(tables: CellTables, blocks: readonly (PackedCells | undefined)[]): CellGrid {
    const grid = new CellGrid(tables);
    grid.#blocks = blocks.map(packed => packed && new Block(grid.#owner, { packed, kept: new KeptCells() }));
    grid.#size = blocks.reduce((sum, packed) => sum + (packed?.columns.length ?? 0), 0);
    return grid;
  }

  /** Whether a formula or a data table may fill an area of this sheet. */
  get mayFill(): boolean {
    return this.#mayFill;
  }

  /** The number of stored cells, blank ones that only carry a format among them. */
  get size(): number {
    return this.#size;
  }

  /** Grows with every write: an unchanged number on the same grid means unchanged cells. */
  get writes(): number {
    return this.#writes;
  }

  /** One past the last row that may hold a cell. */
  get rowsEnd(): number {
    for (let at = this.#blocks.length - 1; at >= 0; at--) {
      const block = this.#blocks[at];
      if (block && (block.packed.columns.length > 0 || block.kept.size > 0)) {
        return Math.min((at + 1) << blockBits, lastRow) + 1;
      }
    }
    return 1;
  }

  /** The last row and the last column that hold a value or a formula; 0 where there is none. */
  usedBounds(): { readonly rows: number; readonly columns: number } {
    return usedBounds(this.#blocks);
  }

  /** The smallest area that holds all stored cells; nothing where there are none. */
  bounds(): Range | undefined {
    return boundsOf(this.#blocks);
  }

  /** Calls back with the formats of its cells; those of neighbors that look alike come once. */
  forEachFormat(visit: (format: number) => void): void {
    forEachFormat(this.#blocks, visit);
  }

  /** Calls back with the index of the shared text of each cell that has one, in no promised order. */
  forEachSharedText(visit: (index: number) => void): void {
    forEachSharedText(this.#blocks, visit);
  }

  /** The cells of an area whose texts have parts with fonts of their own. */
  richTextsIn({ top, left, bottom, right }: Range): readonly Cell[] {
    const found: Cell[] = [];
    const end = Math.min(this.#blocks.length, ((bottom - 1) >> blockBits) + 1);
    for (let at = (top - 1) >> blockBits; at < end; at++) {
      const block = this.#blocks[at];
      if (!block) continue;
      const { packed, kept } = block;
      const firstRow = (at << blockBits) + 1;
      const last = Math.min(bottom - firstRow, blockRows - 1);
      for (let line = Math.max(top - firstRow, 0); line <= last; line++) {
        for (let index = packed.from(line, left); index < packed.starts[line + 1]; index++) {
          const column = packed.columns[index];
          if (column > right) break;
          const isRich =
            packed.kinds[index] === PackedKind.text &&
            typeof this.tables.strings.get(packed.numbers[index]) === 'object';
          if (!isRich || kept.has((line << columnBits) + column - 1)) continue;
          found.push(this.#record(packed, index, firstRow + line));
        }
      }
      for (const cell of kept.records()) {
        if (cell?.richText && rangeHolds({ top, left, bottom, right }, cell.row, cell.column))
          found.push(kept.get(placeOf(cell.row, cell.column))!);
      }
    }
    return found;
  }

  /** The cell at an A1 address without dollar signs. */
  get(address: string): Cell | undefined {
    const { row, column } = position(address);
    return this.at(row, column);
  }

  at(row: number, column: number): Cell | undefined {
    const block = this.#blocks[(row - 1) >> blockBits];
    if (!block) return undefined;
    if (block.kept.size > 0) {
      const kept = block.kept.get(placeOf(row, column));
      if (kept !== undefined) return kept ?? undefined;
    }
    const index = block.packed.find((row - 1) & (blockRows - 1), column);
    return index < 0 ? undefined : this.#record(block.packed, index, row);
  }

  /** The same without its last number, for those who ask what it calculates. */
  formulaAt(row: number, column: number): Cell | undefined {
    const kept = this.#blocks[(row - 1) >> blockBits]?.kept.lookingAt(placeOf(row, column));
    return kept?.formula === undefined ? undefined : kept;
  }

  /** The index of the stored text that the cell shows. */
  sharedTextAt(row: number, column: number): number | undefined {
    const block = this.#blocks[(row - 1) >> blockBits];
    if (!block) return undefined;
    if (block.kept.size > 0) {
      const kept = block.kept.recordAt(placeOf(row, column));
      if (kept !== undefined) return kept?.sharedString;
    }
    const index = block.packed.find((row - 1) & (blockRows - 1), column);
    if (index < 0 || block.packed.kinds[index] !== PackedKind.text) return undefined;
    const text = block.packed.numbers[index];
    return text < this.tables.strings.storedCount ? text : undefined;
  }

  /** Whether a cell is stored there, be it a blank one. */
  has(row: number, column: number): boolean {
    const block = this.#blocks[(row - 1) >> blockBits];
    if (!block) return false;
    const kept = block.kept.recordAt(placeOf(row, column));
    if (kept !== undefined) return kept !== null;
    return block.packed.find((row - 1) & (blockRows - 1), column) >= 0;
  }

  /** The columns from `left` to `right` in which the row has no stored cell. */
  gapsIn(row: number, left: number, right: number): readonly number[] {
    if (this.#isPackedFull(row, left, right)) return noColumns;
    const gaps: number[] = [];
    for (let column = left; column <= right; column++) if (!this.has(row, column)) gaps.push(column);
    return gaps;
  }

  /** What the cell holds, without making a record of it; null for an empty one. Errors give their text. */
  valueAt(row: number, column: number): CellValue {
    const block = this.#blocks[(row - 1) >> blockBits];
    if (!block) return null;
    if (block.kept.size > 0) {
      const kept = block.kept.valueAt(placeOf(row, column));
      if (kept !== undefined) return kept;
    }
    const index = block.packed.find((row - 1) & (blockRows - 1), column);
    return index < 0 ? null : this.#value(block.packed, index);
  }

  /** Puts the cell at its row and column, in place of what stands there. */
  set(cell: Cell): void {
    const block = this.#ownBlock((cell.row - 1) >> blockBits);
    const place = placeOf(cell.row, cell.column);
    const before = block.kept.recordAt(place);
    const stood =
      before === undefined
        ? block.packed.find((cell.row - 1) & (blockRows - 1), cell.column) >= 0
        : before !== null;
    if (!stood) this.#size++;
    block.kept.set(place, cell);
    this.#writes++;
    if (cell.array || cell.dataTable) this.#mayFill = true;
  }

  /** Another number for a formula whose cell holds one. */
  setResult(row: number, column: number, result: number): void {
    const [at, place] = [(row - 1) >> blockBits, placeOf(row, column)];
    const block = this.#blocks[at];
    if (block?.owner !== this.#owner && block?.kept.valueAt(place) === result) return;
    this.#ownBlock(at).kept.setResult(place, result);
    this.#writes++;
  }

  /** Gives each cell of an area the format that `next` makes of its own. No cell gets a new record for it. */
  restyle(range: Range, next: (styleIndex: number) => number): void {
    const { top, left, bottom, right } = range;
    const nextLook = askedOncePerRun(index => {
      const styleIndex = next(index);
      return { styleIndex, style: this.tables.formats.style(styleIndex) };
    });
    const nextStyle = (index: number) => nextLook(index).styleIndex;
    const end = Math.min(this.#blocks.length, ((bottom - 1) >> blockBits) + 1);
    for (let at = (top - 1) >> blockBits; at < end; at++) {
      const block = this.#blocks[at];
      if (!block) continue;
      const firstRow = (at << blockBits) + 1;
      const lines = [Math.max(top - firstRow, 0), Math.min(bottom - firstRow, blockRows - 1)] as const;
      const packed = block.packed.restyled(...lines, left, right, nextStyle);
      const isInside = (place: number) =>
        rangeHolds(range, firstRow + (place >> columnBits), columnOf(place));
      const kept = block.kept.restyled(isInside, nextLook);
      if (packed !== block.packed || kept !== block.kept)
        this.#blocks[at] = new Block(this.#owner, { packed, kept: kept.copy() });
    }
    this.#writes++;
  }

  /** Takes the cell away; whether there was one. */
  delete(row: number, column: number): boolean {
    if (!this.has(row, column)) return false;
    const block = this.#ownBlock((row - 1) >> blockBits);
    const place = placeOf(row, column);
    if (block.packed.find((row - 1) & (blockRows - 1), column) >= 0) {
      block.kept.set(place, null);
    } else block.kept.delete(place);
    this.#size--;
    this.#writes++;
    return true;
  }

  /** A copy at next to no cost: a write to either of the two doesn't show in the other. */
  fork(): CellGrid {
    const copy = new CellGrid(this.tables);
    copy.#blocks = this.#blocks.slice();
    copy.#mayFill = this.#mayFill;
    copy.#size = this.#size;
    copy.#writes = this.#writes;
    this.#owner = {};
    return copy;
  }

  /**
   * A copy with `count` new rows before row `at`, or without as many from it on where that is below 0. `follow` gets each
   * record that isn't plain, at its new place, and gives what it says there.
   */
  withShiftedRows(at: number, count: number, follow: (moved: Cell) => Cell): CellGrid {
    const copy = new CellGrid(this.tables);
    copy.#blocks = blocksWithShiftedRows(this.#blocks, { at, count, owner: copy.#owner, follow });
    let gone = 0;
    const [from, to] = count > 0 ? [lastRow + 1 - count, lastRow + 1] : [at, at - count];
    this.forEachInRows(from, to, () => gone++);
    copy.#mayFill = this.#mayFill;
    copy.#size = this.#size - gone;
    copy.#writes = this.#writes + 1;
    this.#owner = {};
    return copy;
  }

  /** A copy in which the cells of some columns come from other rows. */
  *withRearrangedRows(arrangement: Rearrangement): Paced<CellGrid> {
    const copy = new CellGrid(this.tables);
    copy.#blocks = yield* rearrangedBlocks(this.#blocks, copy.#owner, arrangement);
    for (const block of copy.#blocks) copy.#size += block ? block.packed.columns.length + block.kept.size : 0;
    copy.#mayFill = this.#mayFill;
    copy.#writes = this.#writes + 1;
    return copy;
  }

  /** A copy whose cells look as other formats of the same indexes say, and parts of their texts as `refont` does. */
  reformatted(tables: CellTables, refont: Refont): CellGrid {
    const copy = new CellGrid(tables);
    const restyled = (cell: Cell | null) =>
      cell && {
        ...cell,
        style: tables.formats.style(cell.styleIndex),
        ...(cell.richText && { richText: refont(cell.richText) }),
      };
    copy.#blocks = this.#blocks.map(block => {
      if (!block || block.kept.size === 0) return block;
      const kept = new Map(Array.from(block.kept.entries(), ([place, cell]) => [place, restyled(cell)]));
      return new Block(copy.#owner, { packed: block.packed, kept: new KeptCells(kept, block.kept.order) });
    });
    copy.#mayFill = this.#mayFill;
    copy.#size = this.#size;
    copy.#writes = this.#writes;
    this.#owner = {};
    return copy;
  }

  /**
   * Hands the cells of one row on, from left to right: plain ones into `packed`, moved to another row and by `columnOf`,
   * and the records of all others to `visit`. A column that becomes 0 is left out.
   */
  copyRow(
    row: number,
    to: number,
    packed: Pick<PackedRows, 'add'>,
    columnOf: (column: number) => number,
    visit: (cell: Cell) => void,
  ): void {
    const block = this.#blocks[(row - 1) >> blockBits];
    if (!block) return;
    const { packed: cells, kept } = block;
    const line = (row - 1) & (blockRows - 1);
    const order = kept.size > 0 ? kept.order : noPlaces;
    const first = firstAtLeast(order, line << columnBits);
    let next = first;
    for (let index = cells.starts[line]; index < cells.starts[line + 1]; index++) {
      const column = cells.columns[index];
      const place = (line << columnBits) + column - 1;
      while (order[next] < place) next++;
      if (order[next] === place) continue;
      const target = columnOf(column);
      if (target > 0) packed.add(to, target, cells.kinds[index], cells.numbers[index], cells.styles[index]);
    }
    for (let at = first; order[at] < (line + 1) << columnBits; at++) visitKept(kept, order[at], visit);
  }

  /** All cells, row by row and from left to right. */
  forEach(visit: (cell: Cell) => void): void {
    this.forEachInRows(1, lastRow + 1, visit);
  }

  *values(): Generator<Cell> {
    for (let at = 0; at < this.#blocks.length; at++) {
      const cells: Cell[] = [];
      this.#visitBlock(at, 1, lastRow + 1, cell => cells.push(cell));
      yield* cells;
    }
  }

  /** The cells of the rows from `from` to before `to`, row by row and from left to right. */
  forEachInRows(from: number, to: number, visit: (cell: Cell) => void): void {
    const end = Math.min(this.#blocks.length, ((to - 2) >> blockBits) + 1);
    for (let at = (from - 1) >> blockBits; at < end; at++) this.#visitBlock(at, from, to, visit);
  }

  /** The cells of an area, row by row and from left to right. */
  forEachIn(range: Range, visit: (cell: Cell) => void): void {
    const cells = (range.right - range.left + 1) * (range.bottom - range.top + 1);
    if (cells > 64) {
      this.forEachInRows(range.top, range.bottom + 1, cell => {
        if (cell.column >= range.left && cell.column <= range.right) visit(cell);
      });
      return;
    }
    for (let row = range.top; row <= range.bottom; row++) {
      for (let column = range.left; column <= range.right; column++) {
        const cell = this.at(row, column);
        if (cell) visit(cell);
      }
    }
  }

  /** What the cells of an area hold, without making records of them. Errors give their text and `isError`. */
  forEachValue(
    range: Range,
    visit: (row: number, column: number, value: CellValue, isError: boolean) => void,
  ): void {
    const { top, left, bottom, right } = range;
    const end = Math.min(this.#blocks.length, ((bottom - 1) >> blockBits) + 1);
    for (let at = (top - 1) >> blockBits; at < end; at++) {
      const block = this.#blocks[at];
      if (!block) continue;
      const { packed, kept } = block;
      const firstRow = (at << blockBits) + 1;
      const last = Math.min(bottom - firstRow, blockRows - 1);
      for (let line = Math.max(top - firstRow, 0); line <= last; line++) {
        for (let index = packed.from(line, left); index < packed.starts[line + 1]; index++) {
          const column = packed.columns[index];
          if (column > right) break;
          if (kept.size > 0 && kept.has((line << columnBits) + column - 1)) continue;
          visit(firstRow + line, column, this.#value(packed, index), false);
        }
      }
      if (kept.size === 0) continue;
      const cells = (right - left + 1) * (Math.min(bottom - firstRow, blockRows - 1) + 1);
      const look = (cell: Cell | null | undefined) => {
        if (!cell || cell.row < top || cell.row > bottom || cell.column < left || cell.column > right) return;
        const value = kept.valueAt(placeOf(cell.row, cell.column)) ?? null;
        visit(cell.row, cell.column, value, cell.valueType === 'e');
      };
      if (cells > kept.size) for (const cell of kept.records()) look(cell);
      else {
        for (let line = Math.max(top - firstRow, 0); line <= last; line++) {
          for (let column = left; column <= right; column++)
            look(kept.recordAt((line << columnBits) + column - 1));
        }
      }
    }
  }

  /** The cells that carry a formula, row by row; the others are not even looked at. */
  forEachFormula(visit: (cell: Cell) => void): void {
    finished(this.eachFormula(visit));
  }

  /** The same with pauses. */
  *eachFormula(visit: (cell: Cell) => void): Paced<void> {
    for (const [at, block] of this.#blocks.entries()) {
      if (!block || block.kept.size === 0) continue;
      for (const place of block.kept.order) {
        const cell = block.kept.get(place);
        if (cell?.formula !== undefined) visit(cell);
      }
      yield at / this.#blocks.length;
    }
  }

  /** The cells from which an array formula or a data table fills an area. */
  forEachFilling(visit: (cell: Cell) => void): void {
    this.#forEachRecord(cell => cell.array !== undefined || cell.dataTable !== undefined, visit);
  }

  /** The cells that carry the settings of a data table. */
  forEachDataTable(visit: (cell: Cell) => void): void {
    this.#forEachRecord(cell => cell.dataTable !== undefined, visit);
  }

  /**
   * Calls back for each cell that differs between an earlier fork of this grid and now, in no promised order, until it
   * is told `false`. What both share is passed over whole, so this costs what changed and not what the sheet holds; and so
   * are rows of which `isAskedFor` says that nobody wants to know.
   */
  forEachChange(earlier: CellGrid, visit: CellChange, isAskedFor?: RowsQuestion): void {
    for (const { firstRow, records, plain } of this.#differences(earlier, true, isAskedFor)) {
      for (const places of [records, plain]) {
        if (!this.#visitChanges(earlier, firstRow, places, visit)) return;
      }
    }
  }

  /**
   * Calls back for the same cells with a pause behind each block of rows. Plain ones are told by their place alone where
   * there is a `visitPlain`.
   */
  *visitingChanges(
    earlier: CellGrid,
    visit: CellChange,
    visitPlain?: (row: number, column: number) => void,
  ): Generator<undefined, void> {
    for (const { firstRow, records, plain } of this.#differences(earlier, true)) {
      this.#visitChanges(earlier, firstRow, records, visit);
      const kept = this.#blocks[(firstRow - 1) >> blockBits]?.kept;
      for (const place of plain) {
        if (!visitPlain || kept?.has(place)) this.#visitChanges(earlier, firstRow, [place], visit);
        else visitPlain(firstRow + (place >> columnBits), columnOf(place));
      }
      yield;
    }
  }

  /** How many rows differ from those of an earlier fork, or somewhat more than `most`: then nobody counts on. */
  changedRows(earlier: CellGrid, most: number): number {
    let count = 0;
    for (const { records, plain } of this.#differences(earlier, true)) {
      count += new Set([...records, ...plain].map(place => place >> columnBits)).size;
      if (count > most) break;
    }
    return count;
  }

  /**
   * Changes where formats don't count. Plain values that became others are told by their place alone, since there may
   * be a million of them; `visit` gets all others, and now and then one that holds what it held. Where a formula became
   * another one, the records may hold older numbers.
   */
  forEachNewContent(
    earlier: CellGrid,
    visit: CellChange,
    visitPlain: (row: number, column: number) => void = () => {},
  ): void {
    for (const { firstRow, records, plain } of this.#differences(earlier, false)) {
      const [now, before] = [this, earlier].map(grid => grid.#blocks[(firstRow - 1) >> blockBits]?.kept);
      for (const place of records) {
        const [cell, old] = [now?.recordAt(place), before?.recordAt(place)];
        if (cell && old && cell.formula !== old.formula) visit(cell, old);
        else this.#visitChanges(earlier, firstRow, [place], visit);
      }
      for (const place of plain) visitPlain(firstRow + (place >> columnBits), columnOf(place));
    }
  }

  *#differences(earlier: CellGrid, countsFormats: boolean, isAskedFor: RowsQuestion = () => true) {
    const count = Math.max(this.#blocks.length, earlier.#blocks.length);
    for (let at = 0; at < count; at++) {
      const [now, before] = [this.#blocks[at], earlier.#blocks[at]];
      const firstRow = (at << blockBits) + 1;
      if (now === before || !isAskedFor(firstRow, firstRow + blockRows - 1)) continue;
      yield { firstRow, ...differencesOf(now, before, countsFormats) };
    }
  }

  #visitChanges(earlier: CellGrid, firstRow: number, places: readonly number[], visit: CellChange): boolean {
    for (const place of places) {
      const [row, column] = [firstRow + (place >> columnBits), columnOf(place)];
      const [current, old] = [this.at(row, column), earlier.at(row, column)];
      // A cell that was taken away may leave a trace, which isn't one.
      if ((current ?? old) && visit(current, old) === false) return false;
    }
    return true;
  }

  /** About how many cells an earlier fork and this grid don't share, without looking at each where rows moved. */
  changesSince(earlier: CellGrid): number {
    let changes = 0;
    const count = Math.max(this.#blocks.length, earlier.#blocks.length);
    for (let at = 0; at < count; at++) {
      const now = this.#blocks[at];
      const before = earlier.#blocks[at];
      if (now === before) continue;
      if (now?.isWaiting || before?.isWaiting) changes += this.#size / count;
      else changes += changesBetween(now, before);
    }
    return Math.ceil(changes);
  }

  #ownBlock(at: number): Block {
    const block = this.#blocks[at];
    if (block?.owner === this.#owner) return block;
    const own = new Block(this.#owner, {
      packed: block?.packed ?? emptyBlock,
      kept: block?.kept.copy() ?? new KeptCells(),
    });
    while (this.#blocks.length < at) this.#blocks.push(undefined);
    this.#blocks[at] = own;
    return own;
  }

  #isPackedFull(row: number, left: number, right: number): boolean {
    const block = this.#blocks[(row - 1) >> blockBits];
    if (!block || block.kept.size > 0) return false;
    const line = (row - 1) & (blockRows - 1);
    const first = block.packed.find(line, left);
    return first >= 0 && block.packed.find(line, right) === first + right - left;
  }

  #forEachRecord(isMeant: (cell: Cell) => boolean, visit: (cell: Cell) => void): void {
    if (!this.#mayFill) return;
    for (const block of this.#blocks) {
      for (const cell of block?.kept.records() ?? []) {
        if (cell && isMeant(cell)) visit(block!.kept.get(placeOf(cell.row, cell.column))!);
      }
    }
  }

  #visitBlock(at: number, from: number, to: number, visit: (cell: Cell) => void): void {
    const block = this.#blocks[at];
    if (!block) return;
    const { packed, kept } = block;
    const firstRow = (at << blockBits) + 1;
    const start = Math.max(from - firstRow, 0);
    const end = Math.min(to - firstRow, blockRows);
    const order = kept.size > 0 ? kept.order : [];
    let next = firstAtLeast(order, start << columnBits);
    for (let line = start; line < end; line++) {
      const row = firstRow + line;
      const rowEnd = (line + 1) << columnBits;
      for (let index = packed.starts[line]; index < packed.starts[line + 1]; index++) {
        const place = (line << columnBits) + packed.columns[index] - 1;
        while (next < order.length && order[next] < place) visitKept(kept, order[next++], visit);
        if (order[next] === place) visitKept(kept, order[next++], visit);
        else visit(this.#record(packed, index, row));
      }
      while (next < order.length && order[next] < rowEnd) visitKept(kept, order[next++], visit);
    }
  }

  #record(packed: PackedCells, index: number, row: number): Cell {
    const column = packed.columns[index];
    const styleIndex = packed.styles[index];
    const style = this.tables.formats.style(styleIndex);
    const address = cellAddress(row, column);
    const kind = packed.kinds[index];
    const value = this.#value(packed, index);
    if (kind !== PackedKind.text) {
      return { address, row, column, value, valueType: valueTypes[kind], style, styleIndex };
    }
    const text = packed.numbers[index];
    if (text >= this.tables.strings.storedCount) {
      return { address, row, column, value, valueType: 's', style, styleIndex };
    }
    const stored = this.tables.strings.get(text);
    const plain: Cell = {
      address,
      row,
      column,
      value,
      valueType: 's',
      style,
      styleIndex,
      sharedString: text,
    };
    return typeof stored === 'object' ? { ...plain, richText: stored.richText } : plain;
  }

  #value(packed: PackedCells, index: number): CellValue {
    const number = packed.numbers[index];
    switch (packed.kinds[index]) {
      case PackedKind.number:
        return number;
      case PackedKind.text:
        return this.tables.strings.plain(number);
      case PackedKind.boolean:
        return number === 1;
      default:
        return null;
    }
  }
}

const noColumns: readonly number[] = [];
const noPlaces: readonly number[] = [];

const valueTypes: readonly ValueType[] = ['n', 'n', 's', 'b'];

/** The same function, which isn't called again while it gets the same number: neighbors mostly look alike. */
function askedOncePerRun<Answer>(ask: (styleIndex: number) => Answer): (styleIndex: number) => Answer {
  let known: { readonly styleIndex: number; readonly answer: Answer } | undefined;
  return styleIndex => {
    if (known?.styleIndex !== styleIndex) known = { styleIndex, answer: ask(styleIndex) };
    return known.answer;
  };
}

const columnOf = (place: number) => (place & ((1 << columnBits) - 1)) + 1;

function visitKept(kept: KeptCells, place: number, visit: (cell: Cell) => void): void {
  const cell = kept.get(place);
  if (cell) visit(cell);
}
