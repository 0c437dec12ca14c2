/*
 * Checks printing from end to end: small workbooks are built in memory, in part changed through a
 * `WorkbookEditor`, and handed to a `PrintJob`, whose page count and drawn texts are compared with
 * what is expected. Options come from one shared helper, and a test spreads its own values over
 * them. An edit gives the editor another book, so a job has to be made from `editor.book` after
 * the edit that it should show. Two tests go around the job and ask for a chart's place on its
 * page or a sheet's plan directly.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { createBlankWorkbook } from '#main/documents/blanks/workbook-blank.ts';
import { cellTable } from '#painting/pdf/tags/cell-table.ts';
import { relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import type { Scene } from '#types/scene.ts';
import { updateChartSetup } from '#xlsx/edit/page-setup/update-chart-setup.ts';
import { updatePageSetup } from '#xlsx/edit/page-setup/update-page-setup.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { digitWidth, sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { parseRange } from '#xlsx/model/address.ts';
import { changedSheet, type Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { chartSheetPrintBox } from './chart-sheet-page.ts';
import { PrintJob } from './print-job.ts';
import type { PrintSettings } from './print-settings.ts';
import { planSheet } from './sheet-plan.ts';

/**
 * One filled cell in column A for each row, so the count alone decides how many pages a sheet
 * takes: 60 rows fill two pages here, 120 fill three.
 */
const rows = (count: number) =>
  `<sheetData>${Array.from({ length: count }, (_, at) => `<row r="${at + 1}"><c r="A${at + 1}"><v>1</v></c></row>`).join('')}</sheetData>`;

/**
 * What a job needs besides the book and its settings. Tests spread this first and put their own
 * values behind it, since the later ones win.
 */
const optionsFor = (book: Workbook) => ({
  measure: simpleMeasurer,
  locale: 'en-US',
  text: { date1904: false, locale: 'en-US' },
  fields: { file: '', path: '', date: '', time: '' },
  // Widths have to come from the measurer that `measure` names. A test that swaps one must swap
  // both, or columns and texts would be measured by different rules.
  geometry: (sheet: Sheet) => sheetGeometry(sheet, digitWidth(book, simpleMeasurer)),
  front: book.sheets[0],
  selection: [],
});

/**
 * Keeps the order in which texts are drawn; several tests count on it, such as the one that takes
 * a page's last text for its footer.
 */
const textsOf = ({ primitives }: Scene) =>
  primitives.flatMap(each => (each.kind === 'text' ? [each.text] : []));

test('a print holds the chosen sheets or cells, on the chosen paper, and changes nothing', () => {
  const opened = parseXlsx(sheetFile({ One: rows(120), Two: rows(1), Three: rows(1) }));
  const [one, two, three] = opened.sheets;
  const book = { ...opened, sheets: [one, changedSheet(two, { state: 'hidden' }), three] };
  // The selection is always handed over, yet only `what: 'selection'` may print it; the other
  // cases would get wrong counts if it leaked into them.
  const job = (settings: PrintSettings, grouped: readonly number[] = []) =>
    new PrintJob(book, settings, {
      ...optionsFor(book),
      grouped,
      selection: [parseRange('A1:A3'), parseRange('A9')],
    });
  // Sheet One takes 3 pages and Three takes 1. The whole workbook makes 4 because the hidden Two
  // is left out, the selection makes 2 because each of its ranges starts a page, and a turned page
  // holds fewer rows, so One then needs 4.
  const cases: readonly [PrintSettings, number, boolean][] = [
    [{ what: 'activeSheets' }, 3, false],
    [{ what: 'entireWorkbook' }, 4, false],
    [{ what: 'selection' }, 2, false],
    [{ what: 'activeSheets', fit: { width: 1, height: 1 } }, 1, false],
    [{ what: 'activeSheets', landscape: true, paperSize: 1 }, 4, true],
  ];
  for (const [settings, count, isWide] of cases) {
    const { width, height } = job(settings).page(0);
    assert.deepEqual([job(settings).count, width > height], [count, isWide], JSON.stringify(settings));
  }
  // A sheet grouped with the front one is printed along with it: 3 pages and 1.
  assert.equal(job({ what: 'activeSheets' }, [three.id]).count, 4);
  // Pages are asked for from 0 but labelled from 1, so index 3 is page 4.
  assert.match(job({ what: 'entireWorkbook' }).page(3).label ?? '', /Three page 4/);
});

