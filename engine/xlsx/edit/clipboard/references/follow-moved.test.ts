/*
 * Each test builds a small workbook in memory, cuts or copies cells through pasteCells, and checks
 * what reads them afterwards: formulas, results or the stored text of the parts. The tests that go
 * through a list of cases open a new editor for each one, so no case sees the edits of another.
 * The test of data tables does the opposite: it takes one editor through a chain of moves, where
 * each step starts from the places that the last one left.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { copiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import { pasteCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import { readScenarios } from '#xlsx/edit/data/what-if/scenarios.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { lastRow, parseRange } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

/**
 * The reference is relative, and the sparkline itself stands in J1 of the other sheet, outside the
 * cells that are cut.
 */
const sparkline =
  '<extLst><ext uri="{05C60535-1F16-4fd2-B633-F4F36F0B64E0}"><x14:sparklineGroups xmlns:x14="urn:14" xmlns:xm="urn:m"><x14:sparklineGroup><x14:sparklines><x14:sparkline><xm:f>Data!A1:A3</xm:f><xm:sqref>J1</xm:sqref></x14:sparkline></x14:sparklines></x14:sparklineGroup></x14:sparklineGroups></ext></extLst>';
/**
 * The first list is fixed and lies whole in the cut A1:B3, so it follows. The second check is
 * relative and stands for J3:J9: its A3 means A3 for J3 but A9 for J9. It reads A3:A9, which
 * reaches past the cut cells, so it has to stay.
 */
const checks =
  '<dataValidations count="2"><dataValidation type="list" sqref="J2"><formula1>Data!$A$1:$A$3</formula1></dataValidation><dataValidation type="custom" sqref="J3:J9"><formula1>Data!A3&gt;Data!$A$9</formula1></dataValidation></dataValidations>';

test('what shows or lists cells follows them when they are cut and pasted', () => {
  const cache = 'xl/pivotCache/pivotCacheDefinition1.xml';
  // The second sheet has a space in its name so that rewritten references need quotes. The chart
  // reads one range that moves whole and one, A1:A9, that moves only in part.
  const file = sheetFile(
    {
      Data: '<sheetData><row r="1"><c r="A1"><v>1</v></c></row></sheetData>',
      'The rest': `<sheetData/>${checks}<hyperlinks><hyperlink ref="J12" location="Data!A2"/></hyperlinks>${sparkline}`,
    },
    {
      'xl/charts/chart1.xml':
        '<c:chart xmlns:c="urn:c"><c:f>Data!$A$1:$A$3</c:f><c:f>Data!$A$1:$A$9</c:f></c:chart>',
      [cache]: `<pivotCacheDefinition ${sheetNamespaces}><cacheSource type="worksheet"><worksheetSource ref="A1:B3" sheet="Data"/></cacheSource></pivotCacheDefinition>`,
    },
  );
  const editor = new WorkbookEditor(parseXlsx(file));
  const [data, rest] = editor.book.sheets;
  // Looks in the stored text of each part rather than in the model, so it sees what the rewriting
  // of the markup left there.
  const holds = (expected: Readonly<Record<string, readonly string[]>>) => {
    for (const [part, texts] of Object.entries(expected)) {
      const stored = new TextDecoder().decode(editor.book.package.partPeek(part));
      for (const text of texts) assert.ok(stored.includes(text), `${text} in ${stored}`);
    }
  };
  // Everything goes 4 rows down and 2 columns to the right: A1:A3 becomes C5:C7, and the source of
  // the PivotTable, A1:B3, becomes C5:D7.
  pasteCells(editor, rest!, parseRange('C5'), copiedCells(editor.book, data!, [parseRange('A1:B3')], true));
  holds({
    'xl/charts/chart1.xml': ["<c:f>'The rest'!$C$5:$C$7</c:f>", '<c:f>Data!$A$1:$A$9</c:f>'],
    [cache]: ['ref="C5:D7" sheet="The rest"'],
    [rest!.part]: [
      "<formula1>'The rest'!$C$5:$C$7</formula1>",
      '<formula1>Data!A3&gt;Data!$A$9</formula1>',
      '<hyperlink ref="J12" location="\'The rest\'!C6"/>',
      "<xm:f>'The rest'!C5:C7</xm:f>",
    ],
  });
  // One undo has to bring back the chart and the pivot cache together, as all of it belongs to the
  // step that pastes.
  editor.undo();
  holds({ 'xl/charts/chart1.xml': ['<c:f>Data!$A$1:$A$3</c:f>'], [cache]: ['ref="A1:B3" sheet="Data"'] });
});

