/*
 * Puts column charts over A1:A3 and C1:C3, makes four entries one after the other and looks at the
 * drawings after each. The identity of a chart's primitives tells whether its layout was kept, and
 * a deep comparison with a new SheetDrawings, which has kept nothing, tells that the kept ones
 * still fit the cells. The entries add up, so each case is measured against the drawing just
 * before it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { SheetDrawings } from './sheet-drawings.ts';

test('only charts whose own cells change are laid out again, and all show what a fresh layout gives', () => {
  const row = (index: number) =>
    `<row r="${index}"><c r="A${index}"><v>${index}</v></c><c r="C${index}"><v>${index * 2}</v></c></row>`;
  const session = openSession(sheetFile({ Data: `<sheetData>${[1, 2, 3].map(row).join('')}</sheetData>` }));
  const { editor, options } = session;
  for (const at of ['A1:A3', 'C1:C3']) runRecord(editor, { op: 'insert_chart', at, form: 'column' });
  const drawn = () => session.drawings.of(session.look(), false)!.drawn.map(({ primitives }) => primitives);
  const fresh = () =>
    new SheetDrawings(options.measure, options.decode, () => {})
      .of(session.look(), false)!
      .drawn.map(({ primitives }) => primitives);
  let before = drawn();
  assert.equal(before.length, 2);
  // The numbers are line and column: 2, 1 is A2, which only the first chart shows, and 3, 3 is C3
  // of the second.
  const cases = [
    ['an entry beside them', 9, 9, '5', [true, true]],
    ['a value of the first', 2, 1, '50', [false, true]],
    ['a text for a value of the second', 3, 3, 'none', [true, false]],
    ['an error', 3, 3, '=1/0', [true, false]],
  ] as const;
  for (const [what, line, column, text, stays] of cases) {
    setInput(editor, 1, line, column, text);
    const after = drawn();
    assert.deepEqual(
      after.map((primitives, index) => primitives === before[index]),
      stays,
      what,
    );
    assert.deepEqual(after, fresh(), what);
    before = after;
  }
});
