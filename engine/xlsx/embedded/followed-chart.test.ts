/*
 * Checks what a linked chart in a text document shows once its workbook has changed. `linkedPlan`
 * makes a workbook with a chart, carries a copy of that chart into a document, and returns `run`
 * to edit the workbook and `updated` to hand its saved bytes to the link and read the chart back.
 * The copy is taken before a test edits anything, so new numbers in the result must have come
 * through the link. The tests differ in what is left to find the cells by: the noted chart, its
 * series, or only the words around the cells.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { addCarriedChart, carriedChart } from '#charts/create/carried-chart.ts';
import { editEmbeddedChart } from '#charts/create/embedded-chart.ts';
import { toBase64 } from '#core/bytes/base64.ts';
import { first, textContent, walk } from '#core/lossless/find.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import '#test-support/documents/chart-workbooks.ts';
import { wordFile } from '#test-support/office-file.ts';
import { chartCells } from '#xlsx/drawings/chart-cells.ts';
import { placeOfChart } from '#xlsx/edit/charts/placed-charts.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { emptyWorkbook } from './empty-workbook.ts';

const owner = 'word/document.xml';
const part = 'word/charts/chart1.xml';

type Edit = Parameters<typeof runRecord>[1];

/** A plan by months, of which a chart was pasted as a link. */
function linkedPlan(isNoted = true) {
  const editor = new WorkbookEditor(emptyWorkbook('Plan'));
  const run = (edit: Edit) => runRecord(editor, edit);
  // The result row is negative throughout, so a mix-up of the two series shows at once in the
  // expected text.
  const values = [
    ['', 'Jan', 'Feb', 'Mar'],
    ['Result', -1, -2, -3],
    ['Cash', 9, 7, 4],
  ];
  run({ op: 'set_cells', at: 'A1', values });
  // Row 1 gives the categories and column A the names, which makes `Cash` the last series, the one
  // that `shown` reads.
  run({ op: 'insert_chart', at: 'A1:D3', form: 'line' });
  const { book } = editor;
  const [home] = book.sheets;
  const source = new StagedParts(book.package);
  const [frame] = walk(first(source.read(source.related(home.part, 'drawing')!)), 'graphicFrame');
  // The drawing's own id of the chart frame, by which `placeOfChart` is told which chart is meant.
  const id = /\bid="(\d+)"/.exec(walk(frame, 'cNvPr')[0]!.open)![1]!;
  const root = first(source.read('xl/charts/chart1.xml'))!;
  const carried = carriedChart(root, { width: 90, height: 50 }, chartCells(book, { home }));
  const parts = new StagedParts(new OfficePackage(wordFile('<w:p/>')));
  const place = isNoted ? placeOfChart(book, home, id) : undefined;
  // Without a place the key is left out altogether, not set to undefined.
  addCarriedChart(parts, owner, { ...carried, link: 'Plan.xlsx', ...(place && { place }) });
  // Only the last series is read. The outer `join` turns each inner list into text with commas, so
  // `['Cash']`, `['Jan', 'Feb', 'Mar']` and `['9', '7', '4']` become `Cash Jan,Feb,Mar 9,7,4`.
  const shown = () =>
    ['tx', 'cat', 'val']
      .map(name => walk(walk(first(parts.read(part)), name).at(-1), 'v').map(textContent))
      .join(' ');
  // The default is taken at each call, so the workbook is saved with the edits run up to then;
  // another editor stands for a file that came from elsewhere.
  const updated = ({ book, saved } = editor) => {
    const link = toBase64(saveWorkbook(book, saved));
    editEmbeddedChart({ parts, owner, part }, { change: { link } }, {});
    return shown();
  };
  return { run, updated };
}

