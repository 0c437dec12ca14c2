/*
 * Pastes copied text from one editor session into another, or back into the same one, and checks
 * which styles, notes, ranges and tracked changes arrive. Small documents are built as markup,
 * opened as sessions, copied through a selection and pasted as a command. The results are read
 * from the document's model where a look or a label counts, and from the stored markup where ids
 * and elements count. In one document a selection must be copied before anything is pasted, since
 * the paste changes the text that it points into.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { copiedDocument } from '#docx/edit/clipboard/copied-document.ts';
import { pasteDocument } from '#docx/edit/clipboard/paste-document.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { resolveAll } from '#docx/edit/review/resolving/accept-reject.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { type Parts, relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';

const t = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
const p = (text: string, style: string) => `<w:p><w:pPr><w:pStyle w:val="${style}"/></w:pPr>${t(text)}</w:p>`;
/**
 * A paragraph style; `more` goes behind its name, where properties, links or a list can stand.
 */
const style = (id: string, name: string, more = '') =>
  `<w:style w:type="paragraph" w:styleId="${id}"><w:name w:val="${name}"/>${more}</w:style>`;
const inList = '<w:pPr><w:numPr><w:numId w:val="5"/></w:numPr></w:pPr>';
/**
 * One list under number 5 in each document that uses it, so that the lists of source and target
 * collide by id and differ only in their format.
 */
const numbering = (format: string, level = '') =>
  `<w:numbering ${wordNamespaces}><w:abstractNum w:abstractNumId="1"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="${format}"/>${level}<w:lvlText w:val="%1)"/></w:lvl></w:abstractNum><w:num w:numId="5"><w:abstractNumId w:val="1"/></w:num></w:numbering>`;

/**
 * The relationships name numbering, footnotes and comments in each document, also where a test
 * gives no such part. Parts in `more` are spread last and replace those of the same name.
 */
const document = (body: string, styles: string, more: Parts) =>
  parseDocx(
    wordFile(body, {
      'word/styles.xml': `<w:styles ${wordNamespaces}>${styles}</w:styles>`,
      'word/_rels/document.xml.rels': relationships({
        rId1: ['styles', 'styles.xml'],
        rId2: ['numbering', 'numbering.xml'],
        rId3: ['footnotes', 'footnotes.xml'],
        rId4: ['comments', 'comments.xml'],
      }),
      ...more,
    }),
  );

test('pasted text, its notes and its lists have the styles that they are named by', () => {
  // The note's only run is wrapped in a comment range, and the mark of comment 7 follows it. So
  // the comment can be reached only through the note.
  const footnote = `<w:footnote w:id="1">${p('note', 'a1').replace('<w:r>', '<w:commentRangeStart w:id="7"/><w:r>').replace('</w:p>', '<w:commentRangeEnd w:id="7"/><w:r><w:commentReference w:id="7"/></w:r></w:p>')}</w:footnote>`;
  const from = new WordEditorSession(
    document(
      `${p('title', 'berschrift1')}${p('item', 'Items')}<w:p>${t('x')}<w:r><w:footnoteReference w:id="1"/></w:r>${t('y')}</w:p>`,
      style('berschrift1', 'Heading 1') + style('Items', 'My Items', inList) + style('a1', 'footnote text'),
      {
        'word/numbering.xml': numbering('upperRoman', '<w:pStyle w:val="Items"/>'),
        'word/footnotes.xml': `<w:footnotes ${wordNamespaces}>${footnote}</w:footnotes>`,
        'word/comments.xml': `<w:comments ${wordNamespaces}><w:comment w:id="7" w:author="Ann"><w:p>${t('why?')}</w:p></w:comment></w:comments>`,
      },
    ),
  );
  // Here the id `a1` belongs to `header`, while in the source it is `footnote text`. The heading
  // is the other way round: one name in different case, under two ids.
  const to = new WordEditorSession(
    document(p('own', 'a1'), style('a1', 'header') + style('Heading1', 'heading 1'), {
      'word/numbering.xml': numbering('decimal'),
    }),
  );
  // Offset 3 is the end of the third paragraph: `x`, the reference, which counts as one character,
  // and `y`.
  from.select({ anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 2, offset: 3 } });
  to.select(caretAt(0, 0));
  to.run('Paste', pasteDocument(new OfficePackage(copiedDocument(from.document, from.selection))));

  const { model } = to.document;
  const [title, item] = model.blocks;
  // Styles are matched by type and name in lower case, so `berschrift1` with the name `Heading 1`
  // becomes the target's `Heading1`.
  assert.equal(title!.kind === 'paragraph' && title.style.styleId, 'Heading1');
  // The number comes from the list of the style `Items`. `I)` shows that the Roman list came along
  // and wasn't taken for the decimal one that has number 5 here.
  assert.equal(item!.kind === 'paragraph' && item.runs[0]!.text.trim(), 'I)');
  const note = model.notes[0]!.paragraphs[0]!;
  // `footnote text` is unknown here and its id is taken, so the carried style needs a new id. The
  // next check looks this id up in the stored styles, to see that it leads to the right name.
  assert.notEqual(note.style.styleId, 'a1');
  const styles = new TextDecoder().decode(model.package.bytes('word/styles.xml'));
  assert.match(styles, new RegExp(`w:styleId="${note.style.styleId}"[^>]*><w:name w:val="footnote text"/>`));
  assert.equal(model.comments.length, 1);
});

