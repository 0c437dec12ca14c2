/*
 * Runs the edits of defined names against small workbooks with one or two sheets and checks what
 * follows from them: cell values, formula texts, the print area, and the markup of rules, checks
 * and charts. Later tests cover names that are planned from the labels in a selection, where the
 * edges found by `labelEdges` go to `planNamesFromSelection` and its plan to `createNames`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { readPageSetup } from '#xlsx/print/page-setup.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import {
  changeName,
  createNames,
  defineName,
  deleteName,
  labelEdges,
  planNamesFromSelection,
  shownReference,
  validateDefinedName,
} from './names.ts';

function opened() {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' })));
  const [one, two] = editor.book.sheets;
  // Fetches the sheet from the editor anew each time, because `one` and `two` are the sheets as
  // they were at opening and don't show later edits.
  const shown = (sheet: typeof one, row: number, column: number) => editor.sheet(sheet).cells.at(row, column);
  return { editor, one, two, shown };
}

test('names that can be taken for something else are refused', () => {
  const { editor } = opened();
  for (const name of ['Rate', '_total', '\\x', 'Tax_2024.q1', '売上', 'A1B']) {
    assert.equal(validateDefinedName(editor.book, name), undefined, name);
  }
  // Refused are a leading digit, a space, the row and column notation (R, c, RC, R1C1), cell
  // addresses, 256 characters and empty text. TAX2024 is an address because column TAX comes
  // before the last one, XFD; A1B above is none.
  for (const name of [
    '1abc',
    'My Name',
    'R',
    'c',
    'RC',
    'R1C1',
    'A1',
    'XFD1048576',
    'TAX2024',
    'a'.repeat(256),
    '',
  ]) {
    assert.ok(validateDefinedName(editor.book, name), name);
  }
});

test('formulas follow names that come, change and go', () => {
  const { editor, one, two, shown } = opened();
  setInput(editor, one, 1, 1, '5');
  setInput(editor, one, 1, 2, '=Rate*2');
  setInput(editor, two, 1, 2, '=Rate*3');
  assert.equal(shown(one, 1, 2)?.value, '#NAME?');
  defineName(editor, { name: 'Rate', refersTo: '=One!$A$1' });
  assert.equal(shown(one, 1, 2)?.value, 10);
  // The sheet's own name wins over the workbook's on that sheet, and capitals don't matter:
  // `=Rate*3` on Two now gives 100 × 3.
  defineName(editor, { name: 'rate', refersTo: '100', sheet: two.id });
  assert.equal(shown(two, 1, 2)?.value, 300);
  // Other programs say so that they mean the workbook's name.
  setInput(editor, two, 1, 3, '=[0]!Rate+1');
  // With 6 in A1 the result is 7, which proves that `[0]!` reaches the workbook's name; the
  // sheet's own would give 101.
  setInput(editor, one, 1, 1, '6');
  assert.equal(shown(two, 1, 3)?.value, 7);
  setInput(editor, one, 1, 1, '5');
  const workbookRate = editor.book.names.find(name => name.sheet === undefined)!;
  // Only formulas that meant the workbook's name are rewritten. Price is 5 + 1 = 6, so One shows
  // 12, while `Rate*3` on Two keeps its text because it means the sheet's own name.
  changeName(editor, workbookRate, { name: 'Price', refersTo: 'One!$A$1+1' });
  assert.equal(shown(one, 1, 2)?.formula, 'Price*2');
  assert.equal(shown(one, 1, 2)?.value, 12);
  assert.equal(shown(two, 1, 2)?.formula, 'Rate*3');
  assert.equal(shown(two, 1, 3)?.formula, '[0]!Price+1');
  assert.equal(shown(two, 1, 3)?.value, 7);
  deleteName(editor, editor.book.names.find(name => name.name === 'Price')!);
  assert.equal(shown(one, 1, 2)?.value, '#NAME?');
  editor.undo();
  assert.equal(shown(one, 1, 2)?.value, 12);
});

test('a name means the cells that were pointed at, seen from the cell where it was written', () => {
  const { editor, one, two, shown } = opened();
  const from = { sheet: one.id, row: 3, column: 3 };
  for (const [row, column, text] of [
    [3, 2, '7'],
    [9, 4, '8'],
  ] as const)
    setInput(editor, one, row, column, text);
  defineName(editor, { name: 'Before', refersTo: '=B3', from });
  const [name] = editor.book.names;
  // Seen from C3, B3 is one column to the left in the same row. The name is stored as seen from
  // A1, where one column to the left wraps around to the last, XFD. `shownReference` turns that
  // back for the cell it is given.
  assert.deepEqual([name.formula, shownReference(editor, name, from)], ['One!XFD1', '=One!B3']);
  setInput(editor, one, 3, 3, '=Before');
  setInput(editor, two, 9, 5, '=Before');
  // From E9 on Two the name means D9, but still on One, where the 8 stands: the sheet is fixed and
  // only the cell moves.
  assert.deepEqual([shown(one, 3, 3)?.value, shown(two, 9, 5)?.value], [7, 8]);
  changeName(editor, name, { name: 'Left', refersTo: '=One!B3', from });
  assert.equal(editor.book.names[0].formula, 'One!XFD1');
});

test('an area named for printing is the one that is printed', () => {
  const { editor, two } = opened();
  defineName(editor, {
    name: 'print_area',
    refersTo: '=Two!$A$1:$B$3',
    from: { sheet: two.id, row: 1, column: 1 },
  });
  // The name was written in small letters and defined without a `sheet`, yet the page setup of Two
  // finds it.
  const { printArea } = readPageSetup(editor.book, editor.sheet(two));
  assert.deepEqual(printArea, [{ top: 1, left: 1, bottom: 3, right: 2 }]);
});

test('charts, rules and checks follow a name that changes', () => {
  const around =
    '<conditionalFormatting sqref="A1"><cfRule type="expression"><formula>A1&gt;Rate</formula></cfRule></conditionalFormatting><dataValidations count="1"><dataValidation type="list" sqref="A1"><formula1>Rate</formula1></dataValidation></dataValidations>';
  // The last Rate is a stored value and no reference, so it must stay when the name changes.
  const chart = '<c:chart xmlns:c="urn:c"><c:f>book.xlsx!Rate</c:f><c:f>Rate</c:f><c:v>Rate</c:v></c:chart>';
  const file = sheetFile({ One: `<sheetData/>${around}` }, { 'xl/charts/chart1.xml': chart });
  const editor = new WorkbookEditor(parseXlsx(file));
  const text = (part: string) => new TextDecoder().decode(editor.book.package.partPeek(part));
  defineName(editor, { name: 'Rate', refersTo: '=One!$A$1' });
  changeName(editor, editor.book.names[0], { name: 'Price', refersTo: 'One!$A$1' });
  assert.match(text(editor.book.sheets[0].part), /A1&gt;Price<.*<formula1>Price</);
  assert.match(text('xl/charts/chart1.xml'), /<c:f>Price<\/c:f><c:v>Rate</);
});

test('labels at an edge name the cells beside them', () => {
  const { editor, one } = opened();
  ['Unit price', 'A1', ''].forEach((label, index) => {
    setInput(editor, one, 1, index + 1, label);
  });
  const range = { top: 1, left: 1, bottom: 4, right: 3 };
  // “Unit price” gets an underscore for its space, “A1” one in front because it would be an
  // address, and the empty label gives no name. The label row itself is left out of the areas,
  // which start at row 2.
  const planned = planNamesFromSelection(editor, one, range, ['top']);
  assert.deepEqual(
    planned.map(({ name, refersTo }) => [name, refersTo]),
    [
      ['Unit_price', 'One!$A$2:$A$4'],
      ['_A1', 'One!$B$2:$B$4'],
    ],
  );
  assert.deepEqual(createNames(editor, planned), ['Unit_price', '_A1']);
  // Both names exist by now. Only the one listed in the third argument is created again, found
  // whatever its capitals; `_A1` is passed over.
  assert.deepEqual(createNames(editor, planNamesFromSelection(editor, one, range, ['top']), ['unit_price']), [
    'Unit_price',
  ]);
});

test('a name may stand for several areas, and for one that is gone', () => {
  const { editor, one, shown } = opened();
  defineName(editor, { name: 'Both', refersTo: '=One!$A$1:$A$2,One!$C$1' });
  setInput(editor, one, 1, 5, '=SUM(Both)');
  setInput(editor, one, 1, 3, '7');
  setInput(editor, one, 2, 1, '5');
  // A2 holds 5, C1 holds 7 and A1 is empty, which makes 12 over both areas.
  assert.equal(shown(one, 1, 5)?.value, 12);
  // The comma that joins areas is accepted in a name's text but not in a formula typed into a
  // cell.
  assert.throws(() => setInput(editor, one, 1, 6, '=A1,C1'), /“,” isn’t expected/);
  // One lost area is enough: in the last case `One!$A$1` still exists, but the sum is an error all
  // the same. The names are put into the book directly, so that `defineName` has no part in how
  // these texts are stored.
  for (const lost of ['#REF!$A$1:$A$3', '#REF!A1', '[1]#REF!$A$1', 'One!$A$1,#REF!']) {
    editor.transact('Lost', () =>
      editor.changeBook({ names: [{ name: 'Both', formula: lost, hidden: false }] }),
    );
    assert.equal(shown(one, 1, 5)?.value, '#REF!', lost);
  }
});

test('a selection tells where its labels stand', () => {
  // Each case gives the cell texts by row, the edges that should be found, and the planned names
  // with their areas. In the last one the empty corner names nothing, and names from the top come
  // before those from the left.
  const cases: readonly [readonly (readonly string[])[], readonly string[], readonly string[]][] = [
    [
      [
        ['Tax', '0.25'],
        ['Loan', '900'],
      ],
      ['left'],
      ['Tax One!$B$1', 'Loan One!$B$2'],
    ],
    [
      [
        ['Count', 'Price'],
        ['3', '4'],
      ],
      ['top'],
      ['Count One!$A$2', 'Price One!$B$2'],
    ],
    [
      [
        ['', 'North', 'South'],
        ['Jan', '1', '2'],
      ],
      ['top', 'left'],
      ['North One!$B$2', 'South One!$C$2', 'Jan One!$B$2:$C$2'],
    ],
  ];
  for (const [rows, edges, names] of cases) {
    const { editor, one } = opened();
    for (const [down, row] of rows.entries())
      for (const [across, text] of row.entries()) setInput(editor, one, down + 1, across + 1, text);
    const range = { top: 1, left: 1, bottom: rows.length, right: rows[0]!.length };
    const found = labelEdges(editor.sheet(one), range);
    assert.deepEqual(found, edges);
    const planned = planNamesFromSelection(editor, one, range, found);
    assert.deepEqual(
      planned.map(({ name, refersTo }) => `${name} ${refersTo}`),
      names,
    );
  }
});
