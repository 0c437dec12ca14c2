/*
 * Makes 2000 pseudo-random edits to a LineMap and to a plain array of 60 lines, and after each one
 * expects both to hold the same values.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { LineMap } from './line-map.ts';

test('runs follow patches, inserted and removed lines as single lines would', () => {
  let seed = 3;
  const random = (end: number) => {
    // From a fixed seed, so a failing round comes again; the product stays below 2 ** 53 and is
    // exact.
    seed = (seed * 48271) % 2147483647;
    return seed % end;
  };
  let map: LineMap<number> = LineMap.empty;
  let lines: (number | undefined)[] = new Array(60).fill(undefined);
  for (let round = 0; round < 2000; round++) {
    while (lines.length < 60) lines.push(undefined);
    const at = random(50);
    const count = random(5) + 1;
    // A 0 becomes undefined: such a patch clears lines, such an insertion leaves them empty.
    const value = random(4) || undefined;
    const kind = random(4);
    if (kind === 0) {
      map = map.inserted(at + 1, count, value);
      lines.splice(at, 0, ...new Array(count).fill(value));
    } else if (kind === 1) {
      map = map.removed(at + 1, count);
      lines.splice(at, count);
    } else {
      map = map.patch([{ from: at + 1, to: at + count, value }]);
      lines.fill(value, at, at + count);
    }
    lines = lines.slice(0, 60);
    map = map.removed(61, 1000);
    const found = Array.from({ length: lines.length }, (_, line) => map.get(line + 1));
    assert.deepEqual(found, lines);
    const runs = map.runs();
    assert.ok(runs.every((run, index) => run.from <= run.to && (!index || runs[index - 1].to < run.from)));
  }
});
