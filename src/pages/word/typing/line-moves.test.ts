/*
 * Walks a caret through small Word documents built from XML strings and compares the paragraphs it
 * passes with the order in which they are read. Each test joins a body from the helpers, parses
 * it, lays out its pages with a simple measurer, and then feeds the position that one move returns
 * into the next. `lineMove` is tested on whole ways down and up, `straightMove` on ways that stay
 * in one column. The loops have a limit, so a move that goes in circles ends in a failed
 * comparison and not in a test that hangs.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { caretBox, type TextPosition } from '#docx/layout/places/text-places.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { contentTypes, relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { lineMove, straightMove, topOfPage } from './line-moves.ts';

/**
 * `more` goes in behind the run, inside the paragraph, so it has to be whole runs such as a
 * footnote reference.
 */
const p = (text: string, more = '') => `<w:p><w:r><w:t>${text}</w:t></w:r>${more}</w:p>`;
/**
 * Each text becomes a paragraph of its own, so `cell('one', 'two 0')` has two lines beside the
 * single one of `cell('three')`.
 */
const cell = (...texts: string[]) =>
  `<w:tc><w:tcPr><w:tcW w:w="2000" w:type="dxa"/></w:tcPr>${texts.map(text => p(text)).join('')}</w:tc>`;
/**
 * `head` holds row properties: empty for a plain row, `<w:tblHeader/>` for one that is repeated on
 * further pages.
 */
const row = (head: string, ...cells: string[]) => `<w:tr><w:trPr>${head}</w:trPr>${cells.join('')}</w:tr>`;
/**
 * The grid has two columns, so each row needs two cells.
 */
const table = (rows: string) =>
  `<w:tbl><w:tblGrid><w:gridCol w:w="2000"/><w:gridCol w:w="2000"/></w:tblGrid>${rows}</w:tbl>`;

/**
 * `type` is pasted directly behind the id and must bring its own leading blank; `text` is the
 * content of a run as XML, not plain text.
 */
const note = (id: number, type: string, text: string) =>
  `<w:footnote w:id="${id}"${type}><w:p><w:r>${text}</w:r></w:p></w:footnote>`;
const notes = {
  'word/footnotes.xml': `<w:footnotes ${wordNamespaces}>${note(-1, ' w:type="separator"', '<w:separator/>')}${note(1, '', '<w:t>note</w:t>')}</w:footnotes>`,
  '[Content_Types].xml': contentTypes({
    'word/document.xml': 'wordprocessingml.document.main',
    'word/footnotes.xml': 'wordprocessingml.footnotes',
  }),
  'word/_rels/document.xml.rels': relationships({ rId1: ['footnotes', 'footnotes.xml'] }),
};

test('the arrow keys lead through tables, columns, notes and empty pages from one end to the other', () => {
  // Section properties in a paragraph describe the section which that paragraph ends. So
  // `columns(2)` behind the forty lines sets those lines in two columns, and the last `columns(1)`
  // stands in the body itself.
  const columns = (count: number) =>
    `<w:sectPr><w:type w:val="continuous"/><w:pgSz w:w="6000" w:h="6000"/><w:pgMar w:top="500" w:bottom="500" w:left="500" w:right="500"/><w:cols w:num="${count}" w:space="200"/></w:sectPr>`;
  const rows = Array.from({ length: 30 }, (_, at) => row('', cell('one', `two ${at}`), cell('three')));
  const lines = Array.from({ length: 40 }, (_, at) => p(`line ${at}`));
  const body = [
    p('first', '<w:r><w:footnoteReference w:id="1"/></w:r>'),
    table(row('<w:tblHeader/>', cell('head'), cell('head')) + rows.join('')),
    p('between'),
    `<w:p><w:pPr>${columns(1)}</w:pPr></w:p>`,
    ...lines,
    `<w:p><w:pPr>${columns(2)}</w:pPr></w:p>`,
    p('alone'),
    `<w:p><w:pPr>${columns(2)}</w:pPr></w:p>`,
    '<w:p><w:r><w:br w:type="page"/></w:r></w:p>',
    p('last'),
    columns(1),
  ].join('');
  const pages = new WordPages(parseDocx(wordFile(body, notes)), simpleMeasurer);
  pages.layOut(() => false);
  const walk = (from: TextPosition, by: 1 | -1, goal: number) => {
    const passed = [from.paragraph.address];
    let at: TextPosition | undefined = from;
    while (passed.length < 500) {
      // The page is taken anew from the caret at each step, because this way leads over several
      // pages.
      at = lineMove(pages, at, by, goal, caretBox(pages, at)!.page);
      if (!at) break;
      passed.push(at.paragraph.address);
    }
    return passed;
  };
  const first = topOfPage(pages, 0)!;
  const last = topOfPage(pages, pages.count - 1)!;
  for (const goal of [30, 120, 270]) {
    const [down, up] = [walk(first, 1, goal), walk(last, -1, goal)];
    assert.equal(down.at(-1), last.paragraph.address);
    assert.equal(up.at(-1), first.paragraph.address);
    // Counted from 0: three blocks, the paragraph that ends the first section (3), forty lines (4
    // to 43), the paragraph that ends the columns (44), and then `alone` at 45.
    assert.ok(down.includes('body/45'), `the line below the columns, from ${goal}`);
    // Every line of the columns, and a line of each row.
    assert.ok(new Set(down).size >= 30 + 40, `${new Set(down).size}`);
    // The first paragraph refers to a note, whose text is laid out too, but the way down must not
    // step into it.
    assert.deepEqual(
      down.filter(each => each.startsWith('footnote')),
      [],
    );
  }
});

