/*
 * Types four kinds of references as the values of one chart series, and checks both the formula
 * stored in the chart and the one shown again. All cases edit the same chart in turn.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { textContent, walk } from '#core/lossless/find.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { emptyWorkbook } from '#xlsx/embedded/empty-workbook.ts';
import { chartSources, editCharts, rootWithCells } from './chart-of-object.ts';

test('values named by names, tables and columns are stored as charts of other programs have them', () => {
  const editor = new WorkbookEditor(emptyWorkbook('Data'));
  const run = (record: Parameters<typeof runRecord>[1]) => runRecord(editor, record);
  run({
    op: 'set_cells',
    at: 'A1',
    values: [
      ['', 'North', 'South'],
      ['Jan', 1, 4],
      ['Feb', 2, 5],
    ],
  });
  run({ op: 'create_table', at: 'A1:C3', name: 'Sums' });
  run({ op: 'define_name', name: 'All', refersTo: '=Data!$B$2:$B$3' });
  run({ op: 'define_name', name: 'Own', ofSheet: true, refersTo: '=Data!$C$2:$C$3' });
  run({ op: 'insert_chart', at: 'A1:C3', form: 'column' });
  const [id, sheet] = ['2', () => editor.book.sheets[0]!];
  // Names get the spelling of their definition, so data!own becomes Data!Own, and a name of the
  // whole workbook is stored behind [0]!. Sums[South] gives C2:C3, without its heading in C1.
  const cases = [
    ['=All', '[0]!All', '=All'],
    ['=data!own', 'Data!Own', '=Data!Own'],
    ['=Sums[South]', 'Data!$C$2:$C$3', '=Data!$C$2:$C$3'],
    ['=C:C', 'Data!$C$1:$C$1048576', '=Data!$C$1:$C$1048576'],
  ] as const;
  for (const [typed, stored, shown] of cases) {
    editCharts(editor, sheet(), [id], { series: [{ from: 0, values: typed }] });
    const root = rootWithCells(editor.book, sheet(), id)!;
    // The whole list is compared, so the edit must leave no other reference in the chart.
    assert.deepEqual(walk(root, 'f').map(textContent), [stored]);
    assert.equal(chartSources(editor.book, sheet(), id)[0]!.values, shown);
  }
});