test('a part of a heading keeps its look in the text where it is pasted', () => {
  const look = '<w:rPr><w:b/><w:color w:val="FF0000"/></w:rPr>';
  const linked = '<w:style w:type="character" w:styleId="TitleChar"><w:name w:val="Title Char"/></w:style>';
  // Only the style id is followed by `>` directly, so the replacement makes `Body` the default
  // style and leaves its name alone.
  const styles = (more: string) =>
    `${style('Body', 'Body')}${style('Title', 'Title', more)}${linked}`.replace(
      '"Body">',
      '"Body" w:default="1">',
    );
  const link = '<w:link w:val="TitleChar"/>';
  const blue = '<w:rPr><w:color w:val="0000FF"/></w:rPr>';
  // Three cases: the heading's look is written out in the run; a blue of the run's own wins over
  // the style's red while bold stays; and a heading with a linked character style is named by that
  // style instead.
  for (const [more, own, expected] of [
    [look, '', look],
    [look, blue, `<w:rPr><w:b/>${blue.slice('<w:rPr>'.length)}`],
    [link + look, '', '<w:rPr><w:rStyle w:val="TitleChar"/></w:rPr>'],
  ] as const) {
    const title = p('title', 'Title').replace('<w:r>', `<w:r>${own}`);
    const session = new WordEditorSession(document(title + p('text', 'Body'), styles(more), {}));
    // Offsets 1 to 3 of `title` are the letters `it`.
    const part = { anchor: { paragraph: 0, offset: 1 }, focus: { paragraph: 0, offset: 3 } };
    const paste = pasteDocument(new OfficePackage(copiedDocument(session.document, part)));
    // The same copy goes first into the heading itself, then into the middle of `text`, which
    // gives `te`, `it`, `xt`.
    for (const paragraph of [0, 1]) {
      session.select(caretAt(paragraph, 2));
      session.run('Paste', paste);
    }
    const xml = new TextDecoder().decode(session.document.package.bytes('word/document.xml'));
    assert.ok(xml.includes(`<w:t>te</w:t></w:r><w:r>${expected}<w:t>it</w:t>`), xml);
    // One set of run properties belongs to the letters in the body text. A second one is there
    // only if the heading's run had a color of its own, so pasting into the heading itself wrote
    // nothing more.
    assert.equal(xml.match(/<w:rPr>/g)?.length, own ? 2 : 1);
  }
});

test('ranges and fields stay whole around what is pasted between their ends', () => {
  const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  // The field begins in the first paragraph and ends at the start of the second, where the text is
  // pasted.
  const code = `${mark('begin')}<w:r><w:instrText>TOC</w:instrText></w:r>${mark('separate')}`;
  const to = new WordEditorSession(
    parseDocx(wordFile(`<w:p>${code}${t('entry')}</w:p><w:p>${mark('end')}${t('behind')}</w:p>`)),
  );
  const half = '<w:bookmarkStart w:id="0" w:name="half"/>';
  const whole = '<w:bookmarkStart w:id="1" w:name="whole"/>';
  // This bookmark begins inside a cell and ends between two blocks, behind the table, so its ends
  // have different parents.
  const table = `<w:tbl><w:tr><w:tc><w:p>${whole}${t('c')}</w:p></w:tc></w:tr></w:tbl><w:bookmarkEnd w:id="1"/>`;
  const from = new WordEditorSession(
    parseDocx(wordFile(`<w:p>${half}${t('a')}</w:p>${table}<w:p>${t('bc')}<w:bookmarkEnd w:id="0"/></w:p>`)),
  );
  // The cell's paragraph counts as number 1, so the focus stands behind the `b` of `bc`. The end
  // of `half` lies behind `c` and isn't copied, while `whole` has both ends in the selection.
  from.select({ anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 2, offset: 1 } });
  to.select(caretAt(1, 0));
  to.run('Paste', pasteDocument(new OfficePackage(copiedDocument(from.document, from.selection))));
  const xml = new TextDecoder().decode(to.document.package.bytes('word/document.xml'));
  assert.match(xml, /fldCharType="end"/);
  assert.doesNotMatch(xml, /w:name="half"/);
  const [, id] = /<w:bookmarkStart w:id="(\d+)" w:name="whole"/.exec(xml)!;
  // Exactly one end is left, with the id of the start of `whole`. A leftover end of `half` would
  // make the list longer.
  assert.deepEqual(xml.match(/<w:bookmarkEnd[^>]*>/g), [`<w:bookmarkEnd w:id="${id}"/>`]);
});

