/*
 * Builds small documents from WordprocessingML strings, reads them with `parseDocx`, and checks
 * what `preparedDocument` makes of them under different view options. Mostly the visible text is
 * compared, but also fonts, table columns, section starts and character offsets. Several tests
 * compare records by identity, since `equal` from the strict assert module doesn't look at
 * content: a view has to hand back what it left alone, and copies that it made earlier. One parsed
 * document often serves several views in a row, so a view that altered its input would spoil the
 * cases after it. The test of links looks at the parsed document alone.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { WordTable } from '#docx/model/table.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { defaultFont } from '#math/model/fonts.ts';
import { readMath } from '#math/model/read-math.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import type { MarkupOptions } from './markup-options.ts';
import { preparedDocument, type ViewOptions } from './prepared-document.ts';
import { reviewerColors } from './reviewer-colors.ts';

/**
 * Deleted text has to stand in `w:delText`, where other changes have `w:t`. Moves count among
 * those others here, `moveFrom` included.
 */
const changed = (name: string, text: string, author = 'A') =>
  `<w:${name} w:id="1" w:author="${author}"><w:r><w:${name === 'del' ? 'delText' : 't'}>${text}</w:${name === 'del' ? 'delText' : 't'}></w:r></w:${name}>`;
const run = (text: string, properties = '') => `<w:r><w:rPr>${properties}</w:rPr><w:t>${text}</w:t></w:r>`;

/**
 * What a reader sees: `display` goes before the saved text. It takes every block for a paragraph,
 * so a table among them would fail for want of `runs`.
 */
const texts = (doc: WordDocumentModel) =>
  doc.blocks.map(block => (block as WordParagraph).runs.map(each => each.display ?? each.text).join(''));

test('each view shows its part of what was changed', () => {
  // Stands in the properties of the second paragraph and marks its end as deleted, so a view that
  // carries out A's changes joins `x` and `y`.
  const lost = '<w:rPr><w:del w:id="9" w:author="A"/></w:rPr>';
  const doc = parseDocx(
    wordFile(
      `<w:p>${run('a')}${changed('ins', 'new')}${changed('del', 'old')}${changed('del', 'b', 'B')}</w:p><w:p><w:pPr>${lost}</w:pPr>${run('x')}</w:p><w:p>${run('y')}</w:p>`,
    ),
  );
  const markup = (view: MarkupOptions['view'], more: Partial<MarkupOptions> = {}) => ({
    markup: { view, ...more },
  });
  // Changes by people who aren't among `authors` show as if accepted. With only B listed, A's
  // `new` is plain text, A's `old` is gone and A's deleted paragraph end joins `xy`; with only A
  // listed, B's `b` is gone. Hiding the deletions under `all` removes their text but keeps the two
  // paragraphs apart, unlike `simple` and `none`.
  const cases: [ViewOptions, string[]][] = [
    [{}, ['anew', 'x', 'y']],
    [markup('all'), ['anewoldb', 'x', 'y']],
    [markup('all', { authors: ['A'] }), ['anewold', 'x', 'y']],
    [markup('all', { authors: ['B'] }), ['anewb', 'xy']],
    [
      markup('all', { style: { insertions: { mark: 'none' }, deletions: { mark: 'hidden' } } }),
      ['anew', 'x', 'y'],
    ],
    [markup('simple'), ['anew', 'xy']],
    [markup('none'), ['anew', 'xy']],
    [markup('original'), ['aoldb', 'x', 'y']],
  ];
  for (const [options, expected] of cases) {
    assert.deepEqual(texts(preparedDocument(doc, options)), expected, JSON.stringify(options));
  }
  // The current user A comes first although B is named before, and the second B adds nothing: A
  // has the first color, B the second.
  const colors = reviewerColors(['B', 'A', 'B'], 'A');
  const [first, second] = [colors('A'), colors('B')];
  const marked = preparedDocument(doc, markup('all', { authorColor: colors })).blocks[0] as WordParagraph;
  // The first run is the unchanged `a`. The others are `new` and `old` by A, then `b` by B; an
  // insertion answers with its underline, and a deletion, which has none, with its strike.
  assert.deepEqual(
    marked.runs.slice(1).map(each => [each.font.color, each.font.underline ?? each.font.strike]),
    [
      [first, true],
      [first, true],
      [second, true],
    ],
  );
});