test('whole columns are printed as far as they are used, and texts as far as they run', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: rows(3) })));
  const columns = { what: 'selection' } as const;
  // Reads `editor.book` at each call, so that a job sees the edits made before it.
  const job = (settings: PrintSettings) =>
    new PrintJob(editor.book, settings, {
      ...optionsFor(editor.book),
      selection: [parseRange('A1:B1048576')],
    });
  // The selection reaches down to the last row of the sheet, but only three rows are filled, which
  // makes one page.
  assert.equal(job(columns).count, 1);
  runRecord(editor, { op: 'set_cells', at: 'A5', values: [['far beyond its own cell '.repeat(9)]] });
  const [text] = job({ what: 'activeSheets' })
    .page(0)
    .primitives.filter(each => each.kind === 'text' && each.text.startsWith('far'));
  // The text has 216 characters and nothing stands to its right, so its clip must reach far past
  // column A.
  assert.ok(text!.clip!.width > 400, JSON.stringify(text));
  // A filled neighbor ends the run of the text in A5, so no further page is needed for it.
  runRecord(editor, { op: 'set_cells', at: 'B5', values: [[1]] });
  assert.equal(job({ what: 'activeSheets' }).count, 1);
});

test('what just fits its column on the screen is whole on paper', () => {
  const book = parseXlsx(createBlankWorkbook({ sheetName: 'One' }));
  const editor = new WorkbookEditor(book);
  // The apostrophe makes the first value a text, while the second is a number with the same
  // digits. The `x` fills the cell beside Hannover, so that this word can't run over and has to
  // fit its own column.
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [["'12345678", 12_345_678, 'Hannover', 'x']] });
  const measure = nodeMeasurer();
  const geometry = (sheet: Sheet) => sheetGeometry(sheet, digitWidth(book, measure));
  const job = new PrintJob(editor.book, { what: 'activeSheets' }, { ...optionsFor(book), measure, geometry });
  // A text is whole if its clip spans from its start to its measured end, with 0.01 to spare for
  // rounding. Texts without a clip are skipped, as nothing cuts them.
  const seen = job.page(0).primitives.flatMap(each => {
    if (each.kind !== 'text' || !each.clip) return [];
    const { text, x, font, clip } = each;
    const isWhole = clip.x <= x + 0.01 && clip.x + clip.width >= x + measure.measure(text, font) - 0.01;
    return [[text, isWhole]];
  });
  assert.deepEqual(
    seen.slice(0, 3),
    ['12345678', '12345678', 'Hannover'].map(text => [text, true]),
  );
});

test('pages count on, or from the number that a sheet begins with', () => {
  const footer = (setup: string) =>
    `${rows(1)}<pageSetup ${setup}/><headerFooter><oddFooter>&amp;P</oddFooter></headerFooter>`;
  // Both attributes are needed: the number counts only where `useFirstPageNumber` switches it on.
  const own = (first: number) => footer(`useFirstPageNumber="1" firstPageNumber="${first}"`);
  const parts = { One: rows(60), Two: footer(''), Three: own(1), Four: own(9), Five: footer('') };
  const book = parseXlsx(sheetFile(parts));
  const job = new PrintJob(book, { what: 'entireWorkbook' }, optionsFor(book));
  const numbers = Array.from({ length: job.count }, (_, index) => textsOf(job.page(index)).at(-1));
  // One fills pages 1 and 2, which are skipped here. Two goes on with 3, Three and Four begin at
  // their own 1 and 9, and Five goes on from Four with 10.
  assert.deepEqual(numbers.slice(2), ['3', '1', '9', '10']);
});

test('notes are printed where the window shows all of them, too', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: rows(1) })));
  runRecord(editor, { op: 'add_note', at: 'B60', text: 'Look' });
  updatePageSetup(editor, editor.book.sheets[0].id, { notes: 'asDisplayed' });
  const texts = (showsNotes: boolean) => {
    const job = new PrintJob(
      editor.book,
      { what: 'activeSheets' },
      { ...optionsFor(editor.book), showsNotes },
    );
    return textsOf(job.page(job.count - 1)).join(' ');
  };
  // The note at B60 lies far below the only filled cell. Left out, it leaves a single page with
  // the 1; shown, it adds a later page that holds nothing else.
  assert.deepEqual([false, true].map(texts), ['1', 'Look']);
});

