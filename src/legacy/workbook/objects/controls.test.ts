/*
 * Puts together object records from their parts and checks the controls that are read from them.
 * The first test goes through the parts that form controls have; the second reads check boxes that
 * are embedded objects, whose state lies in stored bytes outside the record. The small builders at
 * the top must match the layout that the readers expect, lengths included.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { long, word } from '#test-support/documents/old-word-file.ts';
import { joined, type Piece } from '#test-support/documents/old-workbook.ts';
import { type ControlProperties, usualProperties } from '#xlsx/drawings/controls/form-control.ts';
import { readControl } from './controls.ts';
import { readEmbeddedCheckBox } from './embedded-check-boxes.ts';
import { embeddedObject } from './embedded-objects.ts';

/**
 * Without fonts, sheets or names: the links in these tests point to cells of the same sheet, which
 * need none of them.
 */
const source = {
  fonts: [],
  colorOf: () => undefined,
  context: { xtis: [], supBooks: [], sheetNames: [], names: [] },
};
/**
 * 12,700 units make one point, so the expected box lies at 1 and 0 and measures 1 by 1.
 */
const rect = { left: 12_700, top: 0, right: 25_400, bottom: 12_700 };

/** One part of an object's record. */
const part = (type: number, ...data: readonly Piece[]) => {
  // The length tells the body alone; the reader adds the 4 bytes of type and length when it moves
  // on.
  const body = joined(...data);
  return joined(word(type), word(body.length), body);
};
const cell = (row: number, column: number) => joined(0x24, word(row), word(column));
/**
 * The length of the tokens, four bytes that the reader skips, then the tokens, which is why
 * reference() starts 6 bytes in.
 */
const link = (tokens: Uint8Array) => joined(word(tokens.length), long(0), tokens);

test('controls keep their values and the cells that they belong to', () => {
  // Rows 9 to 12 of column 7, without flag bits, read as $H$10:$H$13.
  const area = joined(0x25, word(9), word(12), word(7), word(7));
  const formula = link(area);
  // Four skipped bytes, then words in the reader's order: value, minimum, maximum, step, page and
  // direction. The last word holds the bit that switches off the look with depth.
  const scrolling = part(12, long(0), [30, 10, 50, 5, 20, 1, 16, 8].flatMap(word));
  // The second word is not the part's true length, so the reader has to stop after a list. Behind
  // the formula, the second word is the selected line and the sixth the number of lines shown.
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
    // Part 21 stands first in the record; the reader passes over it by its length. The closing
    // zeros are the type 0 that ends the walk.
    const data = joined(part(21, word(type), word(1), word(0), new Uint8Array(12)), ...parts, long(0));
    const object = { type, id: 1, isWindowPart: false, record: { type: 0x5d, at: 0, data, continues: [] } };
    const control = readControl(object, rect, undefined, source);
    // Laying the expected values over the read ones changes nothing only if they were there
    // already, so properties that a case doesn't name are left unchecked.
    assert.deepEqual({ ...control?.properties, ...told }, control?.properties);
    assert.deepEqual(control?.box, { x: 1, y: 0, width: 1, height: 1 });
  }
});

test('boxes to check that are objects of another program can still be checked', () => {
  const picture = (className: string, tokens: Uint8Array) => {
    const source = joined(word(5), long(0), 2, long(0), 3, className.length, 0, 0, className);
    const formula = tokens.length > 0 ? link(tokens) : '';
    // Without tokens the formula is left out and its length is told as 0.
    const own = joined(
      word(source.length),
      source,
      long(4),
      long(60),
      long(0),
      word(formula.length),
      formula,
    );
    const data = joined(
      part(21, word(8), word(1), word(0), new Uint8Array(12)),
      part(8, word(0x31)),
      part(9, own),
    );
    return { type: 8, id: 1, isWindowPart: false, record: { type: 0x5d, at: 0, data, continues: [] } };
  };
  // How it looks, its value and its label are stated: a byte, and two lengths of texts with a byte for each letter.
  const told = joined(long(0xc0_0140), long(0), 4, 0, 0, 0, long(0x8000_0001), long(0x8000_0005));
  // Four bytes and then 60 more, in step with long(4) and long(60) in the picture's own part. A
  // longer label here needs a new number there.
  const stored = joined(
    long(0),
    new Uint8Array(16),
    long(0),
    told,
    long(9),
    long(9),
    '1\0\0\0',
    'Ready\0\0\0',
  );
  const read = (name: string, tokens: Uint8Array = new Uint8Array()) =>
    readEmbeddedCheckBox(picture(name, tokens), rect, stored, source.context);
  const box = read('Forms.CheckBox.1', cell(3, 1));
  assert.deepEqual(
    [box?.properties?.checked, box?.properties?.fmlaLink, box?.label?.map(({ text }) => text)],
    ['Checked', '$B$4', ['Ready']],
  );
  // Without a cell the box keeps the usual link.
  assert.equal(read('Forms.CheckBox.1')?.properties?.fmlaLink, usualProperties('CheckBox').fmlaLink);
  // Another class of object gives nothing, though its record and stored bytes are built in the
  // same way.
  assert.equal(read('Forms.Image.1'), undefined);
  assert.ok(embeddedObject(picture('Word.Document.8', new Uint8Array())));
});
