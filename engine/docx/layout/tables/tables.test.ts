import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import type { WordTable } from '#docx/model/table.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { breakingWords, shrinkToAvailable } from './autofit-grid.ts';
import { spacedTableColumns } from './spaced-table.ts';

/**
 * Text and properties go in as raw markup, without escaping.
 */
const cell = (text: string, properties = '') =>
  `<w:tc><w:tcPr>${properties}</w:tcPr><w:p><w:r><w:t>${text}</w:t></w:r></w:p></w:tc>`;
/**
 * Widths are given in points and written in twentieths of a point. An empty paragraph follows the
 * table.
 */
const table = (grid: readonly number[], rows: readonly string[], properties = '') =>
  `<w:tbl><w:tblPr>${properties}</w:tblPr><w:tblGrid>${grid.map(width => `<w:gridCol w:w="${width * 20}"/>`).join('')}</w:tblGrid>${rows.map(row => `<w:tr>${row}</w:tr>`).join('')}</w:tbl><w:p/>`;

/** Where each text begins, from the first one's place. A letter is 5 points wide and 10 high. */
function places(body: string): Record<string, readonly [number, number]> {
  // Results are keyed by the first run of a line, so texts in one test must differ, or the later
  // one replaces the earlier. Empty lines are left out.
  const pages = new WordPages(parseDocx(wordFile(body)), simpleMeasurer);
  pages.layOut();
  const lines = pageLines(pages.page(0)).filter(({ placed }) => placed.line.runs.length > 0);
  const { x, y } = lines[0]!;
  return Object.fromEntries(
    lines.map(line => [line.placed.line.runs[0]!.text, [line.x - x, line.y - y] as const]),
  );
}

const sized = (width: number, more = '') => `<w:tcW w:w="${width * 20}" w:type="dxa"/>${more}`;

test('cells stand in their columns, over as many as they span', () => {
  const body = table(
    [50, 60, 70],
    [
      cell('a', sized(50, '<w:vMerge w:val="restart"/>')) + cell('b', sized(130, '<w:gridSpan w:val="2"/>')),
      cell('', sized(50, '<w:vMerge/>')) +
        cell('c', sized(60)) +
        cell('d', sized(70, '<w:vAlign w:val="bottom"/>')),
    ],
  );
  // Column d begins at 50 + 60 = 110, and the second row one line down, at 10.
  assert.deepEqual(places(body), { a: [0, 0], b: [50, 0], c: [50, 10], d: [110, 10] });
  const mirrored = table([50, 60], [cell('a', sized(50)) + cell('b', sized(60))], '<w:bidiVisual/>');
  // The order of the keys is that of the lines on the page, so b coming first shows the mirroring.
  assert.deepEqual(Object.keys(places(mirrored)), ['b', 'a']);
});

test('columns are wide enough for their words, unless the table says that they stay', () => {
  const row = cell('unbreakable', sized(20)) + cell('b', sized(100));
  // Eleven letters take 55 and the two margins 10.8, so the column grows from 20 to 65.8.
  assert.deepEqual(places(table([20, 100], [row])).b?.map(Math.round), [66, 0]);
  const nearly = cell('unbreakable', sized(65)) + cell('b', sized(100));
  assert.ok(places(table([65, 100], [nearly])).b![0] > 65.7, 'a small word is torn by little');
  assert.deepEqual(places(table([20, 100], [row], '<w:tblLayout w:type="fixed"/>')).b, [20, 0]);
  // Cells without a width fit their text: two letters and the margins make 20.8.
  assert(Math.abs(places(table([100, 100], [cell('ab') + cell('c')])).c![0] - 20.8) < 0.2);
  // The text column is 468 points wide.
  const wide = cell('a', sized(400)) + cell('b', sized(400));
  // 800 is more than the text column holds, so each column gets half of 468.
  assert.deepEqual(places(table([400, 400], [wide])).b, [234, 0]);
  // A width of 16000 twentieths is 800 points, and the columns keep their 400.
  assert.deepEqual(places(table([400, 400], [wide], '<w:tblW w:w="16000" w:type="dxa"/>')).b, [400, 0]);
  const long = cell('a'.repeat(60)) + cell('b'.repeat(60));
  const asPage = places(table([200, 200], [long], '<w:tblW w:w="5000" w:type="pct"/>'));
  // 5000 fiftieths of a percent are the full width, 478.8 with the outer margins. Half of it, less
  // a cell's margins, leaves 228.6, room for 45 letters, which is why the word is looked up by its
  // first 45.
  assert.deepEqual(asPage['b'.repeat(45)]?.map(Math.round), [239, 0]);
  // The narrow columns keep 20 and 30, and the two widest share the 100 that remain.
  assert.deepEqual(breakingWords([20, 90, 70, 30], 150), [20, 50, 50, 30]);
  // The 100 too many are taken in proportion to what each column has above its least, 200 and 100:
  // about 67 and 33.
  assert.deepEqual(shrinkToAvailable([300, 200], [100, 100], 400).map(Math.round), [233, 167]);
  // Columns already at their least aren't shrunk, though they exceed the room.
  assert.deepEqual(shrinkToAvailable([300, 200], [300, 200], 400), [300, 200]);
});