test('colors, errors and notes are printed as the setup says', () => {
  const cells =
    '<sheetData><row r="1"><c r="A1" t="e"><v>#DIV/0!</v></c><c r="B1" s="1"><v>-5</v></c></row></sheetData>';
  const setup = '<pageSetup blackAndWhite="1" cellComments="atEnd" errors="dash"/>';
  const note = (ref: string, text: string) =>
    `<comment ref="${ref}" authorId="0"><text><t>${text}</t></text></comment>`;
  // The file lists B7 before C2, though C2 comes first in print, as its row is higher up. Its
  // 20,000 characters make the notes run over more than one page.
  const book = parseXlsx(
    sheetFile(
      { One: cells + setup },
      {
        'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId8: ['comments', '../comments1.xml'] }),
        'xl/comments1.xml': `<comments ${sheetNamespaces}><authors><author>Ann</author></authors><commentList>${note('B7', 'later')}${note('C2', 'word '.repeat(4000))}</commentList></comments>`,
        'xl/styles.xml': `<styleSheet ${sheetNamespaces}><numFmts count="1"><numFmt numFmtId="170" formatCode="0;[Red]-0"/></numFmts><fonts count="1"><font><sz val="11"/><name val="Arial"/></font></fonts><fills count="3"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill><fill><patternFill patternType="solid"><fgColor rgb="FFFFFF00"/></patternFill></fill></fills><borders count="1"><border/></borders><cellXfs count="2"><xf/><xf numFmtId="170" fillId="2" applyFill="1" applyNumberFormat="1"/></cellXfs></styleSheet>`,
      },
    ),
  );
  const job = new PrintJob(book, { what: 'activeSheets' }, optionsFor(book));
  const { primitives } = job.page(0);
  assert.deepEqual(textsOf(job.page(0)), ['--', '-5']);
  // Red would be #FF0000 and yellow #FFFF00, so one pattern finds both. It would also find a white
  // written as #FFFFFF.
  assert.ok(!JSON.stringify(primitives).match(/#FF/i), 'neither the red nor the yellow is printed');
  const notes = Array.from({ length: job.count - 1 }, (_, index) => textsOf(job.page(index + 1)));
  assert.ok(notes.length > 1 && notes[0].join(' ').startsWith('Cell:  C2 Note:  word'), notes[0].join(' '));
  assert.match(notes.at(-1)!.join(' '), /B7 Note: +later$/);
  // Pages count from 0, so the count itself is already one too far, and the job throws instead of
  // giving an empty page.
  assert.throws(() => job.page(job.count));
});

test('a chart sheet has a page setup of its own', () => {
  const opened = parseXlsx(
    sheetFile(
      { One: rows(1) },
      {
        'xl/workbook.xml': `<workbook ${sheetNamespaces}><sheets><sheet name="One" sheetId="1" r:id="rId1"/><sheet name="Sales" sheetId="2" r:id="rId2"/></sheets></workbook>`,
        'xl/_rels/workbook.xml.rels': relationships({
          rId1: ['worksheet', 'worksheets/sheet1.xml'],
          rId2: ['chartsheet', 'chartsheets/sheet1.xml'],
        }),
        'xl/chartsheets/sheet1.xml': `<chartsheet ${sheetNamespaces}><sheetViews><sheetView workbookViewId="0"/></sheetViews><drawing r:id="rId1"/></chartsheet>`,
      },
    ),
  );
  const editor = new WorkbookEditor(opened);
  const [sales] = opened.chartSheets;
  const headerFooter = { oddHeader: '&L&A &P' };
  updateChartSetup(editor, sales, { firstPageNumber: 5, margins: { left: 2 }, headerFooter });
  const job = new PrintJob(
    editor.book,
    { what: 'activeSheets' },
    { ...optionsFor(editor.book), front: sales },
  );
  // The header code asks for the sheet's name, a space and the page number, which arrive as three
  // texts. The 5 shows that the number set above is used.
  assert.deepEqual(textsOf(job.page(0)), ['Sales', ' ', '5']);
  const markup = new TextDecoder().decode(editor.book.package.partPeek(sales.part));
  const children = [...markup.matchAll(/<(page\w+|headerFooter|drawing)/g)];
  // The format fixes the order of these elements, so the three new ones must be put before the
  // drawing that was already there.
  assert.deepEqual(
    children.map(([, name]) => name),
    ['pageMargins', 'pageSetup', 'headerFooter', 'drawing'],
  );
  assert.throws(() => updateChartSetup(editor, sales, { margins: { right: 15 } }), {
    name: 'PageSetupError',
  });
  // One undo brings back the very same package object: the accepted change was a single step, and
  // the refused one left none behind.
  editor.undo();
  assert.equal(editor.book.package, opened.package);
});

test('a chart sheet fits its page and is never made larger', () => {
  // The margins leave 699 by 500. The odd width shows the rounding: a chart 100 wide begins at 50
  // + 299.5, which becomes 349. One 1398 wide is halved to 699, and its height of 50 is centered
  // at 50 + 225 = 275.
  const page = { paper: { width: 800, height: 600 }, margins: { top: 50, bottom: 50, left: 50, right: 51 } };
  const place = (width: number, height: number) => {
    const { x, y, scale } = chartSheetPrintBox({ width, height }, page);
    return [x, y, scale];
  };
  assert.deepEqual(place(100, 100), [349, 250, 1]);
  assert.deepEqual(place(1398, 100), [50, 275, 0.5]);
});

test('a printed page is read aloud as the table of its cells', () => {
  const text = (address: string) => `<c r="${address}" t="inlineStr"><is><t>${address}</t></is></c>`;
  const data = `<row r="2">${text('B2')}${text('D2')}</row><row r="4">${text('D4')}</row>`;
  const book = parseXlsx(sheetFile({ One: `<sheetData>${data}</sheetData>` }));
  const job = new PrintJob(book, { what: 'activeSheets' }, optionsFor(book));
  // The address is left out rather than set to undefined, because the strict comparison tells the
  // two apart.
  const cell = (address?: string) => ({ type: 'TD', ...(address && { address }) });
  const row = (...children: object[]) => ({ type: 'TR', children });
  // Column C and row 3 hold no text and are missing from the table. B4 is empty too, but column B
  // has a text in row 2, so its place is kept by a cell without an address.
  assert.deepEqual(cellTable(job.page(0).primitives), {
    type: 'Table',
    children: [row(cell('B2'), cell('D2')), row(cell(), cell('D4'))],
  });
});

test('a PivotTable repeats its headings and the labels of outer items on each page where it says so', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })), { locale: 'en-US' });
  // Eighty records share the label Long, so its group runs on past the first page. Names go from
  // item 10 to item 99, all with two digits.
  const values = Array.from({ length: 90 }, (_, at) => [at < 80 ? 'Long' : 'Short', `item ${at + 10}`, 1]);
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [['Kind', 'Name', 'Count'], ...values] });
  const fields = { rows: ['Kind', 'Name'], columns: [], filters: [], values: [{ field: 'Count' }] };
  runRecord(editor, { op: 'create_pivot', at: 'H1', source: 'A1:C91', fields });
  runRecord(editor, { op: 'change_pivot', at: 'H1', form: 'tabular' });
  runRecord(editor, { op: 'set_up_page', areas: 'H1:J99' });
  const second = () => {
    const { book } = editor;
    return textsOf(new PrintJob(book, { what: 'activeSheets' }, optionsFor(book)).page(1)).slice(0, 5);
  };
  assert.match(second().join(), /^Long,item \d+,1,item/);
  runRecord(editor, { op: 'option_pivot', at: 'H1', printTitles: true });
  // Five texts are taken and these are the last four, as another one is drawn before the headings;
  // hence no `^` in the pattern.
  assert.match(second().join(), /Kind,Name,Sum of Count,Long$/);
  runRecord(editor, { op: 'option_pivot', at: 'H1', printTitles: false, repeatRowLabels: false });
  assert.match(second().join(), /^item \d+,1,item/);
});

