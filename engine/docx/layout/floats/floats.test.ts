import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type PageLine, pageLines } from '#docx/layout/places/page-lines.ts';
import { layoutDocument } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { mapPoint } from '#painting/scene/affine.ts';
import { floating, lines, pagesOf, paragraph, run } from '#test-support/documents/small-pages.ts';
import { relationships, wordFile } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';

/** Where each line of the first page stands: the text, and the place of its first letter from the page's margins. */
const places = (body: string) =>
  pageLines(pagesOf(body).page(0)).flatMap(({ placed: { line }, x, y }) => {
    const text = line.runs
      .map(piece => piece.text)
      .join('')
      .trim();
    // Lines whose text is blank are dropped, so a paragraph that only anchors an object adds no
    // entry to the expected lists. Lines inside cells and text boxes are counted as well, at their
    // place on the page.
    return text === '' ? [] : [[text, Math.round(x + line.x - 10), Math.round(y - 10)]];
  });

/**
 * The one column is 2000 twentieths of a point, so 100 points, as wide as the page's text. Without
 * side margins in the cell, places in it compare directly with those outside.
 */
const cell = (content: string) =>
  `<w:tbl><w:tblPr><w:tblLayout w:type="fixed"/><w:tblCellMar><w:left w:w="0"/><w:right w:w="0"/></w:tblCellMar></w:tblPr><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid><w:tr><w:tc>${content}</w:tc></w:tr></w:tbl>`;

test('text in a cell keeps clear of what floats there, and the row is high enough for it', () => {
  // Beside the object 80 of the 100 points remain. The words take 60, 65 and 85, so no two share a
  // line; the third begins at 20, below the object's 15, and has the full width again.
  const beside = `<w:p>${floating(20, 15, 'wrapSquare')}${run('aaaaaaaaaaaa bbbbbbbbbbbbb ccccccccccccccccc')}</w:p>`;
  assert.deepEqual(places(cell(beside) + paragraph('z')), [
    ['aaaaaaaaaaaa', 20, 0],
    ['bbbbbbbbbbbbb', 20, 10],
    ['ccccccccccccccccc', 0, 20],
    ['z', 0, 30],
  ]);
  const below = `<w:p>${floating(20, 25, 'wrapTopAndBottom')}${run('a')}</w:p>`;
  assert.deepEqual(places(cell(below) + paragraph('z')), [
    ['a', 0, 25],
    ['z', 0, 35],
  ]);
  // The text ends at 10 but the object at 45, so it is the object that decides where the row ends
  // and z begins.
  const short = `<w:p>${floating(20, 45, 'wrapSquare')}${run('a')}</w:p>`;
  assert.deepEqual(places(cell(short) + paragraph('z')), [
    ['a', 20, 0],
    ['z', 0, 45],
  ]);
});

test('indents below 0 let text out into the margin, also beside an object', () => {
  // The indents are -5 and -15 points, which widens the line from 100 to 120 and starts it at -5.
  const wide = (more: string, text: string) =>
    `<w:p><w:pPr><w:ind w:left="-100" w:right="-300"/></w:pPr>${more}${run(text)}</w:p>`;
  // These 22 letters take 110 points: too much for the text's own 100, but not for 120. The object
  // in the second case starts at 20, below the line, and must not narrow it.
  const long = 'aaaaaaaaaaaa bbbbbbbbb';
  assert.deepEqual(places(wide('', long)), [[long, -5, 0]]);
  assert.deepEqual(places(wide(floating(20, 15, 'wrapSquare', { y: 20 }), long)), [[long, -5, 0]]);
  // These 19 letters take 95 points, exactly what is left between the object's edge at 20 and the
  // widened right edge at 115.
  const short = 'aaaaaaaa bbbbbbbbbb';
  assert.deepEqual(places(wide(floating(20, 15, 'wrapSquare'), short)), [[short, 20, 0]]);
});

test('the leader of a last tab goes on to the edge when its stop lies beyond', () => {
  const dotsTo = (right: number) => {
    const properties = `<w:tabs><w:tab w:val="left" w:leader="dot" w:pos="2200"/></w:tabs><w:ind w:right="${right}"/>`;
    const body = `<w:p><w:pPr>${properties}</w:pPr><w:r><w:t>a</w:t><w:tab/></w:r></w:p>`;
    return pageLines(pagesOf(body).page(0))[0]!.placed.line.runs.at(-1)!.leader?.length;
  };
  // The stop is at 110. With no indent the edge at 100 comes first, and after the 5 points of the
  // letter 95 remain, or 19 dots. An indent of -15 moves the edge to 115, so the stop holds and
  // 105 points give 21 dots.
  assert.deepEqual([dotsTo(0), dotsTo(-300)], [19, 21]);
});

