/*
 * Sorts three rows under a drawing with six anchors and reads the anchors back from the written
 * XML. Each anchor stands for one rule about what goes along: how it is tied to cells, how many
 * rows it covers and whether it begins within the range.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { relationships, sheetFile } from '#test-support/office-file.ts';
import { sortRows } from '#xlsx/edit/data/sorting/sort-rows.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

/**
 * Takes column and row counted from 1 and writes them from 0, as anchors store them.
 */
const marker = (name: string, column: number, row: number, offset: number) =>
  `<${name}><col>${column - 1}</col><colOff>0</colOff><row>${row - 1}</row><rowOff>${offset}</rowOff></${name}>`;
const between = (mode: string, column: number, from: number, to: number, end: number) =>
  `<twoCellAnchor editAs="${mode}">${marker('from', column, from, 9525)}${marker('to', column, to, end)}</twoCellAnchor>`;

test('pictures stay with their row when it is sorted, and nothing else moves', () => {
  // Name, anchor and the expected places as row.offset, from start to end: 3.9525-3.95250 begins
  // and ends in row 3.
  const objects: [string, string, string][] = [
    ['moves and is sized', between('twoCell', 2, 1, 1, 95250), '3.9525-3.95250'],
    ['as high as its row', between('oneCell', 2, 2, 3, 0), '1.9525-2.0'],
    [
      'without an end',
      `<oneCellAnchor>${marker('from', 2, 3, 0)}<ext cx="9525" cy="95250"/></oneCellAnchor>`,
      '2.0',
    ],
    ['stays where it is', between('absolute', 2, 1, 1, 95250), '1.9525-1.95250'],
    ['over several rows', between('twoCell', 2, 1, 2, 95250), '1.9525-2.95250'],
    ['beside the range', between('twoCell', 4, 1, 1, 95250), '1.9525-1.95250'],
  ];
  // The prices 3, 1 and 2 send row 1 to 3, row 2 to 1 and row 3 to 2.
  const row = (at: number, price: number) =>
    `<row r="${at}"><c r="A${at}"><v>${price}</v></c><c r="B${at}"><v>1</v></c></row>`;
  const bytes = sheetFile(
    { One: `<sheetData>${row(1, 3)}${row(2, 1)}${row(3, 2)}</sheetData><drawing r:id="rId1"/>` },
    {
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['drawing', '../drawings/drawing1.xml'] }),
      'xl/drawings/drawing1.xml': `<wsDr>${objects.map(([, anchor]) => anchor).join('')}</wsDr>`,
    },
  );
  const editor = new WorkbookEditor(parseXlsx(bytes));
  // Covers columns 1 and 2, so the anchor in column 4 lies beside it.
  const range = { top: 1, left: 1, bottom: 3, right: 2 };
  sortRows(editor, 1, range, [{ line: 1, descending: false }]);
  const text = new TextDecoder().decode(editor.book.package.partPeek('xl/drawings/drawing1.xml'));
  const anchors = text.match(/<(\w+Anchor)[\s>].*?<\/\1>/g)!;
  for (const [at, [name, , wanted]] of objects.entries()) {
    // An anchor without an end gives a single place.
    const places = [...anchors[at]!.matchAll(/<row>(\d+)<\/row><rowOff>(\d+)</g)];
    assert.equal(places.map(([, line, offset]) => `${Number(line) + 1}.${offset}`).join('-'), wanted, name);
  }
});
