/*
 * These tests build records byte by byte and check what the readers and writers of links, filters,
 * views, protection, conditional rules, data bars and icon sets make of them. Small helpers turn
 * numbers and text into bytes. For views and protection those bytes go through `biffRecords` into
 * `PartRecords`, while links, filters, bars and icons get the bare data of a record. The markup
 * tests compare exact text or match one element, so an attribute that is written without need
 * fails most of them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { assignPriorities, type ConditionalRule } from '#legacy/workbook/conditions/conditions.ts';
import { dataBarXml, iconSetXml } from '#legacy/workbook/conditions/drawn-rules.ts';
import { PartRecords } from '#legacy/workbook/read/sheet-records.ts';
import { biffRecords } from '#legacy/workbook/records/biff-records.ts';
import { long, word } from '#test-support/documents/old-word-file.ts';
import { double, joined, record } from '#test-support/documents/old-workbook.ts';
import { filterColumnXml, readFilter } from './filters.ts';
import { readHyperlink } from './links.ts';
import { sheetProtection } from './protection.ts';
import { sheetViews } from './view.ts';

const records = (...all: readonly Uint8Array[]) => new PartRecords([...biffRecords(joined(...all))]);
const wide = (text: string) => joined(...[...text].map(letter => word(letter.charCodeAt(0))));
/**
 * The count takes in the closing zero: 'Rates' gives 6, then ten bytes of letters and two zero
 * bytes.
 */
const counted = (text: string) => joined(long(text.length + 1), wide(text), 0, 0);

test('links lead where they led: to the web, to files some folders up, to places in the workbook', () => {
  // First and last row 1, then first and last column 0, counted from zero: this is why the wanted
  // `ref` is A2. The flags that tell the cases apart follow directly after this head.
  const head = joined(word(1), word(1), word(0), word(0), new Uint8Array(16), long(2));
  const web = joined(
    0xe0,
    0xc9,
    0xea,
    0x79,
    0xf9,
    0xba,
    0xce,
    0x11,
    0x8c,
    0x82,
    0,
    0xaa,
    0,
    0x4b,
    0xa9,
    0x0b,
  );
  const file = joined(3, 3, 0, 0, 0, 0, 0, 0, 0xc0, 0, 0, 0, 0, 0, 0, 0x46);
  const url = 'https://a.example/';
  // The address is counted in bytes where the other texts are counted in characters: its 18
  // letters give 38 with the closing zero. In the second case `word(2)` is the number of folders
  // to go up, which becomes '../../'.
  const cases = [
    [
      joined(head, long(0x11), counted(url), web, long(url.length * 2 + 2), wide(url), 0, 0),
      { ref: 'A2', target: url },
    ],
    [
      joined(head, long(1), file, word(2), long(9), 'data.xls', 0, new Uint8Array(24), long(0)),
      { ref: 'A2', target: '../../data.xls' },
    ],
    [
      joined(head, long(0x18), counted('Rates'), counted('Sheet2!A1')),
      { ref: 'A2', display: 'Rates', location: 'Sheet2!A1' },
    ],
    [joined(head, long(0)), undefined],
  ] as const;
  for (const [data, wanted] of cases) assert.deepEqual(readHyperlink(data), wanted);
});

test('filters ask what they asked', () => {
  // A condition fills 10 bytes whatever its kind, so `nothing`, `number` and `text` must keep the
  // same length. The letters of a text come after both conditions, behind one more byte.
  const nothing = new Uint8Array(10);
  const number = (sign: number, value: number) => joined(4, sign, double(value));
  const text = (letters: string) => joined(6, 2, long(0), letters.length, 1, 0, 0);
  // 'Ann' and 'A*' have the same flags, and only the asterisk turns the second into a custom
  // filter. In the last case the 10 stands above the low seven bits and returns as `val`.
  const cases = [
    [joined(word(1), word(5), text('Ann'), nothing, 0, 'Ann'), '<filters><filter val="Ann"/></filters>'],
    [
      joined(word(1), word(5), text('A*'), nothing, 0, 'A*'),
      '<customFilters><customFilter val="A*"/></customFilters>',
    ],
    [
      joined(word(1), word(0), number(4, 1), number(3, 2.5)),
      '<customFilters and="1"><customFilter operator="greaterThan" val="1"/><customFilter operator="lessThanOrEqual" val="2.5"/></customFilters>',
    ],
    [joined(word(1), word((10 << 7) | 0x50), nothing, nothing), '<top10 top="0" percent="1" val="10"/>'],
  ] as const;
  for (const [data, wanted] of cases)
    assert.equal(filterColumnXml(readFilter(data)!), `<filterColumn colId="1">${wanted}</filterColumn>`);
});

