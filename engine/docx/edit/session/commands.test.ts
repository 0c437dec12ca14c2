/*
 * Runs editing commands on small documents and compares the stored markup, or the model read from
 * it, with what is expected. Most tests go through edited, which selects, runs the commands in
 * turn, keeps the result and then undoes everything to prove that the first document comes back.
 * Tests that need another selection between commands drive a session themselves. Positions are a
 * paragraph's number and an offset in its text, with paragraphs in cells and content controls
 * counted like the others.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { serialize } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { insertCoverPage } from '#docx/edit/blocks/cover-page.ts';
import { pasteDocument } from '#docx/edit/clipboard/paste-document.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { caretAt, type WordSelection } from '#docx/edit/document/positions.ts';
import { clearAllLooks } from '#docx/edit/format/clear-look.ts';
import { formatParagraphs } from '#docx/edit/format/format-paragraphs.ts';
import { formatText } from '#docx/edit/format/format-text.ts';
import {
  alignment,
  indents,
  lineSpacing,
  paragraphBorders,
  tabStops,
  usualLine,
} from '#docx/edit/format/paragraph-changes.ts';
import { bold, fontFamily, fontSize, textColor } from '#docx/edit/format/run-changes.ts';
import { moveLevels } from '#docx/edit/lists/list-levels.ts';
import { toggleList } from '#docx/edit/lists/toggle-list.ts';
import { insertNote, noteBefore } from '#docx/edit/notes/insert-note.ts';
import { insertBreak, insertSectionBreak } from '#docx/edit/sections/breaks.ts';
import { addHeader } from '#docx/edit/sections/headers/edit-header.ts';
import { isLinked, linkHeader } from '#docx/edit/sections/headers/header-setup.ts';
import { setWatermark } from '#docx/edit/sections/headers/watermark.ts';
import { setUpPages } from '#docx/edit/sections/page-setup.ts';
import { applyStyle } from '#docx/edit/styles/apply-style.ts';
import { createStyle, createTextStyle, updateStyle } from '#docx/edit/styles/edit-style.ts';
import { changeCase, changeCaseText, cycleCase } from '#docx/edit/typing/change-case.ts';
import { deleteTo } from '#docx/edit/typing/delete-text.ts';
import { moveParagraphs } from '#docx/edit/typing/move-paragraphs.ts';
import { newParagraph, newParagraphWith } from '#docx/edit/typing/new-paragraph.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { typeText } from '#docx/edit/typing/type-text.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { contentTypes, relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { nextCase } from '#types/letter-case.ts';
import type { WordCommand } from './run-command.ts';
import { together } from './together.ts';

/**
 * Normal is the default style. Heading1 is bold and names Normal as the style of the next
 * paragraph, which the cases for Enter and for switching bold off rely on.
 */
const styles = `<w:styles ${wordNamespaces}><w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:name w:val="Normal"/></w:style><w:style w:type="paragraph" w:styleId="Heading1"><w:name w:val="heading 1"/><w:next w:val="Normal"/><w:rPr><w:b/><w:bCs/></w:rPr></w:style></w:styles>`;
/**
 * A part is found only through its relationship and its content type, so the styles come with
 * both.
 */
const withStyles = {
  'word/styles.xml': styles,
  '[Content_Types].xml': contentTypes({
    'word/document.xml': 'wordprocessingml.document.main',
    'word/styles.xml': 'wordprocessingml.styles',
  }),
  'word/_rels/document.xml.rels': relationships({ rId1: ['styles', 'styles.xml'] }),
};

const t = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
/**
 * A field with a beginning and an end but no result between them, so it adds nothing to the
 * visible text.
 */
const emptyField =
  '<w:r><w:fldChar w:fldCharType="begin"/></w:r><w:r><w:instrText>INCLUDEPICTURE a.png</w:instrText></w:r><w:r><w:fldChar w:fldCharType="end"/></w:r>';
/**
 * Without text there is no run at all, just an empty pair of tags, which is also how an emptied
 * paragraph is expected to be written.
 */
const p = (text: string) => `<w:p>${text && t(text)}</w:p>`;
const all = (to: number, offset: number): WordSelection => ({
  anchor: { paragraph: 0, offset: 0 },
  focus: { paragraph: to, offset },
});

/**
 * The result is taken before the undoing, and part reads from that edited document, so both stay
 * usable afterwards.
 */
