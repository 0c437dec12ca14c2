/*
 * Checks the road of a formula from typed text through its stored form and calculated value back
 * to the text shown for editing, over a small workbook built in memory. Every test opens its own
 * workbook and editor, so edits don't reach other tests, while the cases within one test share an
 * editor and write to the same cell in turn. Refused formulas are checked by the message that a
 * person reads.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { contentTypes, relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { inputText } from '#xlsx/edit/cells/input-text.ts';
import { addRule } from '#xlsx/edit/data/rules/rule-commands.ts';
import { defineName } from '#xlsx/edit/workbook/names.ts';
import { type EditorOptions, WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseRange, position } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

/**
 * The names need different spelling in formulas: one with a space takes inner brackets behind `@`,
 * one consists of digits, and the apostrophe and brackets of the fourth have to be escaped as
 * `It''s '[x']`.
 */
const columns = ['Item', 'Two words', '2024', "It's [x]", 'Sum'];
const text = (address: string, value: string) => `<c r="${address}" t="str"><v>${value}</v></c>`;
/**
 * Column A holds the row's own number, so sums over Item tell the rows apart: 2 + 3 = 5. `formula`
 * is put in as markup and may bring a stored value along.
 */
const row = (at: number, formula = '') =>
  `<row r="${at}"><c r="A${at}"><v>${at}</v></c><c r="B${at}"><v>10</v></c><c r="C${at}"><v>100</v></c><c r="D${at}"><v>1000</v></c>
  <c r="E${at}">${formula}</c></row>`;

/** The table Stock in A1:E3; E3 and its last column hold formulas in the short form. */
function opened(options: EditorOptions = {}) {
  const named = columns.map((name, at) => `<tableColumn id="${at + 1}" name="${name}"/>`);
  // The column's own formula is kept in the table's part, apart from the cells, and in the short
  // form too.
  named[4] =
    '<tableColumn id="5" name="Sum"><calculatedColumnFormula>[@Item]*2</calculatedColumnFormula></tableColumn>';
  // The header cells repeat the names of the table's columns, as the format requires.
  const headers = columns.map((name, at) => text(`${'ABCDE'[at]}1`, name)).join('');
  // The stored 31 in E3 isn't what its formula gives: 3*2 + (2+3+10+10) + (100+100) = 231. A right
  // value there can come only from calculating.
  const bytes = sheetFile(
    {
      Data: `<sheetData><row r="1">${headers}</row>${row(2)}${row(3, '<f>[@Item]*2+SUM([[Item]:[Two words]],[2024])</f><v>31</v>')}</sheetData>
        <tableParts count="1"><tablePart r:id="rId1"/></tableParts>`,
    },
    {
      '[Content_Types].xml': contentTypes({
        'xl/workbook.xml': 'spreadsheetml.sheet.main',
        'xl/worksheets/sheet1.xml': 'spreadsheetml.worksheet',
        'xl/tables/table1.xml': 'spreadsheetml.table',
      }),
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['table', '../tables/table1.xml'] }),
      'xl/tables/table1.xml': `<table ${sheetNamespaces} id="1" name="Stock" displayName="Stock" ref="A1:E3"><tableColumns count="5">${named.join('')}</tableColumns></table>`,
    },
  );
  const editor = new WorkbookEditor(parseXlsx(bytes), options);
  // Looks the cell up anew at each call, so it is read as it stands after the latest edit.
  const at = (address: string) => editor.book.sheets[0].cells.get(address);
  const enter = (address: string, typed: string) =>
    setInput(editor, 1, position(address).row, position(address).column, typed);
  const shown = (address: string) => inputText(editor, at(address), editor.book.sheets[0]);
  return { editor, at, enter, shown };
}

test('why a formula can’t be taken is told with the signs of the region', () => {
  const [english, german] = [opened(), opened({ locale: 'de-DE' })];
  // In the German case with `IF`, the comma behind 3 is read as a decimal sign. As the list sign
  // there is a semicolon, the reason speaks of separators and not of an unexpected point.
  for (const [{ enter }, typed, reason] of [
    [english, 'SUM(A1;A2)', 'between two arguments there has to be “,”'],
    [english, 'A1*1,02', '“,” isn’t expected here'],
    [english, 'A1&"x', 'a quotation mark is never closed'],
    [english, 'A1+', 'it ends too early'],
    [english, '€5', 'it can’t be read at “€5”'],
    [german, 'IF(A1>3,"x","y")', 'between two arguments there has to be “;”'],
    [german, 'A1+;2', '“;” isn’t expected here'],
  ] as const) {
    assert.throws(() => enter('G1', `=${typed}`), {
      message: `There is a problem with this formula: ${reason}.`,
    });
  }
});

