/*
 * Runs a long series of random changes on a CellGrid and makes the same ones in a plain Map from
 * "row,column" to value, which tells what the grid must hold. The start is a grid of packed cells.
 * Now and then the pair is put aside and work goes on in a fork; at the end each kept grid must
 * still match its own map. Last, the changes reported between the first kept grid and the final
 * one are held against their two maps.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Cell } from './cell.ts';
import { CellGrid } from './cell-grid.ts';
import { Formats } from './formats.ts';
import { PackedCells } from './packed-cells.ts';
import { Texts } from './strings.ts';
import type { CellStyle } from './style.ts';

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
      // Empty rows need their entry too, as a row's cells end where the next row's begin. Row 1
      // skips columns 2 and 5, so it holds three cells and starts[1] is 3.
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
  return CellGrid.packed({ formats: new Formats([style]), strings: new Texts() }, blocks);
}

function numberCell(row: number, column: number, value: number): Cell {
  return { address: '', row, column, value, valueType: 'n', style, styleIndex: 0 };
}

type Plain = Map<string, number>;

function plain(grid: CellGrid): Plain {
  const found: Plain = new Map();
  grid.forEach(cell => {
    found.set(`${cell.row},${cell.column}`, cell.value as number);
  });
  return found;
}

/** The cells after `count` rows came before row `at`, or went from it on. */
function shifted(cells: Plain, at: number, count: number): Plain {
  return new Map(
    Array.from(cells).flatMap(([key, value]) => {
      const [row, column] = key.split(',').map(Number);
      if (row < at) return [[key, value] as const];
      // A negative count removes rows: with `at` 10 and `count` -1, row 10 is dropped and row 11
      // becomes row 10. With a positive count each row from `at` on passes.
      return row >= at - count ? [[`${row + count},${column}`, value] as const] : [];
    }),
  );
}

test('random writes, results, removals, moved rows and forks leave each grid as a plain map would be', () => {
  let seed = 7;
  const random = (end: number) => {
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
      mirror.set(key, round);
    } else {
      grid.set({ ...numberCell(row, column, round), formula: 'NOW()' });
      mirror.set(key, round);
    }
    assert.equal(grid.at(row, column)?.value, mirror.get(key));
    assert.equal(grid.valueAt(row, column), mirror.get(key) ?? null);
    if (round % 90 === 0) {
      // 130 and -129 exceed the 128 rows of a block, so cells change blocks as well as lines.
      const [at, count] = [random(300) + 1, [1, 130, -1, -129][random(4)]];
      grid = grid.withShiftedRows(at, count, cell => cell);
      mirror = shifted(mirror, at, count);
      assert.equal(grid.size, mirror.size);
    }
    if (round % 500 === 0) {
      earlier.push([grid, mirror]);
      grid = grid.fork();
      // Later writes change the map in place; without a copy they would reach the kept pair too.
      mirror = new Map(mirror);
    }
  }
  earlier.push([grid, mirror]);
  for (const [kept, expected] of earlier) {
    assert.equal(kept.size, expected.size);
    const found = plain(kept);
    assert.deepEqual(found, expected);
    const values: Plain = new Map();
    kept.forEachValue({ top: 1, left: 1, bottom: 5000, right: 9 }, (row, column, value) => {
      values.set(`${row},${column}`, value as number);
    });
    assert.deepEqual(new Map([...values].sort()), new Map([...expected].sort()));
    // deepEqual ignores the order of a Map's keys, so order by row, then column, is checked here.
    // Columns end at 7, well below the factor 99.
    const order = [...found.keys()].map(key => key.split(',').map(Number));
    assert.ok(
      order.every(
        (each, at) => at === 0 || order[at - 1][0] * 99 + order[at - 1][1] < each[0] * 99 + each[1],
      ),
    );
  }
  const [first, before] = earlier[0];
  const changes = new Map<string, number | undefined>();
  grid.forEachChange(first, (now, old) => {
    const cell = (now ?? old)!;
    // A reported cell counts only if its value differs. A removed cell has only `old`, an added
    // one only `now`.
    if (now?.value !== old?.value) changes.set(`${cell.row},${cell.column}`, now?.value as number);
  });
  for (const key of new Set([...before.keys(), ...mirror.keys()])) {
    assert.equal(changes.has(key), before.get(key) !== mirror.get(key), key);
  }
});
