/*
 * Types into a session that has only the first rows of a long sheet, then has `moveTo` enter the
 * same again in a session of the whole file, and compares cells, refusals and undo steps.
 * `typingEarly` asks `takes` before it runs an entry, because `run` itself doesn't check whether
 * the first rows are enough.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { withFirstRows } from '#xlsx/read/opening/first-rows.ts';
import { EarlyEntries } from './early-entries.ts';

const rows = 120_000;
/** Two numbers, their sum, and in D1 a total of all rows. E1 takes nothing but numbers from 1 to 9; F1:H3 are merged. */
function longFile(): Uint8Array {
  const total = `<c r="D1"><f>SUM(A1:A${rows})</f><v>${rows}</v></c>`;
  const lines = Array.from({ length: rows }, (_, at) => {
    const [row, rest] = [at + 1, at === 0 ? total : ''];
    return `<row r="${row}"><c r="A${row}"><v>1</v></c><c r="B${row}"><v>2</v></c><c r="C${row}"><f>A${row}+B${row}</f><v>3</v></c>${rest}</row>`;
  });
  const rule = `<dataValidation type="whole" showErrorMessage="1" error="Only 1 to 9" sqref="E1"><formula1>1</formula1><formula2>9</formula2></dataValidation>`;
  // The merges and the rule stand behind the rows, so the first rows alone don't tell of them.
  return sheetFile({
    Data: `<sheetData>${lines.join('')}</sheetData><mergeCells count="1"><mergeCell ref="F1:H3"/></mergeCells><dataValidations count="1">${rule}</dataValidations>`,
  });
}

const shown = ({ sheet }: SheetSession, ...cells: string[]) =>
  cells.map(address => sheet.cells.get(address)?.value ?? null);

/** The first rows, and how somebody types into them. */
function typingEarly(file: Uint8Array) {
  const part = openSession(withFirstRows(new OfficePackage(file))!.toBytesView());
  part.reading = { label: '', share: 0 };
  const early = new EarlyEntries(part);
  const type = (row: number, column: number, text: string) => {
    part.selectCell(row, column);
    early.run('beginTyping', []);
    const args = [text, 'down', {}];
    const isTaken = early.takes({ id: 1, action: 'enter', args });
    if (isTaken) early.run('enter', args);
    else early.run('stopTyping', []);
    return isTaken;
  };
  return { part, early, type };
}

test('what is typed while rows are read shows at once, and is in the workbook with its steps', async () => {
  const file = longFile();
  const { part, early, type } = typingEarly(file);
  assert.equal(type(1, 1, '5'), true);
  // 'down' moved the selection on from A1. C1 is calculated anew as 5 + 2, but D1 keeps the value
  // from the file.
  assert.deepEqual(part.selection.active, { row: 2, column: 1 });
  // A total that needs the other rows stays what it was.
  assert.deepEqual(shown(part, 'A1', 'C1', 'D1'), [5, 7, rows]);
  type(2, 1, '6');
  early.run('undo', []);
  type(3, 1, '7');
  type(1, 5, '12');
  assert.deepEqual(shown(part, 'A2', 'A3', 'E1'), [1, 7, 12]);
  // Three reasons to refuse: a formula is typed, C9 holds a formula that would be replaced, and
  // the last row isn't read yet.
  assert.deepEqual([type(9, 1, '=A1'), type(9, 3, '1'), type(rows, 1, '1')], [false, false, false]);
  // Outside `enterEarly` the first rows take no change.
  assert.throws(() => part.change('Other', () => {}), /viewing only/);

  const whole = openSession(file);
  const refused: string[] = [];
  await early.moveTo(whole, error => refused.push(error.message));
  assert.deepEqual(refused, ['E1: Only 1 to 9']);
  // D1 now counts all rows: A1 adds 4 and A3 adds 6, so 120,000 becomes 120,010. A2 was undone and
  // is 1 again, and the 12 in E1 was refused.
  assert.deepEqual(shown(whole, 'A1', 'C1', 'D1', 'A2', 'A3', 'E1'), [5, 7, rows + 10, 1, 7, null]);
  whole.undo();
  assert.deepEqual(whole.selection.active, { row: 3, column: 1 });
  whole.undo();
  assert.deepEqual(shown(whole, 'A1', 'A3'), [1, 1]);
  // Two undos empty the history: neither the refused entry nor the undone one left a step.
  assert.equal(whole.editor.undoLabel, undefined);
});

test('steps of refused entries take no others back, and merged cells that were not known yet take what was typed', async () => {
  const file = longFile();
  const { part, early, type } = typingEarly(file);
  type(1, 1, '5');
  type(1, 5, '12');
  // This takes back the 12 in E1. The whole workbook refuses that entry, so the undo must find
  // nothing to move there; otherwise it would take back the 5 in A1.
  early.run('undo', []);
  type(2, 7, 'in the middle');
  part.selectCell(3, 8);
  early.run('beginTyping', []);

  const whole = openSession(file);
  const refused: string[] = [];
  await early.moveTo(whole, error => refused.push(error.message));
  whole.follow(part);
  assert.deepEqual(refused, ['E1: Only 1 to 9']);
  assert.deepEqual(shown(whole, 'A1', 'E1', 'F1', 'G2'), [5, null, 'in the middle', null]);
  // H3, where typing began, lies in F1:H3 as well, so selection and typing both land in F1.
  assert.deepEqual([whole.selection.active, whole.typing?.column], [{ row: 1, column: 6 }, 6]);
});
