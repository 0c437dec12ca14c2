/*
 * Follows typed entries through setInput and setArrayInput to the stored value and format, the
 * text shown, and the text offered for editing. Workbooks are built in memory from bits of sheet
 * markup, and most tests get theirs from one helper that ties an editor to its first sheet. Each
 * test has a workbook of its own, but within a test the order counts: later formulas read earlier
 * entries, and cells keep formats from entries before. Refusals are tested along with results, for
 * arrays, data tables, protection and unreadable formulas.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Parts, relationships, sheetFile } from '#test-support/office-file.ts';
import { UserFacingError } from '#types/errors.ts';
import { lookFor, formatCell as shownText } from '#xlsx/display/cell-text.ts';
import { insertLines } from '#xlsx/edit/lines/shift-lines.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { setPrecisionAsDisplayed } from '#xlsx/edit/workbook/shown-precision.ts';
import { type EditorOptions, WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseRange, position } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { setArrayInput, setInput } from './enter.ts';
import { inputText } from './input-text.ts';
import { formatRange } from './looks/format.ts';

function opened(content = '<sheetData/>', options: EditorOptions = {}, parts: Parts = {}) {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: content }, parts)), options);
  const sheet = editor.book.sheets[0];
  // Asks the editor anew each time. The sheet object comes from the opening and serves to name the
  // sheet, while the editor knows its present cells.
  const at = (address: string) => editor.sheet(sheet).cells.get(address);
  const enter = (address: string, text: string) => {
    const { row, column } = position(address);
    setInput(editor, sheet, row, column, text);
  };
  // A cell that isn't stored has no text to format and counts as empty. No look is passed, so
  // tests in German call shownText themselves.
  const shown = (address: string) => {
    const cell = at(address);
    return cell ? shownText(cell) : '';
  };
  return { editor, sheet, at, enter, shown };
}

test('a German window shows, takes and edits entries in German, and files keep English names', () => {
  const writing = { locale: 'de-DE', formulaLanguage: 'de' };
  const { editor, at, enter } = opened('<sheetData/>', writing);
  // The fourth item is the text offered for editing where it differs from what was typed: "1. Mai
  // 2026" is shown as "01. Mai 26" but edited as "01.05.2026". The time 1:30,5 means 90.5 seconds,
  // hence 90.5 / 86,400 of a day.
  const cases: [typed: string, text: string, value: unknown, again?: string][] = [
    ['Wahr', 'WAHR', true, 'WAHR'],
    ['FALSE', 'FALSCH', false, 'FALSCH'],
    ['#nv', '#NV', '#N/A', '#NV'],
    ['=NV()', '#NV', '#N/A'],
    ['="a"+1', '#WERT!', '#VALUE!'],
    ['=WENN(WAHR;"ja";"nein")', 'ja', 'ja'],
    ['=TEXT(1234,5;"#.##0,00 €")', '1.234,50 €', '1.234,50 €'],
    ['31.12.2026', '31.12.2026', 46_387],
    ['1. Mai 2026', '01. Mai 26', 46_143, '01.05.2026'],
    ['12,5 %', '12,50%', 0.125, '12,5%'],
    ['1:30,5', '01:30,5', 90.5 / 86_400, '00:01:30,500'],
    ['12,50 €', '12,50 €', 12.5, '12,5'],
  ];
  for (const [row, [typed, text, value, again = typed]] of cases.entries()) {
    const address = `B${row + 1}`;
    // Money takes the place of percents.
    if (typed.endsWith('€')) enter(address, '5 %');
    // For the euro entry the cell has a percent format from the line before. The currency format
    // replaces it, and the value is 12.5 and not 0.125, because setInput divides by 100 only when
    // the text implies no format.
    enter(address, typed);
    const cell = at(address)!;
    assert.equal(shownText(cell, lookFor(editor.book, writing)), text, typed);
    assert.equal(cell.value, value, typed);
    assert.equal(inputText(editor, cell), again, typed);
  }
});

test('typed texts become what they look like, with the format that they imply', () => {
  const { editor, at, enter, shown } = opened();
  // The last item is again the text for editing. "+2*3" stays a text, since only an equals sign
  // starts a formula here. "=sum(1,(2)" lacks one closing bracket, which is added.
  const cases: [string, string, string?][] = [
    ['12', '12'],
    ['12.5%', '12.50%', '12.5%'],
    ['3/4/2024', '3/4/2024'],
    ['1:00 PM', '1:00 PM', '1:00:00 PM'],
    ['1:30.25', '01:30.3', '12:01:30.250 AM'],
    ['1/7/2026 13:00', '1/7/2026 13:00', '1/7/2026 1:00:00 PM'],
    ['$1,234.5', '$1,234.50', '1234.5'],
    ["'007", '007'],
    ['true', 'TRUE', 'TRUE'],
    ['#n/a', '#N/A', '#N/A'],
    ['- see below', '- see below'],
    ['=1+1', '2'],
    ['+2*3', '+2*3'],
    ['=sum(1,(2)', '3', '=SUM(1,(2))'],
    ['5 €', '5 €', '5'],
  ];
  for (const [typed, text, again = typed] of cases) {
    // All cases share B2, and emptying it leaves its format. Without the reset, the percent format
    // of "12.5%" or the apostrophe of "'007" would reach the entries that follow.
    enter('B2', '');
    formatRange(
      editor,
      1,
      { top: 2, left: 2, bottom: 2, right: 2 },
      { numberFormat: 'General', quotePrefix: false },
    );
    enter('B2', typed);
    assert.equal(shown('B2'), text, typed);
    assert.equal(inputText(editor, at('B2')), again, typed);
    const entered = at('B2')?.value;
    // Opening a cell and leaving it with Enter types the offered text again, now over the implied
    // format. "1234.5" in the cell with dollars must give the value that "$1,234.5" gave.
    enter('B2', again);
    assert.equal(at('B2')?.value, entered, `${typed}, left with Enter`);
  }
});

test('cells keep their format, and formats decide what is text', () => {
  const { editor, sheet, at, enter, shown } = opened();
  formatRange(editor, sheet, { top: 1, left: 1, bottom: 1, right: 1 }, { numberFormat: '@' });
  // The format @ wins over the equals sign, so the formula is stored as plain text.
  enter('A1', '=1+1');
  assert.equal(at('A1')?.value, '=1+1');
  // An apostrophe typed in a text cell is still taken as one: it isn't part of the value, but
  // comes back for editing.
  enter('A1', "'007");
  assert.equal(shown('A1'), '007');
  assert.equal(inputText(editor, at('A1')), "'007");
  // The format covers the column to its last row, and B9 holds nothing yet. It takes the percent
  // format all the same, so 5 is stored as 0.05.
  formatRange(editor, sheet, { top: 1, left: 2, bottom: 1048576, right: 2 }, { numberFormat: '0%' });
  enter('B9', '5');
  assert.equal(shown('B9'), '5%');
  formatRange(editor, sheet, { top: 1, left: 4, bottom: 9, right: 4 }, { numberFormat: '# ?/?' });
  // In a cell that shows fractions, "1/2" is read as "0 1/2" and "-3/4" as "-0 3/4". Elsewhere the
  // first would be a date.
  enter('D1', '1/2');
  enter('D2', '-3/4');
  assert.deepEqual([at('D1')?.value, at('D2')?.value], [0.5, -0.75]);
  enter('C1', '1/2/2024');
  // C2 has the format General, so it takes the date format that its formula implies.
  enter('C2', '=C1+1');
  assert.equal(shown('C2'), '1/3/2024');
});

test('a formula that can’t be read, or a text too long for a cell, is refused in words, and nothing changes', () => {
  const { editor, enter } = opened();
  const before = editor.book;
  // A missing bracket at the end can be added, as "=sum(1,(2)" shows, but a missing operand, an
  // open quote, a surplus bracket or a wrong count of arguments can't be mended. The last text is
  // one character longer than the 32,767 that a cell holds.
  for (const text of [
    '=1+',
    '=SUM(1+',
    '="a',
    '=1)',
    '=SUM()',
    '=1+IF(A2)',
    '=SUM(ABS(1,2))',
    'a'.repeat(32_768),
  ])
    assert.throws(() => enter('A1', text), UserFacingError);
  // The very same book object must remain, not just an equal one, and no step may be left to undo.
  assert.equal(editor.book, before);
  assert.equal(editor.undoLabel, undefined);
});

test('an entry for all selected cells goes into merged ones once, where sums would count it again', () => {
  const merged = '<sheetData/><mergeCells count="1"><mergeCell ref="A2:B3"/></mergeCells>';
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: merged })));
  runRecord(editor, { op: 'enter_in_all', at: 'A1:B3', text: '7' });
  const held: string[] = [];
  editor.book.sheets[0].cells.forEachValue(parseRange('A1:B3'), (row, column, value) => {
    if (value !== null) held.push(`${row} ${column}`);
  });
  // Six cells are selected, four of them merged as A2:B3. Of these only the top left one is
  // written, so A1, B1 and A2 hold a 7 and a sum gives 21 instead of 42.
  assert.deepEqual(held, ['1 1', '1 2', '2 1']);
});

test('an array formula changes only as a whole', () => {
  const { editor, sheet, at, enter } = opened();
  enter('A1', '2');
  // The list has two rows and the area three: 2*1 and 2*2 fill C1 and C2, and C3 has no partner,
  // which gives #N/A.
  setArrayInput(editor, sheet, { top: 1, left: 3, bottom: 3, right: 3 }, '=A1*{1;2}');
  assert.deepEqual(
    ['C1', 'C2', 'C3'].map(address => at(address)?.value),
    [2, 4, '#N/A'],
  );
  assert.throws(() => enter('C2', '5'), /part of an array/);
  enter('A1', '3');
  assert.equal(at('C2')?.value, 6);
  // Only C2 is named, but it lies in the array C1:C3, so the formula is entered for all three:
  // 3*10, 3*20 and 3*30.
  setArrayInput(editor, sheet, { top: 2, left: 3, bottom: 2, right: 3 }, '=A1*{10;20;30}');
  assert.deepEqual(
    ['C1', 'C2', 'C3'].map(address => at(address)?.value),
    [30, 60, 90],
    'entered again in one of its cells',
  );
  // B2:D5 starts outside the array and so isn't widened. It would overwrite C2 and C3 but leave
  // C1, which breaks the array apart.
  assert.throws(
    () => setArrayInput(editor, sheet, { top: 2, left: 2, bottom: 5, right: 4 }, '=A1*2'),
    /part of an array/,
    'over its end alone',
  );
});

test('a workbook that is calculated by hand shows new results when it is told to', () => {
  const { editor, sheet, at, enter } = opened();
  editor.transact('', () => {
    editor.changeBook({ calculation: { ...editor.book.calculation, mode: 'manual' } });
  });
  enter('A1', '2');
  enter('B1', '=A1*2');
  enter('C1', '=SEQUENCE(B1/2)');
  // Even by hand, a formula is calculated when it is entered: B1 becomes 4, and SEQUENCE(2) fills
  // C1 and C2.
  assert.deepEqual([at('B1')?.value, at('C2')?.value], [4, 2]);
  enter('A1', '3');
  // A1 is now 3, but B1 was only affected and not entered, so it keeps its old result.
  assert.equal(at('B1')?.value, 4);
  // With B1 at 6, SEQUENCE(3) reaches down to C3. Calculating one sheet doesn't settle the whole
  // workbook, so awaitsCalculation stays true until calculate runs.
  editor.calculateSheet(sheet);
  assert.deepEqual([at('B1')?.value, at('C3')?.value], [6, 3]);
  assert.equal(editor.awaitsCalculation, true);
  editor.calculate();
  assert.equal(editor.awaitsCalculation, false);
  // Calculating adds no step of its own: the last one to undo is still the typing.
  assert.equal(editor.undoLabel, 'Typing');
});

test('a data table that can’t be tried shows its stored results, and changes only as a whole', () => {
  const { editor, at, enter } = opened(
    '<sheetData><row r="1"><c r="A1"><v>1</v></c></row><row r="2"><c r="B2"><f t="dataTable" ref="B2:B3" dt2D="0" dtr="0" r1="A2"/><v>10</v></c></row><row r="3"><c r="B3"><v>12</v></c></row></sheetData>',
  );
  enter('A1', '3');
  enter('C1', '=SUM(B2:B3)');
  // 10 + 12 are the results stored in the file. The change of A1 before doesn't touch them, and
  // other formulas can read them.
  assert.equal(at('C1')?.value, 22);
  assert.throws(() => enter('B3', '4'), /part of a data table/);
  // B2 holds the table's settings and B3 only a result, yet neither can be changed alone.
  assert.throws(() => enter('B2', '4'), /part of a data table/);
  // Its results read the lines right before them.
  for (const axis of ['row', 'column'] as const) {
    // Inserting at 2 would part the table from the row or column before it and is refused.
    // Inserting at 1 moves both together. The row inserted in the first round leaves the table in
    // column B, so 2 is the right place in the second round too.
    assert.throws(() => insertLines(editor, editor.book.sheets[0]!.id, axis, 2, 1), /part of a data table/);
    insertLines(editor, editor.book.sheets[0]!.id, axis, 1, 1);
  }
});

test('where a workbook says so, cells hold no more digits than they show', () => {
  const { editor, at, enter } = opened();
  enter('E1', '$1.50');
  enter('E2', '=E1*2');
  formatRange(editor, 1, parseRange('E1:E2'), { numberFormat: '0' });
  setPrecisionAsDisplayed(editor, true);
  // Switching the setting on rounds what is stored already: 1.50 becomes 2, and E2 is calculated
  // from that as 4, not 3.
  assert.deepEqual([at('E1')?.value, at('E2')?.value], [2, 4]);
  // Each result is rounded to its own format before others read it: 1/3 in dollars is 0.33, and
  // three times that is 0.99, not 1. B2 shows 4.17%, hence 0.0417. Fractions and General round
  // nothing, so both thirds stay whole.
  const cases: [string, string, number][] = [
    ['A1', '$1.00', 1],
    ['A2', '=A1/3', 0.33],
    ['A3', '=A2*3', 0.99],
    ['B1', '12.5%', 0.125],
    ['B2', '=B1/3', 0.0417],
    ['B3', '0 1/3', 1 / 3],
    ['C1', '=1/3', 1 / 3],
  ];
  for (const [address, text, value] of cases) {
    enter(address, text);
    assert.equal(at(address)?.value, value, text);
  }
});

test('locked cells of a protected sheet are refused', () => {
  // Cells are locked unless their format says otherwise, so A1 is refused. B1 lies in a range that
  // the sheet opens for editing, one without a password.
  const protectedSheet =
    '<sheetData/><sheetProtection sheet="1"/><protectedRanges><protectedRange name="In" sqref="B1:B2"/></protectedRanges>';
  const { editor, sheet, at, enter } = opened(protectedSheet);
  assert.throws(() => enter('A1', '1'), /protected/);
  assert.throws(
    () => formatRange(editor, sheet, { top: 1, left: 1, bottom: 1, right: 1 }, { wrap: true }),
    /protected/,
  );
  enter('B1', '1');
  assert.equal(at('B1')?.value, 1);
});

test('formulas and numbers are typed as the region writes them, in the chosen language', () => {
  // Entries go down column A in this order, and the second reads the first: 1.5 + 0.5 = 2. In the
  // German list {1.2;3.4} the dot parts columns and the semicolon rows, so looking up 1 finds 2
  // beside it.
  const typed = [
    ['1,5', 1.5],
    ['=SUMME(A1;0,5)', 2],
    ['=WENN(WAHR;"WAHR (SUMME)";#NV)', 'WAHR (SUMME)'],
    ['=WENNFEHLER(1/0;#NV)', '#N/A'],
    ['=SVERWEIS(1;{1.2;3.4};2;FALSCH)', 2],
    ['08:30:00', 8.5 / 24],
  ] as const;
  const { editor, at, enter } = opened('<sheetData/>', { locale: 'de-DE', formulaLanguage: 'de' });
  typed.forEach(([text, value], row) => {
    enter(`A${row + 1}`, text);
    assert.equal(at(`A${row + 1}`)?.value, value, text);
    assert.equal(inputText(editor, at(`A${row + 1}`)), text);
  });
  // Files keep English names and commas. The words inside the quotes look like a value and a
  // function, but stay as typed.
  assert.equal(at('A3')?.formula, 'IF(TRUE,"WAHR (SUMME)",#N/A)');
});

test('formulas read what was kept of other workbooks, and name these by their files', () => {
  const spreadsheet = 'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"';
  const office = 'xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"';
  const link = 'xl/externalLinks/externalLink1.xml';
  // The file of the link isn't opened; its part keeps just one cell, B2 of Data with 5. The stored
  // 10 is 5*2, and after B1 becomes 3 the formula gives 15.
  const { editor, at, enter } = opened(
    '<sheetData><row r="1"><c r="A1"><f>[1]Data!B2*B1</f><v>10</v></c><c r="B1"><v>2</v></c></row></sheetData>',
    {},
    {
      'xl/workbook.xml': `<workbook ${spreadsheet} ${office}><sheets><sheet name="One" sheetId="1" r:id="rId1"/></sheets><externalReferences><externalReference r:id="rId2"/></externalReferences></workbook>`,
      'xl/_rels/workbook.xml.rels': relationships({
        rId1: ['worksheet', 'worksheets/sheet1.xml'],
        rId2: ['externalLink', 'externalLinks/externalLink1.xml'],
      }),
      [link]: `<externalLink ${spreadsheet}><externalBook ${office} r:id="rId1"><sheetNames><sheetName val="Data"/></sheetNames><sheetDataSet><sheetData sheetId="0"><row r="2"><cell r="B2"><v>5</v></cell></row></sheetData></sheetDataSet></externalBook></externalLink>`,
      'xl/externalLinks/_rels/externalLink1.xml.rels': relationships({
        rId1: ['externalLinkPath', 'file:///C:/Old%20Budget.xlsx', true],
      }),
    },
  );
  enter('B1', '3');
  assert.equal(at('A1')?.value, 15);
  assert.equal(inputText(editor, at('A1')), "='[Old Budget.xlsx]Data'!B2*B1");
  // The folder typed in front of the file name is dropped, and the link is found by the name
  // alone, stored as [1].
  enter('C1', "='C:\\[Old Budget.xlsx]Data'!B2+1");
  assert.deepEqual([at('C1')?.value, at('C1')?.formula], [6, '[1]Data!B2+1']);
  enter('C2', '=[1]Data!C9');
  enter('D2', '=SUM([1]Data!C8:C9)');
  enter('E2', '=SUM([1]Data!B1:B9)');
  // Cells that weren't kept are unknown, not blank. So even the sum over B1:B9 is #N/A, though B2
  // within it is known.
  assert.deepEqual([at('C2')?.value, at('D2')?.value, at('E2')?.value], ['#N/A', '#N/A', '#N/A']);
  assert.throws(() => enter('C3', '=[Other.xlsx]Data!A1'), /no link to Other\.xlsx/);
});

test('results look like what they are: amounts, shares, times of day, hours worked, days between dates', () => {
  const { at, enter } = opened();
  const typed = {
    A1: '5%',
    A2: '200',
    A3: '10%',
    A4: '17:00',
    A5: '0:30',
    A6: '$12.50',
    A7: '3/1/2026',
    A8: '3/15/2026',
  };
  for (const [address, text] of Object.entries(typed)) enter(address, text);
  // Units follow the arithmetic: a share of a share stays a percent, a time times 24 is a plain
  // number of hours, and hours times an amount is money. Sums of times use [h]:mm because they can
  // pass a day: 16.5 hours times 5 is 82:30. The difference of two dates is a number, but a date
  // plus half of that is a date again.
  const cases = [
    ['=SUM(A2:A2)*(1+A1)', 'General'],
    ['=A1*A2', 'General'],
    ['=A1*A3', '0%'],
    ['=A1*2', '0%'],
    ['=A1+A2', '0%'],
    ['=A4+A5', 'h:mm'],
    ['=SUM(A4:A5)', '[h]:mm'],
    ['=(A4-A5)*5', '[h]:mm'],
    ['=(A4-A5)*24', 'General'],
    ['=(A4-A5)*24*A6', '"$"#,##0.00'],
    ['=A6/A6-1', 'General'],
    ['=A5/A4', 'General'],
    ['=A6/(A5*24)', '"$"#,##0.00'],
    ['=A8-A7+1', 'General'],
    ['=ABS(A7-TODAY())', 'General'],
    ['=MAX(A7:A8)-MIN(A7:A8)', 'General'],
    ['=(A8-A7)*A6', '"$"#,##0.00'],
    ['=A7+(A8-A7)/2', 'm/d/yyyy'],
  ] as const;
  for (const [row, [formula, format]] of cases.entries()) {
    // A formula's format is taken only by a General cell, so each one gets a fresh cell, from J20
    // down and clear of the inputs in A1:A8.
    enter(`J${row + 20}`, formula);
    assert.equal(at(`J${row + 20}`)!.style.numberFormat, format, formula);
  }
});
