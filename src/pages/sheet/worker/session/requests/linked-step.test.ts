/*
 * Checks that a formula and a replacement which name a workbook for the first time make its link
 * within their own undo step. Each passes the other file's bytes to inLinkedStep and runs the
 * action inside it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { linkedBooks } from '#xlsx/read/linked-books.ts';
import { inLinkedStep } from './linked-step.ts';
import { runAction } from './run-action.ts';

const book = (value: number) =>
  sheetFile({ One: `<sheetData><row r="1"><c r="A1"><v>${value}</v></c></row></sheetData>` });

test('replaced names of workbooks make links, and one undo takes both back', () => {
  const session = openSession(sheetFile({ Sum: '<sheetData/>' }));
  const linked = (address: string, value: number) => ({
    step: 'Linked',
    links: [{ address, bytes: book(value) }],
  });
  const state = () => [session.sheet.cells.valueAt(1, 1), linkedBooks(session.book).map(each => each?.file)];
  inLinkedStep(session, linked('2023.xlsx', 23), () =>
    runAction(session, 'enter', ['=[2023.xlsx]One!A1', 'down']),
  );
  const before = state();
  assert.deepEqual(before, [23, ['2023.xlsx']]);

  const query = { text: '2023', wholeCell: false, allSheets: false, shownOnly: false, byColumns: false };
  const replaced = [query, '2024', runAction(session, 'find', [query])];
  // The third argument is what "find" answered. Asking which files the replacement would name
  // changes nothing yet.
  assert.deepEqual(runAction(session, 'filesToReplace', replaced), [{ file: '2024.xlsx', isLinked: false }]);
  // The person chose another file for it.
  const renamed = [['2024.xlsx', 'Plan.xlsx']];
  // The pair sends 2024.xlsx to Plan.xlsx, so the link is made under the chosen name and A1
  // becomes 24.
  inLinkedStep(session, linked('Plan.xlsx', 24), () => runAction(session, 'replace', [...replaced, renamed]));
  // The link to 2023.xlsx stays, though A1 no longer uses it.
  assert.deepEqual(state(), [24, ['2023.xlsx', 'Plan.xlsx']]);
  session.undo();
  assert.deepEqual(state(), before);
});
