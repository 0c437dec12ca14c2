// `node tools/sheets/bench.ts [NAME…]`: how long workbooks take to open, save and calculate, beside what the machine itself
// needs for the same work in the same run. Names choose from the measures at the end of this file.
import { deflateRawSync } from 'node:zlib';
import { OfficePackage } from '#core/package/office-package.ts';
import { printJob } from '#pages/sheet/worker/session/told-to-page/printed-sheets.ts';
import { largeSheetFile, longWordFile, seededRandom } from '#test-support/documents/large-files.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { comparePdf } from '#tools/bench/window/compare-pdf.ts';
import { openedInWindow } from '#tools/bench/window/opened-documents.ts';
import { entriesInWindow } from '#tools/bench/window/shown-entries.ts';
import { sortedInWindow } from '#tools/bench/window/sorted-sheet.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { shownCharts } from './bench-charts.ts';
import { entries } from './bench-entries.ts';
import { movedRows } from './bench-rows.ts';
import { saving } from './bench-saving.ts';
import { countsBesideArray, namedBesideSheets, structure } from './bench-structure.ts';
import { report, time } from './measure.ts';

/**
 * Runs the measures named on the command line, or all of them, one after the other. Those defined
 * here write rows as XML with small helpers, let `editorOf` turn them into a workbook, and time
 * the work beside a plain loop or another simple floor in the same process. `measures` joins them
 * with the ones from the neighbouring modules. Its order is the order of running, whatever order
 * the names were given in, and each measure is awaited before the next begins.
 */
const number = (address: string, value: number) => `<c r="${address}"><v>${value}</v></c>`;
const formula = (address: string, text: string) => `<c r="${address}"><f>${text}</f></c>`;

function editorOf(rows: string[]): WorkbookEditor {
  // The place in the list gives the row number, so the string at index 0 must hold the addresses
  // of row 1.
  const data = rows.map((cells, index) => `<row r="${index + 1}">${cells}</row>`).join('');
  return new WorkbookEditor(parseXlsx(sheetFile({ Data: `<sheetData>${data}</sheetData>` })));
}

function filledDown(): void {
  const count = 100_000;
  const random = seededRandom(3);
  const rows = Array.from({ length: count }, (_, index) => {
    const row = index + 1;
    return number(`A${row}`, Math.floor(random() * 1000)) + formula(`B${row}`, `A${row}*2+1`);
  });
  const editor = editorOf(rows);
  const [a, b] = [new Float64Array(count).fill(3), new Float64Array(count)];
  const floor = time(() => {
    for (let row = 0; row < count; row++) b[row] = a[row] * 2 + 1;
  });
  // A single run, because only one calculation can be the first after parsing; the next report
  // times the repeated ones.
  report(
    '100,000 filled-down formulas, the first time',
    time(() => editor.calculate(), 1),
    floor,
    'plain loop',
  );
  report(
    '100,000 filled-down formulas, again',
    time(() => editor.calculate()),
    floor,
    'plain loop',
  );
  const sheet = editor.book.sheets[0];
  let value = 0;
  // One changed value concerns one formula, so the floor is a single step of the loop: 0.1 ms for
  // 100,000 steps makes 1 ns.
  report(
    'one value changed beside them',
    time(() => setInput(editor, sheet, 500, 1, String(++value)), 31),
    floor / count,
    'one step of it',
  );
}

function chain(): void {
  // Each cell adds 1 to the one above, so no cell can be calculated before its predecessor. When
  // A1 changes from 1 to 2, all 4,999 formulas change, and A5000 goes from 5,000 to 5,001.
  const rows = Array.from({ length: 5000 }, (_, index) =>
    index === 0 ? number('A1', 1) : formula(`A${index + 1}`, `A${index}+1`),
  );
  const editor = editorOf(rows);
  editor.calculate();
  const sheet = editor.book.sheets[0];
  const values = new Float64Array(5000);
  const floor = time(() => {
    // Starts at 1, since each step reads the one before it, as the formulas do.
    for (let row = 1; row < 5000; row++) values[row] = values[row - 1] + 1;
  });
  let value = 1;
  report(
    'a chain of 5,000, its first value changed',
    time(() => setInput(editor, sheet, 1, 1, String(++value)), 11),
    floor,
    'plain loop',
  );
}

function lookUps(): void {
  const count = 20_000;
  const random = seededRandom(5);
  const rows = Array.from({ length: count }, (_, index) => {
    const row = index + 1;
    // Keys lie between 1 and `count`, the same numbers that column A holds, so the exact look-ups
    // find a row.
    const key = 1 + Math.floor(random() * count);
    return (
      number(`A${row}`, row) +
      number(`B${row}`, row * 3) +
      number(`C${row}`, key) +
      formula(`D${row}`, `VLOOKUP(C${row},$A$1:$B$${count},2,FALSE)`)
    );
  });
  const editor = editorOf(rows);
  // The map is built before the clock starts, so the floor is only the look-ups in it.
  const table = new Map(Array.from({ length: count }, (_, index) => [index + 1, index * 3] as const));
  let sum = 0;
  const floor = time(() => {
    for (let key = 1; key <= count; key++) sum += table.get(key) ?? 0;
  });
  const what = '20,000 look-ups in 20,000 keys';
  report(
    `${what}, the first time`,
    time(() => editor.calculate(), 1),
    floor,
    'map look-ups',
  );
  report(
    `${what}, again`,
    time(() => editor.calculate()),
    floor,
    'map look-ups',
  );
  // Uses `sum`, so that the loop of the floor can't be left out as work without a result.
  if (sum < 0) throw new Error('unreachable');
}