// Under `none`, `a` runs on into `b` and `c` into `d`, which leaves the four blocks `ab`, `cd`,
// `e` and `f`. The second section began at block 4 as read and has to begin at block 2 now; with
// the old index there would be no block to find.
test('sections begin with their own text where paragraphs before them run on', () => {
  const lost = '<w:rPr><w:del w:id="9" w:author="A"/></w:rPr>';
  const p = (text: string, properties = '') => `<w:p><w:pPr>${properties}</w:pPr>${run(text)}</w:p>`;
  const file = wordFile(
    `${p('a', lost) + p('b') + p('c', lost) + p('d', '<w:sectPr/>') + p('e') + p('f')}<w:sectPr/>`,
  );
  const { blocks, sections } = preparedDocument(parseDocx(file), { markup: { view: 'none' } });
  const firsts = sections!.map(({ startBlock }) => (blocks[startBlock] as WordParagraph).runs[0]!.text);
  assert.deepEqual(firsts, ['a', 'e']);
});

// The two moves have different authors, yet the last check wants one color for both: moved text
// isn't colored by reviewer here. Double lines tell it from insertions and deletions.
test('moved text is told from insertions and deletions, whoever moved it', () => {
  const doc = parseDocx(
    wordFile(`<w:p>${changed('moveTo', 'here')}${changed('moveFrom', 'there', 'B')}</w:p>`),
  );
  const [paragraph] = preparedDocument(doc, { markup: { view: 'all' } }).blocks as WordParagraph[];
  const [here, there] = paragraph!.runs.map(each => each.font);
  assert.deepEqual([here!.underline, here!.underlineStyle, there!.doubleStrike], [true, 'double', true]);
  assert.equal(here!.color, there!.color);
});

test('the original view shows text as it looked before', () => {
  // The run is bold now and was italic before. The change record holds the whole earlier
  // formatting, so the original view has to drop the bold as well as bring back the italic.
  const look = '<w:b/><w:rPrChange w:id="1" w:author="A"><w:rPr><w:i/></w:rPr></w:rPrChange>';
  // The same for the paragraph: centered now, aligned to the right before.
  const setting =
    '<w:pPr><w:jc w:val="center"/><w:pPrChange w:id="2" w:author="A"><w:pPr><w:jc w:val="right"/></w:pPr></w:pPrChange></w:pPr>';
  const doc = parseDocx(wordFile(`<w:p>${setting}${run('a', look)}</w:p>`));
  const aligned = (['all', 'original'] as const).map(
    view => (preparedDocument(doc, { markup: { view } }).blocks[0] as WordParagraph).style.align,
  );
  assert.deepEqual(aligned, ['center', 'right']);
  const fonts = (['all', 'original'] as const).map(view => {
    const [first] = (preparedDocument(doc, { markup: { view } }).blocks[0] as WordParagraph).runs;
    return [first!.font.bold === true, first!.font.italic === true];
  });
  assert.deepEqual(fonts, [
    [true, false],
    [false, true],
  ]);
});

test('changes within an equation show as the view has them', () => {
  const names = 'xmlns:m="http://schemas.openxmlformats.org/officeDocument/2006/math"';
  const part = (text: string) => `<m:r><m:t>${text}</m:t></m:r>`;
  const change = (name: string, text: string) => `<w:${name} w:id="1" w:author="A">${part(text)}</w:${name}>`;
  // An unchanged `a`, a deleted `b` and an inserted `c`, all within one equation, so the run stays
  // in each view and only its parts come and go.
  const equation = `<m:oMath ${names}>${part('a')}${change('del', 'b')}${change('ins', 'c')}</m:oMath>`;
  const doc = parseDocx(wordFile(`<w:p>${equation}</w:p>`));
  const shown = (view: MarkupOptions['view']) => {
    const [run] = (preparedDocument(doc, { markup: { view } }).blocks[0] as WordParagraph).runs;
    // The view leaves the node as it is and passes its choice along in `show`; the parts are left
    // out only when the equation is read with it.
    const read = readMath(run!.math!.node, defaultFont(10, 'Calibri'), run!.math!.show);
    // An equation that comes down to one part may be read as that part and not as a row, hence the
    // wrapping.
    return (read.kind === 'row' ? read.items : [read])
      .map(each => (each.kind === 'text' ? each.text : ''))
      .join('');
  };
  assert.deepEqual([shown('all'), shown('none'), shown('original')], ['abc', 'ac', 'ab']);
  // Here the deletion encloses the equation instead, so the whole run goes and the paragraph stays
  // behind empty.
  const deleted = parseDocx(wordFile(`<w:p><w:del w:id="2" w:author="B">${equation}</w:del></w:p>`));
  const [left] = preparedDocument(deleted, { markup: { view: 'none' } }).blocks as WordParagraph[];
  assert.deepEqual(left!.runs, []);
});

