/*
 * Feeds short HTML slides, written as strings, to the converter and compares the outcome with
 * values worked out by hand. Layout tests read the shapes of `parseHtmlShapes`, whose lengths are
 * in points, so the helpers divide by 0.75 to speak in CSS pixels. One test goes the whole way,
 * from HTML through operations and a batch run to the XML of a slide, and the last reads the
 * messages of the validator instead. The tests share nothing but the string builders and the pixel
 * reader, so each can run alone.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { slideFile } from '#test-support/office-file.ts';
import type { ChartShape } from './chart-shape.ts';
import { validateOfflineHtmlSlide } from './check-html.ts';
import { type DrawnShape, parseHtmlShapes } from './html-shapes.ts';
import { htmlSlideToPptxOperations } from './slide-operations.ts';
import type { TableShape } from './table-shape.ts';

/**
 * `css` follows the reset in the same style element, so a rule of equal weight in it wins, as
 * `*{box-sizing:content-box}` does below. `look` goes into the container's own rule.
 */
const slide = (body: string, css = '', look = '') =>
  `<!DOCTYPE html><style>*{margin:0;padding:0;box-sizing:border-box}.slide-container{width:1280px;height:720px;position:relative;${look}}${css}</style><div class="slide-container">${body}</div>`;

/** Left, top, width and height of each colored box, in pixels. */
const boxes = (html: string) =>
  parseHtmlShapes(html).shapes.map(({ left, top, width, height }) =>
    [left, top, width, height].map(points => Math.round(points / 0.75)),
  );
/**
 * The red fill is what makes an element show up in `boxes`: the flex and grid containers in the
 * cases have no fill and are absent from the expected lists.
 */
const box = (style: string, inner = '') => `<div style="background:#ff0000;${style}">${inner}</div>`;

test('boxes stand where a browser has them', () => {
  // In the row, padding leaves 1260 of 1280 px. Two gaps of 20 and the 40 px item leave 1180 to
  // share 1:2, so 393 and 787 px; the centered item lies (80 - 20) / 2 = 30 px below the padding,
  // at 40. In the grid, 680 - 200 - 2 * 40 leaves 200 px for each `1fr`, and the wide cell spans
  // 200 + 40 + 200 = 440. In the stack, the second box starts at 20 + max(10, 30) = 50.
  const cases: readonly (readonly [string, string, readonly (readonly number[])[]])[] = [
    [
      'stacked, of two margins the larger one',
      `${box('height:20px;margin:10px')}${box('height:20px;margin:30px 0 0 auto;width:100px')}`,
      [
        [10, 0, 1260, 20],
        [1180, 50, 100, 20],
      ],
    ],
    [
      'a row that shares its room',
      `<div style="display:flex;gap:20px;padding:10px;height:100px">${box('flex:1')}${box('flex:2')}${box('width:40px;height:20px;align-self:center')}</div>`,
      [
        [10, 10, 393, 80],
        [423, 10, 787, 80],
        [1230, 40, 40, 20],
      ],
    ],
    [
      'a grid with a wide cell',
      `<div style="display:grid;grid-template-columns:repeat(2,1fr) 200px;gap:40px;width:680px">${box('height:10px')}${box('grid-column:span 2')}${box('height:30px')}</div>`,
      [
        [0, 0, 200, 10],
        [240, 0, 440, 10],
        [0, 50, 200, 30],
      ],
    ],
    [
      'places of their own, from the far corner and by halves',
      `${box('position:absolute;right:10px;bottom:20px;width:50%;height:10px')}${box('position:absolute;left:50%;top:50%;width:100px;height:40px;transform:translate(-50%,-50%)')}`,
      [
        [630, 690, 640, 10],
        [590, 340, 100, 40],
      ],
    ],
  ];
  for (const [what, body, expected] of cases) assert.deepEqual(boxes(slide(body)), expected, what);
  // With `content-box` the padding would normally come on top of the 1280 px. The expected width
  // of 1280 - 2 * 40 = 1200 shows that the slide keeps its size and the padding goes inward.
  const padded = slide(box('height:10px'), '*{box-sizing:content-box}', 'padding:40px');
  assert.deepEqual(boxes(padded), [[40, 40, 1200, 10]], 'a slide with padding is no larger');
});

