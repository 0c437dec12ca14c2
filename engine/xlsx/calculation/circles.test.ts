/*
 * Types formulas that read themselves, directly or through other cells, and checks what the cells
 * show. Without rounds the cells of a circle show 0, while with iterate switched on they are
 * calculated over and over until they settle or the rounds run out. The helpers share one pattern:
 * entered types texts in order, and after each one assertSettled compares the editor with a second
 * one that calculated the whole workbook. Results reached step by step therefore have to equal
 * those of a full calculation. Arrays and areas with one formula are covered too, as their cells
 * can depend on each other in the same way.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { finished } from '#core/bytes/paced.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { UserFacingError } from '#types/errors.ts';
import { setArrayInput, setInput } from '#xlsx/edit/cells/enter.ts';
import { insertLines } from '#xlsx/edit/lines/shift-lines.ts';
import { copySheet } from '#xlsx/edit/sheets/copy-sheet.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { cellAddress, position } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

/**
 * Empty cells are left out, so an expected record also proves that nothing else holds a value.
 * Addresses on the sheet One stand alone, and others carry their sheet, as in One (2)!A1.
 */
function shown({ book }: WorkbookEditor): Record<string, unknown> {
  const values: Record<string, unknown> = {};
  for (const { name, cells } of book.sheets) {
    cells.forEach(({ address, value }) => {
      if (value !== null) values[name === 'One' ? address : `${name}!${address}`] = value;
    });
  }
  return values;
}

/** Enters one text after the other; each time, a calculation of everything has to change nothing. */
function entered(...inputs: readonly (readonly [string, string])[]): WorkbookEditor {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  for (const [address, text] of inputs) {
    const { row, column } = position(address);
    setInput(editor, editor.book.sheets[0], row, column, text);
    // Checked after each input, not just at the end, so that a failure names the entry after which
    // the two calculations parted.
    assertSettled(editor, `${address} ${text}`);
  }
  return editor;
}

/**
 * A second editor takes over the same workbook and calculates all of it, so its results owe
 * nothing to the order in which the first one was edited.
 */
function assertSettled(editor: WorkbookEditor, after: string): void {
  const fresh = new WorkbookEditor(editor.book);
  fresh.calculate();
  assert.deepEqual(shown(editor), shown(fresh), after);
}

test('what a circle gives does not depend on where a calculation begins', () => {
  // In the first case C1 isn't part of the circle as long as B1 is 0: B1>5 fails, so A1 never
  // takes the branch that reads C1. A1 and B1 show 0, not "no" and 10, and C1 goes on from there
  // to 0x. In the last case G4 first fills G5, which A1 reads. Once G4 is 1 the circle A1, A4, E3,
  // G7 remains, and it shows 0 although the sum in G7 covers the error in A2.
  const cases: [string, [string, string][], Record<string, unknown>][] = [
    [
      'a branch that only a value within the circle would open',
      [
        ['A1', '=IF(B1>5,C1,"no")'],
        ['C1', '=A1&"x"'],
        ['B1', '=A1+10'],
      ],
      { A1: 0, B1: 0, C1: '0x' },
    ],
    [
      'an array whose formula reads what it fills',
      [
        ['D1', '=A1:A2+1'],
        ['A1', '=D2+1'],
      ],
      { A1: 0, D1: 0, D2: 0 },
    ],
    [
      'an array that is replaced, with a circle behind it',
      [
        ['A2', '=1/0'],
        ['A1', '=G5+A4'],
        ['A4', '=E3+1'],
        ['E3', '=G7+1'],
        ['G4', '=A1:A2*2'],
        ['G7', '=SUM(A1:B3)*2'],
        ['G4', '1'],
      ],
      { A1: 0, A2: '#DIV/0!', A4: 0, E3: 0, G4: 1, G7: 0 },
    ],
  ];
  for (const [name, inputs, expected] of cases) assert.deepEqual(shown(entered(...inputs)), expected, name);
});

test('each cell of a circle longer than calls may be deep shows 0, and who reads it goes on from there', () => {
  const length = 300;
  // A1 reads A2, and so on down to A300, which reads A301. That cell reads A1 and closes the
  // circle, which makes 301 cells.
  const circle = Array.from({ length }, (_, at) => [`A${at + 1}`, `=A${at + 2}+1`] as const);
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  editor.transact('', () => {
    for (const [address, text] of [...circle, ['A301', '=A1'], ['B1', '=A150+1']]) {
      const { row, column } = position(address);
      setInput(editor, editor.book.sheets[0], row, column, text);
    }
  });
  // The 1 is B1, which reads a 0 from the circle without being part of it, and so isn't listed as
  // circular either.
  assert.deepEqual(new Set(Object.values(shown(editor))), new Set([0, 1]));
  assert.equal(editor.book.circular.length, length + 1);
  // A plain 5 in A301 opens the circle: A300 becomes 6, and 300 additions further up A1 is 305.
  setInput(editor, editor.book.sheets[0], length + 1, 1, '5');
  assert.equal(shown(editor).A1, length + 5);
  assertSettled(editor, 'opened again');
});