test('single cells that came or went, and rows without text, are shaded, or not there at all', () => {
  const cell = (text: string, properties = '') =>
    `<w:tc><w:tcPr>${properties}</w:tcPr><w:p>${run(text)}</w:p></w:tc>`;
  const mark = (name: string) => `<w:${name} w:id="1" w:author="A"/>`;
  // Widths in the file are in twentieths of a point, so 10, 20 and 30 points are written as 200,
  // 400 and 600.
  const grid = [10, 20, 30].map(width => `<w:gridCol w:w="${width * 20}"/>`).join('');
  // The first row loses its middle cell, the second gains one behind a cell that spans two
  // columns, and the third is deleted as a row, with nothing in its cells that could carry a mark.
  const rows = [
    cell('a') + cell('b', mark('cellDel')) + cell('c'),
    cell('wide', '<w:gridSpan w:val="2"/>') + cell('d', mark('cellIns')),
    `<w:trPr>${mark('del')}</w:trPr>${cell('').repeat(3)}`,
  ];
  const body = `<w:tbl><w:tblGrid>${grid}</w:tblGrid>${rows.map(row => `<w:tr>${row}</w:tr>`).join('')}</w:tbl>`;
  const doc = parseDocx(wordFile(`${body}<w:p/>`));
  const shown = (view: MarkupOptions['view']) => {
    const table = preparedDocument(doc, { markup: { view } }).blocks[0] as WordTable;
    // Each cell becomes its text, its span and, if it has a fill, the word `shaded`: `wide2` is
    // the cell `wide` across two columns. An empty cell may have no run, so its text falls back to
    // nothing.
    const cells = table.rows.map(row =>
      row.cells.map(
        each => `${each.paragraphs[0]!.runs[0]?.text ?? ''}${each.span}${each.fill ? ' shaded' : ''}`,
      ),
    );
    return [table.columns, ...cells];
  };
  assert.deepEqual(shown('all'), [
    [10, 20, 30],
    ['a1', 'b1 shaded', 'c1'],
    ['wide2', 'd1 shaded'],
    ['1 shaded', '1 shaded', '1 shaded'],
  ]);
  // Without `b` no cell ends at the border between the columns of 20 and 30 any more than the rest
  // needs it: the column of 20 goes, `wide` shrinks from two columns to one, and the deleted row
  // is missing.
  assert.deepEqual(shown('none'), [
    [10, 30],
    ['a1', 'c1'],
    ['wide1', 'd1'],
  ]);
  // Before the changes there was no `d`, so the second row ends after `wide`. The deleted row is
  // back, and nothing is shaded.
  assert.deepEqual(shown('original'), [[10, 20, 30], ['a1', 'b1', 'c1'], ['wide2'], ['1', '1', '1']]);
});

test('hidden text is left out, shown or printed; fields show their codes', () => {
  const doc = parseDocx(
    wordFile(
      `<w:p>${run('seen ')}${run('hidden', '<w:vanish/>')}<w:fldSimple w:instr=" PAGE ">${run('1')}</w:fldSimple></w:p>`,
    ),
  );
  assert.deepEqual(texts(preparedDocument(doc)), ['seen 1']);
  assert.deepEqual(texts(preparedDocument(doc, { hiddenText: 'printed' })), ['seen hidden1']);
  // The second run is the hidden one. Shown, it carries a dotted underline as its mark; printed,
  // it must look like any other text.
  const underlined = (hiddenText: 'shown' | 'printed') =>
    (preparedDocument(doc, { hiddenText }).blocks[0] as WordParagraph).runs[1]!.font.underlineStyle;
  assert.deepEqual([underlined('shown'), underlined('printed')], ['dotted', undefined]);
  assert.deepEqual(texts(preparedDocument(doc, { fieldCodes: true })), ['seen { PAGE }']);
});

