/*
 * The tests build small Word files from strings of XML, compare two versions or combine two
 * reviewed copies, and look at what is left once the changes in the result are accepted or
 * rejected. Short builders make runs, paragraphs, tables and fields, and tests with more complex
 * needs add builders of their own for tracked changes, moves, notes, headers or comments. Most
 * expectations go through an outline that keeps text and block structure but drops attributes and
 * formatting, so tests about looks, names or authors read the XML or the model instead. Where two
 * copies are combined, the result is mostly checked in both orders, because it should not matter
 * whose copy comes first. A missing result means that there was nothing to mark, and several tests
 * count on that.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { serialize } from '#core/lossless/node.ts';
import { commentMarkers } from '#docx/edit/comments/comment-anchors.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { type ReviewAction, resolveAll, resolveSelected } from '#docx/edit/review/resolving/accept-reject.ts';
import { runCommand } from '#docx/edit/session/run-command.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { contentTypes, relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { combineDocuments, compareDocuments } from './compare-documents.ts';
import type { CompareOptions } from './plan-changes.ts';

/**
 * Changes that the comparison itself finds are put down to this author. Tests that combine copies
 * of Ann and Ben and read the names replace it with Cat, so that a change found without tracking
 * can be told from theirs.
 */
const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };
/**
 * The look goes into the run properties, and without one the element is left out altogether.
 * Spaces are preserved because many cases begin or end a run with one. The text goes in unescaped,
 * so it must not hold characters such as & or <.
 */
const t = (text: string, look = '') =>
  `<w:r>${look && `<w:rPr>${look}</w:rPr>`}<w:t xml:space="preserve">${text}</w:t></w:r>`;
/**
 * An empty text gives a paragraph without any run, which is how the cases write an empty line. The
 * properties are raw XML for w:pPr, so a tracked paragraph end can be passed as well as an
 * alignment.
 */
const p = (text: string, properties = '') =>
  `<w:p>${properties && `<w:pPr>${properties}</w:pPr>`}${text && t(text)}</w:p>`;
/**
 * Each cell holds exactly one paragraph, since a Word cell needs at least one. The outline of
 * row('x', 'y') is therefore "(tr (tc (p x))(tc (p y)))".
 */
const row = (...cells: string[]) => `<w:tr>${cells.map(cell => `<w:tc>${p(cell)}</w:tc>`).join('')}</w:tr>`;
/**
 * The rows are simply joined, so two rows may also come as one string, as in table(row('old') +
 * row('new')).
 */
const table = (...rows: string[]) => `<w:tbl><w:tblPr/><w:tblGrid/>${rows.join('')}</w:tbl>`;
const control = (content: string) => `<w:sdt><w:sdtPr/><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
const math = (text: string) =>
  `<w:p>${t('So ')}<m:oMath xmlns:m="http://schemas.openxmlformats.org/officeDocument/2006/math"><m:r><m:t>${text}</m:t></m:r></m:oMath></w:p>`;
/**
 * The field has a begin, an instruction and an end but no separator, so it has no result to show.
 * The outline strips tags only and keeps the instruction text, so XE "fox" and XE "hare" still
 * count as different there.
 */
const entry = (code: string) => {
  const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const instruction = `<w:r><w:instrText>${code}</w:instrText></w:r>`;
  return `<w:p>${t('The')}${mark('begin')}${instruction}${mark('end')}${t(' fox')}</w:p>`;
};

const open = (file: Uint8Array) => new WordEditingDocument(parseDocx(file));

/** The text with its tables and controls. */
const outline = (document: WordEditingDocument) =>
  serialize(document.body)
    .replace(/<w:(p|tbl|tr|tc|sdt)(?=[ />])[^>]*?(\/?)>/g, (_, name, closed) =>
      closed ? `(${name})` : `(${name} `,
    )
    .replace(/<\/w:(?:p|tbl|tr|tc|sdt)>/g, ')')
    .replace(/<[^>]*>/g, '');

/**
 * Both sides of a check are reduced to the same outline: table(row('x')) becomes "(tbl (tr (tc (p
 * x))))". Properties such as w:pPr or w:tcPr leave no trace in it, so a difference in formatting
 * alone goes unnoticed here.
 */
function resolved(file: Uint8Array, action: ReviewAction): string {
  return outline(runCommand(open(file), caretAt(0, 0), resolveAll(action)).document);
}

/** What a document says once all changes of some reviewers are rejected and all others accepted. */
function leftOf(changed: WordEditingDocument, rejected: readonly string[]): string {
  // Rejecting has to come first, since accepting everything would leave no change to reject. An
  // empty list must reject nobody's changes, unlike a list that is left out, which rejects those
  // of all reviewers; callers without a name rely on this.
  const { document } = runCommand(changed, caretAt(0, 0), resolveAll('reject', rejected));
  return outline(runCommand(document, caretAt(0, 0), resolveAll('accept')).document);
}

test('accepting all changes gives the revised document, rejecting them the original', () => {
  // Each case has a name for the failure message, the original body and the revised one. Where a
  // table comes last in the content, an empty paragraph follows it, because the body of a Word
  // document ends with a paragraph.
  const cases: [string, string, string][] = [
    ['words', p('The brown fox'), p('The red fox jumps')],
    ['paragraphs between others', p('a b c') + p('z'), p('a b c') + p('new one') + p('z')],
    ['the last paragraphs', p('first one') + p('second one') + p('third'), p('first one')],
    ['nothing in common', p('one') + table(row('x', 'y')) + p('two'), p('other') + p('text')],
    ['a paragraph before a table', p('gone') + table(row('x')) + p(''), table(row('x')) + p('')],
    [
      'rows',
      table(row('a b', '1'), row('c d', '2')) + p(''),
      table(row('a b', '1'), row('new', '3'), row('c d', '4')) + p(''),
    ],
    ['columns', table(row('a', '1')) + p(''), table(row('a', 'x', '1')) + p('')],
    ['controls', p('a') + control(p('in it')) + p('z'), p('a') + p('z')],
    [
      'text of controls',
      control(p('Name of the firm')) + p('z'),
      control(p('Name of a firm') + p('more')) + p('z'),
    ],
    ['equations', math('x=1'), math('x=2')],
    ['index marks', entry('XE "fox"'), entry('XE "hare"') + p('new')],
    ['one index mark', p('The fox'), entry('XE "fox"')],
  ];
  // Each pair also runs the other way round, so a case written as an insertion tests the matching
  // deletion too. The case with a new column, for instance, also covers a column that is taken
  // out.
  for (const [name, original, revised] of cases)
    for (const [from, to] of [
      [original, revised],
      [revised, original],
    ] as const) {
      // The result is undefined when nothing differs. The pairs here do differ, so the non-null
      // assertion holds, and a comparison that missed the difference would fail when the file is
      // opened.
      const result = compareDocuments(wordFile(from), wordFile(to), track)!;
      assert.equal(resolved(result, 'accept'), outline(open(wordFile(to))), `${name}, accepted`);
      assert.equal(resolved(result, 'reject'), outline(open(wordFile(from))), `${name}, rejected`);
    }
});

test('a floating text box that was moved, rewritten or taken out is one box once the changes are accepted', () => {
  // The offset is written in EMU, of which 12700 make one point, so a box at 12700 reads back with
  // y = 1. The id and the size are the same for all boxes, which leaves place and text as the only
  // differences.
  const box = (y: number, text: string) =>
    `<w:r><w:drawing><wp:anchor xmlns:wp="http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing" behindDoc="0"><wp:positionV relativeFrom="paragraph"><wp:posOffset>${y}</wp:posOffset></wp:positionV><wp:extent cx="900000" cy="900000"/><wp:docPr id="7" name="Box"/><a:graphic xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"><a:graphicData><wps:wsp xmlns:wps="http://schemas.microsoft.com/office/word/2010/wordprocessingShape"><wps:txbx><w:txbxContent>${p(text)}</w:txbxContent></wps:txbx></wps:wsp></a:graphicData></a:graphic></wp:anchor></w:drawing></w:r>`;
  // The paragraph around the boxes has the same text in both versions, so any change found belongs
  // to a box. Called without arguments it gives the version that has no box.
  const version = (...boxes: readonly string[]) =>
    wordFile(`<w:p>${t('abc')}${boxes.join('')}</w:p>${p('z')}<w:sectPr/>`);
  // Each box in the model becomes a string such as "1 The red fox". Because whole lists are
  // compared, a box that stayed behind at its old place would show up as a second entry.
  const boxes = (file: Uint8Array, action: ReviewAction) =>
    runCommand(open(file), caretAt(0, 0), resolveAll(action)).document.model.textBoxes.map(
      ({ y, paragraphs }) => `${y} ${paragraphs.map(({ runs }) => runs.map(({ text }) => text).join(''))}`,
    );
  const [old, later] = ['The brown fox', 'The red fox'];
  // A row holds the two files, then the boxes expected after rejecting and after accepting. The
  // rows cover a new place, a new text, both at once, a box taken out and a box added.
  for (const [from, to, before, after] of [
    [version(box(0, old)), version(box(12700, old)), [`0 ${old}`], [`1 ${old}`]],
    [version(box(0, old)), version(box(0, later)), [`0 ${old}`], [`0 ${later}`]],
    [version(box(0, old)), version(box(12700, later)), [`0 ${old}`], [`1 ${later}`]],
    [version(box(0, old)), version(), [`0 ${old}`], []],
    [version(), version(box(0, old)), [], [`0 ${old}`]],
  ] as const) {
    const result = compareDocuments(from, to, track)!;
    assert.deepEqual([boxes(result, 'reject'), boxes(result, 'accept')], [before, after]);
  }
  // Of a text that both have, the changed words alone are marked.
  const { textBoxes } = open(compareDocuments(version(box(0, old)), version(box(0, later)), track)!).model;
  // Every run is written with the kind of its change before the colon, and with nothing there if
  // it is unchanged. This shows that the box is marked word by word, not deleted and inserted as a
  // whole.
  const texts = textBoxes.map(({ paragraphs }) =>
    paragraphs[0]!.runs.map(({ text, revision }) => `${revision?.type ?? ''}:${text}`),
  );
  assert.deepEqual(texts, [[':The ', 'deletion:brown', 'insertion:red', ': fox']]);
});