function edited(body: string, selection: WordSelection, ...commands: readonly WordCommand[]) {
  const session = new WordEditorSession(parseDocx(wordFile(body, withStyles)));
  session.select(selection);
  const before = session.document;
  for (const command of commands) session.run('Step', command);
  const { document } = session;
  const part = (name: string) => new TextDecoder().decode(document.package.bytes(name));
  const shown = /<w:body>(.*)<\/w:body>/s.exec(part('word/document.xml'))![1]!;
  // Each command was a run of its own, so undo is repeated until it reports that nothing is left.
  while (session.undo());
  // Compares identity, not content: undoing has to give back the very document object from before
  // the commands.
  assert.equal(session.document, before);
  return { body: shown, part, document };
}

test('each command writes what it says', () => {
  const pPr = (...says: string[]) => `<w:pPr>${says.join('')}</w:pPr>`;
  const run = (look: string, text: string) => `<w:r><w:rPr>${look}</w:rPr><w:t>${text}</w:t></w:r>`;
  const heading = (text: string) => `<w:p>${pPr('<w:pStyle w:val="Heading1"/>')}${t(text)}</w:p>`;
  const some = (from: number, to: number): WordSelection => ({
    anchor: { paragraph: 0, offset: from },
    focus: { paragraph: 0, offset: to },
  });
  // Each case has a name, a body, a selection, a command and the body expected. Measures go in as
  // points and come out in the units of the format: a font size of 14 as 28 half-points, an indent
  // of 36 as 720 twentieths, a first line of -18 as a hanging 360, and a line spacing of 1.5 as
  // 360, where 240 is one line. A caret within a word formats the whole word. Deleting across a
  // table removes it, while deleting from cell to cell only empties the cells.
  const cases: [string, string, WordSelection, WordCommand, string][] = [
    [
      'bold on',
      p('abc'),
      some(1, 2),
      formatText(bold(true)),
      `<w:p>${t('a')}${run('<w:b/><w:bCs/>', 'b')}${t('c')}</w:p>`,
    ],
    [
      'a paragraph moves up',
      p('a') + p('b') + p('c'),
      caretAt(2, 0),
      moveParagraphs(-1),
      p('a') + p('c') + p('b'),
    ],
    [
      'a line below, and the text as its style has it',
      `<w:p>${pPr('<w:jc w:val="center"/>')}${run('<w:b/>', 'a')}</w:p>`,
      caretAt(0, 0),
      together(clearAllLooks, formatParagraphs(paragraphBorders({ bottom: usualLine }))),
      `<w:p>${pPr('<w:pBdr><w:bottom w:val="single" w:sz="4" w:space="1" w:color="auto"/></w:pBdr>')}${run('<w:b/>', 'a')}</w:p>`,
    ],
    [
      'bold off where the style has it',
      heading('a'),
      some(0, 1),
      formatText(bold(false)),
      `<w:p>${pPr('<w:pStyle w:val="Heading1"/>')}${run('<w:b w:val="0"/><w:bCs w:val="0"/>', 'a')}</w:p>`,
    ],
    [
      'a caret stands for its word',
      p('ab cd'),
      caretAt(0, 1),
      formatText(fontSize(14)),
      `<w:p>${run('<w:sz w:val="28"/><w:szCs w:val="28"/>', 'ab')}<w:r><w:t xml:space="preserve"> cd</w:t></w:r></w:p>`,
    ],
    [
      'a font',
      p('a'),
      some(0, 1),
      formatText(fontFamily('Arial')),
      `<w:p>${run('<w:rFonts w:ascii="Arial" w:hAnsi="Arial" w:cs="Arial"/>', 'a')}</w:p>`,
    ],
    [
      'a theme color',
      p('a'),
      some(0, 1),
      formatText(textColor('accent1:-BF:#2f5496')),
      `<w:p>${run('<w:color w:val="2F5496" w:themeColor="accent1" w:themeShade="BF"/>', 'a')}</w:p>`,
    ],
    [
      'the automatic color',
      p('a'),
      some(0, 1),
      formatText(textColor('auto')),
      `<w:p>${run('<w:color w:val="auto"/>', 'a')}</w:p>`,
    ],
    [
      'alignment',
      p('a') + p('b'),
      all(1, 1),
      formatParagraphs(alignment('center')),
      [1, 2].map(at => `<w:p>${pPr('<w:jc w:val="center"/>')}${t(' ab'[at]!)}</w:p>`).join(''),
    ],
    [
      'a hanging indent',
      p('a'),
      caretAt(0, 0),
      formatParagraphs(indents({ left: 36, firstLine: -18 })),
      `<w:p>${pPr('<w:ind w:left="720" w:hanging="360"/>')}${t('a')}</w:p>`,
    ],
    [
      'spacing',
      p('a'),
      caretAt(0, 0),
      formatParagraphs(lineSpacing(1.5)),
      `<w:p>${pPr('<w:spacing w:line="360" w:lineRule="auto"/>')}${t('a')}</w:p>`,
    ],
    ['a style', p('a'), caretAt(0, 0), applyStyle('Heading1'), heading('a')],
    [
      'the usual style needs no name',
      heading('a'),
      caretAt(0, 0),
      applyStyle('Normal'),
      `<w:p><w:pPr></w:pPr>${t('a')}</w:p>`,
    ],
    ['Enter after a heading', heading('a'), caretAt(0, 1), newParagraph, heading('a') + p('')],
    [
      'Enter below a field that shows nothing yet',
      `<w:p>${emptyField}</w:p>`,
      caretAt(0, 0),
      newParagraph,
      `<w:p>${emptyField}</w:p>${p('')}`,
    ],
    [
      'the next line goes on in the look of the text',
      `<w:p>${t('a')}${run('<w:b/>', 'b')}</w:p>`,
      caretAt(0, 2),
      newParagraph,
      `<w:p>${t('a')}${run('<w:b/>', 'b')}</w:p><w:p>${pPr('<w:rPr><w:b/></w:rPr>')}</w:p>`,
    ],
    [
      'and not in one that was switched off before it',
      `<w:p>${pPr('<w:rPr><w:b/><w:bCs/></w:rPr>')}${run('<w:b/><w:bCs/>', 'a')}</w:p>`,
      caretAt(0, 1),
      newParagraphWith([bold(false)]),
      `<w:p>${pPr('<w:rPr><w:b/><w:bCs/></w:rPr>')}${run('<w:b/><w:bCs/>', 'a')}</w:p>${p('')}`,
    ],
    ['Enter within it', heading('ab'), caretAt(0, 1), newParagraph, heading('a') + heading('b')],
    ['capitals', p('one. two'), some(0, 8), changeCase('sentence'), p('One. Two')],
    [
      'the word that was typed last',
      p('one two'),
      caretAt(0, 7),
      cycleCase,
      `<w:p>${t('one ').replace('<w:t>', '<w:t xml:space="preserve">')}${t('Two')}</w:p>`,
    ],
    [
      'a page break',
      p('ab'),
      caretAt(0, 1),
      insertBreak('page'),
      `${p('a')}<w:p><w:r><w:br w:type="page"/></w:r></w:p>${p('b')}`,
    ],
    [
      'a column break',
      p('ab'),
      caretAt(0, 1),
      insertBreak('column'),
      `${p('a')}<w:p><w:r><w:br w:type="column"/></w:r>${t('b')}</w:p>`,
    ],
    [
      'a page break between rows',
      `<w:tbl><w:tr><w:tc>${p('a')}</w:tc></w:tr><w:tr><w:tc>${p('b')}</w:tc></w:tr></w:tbl>${p('')}`,
      caretAt(1, 1),
      insertBreak('page'),
      `<w:tbl><w:tr><w:tc>${p('a')}</w:tc></w:tr></w:tbl><w:p><w:r><w:br w:type="page"/></w:r></w:p><w:tbl><w:tr><w:tc>${p('b')}</w:tc></w:tr></w:tbl>${p('')}`,
    ],
    [
      'deleting over a table',
      `${p('ab')}<w:tbl><w:tr><w:tc>${p('x')}</w:tc></w:tr></w:tbl>${p('cd')}`,
      { anchor: { paragraph: 0, offset: 1 }, focus: { paragraph: 2, offset: 1 } },
      replaceSelection(''),
      p('ad'),
    ],
    [
      'deleting over cells empties them',
      `<w:tbl><w:tr><w:tc>${p('ab')}</w:tc><w:tc>${p('cd')}</w:tc></w:tr></w:tbl>`,
      { anchor: { paragraph: 0, offset: 1 }, focus: { paragraph: 1, offset: 1 } },
      replaceSelection('X'),
      `<w:tbl><w:tr><w:tc>${p('X')}</w:tc><w:tc><w:p></w:p></w:tc></w:tr></w:tbl>`,
    ],
    [
      'text stays in its cell',
      `<w:tbl><w:tr><w:tc>${p('a')}</w:tc><w:tc>${p('b')}</w:tc></w:tr></w:tbl>`,
      caretAt(1, 0),
      deleteTo({ paragraph: 0, offset: 1 }),
      `<w:tbl><w:tr><w:tc>${p('a')}</w:tc><w:tc>${p('b')}</w:tc></w:tr></w:tbl>`,
    ],
  ];
  // The bodies are compared as strings, so the order of elements and stray empty ones count too.
  for (const [name, body, selection, command, expected] of cases)
    assert.equal(edited(body, selection, command).body, expected, name);
  assert.equal(changeCaseText('aB c', 'toggle'), 'Ab C');
  // JavaScript's own toUpperCase would turn ß into SS and make the text a letter longer, which
  // would shift the offsets behind it.
  assert.equal(changeCaseText('Straße', 'upper'), 'STRAßE');
  // The next case follows from how the text looks now: small letters go to title case, a sentence
  // to capitals, and words with capitals to small letters.
  assert.deepEqual(['a b', 'A b.', 'A B'].map(nextCase), ['title', 'upper', 'lower']);
});

