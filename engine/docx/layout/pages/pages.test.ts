/*
 * Lays out small Word documents, written as strings of XML, and checks which lines land on which
 * page and at what height. A body and, where it matters, the properties of the last section go
 * through `pagesOf`; `shown` then gives each page's text as one string, while `pageLines` gives
 * lines with their places. The expected numbers rest on one small page: its text runs from 10 to
 * 110 down and across, and a plain line is 10 high, so ten lines fill it. Measures in the XML are
 * mostly twentieths of a point, so 200 there is 10 here. The tests share no state and can run in
 * any order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import type { WordSection } from '#docx/model/section.ts';
import {
  floating,
  lines,
  margins,
  pagesOf,
  paragraph,
  part,
  run,
  section,
  shown,
  size,
  tableOf,
} from '#test-support/documents/small-pages.ts';
import { columnBoxes } from './column-boxes.ts';

test('columns end where the rules of their paragraphs let them', () => {
  // Each case holds its name, the body and the text of each page. Eight lines of `a` leave room
  // for two more. Of three `b` lines, two would leave `b3` alone and one would leave `b1` alone,
  // so all three go over; four can part as two and two. A blank behind `a10` is the line of the
  // break itself, which has no text but still stands on the full page. In the last case 9 lines
  // leave 10, and `b1` needs 20 of space and 10 of its own.
  const cases: [string, string, string[]][] = [
    ['a single line goes along', lines('a', 8) + lines('b', 3), ['a1 a2 a3 a4 a5 a6 a7 a8', 'b1 b2 b3']],
    ['two lines stay and two go', lines('a', 8) + lines('b', 4), ['a1 a2 a3 a4 a5 a6 a7 a8 b1 b2', 'b3 b4']],
    [
      'unless nobody minds',
      lines('a', 8) + lines('b', 3, '<w:widowControl w:val="0"/>'),
      ['a1 a2 a3 a4 a5 a6 a7 a8 b1 b2', 'b3'],
    ],
    [
      'kept lines go together',
      lines('a', 8) + lines('b', 5, '<w:keepLines/>'),
      ['a1 a2 a3 a4 a5 a6 a7 a8', 'b1 b2 b3 b4 b5'],
    ],
    [
      'a heading goes with its text',
      lines('a', 8) + lines('h', 1, '<w:keepNext/>') + lines('b', 3),
      ['a1 a2 a3 a4 a5 a6 a7 a8', 'h1 b1 b2 b3'],
    ],
    [
      'a long one leaves its last lines to what it is kept with',
      lines('a', 3) + lines('h', 6, '<w:keepNext/>') + lines('b', 3),
      ['a1 a2 a3 h1 h2 h3 h4', 'h5 h6 b1 b2 b3'],
    ],
    [
      'a heading goes with its table',
      lines('a', 8) +
        lines('h', 1, '<w:keepNext/>') +
        tableOf([[lines('r', 2, '<w:keepLines/>')]]) +
        lines('b', 1),
      ['a1 a2 a3 a4 a5 a6 a7 a8', 'h1 r1 r2 b1'],
    ],
    [
      'merged cells go on with their rows',
      lines('a', 6) +
        tableOf([
          [`<w:tcPr><w:vMerge w:val="restart"/></w:tcPr>${lines('m', 7)}`, lines('r', 1)],
          ['<w:tcPr><w:vMerge/></w:tcPr><w:p/>', lines('s', 1)],
          ['<w:tcPr><w:vMerge/></w:tcPr><w:p/>', lines('t', 1)],
        ]) +
        lines('b', 1),
      ['a1 a2 a3 a4 a5 a6 m1 m2 m3 m4 r1 s1 t1', 'm5 m6 m7 b1'],
    ],
    [
      'a break in the middle',
      `<w:p>${run('one')}<w:r><w:br w:type="page"/></w:r>${run('two')}</w:p>`,
      ['one', 'two'],
    ],
    [
      'a break behind a full page',
      `${lines('a', 10)}<w:p><w:r><w:br w:type="page"/></w:r></w:p>${paragraph('z')}`,
      ['a1 a2 a3 a4 a5 a6 a7 a8 a9 a10 ', 'z'],
    ],
    [
      'a break at the very end',
      `${paragraph('a')}<w:p>${run('b')}<w:r><w:br w:type="page"/></w:r></w:p>`,
      ['a b', ''],
    ],
    [
      'a section that ends behind a break',
      `<w:p>${run('a')}<w:r><w:br w:type="page"/></w:r></w:p><w:p><w:pPr>${section()}</w:pPr></w:p>${paragraph('z')}`,
      ['a', 'z'],
    ],
    [
      'a break on a full page, kept with the next paragraph',
      `${lines('a', 10)}<w:p><w:pPr><w:keepNext/></w:pPr><w:r><w:br w:type="page"/></w:r></w:p>${paragraph('z')}`,
      ['a1 a2 a3 a4 a5 a6 a7 a8 a9 a10 ', 'z'],
    ],
    [
      'space above',
      lines('a', 9) + lines('b', 1, '<w:spacing w:before="400"/>'),
      ['a1 a2 a3 a4 a5 a6 a7 a8 a9', 'b1'],
    ],
  ];
  // Whole lists are compared, so a surplus empty page fails a case as well.
  for (const [name, body, expected] of cases) assert.deepEqual(shown(pagesOf(body)), expected, name);
});

test('a page between two section breaks can be written on', () => {
  // The type stands with the section that this empty paragraph ends, and says how that section
  // begins, not how the next one does.
  const ends = (type: string) => `<w:p><w:pPr>${section('', type)}</w:pPr></w:p>`;
  const linesOn = (type: string) => {
    const pages = pagesOf(paragraph('a') + ends('nextPage') + ends(type) + paragraph('z'));
    // Lines are counted instead of text, because an empty paragraph's line would not show in the
    // text.
    return Array.from({ length: pages.count }, (_, page) => pageLines(pages.page(page)).length);
  };
  // The middle section holds nothing but its own end. On a page of its own that paragraph takes a
  // line; where the section goes on below `a`, it takes none, and the first page keeps its single
  // line.
  assert.deepEqual(linesOn('nextPage'), [1, 1, 1]);
  assert.deepEqual(linesOn('continuous'), [1, 1]);
});

test('below a table that ends a section, its page can be written on where it has room', () => {
  const end = `<w:p><w:pPr>${section()}</w:pPr></w:p>`;
  const linesOn = (rows: number) => {
    const pages = pagesOf(
      tableOf(Array.from({ length: rows }, () => [paragraph('c')])) + end + paragraph('z'),
    );
    return Array.from({ length: pages.count }, (_, page) => pageLines(pages.page(page)).length);
  };
  // Three rows leave room, so the section's empty last paragraph adds a fourth line. Ten rows fill
  // the page: the paragraph then finds no place and is passed over, since giving it a page would
  // put an empty one before `z`.
  assert.deepEqual(linesOn(3), [4, 1]);
  assert.deepEqual(linesOn(10), [10, 1]);
});

test('a chain of kept paragraphs that is longer than a page is laid out as if nothing kept it', () => {
  const chain = Array.from({ length: 25 }, (_, index) => paragraph(`p${index}`, '<w:keepNext/>')).join('');
  // Every paragraph at the top of a column belongs to the chain so far, so nothing is held back
  // for what follows. The 25 paragraphs of one word each therefore fill pages of 10, 10 and 5.
  assert.deepEqual(
    shown(pagesOf(chain)).map(page => page.split(' ').length),
    [10, 10, 5],
  );
});

test('whatever is higher than a page comes to an end', () => {
  // 4000 twentieths are 200 points, twice the height of the text area. No such line ever fits, so
  // an empty column has to take one by force, which gives one page for each of the three.
  const high = '<w:spacing w:line="4000" w:lineRule="exact"/>';
  const row = `<w:tr><w:trPr><w:cantSplit/></w:trPr><w:tc>${lines('c', 25)}</w:tc></w:tr>`;
  const table = `<w:tbl><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid>${row}</w:tbl>`;
  assert.equal(pagesOf(lines('a', 3, high)).count, 3);
  // Here and for the high header only an upper bound is checked: what counts is that the layout
  // moves forward on each page and ends, not where it divides the row.
  assert(pagesOf(table + paragraph('end')).count <= 4);
  // Twenty lines make a header of 200, higher than the page itself, and leave the body next to no
  // height.
  const header1 = part('hdr', lines('h', 20));
  const shows = section('<w:headerReference w:type="default" r:id="header1"/>').replace(
    '<w:type',
    '<w:x/><w:type',
  );
  // Even then each page takes at least one line, so three lines need three pages at most.
  assert(pagesOf(lines('a', 3), shows, { header1 }).count <= 3);
});

test('sections begin on a page, below the text, in columns that end alike', () => {
  const two = '<w:cols w:num="2" w:space="0"/>';
  const narrow = Array.from({ length: 6 }, (_, index) => paragraph(`n${index + 1}`)).join('');
  // Three sections share the page: two lines across its full width, seven paragraphs in two
  // columns, and one line below them.
  const body = `${lines('a', 2, section())}${narrow}${paragraph('end', section(two, 'continuous'))}${lines('b', 1)}`;
  const pages = pagesOf(body, section('', 'continuous'));
  assert.deepEqual(shown(pages), ['a1 a2 n1 n2 n3 n4 n5 n6 end b1']);
  const heights = pageLines(pages.page(0)).map(line => [line.x, line.y]);
  // The columns are 50 wide, at 10 and 60. Seven lines part as four and three, so the lowest end
  // at which all of them fit is 30 + 4 × 10 = 70, and `b1` begins there.
  assert.deepEqual(heights.slice(2), [
    [10, 30],
    [10, 40],
    [10, 50],
    [10, 60],
    [60, 30],
    [60, 40],
    [60, 50],
    [10, 70],
  ]);
  // 480 stands for double spacing, as 240 is a single line. Such lines have a blank foot, which
  // may hang over a column's end; the four of them must still part as two and two, with `e` back
  // at the left edge.
  const double = '<w:spacing w:line="480" w:lineRule="auto"/>';
  const spaced = ['a', 'b', 'c'].map(text => paragraph(text, double)).join('');
  const last = paragraph('d', double + section(two)) + paragraph('e');
  assert.deepEqual(
    pageLines(pagesOf(spaced + last, section('', 'continuous')).page(0)).map(({ x }) => x),
    [10, 10, 60, 60, 10],
  );
  // A section of type `nextColumn` stays on the page and begins at the top of the column behind
  // the last one used: `b` stands at 60, level with `a`.
  const beside = paragraph('a', section(two)) + paragraph('b');
  const besides = pageLines(pagesOf(beside, section(two, 'nextColumn')).page(0));
  assert.deepEqual(
    besides.map(line => [line.x, line.y]),
    [
      [10, 10],
      [60, 10],
    ],
  );
  const page = { width: 120, height: 120, top: 10, right: 10, bottom: 10, left: 10, header: 0, footer: 0 };
  const thirteen = { columns: { count: 13, gap: 0 } } as WordSection;
  // With no gap, thirteen columns could share the width of 100, but the count is refused with an
  // error instead of giving boxes.
  assert.throws(() => columnBoxes(page, thirteen), /Invalid Word column geometry/);
});

test('in lines that run down the page, East Asian letters stand upright', () => {
  const pages = pagesOf(paragraph('ab 日本。'), section('<w:textDirection w:val="tbRl"/>'));
  const letters = pages.scene(0).primitives.flatMap(each => {
    // Blank text is dropped, so the space between the two scripts doesn't show up in the list.
    const text = each.kind === 'text' ? each.text.trim() : '';
    return text === '' ? [] : [[text, each.transform?.rotation]];
  });
  assert.deepEqual(letters, [
    ['ab', 90],
    ['日', 0],
    ['本', 0],
    ['。', 0],
  ]);
});

test('a negative margin is exact; others give way to the header', () => {
  const header1 = part('hdr', lines('h', 4));
  const at = (top: number) => {
    const last = `<w:sectPr><w:headerReference w:type="default" r:id="header1"/>${size}${margins(top)}</w:sectPr>`;
    const pages = pagesOf(lines('a', 1), last, { header1 });
    // Lines of headers and footers carry a `story`; the first line without one is the body's.
    return pageLines(pages.page(0)).find(line => !line.story)!.y;
  };
  // The header is 40 high. A margin of 10 gives way to it and text begins at 40; one of 50 is
  // already clear of it; the negative one holds as 10 exactly, and the text runs over the header.
  assert.deepEqual([at(200), at(1000), at(-200)], [40, 50, 10]);
});

test('what is framed in a footer stands beside its text and takes no room', () => {
  const frame = '<w:framePr w:wrap="around" w:vAnchor="text" w:hAnchor="margin" w:xAlign="right"/>';
  const table = tableOf([[paragraph('7')]]).replace(
    '<w:tblPr>',
    '<w:tblPr><w:tblpPr w:vertAnchor="text" w:horzAnchor="page" w:tblpX="1000" w:tblpY="1"/>',
  );
  // The frame ends at the right margin, 110, and its digit begins at 105. The table stands 50 from
  // the page's edge, with its text 5 further in.
  for (const [framed, x] of [
    [paragraph('7', frame), 105],
    [table, 55],
  ] as const) {
    const footer1 = part('ftr', framed + paragraph('foot'));
    const last = section('<w:footerReference w:type="default" r:id="footer1"/>');
    const pages = pagesOf(lines('a', 1), last, { footer1 });
    const [beside, text, ...others] = pageLines(pages.page(0)).filter(line => line.story);
    assert.equal(others.length, 0);
    assert.deepEqual([text!.x, Math.round(beside!.x)], [10, x]);
    // The table's offset of 1 is a twentieth of a point, so the heights can't be compared for
    // equality.
    assert(Math.abs(beside!.y - text!.y) < 0.1);
  }
});

test('text keeps clear of what floats in the header', () => {
  const first = (wrap: string, height: number) => {
    const header1 = part('hdr', `<w:p>${floating(120, height, wrap, { from: 'page' })}</w:p>`);
    const last = section('<w:headerReference w:type="default" r:id="header1"/>');
    const pages = pagesOf(lines('a', 2), last, { header1 });
    return pageLines(pages.page(0)).find(line => !line.story)!.y;
  };
  // The object hangs from the page's top edge, so its foot is at 50, where text begins if it may
  // not stand beside it. Without wrapping the text keeps to the margin at 10.
  assert.deepEqual([first('wrapTopAndBottom', 50), first('wrapNone', 50)], [50, 10]);
  // Nothing would be left for text.
  assert.equal(first('wrapTopAndBottom', 120), 10);
});

test('text makes room only for objects whose paragraph stands on the same page', () => {
  const anchored = `<w:p>${floating(60, 30, 'wrapSquare', { from: 'page' })}${run('b'.repeat(48))}</w:p>`;
  const tops = (above: number) => {
    const pages = pagesOf(lines('a', above) + anchored);
    // The slice keeps the test from asking for a second page where there is only one.
    return [0, 1].slice(0, pages.count).map(page => pageLines(pages.page(page))[0]!.y);
  };
  // The object covers the top of the page that holds its paragraph. After five lines that is the
  // first page, whose text moves down to 30 although it comes before the anchor. After eight the
  // paragraph goes over, so the first page begins at 10 as usual and the second at 30.
  assert.deepEqual([tops(5), tops(8)], [[30], [10, 30]]);
});

test('text leaves no room for an object that goes to the next page', () => {
  const anchored = `<w:p>${floating(60, 30, 'wrapSquare', { y: -20 })}${run('own')}</w:p>`;
  const widths = (above: number) =>
    shown(pagesOf(lines('a', above) + anchored)).map(page => page.split(' ').length);
  // The object reaches 20 above its anchor, into the lines before it. After six lines everything
  // fits on one page. After eight, `own` goes over with its object, and all eight lines must stay:
  // a gap held for the object would drive some of them out.
  assert.deepEqual([widths(6), widths(8)], [[7], [8, 1]]);
});

test('line numbers that begin anew on each page go on from section to section', () => {
  const numbered = section('<w:lnNumType w:countBy="1" w:restart="newPage"/>', 'continuous');
  const body = `${paragraph('a')}<w:p><w:pPr>${numbered}</w:pPr>${run('b')}</w:p>${paragraph('c')}`;
  const { primitives } = pagesOf(body, numbered).scene(0);
  const texts = primitives.flatMap(each => (each.kind === 'text' ? [each.text] : []));
  // The body is letters only, so any text with a digit is a line number.
  assert.deepEqual(
    texts.filter(text => /\d/.test(text)),
    ['1', '2', '3'],
  );
});

test('a tight line stays above the object below it', () => {
  const tight = paragraph('above', '<w:spacing w:line="216" w:lineRule="auto"/>');
  const pages = pagesOf(`${tight}<w:p>${floating(100, 30, 'wrapTopAndBottom')}${run('below')}</w:p>`);
  assert.deepEqual(
    pageLines(pages.page(0)).map(({ y }) => y),
    [10, 49],
  );
});

test('the space above a first paragraph stays where columns are made equally high', () => {
  const two = '<w:cols w:num="2" w:space="0"/>';
  const first = paragraph('a', '<w:spacing w:before="200"/>') + paragraph('b') + paragraph('c');
  const top = (more: string, last: string) => pageLines(pagesOf(first + more, last).page(0))[0]!.y;
  const ended = paragraph('d', section(two)) + paragraph('e');
  // The 200 above `a` are 10 points, so its line stands at 20. Making columns equally high fills
  // them again and again, and each try has to start with the state from before the first one;
  // otherwise the space would be lost once a try had entered the second column.
  assert.deepEqual([top('', section(two)), top(ended, section('', 'continuous'))], [20, 20]);
});

test('rows break over pages, and heading rows stand above each part', () => {
  const row = (text: string, more = '') => `<w:tr><w:trPr>${more}</w:trPr><w:tc>${text}</w:tc></w:tr>`;
  const table = (rows: string) => `<w:tbl><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid>${rows}</w:tbl>`;
  const heading = row(paragraph('head'), '<w:tblHeader/>');
  // The heading and seven lines leave two places, which `b1` and `b2` take. The heading is
  // repeated above the rest.
  assert.deepEqual(
    shown(pagesOf(table(heading + row(lines('a', 7)) + row(lines('b', 4))) + paragraph('z'))),
    ['head a1 a2 a3 a4 a5 a6 a7 b1 b2', 'head b3 b4 z'],
  );
  // Seven and four lines are one too many, and a row that can't split goes over whole.
  assert.deepEqual(shown(pagesOf(table(row(lines('a', 7)) + row(lines('b', 4), '<w:cantSplit/>')))), [
    'a1 a2 a3 a4 a5 a6 a7',
    'b1 b2 b3 b4',
  ]);
  // A heading goes on with the first lines below it.
  assert.deepEqual(shown(pagesOf(lines('a', 8) + table(heading + row(lines('b', 2))) + paragraph('z'))), [
    'a1 a2 a3 a4 a5 a6 a7 a8',
    'head b1 b2 z',
  ]);
  // Only the first paragraph of a cell minds single lines.
  assert.deepEqual(
    shown(pagesOf(table(row(lines('a', 3) + lines('b', 3) + lines('c', 3) + lines('d', 3))))),
    ['a1 a2 a3 b1 b2 b3 c1 c2 c3 d1', 'd2 d3'],
  );
  // A heading in a cell goes with the first line below it, unless all of the cell is kept together.
  const headed = (rest: string) => table(row(lines('a', 9) + lines('h', 1, '<w:keepNext/>') + rest));
  // `h1` would fit as the tenth line, but no line of `b` would stand below it.
  assert.deepEqual(shown(pagesOf(headed(lines('b', 2)))), ['a1 a2 a3 a4 a5 a6 a7 a8 a9', 'h1 b1 b2']);
  // Twelve lines can't stay together on any page, so the wish to keep them is dropped and the row
  // is divided.
  const chain = lines('a', 12).replaceAll('<w:pPr>', '<w:pPr><w:keepNext/>');
  assert.equal(shown(pagesOf(table(row(chain)))).length, 2);
  // The last row on a page has room for the line below it.
  const lined = '<w:tblPr><w:tblBorders><w:insideH w:val="single" w:sz="48"/></w:tblBorders></w:tblPr>';
  // A border's size is in eighths of a point, so 48 is 6. Eight lines, a border and `b1` take 96
  // of the 100, but the border below `b1` would end at 102, so that row goes over.
  const ten = table(row(lines('a', 8)) + row(lines('b', 1)) + row(lines('c', 1))).replace(
    '<w:tbl>',
    `<w:tbl>${lined}`,
  );
  assert.deepEqual(shown(pagesOf(ten)), ['a1 a2 a3 a4 a5 a6 a7 a8', 'b1 c1']);
  // Blank room at a row's foot isn't divided.
  const high = row(lines('b', 2), '<w:trHeight w:val="800"/>');
  // The row is at least 40 high and only 30 is left. Its two lines would fit there, yet the row
  // goes over as a whole.
  assert.deepEqual(shown(pagesOf(table(row(lines('a', 7)) + high))), ['a1 a2 a3 a4 a5 a6 a7', 'b1 b2']);
});

test('text stands where its section puts it on a page that it doesn’t fill', () => {
  const text = ['a', 'b', 'c', 'd', 'e'].map(name => lines(name, 3, '<w:keepLines/>')).join('');
  const tops = (align: string) => {
    const pages = pagesOf(text, section(`<w:vAlign w:val="${align}"/>`));
    // Only the first line of each paragraph is listed, so three numbers stand for nine lines.
    return [0, 1].map(page =>
      pageLines(pages.page(page)).flatMap(({ placed, y }) => (placed.first ? [Math.round(y)] : [])),
    );
  };
  // The first page holds three paragraphs, 90 of 100, and the second two, 60. Centred text moves
  // down by half of what is left, 5 and 20; text at the bottom by all of it, 10 and 40. For
  // `both`, the first page's 10 is shared by the two gaps between its paragraphs: 10, 45, 80.
  const cases: [string, number[][]][] = [
    [
      'top',
      [
        [10, 40, 70],
        [10, 40],
      ],
    ],
    [
      'center',
      [
        [15, 45, 75],
        [30, 60],
      ],
    ],
    [
      'bottom',
      [
        [20, 50, 80],
        [50, 80],
      ],
    ],
    // Only full pages reach from edge to edge.
    [
      'both',
      [
        [10, 45, 80],
        [10, 40],
      ],
    ],
  ];
  for (const [align, expected] of cases) assert.deepEqual(tops(align), expected, align);
});

test('the box around a paragraph is closed where a page ends, and opened again on the next one', () => {
  const sides = ['top', 'left', 'bottom', 'right'].map(side => `<w:${side} w:val="single" w:sz="8"/>`);
  const box = `<w:pBdr>${sides.join('')}</w:pBdr>`;
  const pages = pagesOf(lines('a', 5) + lines('b', 4, box) + lines('b', 4, box));
  // Each edge is named with the first two letters of its line, so the list tells which line
  // carries it.
  const edges = [0, 1].map(page =>
    pageLines(pages.page(page)).flatMap(({ placed: { frame, line } }) => [
      ...(frame?.top ? [`top ${line.runs[0]!.text.slice(0, 2)}`] : []),
      ...(frame?.bottom ? [`bottom ${line.runs[0]!.text.slice(0, 2)}`] : []),
    ]),
  );
  // Both paragraphs have the same borders and would share one box on a single page. Here nine
  // lines leave one place, the second paragraph goes over, and the box gets a bottom edge at `b4`
  // and a new top edge overleaf.
  assert.deepEqual(edges, [
    ['top b1', 'bottom b4'],
    ['top b1', 'bottom b4'],
  ]);
});