test('only what is asked for is compared', () => {
  // The two versions of a pair differ in one respect only, and the options switch off just that
  // one: the doubled space, the bold run, the centred paragraph or the text in a table cell.
  const cases: [string, string, CompareOptions][] = [
    [p('one two'), p('one  two'), { whiteSpace: false }],
    [p('one'), `<w:p>${t('one', '<w:b/>')}</w:p>`, { formatting: false }],
    [p('one'), p('one', '<w:jc w:val="center"/>'), { formatting: false }],
    [table(row('a')) + p('z'), table(row('b')) + p('z'), { tables: false }],
  ];
  for (const [original, revised, options] of cases) {
    const [from, to] = [wordFile(original), wordFile(revised)];
    // With the option off there must be no result at all, not a file without changes. The second
    // check shows that the pair does differ by default; without it, a comparison that never found
    // anything would pass.
    assert.equal(compareDocuments(from, to, track, options), undefined);
    assert.ok(compareDocuments(from, to, track));
  }
});

test('text that looks different keeps what it looked like before', () => {
  // The original has two runs of the same look, while the revised text formats only the second.
  // The run boundary is therefore the same in both, and only "marked" should carry a run change.
  const from = wordFile(`<w:p>${t('plain and ')}${t('marked')}</w:p>`);
  const to = wordFile(
    `<w:p><w:pPr><w:jc w:val="center"/></w:pPr>${t('plain and ')}${t('marked', '<w:b/><w:color w:val="FF0000"/>')}</w:p>`,
  );
  const xml = serialize(open(compareDocuments(from, to, track)!).body);
  // The old properties inside w:pPrChange are empty because the original paragraph had none.
  // Rejecting needs this empty element to know that the centring has to go.
  assert.match(xml, /<w:jc w:val="center"\/><w:pPrChange [^>]*><w:pPr\/?>/);
  // The revised run asks for w:b alone, yet w:bCs is expected beside it, so the result spells bold
  // out for complex scripts too. The record of the old look comes last within the run properties.
  assert.match(xml, /<w:rPr><w:b\/><w:bCs\/><w:color w:val="FF0000"\/><w:rPrChange .*?marked/);
  // The words are the same in both versions, so nothing may be inserted or deleted. The space at
  // the end of the pattern keeps it from matching names that only begin alike, such as w:delText.
  assert.doesNotMatch(xml, /<w:(?:ins|del) /);
});

test('notes and headers are compared one by one, and earlier changes count as accepted', () => {
  // Note and header live in parts of their own, so the file needs their content types and
  // relationships as well. The note is found through id 2 and the header through rId2; both must
  // agree with the references in the body.
  const file = (note: string, header: string, earlier = '') =>
    wordFile(
      `<w:p>${t('text')}${earlier}<w:r><w:footnoteReference w:id="2"/></w:r></w:p><w:sectPr><w:headerReference w:type="default" r:id="rId2"/></w:sectPr>`,
      {
        '[Content_Types].xml': contentTypes({
          'word/document.xml': 'wordprocessingml.document.main',
          'word/footnotes.xml': 'wordprocessingml.footnotes',
          'word/header1.xml': 'wordprocessingml.header',
        }),
        'word/_rels/document.xml.rels': relationships({
          rId1: ['footnotes', 'footnotes.xml'],
          rId2: ['header', 'header1.xml'],
        }),
        'word/footnotes.xml': `<w:footnotes ${wordNamespaces}><w:footnote w:id="2">${p(note)}</w:footnote></w:footnotes>`,
        'word/header1.xml': `<w:hdr ${wordNamespaces}>${p(header)}</w:hdr>`,
      },
    );
  // The revised copy already carries a tracked insertion by Bob. It has to count as plain text of
  // that copy, so " more" is expected among the differences from the original.
  const inserted = `<w:ins w:id="7" w:author="Bob">${t(' more')}</w:ins>`;
  const { package: pkg } = open(
    compareDocuments(file('See page 1', 'Draft'), file('See page 2', 'Final', inserted), track)!,
  ).model;
  // This lists the pieces of text in a part in document order, whether kept, deleted or inserted.
  // Requiring a space or the closing bracket after the name keeps elements such as w:tab out.
  const changes = (part: string) =>
    [...new TextDecoder().decode(pkg.bytes(part)).matchAll(/<w:(?:t|delText)(?: [^>]*)?>([^<]*)/g)].map(
      each => each[1],
    );
  // Only the number changes in the note: "See page " stays one unmarked piece, followed by the
  // deleted 1 and the inserted 2. In the header no word is shared, so the old one is followed by
  // the new one.
  assert.deepEqual(changes('word/footnotes.xml'), ['See page ', '1', '2']);
  assert.deepEqual(changes('word/header1.xml'), ['Draft', 'Final']);
  assert.deepEqual(changes('word/document.xml'), ['text', ' more']);
});

