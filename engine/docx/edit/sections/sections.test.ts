/*
 * Each test runs section commands through an editor session on a small document written as markup.
 * It then checks the stored XML, the model that the session reads from it, or the pages laid out
 * from that model. Paragraphs are counted through the whole body, cells included, so the positions
 * given to a command depend on what the commands before it added. Helpers such as stored and
 * numbers are functions because they must read the session again after every run.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { serialize } from '#core/lossless/node.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { insertNote } from '#docx/edit/notes/insert-note.ts';
import { setUpNotes } from '#docx/edit/notes/note-options.ts';
import { resolveAll } from '#docx/edit/review/resolving/accept-reject.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { contentTypes, relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { insertSectionBreak } from './breaks.ts';
import { linkHeader } from './headers/header-setup.ts';
import { clearHeader, setHeaderText } from './headers/header-text.ts';
import { setWatermark } from './headers/watermark.ts';
import { setHyphenation } from './hyphenation.ts';
import { setUpPages } from './page-setup.ts';
import { setUpPart } from './set-up-part.ts';

test('what is said of notes and hyphens stands where other programs look for it', () => {
  // The section holds only w:cols, so the pattern below can tell that the note settings go before
  // it and the w15 element behind it.
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/><w:sectPr><w:cols/></w:sectPr>')));
  session.run('Note', insertNote('footnote'));
  session.run('Notes', setUpNotes('footnote', { columns: 2, start: 3, position: 'beneathText' }));
  // This names only the format. The start, the position and the columns of the call before it must
  // survive.
  session.run('Notes', setUpNotes('footnote', { format: 'upperLetter' }));
  session.run('Notes', setUpNotes('endnote', { position: 'sectEnd' }));
  session.run('Hyphens', setHyphenation({ automatic: true, capitals: false, zone: 20, limit: 2 }));
  const text = (part: string) => new TextDecoder().decode(session.document.package.bytes(`word/${part}.xml`));
  // A program that doesn't know the w15 namespace may skip its elements only if mc:Ignorable lists
  // the prefix.
  assert.match(text('document'), /<w:document[^>]* mc:Ignorable="w15"/);
  const columns = '<w15:footnoteColumns w15:val="2"/>';
  assert.match(
    text('document'),
    new RegExp(
      `<w:sectPr><w:footnotePr><w:pos w:val="beneathText"/><w:numFmt w:val="upperLetter"/><w:numStart w:val="3"/></w:footnotePr><w:cols/>${columns}</w:sectPr>`,
    ),
  );
  // The place of endnotes is expected in the settings part, not in the section as for the
  // footnotes above.
  assert.match(text('settings'), /<w:endnotePr><w:pos w:val="sectEnd"\/>/);
  const { model } = session.document;
  // Numbering starts at 3 in capital letters, A, B, C, so the only note is labelled C.
  assert.deepEqual([model.notes[0]?.label, model.notes[0]?.columns], ['C', { count: 2 }]);
  const { autoHyphenation, hyphenateCaps, hyphenationZone, consecutiveHyphenLimit } = model;
  assert.deepEqual(
    [autoHyphenation, hyphenateCaps, hyphenationZone, consecutiveHyphenLimit],
    [true, false, 20, 2],
  );
});

test('a page that was turned while changes are tracked can be turned back in the review', () => {
  // All four margins differ, so sides that were swapped in turning and not put back would fail the
  // comparison.
  const pages =
    '<w:pgSz w:w="9000" w:h="12000"/><w:pgMar w:top="900" w:right="800" w:bottom="700" w:left="500" w:header="0" w:footer="0" w:gutter="0"/>';
  const session = new WordEditorSession(parseDocx(wordFile(`<w:p/><w:sectPr>${pages}</w:sectPr>`)));
  // The dot in the lookahead stands for the slash of the body's end tag, which stays out of the
  // match.
  const stored = () => /<w:sectPr>.*(?=<.w:body>)/s.exec(serialize(session.document.tree))?.[0];
  const before = stored();
  const turn = (orientation: 'portrait' | 'landscape') =>
    session.run('Page', setUpPages({ orientation }), {
      track: { author: 'Ann', date: '2026-01-01T00:00:00Z' },
    });
  turn('landscape');
  assert.match(stored()!, /w:orient="landscape".*<w:sectPrChange [^>]*"Ann"/s);
  session.run('Reject', resolveAll('reject'));
  // Rejecting must restore the section to the letter, margins included, not just its orientation.
  assert.equal(stored(), before);
  turn('landscape');
  turn('portrait');
  // Turned back by hand, the page is as it was before tracking, so no change may remain recorded.
  assert.doesNotMatch(stored()!, /Change/);
});

test('a section that is to begin in the first cell of a table has all of the table', () => {
  const cell = (text: string) => `<w:tc><w:p><w:r><w:t>${text}</w:t></w:r></w:p></w:tc>`;
  const table = `<w:tbl><w:tblGrid><w:gridCol/><w:gridCol/></w:tblGrid><w:tr>${cell('a')}${cell('b')}</w:tr></w:tbl>`;
  const session = new WordEditorSession(parseDocx(wordFile(`<w:p/>${table}<w:p/>`)));
  // Paragraphs 1 and 2 are the cells a and b. Only the first cell can stand for the place before
  // the table; from the second, the break is refused.
  assert.throws(() => session.run('', insertSectionBreak('nextPage'), { on: caretAt(2, 0) }), /in a table/);
  session.run('', insertSectionBreak('nextPage'), { on: caretAt(1, 0) });
  // The break put a paragraph of its own above the table, so cell a is now paragraph 2, and the
  // setup reaches the section that begins with the table.
  session.run('', setUpPages({ orientation: 'landscape' }), { on: caretAt(2, 0) });
  assert.match(serialize(session.document.tree), /<w:body><w:p\/><w:p><w:pPr><w:sectPr.*<w:tbl>.*landscape/s);
});

test('a section break or columns that the review takes back leave the pages as they were', () => {
  const line = '<w:p><w:r><w:t>ab</w:t></w:r></w:p>';
  const pages = '<w:sectPr><w:pgSz w:w="9000" w:h="9000"/><w:pgNumType w:start="5"/></w:sectPr>';
  const paper = { width: 300, height: 300 };
  const columns = setUpPart({ columns: { count: 2 } }, false);
  // Each case is a command with the offsets selected in the middle paragraph "ab": all of it, its
  // end or its start. The partial ones make the command split the paragraph, which the review has
  // to join again.
  const cases = [
    [insertSectionBreak('continuous'), 0, 2],
    [columns, 0, 2],
    [columns, 1, 2],
    [columns, 0, 1],
    [setUpPart({ size: paper }, false), 0, 2],
  ] as const;
  for (const [command, from, to] of cases) {
    const session = new WordEditorSession(parseDocx(wordFile(line.repeat(3) + pages)));
    // Identifiers in the w14 namespace and empty paragraph properties may be left over without
    // changing the text, so they are taken out before comparing.
    const stored = () => serialize(session.document.body).replace(/ w14:\w+="\w+"|<w:pPr><.w:pPr>/g, '');
    const body = stored();
    const before = new WordPages(session.document.model, simpleMeasurer);
    const { page } = session.document.model.sections![0]!;
    session.select({ anchor: { paragraph: 1, offset: from }, focus: { paragraph: 1, offset: to } });
    session.run('Part', command, { track: { author: 'Ann', date: '2026-01-01T00:00:00Z' } });
    session.run('Reject', resolveAll('reject'));
    assert.equal(stored(), body);
    const after = new WordPages(session.document.model, simpleMeasurer);
    for (const each of [before, after]) each.layOut();
    // The stored numbering starts at 5, so a start that got lost or was moved to another section
    // shows in the number of the first page.
    assert.deepEqual([after.count, after.pageNumber(0)], [before.count, before.pageNumber(0)]);
    for (const section of session.document.model.sections!)
      assert.deepEqual([section.page, section.columns?.count ?? 1], [page, 1]);
  }
});

test('page numbers stand behind those of their chapters', () => {
  const styles = `<w:styles ${wordNamespaces}><w:style w:type="paragraph" w:styleId="Heading1"><w:name w:val="heading 1"/><w:pPr><w:numPr><w:numId w:val="1"/></w:numPr><w:outlineLvl w:val="0"/></w:pPr></w:style></w:styles>`;
  // The level text "%1." brings a dot of its own, yet the expected "1.i" has a single one between
  // chapter and page.
  const numbering = `<w:numbering ${wordNamespaces}><w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`;
  const heading = '<w:p><w:pPr><w:pStyle w:val="Heading1"/></w:pPr><w:r><w:t>Chapter</w:t></w:r></w:p>';
  // The break between the two headings puts chapter 1 on the first page and chapter 2 on the
  // second.
  const file = wordFile(`${heading}<w:p><w:r><w:br w:type="page"/></w:r></w:p>${heading}<w:sectPr/>`, {
    '[Content_Types].xml': contentTypes({
      'word/document.xml': 'wordprocessingml.document.main',
      'word/styles.xml': 'wordprocessingml.styles',
      'word/numbering.xml': 'wordprocessingml.numbering',
    }),
    'word/_rels/document.xml.rels': relationships({
      rId1: ['styles', 'styles.xml'],
      rId2: ['numbering', 'numbering.xml'],
    }),
    'word/styles.xml': styles,
    'word/numbering.xml': numbering,
  });
  const session = new WordEditorSession(parseDocx(file));
  // Lays the pages out anew on each call, since a layout made before a command would show the old
  // numbers.
  const numbers = () => {
    const pages = new WordPages(session.document.model, simpleMeasurer);
    pages.layOut();
    return [0, 1].map(page => pages.pageNumber(page));
  };
  const chapter = { level: 1, separator: 'period' } as const;
  session.run('Numbers', setUpPages({ numbering: { format: 'lowerRoman', chapter } }));
  assert.deepEqual(numbers(), ['1.i', '2.ii']);
  // A chapter of null takes away only the prefix. The lowerRoman format from the run before stays.
  session.run('Numbers', setUpPages({ numbering: { chapter: null } }));
  assert.deepEqual(numbers(), ['i', 'ii']);
});

test('a header that is removed leaves its watermark, and those of other sections', () => {
  const paragraph = (text: string, more = '') =>
    `<w:p>${more && `<w:pPr>${more}</w:pPr>`}<w:r><w:t>${text}</w:t></w:r></w:p>`;
  const session = new WordEditorSession(
    parseDocx(wordFile(`${paragraph('One', '<w:sectPr/>')}${paragraph('Two')}<w:sectPr/>`)),
  );
  const place = (section: number) => ({ section, side: 'header', kind: 'default' }) as const;
  session.run('Header', setHeaderText('header', 'Minutes'));
  // The second section shows the first one's header until it is unlinked. Only with its own copy
  // can the text be cleared there and stay in the first.
  session.run('Apart', linkHeader(place(1), false));
  session.run('Watermark', setWatermark('DRAFT'));
  session.run('Remove', clearHeader(place(1)));
  const headers = session.document.model.sections!.map(({ headers }) =>
    new TextDecoder().decode(session.document.package.bytes(headers.default!.part)),
  );
  // The text is gone from the second header only, and the watermark is in both. The quotes around
  // DRAFT look for it as an attribute's value.
  assert.deepEqual(
    headers.map(xml => [xml.includes('Minutes'), xml.includes('"DRAFT"')]),
    [
      [true, true],
      [false, true],
    ],
  );
});