/** Cuts cells of the first sheet, and puts them there or on another one. */
function move(editor: WorkbookEditor, from: string, to: string, sheet = 0): void {
  // The sheet is an index into the book's sheets, from zero; left out, the cells stay on the first
  // sheet.
  const { book } = editor;
  const copied = copiedCells(book, book.sheets[0], [parseRange(from)], true);
  pasteCells(editor, book.sheets[sheet]!, parseRange(to), copied);
}

test('ranges reach as far as an edge that was moved on, and follow when they moved whole', () => {
  // Each case has the formula, the cells that are cut, where they go, and the formula expected. In
  // the second, B2:B3 goes to B6, so the end of the range, B3, lands on B7. The third is written
  // backwards and stays so: only its B3 turns into B5.
  const cases = [
    ['SUM(B1:B3)', 'B3', 'B5', 'SUM(B1:B5)'],
    ['SUM($B$1:$B$3)', 'B2:B3', 'B6', 'SUM($B$1:$B$7)'],
    ['SUM(B3:B1)', 'A3:C3', 'A5', 'SUM(B5:B1)'],
    ['SUM(B3:B5)', 'B3', 'B1', 'SUM(B1:B5)'],
    ['SUM(B1:D2)', 'D1:D2', 'F1', 'SUM(B1:F2)'],
    // A part of the edge, another direction, or towards the rest: nothing is lost by staying.
    ['SUM(B1:C3)', 'C3', 'C5', 'SUM(B1:C3)'],
    ['SUM(B1:B3)', 'B3', 'D5', 'SUM(B1:B3)'],
    ['SUM(B1:B9)', 'B9', 'B4', 'SUM(B1:B9)'],
    ['SUM(B:B)', `B1:B${lastRow}`, 'D1', 'SUM(D:D)'],
  ] as const;
  for (const [formula, from, to, expected] of cases) {
    // H9 is outside all the cut ranges and their targets, so the formula itself stays where it is
    // and only its references can change.
    const cell = `<row r="9"><c r="H9"><f>${formula}</f><v>0</v></c></row>`;
    const editor = new WorkbookEditor(parseXlsx(sheetFile({ A: `<sheetData>${cell}</sheetData>` })));
    move(editor, from, to);
    assert.equal(editor.book.sheets[0].cells.get('H9')?.formula, expected, `${formula}, ${from} to ${to}`);
  }
});

