/*
 * Checks CellGrid against a plain Map that holds the value and format index expected at each
 * "row,column". The first test makes thousands of random changes to both: single writes and
 * removals, new formats for areas, shifted rows and rows turned round within some columns. At
 * intervals it keeps the pair and goes on in a fork, so that the end can show whether later work
 * reached an earlier grid. Each kept grid is also compared with the final one, and the differences
 * reported must be those between the maps. The second test does this for a change of formats
 * alone.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { finished } from '#core/bytes/paced.ts';
import { type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Cell, CellValue } from '#xlsx/model/cell.ts';
import { Formats } from '#xlsx/model/formats.ts';
import { Texts } from '#xlsx/model/strings.ts';
import type { CellStyle } from '#xlsx/model/style.ts';
import { CellGrid } from './cell-grid.ts';
import { PackedCells } from './packed-cells.ts';

const style = { numberFormat: 'General' } as CellStyle;

/** Rows 1 to 300, columns A to E, of which every third cell is missing. */
function packedGrid(): CellGrid {
  const blocks = [0, 1, 2].map(block => {
    const starts = new Uint32Array(129);
    const columns: number[] = [];
    const numbers: number[] = [];
    for (let line = 0; line < 128; line++) {
      const row = block * 128 + line + 1;
      for (let column = 1; column <= 5 && row <= 300; column++) {
        if ((row + column) % 3 === 0) continue;
        columns.push(column);
        numbers.push(row * 10 + column);
      }
      // Rows without cells repeat the count so far, as rows 301 to 384 do, so that each has an end
      // equal to its start.
      starts[line + 1] = columns.length;
    }
    return new PackedCells(
      starts,
      Uint16Array.from(columns),
      new Uint8Array(columns.length).fill(1),
      Float64Array.from(numbers),
      new Uint32Array(columns.length),
    );
  });
  // Both formats are the same object, so only `styleIndex` can show that a cell was restyled.
  return CellGrid.packed({ formats: new Formats([style, style]), strings: new Texts() }, blocks);
}

function numberCell(row: number, column: number, value: number): Cell {
  return { address: '', row, column, value, valueType: 'n', style, styleIndex: 0 };
}

/**
 * Addresses and formulas stay out of the comparison; the cells written here have an empty address
 * anyway.
 */
type Held = Pick<Cell, 'value' | 'styleIndex'>;
type Plain = Map<string, Held>;

function plain(grid: CellGrid): Plain {
  const found: Plain = new Map();
  grid.forEach(({ row, column, value, styleIndex }) => {
    found.set(`${row},${column}`, { value, styleIndex });
  });
  return found;
}

/** The cells after `count` rows came before row `at`, or went from it on. */
function shifted(cells: Plain, at: number, count: number): Plain {
  return new Map(
    Array.from(cells).flatMap(([key, held]) => {
      const [row, column] = key.split(',').map(Number);
      if (row < at) return [[key, held] as const];
      return row >= at - count ? [[`${row + count},${column}`, held] as const] : [];
    }),
  );
}

/**
 * Swaps 0 and 1, so restyling a cell twice brings its first format back.
 */
const otherStyle = (styleIndex: number) => 1 - styleIndex;

function restyled(cells: Plain, range: Range): Plain {
  return new Map(
    Array.from(cells, ([key, { value, styleIndex }]) => {
      const [row, column] = key.split(',').map(Number);
      return [
        key,
        { value, styleIndex: rangeHolds(range, row, column) ? otherStyle(styleIndex) : styleIndex },
      ];
    }),
  );
}

/** Where two versions differ, with their formats or without. */
function changes(now: CellGrid, before: CellGrid, countsFormats: boolean): ReadonlySet<string> {
  const found = new Set<string>();
  // Told of a pair of cells, this leaves out those that look the same by value and, if asked, by
  // format. Two missing cells never differ, so one of them is there when the address is read.
  const look = (cell: Cell | undefined, old: Cell | undefined) => {
    const differs = cell?.value !== old?.value || (countsFormats && cell?.styleIndex !== old?.styleIndex);
    if (differs) found.add(`${(cell ?? old)!.row},${(cell ?? old)!.column}`);
  };
  if (countsFormats) now.forEachChange(before, look);
  else now.forEachNewContent(before, look, (row, column) => found.add(`${row},${column}`));
  return found;
}

