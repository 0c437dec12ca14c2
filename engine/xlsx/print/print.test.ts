/*
 * Checks how a worksheet becomes printed pages, from the stored page setup through the page plan
 * to the primitives of a finished page. Many tests build a small workbook in memory through
 * `printed`, which applies a setup and hands back the job, its plan and the paper geometry. Some
 * drive an editor themselves and read the book again after an edit, and others test the parsers of
 * references and header codes directly. Expected page counts and bands rest on the default paper
 * and on the sizes that the shared measurer gives, so a change to either moves the numbers.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { relationships, sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { type PageFields, pageKinds } from '#xlsx/edit/page-setup/page-kinds.ts';
import { updatePageSetup } from '#xlsx/edit/page-setup/update-page-setup.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { digitWidth, sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { parseRange, rangeText } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { splitHeaderFooter } from './headers/header-codes.ts';
import { pageGrid, pageNumberAt } from './page-grid.ts';
import { parseArea, readPageSetup, splitAreas } from './page-setup.ts';
import { paperGeometry } from './paper-geometry.ts';
import { plannedPage } from './plan-pages.ts';
import { PrintedSheet } from './printed-sheet.ts';
import { planSheet } from './sheet-plan.ts';

const measure = nodeMeasurer();

/**
 * Fills just A1 and the cell in the last row and column, which is enough to stretch the used range
 * to `rows` by `columns`. So 110 by 12 puts a 2 into L110, and the pages between hold no text of
 * their own.
 */
function printed(
  rows: number,
  columns: number,
  setUp: Parameters<typeof updatePageSetup>[2] = {},
  drawing?: Readonly<Record<string, string | Uint8Array>>,
) {
  // Code 65 is "A", so this holds for 1 to 26 columns.
  const last = String.fromCharCode(64 + columns);
  const data = `<sheetData><row r="1"><c r="A1"><v>1</v></c></row><row r="${rows}"><c r="${last}${rows}"><v>2</v></c></row></sheetData>`;
  const sheetData = drawing ? `${data}<drawing r:id="rId1"/>` : data;
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ Plan: sheetData }, drawing)));
  updatePageSetup(editor, editor.book.sheets[0], setUp);
  // The book is taken after the setup has been applied. Sheet, geometry and job must come from
  // this same book, or the plan would not show the setup under test.
  const { book } = editor;
  const [sheet] = book.sheets;
  const geometry = sheetGeometry(sheet, digitWidth(book, measure));
  const fields = { file: 'plan.xlsx', path: '', date: '', time: '' };
  const job = new PrintedSheet(book, sheet, { geometry, measure, text: {}, fields });
  return { editor, job, plan: job.plan, points: paperGeometry(book, sheet, geometry, measure) };
}

test('sheets are cut into pages by their paper, breaks, scale and areas', () => {
  // Each case is rows, columns, setup and the pages expected. 110 rows at 52 a page take 3 pages
  // (52, 52 and 6), and 12 columns at 10 a page take 2. Turned to landscape, all 12 columns fit
  // across but fewer rows fit down, which gives 4. A break that is named twice cuts once, so
  // breaks at 4, 4 and 8 make 3 pages. Two print areas never share a page, however small they are.
  const cases = [
    [10, 3, {}, 1],
    // 52 rows of 14 points fit between the margins of A4, and 10 columns of 48 points.
    [110, 3, {}, 3],
    [10, 12, {}, 2],
    [110, 12, { landscape: true }, 4],
    [10, 3, { rowBreaks: [4, 4, 8] }, 3],
    [110, 12, { fit: { width: 1, height: 1 } }, 1],
    [110, 12, { fit: { width: 1, height: 0 } }, 2],
    [100, 3, { printArea: [parseRange('A1:B5'), parseRange('C90:C91')] }, 2],
    // A page without any room still takes a line.
    [3, 1, { margins: { top: 11, bottom: 10 } }, 3],
  ] as const;
  for (const [rows, columns, setUp, pages] of cases) {
    assert.equal(printed(rows, columns, setUp).job.count, pages, JSON.stringify([rows, columns, setUp]));
  }
});

