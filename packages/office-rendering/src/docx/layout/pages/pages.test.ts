/*
 * Builds small Word files from strings of XML, lays them out and checks which lines come to stand
 * on which page, or at what height. The helpers nest: runs go into paragraphs, these into a body,
 * and `pagesOf` packs it with styles and the last section's properties, parses it and lays it out
 * with a simple measurer. `shown` then reduces each page to the names of its lines. As a page
 * holds ten lines of equal height, the expected breaks can be counted by hand.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import type { WordSection } from '#docx/model/section.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import {
  contentTypes,
  type Parts,
  relationships,
  wordFile,
  wordNamespaces,
} from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { columnBoxes } from './column-boxes.ts';

/** A page whose text area is 100 points wide and holds ten lines of 10 points; a letter is 5 points wide. */
const size = '<w:pgSz w:w="2400" w:h="2400"/>';
/**
 * Lengths are in twentieths of a point: of 2400, margins of 200 on both sides leave 2000, which is
 * 100 points.
 */
const margins = (top: number, bottom = 200, more = '') =>
  `<w:pgMar w:top="${top}" w:right="200" w:bottom="${bottom}" w:left="200" w:header="0" w:footer="0" ${more}/>`;
/**
 * Passed to `pagesOf` it describes the last section; put among a paragraph's properties it ends a
 * section at that paragraph.
 */
const section = (inner = '', type = 'nextPage') =>
  `<w:sectPr><w:type w:val="${type}"/>${size}${margins(200)}${inner}</w:sectPr>`;

/**
 * Spaces must be preserved, or the blanks at the ends of a run could be lost.
 */
const run = (text: string, more = '') => `<w:r>${more}<w:t xml:space="preserve">${text}</w:t></w:r>`;
const paragraph = (text: string, properties = '') => `<w:p><w:pPr>${properties}</w:pPr>${run(text)}</w:p>`;
/** A paragraph of as many lines as words; each word fills its line. */
const lines = (name: string, count: number, properties = '') =>
  paragraph(
    Array.from({ length: count }, (_, index) => `${name}${index + 1}`.padEnd(15, '_')).join(' '),
    properties,
  );

/**
 * Cells are given as finished XML and may begin with their own properties. The first row decides
 * on the number of columns, each of them 100 points wide.
 */
const tableOf = (rows: readonly (readonly string[])[]) =>
  `<w:tbl><w:tblPr><w:tblLayout w:type="fixed"/></w:tblPr><w:tblGrid>${rows[0]!.map(() => '<w:gridCol w:w="2000"/>').join('')}</w:tblGrid>${rows
    .map(cells => `<w:tr>${cells.map(cell => `<w:tc>${cell}</w:tc>`).join('')}</w:tr>`)
    .join('')}</w:tbl>`;

/**
 * The size is in half points, so 20 gives letters of 10 points.
 */
const styles = `<w:styles ${wordNamespaces}><w:docDefaults><w:rPrDefault><w:rPr><w:sz w:val="20"/></w:rPr></w:rPrDefault></w:docDefaults></w:styles>`;

/**
 * `extra` adds parts to the file, and each also needs its relationship in `links` and its content
 * type in `types`. The callback turns true past 20 pages, more than any case here should come to.
 */
function pagesOf(body: string, last = section(), extra: Parts = {}, links = {}, types = {}): WordPages {
  const file = wordFile(body + last, {
    '[Content_Types].xml': contentTypes({
      'word/document.xml': 'wordprocessingml.document.main',
      'word/styles.xml': 'wordprocessingml.styles',
      ...types,
    }),
    'word/_rels/document.xml.rels': relationships({ rId1: ['styles', 'styles.xml'], ...links }),
    'word/styles.xml': styles,
    ...extra,
  });
  const pages = new WordPages(parseDocx(file), simpleMeasurer);
  pages.layOut(() => pages.count > 20);
  return pages;
}