test('in a cell, places on the page are counted from the cell', () => {
  const shape = floating(20, 10, 'wrapNone', { from: 'page', x: 5 });
  const pages = pagesOf(paragraph('a') + cell(`<w:p>${shape}</w:p>`));
  const paint = pages.scene(0).primitives.find(each => each.kind === 'rect' || each.kind === 'path');
  const place = paint && 'x' in paint ? [paint.x, paint.y] : paint;
  // The cell begins at the left margin, 10, and below the line of the first paragraph, at 20. The
  // offset of 5 counts from there; from the paper's edge it would give 5.
  assert.deepEqual(place, [15, 20]);
});

test('what floats in the text of a box that floats itself stands in that box', () => {
  const inner = `<w:p>${floating(20, 10, 'wrapNone', { from: 'page', x: 5 })}</w:p>`;
  const content = `<wps:txbx><w:txbxContent>${inner}</w:txbxContent></wps:txbx><wps:bodyPr lIns="0" tIns="0"/>`;
  const pages = pagesOf(`<w:p>${floating(60, 40, 'wrapNone', { x: 30, content })}</w:p>`);
  const shapes = pages
    .scene(0)
    .primitives.flatMap(each => ('x' in each && 'width' in each ? [[each.x, each.y, each.width]] : []));
  // The outer box stands at 10 + 30 = 40, and the inner shape 5 to the right of that, not of the
  // page. The order matters too: the box is painted first, so that what it holds lies over it.
  assert.deepEqual(shapes, [
    [40, 10, 60],
    [45, 10, 20],
  ]);
});

test('what text flows around stays on the paper, wherever its paragraph went', () => {
  const content = `<wps:txbx><w:txbxContent>${paragraph('z')}</w:txbxContent></wps:txbx>`;
  const shown = (wrap: string, x: number) => {
    // Nine lines fill the page from 10 to 100, so the anchor's paragraph starts at 100 and an
    // object 30 high would end at 130, below the paper.
    const pages = pagesOf(`${lines('a', 9)}<w:p>${floating(20, 30, wrap, { x, content })}${run('b')}</w:p>`);
    const { story, ...line } = pageLines(pages.page(0)).at(-1)!;
    return [story?.kind, line.x, line.y];
  };
  // The paragraph is the last line of a page that is 120 points wide and high.
  assert.deepEqual(shown('wrapSquare', 80), ['textBox', 90, 90]);
  // Both directions are held back: 120 - 20 = 100 across and 120 - 30 = 90 down.
  assert.deepEqual(shown('wrapSquare', 200), ['textBox', 100, 90]);
  // An object that no text flows around keeps the place it asks for, even off the paper: 10 + 200
  // = 210.
  assert.deepEqual(shown('wrapNone', 200), ['textBox', 210, 100]);
});

test('text from right to left begins at the other side of an object', () => {
  const text = run('\u05d0'.repeat(14), '<w:rPr><w:rtl/></w:rPr>');
  const body = `<w:p><w:pPr><w:bidi/></w:pPr>${floating(25, 10, 'wrapSquare')}${text}</w:p>`;
  // The 14 letters take 70 points and end at the right edge, so their left end is at 100 - 70 =
  // 30, clear of the object's 25.
  assert.deepEqual(places(body), [['\u05d0'.repeat(14), 30, 0]]);
});

test('a text goes on from box to box, whatever their widths', () => {
  const linked = (content: string, width: number) =>
    `<w:p>${floating(width, 20, 'wrapTopAndBottom', { content })}</w:p>`;
  const story = `<wps:txbx id="7"><w:txbxContent>${paragraph('aaaa bbbb cccc dddd eeee ffff')}${lines('g', 1)}</w:txbxContent></wps:txbx>`;
  const next = (seq: number) => `<wps:linkedTxbx id="7" seq="${seq}"/>`;
  const shown = places(linked(story, 50) + linked(next(1), 25) + linked(next(2), 100));
  // Each box holds two lines of 10. The rest of a paragraph is broken anew for the width of the
  // next box: two words take 45 and fit in 50, while a box of 25 holds only one of 20.
  assert.deepEqual(
    shown.map(([text]) => text),
    ['aaaa bbbb', 'cccc dddd', 'eeee', 'ffff', 'g1_____________'],
  );
  // No line begins that would reach into the lower margin.
  const high = story.replace(
    '</wps:txbx>',
    '</wps:txbx><wps:bodyPr lIns="0" rIns="0" tIns="0" bIns="63500"/>',
  );
  // The lower margin of 63500 is 5 points and leaves 15 of the height of 20. The second line would
  // end at 20, so it moves on. The next box stands at 30, below the first box and the line of its
  // paragraph.
  const [, second] = places(linked(high, 50) + linked(next(1), 50));
  assert.deepEqual(second, ['cccc dddd', 0, 30]);
});