test('the arrow keys take the text around a table in a column as it is read, and a screen further stays in the column', () => {
  const section = (count: number) =>
    `<w:sectPr><w:type w:val="continuous"/><w:pgSz w:w="10000" w:h="6000"/><w:pgMar w:top="500" w:bottom="500" w:left="500" w:right="500"/><w:cols w:num="${count}" w:space="200"/></w:sectPr>`;
  const lines = (count: number) => Array.from({ length: count }, (_, at) => p(`line ${at}`)).join('');
  const body = [
    p('across both columns'),
    `<w:p><w:pPr>${section(1)}</w:pPr></w:p>`,
    // The second column begins higher than the first.
    '<w:p><w:pPr><w:spacing w:before="200"/></w:pPr><w:r><w:t>heading</w:t></w:r></w:p>',
    lines(3),
    table(row('', cell('one', 'more'), cell('two')) + row('', cell('three'), cell('four'))),
    lines(25),
    section(2),
  ].join('');
  const pages = new WordPages(parseDocx(wordFile(body)), simpleMeasurer);
  pages.layOut(() => false);
  // Reduces a way to the numbers of its body blocks. The set keeps the order of first visits, so
  // several lines within the table count as one block.
  const blocks = (move: typeof lineMove, from: TextPosition, by: 1 | -1, goal: number) => {
    const passed: number[] = [];
    for (
      let at: TextPosition | undefined = from;
      at && passed.length < 100;
      at = move(pages, at, by, goal, 0)
    )
      passed.push(Number(at.paragraph.address.split('/')[1]));
    return [...new Set(passed)];
  };
  const first = topOfPage(pages, 0)!;
  const last = { paragraph: pages.document.blocks.at(-1)!.source, offset: 0 };
  // Block 1 is missing because it is the empty paragraph that only ends the first section. Behind
  // it come the heading (2), three lines (3 to 5), the table (6) and 25 lines (7 to 31).
  const all = [0, ...Array.from({ length: 30 }, (_, at) => at + 2)];
  for (const goal of [40, 150, 300]) {
    assert.deepEqual(blocks(lineMove, first, 1, goal), all);
    assert.deepEqual(blocks(lineMove, last, -1, goal), all.toReversed());
  }
  const left = blocks(straightMove, first, 1, 40);
  const right = blocks(straightMove, first, 1, 300);
  // Both ways begin at block 0, which spans the columns, so the right one drops it. Joined, the
  // two columns then give each block once.
  assert.deepEqual([...left, ...right.slice(1)], all);
  assert.deepEqual(blocks(straightMove, last, -1, 300), right.toReversed());
});