test('pages, tables, rows and cells that are set in another way lead back to how they were', () => {
  const section = (width: number, inner = '') =>
    `<w:sectPr>${inner}<w:pgSz w:w="${width}" w:h="9000"/></w:sectPr>`;
  // The width sets the first section and the grid column, and one more than it sets the last
  // section. One number thus changes three places, and the two sections stay distinguishable: 5000
  // and 5001 become 7000 and 7001.
  const file = (width: number, align: string, cell: string, more = '') =>
    wordFile(
      `<w:p><w:pPr>${section(width)}</w:pPr></w:p><w:tbl><w:tblPr><w:jc w:val="${align}"/></w:tblPr><w:tblGrid><w:gridCol w:w="${width}"/></w:tblGrid><w:tr>${more}<w:tc><w:tcPr>${cell}</w:tcPr>${p('same')}</w:tc></w:tr></w:tbl>${p('end')}${section(width + 1)}`,
    );
  const from = file(5000, 'left', '<w:noWrap/>');
  const to = file(7000, 'center', '<w:vAlign w:val="center"/>', '<w:trPr><w:cantSplit/></w:trPr>');
  // An empty w:trPr says the same as none, and rejecting the row change may leave one behind where
  // the original had nothing. It is removed on both sides so that only real settings are compared.
  const looks = (bytes: Uint8Array, action: ReviewAction) =>
    serialize(runCommand(open(bytes), caretAt(0, 0), resolveAll(action)).document.body).replace(
      /<w:trPr\/>|<w:trPr><\/w:trPr>/g,
      '',
    );
  const result = compareDocuments(from, to, track)!;
  // The records of earlier settings are expected in document order: the section that ends in the
  // first paragraph, then table, grid, row and cell, and at last the section of the body.
  const kinds = [...serialize(open(result).body).matchAll(/<w:(\w+)Change /g)].map(each => each[1]);
  assert.deepEqual(kinds, ['sectPr', 'tblPr', 'tblGrid', 'trPr', 'tcPr', 'sectPr']);
  // The two source files hold no changes, so accepting does nothing to them but send them through
  // the same command and serializer as the result. The strings can then be compared directly.
  assert.equal(looks(result, 'accept'), looks(to, 'accept'));
  assert.equal(looks(result, 'reject'), looks(from, 'accept'));
  // The text is the same in both files, so with formatting left out nothing remains to report.
  assert.equal(compareDocuments(from, to, track, { formatting: false }), undefined);
});

test('columns that begin below a headline come with their section, and go with it', () => {
  const pages = (more: string) => `<w:sectPr>${more}<w:pgSz w:w="9000" w:h="9000"/></w:sectPr>`;
  const whole = wordFile(p('Headline') + p('Some text') + pages(''));
  // A section's properties stand at its end. The headline paragraph closes the first section, and
  // the last w:sectPr describes the second one, which goes on upon the same page in two columns.
  const parted = wordFile(
    p('Headline', pages('')) + p('Some text') + pages('<w:type w:val="continuous"/><w:cols w:num="2"/>'),
  );
  // For each section this gives how it begins and its number of columns. The length of the list
  // matters as much: a section that stayed after its rejection would add an entry.
  const sections = (file: Uint8Array, action: ReviewAction) =>
    runCommand(open(file), caretAt(0, 0), resolveAll(action)).document.model.sections!.map(
      ({ breakType, columns }) => [breakType, columns?.count],
    );
  // One direction adds the section break below the headline, the other takes it out. Both have to
  // restore the full list of sections.
  for (const [from, to] of [
    [whole, parted],
    [parted, whole],
  ] as const) {
    const result = compareDocuments(from, to, track)!;
    assert.deepEqual(sections(result, 'accept'), sections(to, 'accept'));
    assert.deepEqual(sections(result, 'reject'), sections(from, 'accept'));
  }
});

test('headers that only the revised document has come as changes', () => {
  const reference = (type: string, id: string) => `<w:headerReference w:type="${type}" r:id="${id}"/>`;
  const section = `<w:sectPr>${reference('default', 'rId1')}${reference('even', 'rId2')}</w:sectPr>`;
  // The even header has an effect only through w:evenAndOddHeaders in the settings part. Bringing
  // the two headers along is therefore not enough; the setting has to come with them, which is
  // checked further down.
  const revised = wordFile(p('text') + section, {
    '[Content_Types].xml': contentTypes({
      'word/document.xml': 'wordprocessingml.document.main',
      'word/header1.xml': 'wordprocessingml.header',
      'word/header2.xml': 'wordprocessingml.header',
      'word/settings.xml': 'wordprocessingml.settings',
    }),
    'word/_rels/document.xml.rels': relationships({
      rId1: ['header', 'header1.xml'],
      rId2: ['header', 'header2.xml'],
      rId3: ['settings', 'settings.xml'],
    }),
    'word/header1.xml': `<w:hdr ${wordNamespaces}>${p('Odd')}</w:hdr>`,
    'word/header2.xml': `<w:hdr ${wordNamespaces}>${p('Even')}</w:hdr>`,
    'word/settings.xml': `<w:settings ${wordNamespaces}><w:evenAndOddHeaders/></w:settings>`,
  });
  const { model } = open(compareDocuments(wordFile(p('text')), revised, track)!);
  // The part is looked up through the section of the result, not by a fixed name, because the
  // comparison is free to name the added parts in its own way.
  const textOf = (kind: 'default' | 'even') =>
    new TextDecoder().decode(model.package.bytes(model.sections?.[0]?.headers[kind]?.part ?? ''));
  // The text must stand inside an insertion, since the original had no header to which it could
  // belong. The s flag lets the dot cross line breaks in the part.
  assert.match(textOf('default'), /<w:ins [^>]*>.*>Odd</s);
  assert.match(textOf('even'), /<w:ins [^>]*>.*>Even</s);
  assert.ok(model.differentOddEvenPages);
  // The body text is equal, so without headers the comparison has nothing left and gives no
  // result.
  assert.equal(compareDocuments(wordFile(p('text')), revised, track, { headers: false }), undefined);
});

test('updated fields and tables are no change, and an amount changes as a whole', () => {
  const run = (content: string) => `<w:r>${content}</w:r>`;
  const field = (code: string, shown: string) =>
    `${run('<w:fldChar w:fldCharType="begin"/>')}${run(`<w:instrText>${code}</w:instrText>`)}${run('<w:fldChar w:fldCharType="separate"/>')}${t(shown)}${run('<w:fldChar w:fldCharType="end"/>')}`;
  // A table of contents runs over two paragraphs, with its end mark in the second, and is followed
  // by a reference and a price. Field marks thus have to be followed across paragraph borders to
  // know which text is only a result.
  const version = (mark: string, page: string, price: string) =>
    `<w:p>${run('<w:fldChar w:fldCharType="begin"/>')}${run('<w:instrText>TOC \\o</w:instrText>')}${run('<w:fldChar w:fldCharType="separate"/>')}${t(`One ${page}`)}</w:p><w:p>${run('<w:fldChar w:fldCharType="end"/>')}</w:p><w:p>${t('see ')}${field(`REF ${mark}`, '3.1')}${t(` for ${price}`)}</w:p>`;
  // The versions differ in the bookmark that the reference names and in the page number shown in
  // the table of contents. Both are things an update rewrites by itself, so no change may come of
  // them.
  const [before, after] = [version('_Ref1', '2', '0.42'), version('_Ref2', '12', '0.42')].map(body =>
    wordFile(body),
  );
  assert.equal(compareDocuments(before!, after!, track), undefined);
  // The fields differ here as before, but the price is text that somebody wrote. It has to be
  // found although the differences around it are ignored, and 0.42 goes out whole instead of
  // losing only its last digit.
  const changed = compareDocuments(before!, wordFile(version('_Ref2', '12', '0.45')), track)!;
  assert.match(serialize(open(changed).body), />0\.42<\/w:delText>.*>0\.45<\/w:t>/);
});

test('a style that looks different does so for all of its text, without a change for each', () => {
  // The default paragraph style alone carries the size, and the runs have none of their own. Any
  // size read from the result therefore comes from the style.
  const version = (size: number, word: string) =>
    wordFile(`${p(`one ${word}`)}${p('two')}`, {
      'word/styles.xml': `<w:styles ${wordNamespaces}><w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:name w:val="Normal"/><w:rPr><w:sz w:val="${size}"/></w:rPr></w:style></w:styles>`,
      'word/_rels/document.xml.rels': relationships({ rId1: ['styles', 'styles.xml'] }),
    });
  // The size in a style counts half points, so 22 and 20 mean 11 and 10 points. The changed word
  // makes sure that there is a result at all.
  const { model, body } = open(compareDocuments(version(22, 'old'), version(20, 'new'), track)!);
  assert.doesNotMatch(serialize(body), /rPrChange/);
  const sizes = model.blocks.flatMap(block =>
    block.kind === 'paragraph' ? block.runs.map(run => run.font.size) : [],
  );
  // A single entry means that every run has the size of the revised style. A size of 11 would show
  // that the old style was kept or that its look was written into some runs.
  assert.deepEqual([...new Set(sizes)], [10]);
});