test('text keeps clear of all of a box that has grown, and text too high for its box begins at the top', () => {
  // The opening tag of the body properties is left unclosed here; the argument has to bring the
  // closing bracket, after further attributes or before child elements.
  const box = (body: string) =>
    `<wps:txbx><w:txbxContent>${lines('i', 3)}</w:txbxContent></wps:txbx><wps:bodyPr lIns="0" tIns="0" rIns="0" bIns="0"${body}</wps:bodyPr>`;
  const shown = (body: string) =>
    places(`<w:p>${floating(100, 20, 'wrapTopAndBottom', { content: box(body) })}${run('below')}</w:p>`);
  const heights = (body: string) => shown(body).map(([text, , y]) => [String(text).slice(0, 2), y]);
  const inside = ['i1', 'i2', 'i3'].map((text, at) => [text, at * 10]);
  const sorted = (all: readonly unknown[][]) => all.toSorted((a, b) => Number(a[1]) - Number(b[1]));
  // Three lines of 10 make the box grow from 20 to 30, and the text below has to start at 30
  // instead of 20.
  assert.deepEqual(sorted(heights('><a:spAutoFit/>')), [...inside, ['be', 30]]);
  // The box stays 20 high, so centring 30 points of text would start it at -5. It starts at 0
  // instead.
  assert.deepEqual(
    sorted(heights(' anchor="ctr">')).filter(([text]) => text !== 'be'),
    inside,
  );
});

test('bent text shows bent, and straight to who edits it', () => {
  const warp = '<a:prstTxWarp prst="textArchUp"/>';
  const content = `<wps:txbx><w:txbxContent>${paragraph('bend')}</w:txbxContent></wps:txbx><wps:bodyPr>${warp}</wps:bodyPr>`;
  const pages = pagesOf(`<w:p>${floating(80, 40, 'wrapNone', { content })}</w:p>`);
  const letters = (edited?: string) =>
    pages.shownScene(0, edited).primitives.flatMap(item => (item.kind === 'text' ? [item.text] : []));
  const [{ placed }] = pageLines(pages.page(0)).filter(({ story }) => story) as [PageLine];
  // The address of a paragraph without its last number is that of the story holding it, which is
  // how the edited text is named to the scene.
  const story = placed.paragraph.source.address.replace(/\/\d+$/, '');
  assert.deepEqual(letters(), ['b', 'e', 'n', 'd']);
  assert.deepEqual(letters(story), ['bend']);
});

test('bent text keeps to the room that the form leaves it', () => {
  const warp = '<a:prstTxWarp prst="textWave1"/>';
  const content = `<wps:txbx><w:txbxContent>${paragraph('bend')}</w:txbxContent></wps:txbx><wps:bodyPr>${warp}</wps:bodyPr>`;
  const leftmost = (preset: string) => {
    const shape = floating(80, 40, 'wrapNone', { content }).replace('prst="rect"', `prst="${preset}"`);
    const { primitives } = pagesOf(`<w:p>${shape}</w:p>`).shownScene(0);
    return Math.min(
      ...primitives.flatMap(each => (each.kind === 'text' ? [each.transform?.x ?? each.x] : [])),
    );
  };
  assert.deepEqual(Math.round(leftmost('ellipse') - leftmost('rect')), 11);
});

test('text beside an object is set anew when its section gets a grid', () => {
  const pages = pagesOf(`<w:p>${floating(20, 15, 'wrapSquare')}${run('aaaa bbbb cccc dddd eeee')}</w:p>`);
  const grid = { type: 'linesAndChars', characterSpace: 3 } as const;
  // Only the sections are new; the paragraphs remain the same objects. A layout remembered for a
  // paragraph alone would therefore be taken for current, and the result would differ from a fresh
  // layout.
  const doc = { ...pages.document, sections: pages.document.sections!.map(each => ({ ...each, grid })) };
  pages.update(doc);
  assert.deepEqual(pages.scene(0), layoutDocument(doc, simpleMeasurer)[0]);
});