test('sparklines beside the data are printed, and a text that its cell cuts off stands on its own page alone', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  const texts = (page: number) =>
    textsOf(new PrintJob(editor.book, { what: 'activeSheets' }, optionsFor(editor.book)).page(page));
  const [long, running] = ['wider than its own column', 'which runs over the edge of its page'];
  // The break behind column B puts A and B on the first page and the rest on the second. The 9
  // beside each `long` cuts it off, so it shows on its own page only, while `running` has empty
  // cells to its right and is drawn on both.
  const values = [
    [null, long, 9, null, null],
    [null, null, null, long, 9],
    [null, running, null, null, null],
  ];
  runRecord(editor, { op: 'set_cells', at: 'A1', values });
  updatePageSetup(editor, 1, { columnBreaks: [2] });
  assert.deepEqual(
    [texts(0), texts(1)],
    [
      [long, running],
      ['9', long, '9', running],
    ],
  );
  runRecord(editor, { op: 'insert_sparklines', at: 'J2:J8', kind: 'line', source: 'A2:C8' });
  const { areas } = planSheet(
    editor.book,
    editor.sheet(1),
    optionsFor(editor.book).geometry(editor.sheet(1)),
  );
  const { columns, rows: lines } = areas.at(-1)!;
  // The data ends at column E and row 3. The sparklines in J2:J8 stretch the plan to row 8 and to
  // column 10, which gets a stretch to itself.
  assert.deepEqual([columns.at(-1), lines.at(-1)].map(String), ['10,10', '1,8']);
});