test('lists come with their definition, change level, and go', () => {
  // One level down, the list counts in letters, so the labels are "a." and "b." instead of
  // numbers.
  const { document, part } = edited(p('a') + p('b'), all(1, 1), toggleList('number'), moveLevels(1));
  const labels = document.model.blocks.map(block => block.kind === 'paragraph' && block.listMarker);
  assert.deepEqual(labels, ['a.', 'b.']);
  assert.match(part('word/numbering.xml'), /<w:num w:numId="1"><w:abstractNumId w:val="0"\/><\/w:num>/);
  // The numbering part is new in this document, so it must also be entered among the content
  // types.
  assert.match(part('[Content_Types].xml'), /\/word\/numbering\.xml/);
  // Toggling the same list twice takes it off again. Only empty paragraph properties are left.
  const gone = edited(p('a'), caretAt(0, 0), toggleList('bullet'), toggleList('bullet'));
  assert.equal(gone.body, `<w:p><w:pPr></w:pPr>${t('a')}</w:p>`);
});

test('pages are set up by section', () => {
  const section = '<w:sectPr><w:pgSz w:w="12240" w:h="15840"/></w:sectPr>';
  // The caret ends up behind the break, so the setup that follows changes the second section
  // alone.
  const { body, document } = edited(
    p('ab') + section,
    caretAt(0, 1),
    insertSectionBreak('continuous'),
    setUpPages({ orientation: 'landscape', columns: { count: 2 } }),
  );
  const [first, second] = document.model.sections!;
  // The page of 12240 by 15840 twentieths is 612 by 792 points. Turned, the second section has a
  // width of 792, while the first stays at 612.
  assert.deepEqual([first!.page.width, second!.page.width, second!.columns?.count], [612, 792, 2]);
  // How a break behaves is stored with the section that begins at it, not with the one that ends
  // there.
  assert.equal(second!.breakType, 'continuous');
  // The first section now ends in a paragraph and has to carry the page size itself, unchanged.
  assert.match(body, /^<w:p><w:pPr><w:sectPr><w:pgSz w:w="12240" w:h="15840"\/><\/w:sectPr><\/w:pPr>/);
});