test('fields without a result show their codes, once', () => {
  const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const code = (text: string) => `<w:r><w:instrText>${text}</w:instrText></w:r>`;
  const inner = mark('begin') + code('MERGEFIELD a') + mark('end');
  // Has a separator but nothing between it and the end, and its code contains another field.
  const empty = mark('begin') + code('IF ') + inner + code(' = 1 "b"') + mark('separate') + mark('end');
  // Has no separator at all, so everything in it is code.
  const unseparated = mark('begin') + code('SET c ') + inner + mark('end');
  // Stays open at the end of the first paragraph; its end mark stands at the start of the second.
  const long = mark('begin') + code('TOC') + mark('separate') + run('one');
  const doc = parseDocx(
    wordFile(`<w:p>${empty}${unseparated}${long}</w:p><w:p>${mark('end')}${run('d')}</w:p>`),
  );
  assert.deepEqual(texts(preparedDocument(doc)), ['one', 'd']);
  // The nested code appears inside that of its outer field and not a second time by itself. The
  // result `one` gives way to `{ TOC }`, while `d`, behind the end mark, stays in its own
  // paragraph.
  assert.deepEqual(texts(preparedDocument(doc, { fieldCodes: true })), [
    '{ IF { MERGEFIELD a } = 1 "b" }{ SET c { MERGEFIELD a } }{ TOC }',
    'd',
  ]);
});

test('what fields draw gives way to their codes', () => {
  const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  // Backslashes are doubled for the string literal only; the file gets `\o\ac(○,1)`. The codes ask
  // for an enclosed character, two combined ones, a fraction and a button.
  const codes = [
    'eq \\o\\ac(○,1)',
    'eq \\o(\\s\\up 5(a),\\s\\do 2(b))',
    'EQ \\f(1,2)',
    'MACROBUTTON NoMacro Click',
  ];
  const fields = codes.map(
    code => `${mark('begin')}<w:r><w:instrText>${code}</w:instrText></w:r>${mark('end')}`,
  );
  const doc = parseDocx(wordFile(`<w:p>${fields.join('')}</w:p>`));
  const shown = preparedDocument(doc, { fieldCodes: true });
  assert.deepEqual(texts(shown), [codes.map(code => `{ ${code} }`).join('')]);
  const { runs } = shown.blocks[0] as WordParagraph;
  // The text alone wouldn't show a leftover: a run that still had one of these would be drawn as
  // such in place of its code.
  assert.ok(runs.every(({ enclosed, combined, math }) => !enclosed && !combined && !math));
});

test('entries for an index show by their codes, and count no character', () => {
  const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  // The code itself is formatted as hidden, which is why it shows along with hidden text. Printing
  // hidden text doesn't bring it out, as the last case has it.
  const code = '<w:r><w:rPr><w:vanish/></w:rPr><w:instrText> XE "b" </w:instrText></w:r>';
  const doc = parseDocx(wordFile(`<w:p>${run('a')}${mark('begin')}${code}${mark('end')}${run('b')}</w:p>`));
  const cases: [ViewOptions, string][] = [
    [{}, 'ab'],
    [{ fieldCodes: true }, 'a{ XE "b" }b'],
    [{ hiddenText: 'shown' }, 'a{ XE "b" }b'],
    [{ entryCodes: true }, 'a{ XE "b" }b'],
    [{ hiddenText: 'printed' }, 'ab'],
  ];
  for (const [options, expected] of cases) {
    const shown = preparedDocument(doc, options);
    assert.deepEqual(texts(shown), [expected]);
    const { runs } = shown.blocks[0] as WordParagraph;
    // `a` takes one character, so `b` begins at offset 1 in every view. If the displayed code
    // counted, positions in the view would no longer match those in the document.
    assert.equal(runs.at(-1)!.source.offset, 1);
  }
});

test('what a view leaves alone, and what it made before, stay the same records', () => {
  const plain = parseDocx(wordFile(`<w:p>${run('a')}</w:p>`));
  // With nothing to change, the document itself has to come back, not an equal copy.
  assert.equal(preparedDocument(plain, { markup: { view: 'none' } }), plain);
  const doc = parseDocx(wordFile(`<w:p>${run('a')}</w:p><w:p>${changed('del', 'x')}${run('b')}</w:p>`));
  const first = preparedDocument(doc, { markup: { view: 'none' } });
  // A new document record around the same paragraphs, as after an edit. What is remembered for the
  // whole document can't help here, so the copy of the second paragraph has to be found by the
  // paragraph it was made from.
  const edited = preparedDocument({ ...doc, blocks: [...doc.blocks] }, { markup: { view: 'none' } });
  assert.equal(first.blocks[0], doc.blocks[0]);
  assert.equal(edited.blocks[1], first.blocks[1]);
});

