/*
 * Lays out small documents written as WordprocessingML strings and checks that points on their
 * pages and places in their text lead to each other. A test reads the lines or carets of the
 * laid-out pages, turns them into points or expected boxes, and compares what the lookups by
 * point, by place and by selection return. The measurer gives letters fixed widths, 5 for plain
 * text here, so expected positions are worked out by counting letters. Tests build their own pages
 * and share no changing state, so their order doesn't matter.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { storyOf } from '#docx/edit/document/story-name.ts';
import { lineOffsets } from '#docx/layout/places/line-offsets.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { paragraphLength } from '#docx/model/paragraph.ts';
import { cellContent } from '#docx/model/table.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import {
  floating,
  paragraph,
  part,
  run,
  section,
  pagesOf as smallPages,
} from '#test-support/documents/small-pages.ts';
import { wordFile } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { pageLines } from './page-lines.ts';
import { positionAt, storyAt } from './pointed-text.ts';
import { caretBox, footOf, selectionBoxes, stretchOn } from './text-places.ts';

/**
 * Layout has to run before the pages are handed out, since the lookups find a line only on a page
 * that is laid out.
 */
const pagesOf = (body: string) => {
  const pages = new WordPages(parseDocx(wordFile(body)), simpleMeasurer);
  pages.layOut();
  return pages;
};

/**
 * 56 letters with the blank at the end, which keeps words apart when the text is repeated. At 5
 * for each letter one copy is 280 wide, which tells how many lines it needs in a narrow box.
 */
const words = 'The quick brown fox jumps over the lazy dog and sleeps. ';

// Goes from place to caret to point and back to the place. The paragraphs cover lines that wrap,
// justified blanks, right-to-left text, a tab with a manual break, and an empty paragraph.
test('a click on a caret finds the place that the caret stands for, in every line and direction', () => {
  const pages = pagesOf(
    `<w:p><w:r><w:t xml:space="preserve">${words.repeat(12)}</w:t></w:r></w:p>
     <w:p><w:pPr><w:jc w:val="both"/></w:pPr><w:r><w:t xml:space="preserve">${words.repeat(5)}</w:t></w:r></w:p>
     <w:p><w:pPr><w:bidi/></w:pPr><w:r><w:rPr><w:rtl/></w:rPr><w:t>שלום עולם</w:t></w:r></w:p>
     <w:p><w:r><w:t>one</w:t><w:tab/><w:t>two</w:t><w:br/><w:t>three</w:t></w:r></w:p><w:p/>`,
  );
  for (const block of pages.document.blocks) {
    assert(block.kind === 'paragraph');
    // The end counts as a place too, hence `<=`: a paragraph of three letters has places 0 to 3,
    // and the empty one is still checked once, at 0.
    for (let offset = 0; offset <= paragraphLength(block); offset++) {
      const caret = caretBox(pages, { paragraph: block.source, offset });
      assert(caret, `${block.source.address} ${offset}`);
      // Half the caret's height down, the point lies well within its own line and not on the edge
      // shared with a neighbour.
      const found = positionAt(pages, caret.page, { x: caret.x, y: caret.y + caret.height / 2 });
      const text = block.runs.map(run => run.text).join('');
      // Blanks that hang over a line's end may show their carets at one place.
      const isHanging = text[offset] === ' ' || text[offset - 1] === ' ';
      // Both sides of a blank are left out, also in the middle of a line: in "The quick" these are
      // places 3 and 4.
      if (!isHanging)
        assert.deepEqual([found?.paragraph.address, found?.offset], [block.source.address, offset]);
    }
  }
});

