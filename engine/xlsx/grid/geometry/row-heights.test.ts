/*
 * Builds a small workbook in memory, parses it with the real reader and compares the row heights
 * computed from it with expected points. The styles, the rows and the default height are put
 * together as XML, and planWith joins them into a RowHeights. Cells refer to formats by position,
 * so the lists must stay in step.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { contentTypes, relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { RowHeights } from './row-heights.ts';

const font = (size: number) => `<font><sz val="${size}"/><name val="Arial"/></font>`;
const line = (side: string, style: string) => `<border><${side} style="${style}"/></border>`;
const format = (attributes: string, more = '') => `<xf numFmtId="0" ${attributes}>${more}</xf>`;
/**
 * A cell's style number is its place in cellXfs: 0 plain, 1 larger font, 2 medium line below, 3
 * thick line above, 4 wrapped.
 */
const styles = `<styleSheet ${sheetNamespaces}><fonts>${font(10)}${font(12)}</fonts><fills><fill/></fills><borders><border/>${line('bottom', 'medium')}${line('top', 'thick')}</borders><cellXfs>${[
  format('fontId="0" borderId="0"'),
  format('fontId="1" borderId="0"'),
  format('fontId="0" borderId="1"'),
  format('fontId="0" borderId="2"'),
  format('fontId="0" borderId="0"', '<alignment wrapText="1"/>'),
].join('')}</cellXfs></styleSheet>`;

/**
 * The row number is what follows the first character, so columns must have one letter.
 */
const text = (at: string, style: number, runs: string) =>
  `<row r="${at.slice(1)}"><c r="${at}" s="${style}" t="inlineStr"><is>${runs}</is></c></row>`;
/**
 * Row 8 is left out on purpose for the test: it is empty but borders on the thick line of A9.
 */
const rows = [
  text('A1', 0, '<t>Plain</t>'),
  text('A2', 1, '<t>Large</t>'),
  text(
    'A3',
    0,
    '<r><t>Raised</t></r><r><rPr><vertAlign val="superscript"/><sz val="10"/><rFont val="Arial"/></rPr><t>1</t></r>',
  ),
  text('A4', 4, '<t>One\nTwo\nThree</t>'),
  text('A6', 2, '<t>Line below</t>'),
  text('A9', 3, '<t>Thick line above</t>'),
];

function planWith(defaultHeight: number) {
  const data = `<sheetFormatPr defaultRowHeight="${defaultHeight}"/><sheetData>${rows.join('')}</sheetData>`;
  const types = contentTypes({
    'xl/workbook.xml': 'spreadsheetml.sheet.main',
    'xl/worksheets/sheet1.xml': 'spreadsheetml.worksheet',
    'xl/styles.xml': 'spreadsheetml.styles',
  });
  const links = relationships({
    rId1: ['worksheet', 'worksheets/sheet1.xml'],
    rId2: ['styles', 'styles.xml'],
  });
  const more = { 'xl/styles.xml': styles, '[Content_Types].xml': types, 'xl/_rels/workbook.xml.rels': links };
  const book = parseXlsx(sheetFile({ Plan: data }, more));
  return new RowHeights(book, book.sheets[0]!, nodeMeasurer());
}

test('rows are as high as spreadsheets store them', () => {
  const heights = planWith(12.75);
  // Three wrapped lines take 3 * 12.75 = 38.25. Rows 6, 8 and 9 gain 0.75, one pixel, from a
  // border.
  const fitted = [1, 2, 3, 4, 6, 8, 9].map(row => heights.fitted(row));
  assert.deepEqual(fitted, [12.75, 15, 14.25, 38.25, 13.5, 13.5, 13.5]);
});

test('a default that would cut letters off holds for empty rows only', () => {
  assert.equal(planWith(12.75).missing().get(1), undefined);
  // A line needs 12.75, more than 1.25 * 6 = 7.5, so even the plain row 1 gets a height.
  assert.equal(planWith(6).missing().get(1), 12.75);
});
