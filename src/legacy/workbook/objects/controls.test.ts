import assert from 'node:assert/strict';
import { test } from 'node:test';
import { long, word } from '#test-support/old-word-file.ts';
import { joined, type Piece } from '#test-support/old-workbook.ts';
import type { ControlProperties } from '#xlsx/drawings/controls/form-control.ts';
import { readControl } from './controls.ts';

const source = {
  fonts: [],
  colorOf: () => undefined,
  context: { xtis: [], supBooks: [], sheetNames: [], names: [] },
};
const rect = { left: 12_700, top: 0, right: 25_400, bottom: 12_700 };

/** One part of an object's record. */
const part = (type: number, ...data: readonly Piece[]) => {
  const body = joined(...data);
  return joined(word(type), word(body.length), body);
};
const cell = (row: number, column: number) => joined(0x24, word(row), word(column));
const link = (tokens: Uint8Array) => joined(word(tokens.length), long(0), tokens);

test('controls keep their values and the cells that they belong to', () => {
  const area = joined(0x25, word(9), word(12), word(7), word(7));
  const formula = link(area);
  const scrolling = part(12, long(0), [30, 10, 50, 5, 20, 1, 16, 8].flatMap(word));
  const list = joined(
    word(19),
    word(0x1fee),
    word(formula.length),
    formula,
    [4, 2, 0, 0, 0, 6].flatMap(word),
  );
  const cases: [type: number, parts: readonly Uint8Array[], told: Partial<ControlProperties>][] = [
    [
      11,
      [part(18, [1, 0, 0, 1].flatMap(word)), part(20, link(cell(3, 1)))],
      { checked: 'Checked', fmlaLink: '$B$4', threeD: false },
    ],
    [
      17,
      [scrolling, part(14, link(cell(0, 0)))],
      { val: 30, min: 10, max: 50, inc: 5, page: 20, horiz: true, fmlaLink: '$A$1' },
    ],
    [20, [list], { fmlaRange: '$H$10:$H$13', sel: 2, dropLines: 6 }],
  ];
  for (const [type, parts, told] of cases) {
    const data = joined(part(21, word(type), word(1), word(0), new Uint8Array(12)), ...parts, long(0));
    const object = { type, id: 1, isWindowPart: false, record: { type: 0x5d, at: 0, data, continues: [] } };
    const control = readControl(object, rect, undefined, source);
    assert.deepEqual({ ...control?.properties, ...told }, control?.properties);
    assert.deepEqual(control?.box, { x: 1, y: 0, width: 1, height: 1 });
  }
});