/** The first letters of each line, page by page; those of notes, headers and footers behind their kind. */
const shown = (pages: WordPages): string[] =>
  Array.from({ length: pages.count }, (_, page) =>
    pageLines(pages.page(page))
      .map(({ placed, story }) => {
        // Cuts the text at the first underscore, which only fills up the line, and at line ends
        // and placeholders of objects. A line 'a1_____________' is shown as 'a1'.
        const text = placed.line.runs.map(piece => piece.text).join('');
        return `${story ? `${story.kind}:` : ''}${/^[^_\n\ufffc]*/.exec(text)![0]!.trim()}`;
      })
      .join(' '),
  );

// Mostly eight or nine lines fill the page first, so that the paragraph in question meets its end.
// Of three lines two would still fit, but the third would then stand alone, and moving one more
// would leave a single line behind: all three go.
test('columns end where the rules of their paragraphs let them', () => {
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
      'space above',
      lines('a', 9) + lines('b', 1, '<w:spacing w:before="400"/>'),
      ['a1 a2 a3 a4 a5 a6 a7 a8 a9', 'b1'],
    ],
  ];
  // The name goes along as the message, as otherwise a failure wouldn't tell which case it was.
  for (const [name, body, expected] of cases) assert.deepEqual(shown(pagesOf(body)), expected, name);
});

// Each of the 25 paragraphs has one line and wants to stay with the next. As no page can hold them
// together, they fill the pages by tens.
test('a chain of kept paragraphs that is longer than a page is laid out as if nothing kept it', () => {
  const chain = Array.from({ length: 25 }, (_, index) => paragraph(`p${index}`, '<w:keepNext/>')).join('');
  assert.deepEqual(
    shown(pagesOf(chain)).map(page => page.split(' ').length),
    [10, 10, 5],
  );
});

test('whatever is higher than a page comes to an end', () => {
  // Each line is exactly 200 points high, twice the height of the text area, so each takes a page
  // for itself.
  const high = '<w:spacing w:line="4000" w:lineRule="exact"/>';
  // The row has 25 lines and mustn't be split, though a page holds only ten.
  const row = `<w:tr><w:trPr><w:cantSplit/></w:trPr><w:tc>${lines('c', 25)}</w:tc></w:tr>`;
  const table = `<w:tbl><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid>${row}</w:tbl>`;
  assert.equal(pagesOf(lines('a', 3, high)).count, 3);
  // What counts is that the layout ends, so only an upper bound is checked, not the exact breaks.
  assert(pagesOf(table + paragraph('end')).count <= 4);
  // Twenty lines make the header 200 points high, more than the whole paper with its 120.
  const deepHeader = { 'word/header1.xml': `<w:hdr ${wordNamespaces}>${lines('h', 20)}</w:hdr>` };
  const links = { rId2: ['header', 'header1.xml'] };
  const types = { 'word/header1.xml': 'wordprocessingml.header' };
  const shows = section('<w:headerReference w:type="default" r:id="rId2"/>').replace(
    '<w:type',
    '<w:x/><w:type',
  );
  // However little room the header leaves, each page has to take at least one of the three lines.
  assert(pagesOf(lines('a', 3), shows, deepHeader, links, types).count <= 3);
});

test('sections begin on a page, below the text, in columns that end alike', () => {
  // Two columns without a gap are 50 points wide each, which is why the paragraphs in them are so
  // short.
  const two = '<w:cols w:num="2" w:space="0"/>';
  const narrow = Array.from({ length: 6 }, (_, index) => paragraph(`n${index + 1}`)).join('');
  // Three sections follow each other: two full lines, seven short paragraphs in two columns, and
  // one line below. The last two are continuous, so everything stays on one page.
  const body = `${lines('a', 2, section())}${narrow}${paragraph('end', section(two, 'continuous'))}${lines('b', 1)}`;
  const pages = pagesOf(body, section('', 'continuous'));
  assert.deepEqual(shown(pages), ['a1 a2 n1 n2 n3 n4 n5 n6 end b1']);
  const heights = pageLines(pages.page(0)).map(line => [line.x, line.y]);
  // Without the first two lines, the columns begin at 30. Seven lines are shared out as four and
  // three, with the second column at x 60, and the last section begins at 70, below the longer
  // column.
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
  const page = { width: 120, height: 120, top: 10, right: 10, bottom: 10, left: 10, header: 0, footer: 0 };
  const thirteen = { columns: { count: 13, gap: 0 } } as WordSection;
  // Thirteen columns are refused with an error, even with no gaps between them.
  assert.throws(() => columnBoxes(page, thirteen), /Invalid Word column geometry/);
});