test('a slide becomes shapes that a person can edit', () => {
  // End tags of list items, rows and cells are left out on purpose of the syntax: HTML allows it,
  // so the parser has to close them itself.
  const html = slide(
    `<div style="border-radius:50%;width:40px;height:40px;background:#00f;text-align:center;line-height:40px;box-shadow:0 2px 8px #0003">1</div>
     <ul style="padding-left:30px"><li><a href="https://example.com">One</a><li><b>Two</b> more<ol style="padding-left:20px"><li>Within</ol><li>Three</ul>
     <table><tr><th colspan="2">a<th>b<tr><td style="text-align:right">c<td>d<td>e</table>
     <div data-pptx-chart='{"labels":["x","y","z"],"series":[{"values":[1,null,3]},{"values":[4,"5,000",6]}]}' style="width:400px;height:200px"></div>
     <p style="z-index:-1;position:absolute">Behind</p>`,
    '',
    'background:linear-gradient(90deg,#0b1f3a,#1e3a8a)',
  );
  const { backgroundColor, shapes, operations } = htmlSlideToPptxOperations({ html }, 0, 10);
  // A gradient has no single color, so its first stop stands in for it, in upper case.
  assert.equal(backgroundColor, '#0B1F3A');
  // The paragraph with `z-index:-1` is last in the source yet comes first here, because shapes are
  // listed from back to front.
  assert.deepEqual(
    shapes.map(({ kind }) => kind),
    ['text', 'text', 'text', 'table', 'chart'],
  );
  const [behind, round, list] = shapes as readonly DrawnShape[];
  assert.equal(behind?.text, 'Behind');
  assert.deepEqual(
    [round?.text, round?.shape.autoShapeType, round?.shape.verticalAlign],
    ['1', 'ellipse', 'middle'],
  );
  // Margins are in points and add up with nesting: 30 px is 22.5 pt, and 30 + 20 = 50 px is 37.5
  // pt. The item of the ordered list has no bullet character.
  assert.deepEqual(
    list?.shape.textLines?.map(line => [line.text, line.bulletChar, line.marginLeftPt]),
    [
      ['One', '•', 22.5],
      ['Two more', '•', 22.5],
      ['Within', undefined, 37.5],
      ['Three', '•', 22.5],
    ],
  );
  // A cell covered by `colspan` keeps its place as an empty string, so every row has three values
  // and column indexes still match those in `merged`.
  const { table, merged } = shapes[3] as TableShape;
  assert.deepEqual(table.values, [
    ['a', '', 'b'],
    ['c', 'd', 'e'],
  ]);
  assert.deepEqual(
    table.excelCells?.map(row => row.map(cell => cell?.align)),
    [
      ['center', undefined, 'center'],
      ['right', undefined, undefined],
    ],
  );
  assert.deepEqual(merged, [{ row: 0, column: 0, rows: 1, columns: 2 }]);
  const chart = shapes[4] as { series?: readonly { values: unknown; labels?: unknown }[] };
  // A gap in the data stays `null` instead of becoming 0, "5,000" is read as the number 5000, and
  // each series carries the labels of the whole chart.
  assert.deepEqual(
    chart.series?.map(({ values, labels }) => [values, labels]),
    [
      [
        [1, null, 3],
        ['x', 'y', 'z'],
      ],
      [
        [4, 5000, 6],
        ['x', 'y', 'z'],
      ],
    ],
  );
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  // Chart operations are left out, so this run covers the background, the texts and the table.
  runBatch(
    builder,
    operations.filter(({ type }) => !type.startsWith('chart')),
  );
  // The background keeps its full gradient even though `backgroundColor` is one color. The `s`
  // flag lets the pattern reach across line breaks to the table.
  assert.match(builder.getPartXml('/ppt/slides/slide1.xml')!, /<p:bgPr><a:gradFill.*<a:tbl>/s);
});

test('a pale tag is no bar in its color, and lists in a grid or row stay beside each other', () => {
  // Only the first line and its first run are read, which is enough to tell whether a shape starts
  // with a bullet or a highlight.
  const texts = (body: string) =>
    (parseHtmlShapes(slide(body)).shapes as readonly DrawnShape[]).map(({ shape, text }) => ({
      text,
      left: Math.round(shape.left! / 0.75),
      top: Math.round(shape.top! / 0.75),
      mark: shape.textLines?.[0]?.bulletChar,
      highlight: shape.textLines?.[0]?.runs?.[0]?.highlightColor,
    }));
  const pale = 'background:rgba(11,95,255,.12);color:#0B5FFF';
  const [box] = texts(`<span style="${pale};padding:4px 10px">New</span>`);
  assert.deepEqual([box?.text, box?.highlight], ['New', undefined]);
  // The first run starts with "Sales", outside the tag, so this checks that the highlight does not
  // spread to the text before it.
  const [inline] = texts(`<p>Sales <span style="${pale}">rose</span></p>`);
  assert.equal(inline?.highlight, undefined);
  const marked = parseHtmlShapes(slide(`<p><span style="${pale}">rose</span></p>`))
    .shapes as readonly DrawnShape[];
  // A highlight has no transparency here, so the color is mixed with white: red is 0.12 * 11 +
  // 0.88 * 255 = 226 (E2), green 0.12 * 95 + 0.88 * 255 = 236 (EC), and blue stays FF.
  assert.equal(marked[0]?.shape.textLines?.[0]?.runs?.[0]?.highlightColor, '#E2ECFF');
  const items = '<li>One<li>Two<li>Three<li>Four';
  const grid = texts(
    `<ul style="display:grid;grid-template-columns:1fr 1fr;padding-left:40px">${items}</ul>`,
  );
  assert.deepEqual(
    grid.map(({ text, mark }) => [text, mark]),
    ['One', 'Two', 'Three', 'Four'].map(text => [text, '•']),
  );
  // Each column is (1280 - 40) / 2 = 620 px wide, so a distance above 500 proves two columns
  // without fixing the exact place of the text.
  assert.ok(grid[0]!.top === grid[1]!.top && grid[1]!.left > grid[0]!.left + 500);
  assert.ok(grid[2]!.top > grid[1]!.top && grid[2]!.left === grid[0]!.left);
});