test('random writes, results, formats, removals, moved rows and forks leave each grid as a plain map would be', () => {
  let seed = 7;
  const random = (end: number) => {
    // The fixed seed gives the same series in each run. The product stays below 2 ** 53, so it is
    // exact.
    seed = (seed * 48271) % 2147483647;
    return seed % end;
  };
  let grid = packedGrid();
  let mirror = plain(grid);
  const earlier: [CellGrid, Plain][] = [];
  for (let round = 0; round < 4000; round++) {
    const row = random(400) + 1;
    const column = random(7) + 1;
    const key = `${row},${column}`;
    if (random(3) === 0) assert.equal(grid.delete(row, column), mirror.delete(key));
    else if (random(2) === 0 && grid.formulaAt(row, column)) {
      grid.setResult(row, column, round);
      // A new result leaves the cell's format alone, while a whole new cell, as below, brings
      // format 0 with it.
      mirror.set(key, { ...mirror.get(key)!, value: round });
    } else {
      grid.set({ ...numberCell(row, column, round), formula: 'NOW()' });
      mirror.set(key, { value: round, styleIndex: 0 });
    }
    assert.equal(grid.at(row, column)?.value, mirror.get(key)?.value);
    assert.equal(grid.valueAt(row, column), mirror.get(key)?.value ?? null);
    if (round % 70 === 0) {
      const [top, left] = [random(300) + 1, random(4) + 1];
      // Only stored cells take the other format: the map gains no entries for gaps in the range.
      const range = { top, left, bottom: top + random(200), right: left + random(4) };
      grid.restyle(range, otherStyle);
      mirror = restyled(mirror, range);
    }
    if (round % 90 === 0) {
      const [at, count] = [random(300) + 1, [1, 130, -1, -129][random(4)]];
      grid = grid.withShiftedRows(at, count, cell => cell);
      mirror = shifted(mirror, at, count);
      assert.equal(grid.size, mirror.size);
    }
    if (round % 130 === 0) {
      // `left` can be 4 while `right` is 3; then no column lies between them and the map stays as
      // it was.
      const columns = { left: random(4) + 1, right: random(4) + 3 };
      const last = random(300) + 1;
      // Turns rows 1 to `last` upside down: with `last` 10, row 3 takes the cells of row 8, and
      // row 8 those of row 3. No two rows share a source, so no cell is lost.
      const source = (row: number) => (row > last ? row : last + 1 - row);
      const follow = (cell: Cell, row: number, result: number): Cell => ({
        ...cell,
        row,
        value: Number.isNaN(result) ? cell.value : result,
      });
      grid = finished(grid.withRearrangedRows({ columns, source, follow }));
      mirror = new Map(
        Array.from(mirror, ([key, held]) => {
          const [row, column] = key.split(',').map(Number);
          const isMoved = column >= columns.left && column <= columns.right;
          // Turned round once more, each row is where it was.
          return [`${isMoved ? source(row) : row},${column}`, held];
        }),
      );
      assert.equal(grid.size, mirror.size);
    }
    if (round % 500 === 0) {
      earlier.push([grid, mirror]);
      grid = grid.fork();
      mirror = new Map(mirror);
    }
  }
  earlier.push([grid, mirror]);
  for (const [kept, expected] of earlier) {
    assert.equal(kept.size, expected.size);
    const found = plain(kept);
    assert.deepEqual(found, expected);
    const values: [string, CellValue][] = [];
    kept.forEachValue({ top: 1, left: 1, bottom: 5000, right: 9 }, (row, column, value) => {
      values.push([`${row},${column}`, value]);
    });
    assert.deepEqual(
      new Map(values.sort()),
      new Map(Array.from(expected, ([key, { value }]) => [key, value] as const).sort()),
    );
    const order = [...found.keys()].map(key => key.split(',').map(Number));
    assert.ok(
      order.every(
        (each, at) => at === 0 || order[at - 1][0] * 99 + order[at - 1][1] < each[0] * 99 + each[1],
      ),
    );
    const keys = [...new Set([...expected.keys(), ...mirror.keys()])];
    // Works out from the maps alone where the final grid and a kept one differ. The last kept pair
    // is the final one itself, so there both lists must be empty. Sorting is needed because
    // arrays, unlike sets, are compared in order.
    const differing = (isOther: (now?: Held, old?: Held) => boolean) =>
      keys.filter(key => isOther(mirror.get(key), expected.get(key))).sort();
    assert.deepEqual(
      [...changes(grid, kept, false)].sort(),
      differing((now, old) => now?.value !== old?.value),
    );
    assert.deepEqual(
      [...changes(grid, kept, true)].sort(),
      differing((now, old) => now?.value !== old?.value || now?.styleIndex !== old?.styleIndex),
    );
  }
});

test('other formats are no new content', () => {
  const before = packedGrid();
  // B2 is already packed with the value 22, so this formula cell takes its place and the size
  // stays the same.
  before.set({ ...numberCell(2, 2, 5), formula: 'A1' });
  const after = before.fork();
  after.restyle({ top: 1, left: 1, bottom: 300, right: 5 }, otherStyle);
  assert.equal(changes(after, before, false).size, 0);
  assert.equal(changes(after, before, true).size, before.size);
  assert.deepEqual([after.at(2, 2)?.styleIndex, after.formulaAt(2, 2)?.styleIndex], [1, 1]);
  // Row 1 holds columns 1, 3 and 4. The gaps at 2 and 5 lay inside the restyled area and must
  // still be gaps; 6 and 7 lay outside it.
  assert.deepEqual(after.gapsIn(1, 1, 7), [2, 5, 6, 7]);
});