test('a paragraph in another style brings no look of its own, and what two people set of it adds up', () => {
  const by = (author: string) => `w:id="1" w:author="${author}" w:date="2025-01-01T00:00:00Z"`;
  const style = (id: string, look: string) =>
    `<w:style w:type="paragraph" w:styleId="${id}"><w:name w:val="${id}"/><w:rPr>${look}</w:rPr></w:style>`;
  // Only the style Title has a look, bold and large. If that look turned up in the properties of a
  // run, it would have been copied out of the style.
  const version = (content: string) =>
    wordFile(content + p('The end'), {
      'word/styles.xml': `<w:styles ${wordNamespaces}>${style('Title', '<w:b/><w:sz w:val="40"/>')}</w:styles>`,
      'word/_rels/document.xml.rels': relationships({ rId1: ['styles', 'styles.xml'] }),
    });
  // The setting is followed by a record with empty old properties, so the named author added it to
  // a paragraph that had none. The function below does the same for the look of a run.
  const set = (author: string, setting: string) =>
    `${setting}<w:pPrChange ${by(author)}><w:pPr/></w:pPrChange>`;
  const look = (author: string, own: string) => `${own}<w:rPrChange ${by(author)}><w:rPr/></w:rPrChange>`;
  const title = '<w:pStyle w:val="Title"/>';
  const centered = '<w:jc w:val="center"/>';
  // Splitting at the opening tag leaves the inside of the first paragraph together with its
  // closing tag. This works because the paragraphs here have no attributes.
  const accepted = (file: Uint8Array) =>
    serialize(runCommand(open(file), caretAt(0, 0), resolveAll('accept')).document.body).split('<w:p>')[1];
  const one = version(p('one'));
  // The style reference is all that may be added. The run stays without properties, although the
  // text now shows as bold and large through its style.
  assert.equal(
    accepted(compareDocuments(one, version(p('one', title)), track)!),
    `<w:pPr>${title}</w:pPr>${t('one')}</w:p>`,
  );
  // Ann gives the paragraph a style and sets the text in italics; Ben centres the same paragraph
  // and strikes the same text through. None of the settings exclude each other, so a combined copy
  // has to hold all four.
  const ann = version(
    `<w:p><w:pPr>${set('Ann', title)}</w:pPr>${t('one', look('Ann', '<w:i/><w:iCs/>'))}</w:p>`,
  );
  const ben = version(
    `<w:p><w:pPr>${set('Ben', centered)}</w:pPr>${t('one', look('Ben', '<w:strike/>'))}</w:p>`,
  );
  // The same string is expected for either order of the copies. It can be fixed because the schema
  // prescribes the order of the properties: w:pStyle before w:jc, and w:i before w:strike.
  for (const both of [combineDocuments(ann, ben, track), combineDocuments(ben, ann, track)])
    assert.equal(
      accepted(both!),
      `<w:pPr>${title}${centered}</w:pPr>${t('one', '<w:i/><w:iCs/><w:strike/>')}</w:p>`,
    );
});

test('combined copies keep whose changes they hold', () => {
  const by = (author: string) => `w:id="1" w:author="${author}" w:date="2025-01-01T00:00:00Z"`;
  const ins = (author: string, text: string) => `<w:ins ${by(author)}>${t(text)}</w:ins>`;
  const del = (author: string, text: string) =>
    `<w:del ${by(author)}><w:r><w:delText>${text}</w:delText></w:r></w:del>`;
  // The properties of the paragraph mark say who added or deleted the end of a paragraph. An
  // inserted mark means that rejecting joins the paragraph with the next one, and a deleted mark
  // means that accepting does.
  const mark = (kind: string, author: string) => `<w:pPr><w:rPr><w:${kind} ${by(author)}/></w:rPr></w:pPr>`;
  const paragraph = (...content: string[]) => `<w:p>${content.join('')}</w:p>`;
  const last = p('The end');
  const fieldMark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  // The element names are passed in because deleted fields are written differently: w:delInstrText
  // and w:delText inside a deletion, w:instrText and w:t elsewhere. The case with the reference
  // needs both forms of one field.
  const field = (code: string, text: string) =>
    `${fieldMark('begin')}<w:r><w:${code}> REF a </w:${code}></w:r>${fieldMark('separate')}<w:r><w:${text}>9.1</w:${text}></w:r>${fieldMark('end')}`;
  // The expected texts follow from the pieces alone. In the first case "The ", "very " and "
  // brown" meet once "quick" is gone, which is why two spaces stand there. The last entry lists,
  // in sorted order, the people whose names the result may carry.
  const cases: [
    name: string,
    ann: string,
    ben: string,
    accepted: string,
    rejected: string,
    authors: string[],
  ][] = [
    [
      'words',
      paragraph(t('The '), ins('Ann', 'very '), del('Ann', 'quick'), t(' brown fox jumps')),
      paragraph(t('The quick brown '), del('Ben', 'fox'), ins('Ben', 'dog'), t(' jumps')),
      p('The very  brown dog jumps'),
      p('The quick brown fox jumps'),
      ['Ann', 'Ben'],
    ],
    [
      'an amount in words and figures',
      p('within ninety (90) days'),
      paragraph(t('within '), del('Ben', 'ninety (90)'), ins('Ben', 'sixty (60)'), t(' days')),
      p('within sixty (60) days'),
      p('within ninety (90) days'),
      ['Ben'],
    ],
    [
      'a paragraph that somebody began behind another',
      p('one') + last,
      paragraph(mark('ins', 'Ben'), t('one')) + paragraph(ins('Ben', 'two')) + last,
      p('one') + p('two') + last,
      p('one') + last,
      ['Ben'],
    ],
    [
      'a paragraph that runs on into new text',
      paragraph(t('Some heading')) + p('Another one'),
      paragraph(mark('del', 'Ben'), t('So'), del('Ben', 'me heading')) +
        paragraph(mark('ins', 'Ben'), ins('Ben', 'it goes')) +
        p('Another one'),
      p('Soit goes') + p('Another one'),
      p('Some heading') + p('Another one'),
      ['Ben'],
    ],
    [
      'the same change',
      paragraph(t('one '), ins('Ann', 'two '), t('three')),
      paragraph(t('one '), ins('Ann', 'two '), t('three'), ins('Ben', ' four')),
      p('one two three four'),
      p('one three'),
      ['Ann', 'Ben'],
    ],
    [
      'a copy of the accepted text, changed without tracking',
      paragraph(t('one '), ins('Ann', 'two '), t('three')),
      p('one two three four'),
      p('one two three four'),
      p('one three'),
      ['Ann', 'Cat'],
    ],
    [
      'whole paragraphs',
      p('first of all') + paragraph(mark('ins', 'Ann'), ins('Ann', 'by Ann')) + p('gone with Ben') + last,
      p('first of all') +
        paragraph(mark('del', 'Ben'), del('Ben', 'gone with Ben')) +
        paragraph(mark('ins', 'Ben'), ins('Ben', 'added')) +
        last,
      p('first of all') + p('by Ann') + p('added') + last,
      p('first of all') + p('gone with Ben') + last,
      ['Ann', 'Ben'],
    ],
    [
      'a clause with a reference that went, and one that came behind another',
      paragraph(mark('ins', 'Ann'), t('one')) +
        paragraph(ins('Ann', 'two')) +
        paragraph(
          mark('del', 'Ann'),
          del('Ann', 'as in '),
          `<w:del ${by('Ann')}>${field('delInstrText', 'delText')}</w:del>`,
        ) +
        last,
      p('one') +
        paragraph(t('as in '), field('instrText', 't')) +
        paragraph(t('The '), ins('Ben', 'very '), t('end')),
      p('one') + p('two') + p('The very end'),
      p('one') + paragraph(t('as in '), field('instrText', 't')) + last,
      ['Ann', 'Ben'],
    ],
    [
      'a sentence that went, and another one behind it',
      paragraph(del('Ann', 'One.')) + last,
      paragraph(t('One.'), ins('Ben', ' Two.')) + last,
      p(' Two.') + last,
      p('One.') + last,
      ['Ann', 'Ben'],
    ],
    [
      'looks',
      paragraph(
        `<w:r><w:rPr><w:i/><w:rPrChange ${by('Ann')}><w:rPr/></w:rPrChange></w:rPr><w:t>one</w:t></w:r>`,
        t(' two'),
      ),
      paragraph(
        t('one'),
        `<w:r><w:rPr><w:b/><w:rPrChange ${by('Ben')}><w:rPr/></w:rPrChange></w:rPr><w:t> two</w:t></w:r>`,
      ),
      p('one two'),
      p('one two'),
      ['Ann', 'Ben'],
    ],
  ];
  for (const [name, ann, ben, accepted, rejected, authors] of cases) {
    // Cat does the combining, so her name appears only for differences that no copy had tracked.
    // With Ben's untracked "one two three four", the added " four" goes to Cat, while "two " stays
    // with Ann.
    const result = combineDocuments(wordFile(ann), wordFile(ben), { ...track, author: 'Cat' })!;
    assert.equal(resolved(result, 'accept'), outline(open(wordFile(accepted))), `${name}, accepted`);
    assert.equal(resolved(result, 'reject'), outline(open(wordFile(rejected))), `${name}, rejected`);
    // Names are read from the XML because the outline drops them. They are sorted, as the order in
    // which they turn up depends on where the changes stand.
    const named = serialize(open(result).body).matchAll(/w:author="(\w+)"/g);
    assert.deepEqual([...new Set([...named].map(each => each[1]))].sort(), authors, name);
  }
});