test('every fifth line can have its number, also where they start anew elsewhere', () => {
  // Neither value is the usual one, so it shows whether a command keeps or drops them.
  const section = '<w:sectPr><w:lnNumType w:countBy="2" w:start="3"/></w:sectPr>';
  const numbers = (...setups: readonly Parameters<typeof setUpPages>[0][]) =>
    edited(p('a') + section, caretAt(0, 0), ...setups.map(setup => setUpPages(setup))).document.model
      .sections![0]!.lineNumbers;
  // Naming only where numbering starts anew must leave the step of 2 and the start of 3 alone.
  assert.deepEqual(numbers({ lineNumbers: 'continuous' }), { countBy: 2, start: 3, restart: 'continuous' });
  // A null removes the stored numbering. The step given afterwards therefore begins afresh, at 1
  // and anew on each page, not at the former 3.
  assert.deepEqual(numbers({ lineNumbers: null }, { lineStep: 5 }), {
    countBy: 5,
    start: 1,
    restart: 'newPage',
  });
});

test('a section break before a numbered heading leaves its number alone', () => {
  const items = [p('one'), p('two')].join('');
  const numbered = [toggleList('number'), insertSectionBreak('oddPage')];
  const session = new WordEditorSession(parseDocx(wordFile(items)));
  session.select(all(1, 3));
  session.run('Numbering', numbered[0]!);
  // The caret goes to the very start of the second item, so the break lands between two entries of
  // the list.
  session.select(caretAt(1, 0));
  session.run('Break', numbered[1]!);
  const labels = session.document.model.blocks.map(block => block.kind === 'paragraph' && block.listMarker);
  // The paragraph that holds the break stands between the items without a marker. Were it an
  // entry, it would be 2 and push "two" to 3.
  assert.deepEqual(labels, ['1.', undefined, '2.']);
});