test('the caret in front of a letter stands behind the width of those before it', () => {
  const pages = pagesOf('<w:p><w:r><w:rPr><w:sz w:val="40"/></w:rPr><w:t>letters</w:t></w:r></w:p>');
  const paragraph = pages.document.blocks[0]!.source;
  const { left, top } = pages.document.page;
  // Three letters of 10 put the caret at 30. The strict comparison also demands that `isCut` is
  // left out altogether for a caret that shows, as a key holding undefined would fail it.
  assert.deepEqual(caretBox(pages, { paragraph, offset: 3 }), {
    page: 0,
    x: left + 30,
    y: top,
    width: 0,
    height: 20,
  });
  // Places 1 to 3 hold the second and third letter: the box begins behind one letter, at 10, and
  // is two wide, 20.
  assert.deepEqual(selectionBoxes(pages, 0, paragraph, 1, 3), [
    { x: left + 10, y: top, width: 20, height: 20 },
  ]);
});

// In offsets an equation takes up a single place whatever number of letters it shows, so 0 to 1
// selects all of it and 1 is the place behind it.
test('the caret behind an equation stands behind all of it', () => {
  const m = 'xmlns:m="http://schemas.openxmlformats.org/officeDocument/2006/math"';
  const equation = `<m:oMathPara ${m}><m:oMath><m:r><m:t>a+b=5</m:t></m:r></m:oMath></m:oMathPara>`;
  const pages = pagesOf(`<w:p>${equation}</w:p>`);
  const paragraph = pages.document.blocks[0]!.source;
  const [box] = selectionBoxes(pages, 0, paragraph, 0, 1);
  // `atLineEnd` ties the caret to what stands before the place, here the equation, so it must meet
  // the right edge of the selection's box.
  const caret = caretBox(pages, { paragraph, offset: 1, atLineEnd: true });
  assert.equal(caret?.x, box!.x + box!.width);
});

test('selected words are marked where they stand, whatever direction the text beside them has', () => {
  const pages = pagesOf('<w:p><w:r><w:t>one שלום עולם two</w:t></w:r></w:p>');
  const paragraph = pages.document.blocks[0]!.source;
  const { left } = pages.document.page;
  // `marked` counts letters from the left edge, as shown. The first Hebrew word is stored at 4 to
  // 8 but shown at 9 to 13, as the two words run from right to left. So 0 to 8 marks "one " at 0-4
  // and that word at 9-13, with a gap where the second word stands.
  const cases = [
    { from: 0, to: 17, marked: '0-17' },
    { from: 4, to: 13, marked: '4-13' },
    { from: 4, to: 8, marked: '9-13' },
    { from: 0, to: 8, marked: '0-4 9-13' },
    { from: 9, to: 17, marked: '4-8 13-17' },
  ];
  const letter = 5;
  for (const { from, to, marked } of cases) {
    const boxes = selectionBoxes(pages, 0, paragraph, from, to);
    // Turns each box into its left and right edge, counted in letters, so that a box at 45 with a
    // width of 20 reads 9-13.
    const places = boxes.map(({ x, width }) => [x - left, x - left + width].map(at => at / letter).join('-'));
    assert.equal(places.join(' '), marked);
  }
});

test('a click beside a letter sets the caret there, whatever direction the text beside it has', () => {
  // Shown as "one םולש two םלוע".
  const pages = pagesOf('<w:p><w:r><w:t>one שלום two עולם</w:t></w:r></w:p>');
  const { left, top } = pages.document.page;
  const letter = 5;
  // Where the direction changes, one place has two carets. Place 4 is behind the blank at 4, but
  // also in front of the first Hebrew letter, whose right edge is at 8. So clicks at 3.8 and 7.8
  // both give 4 with different carets, while 4.2 gives 8, behind the last Hebrew letter. Clicks at
  // 30 and -2 fall back to the line's ends.
  const cases = [
    { click: 3.8, offset: 4, caret: 4 },
    { click: 4.2, offset: 8, caret: 4 },
    { click: 7.8, offset: 4, caret: 8 },
    { click: 8.2, offset: 8, caret: 8 },
    { click: 13.2, offset: 17, caret: 13 },
    { click: 16.8, offset: 13, caret: 17 },
    { click: 30, offset: 17, caret: 17 },
    { click: -2, offset: 0, caret: 0 },
  ];
  const found = cases.map(({ click }) => {
    const position = positionAt(pages, 0, { x: left + click * letter, y: top + 5 })!;
    // The whole position goes back in, not just its offset: `atLineEnd` is what tells the two
    // carets of one place apart.
    return { click, offset: position.offset, caret: (caretBox(pages, position)!.x - left) / letter };
  });
  assert.deepEqual(found, cases);
});

