// How long formulas keep somebody waiting after opening, and when a name or a sheet comes: what they read is filed then.
import { sheetFile } from '#test-support/office-file.ts';
import { insertSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { defineName } from '#xlsx/edit/workbook/names.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { report, time } from './measure.ts';

const [lines, width, forms] = [20_000, 10, 977];

function manyForms(): Uint8Array {
  const rows = Array.from({ length: lines }, (_, at) => {
    const row = at + 1;
    const formulas = Array.from({ length: width }, (_, column) => {
      const form = (row * width + column) % forms;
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
    return length;
  });
  const beside = 'a loop over their texts';
  let longest = 0;
  let last = performance.now();
  for (const _ of editor.calculateOpenedInSteps()) {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  }
  report('200,000 formulas, the longest stretch after opening', longest, floor, beside);
  let count = 0;
  const name = () => defineName(editor, { name: `Rate_${++count}`, refersTo: '=One!$A$1' });
  report('a name defined beside them', time(name), floor, beside);
  report(
    'a new sheet beside them',
    time(() => void insertSheet(editor)),
    floor,
    beside,
  );
}