test('hidden rows and columns at the end take no pages, and notes that show there are printed', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ Plan: '<sheetData/>' })));
  const [{ id }] = editor.book.sheets;
  // Sheet and geometry are asked for again at each call, because the edits between the calls
  // change both.
  const plan = () => {
    const sheet = editor.sheet(id);
    const geometry = sheetGeometry(sheet, digitWidth(editor.book, measure));
    const { scale, areas } = planSheet(
      editor.book,
      sheet,
      paperGeometry(editor.book, sheet, geometry, measure),
    );
    // Writes an area as its column segments, a slash and its row segments, with a space between
    // segments. "1,8/1,6" is thus a single page of columns 1 to 8 and rows 1 to 6; a second page
    // across would add another pair before the slash.
    return [scale, ...areas.map(({ columns, rows }) => `${columns.join(' ')}/${rows.join(' ')}`)];
  };
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [[1, 2, 3, 4, 5, 6, 7, 8]] });
  runRecord(editor, { op: 'set_cells', at: 'A6', values: [[9]] });
  runRecord(editor, { op: 'hide_lines', axis: 'column', at: 'D:XFD', hidden: true });
  assert.deepEqual(plan(), [100, '1,8/1,6']);
  // The break falls among the hidden columns D to H, so it must not open a page on which nothing
  // would show.
  updatePageSetup(editor, id, { columnBreaks: [4] });
  assert.deepEqual(plan(), [100, '1,8/1,6']);
  // The visible columns already fit on one page, so fitting must leave the scale at 100.
  updatePageSetup(editor, id, { fit: { width: 1, height: 1 } });
  assert.deepEqual(plan(), [100, '1,8/1,6']);
  runRecord(editor, { op: 'hide_lines', axis: 'column', at: 'D:XFD', hidden: false });
  runRecord(editor, { op: 'add_note', at: 'H1', text: 'Look' });
  runRecord(editor, { op: 'show_notes', at: 'H1', shown: true });
  updatePageSetup(editor, id, { notes: 'asDisplayed' });
  // The cells still end at column 8; it is the box of the note at H1 that reaches to column 11.
  // The area grows for it because the note is shown and the setup prints notes as displayed.
  assert.equal(plan()[1], '1,11/1,6');
});

test('a print area that a formula gives follows the cells, and stays a formula', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ Plan: '<sheetData/>' })));
  const [{ id }] = editor.book.sheets;
  // The height of the area is the count of numbers in column A: after one number it is A1:B1,
  // after two A1:B2.
  const formula = 'OFFSET(Plan!$A$1,0,0,COUNT(Plan!$A:$A),2)';
  const name = { name: '_xlnm.Print_Area', formula, sheet: id, comment: undefined, hidden: false };
  editor.transact('Print area', () => editor.changeBook({ names: [name] }));
  const areas = () => readPageSetup(editor.book, editor.sheet(id)).printArea.map(rangeText);
  for (const [row, expected] of [
    [1, 'A1:B1'],
    [2, 'A1:B2'],
  ] as const) {
    setInput(editor, id, row, 1, '5');
    assert.deepEqual(areas(), [expected]);
  }
  updatePageSetup(editor, id, { landscape: true });
  // An unrelated change to the setup must not write the resolved range back over the formula, or
  // the area would stop growing with the cells.
  assert.equal(editor.book.names[0]!.formula, formula);
});

test('pages come in their order, with titles, headers and their numbers', () => {
  const down = printed(110, 12, {
    titleRows: [1, 1],
    headerFooter: { oddHeader: '&LPage &P of &N&R&A' },
  }).job;
  // 110 by 12 cells make 3 pages down and 2 across. Pages run down first by default, so the second
  // one still has columns 1 to 10; with `overThenDown` it has the rows of the first instead.
  assert.deepEqual(plannedPage(down.plan, 1)?.columns, [1, 10]);
  const over = printed(110, 12, { overThenDown: true }).job;
  assert.deepEqual(plannedPage(over.plan, 1)?.rows, plannedPage(over.plan, 0)?.rows);
  // An index past the end gives undefined rather than an error. `PrintedSheet.page` relies on this
  // to go on to the pages of notes.
  assert.equal(plannedPage(over.plan, 99), undefined);
  // The second page begins at row 53 and has no filled cells, so the texts are those of the
  // repeated title row and then the header, split at its codes.
  const words = down
    .page(1, 2, down.count)
    .primitives.flatMap(each => (each.kind === 'text' ? [each.text] : []));
  // The title row comes again with its 1.
  assert.deepEqual(words, ['1', 'Page ', '2', ' of ', '6', 'Plan']);
});

test('empty pages lie around the printed ones and are counted after them', () => {
  for (const overThenDown of [false, true]) {
    const { plan, points } = printed(110, 12, { overThenDown });
    const grid = pageGrid(plan, points);
    // Asks for one row and one column of pages more than the 3 by 2 that are printed, so that the
    // empty ones around them are numbered too.
    const numbers = [0, 1, 2, 3].map(row => [0, 1, 2].map(column => pageNumberAt(grid, row, column)));
    const inside = numbers.slice(0, 3).map(row => row.slice(0, 2));
    assert.deepEqual(
      inside,
      overThenDown
        ? [
            [0, 1],
            [2, 3],
            [4, 5],
          ]
        : [
            [0, 3],
            [1, 4],
            [2, 5],
          ],
    );
    // Twelve places need twelve different numbers: an empty page must not share its number with a
    // printed one.
    assert.equal(new Set(numbers.flat()).size, 12);
    assert.deepEqual(grid.rows[1], plan.areas[0].rows[1]);
  }
});