test('whoever rejects one reviewer is left with all that the other one did, also where both deleted the same', () => {
  const by = (author: string) => `w:id="1" w:author="${author}" w:date="2025-01-01T00:00:00Z"`;
  const del = (author: string, text: string) =>
    `<w:del ${by(author)}><w:r><w:delText xml:space="preserve">${text}</w:delText></w:r></w:del>`;
  const ins = (author: string, text: string) => `<w:ins ${by(author)}>${t(text)}</w:ins>`;
  // Ann deleted the end of this paragraph as well as its text, so accepting removes the paragraph
  // itself and not only its words. The expected text of that case is therefore empty rather than
  // an empty paragraph.
  const ended = `<w:pPr><w:rPr><w:del ${by('Ann')}/></w:rPr></w:pPr>`;
  const last = p('The end');
  const newTable = (author: string) =>
    `<w:tbl><w:tblPr/><w:tblGrid/><w:tr><w:trPr><w:ins ${by(author)}/></w:trPr><w:tc><w:p>${ins(author, 'new')}</w:p></w:tc></w:tr></w:tbl>`;
  const rows = (...texts: readonly string[]) => `<w:tbl><w:tblPr/><w:tblGrid/>${texts.join('')}</w:tbl>`;
  // An added row is marked in its row properties and again around its text. Rejecting has to act
  // on the row mark, or an empty row would remain.
  const newRow = `<w:tr><w:trPr><w:ins ${by('Ann')}/></w:trPr><w:tc><w:p>${ins('Ann', 'new')}</w:p></w:tc></w:tr>`;
  // Ann added this row and Ben deleted it again, so both marks stand side by side and his deletion
  // lies inside her insertion. Rejecting Ben alone gives the row back; rejecting Ann removes it
  // whatever he did.
  const passingRow = `<w:tr><w:trPr><w:ins ${by('Ann')}/><w:del ${by('Ben')}/></w:trPr><w:tc><w:p><w:ins ${by('Ann')}>${del('Ben', 'new')}</w:ins></w:p></w:tc></w:tr>`;
  const begun = (author: string) => `<w:pPr><w:rPr><w:ins ${by(author)}/></w:rPr></w:pPr>`;
  // Both copies are followed by the results with everything accepted, with only Ann's changes,
  // with only Ben's and with none. Overlaps matter most: Ann deletes "quick brown " and Ben "brown
  // fox ". Without Ann's changes "quick " returns, but "brown " stays deleted because Ben removed
  // it too, which leaves "The quick jumps".
  const cases: [
    ann: string,
    ben: string,
    /** Nothing where it depends on which copy is the first. */
    both: string | undefined,
    ofAnn: string,
    ofBen: string,
    ofNone: string,
  ][] = [
    [
      `<w:p>${ended}${del('Ann', 'within ninety (90) days')}</w:p>`,
      `<w:p>${t('within ')}${del('Ben', 'ninety (90)')}${ins('Ben', 'sixty (60)')}${t(' days')}</w:p>`,
      '',
      '',
      p('within sixty (60) days'),
      p('within ninety (90) days'),
    ],
    [
      `<w:p>${t('a ')}${del('Ann', 'quick ')}${t('fox')}</w:p>`,
      `<w:p>${t('a ')}${del('Ben', 'quick ')}${t('fox')}</w:p>`,
      p('a fox'),
      p('a fox'),
      p('a fox'),
      p('a quick fox'),
    ],
    [
      `<w:p>${t('The ')}${del('Ann', 'quick brown ')}${t('fox jumps')}</w:p>`,
      `<w:p>${t('The quick ')}${del('Ben', 'brown fox ')}${t('jumps')}</w:p>`,
      p('The jumps'),
      p('The fox jumps'),
      p('The quick jumps'),
      p('The quick brown fox jumps'),
    ],
    [
      `<w:p>${t('to ')}${ins('Ann', 'then ')}${t('recieve it')}</w:p>`,
      `<w:p>${t('to rec')}${del('Ben', 'ie')}${ins('Ben', 'ei')}${t('ve it')}</w:p>`,
      p('to then receive it'),
      p('to then recieve it'),
      p('to receive it'),
      p('to recieve it'),
    ],
    [
      `<w:p>${begun('Ann')}${t('The tenant pays.')}</w:p>${p('He heats the flat.')}`,
      `<w:p>${t('The tenant ')}${del('Ben', 'pays')}${ins('Ben', 'leaves')}${t('.He heats the flat.')}</w:p>`,
      p('The tenant leaves.') + p('He heats the flat.'),
      p('The tenant pays.') + p('He heats the flat.'),
      p('The tenant leaves.He heats the flat.'),
      p('The tenant pays.He heats the flat.'),
    ],
    [
      table(row('a', 'b')),
      rows(
        `<w:tr><w:tc><w:p>${t('a')}</w:p></w:tc><w:tc><w:tcPr><w:cellDel ${by('Ben')}/></w:tcPr><w:p>${del('Ben', 'b')}</w:p></w:tc></w:tr>`,
      ),
      table(row('a')),
      table(row('a', 'b')),
      table(row('a')),
      table(row('a', 'b')),
    ],
    [
      rows(row('old'), newRow),
      rows(row('old'), passingRow),
      table(row('old')),
      table(row('old') + row('new')),
      table(row('old')),
      table(row('old')),
    ],
    [
      `<w:p>${del('Ann', '1,000')}${ins('Ann', '1,250')}</w:p>`,
      `<w:p>${del('Ben', '1,000')}${ins('Ben', '1,500')}</w:p>`,
      undefined,
      p('1,250'),
      p('1,500'),
      p('1,000'),
    ],
    [
      `<w:p>${begun('Ann')}${t('one')}</w:p><w:p>${ins('Ann', 'Added by Ann')}</w:p>`,
      `<w:p>${begun('Ben')}${t('one')}</w:p><w:p>${ins('Ben', 'Added by Ben')}</w:p>`,
      undefined,
      p('one') + p('Added by Ann'),
      p('one') + p('Added by Ben'),
      p('one'),
    ],
    [
      `<w:p>${ins('Ann', 'in the empty line')}</w:p>${p('two')}${newTable('Ann')}`,
      `${p('')}<w:p>${t('two')}${ins('Ben', ' more')}</w:p>`,
      p('in the empty line') + p('two more') + table(row('new')),
      p('in the empty line') + p('two') + table(row('new')),
      p('') + p('two more'),
      p('') + p('two'),
    ],
  ];
  for (const [ann, ben, ofBoth, ofAnn, ofBen, ofNone] of cases)
    for (const [one, other] of [
      [ann, ben],
      [ben, ann],
    ]) {
      const copies = [one!, other!].map(text => wordFile(text + last));
      // Combining gives nothing when the other copy has nothing to add, and the first copy then
      // already is the result.
      const both = open(combineDocuments(copies[0]!, copies[1]!, { ...track, author: 'Cat' }) ?? copies[0]!);
      // The reviewers named are rejected and everybody else is accepted, in this order. Called
      // without a name it must reject nothing.
      const without = (...reviewers: string[]) => {
        const left = runCommand(both, caretAt(0, 0), resolveAll('reject', reviewers)).document;
        return outline(runCommand(left, caretAt(0, 0), resolveAll('accept')).document);
      };
      // Where both reviewers put different text in the same place, such as 1,250 and 1,500 for
      // 1,000, the order of the two depends on the order of the copies. Only the results for
      // single reviewers are fixed then.
      if (ofBoth !== undefined) assert.equal(without(), outline(open(wordFile(ofBoth + last))));
      assert.equal(without('Ben'), outline(open(wordFile(ofAnn + last))));
      assert.equal(without('Ann'), outline(open(wordFile(ofBen + last))));
      assert.equal(without('Ann', 'Ben'), outline(open(wordFile(ofNone + last))));
    }
});