test('a section break before a heading is no heading, which would get a number with the others', () => {
  // The outline level is set on the paragraph itself, so a new paragraph that copied its
  // properties would turn up as a heading too.
  const heading = '<w:p><w:pPr><w:outlineLvl w:val="0"/></w:pPr><w:r><w:t>one</w:t></w:r></w:p>';
  const session = new WordEditorSession(parseDocx(wordFile(heading)));
  session.run('Break', insertSectionBreak('continuous'));
  const levels = session.document.model.blocks.map(
    block => block.kind === 'paragraph' && block.style.outlineLevel,
  );
  // The first block is the paragraph that ends the section, without a level. The heading follows
  // and keeps its own.
  assert.deepEqual(levels, [undefined, 0]);
});

test('an empty line behind a deleted item stays one', () => {
  const session = new WordEditorSession(parseDocx(wordFile(p('one') + p('two') + p('') + p('three'))));
  session.select(all(1, 3));
  session.run('Numbering', toggleList('number'));
  // Selects the second item together with its paragraph mark, up to the start of the empty line.
  session.select({ anchor: { paragraph: 1, offset: 0 }, focus: { paragraph: 2, offset: 0 } });
  session.run('Cut', replaceSelection(''));
  const labels = session.document.model.blocks.map(block => block.kind === 'paragraph' && block.listMarker);
  // What remains is "one", the empty line and "three". The empty line must not take over the list
  // from the item deleted before it.
  assert.deepEqual(labels, ['1.', undefined, undefined]);
});

test('a header gets a part of its own', () => {
  const { document } = edited(p('a'), caretAt(0, 0), addHeader(0, 'header'));
  const header = document.model.sections![0]!.headers.default;
  assert.equal(header?.part, 'word/header1.xml');
  // The paragraph in the new header has the Header style, though the styles given to this document
  // don't contain it.
  assert.equal(header.paragraphs[0]!.style.styleId, 'Header');
});

test('a document without styles gets each one once', () => {
  // No styles part is passed in here, so the ids found below were all added by inserting the note.
  const session = new WordEditorSession(parseDocx(wordFile(p('a'))));
  session.run('Note', insertNote('footnote'));
  const styles = new TextDecoder().decode(session.document.package.bytes('word/styles.xml'));
  const ids = [...styles.matchAll(/w:styleId="(\w+)"/g)].map(([, id]) => id);
  // The list is compared whole and in order, so a style added twice, or one that isn't needed,
  // would fail.
  assert.deepEqual(ids, ['Normal', 'FootnoteReference', 'FootnoteText']);
});

test('a watermark also comes while a header is open', () => {
  const session = new WordEditorSession(parseDocx(wordFile(p('a'))));
  session.run('Header', addHeader(0, 'header'));
  const story = session.document.model.sections![0]!.headers.default!;
  // From here on the session edits the header instead of the body, so the watermark has to go into
  // the very part that is open.
  session.openStory({ part: story.part, address: '' });
  session.run('Watermark', setWatermark('DRAFT'));
  assert.match(new TextDecoder().decode(session.document.package.bytes(story.part)), /string="DRAFT"/);
});

test('a section shows the header before it until it gets a copy of its own', () => {
  // Sections count from 0, so this is the second one.
  const second = { section: 1, side: 'header', kind: 'default' } as const;
  // The break comes first, so the header and the watermark are made while there are already two
  // sections.
  const steps = [insertSectionBreak('nextPage'), addHeader(0, 'header'), setWatermark('DRAFT')];
  const shared = edited(p('ab'), caretAt(0, 1), ...steps);
  const own = edited(p('ab'), caretAt(0, 1), ...steps, linkHeader(second, false));
  const parts = ({ document }: typeof own) =>
    document.model.sections!.map(({ headers }) => headers.default?.part);
  // The second section has no header of its own, and the model answers with the part of the
  // section before it.
  assert.deepEqual(parts(shared), ['word/header1.xml', 'word/header1.xml']);
  assert.deepEqual(parts(own), ['word/header1.xml', 'word/header2.xml']);
  assert.deepEqual(
    [isLinked(shared.document.model, second), isLinked(own.document.model, second)],
    [true, false],
  );
  // Unlinking copies what was shown until then, so the new part begins with the watermark already
  // in it.
  assert.match(own.part('word/header2.xml'), /DRAFT/);
  // Linking again undoes the separation: both sections must show header1 as if they had never been
  // apart.
  const joined = edited(
    p('ab'),
    caretAt(0, 1),
    ...steps,
    linkHeader(second, false),
    linkHeader(second, true),
  );
  assert.deepEqual(parts(joined), parts(shared));
});