test('each print area lies on pages of its own, in the middle where it is printed there', () => {
  const printArea = [parseRange('A1:B5'), parseRange('C90:D91')];
  const { plan, points } = printed(100, 3, { printArea, centeredAcross: true });
  const grid = pageGrid(plan, points);
  // Finds the page band that begins exactly at a line; -1 would mean that the area did not start a
  // page there.
  const pageAt = (lines: typeof grid.rows, line: number) => lines.findIndex(([first]) => first === line);
  const [row, column] = [pageAt(grid.rows, 90), pageAt(grid.columns, 3)];
  assert.deepEqual(
    [grid.rows[0], grid.rows[row]],
    [
      [1, 5],
      [90, 91],
    ],
  );
  assert.deepEqual([pageNumberAt(grid, 0, 0), pageNumberAt(grid, row, column)], [0, 1]);
  const width = plan.setup.paper.width - plan.setup.margins.left - plan.setup.margins.right;
  // `start(3)` is the width of columns A and B together, so the indent is half of what they leave
  // free between the margins.
  assert.equal(grid.indents.columns[0], (width - points.columns.start(3)) / 2);
  assert.deepEqual([grid.indents.rows[0], grid.indents.columns.length], [0, 2]);
  // What is typed beside printed cells has room beside them as long as they stand in the middle.
  const typed = printed(5, 2, { centeredAcross: true });
  // The two printed columns stand in the middle, so the first page has less room to their right
  // than one that begins at the margin. It must reach past column 2 but not to column 9, and the
  // next page must go on without a gap.
  const [[first, last], [after]] = pageGrid(typed.plan, typed.points).columns;
  assert.ok(first === 1 && last > 2 && last < 9 && after === last + 1, `${first} to ${last}`);
});

test('what is cut off of a picture moves with it onto later pages', () => {
  const marker = (name: string, column: number, row: number) =>
    `<xdr:${name}><xdr:col>${column}</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${row}</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:${name}>`;
  const look =
    '<a:prstGeom prst="rect"/><a:scene3d><a:camera prst="perspectiveFront"/></a:scene3d><a:sp3d><a:bevelT w="127000" h="127000"/></a:sp3d>';
  const picture = `<xdr:pic><xdr:nvPicPr><xdr:cNvPr id="2" name="P"/></xdr:nvPicPr><xdr:blipFill><a:blip r:embed="rId1"/></xdr:blipFill><xdr:spPr>${look}</xdr:spPr></xdr:pic>`;
  // Rows in a drawing's anchor count from 0, so the picture begins in row 61. With 52 rows to a
  // page it lies on the second page, which is why index 1 is laid out below.
  const { job } = printed(
    110,
    3,
    {},
    {
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['drawing', '../drawings/drawing1.xml'] }),
      'xl/drawings/_rels/drawing1.xml.rels': relationships({ rId1: ['image', '../media/a.png'] }),
      'xl/drawings/drawing1.xml': `<xdr:wsDr xmlns:xdr="xdr" xmlns:a="a" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"><xdr:twoCellAnchor>${marker('from', 0, 60)}${marker('to', 3, 70)}${picture}<xdr:clientData/></xdr:twoCellAnchor></xdr:wsDr>`,
      'xl/media/a.png': new Uint8Array(3),
    },
  );
  const image = job.page(1, 2, job.count).primitives.find(item => item.kind === 'image')!;
  const { x, y, width, height, clip } = image;
  // The clip has to lie strictly within the picture on all four sides. If the picture were moved
  // to its page without its clip, these comparisons would fail.
  assert.ok(clip!.x > x && clip!.y > y, 'the foot of its edges is smaller');
  assert.ok(clip!.x + clip!.width < x + width && clip!.y + clip!.height < y + height && clip!.height > 0);
});