test('paragraphs that a view shows as one keep their own places', () => {
  // Marks the paragraph's end as deleted, not its text, which is why the simple view shows "one"
  // and "two" as a single paragraph, "onetwo".
  const gone = '<w:pPr><w:rPr><w:del w:id="1" w:author="Ann"/></w:rPr></w:pPr>';
  const doc = parseDocx(wordFile(`<w:p>${gone}${run('one')}</w:p>${paragraph('two')}`));
  const pages = new WordPages(doc, simpleMeasurer, { markup: { view: 'simple' } });
  pages.layOut();
  const { left, top } = doc.page;
  for (const [index, block] of doc.blocks.entries()) {
    // "one" is three letters of 5 wide, so the second paragraph's text starts 15 further right on
    // the same line.
    const x = left + index * 15;
    for (const offset of [0, 1, 2])
      assert.equal(caretBox(pages, { paragraph: block.source, offset })?.x, x + offset * 5);
    // 6 is 1.2 letters in, so the nearest place is 1. It has to be counted from the start of the
    // stored paragraph: in "two" it is 1 and not 4.
    const found = positionAt(pages, 0, { x: x + 6, y: top + 5 })!;
    assert.deepEqual([found.paragraph.address, found.offset], [block.source.address, 1]);
    const [marked] = selectionBoxes(pages, 0, block.source, 1, 2);
    assert.deepEqual([marked?.x, marked?.width], [x + 5, 5]);
  }
});