test('what rules put before a text is there, in its line or at a place of its own', () => {
  const texts = (css: string) =>
    (parseHtmlShapes(slide('<ul class="done"><li>One<li>Two</ul>', css)).shapes as readonly DrawnShape[]).map(
      ({ text, top }) => [text, top],
    );
  // The space after `\2713` ends the CSS escape and is swallowed; only the second one is left
  // between mark and text.
  const inLine = texts('.done{list-style:none} .done li::before{content:"\\2713  ";color:green}');
  assert.deepEqual(
    inLine.map(([text]) => text),
    ['✓ One\n✓ Two'],
  );
  const apart = texts(
    '.done{list-style:none} .done li{position:relative;padding-left:30px} .done li:before{content:"✓";position:absolute;left:0}',
  );
  assert.deepEqual(apart.map(([text]) => text).toSorted(), ['One\nTwo', '✓', '✓']);
  // Different tops show that each mark stands at its own item rather than both at the corner of
  // the list.
  assert.notEqual(apart[1]![1], apart[2]![1]);
  const bar = boxes(
    slide(
      '<h1>Title</h1>',
      'h1{position:relative;height:40px} h1::after{content:"";position:absolute;left:0;bottom:0;width:80px;height:4px;background:#f00}',
    ),
  );
  // Empty `content` still makes a box if it has a size. Its top is 40 - 4 = 36, and it comes after
  // the title, hence the last entry.
  assert.deepEqual(bar.at(-1), [0, 36, 80, 4]);
});

test('a chart has a size without being told one, and slices have names', () => {
  const chart = `<div data-pptx-chart='{"type":"pie","labels":["a","b"],"series":[{"values":[1,2]}]}'></div>`;
  const [alone] = parseHtmlShapes(slide(chart)).shapes;
  // These are points: 960 by 210 is the full 1280 px by 280 px. Beside a text in a row the width
  // is 390 pt, or 520 px.
  assert.deepEqual([alone?.width, alone?.height], [960, 210]);
  const [, beside] = parseHtmlShapes(slide(`<div style="display:flex"><p>Sales</p>${chart}</div>`)).shapes;
  assert.deepEqual([beside?.width, beside?.height], [390, 210]);
  assert.equal((beside as ChartShape).options.legend, 'b');
});

test('its author hears what keeps a document from being a slide', () => {
  const size = { width: 1280, height: 720 };
  const text = (top: number) =>
    `<p style="position:absolute;left:0;top:${top}px;width:100px;height:50px">Text ${top}</p>`;
  // The texts are 50 px high. Tops of 0 and 20 share 30 px, which is 60% and reported; tops of 0
  // and 40 share 10 px, or 20%, and pass.
  const cases: readonly (readonly [string, readonly RegExp[]])[] = [
    [slide(''), []],
    [slide(text(0) + text(20)), [/^Text overlaps text: "Text 0" and "Text 20" share 60%/]],
    [slide(text(0) + text(40)), []],
    [slide('').replace('1280px', '1280'), [/must define width: 1280px/]],
    [slide('<img src="https://a.com/a.png">'), [/Remote image URLs/]],
    [slide('<canvas id="chart"></canvas>'), [/shows nothing here/]],
    [
      '<div class="slide-container"></div><div class="slide-container"></div><script></script>',
      [/Missing <!DOCTYPE html>/, /exactly one \.slide-container/, /Script tags/],
    ],
  ];
  for (const [html, expected] of cases) {
    const errors = validateOfflineHtmlSlide(html, size);
    // Comparing the count first catches surplus messages, which the loop below would not see, and
    // prints them all. The patterns are then matched in order, so the order of messages matters
    // too.
    assert.equal(errors.length, expected.length, errors.join('\n'));
    for (const [index, error] of expected.entries()) assert.match(errors[index]!, error);
  }
});