test('references find the nearest text in a style, and tell when their bookmark is gone', () => {
  const field = (code: string) => `<w:p><w:fldSimple w:instr=" ${code} ">${run('saved')}</w:fldSimple></w:p>`;
  const heading = (text: string) => `<w:p><w:pPr><w:pStyle w:val="Heading1"/></w:pPr>${run(text)}</w:p>`;
  const marked = `<w:p><w:bookmarkStart w:id="1" w:name="there"/>${run('x')}<w:bookmarkEnd w:id="1"/></w:p>`;
  // The first reference stands between the headings and finds `First`; the next comes after
  // `Second` and finds that. `STYLEREF 1` is short for the style `heading 1`. With `\s` the saved
  // result stays, as it does for `REF there`, whose bookmark is in the last paragraph.
  const body = [
    heading('First'),
    field('STYLEREF &quot;heading 1&quot;'),
    heading('Second'),
    field('STYLEREF 1'),
    field('STYLEREF 1 \\s'),
    field('REF gone'),
    field('REF there'),
  ];
  const name = '<w:style w:type="paragraph" w:styleId="Heading1"><w:name w:val="heading 1"/></w:style>';
  const file = wordFile(body.join('') + marked, {
    'word/_rels/document.xml.rels': relationships({ rId1: ['styles', 'styles.xml'] }),
    'word/styles.xml': `<w:styles ${wordNamespaces}>${name}</w:styles>`,
  });
  const doc = parseDocx(file);
  const expected = [
    'First',
    'First',
    'Second',
    'Second',
    'saved',
    'Error! Reference source not found.',
    'saved',
    'x',
  ];
  assert.deepEqual(texts(preparedDocument(doc)), expected);
  // Reads the same file again with the earlier document at hand: the computed field must then be
  // the very same record, not only say the same.
  const again = parseDocx(file, { reuse: doc });
  assert.equal(preparedDocument(again).blocks[1], preparedDocument(doc).blocks[1]);
});

test('links in a table of contents look like its other text', () => {
  const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const link = `<w:r><w:rPr><w:rStyle w:val="Hyperlink"/></w:rPr><w:t>x</w:t></w:r>`;
  // The contents run from the first paragraph into the second. Two links lie within them and the
  // third behind their end, so only the last one keeps the blue of its style.
  const contents = `<w:p>${mark('begin')}<w:r><w:instrText> TOC \\h </w:instrText></w:r>${mark('separate')}${link}</w:p><w:p>${link}${mark('end')}${link}</w:p>`;
  const style =
    '<w:style w:type="character" w:styleId="Hyperlink"><w:name w:val="Hyperlink"/><w:rPr><w:color w:val="0000FF"/></w:rPr></w:style>';
  const doc = parseDocx(
    wordFile(contents, {
      'word/_rels/document.xml.rels': relationships({ rId1: ['styles', 'styles.xml'] }),
      'word/styles.xml': `<w:styles ${wordNamespaces}>${style}</w:styles>`,
    }),
  );
  const colors = doc.blocks.flatMap(block =>
    block.kind === 'paragraph' ? block.runs.map(run => run.font.color) : [],
  );
  assert.deepEqual(colors, ['#000000', '#000000', '#0000ff']);
});

test('references in tables follow the text that they are about', () => {
  const field = `<w:p><w:fldSimple w:instr=" STYLEREF Title ">${run('saved')}</w:fldSimple></w:p>`;
  const titles = ['One', 'Two'].map(
    text => `<w:p><w:pPr><w:pStyle w:val="Title"/></w:pPr>${run(text)}</w:p>`,
  );
  const table = `<w:tbl><w:tblGrid><w:gridCol w:w="900"/></w:tblGrid><w:tr><w:tc>${field}</w:tc></w:tr></w:tbl>`;
  const doc = parseDocx(
    wordFile(titles.join('') + table, {
      'word/_rels/document.xml.rels': relationships({ rId1: ['styles', 'styles.xml'] }),
      'word/styles.xml': `<w:styles ${wordNamespaces}><w:style w:type="paragraph" w:styleId="Title"><w:name w:val="Title"/></w:style></w:styles>`,
    }),
  );
  const [one, two, cells] = doc.blocks;
  // Every call makes a new document from the same block records, so the table has to be looked at
  // anew for the titles before it.
  const shown = (...blocks: WordDocumentModel['blocks']) =>
    preparedDocument({ ...doc, blocks }).blocks.at(-1) as WordTable;
  const [before, after] = [shown(one!, two!, cells!), shown(one!, cells!)];
  // The result is in `display`; the run's own text is still `saved`.
  const said = [before, after].map(each => each.rows[0]!.cells[0]!.paragraphs[0]!.runs[0]!.display);
  assert.deepEqual(said, ['Two', 'One']);
  // A third document with the same blocks as the second gets the same table record, so its layout
  // can be found again.
  assert.equal(shown(one!, cells!), after);
});

