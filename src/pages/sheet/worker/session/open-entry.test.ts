import assert from 'node:assert/strict';
import { test } from 'node:test';
import { actions } from '#pages/sheet/worker/actions/actions.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { withOpenEntry } from './open-entry.ts';

test('a copy against a crash holds what stands in the open cell, and the workbook goes on without it', () => {
  const cells = '<row r="1"><c r="A1"><v>1</v></c><c r="B1"><f>A1*2</f><v>2</v></c></row>';
  const session = openSession(sheetFile({ One: `<sheetData>${cells}</sheetData>` }));
  actions.beginTyping(session);
  const { book } = session;
  const held = (text: string) => {
    const copy = withOpenEntry(session, { text });
    const { value, formula } = copy.sheets[0]!.cells.get('A1')!;
    return [formula ?? value, copy.calculation.calculateOnOpen];
  };
  assert.deepEqual(['7', '=C1+1', '=C1+*', '1'].map(held), [
    [7, true],
    ['C1+1', true],
    ['=C1+*', true],
    [1, false],
  ]);
  assert.equal(session.book, book);
});
