// How long formulas keep somebody waiting after opening, when a name or a sheet comes, and beside an array formula.
import { sheetFile } from '#test-support/office-file.ts';
import { insertSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { defineName } from '#xlsx/edit/workbook/names.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { report, time } from './measure.ts';

/**
 * Builds workbooks full of formulas as XML and measures what makes somebody wait beside them.
 * `structure` steps through the calculation after opening and keeps the longest stretch, then adds
 * names and sheets to the same editor, so those come to a workbook whose calculation has been
 * stepped through. The other two measures build their own workbooks: one inserts sheets beside
 * formulas that use a name, the other recalculates with and without an array formula. The 20,000
 * lines of 10 formulas here make the 200,000 that `structure` reports.
 */
const [lines, width, forms] = [20_000, 10, 977];

function manyForms(): Uint8Array {
  const rows = Array.from({ length: lines }, (_, at) => {
    const row = at + 1;
    const formulas = Array.from({ length: width }, (_, column) => {
      // Neighbours get different factors, and the count starts over after 977. Row 1 begins with
      // 10, row 98 with 980 % 977 = 3.
      const form = (row * width + column) % forms;
      // 66 is the character code of B, so the ten formulas stand in B to K, right of the number in
      // A that they read. Each brings a stored result, as a file saved by a spreadsheet program
      // does.
      return `<c r="${String.fromCharCode(66 + column)}${row}"><f>A${row}*${form}+1</f><v>1</v></c>`;
    });
    return `<row r="${row}"><c r="A${row}"><v>${row}</v></c>${formulas.join('')}</row>`;
  });
  return sheetFile({ One: `<sheetData>${rows.join('')}</sheetData>` });
}

export function structure(): void {
  const editor = new WorkbookEditor(parseXlsx(manyForms()));
  const { cells } = editor.book.sheets[0]!;
  const floor = time(() => {
    let length = 0;
    cells.forEachFormula(({ formula = '' }) => {
      length += formula.length;
    });
    // The total is returned so that the loop has a result and its reading of the texts isn't idle
    // work.
    return length;
  });
  const beside = 'a loop over their texts';
  let longest = 0;
  let last = performance.now();
  // Between two steps the caller has control again, so the time from one to the next is how long a
  // window would stand still.
  for (const _ of editor.calculateOpenedInSteps()) {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  }
  report('200,000 formulas, the longest stretch after opening', longest, floor, beside);
  let count = 0;
  // Each run defines a name that doesn't exist yet: `Rate_1`, `Rate_2` and so on.
  const name = () => defineName(editor, { name: `Rate_${++count}`, refersTo: '=One!$A$1' });
  report('a name defined beside them', time(name), floor, beside);
  report(
    'a new sheet beside them',
    time(() => void insertSheet(editor)),
    floor,
    beside,
  );
}

/** All formulas use a name, whose meaning an empty sheet leaves alone. */
export function namedBesideSheets(): void {
  const rows = Array.from({ length: 200_000 }, (_, at) => {
    const row = at + 1;
    return `<row r="${row}"><c r="A${row}"><v>${row}</v></c><c r="B${row}"><f>A${row}*Rate</f></c></row>`;
  });
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: `<sheetData>${rows.join('')}</sheetData>` })));
  defineName(editor, { name: 'Rate', refersTo: '=2' });
  // The full calculation is the yardstick here: if a new sheet made all these formulas calculate
  // again, it would take about as long.
  const all = time(() => editor.calculate(), 3);
  report(
    'a new sheet beside 200,000 formulas with a name',
    time(() => void insertSheet(editor)),
    all,
    'all calculated',
  );
}

/** What criteria found before is used again, wherever an array formula fills cells. */
export function countsBesideArray(): void {
  const length = 200_000;
  const timeOf = (array: string) => {
    const rows = Array.from({ length }, (_, at) => {
      const row = at + 1;
      // Column A repeats 0 to 499, so each criterion from 1 to 200 matches 400 rows. For 7 these
      // are the rows 7, 507 up to 199,507, whose values average 99,757; times the 2 in F1 that
      // makes 199,514.
      const average = `AVERAGEIFS($B$1:$B$${length},$A$1:$A$${length},${row})*$F$1`;
      const formula = row <= 200 ? `<c r="C${row}"><f>${average}</f></c>` : '';
      // The factor and the array formula go into row 1 only, behind the other cells, which keeps
      // the columns of the row in order.
      const factor = row === 1 ? `<c r="F1"><v>2</v></c>${array}` : '';
      return `<row r="${row}"><c r="A${row}"><v>${row % 500}</v></c><c r="B${row}"><v>${row}</v></c>${formula}${factor}</row>`;
    });
    const editor = new WorkbookEditor(
      parseXlsx(sheetFile({ One: `<sheetData>${rows.join('')}</sheetData>` })),
    );
    // The first calculation stays out of the time, since what is measured is the repeated one.
    editor.calculate();
    return time(() => editor.calculate(), 3);
  };
  const plain = timeOf('');
  // The array formula fills two cells with slope and intercept. In the first 169 rows A equals B,
  // so they are 1 and 0, and times F1 2 and 0. It shares F1 and both columns with the averages.
  const filled = '<c r="H1"><f t="array" ref="H1:I1">LINEST(B1:B169,A1:A169)*F1</f></c>';
  report('200 AVERAGEIFS over 200,000 rows and an array', timeOf(filled), plain, 'without the array');
}