function oneForAll(): void {
  const count = 100_000;
  const rows = Array.from({ length: count }, (_, index) => {
    const row = index + 1;
    return (
      number(`A${row}`, index % 997) +
      formula(`B${row}`, `A${row}*$D$1+1`) +
      (index === 0 ? number('D1', 2) : '')
    );
  });
  const editor = editorOf(rows);
  editor.calculate();
  const [sheet] = editor.book.sheets;
  let sum = 0;
  // This visits 200,001 cells: two in each of the 100,000 rows, and D1.
  const floor = time(() =>
    sheet.cells.forEach(({ value }) => {
      sum += Number(value);
    }),
  );
  let value = 2;
  // Row 1 and column 4 are D1. It holds 2 at first, so the first run enters 3 and no run repeats
  // the value before.
  report(
    'one value that 100,000 formulas use',
    time(() => setInput(editor, sheet, 1, 4, String(++value)), 7),
    floor,
    'visiting the cells',
  );
  if (sum < 0) throw new Error('unreachable');
}

/** Each formula counts in one row more than the one above it. */
function growingCounts(): void {
  const timeOf = (count: number) => {
    const rows = Array.from({ length: count }, (_, index) => {
      // The ranges add up to n(n + 1) / 2 cells: 4,501,500 for 3,000 rows, but 450,015,000 for
      // 30,000. Reading each range in full would therefore cost about a hundred times as much for
      // ten times the rows, while work that grows with the rows alone stays near ten.
      const row = index + 1;
      return number(`A${row}`, index % 97) + formula(`B${row}`, `COUNTIF(A$1:A${row},A${row})`);
    });
    const editor = editorOf(rows);
    editor.calculate();
    return time(() => editor.calculate(), 15);
  };
  // This result is dropped: the run only warms the code up, so that the smaller count, timed next,
  // isn't slowed by a cold start.
  timeOf(3_000);
  const few = timeOf(3_000);
  report('30,000 counts, each of one row more', timeOf(30_000), few, '3,000 of them');
}

function opening(): void {
  const bytes = largeSheetFile();
  const floor = time(() => {
    const data = new OfficePackage(bytes).partPeek('xl/worksheets/sheet1.xml');
    let tags = 0;
    // 60 is the character code of `<`, so each byte of the sheet is looked at once and the tags
    // are counted.
    for (let at = 0; at < data.length; at++) if (data[at] === 60) tags++;
    if (tags === 0) throw new Error('The sheet is empty');
  });
  const ours = time(() => {
    // The size is asked for within the timed work, so a parse that loses cells ends the run
    // instead of looking fast.
    if (parseXlsx(bytes).sheets[0].cells.size !== 1_000_000) throw new Error('Cells are missing');
  });
  report('a sheet of a million cells opened', ours, floor, 'inflated and scanned once');
}

async function pdfs(): Promise<void> {
  const bytes = largeSheetFile(10_000, 10);
  const job = printJob(openSession(bytes), { file: '', path: '', settings: { what: 'activeSheets' } });
  const scenes = Array.from({ length: job.count }, (_, page) => job.page(page));
  await comparePdf('Long.xlsx', bytes, scenes);
}

/** What a person waits for, beside a page of text. */
async function shownInWindow(): Promise<void> {
  const files = {
    'Page.docx': longWordFile(1),
    'Rows.xlsx': largeSheetFile(20),
    'Million.xlsx': largeSheetFile(),
  };
  const shown = await openedInWindow(files);
  const page = shown['Page.docx'];
  report('a workbook of 20 rows shows in the window', shown['Rows.xlsx'], page, 'a page of text');
  report('a workbook of a million cells shows there', shown['Million.xlsx'], page, 'a page of text');
}

async function enteredInWindow(): Promise<void> {
  // The entry at rest takes the place of the floor, so the report shows what the work left over
  // from another entry adds.
  const { atRest, behind } = await entriesInWindow(largeSheetFile());
  report('an entry in the window, 2 s after another one', behind, atRest, 'at rest');
}

async function sortedRowsInWindow(): Promise<void> {
  const file = largeSheetFile(200_000, 3);
  const sheet = new OfficePackage(file).partPeek('xl/worksheets/sheet1.xml');
  // Deflates the same sheet as it was before the sort, as the floor for both saves.
  const floor = time(() => deflateRawSync(sheet), 3);
  const { first, second, save, nextSave } = await sortedInWindow(file);
  // The second sort is the yardstick of the first, which shows what only the first one has to pay
  // for.
  report('200,000 rows sorted in the window, the first time', first, second, 'the second time');
  report('saved right behind that, with a value typed', save, floor, 'deflating');
  report('saved after one more value', nextSave, floor, 'deflating');
}

/** Large files come last: what they leave in memory slows the others down. */
const measures: Readonly<Record<string, () => void | Promise<void>>> = {
  oneForAll,
  growingCounts,
  filledDown,
  chain,
  lookUps,
  opening,
  saving,
  movedRows,
  entries,
  structure,
  namedBesideSheets,
  countsBesideArray,
  shownCharts,
  pdfs,
  shownInWindow,
  enteredInWindow,
  sortedRowsInWindow,
};

/**
 * The first two arguments are the Node program and the path of this script.
 */
const chosen = process.argv.slice(2);
// All names are looked at before anything runs, so a mistyped last one doesn't show up only after
// minutes of measuring.
for (const name of chosen) {
  if (!(name in measures)) throw new Error(`${name} isn't one of ${Object.keys(measures).join(', ')}`);
}
for (const [name, run] of Object.entries(measures)) {
  if (chosen.length === 0 || chosen.includes(name)) await run();
}
// Ends the process even if something that a measure started would still keep the event loop alive.
process.exit();