test('the code of a table of contents stands in the place of all its entries', () => {
  const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const field = (code: string) =>
    `${mark('begin')}<w:r><w:instrText>${code}</w:instrText></w:r>${mark('separate')}`;
  const t = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
  const entry = (name: string) => `${field(`PAGEREF ${name}`)}${t(name)}${mark('end')}`;
  // The contents begin in the first paragraph and end within the third. The second lies wholly
  // inside and leaves no block behind, the third keeps what follows the end mark, and `PAGEREF c`,
  // being outside, shows a code of its own.
  const body = [
    t('before') + field('TOC') + t('One') + entry('a'),
    t('Two') + entry('b'),
    t('Three') + mark('end') + t('behind') + entry('c'),
    t('text'),
  ];
  const doc = parseDocx(wordFile(body.map(each => `<w:p>${each}</w:p>`).join('')));
  const shown = preparedDocument(doc, { fieldCodes: true }).blocks.map(block =>
    block.kind === 'paragraph' ? block.runs.map(run => run.display ?? run.text).join('') : '',
  );
  assert.deepEqual(shown, ['before{ TOC }', 'behind{ PAGEREF c }', 'text']);
});

test('list items are labelled and counted without those that a view leaves out', () => {
  const item = (text: string, mark = '') =>
    `<w:p><w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>${mark}</w:pPr>${text}</w:p>`;
  const list = `<w:numbering ${wordNamespaces}><w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1"/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`;
  const end = (kind: string) => `<w:rPr><w:${kind} w:id="9" w:author="A"/></w:rPr>`;
  const cell = `<w:tbl><w:tr><w:tc>${item(run('in'))}</w:tc></w:tr></w:tbl>`;
  // The saved `5` of the reference is the number with which `b` was read. That matters, because
  // only a reference that agrees with the read number is given the shown one.
  const items = [
    item(run('a')),
    item(changed('del', 'lost'), end('del')),
    cell,
    item(changed('ins', 'new'), end('ins')),
    item(`<w:bookmarkStart w:id="1" w:name="b"/>${run('b')}<w:bookmarkEnd w:id="1"/>`),
    `<w:p><w:fldSimple w:instr="REF b \\r \\h">${run('5')}</w:fldSimple></w:p>`,
  ];
  const doc = parseDocx(
    wordFile(items.join(''), {
      'word/numbering.xml': list,
      'word/_rels/document.xml.rels': relationships({ n: ['numbering', 'numbering.xml'] }),
    }),
  );
  // A table is replaced by the paragraphs of its first cell, as `texts` can't read tables; this
  // also shows that items in cells share the count.
  const shown = (options: MarkupOptions) =>
    preparedDocument(doc, { markup: options }).blocks.flatMap(block =>
      texts({
        blocks: block.kind === 'table' ? block.rows[0]!.cells[0]!.paragraphs : [block],
      } as unknown as WordDocumentModel),
    );
  // Without `lost`, `b` moves from 5 to 4 and the reference with it. The original view keeps
  // `lost` but has no `new`, which makes 4 as well. In the last case A isn't among the authors
  // shown, so A's changes count as accepted and the numbers are those of `none`.
  const cases: [MarkupOptions, string][] = [
    [{ view: 'all' }, '1 a|2 lost|3 in|4 new|5 b|5'],
    [{ view: 'none' }, '1 a|2 in|3 new|4 b|4'],
    [{ view: 'original' }, '1 a|2 lost|3 in|4 b|4'],
    [{ view: 'all', authors: ['B'] }, '1 a|2 in|3 new|4 b|4'],
  ];
  for (const [options, wanted] of cases)
    assert.equal(shown(options).join('|').replaceAll('\t', ' '), wanted, JSON.stringify(options));
});