test('a linked chart goes on with the cells of the chart in its workbook', () => {
  // Values are chosen to tell right cells from wrong ones. With the copy in front, only the
  // renamed original gets 8 while the copy keeps 9, so 8 proves that the original was followed. In
  // the last case the chart no longer has `Cash`, yet the linked one keeps it.
  const cases: readonly (readonly [what: string, edits: readonly Edit[], shown: string])[] = [
    ['nothing moved', [{ op: 'set_cells', at: 'B3', values: [[8]] }], 'Cash Jan,Feb,Mar 8,7,4'],
    ['a row before it', [{ op: 'insert_lines', axis: 'row', at: 'A3' }], 'Cash Jan,Feb,Mar 9,7,4'],
    [
      'a month between the others, and another name for the sheet',
      [
        { op: 'insert_lines', axis: 'column', at: 'C1' },
        { op: 'set_cells', at: 'C1', values: [['Jan b'], [0], [8]] },
        { op: 'rename_sheet', name: 'Year 1' },
      ],
      'Cash Jan,Jan b,Feb,Mar 9,8,7,4',
    ],
    [
      'another name for the sheet, and a copy of it in front',
      [
        { op: 'rename_sheet', name: 'Year 1' },
        { op: 'copy_sheet', sheet: 'Year 1', position: 0 },
        { op: 'set_cells', sheet: 'Year 1', at: 'B3', values: [[8]] },
      ],
      'Cash Jan,Feb,Mar 8,7,4',
    ],
    [
      'a chart of other series in its place',
      [{ op: 'edit_chart', chart: 'Chart 1', change: { range: 'A1:D2' } }],
      'Cash Jan,Feb,Mar 9,7,4',
    ],
  ];
  for (const [what, edits, expected] of cases) {
    // A new plan for each case, since edits change the workbook and the update changes the
    // document.
    const { run, updated } = linkedPlan();
    edits.forEach(run);
    assert.equal(updated(), expected, what);
  }
});

test('a chart that another program linked finds its series again, where one chart has them all', () => {
  const { run, updated } = linkedPlan(false);
  // `Cash` moves from row 3 to row 4, so its old address would now give empty cells.
  run({ op: 'insert_lines', axis: 'row', at: 'A3' });
  assert.equal(updated(), 'Cash Jan,Feb,Mar 9,7,4');
});

test('a linked chart finds its cells by their names where another program saved the workbook without charts', () => {
  const months = [
    ['', 'Jan', 'Feb', 'Mar'],
    ['Result', -1, -2, -3],
    ['Cash', 9, 7, 4],
  ];
  const [heads, result, cash] = months as [unknown[], unknown[], unknown[]];
  // `toSpliced` and `with` return copies, which leaves `months` whole for the later cases. In the
  // month between, the heading row is known by its empty first cell and gets `Jan b`, the others
  // 8.
  for (const [what, values, expected] of [
    ['a title above', [['Plan'], ...months], 'Cash Jan,Feb,Mar 9,7,4'],
    ['a row between', [heads, result, ['Debts', 1, 1, 1], cash], 'Cash Jan,Feb,Mar 9,7,4'],
    [
      'a month between',
      months.map(row => row.toSpliced(2, 0, row[0] ? 8 : 'Jan b')),
      'Cash Jan,Jan b,Feb,Mar 9,8,7,4',
    ],
    ['other names', [heads.with(3, 'March'), result, cash], 'Cash Jan,Feb,March 9,7,4'],
    ['the first month gone', months.map(row => row.toSpliced(1, 1)), 'Cash Feb,Mar 7,4'],
    [
      'months sorted',
      months.map(([name, jan, feb, mar]) => [name!, feb!, jan!, mar!]),
      'Cash Feb,Jan,Mar 7,9,4',
    ],
  ] as const) {
    // Same sheet name but no chart in it, so the noted place leads nowhere.
    const other = new WorkbookEditor(emptyWorkbook('Plan'));
    runRecord(other, { op: 'set_cells', at: 'A1', values: values as never });
    assert.equal(linkedPlan().updated(other), expected, what);
  }
});

test('a linked chart refuses a workbook without its sheet, where it would go on with old numbers', () => {
  const other = new WorkbookEditor(emptyWorkbook('Budget'));
  // The pattern keeps an unrelated error from passing as the refusal.
  assert.throws(() => linkedPlan().updated(other), /lacks/);
});