test('in lines that run down the page, East Asian letters stand upright', () => {
  const pages = pagesOf(paragraph('ab 日本。'), section('<w:textDirection w:val="tbRl"/>'));
  // Pieces that hold nothing but blanks are left out, so that only visible letters are compared.
  const letters = pages.scene(0).primitives.flatMap(each => {
    const text = each.kind === 'text' ? each.text.trim() : '';
    return text === '' ? [] : [[text, each.transform?.rotation]];
  });
  // Latin letters are turned with the line by 90 degrees. East Asian ones come one by one without
  // rotation, the full stop included.
  assert.deepEqual(letters, [
    ['ab', 90],
    ['日', 0],
    ['本', 0],
    ['。', 0],
  ]);
});

// The header is four lines or 40 points high and begins at the paper's edge. A margin of 10 points
// gives way to it and the text begins at 40; one of 50 has room enough; one of minus 10 is taken
// as 10, and the text overlaps the header.
test('a negative margin is exact; others give way to the header', () => {
  const header = { 'word/header1.xml': `<w:hdr ${wordNamespaces}>${lines('h', 4)}</w:hdr>` };
  const links = { rId2: ['header', 'header1.xml'] };
  const types = { 'word/header1.xml': 'wordprocessingml.header' };
  const at = (top: number) => {
    const last = `<w:sectPr><w:headerReference w:type="default" r:id="rId2"/>${size}${margins(top)}</w:sectPr>`;
    const pages = pagesOf(lines('a', 1), last, header, links, types);
    // Lines without a story belong to the body, so this is the height at which the text begins.
    return pageLines(pages.page(0)).find(line => !line.story)!.y;
  };
  assert.deepEqual([at(200), at(1000), at(-200)], [40, 50, 10]);
});

test('text keeps clear of what floats in the header', () => {
  // Drawings are measured in units of which 12700 make a point.
  const emu = (points: number) => points * 12700;
  // A filled rectangle as wide as the paper, anchored to its upper left corner, so that no text
  // fits beside it.
  const shape = (wrap: string, height: number) =>
    `<w:p><w:r><w:drawing><wp:anchor xmlns:wp="http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing" relativeHeight="1"><wp:positionH relativeFrom="page"><wp:posOffset>0</wp:posOffset></wp:positionH><wp:positionV relativeFrom="page"><wp:posOffset>0</wp:posOffset></wp:positionV><wp:extent cx="${emu(120)}" cy="${emu(height)}"/><wp:${wrap}/><wp:docPr id="1" name="a"/><a:graphic xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"><a:graphicData uri="http://schemas.microsoft.com/office/word/2010/wordprocessingShape"><wps:wsp xmlns:wps="http://schemas.microsoft.com/office/word/2010/wordprocessingShape"><wps:spPr><a:prstGeom prst="rect"/><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill></wps:spPr><wps:bodyPr/></wps:wsp></a:graphicData></a:graphic></wp:anchor></w:drawing></w:r></w:p>`;
  const first = (wrap: string, height: number) => {
    const header = { 'word/header1.xml': `<w:hdr ${wordNamespaces}>${shape(wrap, height)}</w:hdr>` };
    const types = { 'word/header1.xml': 'wordprocessingml.header' };
    const last = section('<w:headerReference w:type="default" r:id="rId2"/>');
    const pages = pagesOf(lines('a', 2), last, header, { rId2: ['header', 'header1.xml'] }, types);
    return pageLines(pages.page(0)).find(line => !line.story)!.y;
  };
  // Text that must stay above or below the shape begins at its lower edge, 50. Without wrapping it
  // stays at the margin, 10.
  assert.deepEqual([first('wrapTopAndBottom', 50), first('wrapNone', 50)], [50, 10]);
  // Nothing would be left for text.
  assert.equal(first('wrapTopAndBottom', 120), 10);
});

/**
 * The ids count from 1 in the order of the texts, and `mark` refers to a note by the same number.
 */