test('a bookmark that begins in a deleted line stays with the text that it names when this is copied', () => {
  // The deletion is recorded on the paragraph's end, and the paragraph holds no text, so it counts
  // as deleted as a whole.
  const deleted = '<w:pPr><w:rPr><w:del w:id="5" w:author="Bob"/></w:rPr></w:pPr>';
  const start = '<w:bookmarkStart w:id="1" w:name="title"/>';
  const body = `<w:p>${deleted}${start}</w:p><w:p>${t('Title')}<w:bookmarkEnd w:id="1"/></w:p><w:p>${t('end')}</w:p>`;
  const session = new WordEditorSession(parseDocx(wordFile(body)));
  const both = { anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 2, offset: 0 } };
  const paste = pasteDocument(new OfficePackage(copiedDocument(session.document, both)));
  session.select(caretAt(2, 3));
  session.run('Paste', paste);
  const xml = new TextDecoder().decode(session.document.package.bytes('word/document.xml'));
  // Only a bookmark with both ends in the deleted paragraph may move to the copy. This one ends in
  // the next line, so the name stays where it was, and the pasted marks are dropped because the
  // name is taken.
  assert.deepEqual(xml.match(/<w:bookmark[^>]*>/g), [start, '<w:bookmarkEnd w:id="1"/>']);
});

test('text that comes with changes of its own can be rejected as a whole', () => {
  // The pasted text has a deletion and an insertion by somebody else, apart from the insertion
  // that the tracked paste records.
  const changed = `<w:p>${t('x')}<w:del w:id="5" w:author="Bob"><w:r><w:delText>gone</w:delText></w:r></w:del><w:ins w:id="6" w:author="Bob">${t('new')}</w:ins></w:p>`;
  const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };
  // The second body repeats the changes before, inside and behind a table, so that cells and rows
  // are covered too.
  for (const body of [changed, `${changed}<w:tbl><w:tr><w:tc>${changed}</w:tc></w:tr></w:tbl>${changed}`])
    for (const [action, text] of [
      ['accept', /^axnew.*b$/],
      ['reject', /^ab$/],
    ] as const) {
      // Pasted between `a` and `b`, accepting gives `axnewb` for the short body, without `gone`.
      // Rejecting must give `ab` again, with none of the pasted text left.
      const to = new WordEditorSession(parseDocx(wordFile(`<w:p>${t('ab')}</w:p>`)));
      to.select(caretAt(0, 1));
      to.run('Paste', pasteDocument(new OfficePackage(wordFile(body))), { track });
      to.run('Review', resolveAll(action));
      assert.match(to.document.paragraphs.map(each => each.text).join(''), text);
    }
});

test('text that is pasted where it was copied looks as before', () => {
  // Unlike the helper above that it hides, this one also takes the type, and makes each style
  // bold.
  const style = (type: string, id: string, more: string) =>
    `<w:style w:type="${type}" w:styleId="${id}"><w:name w:val="${id}"/>${more}<w:rPr><w:b/></w:rPr></w:style>`;
  const linked =
    style('paragraph', 'Head', '<w:link w:val="HeadChar"/>') + style('character', 'HeadChar', '');
  const head = `<w:p><w:pPr><w:pStyle w:val="Head"/></w:pPr>${t('head')}</w:p>`;
  const file = wordFile(`<w:p>${t('text')}</w:p>${head}`, {
    'word/styles.xml': `<w:styles ${wordNamespaces}>${linked}</w:styles>`,
    'word/_rels/document.xml.rels': relationships({ rId1: ['styles', 'styles.xml'] }),
  });
  const session = new WordEditorSession(parseDocx(file));
  // Tells each paragraph as its style id followed by its letters, each with its boldness. How the
  // text is divided into runs then makes no difference.
  const told = () =>
    session.document.model.blocks.map(
      block =>
        block.kind === 'paragraph' && [
          block.style.styleId,
          ...block.runs.flatMap(run => Array.from(run.text, letter => `${letter}${run.font.bold}`)),
        ],
    );
  const before = told();
  // The selection runs from the middle of a plain paragraph to the middle of a bold heading, `xt`
  // and `he`, and the paste replaces just this. Both halves must join again with their old styles.
  session.select({ anchor: { paragraph: 0, offset: 2 }, focus: { paragraph: 1, offset: 2 } });
  session.run('Paste', pasteDocument(new OfficePackage(copiedDocument(session.document, session.selection))));
  assert.deepEqual(told(), before);
});
