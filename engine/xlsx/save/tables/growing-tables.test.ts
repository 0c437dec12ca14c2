/*
 * Edits workbooks, saves them and reads the results back, to see that the stylesheet and the
 * shared strings don't grow with what edits leave behind. Each saved file can be opened for the
 * next edits, so the tests cover places freed within one save as well as those left by earlier
 * ones. They count entries in the stored markup and also check the cells, since a reused or
 * renumbered place must not change what another cell shows.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';

type Edit = Parameters<typeof runRecord>[1];

/** Opened, edited and saved. */
function saved(file: Uint8Array, ...edits: readonly Edit[]): Uint8Array {
  const editor = new WorkbookEditor(parseXlsx(file));
  for (const edit of edits) runRecord(editor, edit);
  return saveWorkbook(editor.book, editor.saved);
}

/**
 * Counts start tags. The character after the name must end it, so `font` doesn't count `fonts`,
 * nor `xf` an `xfId`.
 */
const counts = (file: Uint8Array, part: string, ...entries: readonly string[]) => {
  const text = new TextDecoder().decode(parseXlsx(file).package.bytes(part) as Uint8Array);
  return entries.map(entry => text.split(new RegExp(`<${entry}[\\s/>]`)).length - 1);
};

test('a cell that is formatted again and again leaves the stylesheet as long as it was', () => {
  const styled = sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' });
  let file = saved(
    styled,
    {
      op: 'format_cells',
      sheet: 'One',
      at: 'A1',
      font: { size: 30 },
      fill: '#112233',
      numberFormat: '0.0"x"',
    },
    {
      op: 'format_cells',
      sheet: 'Two',
      at: 'B2',
      font: { size: 40 },
      fill: '#445566',
      numberFormat: '0.0"y"',
    },
  );
  const lengths = () => counts(file, 'xl/styles.xml', 'xf', 'font', 'fill', 'numFmt');
  // Size, fill and number format differ in every round and from those of B2, so each round needs
  // new entries: round 6 has size 14 and fill `#000016`.
  const round = (at: number) =>
    saved(file, {
      op: 'format_cells',
      sheet: 'One',
      at: 'A1',
      font: { size: 8 + at },
      fill: `#0000${10 + at}`,
      numberFormat: `0.0"${at}"`,
    });
  // The first rounds may still lengthen the tables; the length is measured only after them.
  for (const at of [1, 2, 3, 4, 5]) file = round(at);
  const then = lengths();
  for (let at = 6; at < 20; at++) {
    file = round(at);
    const [one, two] = parseXlsx(file).sheets;
    const looks = [one!.cells.get('A1'), two!.cells.get('B2')].map(cell => {
      const { font, fill, numberFormat } = cell!.style;
      return [font.size, fill?.kind === 'solid' && fill.color, numberFormat];
    });
    assert.deepEqual(looks, [
      [8 + at, `#0000${10 + at}`, `0.0"${at}"`],
      [40, '#445566', '0.0"y"'],
    ]);
  }
  assert.deepEqual(lengths(), then);
});

test('texts that went leave their places to new ones, or the end of the list', () => {
  const texts = (from: number, count: number) =>
    Array.from({ length: count }, (_, at) => [`text ${from + at}`]);
  const put = (sheet: string, values: string[][]): Edit => ({ op: 'set_cells', sheet, at: 'A1', values });
  // The list has 5 + 20 = 25 entries, those of One before those of Two. Clearing Two therefore
  // shortens the list to 5, while clearing One only empties entries.
  const full = saved(
    sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' }),
    put('One', texts(0, 5)),
    put('Two', texts(100, 20)),
  );
  const shown = (file: Uint8Array) =>
    parseXlsx(file).sheets.map(({ cells }) => [1, 5, 20].map(row => cells.valueAt(row, 1)));
  const length = (file: Uint8Array) => counts(file, 'xl/sharedStrings.xml', 'si')[0];
  assert.equal(length(full), 25);
  const cleared = saved(full, { op: 'clear_cells', what: 'contents', sheet: 'Two', at: 'A1:A20' });
  assert.equal(length(cleared), 5);
  const first = saved(full, { op: 'clear_cells', what: 'contents', sheet: 'One', at: 'A1:A5' });
  assert.equal(length(first), 25, 'those behind them keep their places');
  // One of the old texts comes back behind new ones.
  const again = saved(
    full,
    { op: 'clear_cells', what: 'contents', sheet: 'One', at: 'A1:A5' },
    put('One', [...texts(200, 5), ...texts(0, 1)]),
  );
  assert.equal(length(again), 26);
  assert.equal(parseXlsx(again).sheets[0]!.cells.valueAt(6, 1), 'text 0');
  assert.equal(length(saved(first, put('One', texts(200, 5)))), 25);
  assert.deepEqual(shown(again), [
    ['text 200', 'text 204', null],
    ['text 100', 'text 104', 'text 119'],
  ]);
});

test('a list of texts that has lost most of them is numbered anew', () => {
  const values = Array.from({ length: 300 }, (_, at) => [`text ${at}`, at % 2 ? 1 : '="x"&A1']);
  // Two shares `text 299` with One, so there are 301 entries, not 302.
  const file = saved(
    sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' }),
    { op: 'set_cells', sheet: 'One', at: 'A1', values },
    { op: 'set_cells', sheet: 'Two', at: 'A1', values: [['other'], ['text 299']] },
  );
  // This empties 298 of 301 entries, more than half and more than the least of 100. Entries 298,
  // 299 and 300 become 0, 1 and 2, so the cells of the unedited sheet Two must be renumbered too.
  const small = saved(file, { op: 'delete_lines', axis: 'row', sheet: 'One', at: 'A1:A298' });
  assert.deepEqual(counts(small, 'xl/sharedStrings.xml', 'si'), [3]);
  const shown = parseXlsx(small).sheets.map(({ cells }) => [cells.valueAt(1, 1), cells.valueAt(2, 1)]);
  assert.deepEqual(shown, [
    ['text 298', 'text 299'],
    ['other', 'text 299'],
  ]);
});
