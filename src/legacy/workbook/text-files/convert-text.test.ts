/*
 * Turns small texts, web pages and a web archive into xlsx bytes with convertOld, parses these
 * with parseXlsx and checks the cells, styles, merges, sizes and links that come out. The helpers
 * at the top do this round trip, so most assertions see what a reader of the saved workbook would
 * see. The last test instead calls the functions that take archives apart, where single characters
 * matter. It shares its archive with the test before it, so a change to that text touches both.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { convertOld } from '#legacy/convert-old.ts';
import { decodeQuotedPrintable, readMhtmlArchive, splitEntity } from '#legacy/shared/web-archive.ts';
import { blankDocumentBytes } from '#main/documents/blanks/blank-document.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { sheetLinks } from '#xlsx/read/links.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

const blank = () => blankDocumentBytes('xlsx', { languageTag: 'en-US' });
const book = (text: string, name = 'Export.xls') =>
  parseXlsx(convertOld({ bytes: new TextEncoder().encode(text), name, blank }).bytes);
const opened = (text: string, name?: string) => book(text, name).sheets;

/**
 * Cells that hold only a style have null as their value and are dropped, so the expected records
 * name just the cells with content.
 */
const valuesOf = ({ cells }: Sheet): Readonly<Record<string, unknown>> =>
  Object.fromEntries(
    Array.from(cells.values(), ({ address, value }) => [address, value] as const).filter(
      ([, value]) => value !== null,
    ),
  );