test('two reviewers who go on with the changes of a third one keep theirs apart, and those of the third one single', () => {
  const by = (author: string) => `w:id="1" w:author="${author}" w:date="2025-01-01T00:00:00Z"`;
  const del = (author: string, text: string) =>
    `<w:del ${by(author)}><w:r><w:delText xml:space="preserve">${text}</w:delText></w:r></w:del>`;
  const ins = (author: string, content: string) => `<w:ins ${by(author)}>${content}</w:ins>`;
  // Cat's changes are the common ground of both copies: she added " and the buyer" and replaced
  // the end of the second paragraph. The given author struck out "buyer" within her insertion and
  // wrote another word behind it, so a deletion is nested in somebody else's insertion.
  const copy = (author: string, text: string, start = '') =>
    `<w:p>${t('Liability of the seller')}${ins('Cat', t(' and the ') + del(author, 'buyer'))}${ins(author, t(text))}</w:p>` +
    `<w:p>${start}${t('Signed ')}${del('Cat', 'in two copies.')}${ins('Cat', t(' twice.'))}</w:p>`;
  const ann = wordFile(copy('Ann', 'agent', ins('Ann', t(' And '))));
  const ben = wordFile(copy('Ben', 'bank'));
  for (const [one, other] of [
    [ann, ben],
    [ben, ann],
  ] as const) {
    const both = open(combineDocuments(one, other, track)!);
    const left = (...rejected: string[]) => leftOf(both, rejected);
    const wanted = (...texts: string[]) => outline(open(wordFile(texts.map(text => p(text)).join(''))));
    // The names passed are those rejected, so what is left is the work of Ann and Cat. The two
    // spaces before "twice." come from "Signed " and " twice.", between which the deleted words
    // stood.
    assert.equal(left('Ben'), wanted('Liability of the seller and the agent', ' And Signed  twice.'));
    assert.equal(left('Ann'), wanted('Liability of the seller and the bank', 'Signed  twice.'));
    // With both rejected, "buyer" comes back just once, as part of Cat's insertion, which is
    // accepted. Had her changes been taken from each copy, " and the " would appear twice.
    assert.equal(left('Ann', 'Ben'), wanted('Liability of the seller and the buyer', 'Signed  twice.'));
  }
});

test('changes beside words that both copies knew to be deleted stay those of whoever made them', () => {
  const by = (author: string) => `w:id="1" w:author="${author}" w:date="2025-01-01T00:00:00Z"`;
  const ins = (author: string, content: string) => `<w:ins ${by(author)}>${content}</w:ins>`;
  const del = (author: string, text: string) =>
    `<w:del ${by(author)}><w:r><w:delText>${text}</w:delText></w:r></w:del>`;
  const copy = (...content: string[]) =>
    wordFile(`<w:p>${t('one ')}${content.join('')}${t(' three')}</w:p>${p('The end')}`);
  const known = copy(del('Cat', 'two'), ins('Cat', t('2')));
  // Ben knew Cat's replacement of "two" by "2". He wrote "B " before the deleted word, struck out
  // her "2" and put "II" after it, so his changes stand on both sides of a deletion that is not
  // his.
  const ben = copy(ins('Ben', t('B ')), del('Cat', 'two'), ins('Cat', del('Ben', '2')), ins('Ben', t('II')));
  const both = open(combineDocuments(known, ben, track)!);
  const left = (document: WordEditingDocument) =>
    runCommand(document, caretAt(0, 0), resolveAll('accept')).document.paragraphs[0]!.text;
  assert.equal(left(both), 'one B II three');
  // Rejecting Ben has to bring back "2" and drop "B " and "II" together. If one of his additions
  // were put down to Cat, it would stay in the text here.
  const { document } = runCommand(both, caretAt(0, 0), resolveAll('reject', ['Ben']));
  assert.equal(left(document), 'one 2 three');
});

test('a paragraph that two reviewers parted one after the other is parted twice, with each word once', () => {
  const by = (author: string) => `w:id="1" w:author="${author}" w:date="2025-01-01T00:00:00Z"`;
  // In this test the marker stands for an added paragraph end, so rejecting its author joins the
  // paragraph with the one behind it.
  const ended = (author: string) => `<w:pPr><w:rPr><w:ins ${by(author)}/></w:rPr></w:pPr>`;
  const put = `<w:ins ${by('Cat')}>${t('new ')}</w:ins>`;
  const start = `<w:p>${ended('Cat')}${t('one two ')}</w:p>`;
  // Cat has already parted the paragraph after "one two " and added "new ". Ben's copy keeps both
  // and parts the rest once more, right before her insertion, where a word could easily be taken
  // twice.
  const known = wordFile(`${start}<w:p>${t('three ')}${put}${t('four')}</w:p>${p('The end')}`);
  const ben = wordFile(
    `${start}<w:p>${ended('Ben')}${t('three ')}</w:p><w:p>${put}${t('four')}</w:p>${p('The end')}`,
  );
  for (const [one, other] of [
    [known, ben],
    [ben, known],
  ] as const) {
    // With Ben's copy first, the other one may have nothing to add, since his holds all of Cat's
    // changes. The first copy then counts as the result.
    const both = open(combineDocuments(one, other, track) ?? one);
    const { document } = runCommand(both, caretAt(0, 0), resolveAll('reject', ['Ben']));
    // The first list accepts everything, the second one only what remains without Ben. His
    // paragraph end has to go there, while Cat's stays and "new " still appears once.
    const lines = [both, document].map(each =>
      runCommand(each, caretAt(0, 0), resolveAll('accept')).document.paragraphs.map(({ text }) => text),
    );
    assert.deepEqual(lines, [
      ['one two ', 'three ', 'new four', 'The end'],
      ['one two ', 'three new four', 'The end'],
    ]);
  }
});