test('a formula that is cut to another sheet reads the same cells as before', () => {
  // The formula stands in C1. What is cut along with it is read in its new place without a sheet,
  // and what stays behind gets the old sheet's name: with B1:C1, B1 turns into D5 but A1 into
  // Old!A1. A range that stays whole is named once, as in Old!A1:B1.
  const cases = [
    ['A1*B1', 'A1:C1', '=D5*E5'],
    ['SUM(A1:$B$1)', 'A1:C1', '=SUM(D5:$E$5)'],
    ['A1*B1', 'B1:C1', '=Old!A1*D5'],
    ['SUM(A1:B1)', 'C1', '=SUM(Old!A1:B1)'],
    ['Rate*A1+New!A9', 'A1:C1', '=Old!Rate*D5+New!A9'],
  ] as const;
  for (const [formula, from, expected] of cases) {
    const editor = new WorkbookEditor(parseXlsx(sheetFile({ Old: '<sheetData/>', New: '<sheetData/>' })));
    // The name belongs to the old sheet alone, so the formula can go on meaning it only with that
    // sheet in front.
    runRecord(editor, { op: 'define_name', name: 'Rate', refersTo: '=Old!$H$1', ofSheet: true });
    // The last value falls in H1, the cell that the name refers to. Rate*A1+New!A9 is therefore
    // 2*6 and an empty cell, 12.
    runRecord(editor, {
      op: 'set_cells',
      at: 'A1',
      values: [[6, 7, `=${formula}`, null, null, null, null, 2]],
    });
    const { left, right } = parseRange(from);
    // Has to be read before the move, which takes the formula out of C1.
    const value = editor.book.sheets[0].cells.valueAt(1, 3);
    move(editor, from, 'D5', 1);
    // The formula was in the last column of the cut cells. A1:C1 is two columns wider than one
    // cell, so it lands in column 6, F5; C1 alone lands in D5.
    const moved = editor.book.sheets[1]!.cells.at(5, 4 + right - left);
    assert.deepEqual([`=${moved?.formula}`, moved?.value], [expected, value], `${formula}, ${from}`);
  }
});

test('a cell that is cut out of a table goes on reading its old row', () => {
  const ownRow = 'Sales[[#This Row],[Net]]*2';
  // Cut alone, the formula goes on reading B3; when B3 comes along to F9, it reads F9. In F3 it is
  // still beside its row of the table, and with A1:C4 the whole table goes along, so both of these
  // keep the name of the table.
  const cases = [
    ['C3', 'F9', 0, 'F9', '$B3*2'],
    ['B3:C3', 'F9', 0, 'G9', '$F9*2'],
    ['C3', 'F9', 1, 'F9', 'Old!$B3*2'],
    ['C3', 'F3', 0, 'F3', ownRow],
    ['A1:C4', 'F9', 1, 'H11', ownRow],
  ] as const;
  for (const [from, to, sheet, place, expected] of cases) {
    const editor = new WorkbookEditor(parseXlsx(sheetFile({ Old: '<sheetData/>', New: '<sheetData/>' })));
    // Row 3 has the net value 2, so the formula in C3 gives 4, and it must do so wherever it goes.
    const rows = [1, 2, 3].map(net => ['x', net, null]);
    runRecord(editor, { op: 'set_cells', at: 'A1', values: [['Item', 'Net', 'Twice'], ...rows] });
    runRecord(editor, { op: 'create_table', at: 'A1:C4', name: 'Sales' });
    runRecord(editor, { op: 'set_cells', at: 'C3', values: [['=[@Net]*2']] });
    move(editor, from, to, sheet);
    const moved = editor.book.sheets[sheet].cells.get(place);
    assert.deepEqual([moved?.formula, moved?.value], [expected, 4], `${from} to ${to}`);
  }
});

test('a list and a rule that are cut to another sheet go on reading the old one', () => {
  // H1 and H1:H3 are outside the cut A1:B2 and must get the old sheet's name. A1, B1 and $B$2 are
  // inside and turn into D5, E5 and $E$6.
  const old =
    '<sheetData/><conditionalFormatting sqref="A1:B2"><cfRule type="expression" priority="1"><formula>AND(A1&gt;$H$1,B1&gt;$B$2)</formula></cfRule></conditionalFormatting><dataValidations count="1"><dataValidation type="list" sqref="A1"><formula1>$H$1:$H$3</formula1></dataValidation></dataValidations>';
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ Old: old, New: '<sheetData/>' })));
  move(editor, 'A1:B2', 'D5', 1);
  const stored = new TextDecoder().decode(editor.book.package.partPeek(editor.book.sheets[1]!.part));
  assert.match(stored, /sqref="D5:E6"><cfRule [^>]*><formula>AND\(D5&gt;Old!\$H\$1,E5&gt;\$E\$6\)</);
  assert.match(stored, /sqref="D5"><formula1>Old!\$H\$1:\$H\$3</);
});

