/*
 * Checks the way of a header or footer from what a person types to the pieces and pictures of a
 * page. The code functions are called directly with strings, while fonts, page setups and pictures
 * come from small workbooks built in memory and parsed. The tests share nothing but the constant
 * field values, so they can run in any order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { relationships, sheetFile } from '#test-support/office-file.ts';
import { readPageSetup } from '#xlsx/print/page-setup.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { headerLines, namedFields, storedFields, variantOf } from './header-codes.ts';
import { headerPictures, pictureKey } from './header-pictures.ts';

const fields = {
  page: 3,
  pages: 9,
  sheet: 'Plan',
  file: 'a.xlsx',
  path: '/b/',
  date: '1 May',
  time: '12:00',
};

test('fields have names where a person types them', () => {
  // "&n" shows that letters count in either case, and "&&P" that a doubled ampersand is taken as a
  // pair, which leaves its P as plain text.
  assert.equal(namedFields('Page &P of &n, "&&P"'), 'Page &[Page] of &[Pages], "&&P"');
  // Names are trimmed and compared without case. An unknown name stays as text with its ampersand
  // doubled, while one before a quote or a digit is left to begin a code.
  const typed = [
    ['&[page] of &[ Pages ]', '&P of &N'],
    ['Research & Development', 'Research && Development'],
    ['&[Nothing]', '&&[Nothing]'],
    ['&"Arial,Bold"&12Plan', '&"Arial,Bold"&12Plan'],
  ];
  for (const [text, code] of typed) assert.equal(storedFields(text), code);
});

test('codes choose texts, fonts and colors', () => {
  const font = parseXlsx(sheetFile({ Plan: '' })).normalFont;
  const style = { font, scale: 1, colors: ['#ffffff', '#000000', '#ff0000'] };
  // "&P+1" adds to page 3 and gives 4. "&K02+000" takes the color at index 2 without a tint. The
  // second "&X" ends the raised text, so that only "up" stands higher.
  const lines = headerLines('&P+1/&N&"Arial,Bold"&20&K00FF00&A\n&K02+000&Xup&X&G&U&&', style, fields);
  const shown = lines.map(line => line.map(piece => (piece === 'picture' ? piece : piece.text)));
  assert.deepEqual(shown, [
    ['4', '/', '9', 'Plan'],
    ['up', 'picture', '&'],
  ]);
  const [, , , name] = lines[0];
  const [up, , last] = lines[1];
  // Narrows the types as well: without it the fonts below could not be read from a piece that may
  // be 'picture'.
  assert.ok(name !== 'picture' && up !== 'picture' && last !== 'picture');
  const { family, size, bold, color } = name.font;
  assert.deepEqual([family, size, bold, color], ['Arial', 20, true, '#00FF00']);
  // Raised text is drawn at 0.66 of its size, here 13.2, and 6.6 above the line.
  assert.ok(up.raise > 0 && up.font.size < 20);
  assert.deepEqual(
    [last.font.color?.toLowerCase(), last.font.underline, last.raise],
    ['#ff0000', 'single', 0],
  );
});

test('first and even pages have texts of their own where they shall', () => {
  const book = parseXlsx(sheetFile({ Plan: '' }));
  const usual = readPageSetup(book, book.sheets[0]).headerFooter;
  const both = { ...usual, differentFirst: true, differentOddEven: true };
  // Page 2 is even, yet the first text wins where the page is also the first. Without the two
  // switches the same page shows the odd text.
  assert.deepEqual(
    [
      variantOf(both, 2, true),
      variantOf(both, 2, false),
      variantOf(both, 3, false),
      variantOf(usual, 2, true),
    ],
    ['first', 'even', 'odd', 'odd'],
  );
});

test('pictures are found by their place', () => {
  const file = sheetFile(
    { Plan: '<sheetData/><legacyDrawingHF r:id="rId1"/>' },
    {
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['vmlDrawing', '../drawings/d.vml'] }),
      'xl/drawings/d.vml':
        '<xml xmlns:v="urn:schemas-microsoft-com:vml" xmlns:o="urn:schemas-microsoft-com:office:office"><v:shape id="LF" style="position:absolute;width:1in;height:20px"><v:imagedata o:relid="rId1" cropleft="16384f" grayscale="t"/></v:shape></xml>',
      'xl/drawings/_rels/d.vml.rels': relationships({ rId1: ['image', '../media/a.png'] }),
      'xl/media/a.png': new Uint8Array([137, 80, 78, 71, 13, 10, 26, 10]),
    },
  );
  const book = parseXlsx(file);
  const found = headerPictures(book, book.sheets[0]).get(pictureKey('left', 'Footer', 'odd'));
  // One inch is 72 points, 20 pixels are 15, and 16384 / 65536 is a quarter.
  assert.deepEqual([found?.width, found?.height, found?.crop?.left], [72, 15, 0.25]);
  assert.deepEqual(found?.filters, { grayscale: true });
});
