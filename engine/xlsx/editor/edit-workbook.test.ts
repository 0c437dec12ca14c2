/*
 * Runs lists of edit records on small workbooks that are built in memory, and checks the outcome
 * either in the `book` that `editWorkbook` gives or by parsing its `bytes` again. The records of a
 * list are applied in order, and later ones work on what earlier ones left, so their order matters
 * within a test. The checks compare values, formulas, sizes or the lines of the text view. Each
 * test builds its own files, so the tests share no state and can run in any order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { namedObjects } from '#xlsx/edit/objects/object-named.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { namedWorkbooks } from '#xlsx/editor/named-workbooks.ts';
import { rangeText } from '#xlsx/model/address.ts';
import { linkedBooks } from '#xlsx/read/linked-books.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { workbookText } from '#xlsx/text-view/workbook-text.ts';
import { calculatedWorkbook } from './calculated-workbook.ts';
import { editWorkbook } from './edit-workbook.ts';

test('formulas and numbers of a model mean the same everywhere, and follow each other', async () => {
  // The second edit replaces the 12.5 in B1 with 2, so C1 has to be calculated again: 3 * 2 = 6,
  // not 37.5.
  const values = [['=SUM(1,2)', '12.5', '=A1*B1']];
  const { bytes, book } = await editWorkbook(
    sheetFile({ One: '<sheetData/>' }),
    [
      { op: 'set_cells', at: 'A1', values },
      { op: 'set_cells', at: 'B1', values: [[2]] },
    ],
    'Test',
    nodeMeasurer(),
  );
  // The same values are expected in the edited book and in the saved file, so a result that is
  // never written fails here too.
  for (const { sheets } of [book, parseXlsx(bytes)])
    assert.deepEqual(
      ['A1', 'B1', 'C1'].map(at => sheets[0].cells.get(at)?.value),
      [3, 2, 6],
    );
});

test('codes that are written as texts keep all their digits', async () => {
  const file = sheetFile({ One: '<sheetData/>' });
  // As numbers these would lose their leading zeros, the plus sign or, with 19 digits, the last
  // digits, which a double can't hold. The apostrophe marks "1-2" as text and isn't part of the
  // value.
  const codes = ['0012', '+4922812345', '4000123412341234567', "'1-2"];
  const { book } = await editWorkbook(
    file,
    [
      { op: 'format_cells', at: 'A2', numberFormat: '00000' },
      { op: 'format_cells', at: 'B1', numberFormat: '#,##0.00' },
      { op: 'set_cells', at: 'A1', values: [[...codes, '12', '0.5'], ['01234']] },
    ],
    'Test',
    nodeMeasurer(),
  );
  const { cells } = book.sheets[0];
  // "12" and "0.5" lose nothing as numbers and become such. "01234" becomes 1234 because the
  // format 00000 of A2 shows the zero anyway, while the number format of B1 doesn't turn the phone
  // number into a number.
  assert.deepEqual(
    ['A1', 'B1', 'C1', 'D1', 'E1', 'F1', 'A2'].map(at => cells.get(at)?.value),
    ['0012', '+4922812345', '4000123412341234567', '1-2', 12, 0.5, 1234],
  );
});

test('an edit that changes nothing is told', async () => {
  const replace = (find: string) => ({ op: 'replace_texts' as const, at: 'A1:B9', find, text: '7' });
  const file = sheetFile({ One: '<sheetData><row r="1"><c r="A1"><v>20</v></c></row></sheetData>' });
  const edits = [
    replace('30'),
    replace('20'),
    { op: 'set_cells' as const, at: 'B1', values: [[1]] },
    { op: 'freeze_panes' as const, rows: 1 },
  ];
  const { idle } = await editWorkbook(file, edits, 'Test', nodeMeasurer());
  // Only the search for 30 finds nothing, as the sheet holds just a 20. Its position in the list
  // is counted from 0.
  assert.deepEqual(idle, ['operations[0] (replace_texts) changed nothing.']);
});

test('edits read what the formulas of earlier ones give', async () => {
  const list = {
    op: 'set_cells' as const,
    at: 'A1',
    values: [
      ['Name', 'Sum'],
      ['a', '=1*3'],
      ['b', '=1*1'],
      ['c', '=1*2'],
    ],
  };
  // Each edit gets a fresh file with the same list, so that sorting or removing rows can't
  // influence the next check.
  const done = async (edit: SheetEditRecord) => {
    const file = sheetFile({ One: '<sheetData/>' });
    const { book } = await editWorkbook(file, [list, edit], 'Test', nodeMeasurer());
    return book.sheets[0].cells;
  };
  // The sums are 3, 1 and 2, so "b" with its 1 comes first below the header.
  const sorted = await done({ op: 'sort_rows', at: 'A1:B4', hasHeader: true, by: [{ line: 'B' }] });
  // 3, 1 and 2 all differ, so no row may go and "c" stays in row 4. Without calculated results the
  // three would look alike.
  const unique = await done({ op: 'remove_duplicates', at: 'A1:B4', columns: ['B'] });
  const fields = { rows: [], columns: [], filters: [], values: [{ field: 'Sum', summary: 'sum' as const }] };
  // With no row or column fields, the report has a single sum: 3 + 1 + 2 = 6.
  const report = await done({ op: 'create_pivot', at: 'D1', source: 'A1:B4', fields });
  assert.deepEqual(
    [sorted.get('A2')?.value, unique.get('A4')?.value, report.get('D2')?.value],
    ['b', 'c', 6],
  );
});

test('formulas that another program saved without results have some for whoever reads or sorts them', async () => {
  // The cells have a formula but no stored value, which is how some programs save them.
  const rows = [3, 1, 2].map((n, at) => `<row r="${at + 1}"><c r="A${at + 1}"><f>${n}*10</f></c></row>`);
  const file = sheetFile({ One: `<sheetData>${rows.join('')}</sheetData>` });
  // The first line of the text is the heading of the sheet and is skipped.
  assert.deepEqual(workbookText(calculatedWorkbook(file)).slice(1), [
    'A1 = 30  [=3*10]',
    'A2 = 10  [=1*10]',
    'A3 = 20  [=2*10]',
  ]);
  // Sorting needs the results 30, 10 and 20, which the file lacks, so they have to be calculated
  // before the first edit runs.
  const sort = { op: 'sort_rows' as const, at: 'A1:A3', by: [{ line: 'A' }] };
  const { bytes } = await editWorkbook(file, [sort], 'Test', nodeMeasurer());
  const { cells } = parseXlsx(bytes).sheets[0]!;
  assert.deepEqual(
    ['A1', 'A2', 'A3'].map(at => cells.get(at)?.value),
    [10, 20, 30],
  );
});

test('the sheet in front stays there, and the model is told which it is', async () => {
  const file = sheetFile({ One: '<sheetData/>' });
  // The second edit names no sheet and comes after the new one, so it is meant for "Two", though
  // "One" remains in front.
  const edits = [
    { op: 'add_sheet' as const, name: 'Two' },
    { op: 'set_cells' as const, at: 'A1', values: [['new']] },
  ];
  const { bytes } = await editWorkbook(file, edits, 'Test', nodeMeasurer());
  assert.deepEqual(workbookText(parseXlsx(bytes)), [
    '# Sheet "One" (0 non-empty cells)',
    'The sheet is in front',
    '# Sheet "Two" (1 non-empty cells)',
    'A1 = new',
  ]);
});

test('rows that a model writes below a table belong to it, and a total or a note doesn’t', async () => {
  const list = [
    {
      op: 'set_cells' as const,
      at: 'A1',
      values: [
        ['Code', 'Amount', 'Double'],
        ['007', 20],
        ['008', 30],
      ],
    },
    { op: 'format_cells' as const, at: 'A2:A3', numberFormat: '@' },
    { op: 'create_table' as const, at: 'A1:C3', name: 'Sales' },
    { op: 'set_cells' as const, at: 'C2', values: [['=[@Amount]*2']] },
    { op: 'set_cells' as const, at: 'E1', values: [['=SUM(Sales[Double])']] },
  ];
  // Each case has the row written to A4, then the expected range of the table, the sum in E1 and
  // the value of A4. The existing rows give 40 + 60 = 100. Only "009" joins the table, where the
  // formula of the column is filled in and adds 2 * 5, for 110.
  const cases = [
    [['009', 5], 'A1:C4', 110, '009'],
    [['Total', '=SUM(B2:B3)'], 'A1:C3', 100, 'Total'],
    [['From the bank', null], 'A1:C3', 100, 'From the bank'],
  ] as const;
  for (const [values, range, sum, first] of cases) {
    const edits = [...list, { op: 'set_cells' as const, at: 'A4', values: [values] }];
    const { book } = await editWorkbook(sheetFile({ One: '<sheetData/>' }), edits, 'Test', nodeMeasurer());
    const [{ cells, tables }] = book.sheets;
    assert.deepEqual(
      [rangeText(tables[0]!.range), cells.get('E1')?.value, cells.get('A4')?.value],
      [range, sum, first],
    );
  }
});

test('a total takes in the rows and columns that a model writes right before it, and is told', async () => {
  // Rows 4 and 5 and column D are left blank before the totals, so that the cases have room to
  // write into.
  const list = [
    ['Fruit', 'May', 'June', null, 'Sum', 'Ripe', 'Sweet'],
    ['Apples', 1, 2, null, '=SUM(B2:C2)', true, 'x'],
    ['Pears', 3, 4, null, '=SUM(B3:C3)', false, '-'],
    [],
    [],
    ['Total', '=SUM(B2:B3)', '=MAX(C2:C3)', null, null, '=COUNTIF(F2:F3,TRUE)', '=COUNTA(G2:G3)'],
  ];
  // In the first case B6 becomes 1 + 3 + 5 = 9. In the second only column B is written, yet C6 is
  // extended along with it. In the third the block reaches B6 itself, so the total stands as
  // written and nothing is extended. Labels below F and G aren't data and leave the counts alone.
  // The last case fills a column instead of rows: E2 becomes 1 + 2 + 5 = 8.
  const cases = [
    ['A4', [['Plums', 5, 'none']], ['B6 = 9  [=SUM(B2:B4)]', 'C6 = 4  [=MAX(C2:C4)]']],
    ['B4', [[5], [6]], ['B6 = 15  [=SUM(B2:B5)]', 'C6 = 4  [=MAX(C2:C5)]']],
    ['B4', [[5], [6], ['=SUM(B2:B3)']], ['B6 = 4  [=SUM(B2:B3)]', 'C6 = 4  [=MAX(C2:C3)]']],
    ['F4', [[true, 'x']], ['F6 = 2  [=COUNTIF(F2:F4,TRUE)]', 'G6 = 3  [=COUNTA(G2:G4)]']],
    ['F4', [['Ripe ones:', 'Marks:']], ['F6 = 1  [=COUNTIF(F2:F3,TRUE)]', 'G6 = 2  [=COUNTA(G2:G3)]']],
    ['D1', [['July'], [5], [6]], ['E2 = 8  [=SUM(B2:D2)]', 'E3 = 13  [=SUM(B3:D3)]']],
  ] as const;
  for (const [at, values, told] of cases) {
    const edits = [
      { values: list, at: 'A1' },
      { values, at },
    ].map(each => ({ op: 'set_cells' as const, ...each }));
    const { book } = await editWorkbook(sheetFile({ One: '<sheetData/>' }), edits, 'Test', nodeMeasurer());
    const lines = workbookText(book);
    // Listing the expected lines that are missing, instead of comparing the whole text, keeps the
    // cases short; the full text is shown on failure.
    assert.deepEqual(
      told.filter(line => !lines.includes(line)),
      [],
      lines.join('\n'),
    );
  }
});

test('what reads a whole list goes along when its total takes in a new line', async () => {
  const list = [
    ['Kind', 'Sum', 'So far', 'Share'],
    ['tea', 1, '=SUM(B$2:B2)', '=B2/SUM(B$2:B$4)'],
    ['jam', 2, '=SUM(B$2:B3)', '=B3/SUM(B$2:B$4)'],
    ['tea', 4, '=SUM(B$2:B4)', '=B4/SUM(B$2:B$4)'],
    [],
    [],
    ['Total', '=SUM(B2:B4)'],
  ];
  // Pairs of a formula on the other sheet and what it should be afterwards. Those that read the
  // whole list grow by row 5, with or without its header. `SUM(One!B3:B4)` covers only a part and
  // stays, as does the SUMPRODUCT, whose second range lies on its own sheet. `SUM(Sums)` keeps its
  // text, since the name itself grows.
  const others = [
    ['SUMIF(One!A2:A4,"tea",One!B2:B4)', 'SUMIF(One!A2:A5,"tea",One!B2:B5)'],
    ['SUMIFS(One!$B$1:$B$4,One!$A$1:$A$4,"tea")', 'SUMIFS(One!$B$1:$B$5,One!$A$1:$A$5,"tea")'],
    ['INDEX(One!B2:B4,MATCH("rye",One!A2:A4,0))', 'INDEX(One!B2:B5,MATCH("rye",One!A2:A5,0))'],
    ['SUM(One!B3:B4)', 'SUM(One!B3:B4)'],
    ['SUMPRODUCT(One!B2:B4,C2:C4)', 'SUMPRODUCT(One!B2:B4,C2:C4)'],
    ['SUM(Sums)', 'SUM(Sums)'],
  ] as const;
  const edits = [
    { op: 'set_cells' as const, sheet: 'One', at: 'A1', values: list },
    { op: 'define_name' as const, name: 'Sums', refersTo: '=One!$B$2:$B$4' },
    { op: 'set_cells' as const, sheet: 'Two', at: 'A1', values: others.map(([formula]) => [`=${formula}`]) },
    { op: 'set_cells' as const, sheet: 'One', at: 'A5', values: [['tea', 8]] },
  ];
  const file = sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' });
  const { book } = await editWorkbook(file, edits, 'Test', nodeMeasurer());
  const [one, two] = book.sheets;
  assert.deepEqual(
    others.map((_, at) => two.cells.at(at + 1, 1)?.formula),
    others.map(([, after]) => after),
  );
  // Tea now gives 1 + 4 + 8 = 13, and the name covers 1 + 2 + 4 + 8 = 15.
  assert.deepEqual(
    ['A1', 'A2', 'A6'].map(at => two.cells.get(at)?.value),
    [13, 13, 15],
  );
  // The running total in C4 ends at its own row and must not grow, while the share in D4 divides
  // by the whole list and must.
  const beside = ['C4', 'D4'].map(at => one.cells.get(at)?.formula);
  assert.deepEqual(beside, ['SUM(B$2:B4)', 'B4/SUM(B$2:B$5)']);
});

test('a model’s formulas read other workbooks that it may read itself', async () => {
  const prices = sheetFile({ One: '<sheetData><row r="1"><c r="A1"><v>20</v></c></row></sheetData>' });
  // Only these two paths can be read. They are relative to the project, while the formulas name
  // files relative to plans/Offer.xlsx.
  const read = async (path: string) => {
    if (path === './plans/Prices.xlsx' || path === './Old.xlsx') return prices;
    throw new Error('Outside of the project');
  };
  // The link stands only in the name, not in a cell formula. The text with brackets looks like a
  // link but must not add one, so a single target is expected below.
  const edits = (file: string) => [
    { op: 'define_name' as const, name: 'Rate', refersTo: `='${file}'!$A$1` },
    { op: 'set_cells' as const, at: 'A1', values: [['=Rate*2', 'not [this.xlsx]']] },
  ];
  const done = async (file: string) => {
    const named = await namedWorkbooks(edits(file), 'plans/Offer.xlsx', read);
    const { bytes } = await editWorkbook(
      sheetFile({ Sum: '<sheetData/>' }),
      edits(file),
      'Test',
      nodeMeasurer(),
      named,
    );
    const book = parseXlsx(bytes);
    return [book.sheets[0]!.cells.get('A1')?.value, linkedBooks(book).map(each => each?.target)];
  };
  // 20 * 2 = 40, and the link is stored relative to the workbook, not to the project.
  assert.deepEqual(await done('[Prices.xlsx]One'), [40, ['Prices.xlsx']]);
  assert.deepEqual(await done('../[Old.xlsx]One'), [40, ['../Old.xlsx']]);
  await assert.rejects(done('../../[Secret.xlsx]One'), /no link to \.\.\/\.\.\/Secret\.xlsx/);
});

test('columns show the dates and sums that a model wrote, unless somebody chose their width', async () => {
  // Column C has a width that somebody chose, and the long date written there must not change it.
  const widths = '<cols><col min="3" max="3" width="5" customWidth="1"/></cols>';
  const { book } = await editWorkbook(
    sheetFile({ One: `${widths}<sheetData/>` }),
    [{ op: 'set_cells', at: 'A1', values: [['1/2/2026', 5, '12/31/2026', '=A1']] }],
    'Test',
    nodeMeasurer(),
  );
  const [sheet] = book.sheets;
  const width = (column: number) => sheet!.columnWidths.get(column);
  assert.ok(width(1)! > 9 && width(1)! < 13, String(width(1)));
  // The 5 fits as it is, so column B gets no width of its own.
  assert.deepEqual([width(2), width(3)], [undefined, 5]);
});

test('a PivotTable that a model makes fits its columns, and a chart stands beside the data', async () => {
  const list = [
    ['Long name of a field', 'Sum', 'Note'],
    ['North', 1, 'a'],
    ['South', 2, 'b'],
  ];
  const fields = { rows: ['Note'], values: [{ field: 'Sum', summary: 'sum' }] };
  const { book } = await editWorkbook(
    sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' }),
    [
      { op: 'set_cells', at: 'One!A1', values: list },
      { op: 'create_pivot', at: 'Two!A1', source: 'One!A1:C3', fields },
      { op: 'insert_chart', at: 'One!A1:A3,One!B1:B3', form: 'pie' },
    ] as const as never,
    'Test',
    nodeMeasurer(),
  );
  const [one, two] = book.sheets;
  assert.ok(two!.columnWidths.get(1)! > 10, String(two!.columnWidths.get(1)));
  const [chart] = namedObjects(book, one!);
  // The chart reads only A and B, but the notes fill column C, so it has to start beyond all
  // three.
  assert.ok(chart!.box.x > 3 * 48, 'not over the notes');
});

test('rows are as high as what a model wrote, also on new sheets and with a larger usual font', async () => {
  const remark = 'A remark that takes several lines, since nobody made its column wider for it';
  const sheet = (at: string) => [
    { op: 'set_cells', at: `${at}!A1`, values: [['Title'], [remark], ['plain']] },
    { op: 'format_cells', at: `${at}!A1`, font: { size: 28 } },
    { op: 'format_cells', at: `${at}!A2`, wrap: true },
  ];
  // The sheet has to be added before the edits that write to it.
  const edits = [{ op: 'add_sheet', name: 'New' }, ...sheet('One'), ...sheet('New')] as const;
  const { bytes } = await editWorkbook(
    sheetFile({ One: '<sheetData/>' }),
    edits as never,
    'Test',
    nodeMeasurer(),
  );
  for (const { rowHeights } of parseXlsx(bytes).sheets) {
    const [title, wrapped, plain] = [1, 2, 3].map(row => rowHeights.get(row));
    // The title needs a row for its 28 points and the wrapped remark one for more than ten lines.
    // The plain row stores no height, so it still follows the default of its sheet.
    assert.ok(title! > 33 && wrapped! > 10 * 14 && plain === undefined, [title, wrapped, plain].join());
  }
  // A larger font in the Normal style has to raise the default height on both sheets, starting
  // from the file saved above.
  const larger = { op: 'change_cell_style', style: 'Normal', look: { font: { size: 20 } } } as const;
  const normal = await editWorkbook(bytes, [larger], 'Test', nodeMeasurer());
  assert.ok(parseXlsx(normal.bytes).sheets.every(each => each.defaultRowHeight > 24));
});