test('a sheet that is only frozen below some rows begins at the column of its window', () => {
  // Nothing is split off at the left, so the stored column 64 must be ignored and the window's
  // column 0 used: row 12 and column 0 give A13.
  const pane = record(0x41, word(0), word(9), word(12), word(64), 2, 0);
  assert.match(
    sheetViews(records(record(0x23e, word(0x2be), word(0), word(0), long(0)), pane), false),
    /<pane ySplit="9" topLeftCell="A13" activePane="bottomLeft" state="frozen"\/>/,
  );
});

test('frozen panes, and what a protected sheet allows', () => {
  // With splits both ways the pane's own row 3 and column 2 count, which gives C4.
  const pane = record(0x41, word(2), word(3), word(3), word(2), 0, 0);
  assert.match(
    sheetViews(records(record(0x23e, word(0x2be), word(0), word(0), long(0)), pane), false),
    /<pane xSplit="2" ySplit="3" topLeftCell="C4" activePane="bottomRight" state="frozen"\/>/,
  );
  const locked = record(0x12, word(1));
  // The allowed actions begin at byte 19, and the record is just the 23 bytes long that
  // `sheetProtection` asks for. Bits 2 and 14 are set, so formatting cells is unlocked, while the
  // missing bit 10 forbids selecting locked cells.
  const feature = record(0x867, new Uint8Array(12), word(2), 1, long(0xffffffff), long((1 << 2) | (1 << 14)));
  assert.equal(sheetProtection(records(locked)), '<sheetProtection sheet="1"/>');
  assert.equal(
    sheetProtection(records(locked, feature, record(0x13, word(0xcbeb)))),
    '<sheetProtection password="CBEB" sheet="1" formatCells="0" selectLockedCells="1"/>',
  );
});

test('rules with a rank of their own come first, then the others in their order', () => {
  const rule = (priority: number, drawn?: string): ConditionalRule => ({
    type: 'expression',
    formulae: [],
    priority,
    ...(drawn && { drawn }),
  });
  // Priority 0 means no rank. The ranked rules keep 2 and 1, the plain rule gets 3, and the drawn
  // one gets 4 although it stands before the plain one.
  const formats = [{ rules: [rule(0, 'bar'), rule(0)] }, { rules: [rule(2), rule(1)] }];
  assignPriorities(formats);
  assert.deepEqual(
    formats.map(({ rules }) => rules.map(({ priority }) => priority)),
    [
      [4, 3],
      [2, 1],
    ],
  );
});

test('data bars and icons say only what isn’t usual', () => {
  const formula = () => 'A1';
  const color = joined(long(2), 0x63, 0x8e, 0xc6, 0, double(0));
  // The lengths 10 and 90 leave no trace in the wanted markup, as they are the usual ones.
  const bar = joined(0, 0, 0, 2, 10, 90, color, 2, word(0), 3, word(0));
  assert.equal(
    dataBarXml(bar, 0, formula, []),
    '<dataBar><cfvo type="min"/><cfvo type="max"/><color rgb="FF638EC6"/></dataBar>',
  );
  const state = (value: number, isEqual: number) => joined(4, word(0), double(value), isEqual, long(0));
  // The 4 after the set asks for the reverse order. Set 3 is the usual one and isn't named, and a
  // state whose `isEqual` is 0 gets `gte="0"`.
  const icons = (set: number, count: number) =>
    joined(0, 0, 0, count, set, 4, state(0, 1), state(33, 0), state(67, 1));
  assert.equal(
    iconSetXml(icons(3, 3), 0, formula),
    '<iconSet reverse="1"><cfvo type="percent" val="0"/><cfvo type="percent" val="33" gte="0"/><cfvo type="percent" val="67"/></iconSet>',
  );
  assert.throws(() => iconSetXml(icons(8, 3), 0, formula), /unknown set/);
});