test('who writes on in an own change beside a colleague who changes it, too, keeps every word', () => {
  const by = (author: string) => `w:id="1" w:author="${author}" w:date="2025-01-01T00:00:00Z"`;
  const ins = (author: string, content: string) => `<w:ins ${by(author)}>${content}</w:ins>`;
  const gone = `<w:del ${by('Ben')}><w:r><w:delText>delivery</w:delText></w:r></w:del>`;
  const copy = (...changes: string[]) => wordFile(`<w:p>${t('A deed of sale')}${changes.join('')}</w:p>`);
  // Ann's copy is the later state of her own insertion: " and delivery today" where Ben still saw
  // " and delivery". The word "today" therefore has no counterpart in his copy.
  const ann = copy(ins('Ann', t(' and delivery today')));
  // Ben struck out "delivery" inside Ann's insertion and wrote "transfer" behind it. His change
  // has to fit between her " and " and her " today".
  const ben = copy(ins('Ann', t(' and ') + gone), ins('Ben', t('transfer')));
  for (const [one, other] of [
    [ann, ben],
    [ben, ann],
  ] as const) {
    const both = open(combineDocuments(one, other, track)!);
    const { document } = runCommand(both, caretAt(0, 0), resolveAll('reject', ['Ben']));
    const accepted = [both, document].map(
      each => runCommand(each, caretAt(0, 0), resolveAll('accept')).document.paragraphs[0]!.text,
    );
    // With Ben accepted the text runs " and ", "transfer", " today"; without him his word goes and
    // "delivery" returns. In both orders of the copies "today" must survive exactly once.
    assert.deepEqual(accepted, ['A deed of sale and transfer today', 'A deed of sale and delivery today']);
  }
});

test('what one reviewer moved comes back as one change, whatever another one wrote in it', () => {
  const by = (author: string) => `w:author="${author}" w:date="2025-01-01T00:00:00Z"`;
  // One end of a move consists of a mark on the paragraph end, a named range and the moved text.
  // The name "a" is the same on both sides and ties the place the text left to the place it
  // reached.
  const moved = (side: 'From' | 'To', text: string) =>
    `<w:p><w:pPr><w:rPr><w:move${side} w:id="1" ${by('Ben')}/></w:rPr></w:pPr><w:move${side}RangeStart w:id="2" w:name="a" ${by('Ben')}/><w:move${side} w:id="3" ${by('Ben')}>${t(text)}</w:move${side}></w:p><w:move${side}RangeEnd w:id="2"/>`;
  const others = p('A second paragraph') + p('Some third one');
  // Ben moved "All is well" from behind the two other paragraphs to right below the title. Both
  // ends are in the file, so the text appears twice until the move is resolved.
  const ben = p('Title') + moved('To', 'All is well') + others + moved('From', 'All is well') + p('End');
  const more = `<w:ins w:id="1" ${by('Ann')}>${t(' here')}</w:ins>`;
  // Ann writes " here" once behind the title, directly beside the place the text was moved to, and
  // once within the paragraph that was moved. Each case names what should remain after Ben's move
  // is rejected.
  const cases: [ann: string, rejected: string][] = [
    [
      `<w:p>${t('Title')}${more}</w:p>${others}${p('All is well')}`,
      `${p('Title here')}${others}${p('All is well')}`,
    ],
    [
      `${p('Title')}${others}<w:p>${t('All is well')}${more}</w:p>`,
      `${p('Title')}${others}${p('All is well here')}`,
    ],
  ];
  for (const [ann, rejected] of cases)
    for (const copies of [
      [ann + p('End'), ben],
      [ben, ann + p('End')],
    ]) {
      const [one, other] = copies.map(text => wordFile(text));
      const both = open(combineDocuments(one!, other!, track)!);
      // Here the caret matters: paragraph 1, counted from 0, is the moved text in its new place.
      // Rejecting there must undo both ends of the move at once and leave Ann's words, which are
      // accepted afterwards.
      const left = runCommand(both, caretAt(1, 3), resolveSelected('reject')).document;
      const { document } = runCommand(left, caretAt(0, 0), resolveAll('accept'));
      assert.equal(outline(document), outline(open(wordFile(rejected + p('End')))));
    }
});

test('what one person wrote in a paragraph that another one moved is there whether the move is accepted or not', () => {
  const by = (author: string) => `w:author="${author}" w:date="2025-01-01T00:00:00Z"`;
  const moved = (side: 'From' | 'To', text: string) =>
    `<w:p><w:pPr><w:rPr><w:move${side} w:id="1" ${by('Ben')}/></w:rPr></w:pPr><w:move${side}RangeStart w:id="2" w:name="a" ${by('Ben')}/><w:move${side} w:id="3" ${by('Ben')}>${t(text)}</w:move${side}></w:p><w:move${side}RangeEnd w:id="2"/>`;
  const others = p('A second paragraph') + p('Some third one');
  // Ann replaces one word, "well" by "fine", in the paragraph at its old place. Her copy knows
  // nothing of the move.
  const change = `<w:del w:id="1" ${by('Ann')}><w:r><w:delText>well</w:delText></w:r></w:del><w:ins w:id="2" ${by('Ann')}>${t('fine')}</w:ins>`;
  const ann = wordFile(`${others}<w:p>${t('All is ')}${change}${t(' today')}</w:p>${p('End')}`);
  // The text at the new place is not quite the one that left: Ben moved the paragraph and also
  // turned "today" into "now". The two ends can therefore not be matched by equal text alone.
  const ben = wordFile(
    moved('To', 'All is well now') + others + moved('From', 'All is well today') + p('End'),
  );
  for (const [one, other] of [
    [ann, ben],
    [ben, ann],
  ] as const) {
    const both = open(combineDocuments(one, other, track)!);
    const left = (...rejected: string[]) => leftOf(both, rejected);
    const wanted = (text: string) => outline(open(wordFile(text + p('End'))));
    // The four checks go through every choice of reviewers. "Fine" has to be there at the new
    // place if the move is accepted and at the old place if it is rejected, while "now" belongs to
    // the moved text only.
    assert.equal(left(), wanted(p('All is fine now') + others));
    assert.equal(left('Ben'), wanted(others + p('All is fine today')));
    assert.equal(left('Ann'), wanted(p('All is well now') + others));
    assert.equal(left('Ann', 'Ben'), wanted(others + p('All is well today')));
  }
});

test('a change beside a sentence that another one moved stays in its paragraph', () => {
  const by = (author: string) => `w:author="${author}" w:date="2025-01-01T00:00:00Z"`;
  // Only a sentence moves, not a paragraph, so no paragraph end is marked and the range closes
  // within the same paragraph.
  const moved = (side: 'From' | 'To') =>
    `<w:move${side}RangeStart w:id="2" w:name="a" ${by('Ben')}/><w:move${side} w:id="3" ${by('Ben')}>${t('All is well. ')}</w:move${side}><w:move${side}RangeEnd w:id="2"/>`;
  const more = `<w:ins w:id="2" ${by('Ann')}>${t('very ')}</w:ins>`;
  // Ann's "very " stands right behind the sentence that Ben moves, in words that stay. The second
  // paragraph begins with the same "It is", so her word could be taken for a change to that one by
  // mistake.
  const ann = wordFile(`<w:p>${t('All is well. It is ')}${more}${t('warm')}</w:p>${p('It is cold')}`);
  const ben = wordFile(
    `<w:p>${moved('From')}${t('It is warm')}</w:p><w:p>${moved('To')}${t('It is cold')}</w:p>`,
  );
  for (const [one, other] of [
    [ann, ben],
    [ben, ann],
  ] as const)
    assert.equal(
      resolved(combineDocuments(one, other, track)!, 'accept'),
      outline(open(wordFile(p('It is very warm') + p('All is well. It is cold')))),
    );
});