test('the arrow keys come to frames and floating tables where they stand, and past those beside other text', () => {
  const section =
    '<w:sectPr><w:pgSz w:w="10000" w:h="6000"/><w:pgMar w:top="500" w:bottom="500" w:left="500" w:right="500"/><w:cols w:num="2" w:space="200"/></w:sectPr>';
  const framed = (frame: string) =>
    `<w:p><w:pPr><w:framePr ${frame}/></w:pPr><w:r><w:t>framed</w:t></w:r></w:p>`;
  // On a page 6000 high, this puts the frame low in the first column, with lines of text above it.
  const place = 'w:w="4000" w:hAnchor="margin" w:x="1" w:vAnchor="page" w:y="4000"';
  const floating = table(row('', cell('one'), cell('two'))).replace(
    '<w:tblGrid>',
    '<w:tblPr><w:tblpPr w:horzAnchor="margin" w:tblpX="1" w:vertAnchor="page" w:tblpY="4000"/></w:tblPr><w:tblGrid>',
  );
  const cap = framed('w:dropCap="drop" w:lines="3" w:wrap="around"');
  const lines = Array.from({ length: 25 }, (_, at) => p(`line ${at}`)).join('');
  // The block that stands apart is the first one; behind which ones it comes with the caret at the left, and at the right.
  const cases = [
    ['a frame at the foot of a column', framed(place), 'within', 'within'],
    ['a floating table there', floating, 'within', 'within'],
    ['a drop cap', cap, 'first', 'never'],
  ] as const;
  for (const [name, apart, ...expected] of cases) {
    const pages = new WordPages(parseDocx(wordFile(apart + lines + section)), simpleMeasurer);
    pages.layOut(() => false);
    const { blocks } = pages.document;
    const text = blocks.slice(1).map(({ source }) => source.address);
    const walk = (from: number, by: 1 | -1, goal: number) => {
      const passed: string[] = [];
      let at: TextPosition | undefined = { paragraph: blocks.at(from)!.source, offset: 0 };
      // Cuts the address of a cell down to that of its table, so a floating table is `body/0` just
      // as a frame is.
      for (; at && passed.length < 100; at = lineMove(pages, at, by, goal, 0))
        passed.push(at.paragraph.address.replace(/\/row.*/, ''));
      return passed;
    };
    for (const [index, goal] of [26, 150].entries()) {
      const up = walk(-1, -1, goal);
      const at = up.toReversed().indexOf('body/0');
      // The way up is reversed before the search, so index 0 means that the block was reached
      // last, above all lines. For the drop cap, goal 26 gives 0 and goal 150 gives -1.
      assert.equal(at < 0 ? 'never' : at === 0 ? 'first' : 'within', expected[index], `${name} from ${goal}`);
      assert.deepEqual(up.filter(each => each !== 'body/0').toReversed(), text, name);
      // The way down has to start where the way up ended: at the block that stands apart if that
      // came first, otherwise at the first line.
      const down = walk(expected[index] === 'first' ? 0 : 1, 1, goal);
      assert.deepEqual(down, up.toReversed(), name);
    }
  }
});

test('the arrow keys lead past the text of inserted files, in which no caret stands', () => {
  const body = `${p('one')}<w:altChunk r:id="a"/><w:altChunk r:id="b"/>${p('two')}`;
  // The ids `a` and `b` tie the two chunks in the body to their files.
  const files = {
    'word/_rels/document.xml.rels': relationships({ a: ['aFChunk', 'a.html'], b: ['aFChunk', 'b.docx'] }),
    'word/a.html': '<p>page</p><p>more</p>',
    'word/b.docx': wordFile(p('letter')),
  };
  const pages = new WordPages(parseDocx(wordFile(body, files)), simpleMeasurer);
  pages.layOut(() => false);
  const first = topOfPage(pages, 0)!;
  // A single step from `one` must land in the last block, `two`, though three inserted paragraphs
  // lie between them.
  const next = lineMove(pages, first, 1, 100, 0)!;
  assert.deepEqual(next.paragraph, pages.document.blocks.at(-1)!.source);
  assert.deepEqual(lineMove(pages, next, -1, 100, 0)?.paragraph, first.paragraph);
});

test('a way over pages comes to its end, whatever page is in sight', () => {
  const small = '<w:sectPr><w:pgSz w:w="6000" w:h="3000"/></w:sectPr>';
  const cases = [
    ['behind a last page break', `${p('one')}<w:p><w:r><w:br w:type="page"/></w:r></w:p>`, 1],
    ['through a paragraph that goes on over pages', `${p('one')}${p('some words '.repeat(200))}`, -1],
  ] as const;
  for (const [name, body, by] of cases) {
    const pages = new WordPages(parseDocx(wordFile(body + small)), simpleMeasurer);
    pages.layOut(() => false);
    const end = pages.count - 1;
    const [from, to] = by > 0 ? [0, end] : [end, 0];
    let at = topOfPage(pages, from)!;
    // The last page is named as the near one at each step, even while the caret is on another.
    // Once no line follows, `?? at` keeps the place, so surplus steps change nothing.
    for (let steps = 0; steps < 200; steps++) at = lineMove(pages, at, by, 1000, end) ?? at;
    assert.equal(caretBox(pages, at, end)?.page, to, name);
  }
});