test('columns that are typed alone in their table are stored with all that names them', () => {
  const { at, enter, shown } = opened();
  const cases: [typed: string, stored: string, value: unknown, again?: string][] = [
    ['[@Item]', 'Stock[[#This Row],[Item]]', 2],
    ['Stock[@Item]', 'Stock[[#This Row],[Item]]', 2, '[@Item]'],
    ['[@[Two words]]', 'Stock[[#This Row],[Two words]]', 10],
    ['[@Two words]', 'Stock[[#This Row],[Two words]]', 10, '[@[Two words]]'],
    ["[@[It''s '[x']]]", "Stock[[#This Row],[It''s '[x']]]", 1000],
    ['SUM([@[Item]:[2024]])', 'SUM(Stock[[#This Row],[Item]:[2024]])', 112],
    ['COLUMNS([@])', 'COLUMNS(Stock[#This Row])', 5],
    ['SUM([Item])+SUM([2024])', 'SUM(Stock[Item])+SUM(Stock[2024])', 205],
    ['SUM([[Item]:[2024]])', 'SUM(Stock[[Item]:[2024]])', 225, 'SUM(Stock[[Item]:[2024]])'],
    ['ROWS([#All])', 'ROWS(Stock[#All])', 3, 'ROWS(Stock[#All])'],
    ['"[@Item]"&[@Item]', '"[@Item]"&Stock[[#This Row],[Item]]', '[@Item]2'],
    ['LAMBDA(a,[b],a+[@Item])(1)', '_xlfn.LAMBDA(_xlpm.a,[_xlpm.b],_xlpm.a+Stock[[#This Row],[Item]])(1)', 3],
    ['LET(item,1,item+SUM(Stock[Item]))', '_xlfn.LET(_xlpm.item,1,_xlpm.item+SUM(Stock[Item]))', 6],
  ];
  // Values are those of row 2: `SUM([@[Item]:[2024]])` is 2+10+100 = 112, and over both rows the
  // same columns give 5+20+200 = 225.
  for (const [typed, stored, value, again = typed] of cases) {
    enter('E2', `=${typed}`);
    assert.deepEqual([at('E2')?.formula, at('E2')?.value], [stored, value], typed);
    assert.equal(shown('E2'), `=${again}`);
    // What is shown must be fit to be typed again, or opening a cell and confirming it would
    // change its formula.
    enter('E2', shown('E2'));
    assert.equal(at('E2')?.formula, stored, 'typed again');
  }
});

test('outside of the table its name stands before the columns', () => {
  const { at, enter, shown } = opened();
  // G2 is outside of A1:E3 but in a row of the table, so `@` still finds a row: Item is 2 there.
  enter('G2', '=Stock[@Item]');
  assert.deepEqual([at('G2')?.formula, at('G2')?.value], ['Stock[[#This Row],[Item]]', 2]);
  assert.equal(shown('G2'), '=Stock[@Item]');
  // Without a table around the cell, nothing tells which one the columns belong to.
  for (const typed of ['=[@Item]', '=SUM([Item])', '=SUM([2024])']) {
    assert.throws(() => enter('G3', typed), /name of the table/, typed);
  }
});

test('names, rules and other regions take the same road', () => {
  const { editor, at, enter, shown } = opened({ locale: 'de-DE' });
  // In the German region `;` parts arguments and `,` is the decimal sign; the stored form has `,`
  // and `.` whatever the region.
  enter('E2', '=SUM([@Item];1,5)');
  assert.deepEqual(
    [at('E2')?.formula, shown('E2')],
    ['SUM(Stock[[#This Row],[Item]],1.5)', '=SUM([@Item];1,5)'],
  );
  defineName(editor, { name: 'Here', refersTo: '=Stock[@Item]' });
  assert.equal(editor.book.names[0].formula, 'Stock[[#This Row],[Item]]');
  // The rule's formula is written as seen from A2. Its column becomes fixed and its row stays
  // relative, so that A3 is tested by `$A3`.
  addRule(editor, 1, [parseRange('A2:A3')], { test: { kind: 'formula', formula: '[@Item]>2' }, format: {} });
  const sheet = new TextDecoder().decode(editor.book.package.partPeek('xl/worksheets/sheet1.xml'));
  // Rules can't name columns of tables, and take their cells.
  assert.match(sheet, /<formula>\$A2&gt;2</);
});

test('short forms that a file holds are calculated, and follow columns that get other names', () => {
  const { editor, at, enter } = opened();
  enter('A3', '4');
  // Item is now 4: 4*2, and 2+4+10+10+100+100 = 226 for the sums, 234 in all.
  assert.equal(at('E3')?.value, 4 * 2 + 226);
  enter('E2', '=[@Item]');
  // Typing into a header cell renames the column. The formulas that name it must follow, in the
  // long form of E2 as in the short one of E3, where the space now calls for inner brackets.
  enter('A1', 'Old item');
  assert.equal(at('E2')?.formula, 'Stock[[#This Row],[Old item]]');
  assert.equal(at('E3')?.formula, '[@[Old item]]*2+SUM([[Old item]:[Two words]],[2024])');
  assert.deepEqual([at('E2')?.value, at('E3')?.value], [2, 234]);
  // The column formula in the table's part isn't a cell's formula, so its renaming is checked in
  // the part itself.
  const table = new TextDecoder().decode(editor.book.package.partPeek('xl/tables/table1.xml'));
  assert.match(table, /<calculatedColumnFormula>\[@\[Old item\]\]\*2</);
});