test('a new section goes on with the headers before it, and keeps them when that one is deleted', () => {
  const steps = [addHeader(0, 'header'), insertSectionBreak('nextPage')];
  const two = edited(p('ab'), caretAt(0, 1), ...steps);
  assert.equal(isLinked(two.document.model, { section: 1, side: 'header', kind: 'default' }), true);
  // The caret is at the start of the second section after the break. Deleting back to the end of
  // "a" removes the break, and with it the section that brought the header.
  const one = edited(p('ab'), caretAt(0, 1), ...steps, deleteTo({ paragraph: 0, offset: 1 }));
  // The section left over showed the header only by being linked, so it has to receive the
  // reference when the sections are joined.
  assert.deepEqual(
    one.document.model.sections?.map(({ headers }) => headers.default?.part),
    ['word/header1.xml'],
  );
});

test('pages joined with the next section keep their first number, and a deleted cover leaves it to nobody', () => {
  // Gives the stored page start of each section after deleting from the given paragraph up to the
  // start of the last one.
  const firstPage = (from: number) => {
    const steps = [setUpPages({ numbering: { start: 5 } }), insertSectionBreak('nextPage')];
    const session = new WordEditorSession(parseDocx(wordFile(p('cover') + p('text'))));
    session.select(caretAt(1, 0));
    for (const step of steps) session.run('Section', step);
    // The last paragraph is looked up after the break was inserted, because the break may have
    // added one.
    const end = session.document.paragraphs.length - 1;
    session.select({ anchor: { paragraph: from, offset: 0 }, focus: { paragraph: end, offset: 0 } });
    session.run('Delete', replaceSelection(''));
    return session.document.model.sections!.map(({ pageNumberStart }) => pageNumberStart);
  };
  // From 1, only what parts the cover from the text goes, and the joined section still starts at
  // 5. From 0, the cover goes as well, and its page number isn't handed on to the text.
  assert.deepEqual([firstPage(1), firstPage(0)], [[5], [undefined]]);
});

test('tab stops of the style go unless they are among the new ones', () => {
  // The second list names the stops in force until now, at 36 and 72 points. The stop at 36 isn't
  // among the new ones and must be cleared explicitly, since leaving it out would let the style's
  // stop through.
  const { body } = edited(
    p('a'),
    caretAt(0, 0),
    formatParagraphs(tabStops([{ position: 72, alignment: 'right', leader: 'dot' }], [36, 72])),
  );
  // The stop at 72 is both old and new, so it gets no clear entry, only its new alignment and
  // leader at 1440 twentieths.
  const stops = '<w:tab w:val="clear" w:pos="720"/><w:tab w:val="right" w:leader="dot" w:pos="1440"/>';
  assert.equal(body, `<w:p><w:pPr><w:tabs>${stops}</w:tabs></w:pPr>${t('a')}</w:p>`);
});

test('a control asks for its text until it has some, and again when it is emptied', () => {
  const prompt = '<w:r><w:rPr><w:rStyle w:val="PlaceholderText"/></w:rPr><w:t>Name?</w:t></w:r>';
  // The state slot holds the marker that the control is showing its prompt. With the marker there,
  // the content counts as a request for text and not as text.
  const control = (state: string, content: string) =>
    `<w:p>${t('To ')}<w:sdt><w:sdtPr><w:id w:val="7"/>${state}<w:text/></w:sdtPr><w:sdtContent>${content}</w:sdtContent></w:sdt></w:p>`;
  const asking = control('<w:showingPlcHdr/>', prompt);
  // "To " takes three places, so offset 5 lies inside the prompt. Typing there replaces all of
  // "Name?" instead of splitting it.
  const filled = edited(asking, caretAt(0, 5), typeText('Ann'));
  // Both the marker and the placeholder's look must be gone, or the typed name would pass for a
  // prompt.
  assert.equal(filled.body, control('', t('Ann')));
  const bold = '<w:r><w:rPr><w:b/></w:rPr><w:t>Ann</w:t></w:r>';
  // Pasting also replaces the prompt, but the text keeps the look it brings along.
  const pasted = edited(
    asking,
    caretAt(0, 5),
    pasteDocument(new OfficePackage(wordFile(`<w:p>${bold}</w:p>`))),
  );
  assert.equal(pasted.body, control('', bold));
  const around = (state: string, lines: string) =>
    `<w:sdt><w:sdtPr>${state}</w:sdtPr><w:sdtContent>${lines}</w:sdtContent></w:sdt>`;
  // A prompt of several paragraphs goes as a whole too, although the caret is only in the second
  // of them.
  const lines = edited(
    around('<w:showingPlcHdr/>', p('Who?') + p('Where?')),
    caretAt(1, 2),
    replaceSelection('a\nb'),
  );
  assert.equal(lines.body, around('', p('a') + p('b')));
  // Offsets 3 to 6 are exactly "Ann", behind the three characters of "To ".
  const name = { anchor: { paragraph: 0, offset: 3 }, focus: { paragraph: 0, offset: 6 } };
  const emptied = edited(control('', t('Ann')), name, deleteTo({ paragraph: 0, offset: 3 }));
  // The earlier prompt isn't known to this control any more, so a general one is put in and marked
  // as showing.
  assert.equal(
    emptied.body,
    control('<w:showingPlcHdr/>', prompt.replace('Name?', 'Click or tap here to enter text.')),
  );
  // Enter never makes two controls of one.
  const within = (kind: string) =>
    edited(control('', t('Ann')).replace('<w:text/>', kind), caretAt(0, 4), newParagraph);
  // A control for plain text of one line ignores Enter, and its content stays as it was.
  assert.equal(within('<w:text/>').body, control('', t('Ann')));
  // Where several lines are allowed, Enter writes a line break inside the control and leaves the
  // paragraph whole.
  assert.match(within('<w:text w:multiLine="1"/>').body, /<w:t>A<\/w:t><w:br\/><w:t>nn<|<w:br\/>/);
});