const notesPart = (texts: readonly string[]) =>
  `<w:footnotes ${wordNamespaces}>${texts.map((text, index) => `<w:footnote w:id="${index + 1}">${text}</w:footnote>`).join('')}</w:footnotes>`;
const mark = (id: number) => `<w:r><w:footnoteReference w:id="${id}"/></w:r>`;

test('notes stand below the text that refers to them, and go on overleaf', () => {
  const withNotes = (body: string, notes: readonly string[], options = '') =>
    shown(
      pagesOf(
        body,
        `<w:sectPr>${options}${size}${margins(200)}</w:sectPr>`,
        { 'word/footnotes.xml': notesPart(notes) },
        { rId2: ['footnotes', 'footnotes.xml'] },
        { 'word/footnotes.xml': 'wordprocessingml.footnotes' },
      ),
    );
  // Turns off the rule against single lines, so that only the room decides where text and notes
  // break.
  const plain = '<w:widowControl w:val="0"/>';
  const noted = `<w:p>${run('x')}${mark(1)}</w:p>`;
  // Six lines of text and two of the note make eight, not ten: the separator above the notes needs
  // room as well.
  assert.deepEqual(withNotes(lines('a', 4) + noted + lines('b', 9, plain), [lines('n', 2)]), [
    'a1 a2 a3 a4 x1 b1 note:n1 note:n2',
    'b2 b3 b4 b5 b6 b7 b8 b9',
  ]);
  // The note is too long for the page but has to begin beside its reference. It takes the room
  // that is left, which sends 'z' overleaf, and its last three lines follow there.
  assert.deepEqual(withNotes(lines('a', 4) + noted + paragraph('z'), [lines('n', 6, plain)]), [
    'a1 a2 a3 a4 x1 note:n1 note:n2 note:n3',
    'z note:n4 note:n5 note:n6',
  ]);
  // A reference inside a table cell must bring its note to the page just like one in a paragraph.
  const table = `<w:tbl><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid><w:tr><w:tc>${noted}</w:tc></w:tr></w:tbl>`;
  assert.deepEqual(withNotes(table + paragraph('z') + paragraph('y'), [lines('n', 1)]), ['x1 z y note:n1']);
  const marked = (id: number) => `<w:p>${run('x')}${mark(id)}</w:p>`;
  const numbered = `<w:p><w:r><w:footnoteRef/></w:r>${run('n')}</w:p>`;
  const anew = '<w:footnotePr><w:numFmt w:val="upperLetter"/><w:numRestart w:val="eachPage"/></w:footnotePr>';
  // Numbers are capital letters that begin again on each page, so the third note is called A once
  // more, both at its reference and in the note itself.
  assert.deepEqual(
    withNotes(marked(1) + marked(2) + lines('a', 8) + marked(3), [numbered, numbered, numbered], anew),
    ['xA xB a1 a2 a3 a4 note:An note:Bn', 'a5 a6 a7 a8 xA note:An'],
  );
});

test('rows break over pages, and heading rows stand above each part', () => {
  const row = (text: string, more = '') => `<w:tr><w:trPr>${more}</w:trPr><w:tc>${text}</w:tc></w:tr>`;
  const table = (rows: string) => `<w:tbl><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid>${rows}</w:tbl>`;
  const heading = row(paragraph('head'), '<w:tblHeader/>');
  // The heading, seven lines and two of the next row fill the first page. The row's other two
  // lines go on overleaf below a repeated heading.
  assert.deepEqual(
    shown(pagesOf(table(heading + row(lines('a', 7)) + row(lines('b', 4))) + paragraph('z'))),
    ['head a1 a2 a3 a4 a5 a6 a7 b1 b2', 'head b3 b4 z'],
  );
  // Seven and four lines are one too many for the page. As the second row mustn't be split, it
  // moves as a whole and leaves three lines empty.
  assert.deepEqual(shown(pagesOf(table(row(lines('a', 7)) + row(lines('b', 4), '<w:cantSplit/>')))), [
    'a1 a2 a3 a4 a5 a6 a7',
    'b1 b2 b3 b4',
  ]);
});
