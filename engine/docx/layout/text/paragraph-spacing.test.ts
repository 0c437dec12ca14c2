/*
 * Lays out small documents and compares where their lines stand, which pins down the room between
 * paragraphs and the height of lines with pictures or on a grid. `heights` turns a body, its extra
 * parts and a grid into whole points below the first page's edge. A plain line takes 10 points
 * there, so whatever two neighbours differ by beyond that is spacing, a picture or the grid.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { pagesOf, paragraph, part, section, tableOf } from '#test-support/documents/small-pages.ts';

/** How far below the page's first edge each line stands. */
const heights = (body: string, parts: Readonly<Record<string, string>> = {}, grid = '') =>
  pageLines(pagesOf(body, section(grid), parts).page(0)).map(({ y }) => Math.round(y) - 10);

test('paragraphs keep the larger of their spaces; automatic ones only where a web page has them', () => {
  // Automatic space comes to 14 points here: with the 10 of a line it makes the 24 expected below.
  const auto = '<w:spacing w:beforeAutospacing="1" w:afterAutospacing="1"/>';
  const listed = `<w:numPr><w:numId w:val="1"/></w:numPr>${auto}`;
  const numbering = part(
    'numbering',
    '<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:numFmt w:val="none"/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>',
  );
  const styles = part(
    'styles',
    `<w:style w:type="paragraph" w:styleId="Web"><w:pPr>${auto}</w:pPr></w:style>`,
  );
  const style = '<w:pStyle w:val="Web"/>';
  // The zeros given here replace the style's automatic space on both sides: `a` still keeps its 14
  // points above `b`, but nothing stands between `b` and `c`, hence 24 and then 34.
  const none = `${style}<w:spacing w:before="0" w:after="0"/>`;
  // Twentieths of a point, so 5 before and 10 after: the larger alone puts `b` at 5 + 10 + 10 =
  // 25, both together at 30.
  const spaced = '<w:spacing w:before="100" w:after="200"/>';
  const sums = part('settings', '<w:compat><w:doNotUseHTMLParagraphAutoSpacing/></w:compat>');
  // `beforeLines` counts hundredths of a line: 50 are 6 points without a grid, and 10 on a grid
  // whose pitch is 400 twips, or 20 points.
  const cases: [string, string, number[], Record<string, string>?, string?][] = [
    ['none where the text begins', paragraph('a', auto) + paragraph('b', auto), [0, 24]],
    ['none between items of a list', paragraph('a', listed) + paragraph('b', listed), [0, 10], { numbering }],
    ['none in a cell', `${tableOf([[paragraph('a', auto)]])}${paragraph('b')}`, [0, 10]],
    [
      'ended by a given one',
      paragraph('a', style) + paragraph('b', none) + paragraph('c', none),
      [0, 24, 34],
      { styles },
    ],
    [
      'counted in lines',
      paragraph('a') + paragraph('b', '<w:spacing w:beforeLines="50"/>') + paragraph('c'),
      [0, 16, 26],
    ],
    [
      'counted in lines of the page’s grid',
      paragraph('a', '<w:snapToGrid w:val="0"/>') +
        paragraph('b', '<w:snapToGrid w:val="0"/><w:spacing w:beforeLines="50"/>'),
      [0, 20],
      {},
      '<w:docGrid w:type="lines" w:linePitch="400"/>',
    ],
    ['the larger one', paragraph('a', spaced) + paragraph('b', spaced), [5, 25]],
    [
      'both, where the document asks for it',
      paragraph('a', spaced) + paragraph('b', spaced),
      [5, 30],
      { settings: sums },
    ],
  ];
  for (const [name, body, expected, parts, grid] of cases)
    assert.deepEqual(heights(body, parts, grid), expected, name);
});

/**
 * The extent is in EMUs, 12700 to a point: 30 points wide and 15 high.
 */
const shape =
  '<w:r><w:drawing><wp:inline xmlns:wp="http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing"><wp:extent cx="381000" cy="190500"/><wp:docPr id="1" name="a"/><a:graphic xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"><a:graphicData uri="http://schemas.microsoft.com/office/word/2010/wordprocessingShape"><wps:wsp xmlns:wps="http://schemas.microsoft.com/office/word/2010/wordprocessingShape"><wps:spPr><a:prstGeom prst="rect"/><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill></wps:spPr><wps:bodyPr/></wps:wsp></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>';

test('a picture alone in its paragraph leaves no room for letters below it, only that of the line spacing', () => {
  const spacing = '<w:pPr><w:spacing w:line="360" w:lineRule="auto"/></w:pPr>';
  const [first, second] = heights(`<w:p>${spacing}${shape}</w:p>${paragraph('b')}`) as [number, number];
  // Spacing of 360/240 adds half of the 10 points that letters would take, not half of the
  // picture's 15.
  assert.equal(second - first, 15 + 10 / 2);
});

test('on a grid, lines are as high as those of the grid, but for a picture that stands alone', () => {
  // A pitch of 20 points: the lone picture keeps its 15, while the letter beside the second one
  // makes that line round up to a whole 20.
  const grid = '<w:docGrid w:type="lines" w:linePitch="400"/>';
  const body = `<w:p>${shape}</w:p><w:p>${shape}<w:r><w:t>a</w:t></w:r></w:p>${paragraph('b')}`;
  const [first, second, third] = heights(body, {}, grid) as [number, number, number];
  assert.ok(second - first < 20, 'no higher than its picture');
  assert.equal(third - second, 20);
});

test('a hidden paragraph between two tables takes no line, whether it or its style says so', () => {
  const style = '<w:style w:type="paragraph" w:styleId="Out"><w:rPr><w:vanish/></w:rPr></w:style>';
  const parts = { styles: part('styles', style) };
  for (const props of ['<w:rPr><w:vanish/></w:rPr>', '<w:pStyle w:val="Out"/>']) {
    const hidden = `<w:p><w:pPr>${props}</w:pPr></w:p>`;
    const body = tableOf([[paragraph('a')]]) + hidden + tableOf([[paragraph('b')]]) + hidden;
    // The slice leaves out whatever the hidden paragraph behind the last table gives; `b` must
    // follow right below the 10 points of `a`.
    assert.deepEqual(heights(body, parts).slice(0, 2), [0, 10], props);
  }
});