test('a style is made after the selected text, and follows it when updated', () => {
  const body = `<w:p><w:pPr><w:jc w:val="center"/></w:pPr><w:r><w:rPr><w:i/></w:rPr><w:t>a</w:t></w:r></w:p>`;
  // The paragraph's alignment and the text's italics move into the new style. The paragraph then
  // names only the style, whose id is the name without its space.
  const { body: written, part } = edited(body, caretAt(0, 0), createStyle('My Style'));
  assert.equal(written, `<w:p><w:pPr><w:pStyle w:val="MyStyle"/></w:pPr>${t('a')}</w:p>`);
  // The lazy match stops at the first closing tag, so the check below sees this one style and not
  // those behind it.
  const made = /<w:style w:type="paragraph" w:customStyle="1".*?<\/w:style>/.exec(
    part('word/styles.xml'),
  )![0];
  assert.match(
    made,
    /<w:basedOn w:val="Normal"\/>.*<w:pPr><w:jc w:val="center"\/><\/w:pPr><w:rPr><w:i\/><\/w:rPr>/,
  );
  const heading = body.replace('<w:jc', '<w:pStyle w:val="Heading1"/><w:jc');
  // Updating adds the centring and the italics of the paragraph to the style, while the bold that
  // the style already had stays.
  const updated = edited(heading + p('b'), caretAt(0, 0), updateStyle('Heading1'));
  assert.match(
    updated.part('word/styles.xml'),
    /heading 1.*<w:pPr><w:jc w:val="center"\/><\/w:pPr><w:rPr><w:b\/><w:bCs\/><w:i\/><\/w:rPr>/,
  );
  // The stored name is "heading 1" in small letters, so the name is found to be taken regardless
  // of case.
  assert.throws(() => edited(p('a'), caretAt(0, 0), createStyle('Heading 1')), /already/);
});

test('a word that stands out still does when its paragraph gets a style', () => {
  const look = (name: string, text: string) => `<w:r><w:rPr><w:${name}/></w:rPr><w:t>${text}</w:t></w:r>`;
  // The first text ends in a space, which XML readers of this format keep only with xml:space set
  // to preserve.
  const body = `<w:p>${look('i', 'text and ')}${look('b', 'word')}</w:p>`.replaceAll(
    '<w:t>text',
    '<w:t xml:space="preserve">text',
  );
  const plain = t('text and ').replace('<w:t>', '<w:t xml:space="preserve">');
  const whole = edited(body, caretAt(0, 0), createStyle('Mine'));
  // The italics of the first run went into the style, so that run is plain now. The bold word
  // differs from it and keeps its bold.
  assert.ok(whole.body.includes(`${plain}${look('b', 'word')}`), whole.body);
  // "text and " is nine characters long, so 9 to 13 is "word".
  const word = { anchor: { paragraph: 0, offset: 9 }, focus: { paragraph: 0, offset: 13 } };
  const { body: marked, part } = edited(body, word, createTextStyle('Term'));
  assert.ok(marked.includes('<w:rPr><w:rStyle w:val="Term"/></w:rPr><w:t>word</w:t>'), marked);
  assert.match(part('word/styles.xml'), /w:type="character" w:customStyle="1".*<w:rPr><w:b\/><\/w:rPr>/);
  // The larger size is first set on the word itself and then taken into the style, after which the
  // word again names only the style.
  const steps = [createTextStyle('Term'), formatText(fontSize(20)), updateStyle('Term')];
  const larger = edited(body, word, ...steps);
  assert.ok(larger.body.includes('<w:rPr><w:rStyle w:val="Term"/></w:rPr><w:t>word</w:t>'), larger.body);
  // A size of 20 points is stored as 40 half-points. The lookahead lets no paragraph properties
  // stand between the style's id and its bold, since this is a style for text.
  assert.match(larger.part('word/styles.xml'), /"Term"\/>((?!<w:pPr>).)*<w:b\/><w:sz w:val="40"\/>/);
  // Of what the text says itself, a style replaces only what most of it says.
  const restyled = edited(body, caretAt(0, 0), applyStyle('Heading1')).body;
  // Italics cover nine of the thirteen characters and give way to the new style. Bold covers only
  // the word and stays.
  assert.ok(restyled.includes(`${plain}${look('b', 'word')}`), restyled);
});