test('delimited text under the name of a workbook becomes cells; other files are refused', () => {
  const [sheet] = opened('Code\tPrice\n007\t1,234.50\n');
  assert.deepEqual(valuesOf(sheet!), { A1: 'Code', B1: 'Price', A2: '007', B2: 1234.5 });
  // The first has control bytes, the second starts with markup whose root is a workbook, and the
  // third is empty, so none counts as a page or as text.
  for (const other of ['\x89PNG\r\n\x1a\n\0\0', '<?xml version="1.0"?><Workbook><Table/></Workbook>', '']) {
    assert.throws(() => opened(other), /isn't an Excel 97-2003 workbook or it is damaged/);
  }
});

test('the tables of a page keep texts, numbers, merged cells and looks', () => {
  const [sheet] =
    opened(`<html><head><style>.sum {font-weight:700; background:#FFFF00; mso-number-format:"0\\.0"}</style>
    <body><h1>Sales &amp; more</h1><table>
    <tr><th colspan=2>Region<th rowspan=2>Total
    <tr><td>North<br>East<td x:str>12
    <tr><td>=1+1<td>1,000<td class=sum x:num="1.25">1.3</table>`);
  // The heading takes row 1, so the table starts in row 2. Total also covers C3, x:str keeps '12'
  // a text, and x:num gives 1.25 although the page shows 1.3.
  assert.deepEqual(valuesOf(sheet!), {
    A1: 'Sales & more',
    A2: 'Region',
    C2: 'Total',
    A3: 'North\nEast',
    B3: '12',
    A4: '=1+1',
    B4: 1000,
    C4: 1.25,
  });
  assert.deepEqual(
    sheet!.merges.map(({ top, left, bottom, right }) => [top, left, bottom, right]),
    [
      [2, 1, 2, 2],
      [2, 3, 3, 3],
    ],
  );
  const { font, fill, numberFormat } = sheet!.cells.at(4, 3)!.style;
  assert.deepEqual([font.bold, fill, numberFormat], [true, { kind: 'solid', color: '#FFFF00' }, '0.0']);
});

test('a page that a spreadsheet wrote keeps its lines, sizes, fonts, formulas and links', () => {
  const made = book(`<html><head><style>td {border:none; vertical-align:bottom}
    .xl65 {border:.5pt solid windowtext; font-family:Arial, sans-serif; font-size:14.0pt}
    .xl66 {border-top:1.0pt dashed #FF0000}</style><body><table><col width=140><col width=70 span=2>
    <tr style='mso-height-source:userset;height:30.0pt'><td colspan=2 class=xl65>a<td class=xl66>b<br>c
    <tr><td x:num x:fmla="=SUM(1,2)">3<td><a href="https://example.com/">d</a><td x:fmla="=1+">4</table>`);
  const [sheet] = made.sheets;
  const at = (row: number, column: number) => sheet!.cells.at(row, column)!;
  const thin = { line: 'thin', color: undefined };
  const { font, borders } = at(1, 1).style;
  // The right line is looked for in B1, which the merged cell covers: each covered cell has to
  // carry the look itself.
  assert.deepEqual(
    [font.family, font.size, borders.top, at(1, 2).style.borders.right],
    ['Arial', 14, thin, thin],
  );
  const { borders: other, wrap } = at(1, 3).style;
  assert.deepEqual(
    [other.top, other.left, wrap],
    [{ line: 'mediumDashed', color: '#FF0000' }, undefined, true],
  );
  // The formula '=1+' can't be read, so its cell is left without one.
  assert.deepEqual([at(2, 1).formula, at(2, 1).value, at(2, 3).formula], ['SUM(1,2)', 3, undefined]);
  // Seven pixels make one character: 140 become 20, and the col with a span of 2 gives 10 to both
  // of its columns.
  assert.deepEqual(
    [1, 2, 3].map(column => sheet!.columnWidths.get(column)),
    [20, 10, 10],
  );
  assert.equal(sheet!.rowHeights.get(1), 30);
  assert.deepEqual(
    sheetLinks(made, sheet!).map(({ target }) => target),
    ['https://example.com/'],
  );
});

/**
 * The first part names the sheets and points to the pages of the other two, one quoted-printable
 * with a soft line break, the other Base64. The lines before the first boundary and after the
 * closing one must not count.
 */
const archive = [
  'MIME-Version: 1.0',
  'Content-Type: multipart/related;',
  '\tboundary="--=_Next"',
  '',
  'For other programs',
  '----=_Next',
  'Content-Location: file:///C:/Book.htm',
  'Content-Type: text/html; charset="us-ascii"',
  '',
  '<xml><x:ExcelWorksheet><x:Name>Last &amp; this</x:Name><x:WorksheetSource HRef=3D"Book_files/sheet001.htm"/>'.replace(
    '=3D',
    '=',
  ),
  '</x:ExcelWorksheet><x:ExcelWorksheet><x:Name>Next</x:Name><x:WorksheetSource HRef="Book_files/sheet002.htm"/></x:ExcelWorksheet></xml>',
  '----=_Next',
  'Content-Location: file:///C:/Book_files/sheet001.htm',
  'Content-Transfer-Encoding: quoted-printable',
  'Content-Type: text/html; charset="windows-1252"',
  '',
  '<table><tr><td class=3Dxl65>Caf=E9 =',
  'au lait</td></tr></table>',
  '----=_Next',
  'Content-Location: file:///C:/Book_files/sheet002.htm',
  'Content-Transfer-Encoding: Base64',
  'Content-Type: text/html',
  '',
  btoa('<table><tr><td>2</table>'),
  '----=_Next--',
  '----=_Next',
  'Content-Type: text/html',
  '',
  'Nothing that counts',
].join('\r\n');

test('a web archive of a workbook gives its sheets with their names', () => {
  assert.deepEqual(
    opened(archive, 'Book.mht').map(sheet => [sheet.name, valuesOf(sheet)]),
    [
      ['Last & this', { A1: 'Café au lait' }],
      ['Next', { A1: 2 }],
    ],
  );
});

test('archives are taken apart to the letter', () => {
  const bytes = (text: string) => new TextEncoder().encode(text);
  assert.equal(readMhtmlArchive(bytes('Content-Type: text/html\n\n<p>')), undefined);
  assert.equal(readMhtmlArchive(bytes('Content-Type: multipart/related\n\n--a\n\n')), undefined);
  assert.equal(readMhtmlArchive(bytes(archive))?.length, 3);
  // Names are lowercased, so 'a: 2' replaces the folded 'A: one two'; a line without a colon or
  // without a name gives no header.
  assert.deepEqual(splitEntity('A: one\n\ttwo\nNo header\n: none\na: 2\n\nBody\n'), {
    headers: new Map([['a', '2']]),
    body: 'Body\n',
  });
  // An equals sign without two hex digits or a line break behind it stays. In the last case the
  // soft break goes, and the '=3D' that this leaves is not decoded a second time.
  const cases = {
    'a=3Db=3d': 'a=b=',
    '=G1 =': '=G1 =',
    'one=\r\ntwo\nthree': 'onetwo\nthree',
    '==\n3D': '=3D',
  };
  for (const [written, text] of Object.entries(cases)) {
    assert.equal(new TextDecoder().decode(decodeQuotedPrintable(written)), text);
  }
});
