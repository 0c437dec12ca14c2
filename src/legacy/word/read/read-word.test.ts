/*
 * Checks the readers of old Word files on small inputs written out byte by byte, mostly at their
 * edges: damage, missing parts and values out of range. Each test hands its bytes to one reader,
 * or to a converter for Word 6 and then the reader of the newer form, and compares the result with
 * literal values. The tests share only small builders of bytes and no state, so they can run in
 * any order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { changeList, long, plex, word } from '#test-support/documents/old-word-file.ts';
import { highByte, wideChar, word6Encoding } from './encodings.ts';
import { readFormField } from './form-fields.ts';
import { word6BtePages } from './formatted-pages.ts';
import { readLists } from './lists.ts';
import { readNotes } from './notes.ts';
import { border80, brc80FromWord6, dttmDate } from './properties/looks.ts';
import { modernGrpprl } from './properties/older-sprms.ts';
import { applyPap, type Pap } from './properties/paragraph-properties.ts';
import { beforeWall, sprms } from './properties/sprms.ts';

/**
 * `flat` opens one level of plain arrays. A Uint8Array would not be opened, so it has to be spread
 * into an array first.
 */
const bytes = (...all: readonly (number | readonly number[])[]) => Uint8Array.from(all.flat());

test('each change in a list is found behind the operand of the one before', () => {
  // Stands last in most of the lists as a probe: its one-byte operand is found only if the operand
  // before it was measured correctly.
  const bold = [0x35, 0x08, 1];
  // The table's count of 4 includes one byte more than its operand, hence 3, and a count of 0 must
  // not give a negative size. For the tab stops, 255 means that the size is worked out: 1 + 4 * 1
  // + 1 + 3 * 1 = 9.
  const cases: readonly (readonly [name: string, list: Uint8Array, operands: readonly number[]])[] = [
    ['sizes by the number', bytes(0x43, 0x4a, 24, 0, 0x70, 0x68, 0, 0, 0, 255, bold), [2, 4, 1]],
    ['a table, which counts itself', bytes(0x08, 0xd6, 4, 0, 1, 2, 3, bold), [3, 1]],
    ['a table that counts nothing', bytes(0x08, 0xd6, 0, 0, bold), [0, 1]],
    ['many tab stops', bytes(0x15, 0xc6, 255, 1, 0, 1, 0, 0, 1, 0, 2, 0, bold), [9, 1]],
    ['an operand cut short', bytes(0x70, 0x68, 1), [1]],
    ['half a number', bytes(bold, 0x70), [1]],
  ];
  for (const [name, list, operands] of cases)
    assert.deepEqual(
      sprms(list).map(({ operand }) => operand.length),
      operands,
      name,
    );
});

test('the look before a tracked change ends at its wall, and a later list belongs to the new look', () => {
  const wall = 0x2a83;
  const before = bytes(0x35, 0x08, 1);
  // The wall begins at byte 3, behind one change of three bytes, so only that change is kept from
  // this list.
  const changed = bytes(0x36, 0x08, 1, 0x83, 0x2a, 1, 0x37, 0x08, 1);
  const kept = beforeWall([before, changed, before], wall);
  assert.deepEqual(kept, [before, changed.subarray(0, 3)]);
  assert.equal(beforeWall([before], wall), undefined);
  // The last wall of a list decides: its 0 wins over the 1 before it.
  assert.equal(beforeWall([bytes(0x83, 0x2a, 1, 0x83, 0x2a, 0)], wall), undefined);
});

test('a tab stop that is taken away is cleared, unless another one stands there', () => {
  // applyPap changes this object in place, which is why `pap.tabs` is checked afterwards and no
  // result is taken.
  const pap: Pap = { istd: 0, tabs: [{ pos: 100, val: 'left' }] };
  // Two go, at 100 and 200; one comes, at 200 to the right behind dots.
  const operand = [2, ...word(100), ...word(200), ...word(0), ...word(0), 1, ...word(200), 0x0a];
  applyPap(pap, changeList([[0xc615, operand.length, ...operand]]));
  assert.deepEqual(pap.tabs, [
    { pos: 100, val: 'clear' },
    { pos: 200, val: 'right', leader: 'dot' },
  ]);
});

test('borders of Word 6 get their kind and width', () => {
  const line = (value: number) => {
    const { val, sz } = border80(brc80FromWord6(value));
    return [val, sz];
  };
  // The low three bits and the two above them count together: 18 holds 2 and 2 and gives a single
  // line of 24, while 25 holds 1 and 3 and gives a double one of 6.
  assert.deepEqual([0, 1, 2 | (2 << 3), 7, 1 | (3 << 3)].map(line), [
    ['nil', 0],
    ['single', 6],
    ['single', 24],
    ['dashed', 6],
    ['double', 6],
  ]);
});

test('times of tracked changes are told to the minute, or not at all', () => {
  // Packs the fields as the file does: minutes in the low six bits, then five for the hour, five
  // for the day, four for the month, and the years since 1900 from bit 20.
  const time = (year: number, month: number, day: number, hour: number, minute: number) =>
    dttmDate(((year - 1900) << 20) | (month << 16) | (day << 11) | (hour << 6) | minute);
  assert.equal(time(2003, 4, 5, 6, 7), '2003-04-05T06:07:00Z');
  // Month 13 and hour 24 still fit into their bits, so the reader has to check the ranges itself.
  const never = [time(2003, 13, 5, 6, 7), time(2003, 4, 0, 6, 7), time(2003, 4, 5, 24, 0), dttmDate(0)];
  assert.ok(never.every(each => each === undefined));
});