test('rows are as high as their text, also where marks are hidden', () => {
  const row = (text: string, more = '') => `<w:tr>${more}${cell(text, '<w:hideMark/>')}</w:tr>`;
  // The empty row has a hidden mark and takes no height, so c stands at 20 and not at 30.
  const rows = row('a') + row('b', '<w:trPr><w:hidden/></w:trPr>') + row('') + row('c');
  const body = `<w:tbl><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid>${rows}</w:tbl>`;
  assert.deepEqual(places(body), { a: [0, 0], b: [0, 10], c: [0, 20] });
});

test('tables as wide as the text stay so, and columns without widths go by their own text first', () => {
  // The text column is 468 points wide, and cells have margins of 5.4 points.
  const half = sized(239.4);
  // Twice 239.4 is the text column and the two outer margins, so nothing is shrunk.
  assert.deepEqual(
    places(table([239.4, 239.4], [cell('a', half) + cell('b', half)])).b?.map(Math.round),
    [239, 0],
  );
  const all = '<w:tblW w:w="5000" w:type="pct"/>';
  assert.deepEqual(places(table([100, 100], [cell('a') + cell('b')], all)).b?.map(Math.round), [239, 0]);
  const heading = cell('a heading over all', '<w:gridSpan w:val="3"/>');
  const { c } = places(table([0, 0, 0], [heading, cell('a') + cell('wide column') + cell('c')]));
  const [one, wide] = [5 + 10.9, 55 + 10.9];
  // The heading needs more than the three columns together, and they are widened by the same
  // factor to hold it.
  const share = (90 + 10.9) / (2 * one + wide);
  assert(Math.abs(c![0] - (one + wide) * share) < 0.5, String(c));
});

test('a table in a cell stands below the space of the paragraph before it', () => {
  const inner = table([50], [cell('in', sized(50))]);
  const before = '<w:p><w:pPr><w:spacing w:after="140"/></w:pPr><w:r><w:t>before</w:t></w:r></w:p>';
  const outer = `<w:tbl><w:tblGrid><w:gridCol w:w="4000"/></w:tblGrid><w:tr><w:tc><w:tcPr>${sized(200)}</w:tcPr>${before}${inner}</w:tc></w:tr></w:tbl>`;
  // One line of 10 and the 7 points after it put the inner table at 17; its own left margin moves
  // the text by 5.4.
  assert.deepEqual(places(outer).in?.map(Math.round), [5, 17]);
});

test('numbers in cells stand on a decimal tab stop without a tab', () => {
  const number = (text: string, more = '') =>
    `<w:tr><w:tc><w:p><w:pPr><w:tabs><w:tab w:val="left" w:pos="100"/><w:tab w:val="decimal" w:pos="1000"/></w:tabs></w:pPr><w:r>${more}<w:t>${text}</w:t></w:r></w:p></w:tc></w:tr>`;
  const body = `<w:tbl><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid>${number('12.5')}${number('7')}${number('3.25', '<w:tab/>')}</w:tbl><w:p/>`;
  const pages = new WordPages(parseDocx(wordFile(body)), simpleMeasurer);
  pages.layOut();
  const starts = pageLines(pages.page(0)).flatMap(({ placed }) =>
    placed.line.runs.flatMap(({ text, x }) => (/\d/.test(text) ? [[text, x]] : [])),
  );
  // The decimal stop is at 50, so two digits before the point start at 40 and one at 45. With a
  // tab of its own, the last number goes to the first stop, at 5.
  assert.deepEqual(starts, [
    ['12.5', 40],
    ['7', 45],
    ['3.25', 5],
  ]);
});

test('cells with room between them are as wide as they say, and the room comes on top', () => {
  const cellOf = (width: number) => ({ span: 1, widthType: 'dxa', width });
  // Holds only a few fields of a table, hence the cast.
  const spaced = { cellSpacing: 5, rows: [{ cells: [cellOf(50), cellOf(150)] }] } as unknown as WordTable;
  // The sum stays 300: 67.5 and 202.5 are in the cells' ratio of 1 to 3, and each column has 15 on
  // top.
  assert.deepEqual(spacedTableColumns(spaced, [150, 150]), [82.5, 217.5]);
  assert.deepEqual(spacedTableColumns({ ...spaced, fixedLayout: true }, [150, 150]), [150, 150]);
});

test('a cell is closed below also where the next row has no cell', () => {
  const lines = '<w:tblBorders><w:insideH w:val="single" w:sz="4" w:color="000000"/></w:tblBorders>';
  const rows = [cell('a', sized(50)) + cell('b', sized(60)), cell('c', sized(50))];
  const pages = new WordPages(parseDocx(wordFile(table([50, 60], rows, lines))), simpleMeasurer);
  pages.layOut();
  const widths = pages.scene(0).primitives.flatMap(each => (each.kind === 'line' ? [each.x2 - each.x1] : []));
  // One line under each cell of the first row, also under b, which has nothing below it. Sorting
  // makes the order of painting irrelevant.
  assert.deepEqual(widths.map(Math.round).sort(), [50, 60]);
});