test('what hangs on the last paragraph goes when all is selected, and stays when only its text is', () => {
  // An anchored drawing adds nothing to the length of the text, so no offset can tell whether it
  // is selected.
  const box = '<w:r><w:drawing><wp:anchor/></w:drawing></w:r>';
  const last = `<w:p>${t('b')}${box}</w:p>`;
  // The whole flag says that everything is meant, including what the offsets can't express.
  const everything = (to: number, offset: number): WordSelection => ({ ...all(to, offset), whole: true });
  const gone = replaceSelection('');
  assert.equal(edited(`<w:p>${box}${t('a')}</w:p>${last}`, everything(1, 1), gone).body, '<w:p></w:p>');
  // Here the range is empty, from 0 to 0, and yet the drawing goes because of the flag.
  assert.equal(edited(`<w:p>${box}</w:p>`, everything(0, 0), gone).body, '<w:p></w:p>');
  // The same kind of range without the flag covers the letter only, so the drawing stays.
  assert.equal(edited(last, all(0, 1), gone).body, `<w:p>${box}</w:p>`);
});

test('a footnote has its mark in the text and a note to write in', () => {
  const { document, part } = edited(p('ab'), caretAt(0, 1), insertNote('footnote'));
  // The settings must list the two special notes with the ids -1 and 0 besides the note itself.
  assert.match(part('word/settings.xml'), /<w:footnotePr><w:footnote w:id="-1"\/><w:footnote w:id="0"\/>/);
  // The mark takes one place behind "a", so the position just after it is offset 2.
  const note = noteBefore(document, { paragraph: 0, offset: 2 })!;
  const story = new WordEditingDocument(document.model, note);
  // The note begins with its own mark, which the text shows as an object replacement character,
  // and a space to write behind.
  assert.deepEqual(
    story.paragraphs.map(paragraph => paragraph.text),
    ['\uFFFC '],
  );
  assert.equal(document.model.notes[0]!.label, '1');
});

test('a section break at the end of the contents stands behind them', () => {
  const inside = '<w:p><w:r><w:t>One</w:t></w:r></w:p><w:p/>';
  // Both paragraphs stand inside the control, so a section ending in the second would put its
  // properties within the contents.
  const body = `<w:sdt><w:sdtContent>${inside}</w:sdtContent></w:sdt>`;
  // Once with text behind the contents and once with nothing, where the command has to supply the
  // paragraph for the new section.
  for (const [after, next] of [
    ['<w:p><w:r><w:t>Two</w:t></w:r></w:p>', 'Two'],
    ['', ''],
  ] as const) {
    const session = new WordEditorSession(parseDocx(wordFile(body + after)));
    session.select(caretAt(1, 0));
    session.run('Break', insertSectionBreak('nextPage'));
    const { document, selection } = session;
    // The paragraph that ends the section follows the control directly and isn't part of it.
    assert.match(serialize(document.tree), /<\/w:sdt><w:p><w:pPr><w:sectPr/);
    // The paragraphs inside are 0 and 1, the one with the break is 2, and the caret goes on to 3,
    // where the next section begins.
    assert.equal(selection.focus.paragraph, 3);
    assert.equal(document.paragraph(3)!.text, next);
  }
});

test('the page behind a cover and a section break has its header and number again', () => {
  const session = new WordEditorSession(parseDocx(wordFile(p('a') + p('b'))));
  session.run('Cover', insertCoverPage('band'));
  // The cover adds paragraphs in front, so the last one is found by counting and not by a fixed
  // number.
  session.select(caretAt(session.document.paragraphs.length - 1, 0));
  session.run('Break', insertSectionBreak('nextPage'));
  // Reads the saved bytes afresh, so the check rests on what was written and not on the session's
  // model.
  const [cover, text] = parseDocx(session.document.package.toBytesView()).sections!;
  // titlePage gives the first page of a section a header of its own. Copied to the section behind
  // the cover, it would also hide the usual header and number on that page. An absent value counts
  // as off.
  assert.deepEqual([cover!.titlePage, text!.titlePage ?? false], [true, false]);
});