test('comments of the other copy come along, each once', () => {
  // The comments are numbered by their position and lie around the same words. The function builds
  // both the marks in the text and the part that stores the comments, and the ids of the two have
  // to agree.
  const commented = (...comments: string[]) => {
    const range = (id: number, content: string) =>
      `<w:commentRangeStart w:id="${id}"/>${content}<w:commentRangeEnd w:id="${id}"/><w:r><w:commentReference w:id="${id}"/></w:r>`;
    // Each round wraps what the previous one built, so the second comment encloses the first.
    // Their ranges still cover exactly the same words.
    const words = comments.reduce((content, _, at) => range(at, content), t('the words'));
    const stored = comments.map(
      (text, at) =>
        `<w:comment w:id="${at}" w:author="Ben" w:date="2025-01-01T00:00:00Z">${p(text)}</w:comment>`,
    );
    return wordFile(`<w:p>${t('About ')}${words}${t(' here')}</w:p>`, {
      '[Content_Types].xml': contentTypes({
        'word/document.xml': 'wordprocessingml.document.main',
        'word/comments.xml': 'wordprocessingml.comments',
      }),
      'word/_rels/document.xml.rels': relationships({ rId1: ['comments', 'comments.xml'] }),
      'word/comments.xml': `<w:comments ${wordNamespaces}>${stored.join('')}</w:comments>`,
    });
  };
  // Both copies hold "Why?" under id 0, which must be recognised as one comment. Only "How?" is
  // new and comes along.
  const { model, paragraphs } = open(combineDocuments(commented('Why?'), commented('Why?', 'How?'), track)!);
  const texts = model.comments.map(({ paragraphs: [first] }) => first?.runs.map(run => run.text).join(''));
  assert.deepEqual(texts, ['Why?', 'How?']);
  // "About " has 6 characters and "the words" 9, so both comments run from 6 to 15. The places are
  // compared as sets, because the order of marks at one offset does not matter.
  const places = commentMarkers(paragraphs[0]!.node).map(({ id, offset }) => `${id} ${offset}`);
  assert.deepEqual(new Set(places), new Set(['0 6', '0 15', '1 6', '1 15']));
  // A comment that both copies have is no difference, so there is nothing to combine.
  assert.equal(combineDocuments(commented('Why?'), commented('Why?'), track), undefined);

  // Whoever answered in the other copy answers the same comment.
  const session = new WordEditorSession(parseDocx(commented('Why?')));
  // The answer is written through the editor, so it is stored just as an edited document would
  // hold it. It refers to comment 0 of that copy.
  runRecord(session, { op: 'answer_comment', comment: '0', text: 'So.' });
  const answered = combineDocuments(commented('Why?'), session.document.package.toBytesView(), track)!;
  // The answer has to hang on the comment that the first copy already had. If "Why?" came along a
  // second time, there would be three entries or another parent.
  const discussion = open(answered).model.comments.map(({ id, parentId }) => [id, parentId]);
  assert.deepEqual(discussion, [
    ['0', undefined],
    ['1', '0'],
  ]);
});

test('what a new reference leads to keeps the name that the revised document gave it', () => {
  // The bookmark is new, and the field in the next paragraph finds its target only by the name
  // _Ref1. The ids may be given out anew, but another name would break the reference.
  const named = `<w:p><w:bookmarkStart w:id="5" w:name="_Ref1"/>${t('Terms')}<w:bookmarkEnd w:id="5"/></w:p>`;
  const reference = `<w:p>${t('See ')}<w:fldSimple w:instr=" REF _Ref1 ">${t('Terms')}</w:fldSimple></w:p>`;
  const result = compareDocuments(
    wordFile(p('Terms of old') + p('See')),
    wordFile(named + reference),
    track,
  )!;
  const [terms] = open(result).paragraphs;
  // The bookmark must enclose just "Terms" and end before the deletion of the rest, " of old". The
  // pattern leaves the ids open and fixes the name.
  assert.match(
    serialize(terms!.node),
    /^<w:p><w:bookmarkStart w:id="\d+" w:name="_Ref1"\/><w:r>.*Terms<.*<w:bookmarkEnd w:id="\d+"\/><w:del /,
  );
});

test('names between paragraphs come along with the text', () => {
  const [start, end] = ['<w:bookmarkStart w:id="5" w:name="Terms"/>', '<w:bookmarkEnd w:id="5"/>'];
  // Bookmarks may also stand directly in the body. One form encloses a whole paragraph, the other
  // is an empty one before it; in neither does a paragraph own the marks, so copying paragraphs
  // alone would lose them.
  for (const named of [start + p('Terms') + end, start + end + p('Terms')]) {
    const result = compareDocuments(wordFile(p('One')), wordFile(p('One') + named + p('')), track)!;
    const text = serialize(open(result).body);
    assert.match(text, /<w:bookmarkStart [^>]*w:name="Terms"\/>.*<w:bookmarkEnd /);
  }
});

test('text that stands elsewhere in the revised document keeps its name, accepted or rejected', () => {
  const clause = `<w:bookmarkStart w:id="3" w:name="Clause"/>${t('The price is fixed')}<w:bookmarkEnd w:id="3"/>`;
  const others = p('Nobody may sell it') + p('Anybody can buy more');
  // In the first case the named clause moves from the front to the end as a paragraph of its own.
  // In the second it is joined to the last of the other paragraphs, whose closing tag is replaced
  // by a run with ". " and the clause.
  const cases: readonly (readonly [original: string, revised: string])[] = [
    [`<w:p>${clause}</w:p>${others}`, `${others}<w:p>${clause}</w:p>`],
    [`${others}<w:p>${clause}</w:p>`, `${others.replace(/<\/w:p>$/, t('. '))}${clause}</w:p>`],
  ];
  // For each paragraph with the bookmark this gives the text between its start and the next end,
  // without tags. Paragraphs without it add nothing, so the list also tells how often the name
  // occurs.
  const named = ({ paragraphs }: WordEditingDocument) =>
    paragraphs.flatMap(
      ({ node }) =>
        /"Clause"\/>(.*?)<w:bookmarkEnd/.exec(serialize(node))?.[1]?.replace(/<[^>]*>/g, '') ?? [],
    );
  for (const [original, revised] of cases) {
    const result = compareDocuments(wordFile(original + p('end')), wordFile(revised + p('end')), track)!;
    // A name may exist only once in a document, while the text stands in two places until the
    // changes are resolved. Whichever place remains has to carry the name, around the full clause.
    for (const action of ['accept', 'reject'] as const)
      assert.deepEqual(named(runCommand(open(result), caretAt(0, 0), resolveAll(action)).document), [
        'The price is fixed',
      ]);
  }
});

test('texts of both versions stay in controls that are bound to data', () => {
  const place = `w:prefixMappings="xmlns:a='http://purl.org/dc/elements/1.1/' xmlns:b='http://schemas.openxmlformats.org/package/2006/metadata/core-properties'" w:storeItemID="{6C3C8BC8-F283-45AE-878A-BAB7291924A1}"`;
  // The control is bound to an entry of the core properties through its path, and it also holds a
  // copy of the text. In the files built here both agree.
  const bound = (name: string, text: string) =>
    `<w:sdt><w:sdtPr><w:dataBinding ${place} w:xpath="/b:coreProperties[1]/a:${name}[1]"/><w:text/></w:sdtPr><w:sdtContent>${p(text)}</w:sdtContent></w:sdt>`;
  // The title changes along with the control that shows it, while the creator stays Ann in both
  // files. The second argument of this builder adds more content, which lets one version have the
  // creator's control and the other not.
  const version = (title: string, text: string) =>
    wordFile(bound('title', title) + text, {
      '_rels/.rels': relationships({
        rId1: ['officeDocument', 'word/document.xml'],
        rId2: ['core-properties', 'docProps/core.xml'],
      }),
      'docProps/core.xml': `<cp:coreProperties xmlns:cp="http://schemas.openxmlformats.org/package/2006/metadata/core-properties" xmlns:dc="http://purl.org/dc/elements/1.1/"><dc:title>${title}</dc:title><dc:creator>Ann</dc:creator></cp:coreProperties>`,
    });
  const file = compareDocuments(
    version('A handbook', bound('creator', 'Ann') + p('z')),
    version('Ein Handbuch', p('z')),
    track,
  )!;
  // The stored properties hold one title, but the result carries the titles of both versions as
  // changes. Accepting and rejecting must each show the title of its own version, and rejecting
  // must also bring back the control with "Ann".
  for (const [action, texts] of [
    ['accept', ['Ein Handbuch', 'z']],
    ['reject', ['A handbook', 'Ann', 'z']],
  ] as const) {
    // The file is opened as an editor session and not only as a document, so the texts are checked
    // as they stand after a command has run in the editor.
    const session = new WordEditorSession(parseDocx(file));
    session.run('Resolve', resolveAll(action));
    assert.deepEqual(
      session.document.paragraphs.map(({ text }) => text),
      texts,
    );
  }
});
