/*
 * Kern tables and a small font are put together here byte by byte, then read back. The number
 * helpers feed the pair list, which both table forms wrap in their own headers. One test reads
 * bare tables, with keys of left glyph × 65536 + right glyph, so the pair 1, 2 is 65538. The other
 * goes from whole font bytes to code points and ems.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { legacyKernTableFromFontBytes, mergeLegacyKernTables, readKernPairs } from './kern-table.ts';

/**
 * High byte first; the masks turn negatives into two's complement, so -80 becomes 255, 176.
 */
const words = (...values: number[]) => values.flatMap(value => [(value >> 8) & 255, value & 255]);
const longs = (...values: number[]) => values.flatMap(value => words(value >>> 16, value & 0xffff));
const view = (bytes: readonly number[]) => new DataView(Uint8Array.from(bytes).buffer);

type Pair = readonly [left: number, right: number, value: number];
/**
 * Eight bytes stand before the pairs: the count and three fields that the reader skips.
 */
const pairs = (list: readonly Pair[]) => [
  ...words(list.length, 0, 0, 0),
  ...list.flatMap(pair => words(...pair)),
];
/** A table of the Windows form; its length field holds only what fits. */
const windows = (coverage: number, list: readonly Pair[]) => [
  ...words(0, (14 + 6 * list.length) & 0xffff, coverage),
  ...pairs(list),
];
/**
 * The length covers 8 bytes of its own header, 8 of the list's and 6 for each pair.
 */
const macintosh = (coverage: number, list: readonly Pair[]) => [
  ...longs(16 + 6 * list.length),
  ...words(coverage, 0),
  ...pairs(list),
];

test('pairs are read whatever surrounds them, and tables of one pair add up', () => {
  // These pairs need 66,014 bytes, of which the 16-bit length field keeps 478.
  const large = Array.from({ length: 11_000 }, (_, index): Pair => [1, index + 10, -5]);
  const cases: [string, number[], [number, number][]][] = [
    ['added up', [...words(0, 2), ...windows(1, [[1, 2, -80]]), ...windows(1, [[1, 2, 30]])], [[65538, -50]]],
    [
      'least values and values across the line left out',
      [...words(0, 3), ...windows(3, [[1, 2, 9]]), ...windows(5, [[1, 2, 9]]), ...windows(1, [[1, 2, 4]])],
      [[65538, 4]],
    ],
    [
      'Macintosh',
      [...words(1, 0), ...longs(2), ...macintosh(0x8000, [[1, 2, 9]]), ...macintosh(0, [[1, 3, 7]])],
      [[65539, 7]],
    ],
    [
      'cut off',
      [
        ...words(0, 1),
        ...windows(1, [
          [1, 2, 6],
          [1, 3, 6],
        ]).slice(0, -2),
      ],
      [[65538, 6]],
    ],
  ];
  for (const [name, bytes, expected] of cases)
    assert.deepEqual([...readKernPairs(view(bytes))], expected, name);
  // The last pair is found only if the reader steps over the large table by its pair count.
  const both = [...words(0, 2), ...windows(1, large), ...windows(1, [[2, 2, 1]])];
  assert.equal(readKernPairs(view(both)).size, 11_001);
});

/** A face that knows A as glyph 1 and V as glyph 2. */
function font(value: number): Uint8Array {
  // One record leads to a format 6 map at byte 12: 22 codes from 65, so 65 gives 1, 86 gives 2 and
  // those between give 0.
  const map = [
    ...words(0, 1, 3, 1),
    ...longs(12),
    ...words(6, 0, 0, 65, 22),
    ...words(1, ...Array(20).fill(0), 2),
  ];
  // The em of 1000 sits at byte 18, which makes `head` just the 20 bytes that the reader demands.
  const tables: [string, number[]][] = [
    ['cmap', map],
    ['head', [...Array(18).fill(0), ...words(1000)]],
    ['kern', [...words(0, 1), ...windows(1, [[1, 2, value]])]],
  ];
  // Data starts after the directory, at 60 for three tables, and must follow in the order of the
  // entries.
  let at = 12 + 16 * tables.length;
  const entries = tables.flatMap(([tag, bytes]) => {
    const entry = [...Buffer.from(tag), ...longs(0, at, bytes.length)];
    at += bytes.length;
    return entry;
  });
  const head = [...longs(0x10000), ...words(tables.length, 0, 0, 0)];
  return Uint8Array.from([...head, ...entries, ...tables.flatMap(([, bytes]) => bytes)]);
}

test('characters are kerned by their glyphs, and the first font that kerns a pair decides', () => {
  const table = legacyKernTableFromFontBytes(font(-80))!;
  const [A, V] = [65, 86];
  assert.equal(table.pairEm(A, V), -0.08);
  assert.equal(table.pairEm(V, A), 0);
  assert.equal(table.pairEm(A, 0x1f600), 0);
  const other = legacyKernTableFromFontBytes(font(20))!;
  const silent = { byteLength: 0, pairEm: () => 0 };
  // The silent table's 0 is passed over, then 20 / 1000 wins before -0.08 is asked for.
  assert.equal(mergeLegacyKernTables([silent, other, table])!.pairEm(A, V), 0.02);
  // The cut falls inside `cmap`, which runs from 60 to 126; the error is caught and gives
  // undefined.
  assert.equal(legacyKernTableFromFontBytes(font(-80).subarray(0, 90)), undefined);
  assert.equal(legacyKernTableFromFontBytes(new Uint8Array(3)), undefined);
});