test('circles stay listed until they are broken, wherever else something changes', () => {
  const editor = entered(['B2', '=C2+1'], ['C2', '=B2'], ['A1', '=A1'], ['E1', '4']);
  const [sheet] = editor.book.sheets;
  const listed = () => editor.book.circular.map(({ row, column }) => cellAddress(row, column)).join(' ');
  assert.equal(listed(), 'A1 B2 C2');
  // The new row goes in above row 2, so the circle of two moves down to row 3 while A1 stays where
  // it is.
  insertLines(editor, sheet, 'row', 2, 1);
  assert.equal(listed(), 'A1 B3 C3');
  // B3 no longer reads C3, which ends that circle. The one in A1 has nothing to do with it and
  // must stay listed.
  setInput(editor, sheet, 3, 2, '7');
  assert.equal(listed(), 'A1');
  editor.undo();
  assert.equal(listed(), 'A1 B3 C3');

  const stored = '<row r="1"><c r="A1"><f>B1</f><v>0</v></c><c r="B1"><f>A1</f><v>0</v></c></row>';
  const reopened = new WorkbookEditor(parseXlsx(sheetFile({ One: `<sheetData>${stored}</sheetData>` })));
  // The file holds results already, so the circles are looked for without an edit. Finding them
  // must not mark the workbook as changed.
  finished(reopened.findCirclesInSteps());
  assert.equal(reopened.book.circular.length, 2);
  assert.equal(reopened.hasUnsavedChanges, false);
});

test('arrays make room when their formula goes, and take room that another one leaves', () => {
  // The 5 takes the place of the whole array, so A2 is empty again and B1 falls from 3 to 1.
  const array = entered(['A1', '={1;2;3}'], ['B1', '=A2+1'], ['A1', '5']);
  assert.deepEqual(shown(array), { A1: 5, B1: 1 });
  const typedOver = entered(['A1', '={1;2;3}'], ['A2', '2']);
  assert.deepEqual(shown(typedOver), { A1: '#SPILL!', A2: 2 });
  // With D1 at 3, B1 fills B1:B3 and A3 finds no room for its 8. With D1 at 1, B1 needs only
  // B1:B2, and A3 has to notice that B3 is free now.
  const neighbors = entered(['D1', '3'], ['B1', '=IF(D1>2,{1;2;3},{1;2})'], ['A3', '={7,8}'], ['D1', '1']);
  assert.deepEqual(shown(neighbors), { A3: 7, B1: 1, B2: 2, B3: 8, D1: 1 });
});

test('areas with one formula keep their cells from arrays and from each other', () => {
  const editor = entered(['B1', '={1;2;3}']);
  const [sheet] = editor.book.sheets;
  // The area A3:B4 takes B3, which the array of B1 had filled, so the array gives way.
  setArrayInput(editor, sheet, { top: 3, left: 1, bottom: 4, right: 2 }, '=7');
  assertSettled(editor, 'an area over results');
  assert.deepEqual(shown(editor), { B1: '#SPILL!', A3: 7, B3: 7, A4: 7, B4: 7 });
  // B4 belongs to both areas, and a cell can't have two such formulas.
  const overlapping = { top: 4, left: 2, bottom: 5, right: 3 };
  assert.throws(() => setArrayInput(editor, sheet, overlapping, '=8'), UserFacingError);
});

test('a copied formula that read itself by its sheet reads the first sheet', () => {
  const editor = entered(['A1', '=One!A1+B1'], ['B1', '4']);
  // The copy still says One!A1, which is now a cell of another sheet. It is no circle any more: 0
  // from One plus its own 4.
  copySheet(editor, editor.book.sheets[0], 1);
  assertSettled(editor, 'copied');
  assert.deepEqual(shown(editor), { A1: 0, B1: 4, 'One (2)!A1': 4, 'One (2)!B1': 4 });
});

test('circles that are calculated in rounds come to rest together', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  const { calculation } = editor.book;
  const iterating = new WorkbookEditor({ ...editor.book, calculation: { ...calculation, iterate: true } });
  const inputs = ['=B1+C1+1', '=A1/4', '=A1/4'];
  for (const [at, text] of inputs.entries()) setInput(iterating, iterating.book.sheets[0], 1, at + 1, text);
  // At rest A1 = A1/4 + A1/4 + 1, which gives 2. The rounds only come near it, hence the
  // tolerance.
  assert.ok(Math.abs(Number(shown(iterating).A1) - 2) < 0.01, String(shown(iterating).A1));
});

test('a circle that never comes to rest ends, however many rounds a damaged workbook asks for', () => {
  const book = parseXlsx(sheetFile({ One: '<sheetData/>' }));
  const calculation = { ...book.calculation, iterate: true, maxIterations: 1e12 };
  const editor = new WorkbookEditor({ ...book, calculation });
  setInput(editor, book.sheets[0], 1, 1, '=A1+1');
  // A round adds 1, so the result counts the rounds: they stop at 32,767, whatever the workbook
  // asks for.
  assert.deepEqual(shown(editor), { A1: 32_767 });
});

test('a circle that is calculated in rounds recovers from a typing error', () => {
  const { book } = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  const editor = new WorkbookEditor({ ...book, calculation: { ...book.calculation, iterate: true } });
  const type = (address: string, text: string) => {
    const { row, column } = position(address);
    setInput(editor, editor.book.sheets[0], row, column, text);
  };
  // Interest on the average of the loan before and after.
  type('A1', '1000');
  type('B1', '=(A1+C1)/2*0.1');
  type('C1', '=A1+B1-200');
  const before = shown(editor);
  // B1 and C1 read each other, so an error that was carried into the next round would keep itself
  // alive after A1 is a number again.
  type('A1', 'abc');
  assert.equal(shown(editor).C1, '#VALUE!');
  type('A1', '1000');
  // Compared to two decimals, about 894.74, because rounds that start from other values may stop
  // at slightly different ones.
  assert.equal(Number(shown(editor).C1).toFixed(2), Number(before.C1).toFixed(2));
});
