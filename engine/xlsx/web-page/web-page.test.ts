/*
 * Checks the web page made from a workbook: which files come out, what the tables hold, how marks
 * of conditional formats look, and which colors links get. The first two tests build a workbook
 * through recorded operations, turn it into pages, and match the resulting text with patterns. The
 * last one calls the color lookup directly on parsed files with and without a theme.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { relationships, sheetFile } from '#test-support/office-file.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { themeColors, webPage } from './web-page.ts';

test('a workbook becomes a page with a table for each sheet that is seen, as its cells show', () => {
  // The names are already escaped for the file's XML, so the first sheet is called R&D <1>. That
  // lets the test see whether the name is escaped again in the tab strip.
  const file = sheetFile({ 'R&amp;D &lt;1>': '<sheetData/>', Hidden: '<sheetData/>', Last: '<sheetData/>' });
  const editor = new WorkbookEditor(parseXlsx(file), { locale: 'en-US' });
  const [first, hidden] = editor.book.sheets;
  runRecord(editor, { op: 'set_cells', at: 'A1', values: [['a<b', '12%'], ['=1/4', 'gone'], ['wide']] });
  runRecord(editor, { op: 'merge_cells', at: 'A3:B3', how: 'plain' });
  runRecord(editor, { op: 'hide_sheet', sheet: hidden!.name, hidden: true });
  const { main, files } = webPage(editor.book, {
    file: 'My plan #1.htm',
    locale: 'en-US',
    text: { locale: 'en-US' },
    geometry: sheet => sheetGeometry(sheet, 7),
    // Only the first sheet has a picture, so its file must appear once in the file list.
    pictures: ({ id }) =>
      id === first!.id ? [{ file: 'image001.png', box: { x: 1, y: 2, width: 3, height: 4 } }] : [],
  });
  // File numbers run over the visible sheets alone, so the third sheet becomes sheet002.htm once
  // the second is hidden.
  assert.deepEqual(Object.keys(files), [
    'sheet001.htm',
    'sheet002.htm',
    'stylesheet.css',
    'tabstrip.htm',
    'filelist.xml',
  ]);
  // The blank and the number sign of the file name must be encoded; a bare number sign would start
  // a fragment and cut the address short.
  assert.match(main, /src="My%20plan%20%231_files\/sheet001\.htm" name="frSheet"/);
  // Takes the text of each td up to the next tag. Five cells come from three rows of two because
  // B3 lies under the merged A3 and writes none. The formula shows its result, 0.25.
  const texts = [...files['sheet001.htm']!.matchAll(/<td[^>]*>([^<]*)/g)].map(found => found[1]);
  assert.deepEqual(texts, ['a&lt;b', '12%', '0.25', 'gone', 'wide']);
  assert.match(files['sheet001.htm']!, /colspan=2 rowspan=1>wide[\s\S]*image001\.png/);
  assert.match(files['tabstrip.htm']!, />R&amp;D &lt;1&gt;<.*\n.*sheet002\.htm.*>Last</);
  // The main file comes first with a step up, as it lies beside the folder; the list itself stands
  // last.
  assert.deepEqual(
    [...files['filelist.xml']!.matchAll(/HRef="([^"]*)"/g)].map(found => found[1]),
    [
      '../My%20plan%20%231.htm',
      'stylesheet.css',
      'tabstrip.htm',
      'sheet001.htm',
      'sheet002.htm',
      'image001.png',
      'filelist.xml',
    ],
  );
});

test('bars and icons of conditional formats show in the page', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })), { locale: 'en-US' });
  const stop = (type: 'min' | 'max') => ({ type, text: '' }) as const;
  runRecord(editor, {
    op: 'set_cells',
    at: 'A1',
    values: [
      [0, 1],
      [5, 2],
      [10, 3],
    ],
  });
  const bar = {
    kind: 'bar',
    color: '#FF0000',
    showsValue: false,
    stops: [stop('min'), stop('max')],
  } as const;
  runRecord(editor, { op: 'add_rule', at: 'A1:A3', rule: bar });
  // Three icons divide the range at 0, 33 and 67 percent; the largest value, 3 in B3, falls into
  // the last part.
  const stops = [0, 33, 67].map(value => ({ type: 'percent', text: String(value) }) as const);
  const icons = { kind: 'icons', set: '3Arrows', reversed: false, showsValue: true, stops } as const;
  runRecord(editor, { op: 'add_rule', at: 'B1:B3', rule: icons });
  const { files } = webPage(editor.book, {
    file: 'a.htm',
    locale: 'en-US',
    text: { locale: 'en-US' },
    geometry: sheet => sheetGeometry(sheet, 7),
    pictures: () => [],
  });
  // The piece before the first td is dropped, and the cells then run row by row: A1, B1, A2, B2,
  // A3, B3. So index 2 is A2 and index 5 is B3.
  const cells = files['sheet001.htm']!.split('<td').slice(1);
  // A2 holds 5, halfway from 0 to 10, hence a bar of 50%. The td closes at once because this rule
  // hides the value.
  assert.match(cells[2]!, /linear-gradient\(to right,#FF0000,[^>]*background-size:50% 100%[^>]*><\/td>/);
  // The icon stands before the text, and the 3 stays visible since this rule shows values.
  assert.match(cells[5]!, /<svg.*<path.*<\/svg>3</);
});

test('links have the colors of the theme, or the usual ones', () => {
  // The link color is a system color without six digits of its own, so the usual one is expected.
  // The color of followed links is a plain value and comes back with its letters' case unchanged.
  const theme =
    '<a:theme xmlns:a="urn:a"><a:themeElements><a:clrScheme><a:hlink><a:sysClr val="windowText"/></a:hlink><a:folHlink><a:srgbClr val="12abEF"/></a:folHlink></a:clrScheme></a:themeElements></a:theme>';
  const links = relationships({
    rId1: ['worksheet', 'worksheets/sheet1.xml'],
    rId2: ['theme', 'theme/theme1.xml'],
  });
  const parts = { 'xl/theme/theme1.xml': theme, 'xl/_rels/workbook.xml.rels': links };
  const colorsWith = (extra: Record<string, string>) =>
    themeColors(parseXlsx(sheetFile({ One: '<sheetData/>' }, extra)));
  assert.deepEqual(colorsWith(parts), { link: '0563C1', followed: '12abEF' });
  assert.deepEqual(colorsWith({}), { link: '0563C1', followed: '954F72' });
});
