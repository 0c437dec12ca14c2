/*
 * Builds a workbook in memory whose table ends in a row of totals, inserts a column chart without
 * selecting any cells first, and looks at the ranges that its first series reads.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { actions } from '#pages/sheet/worker/actions/actions.ts';
import { relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';

test('the chart of a table shows its rows without their total', () => {
  const row = (at: number, name: string, value: string) =>
    `<row r="${at}"><c r="A${at}" t="str"><v>${name}</v></c>${value}</row>`;
  const rows = [
    row(1, 'Item', '<c r="B1" t="str"><v>Amount</v></c>'),
    row(2, 'Rent', '<c r="B2"><v>800</v></c>'),
    row(3, 'Gas', '<c r="B3"><v>50</v></c>'),
    row(4, 'Total', '<c r="B4"><v>850</v></c>'),
  ];
  // The table's range takes in all four rows, and totalsRowCount marks the last of them as totals.
  // The data are therefore rows 2 and 3, between the header and the 850 in row 4.
  const table = `<table ${sheetNamespaces} id="1" name="Costs" displayName="Costs" ref="A1:B4" totalsRowCount="1"><tableColumns count="2"><tableColumn id="1" name="Item"/><tableColumn id="2" name="Amount"/></tableColumns></table>`;
  const session = openSession(
    sheetFile(
      {
        Costs: `<sheetData>${rows.join('')}</sheetData><tableParts count="1"><tablePart r:id="rId1"/></tableParts>`,
      },
      {
        'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['table', '../tables/table1.xml'] }),
        'xl/tables/table1.xml': table,
      },
    ),
  );
  // Set before inserting, because a new chart is placed in the middle of what the window shows.
  session.size = { width: 700, height: 420, scale: 1 };
  actions.insertChart(session, 'column');
  const [amounts] = actions.sourcesOfChart(session);
  assert.deepEqual([amounts?.categories, amounts?.values], ['=Costs!$A$2:$A$3', '=Costs!$B$2:$B$3']);
});