test('a result that can’t be calculated here comes along with its cell', () => {
  const cube =
    '<c r="A1"><f>CUBEVALUE("Sales",$C$1)</f><v>42</v></c><c r="B1"><f>CUBEVALUE("Sales",C1)</f><v>7</v></c>';
  const editor = new WorkbookEditor(
    parseXlsx(sheetFile({ A: `<sheetData><row r="1">${cube}</row></sheetData>` })),
  );
  const values = (row: number) => [1, 2].map(column => editor.book.sheets[0]!.cells.valueAt(row, column));
  // Both formulas still read C1 after a cut, so the stored results stay true and come along.
  move(editor, 'A1:B1', 'A5');
  assert.deepEqual(values(5), [42, 7]);
  // A copy that reads another cell has another result.
  const { book } = editor;
  // A copy shifts what is relative: $C$1 is the same cell for A9, which keeps 42, but the C1 of B5
  // becomes C5 in B9, so the 7 can't be taken over.
  pasteCells(editor, 1, parseRange('A9'), copiedCells(book, book.sheets[0]!, [parseRange('A5:B5')], false));
  assert.deepEqual(values(9), [42, '#N/A']);
});

test('a data table and its scenarios go on with their input cells, wherever either of them moves', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ A: '<sheetData/>', B: '<sheetData/>' })));
  const results = (at: string) => {
    const { top, left } = parseRange(at);
    const { cells } = editor.book.sheets[0];
    return [cells.valueAt(top, left), cells.valueAt(top + 1, left)];
  };
  // C2 is the formula of the data table, and B3 and B4 are the values tried in A1: 5*10+1 is 51,
  // and 6*10+1 is 61.
  runRecord(editor, {
    op: 'set_cells',
    at: 'A1',
    values: [
      [2, '=A1*10', null],
      [null, null, '=B1+1'],
      [null, 5],
      [null, 6],
    ],
  });
  runRecord(editor, { op: 'create_data_table', at: 'B2:C4', columnInput: 'A1' });
  runRecord(editor, { op: 'save_scenario', name: 'Best', cells: 'A1', values: ['7'] });
  assert.deepEqual(results('C3'), [51, 61]);
  // Moves the input to E1 and the formula between, B1, to F1. The table stays, so its results
  // prove that it tries its values in E1 now.
  move(editor, 'A1:B1', 'E1');
  assert.deepEqual(results('C3'), [51, 61], 'moved inputs');
  move(editor, 'B2:C4', 'G2');
  // A new value makes the table calculate again: 8*10+1 is 81, while the 6 below it still gives
  // 61.
  runRecord(editor, { op: 'set_cells', at: 'G3', values: [[8]] });
  assert.deepEqual(results('H3'), [81, 61], 'the moved table still calculates');
  assert.deepEqual(readScenarios(editor.book, editor.book.sheets[0]).scenarios[0]?.cells, [
    { row: 1, column: 5 },
  ]);
  // The order counts: the insertion pushes the input to E2, and the deletion pulls it back to E1,
  // from where the moves below cut it.
  for (const [op, way, input] of [
    ['insert_cells', 'down', 'E2'],
    ['delete_cells', 'up', 'E1'],
  ] as const) {
    runRecord(editor, { op, at: 'E1', move: way } as SheetEditRecord);
    assert.equal(
      editor.book.sheets[0].cells.get('H3')?.dataTable?.firstInput,
      input,
      'the input moved alone',
    );
  }
  // Neither the input nor the table may leave the other behind. Both refusals have to leave the
  // cells where they are, since the last move takes them from there.
  assert.throws(() => move(editor, 'E1', 'A1', 1), /same sheet/);
  assert.throws(() => move(editor, 'G2:H4', 'A1', 1), /same sheet/);
  // A1:H4 holds the input and the table, and it lands on the same addresses, so E1 is still right
  // but now means the new sheet.
  move(editor, 'A1:H4', 'A1', 1);
  assert.equal(editor.book.sheets[1]!.cells.get('H3')?.dataTable?.firstInput, 'E1', 'both went together');
});