test('a click in a cell, or in the margin beside it, means its text', () => {
  const cell = (...lines: string[]) =>
    `<w:tc>${lines.map(text => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`).join('')}</w:tc>`;
  const columns = '<w:tblGrid><w:gridCol w:w="4700"/><w:gridCol w:w="4700"/></w:tblGrid>';
  const pages = pagesOf(
    `<w:p><w:r><w:t>above</w:t></w:r></w:p><w:tbl><w:tblPr><w:tblW w:w="5000" w:type="pct"/></w:tblPr>${columns}<w:tr>${cell('one')}${cell('a', 'b', 'c', 'd')}</w:tr></w:tbl><w:p><w:r><w:t>below</w:t></w:r></w:p>`,
  );
  const { left, right } = pages.document.page;
  const width = pages.size(0).width;
  const [above, table] = pages.document.blocks;
  assert(above?.kind === 'paragraph' && table?.kind === 'table');
  // Heights are counted from the foot of the line above the table, so 35 falls in the fourth line
  // of a cell whose lines are 10 high.
  const at = (x: number, down: number) => {
    const top = caretBox(pages, { paragraph: above.source, offset: 0 })!;
    return positionAt(pages, 0, { x, y: top.y + top.height + down })?.paragraph.address;
  };
  const textOf = (column: number, line: number) => {
    const block = cellContent(table.rows[0]!.cells[column]!)[line];
    return block?.kind === 'paragraph' && block.source.address;
  };
  // The first cell has one line, and room for four.
  assert.equal(at(left + 20, 35), textOf(0, 0));
  // 40 out in the margin no cell holds the point. It is moved to just inside the outermost edge at
  // that height, and the cell there is then found by its box.
  assert.equal(at(left - 40, 35), textOf(0, 0));
  // The same on the right: the point ends up in the second cell, where the fourth line, "d", is
  // the one at that height.
  assert.equal(at(width - right + 40, 35), textOf(1, 3));
});

test('a click in a cell means its text, also in a table within it, and where a table reaches into the margins', () => {
  // Measures are in twentieths of a point: four cells of 3000 make a table 600 points wide, which
  // reaches into the margins, and the inner row of 2000 is at least 100 high.
  const table = (width: number, height: number, cells: readonly string[]) => {
    const columns = `<w:tblGrid>${cells.map(() => `<w:gridCol w:w="${width}"/>`).join('')}</w:tblGrid>`;
    const row = cells.map(each => `<w:tc><w:tcPr><w:tcW w:w="${width}"/></w:tcPr>${each}</w:tc>`).join('');
    return `<w:tbl>${columns}<w:tr><w:trPr><w:trHeight w:val="${height}"/></w:trPr>${row}</w:tr></w:tbl>`;
  };
  const inner = table(1000, 2000, [paragraph('in'), paragraph('side')]);
  const cells = [paragraph('one'), inner + paragraph('below'), paragraph('three'), paragraph('four')];
  const pages = pagesOf(paragraph(words) + table(3000, 500, cells));
  const inCells = pageLines(pages.page(0)).filter(({ cell }) => cell);
  // "below" shares its cell with the inner table, so the upper corner of that cell belongs to the
  // smaller cell around "in". For the others, two opposite corners of the cell must lead to its
  // own line.
  for (const { cell, placed } of inCells.filter(line => line.placed.paragraph.runs[0]!.text !== 'below'))
    for (const [x, y] of [
      [cell!.x + 2, cell!.y + 2],
      [cell!.x + cell!.width - 2, cell!.y + cell!.height - 2],
    ] as const)
      assert.equal(positionAt(pages, 0, { x, y })?.paragraph.address, placed.paragraph.source.address);
  // The point is 5 beyond the right edge of the last cell. 50 down is still within the row, since
  // the inner table makes it at least 100 high.
  const { x, y, width } = inCells.at(-1)!.cell!;
  assert.equal(
    positionAt(pages, 0, { x: x + width + 5, y: y + 50 })?.paragraph.address,
    inCells.at(-1)!.placed.paragraph.source.address,
  );
});

test('a click on text beside a frame means that text, also in a header', () => {
  const frame =
    '<w:framePr w:w="400" w:wrap="around" w:hAnchor="margin" w:vAnchor="page" w:xAlign="right" w:yAlign="top"/>';
  const header1 = part('hdr', paragraph('7', frame) + paragraph('text'));
  const reference = '<w:headerReference w:type="default" r:id="header1"/>';
  const pages = smallPages(paragraph('body'), section(reference), { header1 });
  const lines = pageLines(pages.page(0)).filter(({ story }) => story);
  // Without this count the loop below would pass unnoticed if no header line were found.
  assert.equal(lines.length, 2);
  for (const { placed, x, y, story } of lines) {
    // The header's story has to be given, as only the body is searched without it. Where the frame
    // and the text are equally near, the narrower column wins, which is the frame's.
    const found = positionAt(pages, 0, { x: x + placed.line.x + 2, y: y + 3 }, story);
    assert.equal(found?.paragraph.address, placed.paragraph.source.address);
  }
});

test('the caret at the end of a line in a header stays on its page', () => {
  const header1 = part('hdr', paragraph(words.repeat(3)));
  const reference = '<w:headerReference w:type="default" r:id="header1"/>';
  const pages = smallPages(paragraph(words.repeat(200)), section(reference), { header1 });
  const { placed } = pageLines(pages.page(0)).find(({ story }) => story)!;
  const end = { paragraph: placed.paragraph.source, offset: lineOffsets(placed).to, atLineEnd: true };
  // Both are needed for the check to mean anything: a second page repeats the header, and the
  // line's end is a break within the paragraph. The search begins one page before the near one and
  // must stop at page 0, or the same line on the next page would replace it.
  assert.ok(pages.count > 1 && !placed.line.last);
  // For a header, the page behind that of the caret is the near one.
  assert.equal(caretBox(pages, end, 1)?.page, 0);
});

test('a click beside a drop cap means the text there', () => {
  const cap =
    '<w:p><w:pPr><w:framePr w:dropCap="drop" w:lines="3" w:wrap="around"/></w:pPr><w:r><w:rPr><w:sz w:val="100"/></w:rPr><w:t>D</w:t></w:r></w:p>';
  const columns = '<w:sectPr><w:cols w:num="2" w:space="200"/></w:sectPr>';
  const body = `<w:p>${run(words.repeat(3))}<w:r><w:br w:type="column"/></w:r>${run(words)}</w:p>`;
  const pages = pagesOf(cap + body + columns);
  const { page, blocks } = pages.document;
  // The letter is 50 points in size and so 25 wide: 10 is on it, 40 is in the text beside it, and
  // the last point is in the second column, at the height of the first line.
  const at = (x: number) => positionAt(pages, 0, { x, y: page.top + 5 })!.paragraph.address;
  const [letter, text] = blocks.map(block => block.source.address);
  assert.deepEqual([at(page.left + 10), at(page.left + 40), at(page.width - 100)], [letter, text, text]);
});

test('a click between columns, or in an empty one, means the text at its height and no heading above or below', () => {
  // Section properties in a paragraph end a section with that paragraph, so the heading, the three
  // columns and the foot each have their own. Hides the imported helper of the same name.
  const section = (columns: number) =>
    `<w:pPr><w:sectPr><w:type w:val="continuous"/><w:cols w:num="${columns}" w:space="400"/></w:sectPr></w:pPr>`;
  const body = `<w:p>${section(1)}${run('heading')}</w:p>
    <w:p>${section(3)}${run(words.repeat(4))}<w:r><w:br w:type="column"/></w:r>${run(words.repeat(2))}</w:p>
    <w:p>${run('foot')}</w:p><w:sectPr><w:type w:val="continuous"/></w:sectPr>`;
  const pages = pagesOf(body);
  const { page, blocks } = pages.document;
  const [heading, text, foot] = blocks.map(block => block.source.address);
  const [first] = pageLines(pages.page(0)).filter(({ placed }) => placed.paragraph.source.address === text);
  // Three equal columns with two gaps of 20 between them, hence the 40.
  const width = (page.width - page.left - page.right - 40) / 3;
  const at = (x: number, down: number) =>
    positionAt(pages, 0, { x: page.left + x, y: first!.y + down })!.paragraph.address;
  // The first two lie in the first gap, near either side of it, the third in the middle of the
  // second gap, and the last in the third column, which is empty. 5 above the first line still
  // means the heading.
  for (const x of [width + 2, width + 18, width * 2 + 30, width * 3 + 30])
    assert.deepEqual(
      [-5, 5, 25].map(down => at(x, down)),
      [heading, text, text],
    );
  // Far below all text, the height is brought back to the last text on the page, which is the
  // foot.
  assert.equal(at(width + 2, 500), foot);
});

test('letters win over a box behind them, and lie below one in front of them', () => {
  const content = `<wps:txbx><w:txbxContent>${paragraph('box')}</w:txbxContent></wps:txbx>`;
  for (const isBehind of [true, false]) {
    const box = floating(200, 100, 'wrapNone', { content });
    const anchored = isBehind ? box.replace('<wp:anchor ', '<wp:anchor behindDoc="1" ') : box;
    const pages = pagesOf(`<w:p>${anchored}${run('title')}</w:p>`);
    const { left, top } = pages.document.page;
    // "title" is 25 wide, so 5 is on its letters and 150 is over the box alone. Body text has no
    // story, so undefined means that the letters won.
    const kinds = [5, 150].map(x => storyAt(pages, 0, { x: left + x, y: top + 5 })?.kind);
    assert.deepEqual(kinds, [isBehind ? undefined : 'textBox', 'textBox']);
  }
});

test('a click beside a narrow table means its row, and not the text above or below', () => {
  const row = (text: string) =>
    `<w:tr><w:tc><w:tcPr><w:tcW w:w="2000"/></w:tcPr>${paragraph(text)}</w:tc></w:tr>`;
  const table = `<w:tbl><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid>${row('one')}${row('two')}</w:tbl>`;
  const pages = pagesOf(paragraph(words) + table + paragraph(words));
  const lines = pageLines(pages.page(0)).filter(({ placed }) => placed.line.runs.length > 0);
  // The cells are 100 wide, so 105 is just outside and 300 far off. Both words have three letters,
  // and a click to their right means the place behind the last, 3.
  for (const { x, y, placed } of lines.filter(({ within }) => within))
    for (const right of [105, 300]) {
      const found = positionAt(pages, 0, { x: x + right, y: y + placed.line.height / 2 });
      assert.deepEqual([found?.paragraph.address, found?.offset], [placed.paragraph.source.address, 3]);
    }
});

test('a click above a table that begins the page means its first row', () => {
  const table =
    '<w:tbl><w:tblGrid><w:gridCol w:w="4700"/></w:tblGrid><w:tr><w:tc><w:p><w:r><w:t>one</w:t></w:r></w:p></w:tc></w:tr></w:tbl>';
  const pages = pagesOf(`${table}<w:p><w:r><w:t>below</w:t></w:r></w:p>`);
  const [first] = pages.document.blocks;
  const block = first?.kind === 'table' && cellContent(first.rows[0]!.cells[0]!)[0];
  // A height of 10 is in the top margin, so it is first lowered to the top of the table, where the
  // box of the first cell holds the point.
  const { address } = positionAt(pages, 0, { x: pages.document.page.left + 20, y: 10 })!.paragraph;
  assert.equal(address, block && block.kind === 'paragraph' && block.source.address);
});

test('a click in text that is written in boxes means its very place, in each of them', () => {
  const box = (content: string) => `<w:p>${floating(60, 30, 'wrapTopAndBottom', { content })}</w:p>`;
  // The text belongs to the first box and flows on into the second, which refers to it by the same
  // id and has no text of its own.
  const story = `<wps:txbx id="7"><w:txbxContent>${paragraph(words)}</w:txbxContent></wps:txbx>`;
  const pages = pagesOf(box(story) + box('<wps:linkedTxbx id="7" seq="1"/>'));
  const lines = pageLines(pages.page(0)).filter(({ placed }) =>
    placed.paragraph.source.address.includes('txbx'),
  );
  const offsets = lines.map(({ placed, x, y }) => {
    const { address } = storyOf(placed.paragraph.source);
    // Just inside the start of each line, the nearest place is the one at which that line begins.
    return positionAt(pages, 0, { x: x + 1, y: y + 5 }, { kind: 'textBox', address })?.offset;
  });
  const begins = lines.map(({ placed }) => lineOffsets(placed).from);
  assert.deepEqual(offsets, begins);
  // A box 30 high has room for three lines of 10 at most, so more than three different places show
  // that the check goes beyond one box.
  assert(new Set(offsets).size > 3);
});

test('a caret in text for which its box has no room is known as such', () => {
  const content = `<wps:txbx><w:txbxContent>${paragraph(words)}</w:txbxContent></wps:txbx>`;
  const pages = pagesOf(`<w:p>${floating(60, 30, 'wrapTopAndBottom', { content })}</w:p>`);
  const { paragraph: own } = pageLines(pages.page(0)).find(({ story }) => story?.kind === 'textBox')!.placed;
  // Compared with true because `isCut` is absent, not false, for a caret that shows. The text
  // needs at least five lines at a width of 60, so its start fits in the box and its end lies
  // below it.
  const isCut = (offset: number) => caretBox(pages, { paragraph: own.source, offset })!.isCut === true;
  assert.deepEqual([isCut(0), isCut(words.length)], [false, true]);
});

test('what underlines a word stands right below its letters, whatever its line is like', () => {
  const depth = (properties: string, more = '', around = (text: string) => text) => {
    const body = around(`<w:p><w:pPr>${properties}</w:pPr>${run('wrod', more)}</w:p>`);
    const pages = pagesOf(body);
    const line = pageLines(pages.page(0)).find(({ placed }) => placed.line.runs.length > 0)!;
    const stretch = stretchOn(line.placed, 0, 4, pages.measure)!;
    const { y, angle } = footOf(line, stretch, pages.measure);
    // How far the underline is below the baseline, to a tenth, and its angle in degrees. Rounding
    // keeps small errors of floating-point sums out of the comparison.
    return [
      Math.round((y - line.y - line.placed.line.baseline) * 10) / 10,
      Math.round((angle * 180) / Math.PI),
    ];
  };
  const [single] = depth('');
  // Double, triple and an exact height of 30 points change the line's height, yet the distance
  // must equal that of single spacing.
  for (const spacing of ['w:line="480"', 'w:line="720"', 'w:line="600" w:lineRule="exact"'])
    assert.deepEqual(depth(`<w:spacing ${spacing}/>`), [single, 0], spacing);
  const turned = (text: string) =>
    `<w:tbl><w:tblGrid><w:gridCol w:w="800"/></w:tblGrid><w:tr><w:trPr><w:trHeight w:val="1000"/></w:trPr><w:tc><w:tcPr><w:textDirection w:val="btLr"/></w:tcPr>${text}</w:tc></w:tr></w:tbl>`;
  // Only the angle is compared: the foot is given on the page but the line's own height in its
  // turned plane, so their difference is no distance here. Text that runs upwards has -90, as y
  // grows downwards.
  assert.equal(depth('', '', turned)[1], -90);
});

test('a point in a box with turned text is in that text', () => {
  const box = (body: string) =>
    `<w:p><w:r><w:drawing><wp:anchor xmlns:wp="http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing" behindDoc="0"><wp:positionH relativeFrom="page"><wp:posOffset>2540000</wp:posOffset></wp:positionH><wp:positionV relativeFrom="page"><wp:posOffset>2540000</wp:posOffset></wp:positionV><wp:extent cx="1270000" cy="1270000"/><wp:wrapNone/><wp:docPr id="1" name="Box"/><a:graphic xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"><a:graphicData uri="http://schemas.microsoft.com/office/word/2010/wordprocessingShape"><wps:wsp xmlns:wps="http://schemas.microsoft.com/office/word/2010/wordprocessingShape"><wps:cNvSpPr/><wps:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="1270000" cy="1270000"/></a:xfrm><a:prstGeom prst="rect"/></wps:spPr><wps:txbx><w:txbxContent><w:p><w:r><w:t>Hi</w:t></w:r></w:p></w:txbxContent></wps:txbx>${body}</wps:wsp></a:graphicData></a:graphic></wp:anchor></w:drawing></w:r><w:r><w:t>Text</w:t></w:r></w:p>`;
  // The box is placed at 2540000 and measures 1270000 each way; at 12700 to a point it covers 200
  // to 300 in both directions, however its text is turned.
  for (const turn of ['horz', 'vert', 'vert270']) {
    const pages = new WordPages(parseDocx(wordFile(box(`<wps:bodyPr vert="${turn}"/>`))), simpleMeasurer);
    pages.layOut();
    assert.equal(storyAt(pages, 0, { x: 250, y: 250 })?.kind, 'textBox', turn);
    // 5 inside the lower left corner, far from the middle, so it fails if the point or the box is
    // turned without the other.
    assert.equal(storyAt(pages, 0, { x: 205, y: 295 })?.kind, 'textBox', turn);
    assert.equal(storyAt(pages, 0, { x: 310, y: 250 }), undefined, turn);
    assert.equal(storyAt(pages, 0, { x: 250, y: 190 }), undefined, turn);
  }
});