test('of a long text in a box only the lines are drawn that begin inside it', () => {
  const content = `<wps:txbx><w:txbxContent>${lines('a', 40)}</w:txbxContent></wps:txbx>`;
  const pages = pagesOf(`<w:p>${floating(50, 30, 'wrapNone', { content })}</w:p>`);
  const texts = pages.scene(0).primitives.filter(each => each.kind === 'text');
  // Lines begin at 0, 10 and 20 in a box 30 high; the fourth would begin at its lower edge.
  assert.equal(texts.length, 3);
});

test('text stands in the room that a form leaves it, and in the middle also when it is turned', () => {
  const content = `<wps:txbx><w:txbxContent>${paragraph('z')}</w:txbxContent></wps:txbx>`;
  const placeIn = (preset: string, set = '') => {
    const shape = floating(80, 60, 'wrapNone', { content })
      .replace('prst="rect"', `prst="${preset}"`)
      .replace('<wps:bodyPr ', `<wps:bodyPr ${set} `);
    const { placed, x, y, plane } = pageLines(pagesOf(`<w:p>${shape}</w:p>`).page(0)).at(-1)!;
    const at = [x + placed.line.x, y + placed.line.baseline] as const;
    return (plane ? mapPoint(plane, ...at) : at).map(Math.round);
  };
  // The baseline lies 8 below the top of the line, so the letter starts at 10 across and 10 + 8
  // down.
  assert.deepEqual(placeIn('rect'), [10, 18]);
  // The rectangle inside an ellipse leaves out about 0.146 of the size on each side: 11.7 of the
  // width of 80 and 8.8 of the height of 60.
  assert.deepEqual(placeIn('ellipse'), [22, 27]);
  // Text that runs upward starts at the lower left corner, at 10 + 60 = 70, and its baseline lies
  // 8 to the right of the left edge.
  assert.deepEqual(placeIn('rect', 'vert="vert270"'), [18, 70]);
  // The one line takes 10 of the width of 80, so the middle shifts it by half of the other 70: 18
  // + 35 = 53.
  assert.deepEqual(placeIn('rect', 'vert="vert270" anchor="ctr"'), [53, 70]);
  // Text that runs downward has its top at the right side. Standing at the bottom shifts it 70 to
  // the left, to 20 on the page, and the baseline lies 8 further left.
  assert.deepEqual(placeIn('rect', 'vert="vert" anchor="b"'), [12, 10]);
});

test('shapes and text boxes show the picture that fills them', () => {
  const fill = '<a:blipFill><a:blip r:embed="pic"/><a:stretch/></a:blipFill>';
  const text = `<wps:txbx><w:txbxContent>${paragraph('z')}</w:txbxContent></wps:txbx>`;
  // Without text the object is painted as a plain shape, with text as a text box. These take
  // separate paths, and each must show the picture exactly once.
  for (const content of ['', text]) {
    const filled = floating(80, 60, 'wrapNone', { content }).replace(/<a:solidFill>.*<\/a:solidFill>/, fill);
    const parts = {
      'word/_rels/document.xml.rels': relationships({ pic: ['image', 'media/a.png'] }),
      'word/media/a.png': new Uint8Array([0x89, 0x50, 0x4e, 0x47]),
    };
    const [page] = layoutDocument(parseDocx(wordFile(`<w:p>${filled}</w:p>`, parts)), simpleMeasurer);
    const pictures = page!.primitives.flatMap(each => (each.kind === 'image' ? [each.dataUri] : []));
    assert.deepEqual(pictures, ['data:image/png;base64,iVBORw==']);
  }
});

test('a picture in the text goes on below the object beside which it has no room', () => {
  // An inline object has neither a position nor a wrap, so both are cut out of the anchored
  // markup.
  const inline = (width: number) =>
    floating(width, 10, 'wrapNone')
      .replaceAll('wp:anchor', 'wp:inline')
      .replace(/<wp:position.*?(?=<wp:extent)/, '')
      .replace('<wp:wrapNone/>', '');
  // The picture counts as a character of its line, so the line isn't dropped as blank; its text is
  // cut off below. Of the 100 points 80 remain beside the object: 70 fits there, 90 goes below it.
  const beside = (width: number) => places(`<w:p>${floating(20, 30, 'wrapSquare')}${inline(width)}</w:p>`)[0];
  assert.deepEqual(
    [beside(70), beside(90)].map(place => place?.slice(1)),
    [
      [20, 0],
      [0, 30],
    ],
  );
});