test('page setup is stored, read again and checked', () => {
  const { editor } = printed(5, 2, {
    paperSize: 1,
    landscape: true,
    margins: { left: 1 },
    titleRows: [1, 2],
    printArea: [parseRange('A1:B5')],
  });
  const setup = readPageSetup(editor.book, editor.book.sheets[0]);
  // Paper size 1 is 612 by 792 points upright; landscape swaps the sides.
  assert.deepEqual(setup.paper, { width: 792, height: 612 });
  // Margins are given in inches and read in points: 1 inch becomes 72, and the top, which was not
  // named, keeps its 54.
  assert.deepEqual([setup.margins.left, setup.margins.top], [72, 54]);
  assert.deepEqual([setup.titleRows, setup.printArea], [{ first: 1, last: 2 }, [parseRange('A1:B5')]]);
  // Each patch is checked together with what the sheet already stores. Margins of 11 and 10 inches
  // pass in the first test, while 12 and 10 are refused here.
  const refused = [
    { scale: 9 },
    { margins: { top: 12, bottom: 10 } },
    { margins: { left: 49.5 } },
    // Together with the inch that is stored for the left side.
    { margins: { right: 16 } },
    { firstPageNumber: 40_000 },
  ];
  for (const patch of refused) {
    assert.throws(() => updatePageSetup(editor, editor.book.sheets[0], patch), { name: 'PageSetupError' });
  }
});

test('a page setup takes references as they are typed, and keeps the titles that it does not name', () => {
  const { editor } = printed(5, 2);
  // Runs the page setup command on the current sheet, so a call builds on what the calls before it
  // stored.
  const edit = (fields: PageFields) => {
    const [sheet] = editor.book.sheets;
    const { selection: ranges, activeCell: active } = sheet.view;
    pageKinds.set_up_page.run(editor, { sheet, ranges, shown: ranges, active }, fields);
    return readPageSetup(editor.book, editor.book.sheets[0]);
  };
  edit({ repeatedRows: '$1:$2', repeatedColumns: 'Plan!$A:$A' });
  // A reference to a cell stands for its whole row, so B3 gives row 3. The repeated columns are
  // not named here and must stay as column A. The comma within the quoted sheet name must not
  // split the areas.
  const setup = edit({ repeatedRows: '=B3', areas: "A1:B4,'My, Sheet'!$D:$D" });
  assert.deepEqual(
    [setup.titleRows, setup.titleColumns],
    [
      { first: 3, last: 3 },
      { first: 1, last: 1 },
    ],
  );
  assert.deepEqual(setup.printArea, [parseRange('A1:B4'), parseRange('D1:D1048576')]);
  assert.deepEqual(edit({ areas: ' ' }).printArea, []);
  // There is no row 0, a lone comma names no area, and titles take one run of rows rather than
  // two.
  for (const fields of [{ areas: 'A0' }, { areas: ',' }, { repeatedRows: '1:2,5:6' }]) {
    assert.throws(() => edit(fields), { name: 'PageSetupError' });
  }
});

test('references and header codes are taken apart', () => {
  // Sheet names and dollar signs are dropped, and both the comma and the semicolon separate areas,
  // except within quotes.
  assert.deepEqual(splitAreas("'My, Sheet'!$1:$2,Two!$A$1:$B$3"), ['1:2', 'A1:B3']);
  assert.deepEqual(splitAreas("'My; Sheet'!$1:$2;$A$1:$B$3"), ['1:2', 'A1:B3']);
  assert.deepEqual(parseArea('A:C'), { top: 1, bottom: 1_048_576, left: 1, right: 3 });
  assert.equal(parseArea('A0'), undefined);
  // The codes &L, &C and &R open a section and are taken out, while others such as &D stay in the
  // text. Text before any section code goes to the center, with && kept as written.
  assert.deepEqual(splitHeaderFooter('&LConfidential&C&D&RPage &P'), {
    left: 'Confidential',
    center: '&D',
    right: 'Page &P',
  });
  assert.equal(splitHeaderFooter('Total &&').center, 'Total &&');
});

test('rows are in proportion to a line of the usual font on paper, and columns as wide as their characters', () => {
  const data =
    '<cols><col min="2" max="2" width="20.7109375" customWidth="1"/></cols><sheetData><row r="1" ht="30" customHeight="1"/><row r="2" ht="20.25" customHeight="1"/></sheetData>';
  const book = parseXlsx(sheetFile({ One: data }));
  const [sheet] = book.sheets;
  const screen = sheetGeometry(sheet, digitWidth(book, measure));
  // Row heights shrink by 14/15 and are rounded: 30 becomes 28, 20.25 becomes 18.9 and then 19,
  // and the default 15 becomes 14. The width 20.7109375 times 7 pixels is about 145 pixels, at
  // 0.75 points each.
  const { rows, columns } = paperGeometry(book, sheet, screen, measure);
  // On a screen, a line takes 15 points.
  assert.deepEqual(
    [1, 2, 3].map(row => rows.size(row)),
    [28, 19, 14],
  );
  // Eight digits of 7 pixels with 5 beside them; on a screen, 64 pixels.
  assert.deepEqual([columns.size(1), columns.size(2)], [61 * 0.75, 145 * 0.75]);
});