test('changes of Word 6 are written anew, up to damage', () => {
  // The change 93 becomes three new ones with the same value, and 99 has its single byte widened
  // to two. At 255 the conversion stops and keeps what it has.
  const old = bytes(85, 1, 99, 24, 93, 3, 0, 5, 1, 255, 9);
  assert.deepEqual(
    sprms(modernGrpprl(old)).map(({ opcode, operand }) => [opcode, ...operand]),
    [
      [0x0835, 1],
      [0x4a43, 24, 0],
      [0x4a4f, 3, 0],
      [0x4a50, 3, 0],
      [0x4a51, 3, 0],
      [0x2403, 1],
    ],
  );
});

test('pages that a table of Word 6 leaves out follow the last one that it lists', () => {
  // Three positions bound two entries, with pages 7 and 8. Asked for four, the reader counts on
  // with 9 and 10; without any entry there is no page to count from.
  const table = bytes(long(0), long(1), long(2), word(7), word(8));
  assert.deepEqual(word6BtePages(table, 4), [7, 8, 9, 10]);
  assert.deepEqual(word6BtePages(bytes(long(0)), 4), []);
});

test('letters follow the code page of the language, with signs of Windows where it has none', () => {
  // The language stands behind six other bytes.
  const encodings = [0x0419, 0x041a, 0x0c1a, 0x0409].map(language =>
    word6Encoding(bytes(Array(6).fill(0), word(language))),
  );
  assert.deepEqual(encodings, ['windows-1251', 'windows-1250', 'windows-1251', 'windows-1252']);
  assert.equal(wideChar('shift_jis', 0x1041), 'A');
  assert.equal(wideChar('shift_jis', 0x82a0), 'あ');
  assert.equal(wideChar('shift_jis', 0x0085), '…');
  // A pair that stands for no letter gives the replacement character instead of failing.
  assert.equal(wideChar('shift_jis', 0xfcff), '\ufffd');
  assert.equal(highByte('shift_jis', 0x93), '“');
  // The expected letter is the Cyrillic one, not the Latin letter that looks the same.
  assert.equal(highByte('windows-1251', 0xe0), 'а');
});

test('notes whose places run backwards are empty, and none reaches into another one', () => {
  // The second note would run from 9 to 4, so its end is raised to its start, 109 with the base of
  // 100. The last position, 5, begins no note.
  const notes = readNotes(plex([1, 2, 3], [word(1), word(1)]), plex([0, 9, 4, 5], []), 100);
  assert.deepEqual(notes, [
    { ref: 1, start: 100, end: 109 },
    { ref: 2, start: 109, end: 109 },
  ]);
});

/** A level with that number to begin with and that text. */
const level = (start: number, text: string): readonly number[] => [
  ...long(start),
  ...Array(24).fill(0),
  ...word(text.length),
  ...[...text].flatMap(each => word(each.charCodeAt(0))),
];

test('an override may begin a level with another number, or define it anew', () => {
  const head = (id: number) => [...long(id), ...Array(22).fill(0), 1, 0];
  // The character with code 0 holds the place of the first level's number and is read as `%1`.
  const definitions = bytes(word(1), head(5), level(1, '\0.'));
  const override = (count: number) => [...long(5), ...long(0), ...long(0), count, 0, 0, 0];
  // The first override has two entries: one gives level 0 the start 7, the other brings a whole
  // level 1, so its 9 doesn't appear among the starts. The entry behind them belongs to the second
  // override and is found only if that level was measured correctly.
  const data = bytes([...long(0), ...long(7), ...long(0x10), ...long(9), ...long(0x31)], level(4, '\0)'), [
    ...long(0),
    ...long(3),
    ...long(0x10),
  ]);
  const overrides = bytes(long(2), override(2), override(1), [...data]);
  const { lists, overrides: found } = readLists(
    bytes([...definitions], [...overrides]),
    { at: 0, size: definitions.length },
    { at: definitions.length, size: overrides.length },
  );
  assert.deepEqual(
    lists.map(({ lsid, levels }) => [lsid, levels[0]!.text]),
    [[5, '%1.']],
  );
  assert.deepEqual([...found[0]!.starts], [[0, 7]]);
  assert.equal(found[0]!.levels.get(1)!.text, '%1)');
  assert.deepEqual([...found[1]!.starts], [[0, 3]]);
});

test('a form field tells its name and what there is to choose', () => {
  const text = (value: string) => [
    ...word(value.length),
    ...[...value].flatMap(each => word(each.charCodeAt(0))),
    0,
    0,
  ];
  // The choices have no closing zeros, unlike the other texts, so these two bytes are cut off.
  const entry = (value: string) => text(value).slice(0, -2);
  // The byte 2 | (1 << 2) carries both the type, 2, and the result, 1.
  const list = bytes(
    [...long(0), ...word(6)],
    [255, 255, 255, 255, 2 | (1 << 2), ...Array(5).fill(0)],
    [...text('Pick'), ...word(0), ...Array(5).fill(text('')).flat()],
    [255, 255, ...word(2), ...word(0), ...entry('red'), ...entry('blue')],
  );
  const { type, result, name, entries } = readFormField(list, 0)!;
  assert.deepEqual([type, result, name, entries], [2, 1, 'Pick', ['red', 'blue']]);
  assert.equal(readFormField(bytes(Array(40).fill(0)), 0), undefined);
});
