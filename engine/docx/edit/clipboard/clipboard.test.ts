/*
 * Runs the clipboard from end to end: selected text becomes a small document of its own, which
 * paste commands put into an editor session, and the outcome is compared as block labels, model
 * values or stored markup. The tests go from styles, lists and links over web content, plain text
 * and notes to drawings and whole files, and end with text that is cut and moved together with its
 * sections. Positions are a paragraph's index and an offset in it, and paragraphs in table cells
 * count too. Each command works at the session's current selection, so the order of `select` and
 * `run` matters.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { elements, first } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { inStrictEdition } from '#core/package/edition.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { plainText } from '#docx/edit/document/selected-text.ts';
import { insertNote } from '#docx/edit/notes/insert-note.ts';
import { resolveAll } from '#docx/edit/review/resolving/accept-reject.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { cleanText } from '#docx/edit/typing/clean-text.ts';
import { deleteSelection } from '#docx/edit/typing/delete-text.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { WebBlock, WebLook, WebParagraph } from '#docx/model/web-content.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import {
  contentTypes,
  relationships,
  sheetFile,
  withPart,
  wordFile,
  wordNamespaces,
} from '#test-support/office-file.ts';
import { copiedDocument, documentOf } from './copied-document.ts';
import { insertFile } from './insert-file.ts';
import { pasteMerged } from './looks/merge-formatting.ts';
import { documentHtml } from './other-programs/document-html.ts';
import { pasteWeb } from './other-programs/paste-web.ts';
import { documentBlocks, pasteAsItWas, pasteDocument, putBlocks } from './paste-document.ts';
import { pasteObjects } from './paste-objects.ts';
import { isWholeWords } from './word-blanks.ts';

const t = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
/**
 * An item names the style `Mine` and list 5; both must be in the document's parts for it to show a
 * number.
 */
const item = (text: string) =>
  `<w:p><w:pPr><w:pStyle w:val="Mine"/><w:numPr><w:ilvl w:val="0"/><w:numId w:val="5"/></w:numPr></w:pPr>${t(text)}</w:p>`;
const link = `<w:p><w:hyperlink r:id="rId9">${t('there')}</w:hyperlink></w:p>`;

/** A document with a style, a list and a link of its own. */
const source = wordFile(item('one') + item('two') + link, {
  'word/styles.xml': `<w:styles ${wordNamespaces}><w:style w:type="paragraph" w:styleId="Base"><w:name w:val="Base"/></w:style><w:style w:type="paragraph" w:styleId="Mine"><w:name w:val="Mine"/><w:basedOn w:val="Base"/></w:style></w:styles>`,
  'word/numbering.xml': `<w:numbering ${wordNamespaces}><w:abstractNum w:abstractNumId="3"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="upperRoman"/><w:lvlText w:val="%1)"/></w:lvl></w:abstractNum><w:num w:numId="5"><w:abstractNumId w:val="3"/></w:num></w:numbering>`,
  'word/_rels/document.xml.rels': relationships({
    rId1: ['styles', 'styles.xml'],
    rId2: ['numbering', 'numbering.xml'],
    rId9: ['hyperlink', 'https://example.org/', true],
  }),
  '[Content_Types].xml': contentTypes({
    'word/document.xml': 'wordprocessingml.document.main',
    'word/styles.xml': 'wordprocessingml.styles',
    'word/numbering.xml': 'wordprocessingml.numbering',
  }),
});

/**
 * From the very start to the end of the last paragraph. Paragraph ends in between are selected,
 * the last one is not passed.
 */
const all = (session: WordEditorSession) => {
  const paragraph = session.document.paragraphs.length - 1;
  const { length: offset } = session.document.paragraphs[paragraph]!.text;
  return { anchor: { paragraph: 0, offset: 0 }, focus: { paragraph, offset } };
};

/**
 * The number of an item is a run of its own with a tab behind it, so an item reads like `I) two`.
 * A table is only told as such.
 */
const labels = (blocks: readonly WordBlock[]) =>
  blocks.map(block =>
    block.kind === 'table' ? 'table' : block.runs.map(run => run.text.replace('\t', ' ')).join(''),
  );

test('copied text brings its styles, lists and links to another document', () => {
  const from = new WordEditorSession(parseDocx(source));
  const copy = new OfficePackage(copiedDocument(from.document, all(from)));
  // The target has neither styles nor lists nor links of its own, so what is found there later
  // came with the paste.
  const to = new WordEditorSession(parseDocx(wordFile(`<w:p>${t('ab')}</w:p>`)));
  to.select(caretAt(0, 1));
  to.run('Paste', pasteDocument(copy));
  const { model } = to.document;
  // The first pasted paragraph runs into `a` and takes on that paragraph, so `one` has no number
  // and `two` is the first in its list. The last one joins with the `b` behind the caret.
  assert.deepEqual(labels(model.blocks), ['aone', 'I) two', 'thereb']);
  const [, two, last] = model.blocks;
  assert.equal(two!.kind === 'paragraph' && two.style.styleId, 'Mine');
  assert.equal(last!.kind === 'paragraph' && last.runs[0]!.hyperlink?.uri, 'https://example.org/');
  // No text names `Base`. It has to come along because `Mine` is based on it.
  assert.match(new TextDecoder().decode(model.package.bytes('word/styles.xml')), /"Base"/);
});

test('text keeps the look of its own document, or takes on that of the styles here', () => {
  // Both documents have a heading with the same id and name, but with other properties and another
  // usual font. So neither paste can rely on a missing style.
  const styled = (heading: string, usual: string) =>
    wordFile(`<w:p><w:pPr><w:pStyle w:val="H"/></w:pPr>${t('Head')}</w:p><w:p>${t('Text')}</w:p><w:p/>`, {
      'word/styles.xml': `<w:styles ${wordNamespaces}><w:docDefaults><w:rPrDefault><w:rPr>${usual}</w:rPr></w:rPrDefault></w:docDefaults><w:style w:type="paragraph" w:styleId="H"><w:name w:val="heading 1"/>${heading}</w:style></w:styles>`,
      'word/_rels/document.xml.rels': relationships({ rId1: ['styles', 'styles.xml'] }),
    });
  const red =
    '<w:pPr><w:jc w:val="center"/></w:pPr><w:rPr><w:color w:val="FF0000"/><w:sz w:val="30"/></w:rPr>';
  const green = '<w:pPr><w:spacing w:before="400"/></w:pPr><w:rPr><w:b/><w:color w:val="00FF00"/></w:rPr>';
  const from = new WordEditorSession(parseDocx(styled(red, '<w:rFonts w:ascii="Georgia"/>')));
  const copy = new OfficePackage(copiedDocument(from.document, all(from)));
  const looks = (paste: WordCommand) => {
    const to = new WordEditorSession(parseDocx(styled(green, '<w:rFonts w:ascii="Arial"/>')));
    to.select(caretAt(2, 0));
    to.run('Paste', paste);
    // The caret stood in the empty third paragraph, so the two pasted blocks are at index 2 and 3.
    return to.document.model.blocks.slice(2, 4).map(block => {
      assert(block.kind === 'paragraph');
      const { family, size, bold, color } = block.runs[0]!.font;
      return [family, size, bold ?? false, color, block.style.align, block.style.before];
    });
  };
  // With its own look the heading keeps Georgia, red and centered, and 30 half points give size
  // 15. The `before` of the target's heading must not shine through, so it is 0.
  assert.deepEqual(looks(pasteAsItWas(copy)), [
    ['Georgia', 15, false, '#ff0000', 'center', 0],
    ['Georgia', 10, false, '#000000', 'left', 0],
  ]);
  // With the styles of the target it is bold, green and left, and 400 twentieths of a point before
  // it give 20. The plain line changes only its font.
  assert.deepEqual(looks(pasteDocument(copy)), [
    ['Arial', 10, true, '#00ff00', 'left', 20],
    ['Arial', 10, false, '#000000', 'left', 0],
  ]);
});

test('copied lists and centered lines are what they were, down to the last one, where nothing stands behind them', () => {
  const centered = `<w:p><w:pPr><w:jc w:val="center"/></w:pPr>${t('end')}</w:p>`;
  const from = new WordEditorSession(
    parseDocx(withPart(source, 'word/document.xml', text => text.replace(link, centered))),
  );
  // The target is one empty paragraph, so no text stands behind the caret that the last pasted
  // line would have to join. It keeps its own alignment.
  const to = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  to.run('Paste', pasteDocument(new OfficePackage(copiedDocument(from.document, all(from)))));
  const last = to.document.model.blocks.at(-1);
  assert.equal(last?.kind === 'paragraph' && last.style.align, 'center');
  // A style says how its paragraphs look; nothing of that is written into their text.
  const caption = withPart(source, 'word/styles.xml', text =>
    text.replace('<w:basedOn ', '<w:rPr><w:i/></w:rPr><w:basedOn '),
  );
  // Puts another body into the document whose style `Mine` is italic, so that source and target
  // have the same styles.
  const withBody = (body: string) =>
    parseDocx(
      withPart(caption, 'word/document.xml', text => text.replace(item('one') + item('two') + link, body)),
    );
  const captions = new WordEditorSession(withBody(item('one') + item('two')));
  const copy = new OfficePackage(copiedDocument(captions.document, all(captions)));
  const styled = new WordEditorSession(withBody('<w:p/>'));
  styled.run('Paste', pasteDocument(copy));
  assert.doesNotMatch(serialize(styled.document.tree), /<w:i\/>/);
  // Bullets and numbers don't share a list in other programs, and each goes on counting.
  const html = documentHtml(parseDocx(source));
  // The letter type of the list and both items in one `ol` show that the list is written once and
  // not anew for each item.
  assert.match(html, /^<html><body><ol type="I"><li>.*one.*<\/li><li>.*two/);
  // The list now begins at 4 and has a fixed `3.` before its number, so the first label is `3.4.`.
  // The `start` of the written list takes the 4.
  const chapters = withPart(source, 'word/numbering.xml', text =>
    text
      .replace('"1"/><w:numFmt w:val="upperRoman"', '"4"/><w:numFmt w:val="decimal"')
      .replace('%1)', '3.%1.'),
  );
  assert.match(documentHtml(parseDocx(chapters)), /^<html><body><ol start="4"><li>/);
});

/**
 * Translates each part of an ordinary file as text and builds a package from the results. This
 * works because the test files have only text parts.
 */
const inEdition = (strict: boolean, body: string) => {
  const ordinary = new OfficePackage(wordFile(body));
  if (!strict) return ordinary;
  const translated = ordinary.partNames().map(name => {
    const text = new TextDecoder().decode(ordinary.bytes(name));
    return [name, new TextEncoder().encode(inStrictEdition(text))];
  });
  return OfficePackage.fromParts(Object.fromEntries(translated));
};

test('prefixes that a choice between markups names are declared where it comes to', () => {
  // `cx1` stands only in the value of `Requires`, not in the name of an element or attribute.
  // Looking at names alone would miss it, and the choice would then name a prefix that isn't
  // declared.
  const chart =
    '<mc:AlternateContent><mc:Choice Requires="cx1"><w:t>new</w:t></mc:Choice><mc:Fallback><w:t>old</w:t></mc:Fallback></mc:AlternateContent>';
  const newer = withPart(wordFile(`<w:p>${t('a')}<w:r>${chart}</w:r></w:p>`), 'word/document.xml', text =>
    text.replace(
      '<w:document',
      '<w:document xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006" xmlns:cx1="urn:newer"',
    ),
  );
  const from = new WordEditorSession(parseDocx(newer));
  const copy = new OfficePackage(copiedDocument(from.document, all(from)));
  const to = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  to.run('Paste', pasteDocument(copy));
  assert.match(serialize(to.document.tree), /<w:document[^>]* xmlns:cx1="urn:newer"/);
});

test('text from a document of the strict edition takes the edition of the document it comes to', () => {
  const frame =
    '<w:drawing><a:graphic xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"/></w:drawing>';
  for (const strict of [true, false]) {
    // The target always has the other edition than the source, so each round translates in one
    // direction.
    const to = new WordEditorSession(parseDocx(inEdition(!strict, `<w:p>${t('ab')}</w:p>`)));
    to.run('Paste', pasteDocument(inEdition(strict, `<w:p><w:r>${frame}</w:r></w:p>`)));
    const text = serialize(to.document.tree);
    // The drawing must still be there. Without this check a paste that drops it would pass the
    // next one.
    assert.match(text, /<a:graphic /);
    assert.doesNotMatch(text, strict ? /purl\.oclc/ : /openxmlformats\.org\/(?:drawing|wordprocessing)ml/);
  }
});

test('a group from a document of the strict edition gets its usual vocabularies', () => {
  // In the source, group and shape both use the prefix and vocabulary of the drawing around them.
  // The translation has to tell from the element what each child belongs to.
  const shape = '<wp:wsp><wp:cNvPr id="3" name=""/><wp:spPr/></wp:wsp>';
  const group = `<wp:wgp><wp:cNvPr id="2" name=""/><wp:grpSpPr/>${shape}<wp:extLst/></wp:wgp>`;
  const drawing = 'http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing';
  const frame = `<w:drawing><wp:inline xmlns:wp="${drawing}"><wp:docPr id="1" name=""/>${group}</wp:inline></w:drawing>`;
  const to = new WordEditorSession(parseDocx(inEdition(false, `<w:p>${t('ab')}</w:p>`)));
  to.run('Paste', pasteDocument(inEdition(true, `<w:p><w:r>${frame}</w:r></w:p>`)));
  const names = [...serialize(to.document.tree).matchAll(/<(wp\w*:\w+)/g)].map(([, name]) => name);
  // The frame stays `wp`, the group becomes `wpg` and the shape with its children `wps`. The last
  // element stands behind the shape but belongs to the group, so it has to be `wpg` again.
  assert.equal(
    names.join(' '),
    'wp:inline wp:docPr wpg:wgp wpg:cNvPr wpg:grpSpPr wps:wsp wps:cNvPr wps:spPr wpg:extLst',
  );
});

test('within one document an item goes on in its list', () => {
  const session = new WordEditorSession(parseDocx(source));
  // From the start of `two` to the start of the next paragraph: one whole item together with its
  // end.
  const whole = { anchor: { paragraph: 1, offset: 0 }, focus: { paragraph: 2, offset: 0 } };
  const copy = new OfficePackage(copiedDocument(session.document, whole));
  session.select(caretAt(2, 0));
  session.run('Paste', pasteDocument(copy));
  // The copy is still in list 5 of the same document and counts on as `III)`. Before `there` it
  // stays a paragraph of its own, as its end was copied too.
  assert.deepEqual(labels(session.document.model.blocks), ['I) one', 'II) two', 'III) two', 'there']);
});

test('numbers from another document go on counting by themselves, and two lists stay two', () => {
  // The pattern is greedy and takes everything from the first look to the last list, so `lists`
  // replaces all of the numbering.
  const withLists = (lists: string) =>
    withPart(source, 'word/numbering.xml', text => text.replace(/<w:abstractNum .*<\/w:num>/, lists));
  const look = (id: number, sign: string) =>
    `<w:abstractNum w:abstractNumId="${id}"><w:nsid w:val="${sign}"/><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/></w:lvl></w:abstractNum>`;
  const list = (id: number, looksLike: number, more = '') =>
    `<w:num w:numId="${id}"><w:abstractNumId w:val="${looksLike}"/>${more}</w:num>`;
  const anew = '<w:lvlOverride w:ilvl="0"><w:startOverride w:val="1"/></w:lvlOverride>';
  // Two ways to have two lists: each with its own look, or both with one look and an override that
  // starts them anew. Either way list 5 is also taken in the target, by a look with another sign.
  for (const lists of [
    look(3, '0A') + look(4, '0B') + list(5, 3) + list(6, 4),
    look(3, '0A') + list(5, 3, anew) + list(6, 3, anew),
  ]) {
    const two = withPart(withLists(lists), 'word/document.xml', text =>
      text.replace(link, item('three').replace('"5"', '"6"') + link),
    );
    const from = new WordEditorSession(parseDocx(two));
    const to = new WordEditorSession(parseDocx(withLists(look(3, '0C') + list(5, 3))));
    to.select(caretAt(2, 0));
    to.run('Paste', pasteDocument(new OfficePackage(copiedDocument(from.document, all(from)))));
    // The target's items are 1 and 2. The pasted ones begin at 1 again and don't go on with 3, and
    // `three` from list 6 begins once more.
    assert.equal(labels(to.document.model.blocks).join(), '1. one,2. two,1. one,2. two,1. three,therethere');
  }
});

test('text as it was has the numbers that only a style of its document gives, and no others', () => {
  const numbers =
    '<w:pPr><w:numPr><w:numId w:val="5"/></w:numPr><w:ind w:left="900"/></w:pPr><w:rPr><w:b/></w:rPr>';
  // Takes the numbers off the paragraphs themselves, so that only the properties given to the
  // style `Mine` can number them.
  const withStyle = (properties: string) => {
    const name = '<w:name w:val="Mine"/>';
    const styled = withPart(source, 'word/styles.xml', text => text.replace(name, name + properties));
    return parseDocx(
      withPart(styled, 'word/document.xml', text => text.replace(/<w:numPr>.*?<\/w:numPr>/g, '')),
    );
  };
  // Once the source's style numbers its text and the target's doesn't, and once the other way
  // round. The second case shows that the target's style of the same name adds no numbers, indent
  // or boldness.
  for (const [isNumbered, pasted] of [
    [true, 'I) one,II) two,therethere'],
    [false, 'one,two,therethere'],
  ] as const) {
    const from = new WordEditorSession(withStyle(isNumbered ? numbers : ''));
    const to = new WordEditorSession(withStyle(isNumbered ? '' : numbers));
    to.select(caretAt(2, 0));
    to.run('Paste', pasteAsItWas(new OfficePackage(copiedDocument(from.document, all(from)))));
    const blocks = to.document.model.blocks.slice(2);
    assert.equal(labels(blocks).join(), pasted);
    const [first] = blocks;
    assert(first?.kind === 'paragraph');
    // An indent of 900 twentieths of a point is 45 points; without the style's numbers it has to
    // be 0 and not the target's 45.
    assert.equal(first.style.left, isNumbered ? 45 : 0);
    for (const { font } of first.runs) assert.equal(font.bold ?? false, isNumbered);
  }
});

test('of a field that is selected in part only its text is copied', () => {
  const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const code = (text: string) => `<w:r><w:instrText>${text}</w:instrText></w:r>`;
  const page = `${mark('begin')}${code('PAGEREF a')}${mark('separate')}${t('1')}${mark('end')}`;
  // The outer field spans both paragraphs, and each of them holds a whole inner field for its page
  // number.
  const contents = `<w:p>${mark('begin')}${code('TOC')}${mark('separate')}${t('one')}${page}</w:p><w:p>${t('two')}${page}${mark('end')}</w:p>`;
  const { document } = new WordEditorSession(parseDocx(wordFile(`<w:p>${t('a')}</w:p>${contents}`)));
  // Either selection has only one end of the outer field, but one inner field with both of its
  // ends.
  for (const [from, to] of [
    [0, 1],
    [2, 2],
  ] as const) {
    const whole = {
      anchor: { paragraph: from, offset: 0 },
      focus: { paragraph: to, offset: document.paragraphs[to]!.text.length },
    };
    const copied = new OfficePackage(copiedDocument(document, whole)).bytes('word/document.xml');
    // Leaves out everything up to the body's start tag, so that the checks below see only copied
    // text.
    const body = new TextDecoder().decode(copied).replace(/.*<w:body>/s, '');
    // Three marks are the begin, separator and end of the one `PAGEREF`. Any mark of the outer
    // field would make more.
    assert.equal(body.match(/w:fldChar /g)?.length, 3, body);
    assert.match(body, /<w:fldChar w:fldCharType="begin".*PAGEREF.*"separate".*"end"/);
    assert.doesNotMatch(body, /TOC/);
  }
});

test('of a control that is selected in part only that text is copied', () => {
  const control = `<w:sdt><w:sdtPr/><w:sdtContent><w:p>${t('secret text')}</w:p></w:sdtContent></w:sdt>`;
  const { document } = new WordEditorSession(parseDocx(wordFile(`<w:p>${t('a')}</w:p>${control}<w:p/>`)));
  // The focus is in the paragraph inside the control. Its text has 11 characters, so 6 ends behind
  // `secret` and 11 takes in all of it.
  const bodyTo = (offset: number) => {
    const selection = { anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 1, offset } };
    const copied = new OfficePackage(copiedDocument(document, selection)).bytes('word/document.xml');
    return new TextDecoder().decode(copied).replace(/.*<w:body>/s, '');
  };
  assert.match(bodyTo(6), />secret</);
  // Neither the rest of the text nor the control around it may be in the copy. With the whole text
  // selected the control comes along.
  assert.doesNotMatch(bodyTo(6), /w:sdt| text/);
  assert.match(bodyTo(11), /<w:sdt>.*secret text/);
});

test('web pages come with headings, lists and tables, and go out as such', () => {
  const p = (text: string, more: Partial<WebParagraph> = {}): WebParagraph => ({
    kind: 'paragraph',
    runs: [{ text }],
    ...more,
  });
  const item = { list: 1, isOrdered: false, level: 0 };
  const cell = (text: string, rows = 1) => ({ blocks: [p(text)], columns: 1, rows });
  // The bold word is a run between two plain ones, both items belong to one list, and `x` spans
  // two rows, so the second row names only `z`.
  const content: readonly WebBlock[] = [
    p('Title', { heading: 1 }),
    { ...p('some '), runs: [{ text: 'some ' }, { text: 'bold', look: { bold: true } }, { text: ' text' }] },
    p('first', { item }),
    p('second', { item }),
    { kind: 'table', rows: [[cell('x', 2), cell('y')], [cell('z')]] },
  ];
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  session.run('Paste', pasteWeb(content));
  const { model } = session.document;
  // The empty label at the end is the paragraph that stands behind the table.
  assert.deepEqual(labels(model.blocks), ['Title', 'some bold text', '• first', '• second', 'table', '']);
  // Looks are taken out of the markup, so that only the structure is compared: headings, one list
  // for both items and a cell that spans rows.
  const written = documentHtml(model)
    .replace(/ style="[^"]*"/g, '')
    .replace(/<\/?span>/g, '');
  assert.equal(
    written,
    '<html><body><h1>Title</h1><p>some bold text</p><ul><li>first</li><li>second</li></ul><table><colgroup><col><col></colgroup><tr><td rowspan="2"><p>x</p></td><td><p>y</p></td></tr><tr><td><p>z</p></td></tr></table></body></html>',
  );
});

test('a list from a web page ends in a paragraph of its own; its links and merged cells come along', () => {
  const item = (text: string): WebParagraph => ({
    kind: 'paragraph',
    runs: [{ text, link: 'https://example.org/', look: { color: '#ff0000', size: 9 } }],
    item: { list: 1, isOrdered: true, start: 3, level: 0 },
  });
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  session.run('Paste', pasteWeb([item('one'), item('two')]));
  const { blocks } = session.document.model;
  // There are exactly two blocks, so the last item used up the empty paragraph of the target. The
  // count begins at the list's own start, 3.
  assert.deepEqual(labels(blocks), ['3. one', '4. two']);
  // The first run of an item is its number; the text with its link is the last.
  const run = (blocks[0] as WordParagraph).runs.at(-1)!;
  assert.deepEqual([run.hyperlink?.uri, run.font.size], ['https://example.org/', 9]);
  // The number is as large as its text; the color is that of a link.
  const [number] = (blocks[0] as WordParagraph).runs;
  assert.deepEqual([number!.font.size, number!.font.color], [9, '#000000']);
  const cell = (text: string, columns = 1, rows = 1) => ({
    blocks: [{ kind: 'paragraph', runs: [{ text }] } as const],
    columns,
    rows,
  });
  // The first row is three columns wide, a cell over two rows and one over two columns. The second
  // names only `c`.
  const rows = [[cell('a', 1, 2), cell('b', 2)], [cell('c')]];
  session.run('Paste', pasteWeb([{ kind: 'table', rows }]));
  const table = session.document.model.blocks.find(block => block.kind === 'table')!;
  // The second row gets three cells: the continuation of `a`, then `c`, and one that fills the
  // column that the web page left out.
  assert.deepEqual(
    table.rows.map(row => row.cells.map(each => each.span ?? 1)),
    [
      [1, 2],
      [1, 1, 1],
    ],
  );
});

test('named styles of rich text come along, and what differs from them stays', () => {
  // The style's name, look and setting come with each paragraph, since web content has no list of
  // styles.
  const aside = { name: 'Aside', look: { bold: true, size: 9 }, setting: { left: 36 } };
  const paragraph = (text: string, look: WebLook, left?: number): WebParagraph => ({
    kind: 'paragraph',
    runs: [{ text, look }],
    style: aside,
    ...(left && { setting: { left } }),
  });
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  // The first paragraph says just what its style says. The second is larger, not bold and not
  // indented, so it has to say so against the style.
  const pasted = [paragraph('as it says', aside.look, 36), paragraph('otherwise', { size: 12 })];
  session.run('Paste', pasteWeb(pasted));
  const { package: made, blocks } = session.document.model;
  const markup = new TextDecoder().decode(made.bytes('word/document.xml'));
  // What equals the style isn't written into the text: the paragraph has only the style's name,
  // and the run has no properties.
  const own = '<w:pPr><w:pStyle w:val="Aside"/></w:pPr><w:r><w:t>as it says</w:t></w:r>';
  assert.ok(markup.includes(own), markup);
  const looks = (blocks as readonly WordParagraph[]).map(({ style, runs }) => [
    style.left,
    runs[0]!.font.bold,
    runs[0]!.font.size,
  ]);
  // The second paragraph gave no indent and no boldness, yet reads 0 and false and not 36 and
  // true. What the style has and the paragraph lacks is switched off.
  assert.deepEqual(looks, [
    [36, true, 9],
    [0, false, 12],
  ]);
  // One style holds the word twice, as its id and as its name. A second style for the second
  // paragraph would make more.
  assert.equal(new TextDecoder().decode(made.bytes('word/styles.xml')).match(/"Aside"/g)?.length, 2);
});

test('pasted cells are as wide beside each other as they were, as far as there is room, and their rows are low', () => {
  const cell = (text: string, columns = 1) => ({
    blocks: text ? [{ kind: 'paragraph', runs: [{ text }] } as const] : [],
    columns,
    rows: 1,
  });
  // The second row has a cell over two columns and one without any blocks.
  const rows = [
    [cell('a'), cell('b'), cell('c')],
    [cell('d', 2), cell('')],
  ];
  // Widths of 30, 60 and 90 points become twentieths of a point plus 45, so 30 gives 645. In the
  // second case 6045, 12045 and 6045 are too wide together and shrink in proportion to 9360, which
  // gives 2344, 4671 and 2344. Without widths, 9360 is shared evenly.
  const cases: readonly [widths: readonly number[] | undefined, shown: string, type: string][] = [
    [[30, 60, 90], '645,1245,1845', 'auto'],
    [[300, 600, 300], '2344,4671,2344', 'pct'],
    [undefined, '3120,3120,3120', 'auto'],
  ];
  for (const [widths, shown, type] of cases) {
    const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
    session.run('Paste', pasteWeb([{ kind: 'table', rows, ...(widths && { widths }) }]));
    const markup = new TextDecoder().decode(session.document.package.bytes('word/document.xml'));
    assert.equal([...markup.matchAll(/gridCol w:w="(\d+)"/g)].map(([, width]) => width).join(), shown);
    // Five cells, five paragraphs without space behind them: the empty cell has one too.
    assert.equal(markup.match(/<w:spacing w:after="0"\/>/g)?.length, 5);
    assert.match(markup, new RegExp(`<w:tblW w:w="\\d+" w:type="${type}"/>`));
  }
});

test('other programs get rows and cells as lines and tabs, and only characters that text can hold', () => {
  const cell = (text: string) => `<w:tc><w:p>${t(text)}</w:p></w:tc>`;
  const rows = `<w:tr>${cell('a')}${cell('b')}</w:tr><w:tr>${cell('c')}${cell('d')}</w:tr>`;
  const { document } = new WordEditorSession(
    parseDocx(wordFile(`<w:p>${t('x')}</w:p><w:tbl>${rows}</w:tbl><w:p/>`)),
  );
  // Each selection ends behind the first character of its last paragraph. Paragraph 0 is `x`, 1 to
  // 4 are the cells in reading order.
  const textOf = (from: number, to: number, hasEnd?: () => boolean) =>
    plainText(
      document,
      { anchor: { paragraph: from, offset: 0 }, focus: { paragraph: to, offset: 1 } },
      ({ paragraph, from, to }) => document.paragraphs[paragraph]!.text.slice(from, to),
      hasEnd,
    );
  // Cells of a row are parted by tabs, and rows by line ends. Over the whole table the last row
  // has a line end too.
  assert.deepEqual([textOf(0, 0), textOf(0, 2), textOf(1, 4)], ['x', 'x\na\tb', 'a\tb\nc\td\n']);
  // A paragraph whose end was deleted runs on, but cells stay apart.
  assert.equal(
    textOf(0, 2, () => false),
    'xa\tb',
  );
  // The four kinds of line break all become `\n`. The null, the object sign and the half surrogate
  // go, while the full pair of the emoji stays.
  assert.equal(cleanText('a\r\nb\rc\vd\0\uFFFCe\u{1F600}\uD800'), 'a\nb\nc\nde\u{1F600}');
});

test('pasted into a note, a header or a text box, text has no notes; elsewhere each mark has its own', () => {
  const session = new WordEditorSession(parseDocx(wordFile(`<w:p>${t('ab')}</w:p>`)));
  // The later place comes first, because a reference counts as a character and would move the
  // offset behind it.
  for (const offset of [2, 1]) {
    session.select(caretAt(0, offset));
    session.run('Footnote', insertNote('footnote'));
  }
  const body = all(session);
  const copy = pasteDocument(new OfficePackage(copiedDocument(session.document, body)));
  // The blank behind the name keeps `footnote` from also counting `footnotes` and
  // `footnoteReference`.
  const count = (part: string, name: string) =>
    new TextDecoder().decode(session.document.package.bytes(part)).match(new RegExp(`<w:${name} `, 'g'))
      ?.length ?? 0;
  session.run('Paste', copy);
  // Two references were copied and two more pasted, each with a note of its own. The part holds
  // two entries more than that, to which no reference leads.
  assert.deepEqual(
    [count('word/document.xml', 'footnoteReference'), count('word/footnotes.xml', 'footnote')],
    [4, 6],
  );
  // The same copy now goes into the text of a note. There its marks are dropped, so no reference
  // appears and the number of notes stays 6.
  session.openStory({ part: 'word/footnotes.xml', address: 'footnote/1' });
  session.run('Paste', copy);
  assert.deepEqual(
    [count('word/footnotes.xml', 'footnoteReference'), count('word/footnotes.xml', 'footnote')],
    [0, 6],
  );
  // While the notes are open as a story, their part can't also be written through the parts: two
  // trees of one part would overwrite each other.
  assert.throws(() => session.run('Wrong', edit => void edit.parts.write('word/footnotes.xml')), /open/);
});

test('pasted text boxes leave their chain', () => {
  const box = (inner: string) =>
    `<w:r><w:drawing><wps:wsp xmlns:wps="w">${inner}</wps:wsp></w:drawing></w:r>`;
  // The first box holds the story under id 4, and the second only continues it by that id.
  const head = `<wps:txbx id="4"><w:txbxContent><w:p>${t('story')}</w:p></w:txbxContent></wps:txbx>`;
  const file = wordFile(`<w:p>${box(head)}${box('<wps:linkedTxbx id="4" seq="1"/>')}${t('x')}</w:p><w:p/>`);
  const session = new WordEditorSession(parseDocx(file));
  const whole = { anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 1, offset: 0 } };
  const copy = pasteDocument(new OfficePackage(copiedDocument(session.document, whole)));
  session.select(caretAt(1, 0));
  session.run('Paste', copy);
  const xml = new TextDecoder().decode(session.document.package.bytes('word/document.xml'));
  // The original pair is left as it was. The copies are two boxes without an id, so neither flows
  // into a box of the other pair, and the story is there twice.
  assert.deepEqual(
    [/<wps:txbx id="4"/g, /<wps:linkedTxbx/g, /<wps:txbx>/g, /story/g].map(each => xml.match(each)?.length),
    [1, 1, 2, 2],
  );
});

test('whole words get the blanks that they need, in any way they are pasted', () => {
  const pasted = (text: string) => new OfficePackage(wordFile(`<w:p>${t(text)}</w:p>`));
  // Each case has the text, the caret, the outcome and, where it isn't `new`, the copied word. A
  // blank is added only between words: none behind a bracket, before a comma or at the end. A
  // blank that was copied isn't doubled, so `new ` at offset 3 still gives `one new two`.
  const cases: [string, number, string, string?][] = [
    ['one two', 3, 'one new two', 'new '],
    ['one two', 7, 'one two new ', 'new '],
    ['one two', 3, 'one new two'],
    ['one two', 4, 'one new two'],
    ['one two', 7, 'one two new'],
    ['(two)', 1, '(new two)'],
    ['one, two', 3, 'one new, two'],
  ];
  for (const [text, offset, expected, copied = 'new'] of cases) {
    const word = pasted(copied);
    // Both ways of pasting get the same word with whole words switched on, and must agree in every
    // case.
    const ways = [
      (edit: WordEdit) => putBlocks(edit, documentBlocks(word)(edit), true),
      pasteMerged(documentBlocks(word), true),
    ];
    for (const paste of ways) {
      const session = new WordEditorSession(parseDocx(wordFile(`<w:p>${t(text)}</w:p>`)));
      session.select(caretAt(0, offset));
      session.run('Paste', paste);
      assert.equal(session.document.paragraphs[0]!.text, expected, text);
    }
  }
  const { document } = new WordEditorSession(parseDocx(wordFile(`<w:p>${t('one two')}</w:p>`)));
  const isWhole = (from: number, to: number) =>
    isWholeWords(document, { start: { paragraph: 0, offset: from }, end: { paragraph: 0, offset: to } });
  // A word counts as whole with or without the blank behind it. A part such as `ne` doesn't, and
  // neither does an empty selection.
  assert.deepEqual([isWhole(0, 3), isWhole(0, 4), isWhole(1, 3), isWhole(3, 3)], [true, true, false, false]);
});

test('a pasted control has an id of its own unless it was cut', () => {
  const control = `<w:sdt><w:sdtPr><w:id w:val="7"/></w:sdtPr><w:sdtContent>${t('in')}</w:sdtContent></w:sdt>`;
  const session = new WordEditorSession(parseDocx(wordFile(`<w:p>${t('a')}${control}</w:p>`)));
  const ids = () =>
    Array.from(
      new TextDecoder()
        .decode(session.document.package.bytes('word/document.xml'))
        .matchAll(/<w:id w:val="(\d+)"/g),
      ([, id]) => id,
    );
  const copy = pasteDocument(new OfficePackage(copiedDocument(session.document, all(session))));
  // The first paste replaces all the text, and the control with it, so id 7 is free and the copy
  // may keep it. The second paste finds 7 in use and has to take another.
  session.select(all(session));
  session.run('Paste', copy);
  session.select(caretAt(0, 0));
  session.run('Paste', copy);
  // Two controls with two different ids, one of them still 7.
  assert.equal(new Set(ids()).size, 2);
  assert.ok(ids().includes('7'));
});

test('what has no width at the very end comes along when everything is selected', () => {
  const picture = '<w:r><w:drawing><wp:anchor xmlns:wp="w"><wp:docPr id="1"/></wp:anchor></w:drawing></w:r>';
  const { document } = new WordEditorSession(parseDocx(wordFile(`<w:p>${t('ab')}${picture}</w:p>`)));
  // The picture stands behind `ab` and takes up no offset, so offset 2 is both before and behind
  // it. A selection that reaches the end takes it in.
  const has = (to: number) => {
    const selection = { anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 0, offset: to } };
    const copied = new OfficePackage(copiedDocument(document, selection)).bytes('word/document.xml');
    return new TextDecoder().decode(copied).includes('anchor');
  };
  assert.deepEqual([has(1), has(2)], [false, true]);
});

test('pasted drawings take no number that one in a header has', () => {
  const picture = `<w:p><w:r><w:drawing><wp:inline xmlns:wp="w"><wp:docPr id="1"/></wp:inline></w:drawing></w:r></w:p>`;
  // The header already has a drawing with id 1, the same id as in both pictures of the inserted
  // file. Looking only at the body would find 1 unused.
  const file = wordFile('<w:p/>', {
    'word/_rels/document.xml.rels': relationships({ rId1: ['header', 'header1.xml'] }),
    'word/header1.xml': `<w:hdr ${wordNamespaces}>${picture}</w:hdr>`,
  });
  const session = new WordEditorSession(parseDocx(file));
  session.run('Insert File', insertFile(wordFile(picture + picture)));
  const xml = new TextDecoder().decode(session.document.package.bytes('word/document.xml'));
  const ids = Array.from(xml.matchAll(/docPr id="(\d+)"/g), ([, id]) => id);
  // The header's 1 and the ids of the two inserted pictures make three different ones.
  assert.deepEqual([ids.length, new Set(['1', ...ids]).size], [2, 3]);
});

test('a picture that leads to a place in the text still does where it is pasted', () => {
  const picture = `<w:p><w:r><w:drawing><wp:inline xmlns:wp="w" xmlns:a="a"><wp:docPr id="1"><a:hlinkClick r:id="rId3"/></wp:docPr></wp:inline></w:drawing></w:r>${t('it')}</w:p>`;
  // The link isn't marked as external and its target is a place, not a part, so there is nothing
  // in the package that could be copied for it.
  const links = { 'word/_rels/document.xml.rels': relationships({ rId3: ['hyperlink', '#top'] }) };
  const from = new WordEditorSession(parseDocx(wordFile(picture, links)));
  const to = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  to.run('Paste', pasteDocument(new OfficePackage(copiedDocument(from.document, all(from)))));
  const partText = (name: string) => new TextDecoder().decode(to.document.package.bytes(name));
  // The id may be another one here, so it is read from the pasted picture and then looked for
  // among the relationships.
  const [, id] = /hlinkClick r:id="(\w+)"/.exec(partText('word/document.xml')) ?? [];
  assert.match(partText('word/_rels/document.xml.rels'), new RegExp(`Id="${id}"[^>]* Target="#top"/>`));
});

test('a diagram brings its saved drawing along, whatever ids are taken here', () => {
  const diagram = `<w:p><w:r><w:drawing><wp:inline xmlns:wp="w"><dgm:relIds xmlns:dgm="d" r:dm="rId1"/></wp:inline></w:drawing></w:r>${t('it')}</w:p>`;
  // The text names only the data by `rId1`. The saved drawing is found through the `relId` inside
  // the data, which names a relationship of the document.
  const file = wordFile(diagram, {
    'word/_rels/document.xml.rels': relationships({
      rId1: ['diagramData', 'diagrams/data1.xml'],
      rId2: ['http://x/diagramDrawing', 'diagrams/drawing1.xml'],
    }),
    'word/diagrams/data1.xml':
      '<d:dataModel xmlns:d="d"><e:dataModelExt xmlns:e="e" relId="rId2"/></d:dataModel>',
    'word/diagrams/drawing1.xml': '<drawing/>',
  });
  // In the target `rId2` is taken by something else, so the old `relId` would lead to the wrong
  // part.
  const other = { 'word/_rels/document.xml.rels': relationships({ rId2: ['http://x/styles', 'none.xml'] }) };
  const from = new WordEditorSession(parseDocx(file));
  const copied = new OfficePackage(
    documentOf(from.document, elements(first(first(from.document.tree), 'body')!)),
  );
  const into = new WordEditorSession(parseDocx(wordFile('<w:p/>', other)));
  into.run('Paste', pasteDocument(copied));
  const { package: pkg, part } = into.document.model;
  // The id in the carried data must lead, through the target's own relationships, to the drawing
  // that came along.
  const id = /relId="(\w+)"/.exec(new TextDecoder().decode(pkg.bytes('word/diagrams/data1.xml')))?.[1];
  const drawing = pkg.relationships(part).find(link => link.id === id);
  assert.equal(drawing?.target, 'word/diagrams/drawing1.xml');
  assert.ok(pkg.has('word/diagrams/drawing1.xml'));
});

test('an object from a slide is no wider than the text that it comes into', () => {
  // Sizes are in units of which 12700 make a point.
  const inline = (cx: number, cy: number) =>
    `<w:r><w:drawing><wp:inline xmlns:wp="w"><wp:extent cx="${cx}" cy="${cy}"/><wp:docPr id="1"/></wp:inline></w:drawing></w:r>`;
  const source = new OfficePackage(
    wordFile(`<w:p>${inline(12700000, 6350000)}${inline(127000, 254000)}</w:p>`),
  );
  // The text is 8000 less twice 1000 wide, so 6000 twentieths of a point, or 300 points.
  const page =
    '<w:p/><w:sectPr><w:pgSz w:w="8000" w:h="12000"/><w:pgMar w:left="1000" w:right="1000"/></w:sectPr>';
  const into = new WordEditorSession(parseDocx(wordFile(page)));
  into.run('Paste', pasteObjects(source));
  const sizes = [...serialize(into.document.tree).matchAll(/extent cx="(\d+)" cy="(\d+)"/g)].map(
    ([, ...size]) => size.map(Number),
  );
  // 300 points are 3810000 units. The first picture shrinks from 12700000 to that, and its height
  // by the same 0.3. The second, 10 points wide, fits and keeps its size.
  assert.deepEqual(sizes, [
    [3810000, 1905000],
    [127000, 254000],
  ]);
});

test('a drawing from a slide that is wider than the text becomes smaller as a whole, with its colors', () => {
  const box = (x: number, id: number) =>
    `<w:r><w:drawing><wp:anchor xmlns:wp="w"><wp:positionH relativeFrom="column"><wp:posOffset>${x}</wp:posOffset></wp:positionH><wp:positionV relativeFrom="paragraph"><wp:posOffset>${x}</wp:posOffset></wp:positionV><wp:extent cx="2540000" cy="254000"/><wp:docPr id="${id}"/><a:graphic xmlns:a="a"><a:graphicData><wps:wsp xmlns:wps="s"><wps:style><a:schemeClr val="accent1"/></wps:style><wps:txbx><w:txbxContent><w:p><w:r><w:rPr><w:sz w:val="36"/></w:rPr>${t('Anna')}</w:r></w:p></w:txbxContent></wps:txbx><wps:bodyPr tIns="0"/></wps:wsp></a:graphicData></a:graphic></wp:anchor></w:drawing></w:r>`;
  // The second box begins at 5080000 and is 2540000 wide, so both together take 7620000. The text
  // has room for 3810000, which halves everything.
  const source = new OfficePackage(wordFile(`<w:p>${box(0, 1)}${box(5080000, 2)}</w:p>`));
  const page =
    '<w:p/><w:sectPr><w:pgSz w:w="8000" w:h="12000"/><w:pgMar w:left="1000" w:right="1000"/></w:sectPr>';
  const into = new WordEditorSession(parseDocx(wordFile(page)));
  into.run('Paste', pasteObjects(source));
  const stored = serialize(into.document.tree);
  // For each box: both offsets, the width, the text size and two insets. With the factor 0.5 the
  // second offset is 2540000, the width 1270000 and size 36 becomes 18. The top inset stays 0, and
  // the left one, which the source doesn't name, is half of the usual 91440.
  assert.deepEqual(stored.match(/(?<=posOffset>|cx="|sz w:val="|[lt]Ins=")\d+/g)?.map(Number), [
    ...[0, 0, 1270000, 18, 0, 45720],
    ...[2540000, 2540000, 1270000, 18, 0, 45720],
  ]);
  const { package: pkg, part } = into.document.model;
  // The shape's color is named by the theme, so the target, which had none, needs a theme to show
  // it.
  assert.ok(pkg.related(part, 'theme'));
  // A second paste into the same document shows that its boxes are put above those of the first.
  into.run('Paste', pasteObjects(source));
  const layers = serialize(into.document.tree)
    .match(/(?<=relativeHeight=")\d+/g)!
    .map(Number);
  // What comes later lies in front.
  assert.deepEqual(
    layers.map(layer => layer - layers[0]!),
    [0, 1, 2, 3],
  );
});

test('merged text looks like its surroundings, and keeps its emphasis and lists', () => {
  const look = '<w:rPr><w:b/><w:sz w:val="40"/></w:rPr>';
  // `big` is bold and large in a centered paragraph, and ` plain` has no look of its own.
  const pasted = `<w:p><w:pPr><w:jc w:val="center"/></w:pPr><w:r>${look}<w:t>big</w:t></w:r><w:r><w:t> plain</w:t></w:r></w:p>`;
  const source = new OfficePackage(wordFile(pasted));
  const into = '<w:p><w:r><w:rPr><w:color w:val="FF0000"/></w:rPr><w:t>red</w:t></w:r></w:p>';
  const session = new WordEditorSession(parseDocx(wordFile(into)));
  session.select(caretAt(0, 3));
  session.run('Paste', pasteMerged(documentBlocks(source)));
  const xml = new TextDecoder().decode(session.document.package.bytes('word/document.xml'));
  const red = '<w:color w:val="FF0000"/>';
  const run = (text: string, look = red) =>
    `<w:r><w:rPr>${look}</w:rPr><w:t${text[0] === ' ' ? ' xml:space="preserve"' : ''}>${text}</w:t></w:r>`;
  // Both pasted runs take the red of the text before the caret. Bold stays as emphasis, but the
  // size and the centering go. The paragraph still has no properties.
  assert.ok(xml.includes(`<w:p>${run('red')}${run('big', `<w:b/>${red}`)}${run(' plain')}</w:p>`), xml);
});

test('a file brings its sections along, and leaves the pages of the text before it as they are', () => {
  const p = (text: string) => `<w:p>${t(text)}</w:p>`;
  const width = (twips: number) => `<w:sectPr><w:pgSz w:w="${twips}" w:h="9000"/></w:sectPr>`;
  // The file's first section ends with `wide`, the second runs to its end. The widths 5000, 6000
  // and the target's 7000 tell them apart.
  const file = wordFile(`<w:p><w:pPr>${width(5000)}</w:pPr>${t('wide')}</w:p>${p('rest')}${width(6000)}`);
  const session = new WordEditorSession(parseDocx(wordFile(p('before') + p('behind') + width(7000))));
  session.select(caretAt(0, 6));
  session.run('Insert File', insertFile(file));
  const { model, paragraphs } = session.document;
  assert.deepEqual(
    paragraphs.map(({ text }) => text),
    ['before', 'wide', 'rest', 'behind'],
  );
  // The text before the caret gets a section end of its own with its old width. The file's last
  // section isn't taken over: `rest` falls into the section of the text behind it, so 6000 appears
  // nowhere.
  assert.deepEqual(
    model.sections?.map(({ page, startBlock }) => [page.width * 20, startBlock]),
    [
      [7000, 0],
      [5000, 1],
      [7000, 2],
    ],
  );
  // At the start of a paragraph the inserted text stays apart from the text behind it and doesn't
  // run into `behind`.
  session.select(caretAt(3, 0));
  session.run('Insert File', insertFile(wordFile(p('in front'))));
  assert.deepEqual(
    session.document.paragraphs.slice(3).map(({ text }) => text),
    ['in front', 'behind'],
  );
  // These throw when the command is made, before any session runs it: for a workbook, for bytes
  // that are no package, and for a main part that declares an entity of its own.
  assert.throws(() => insertFile(sheetFile({ One: '<sheetData/>' })), /The file is not a Word document/);
  assert.throws(() => insertFile(new Uint8Array([1, 2, 3])), /The file is not a Word document/);
  const ownWords = withPart(wordFile(p('&own;')), 'word/document.xml', text =>
    text.replace('<w:document', '<!DOCTYPE w:document [<!ENTITY own "word">]><w:document'),
  );
  assert.throws(() => insertFile(ownWords), /The file is not a Word document/);
});

test('text around a table that is cut and pasted where it was reads as before', () => {
  const p = (text: string) => `<w:p>${t(text)}</w:p>`;
  const table = `<w:tbl><w:tr><w:tc>${p('cell')}</w:tc></w:tr></w:tbl>`;
  const session = new WordEditorSession(parseDocx(wordFile(p('one two') + table + p('three four'))));
  const texts = () => session.document.paragraphs.map(({ text }) => text);
  const before = texts();
  // The selection takes `two`, the whole table and `three`. The cell is paragraph 1, so the text
  // behind the table is paragraph 2.
  session.select({ anchor: caretAt(0, 4).anchor, focus: caretAt(2, 5).anchor });
  const copied = new OfficePackage(copiedDocument(session.document, session.selection));
  session.run('Cut', deleteSelection);
  // The two halves join, and the blank on either side of the cut stays.
  assert.deepEqual(texts(), ['one  four']);
  session.run('Paste', pasteDocument(copied));
  assert.deepEqual(texts(), before);
  // The caret ends behind the pasted `three`, which has joined with ` four` again.
  assert.deepEqual(session.selection, caretAt(2, 5));
});

test('a chapter that is moved takes its section along, and leaves nothing empty', () => {
  // The section's page stands in the properties of the chapter's last paragraph, so a chapter is
  // moved whole only with the end of that paragraph.
  const chapter = (name: string, twips: number) =>
    `<w:p>${t(name)}</w:p><w:p><w:pPr><w:sectPr><w:pgSz w:w="${twips}" w:h="9000"/></w:sectPr></w:pPr>${t('end')}</w:p>`;
  const body = chapter('one', 5000) + chapter('two', 6000) + chapter('three', 7000);
  const session = new WordEditorSession(parseDocx(wordFile(`${body}<w:p>${t('last')}</w:p><w:sectPr/>`)));
  // Paragraphs 4 and 5 are the third chapter. The focus at the start of `last` takes in the end
  // that holds its section.
  session.select({ anchor: caretAt(4, 0).anchor, focus: caretAt(6, 0).anchor });
  const copied = new OfficePackage(copiedDocument(session.document, session.selection));
  session.run('Cut', deleteSelection);
  session.select(caretAt(2, 0));
  session.run('Paste', pasteDocument(copied));
  const { model, paragraphs } = session.document;
  assert.deepEqual(
    paragraphs.map(({ text }) => text),
    ['one', 'end', 'three', 'end', 'two', 'end', 'last'],
  );
  // The widths move with their chapters: 7000 now begins at block 2, before 6000. The document's
  // last section is left out of the comparison.
  assert.deepEqual(model.sections?.map(({ page, startBlock }) => [page.width * 20, startBlock]).slice(0, 3), [
    [5000, 0],
    [7000, 2],
    [6000, 4],
  ]);
});

test('a part of a page is moved with its columns, and the text around it stays on its pages', () => {
  const p = (text: string, section = '') =>
    `<w:p>${section && `<w:pPr><w:sectPr>${section}</w:sectPr></w:pPr>`}${t(text)}</w:p>`;
  const [columns, runsOn] = ['<w:cols w:num="2"/>', '<w:type w:val="continuous"/>'];
  // The first section runs from `intro` to `serves four`, the second has two columns, and what is
  // behind runs on without a new page.
  const body = `${p('intro')}${p('soup')}${p('serves four', '<w:cols/>')}${p('onions')}${p('slice', runsOn + columns)}`;
  const session = new WordEditorSession(
    parseDocx(wordFile(`${body}${p('stew')}${p('end')}<w:sectPr>${runsOn}</w:sectPr>`)),
  );
  // Tells each section by the text that it begins with, its columns and the way it begins.
  const sections = ({ document }: WordEditorSession) =>
    document.model.sections!.map(({ startBlock, columns, breakType }) => [
      document.paragraphs[startBlock]!.text,
      columns?.count ?? 1,
      breakType,
    ]);
  // The cut begins in the middle of the first section, so `intro` loses the paragraph that ended
  // its section and needs an end of its own. Otherwise it would fall into the section of `stew`.
  session.select({ anchor: caretAt(1, 0).anchor, focus: caretAt(5, 0).anchor });
  const copied = new OfficePackage(copiedDocument(session.document, session.selection));
  session.run('Cut', deleteSelection);
  const above = [
    ['intro', 1, 'nextPage'],
    ['stew', 1, 'continuous'],
  ];
  assert.deepEqual(sections(session), above);
  session.select(caretAt(2, 0));
  session.run('Paste', pasteDocument(copied));
  // `stew` gets a section end before the pasted text, which comes with its one and two columns.
  // `end` behind it is in one column again and doesn't begin a page.
  assert.deepEqual(sections(session), [
    ...above,
    ['soup', 1, 'continuous'],
    ['onions', 2, 'continuous'],
    ['end', 1, 'continuous'],
  ]);

  // Elsewhere, the text behind it stays on its page, and a chapter goes on beginning one.
  const chapters = wordFile(`${p('before', '<w:cols/>')}${p('top')}${p('rest')}<w:sectPr/>`);
  const pastedAt = (paragraph: number) => {
    const other = new WordEditorSession(parseDocx(chapters));
    other.select(caretAt(paragraph, 0));
    other.run('Paste', pasteDocument(copied));
    // The section of `before` is the same in both cases and is left out.
    return sections(other).slice(1);
  };
  // Pasted into the middle of a chapter: `top` still begins the page, and the pasted sections and
  // `rest` follow on it.
  assert.deepEqual(pastedAt(2), [
    ['top', 1, 'nextPage'],
    ['soup', 1, 'continuous'],
    ['onions', 2, 'continuous'],
    ['rest', 1, 'continuous'],
  ]);
  // Pasted at the chapter's beginning, the new page passes to `soup`, which now stands first, and
  // `top` runs on behind it.
  assert.deepEqual(pastedAt(1), [
    ['soup', 1, 'nextPage'],
    ['onions', 2, 'continuous'],
    ['top', 1, 'continuous'],
  ]);
});

test('sections pasted before a heading leave no empty heading above them', () => {
  const heading = (text: string) =>
    `<w:p><w:pPr><w:pStyle w:val="Heading1"/><w:numPr><w:numId w:val="1"/></w:numPr></w:pPr>${t(text)}</w:p>`;
  // The section's end is followed by an empty paragraph, which is the one that might be left above
  // the heading and take on its style and number.
  const copied = new OfficePackage(
    wordFile(`<w:p><w:pPr><w:sectPr><w:cols w:num="2"/></w:sectPr></w:pPr>${t('columns')}</w:p><w:p/>`),
  );
  const session = new WordEditorSession(parseDocx(wordFile(`<w:p>${t('above')}</w:p>${heading('chapter')}`)));
  session.select(caretAt(1, 0));
  session.run('Paste', pasteDocument(copied));
  // Looks for the style and the number in the markup, so an empty paragraph with either of them
  // would be listed beside `chapter`.
  const headings = session.document.paragraphs.filter(({ node }) => /Heading1|numPr/.test(serialize(node)));
  assert.deepEqual(
    headings.map(({ text }) => text),
    ['chapter'],
  );
});

test('the last text of a chapter is cut and pasted without its pages, which the chapter keeps', () => {
  const p = (text: string, twips?: number) =>
    `<w:p>${twips ? `<w:pPr><w:sectPr><w:pgSz w:w="${twips}" w:h="9000"/></w:sectPr></w:pPr>` : ''}${t(text)}</w:p>`;
  const table = `<w:tbl><w:tr><w:tc>${p('cell')}</w:tc></w:tr></w:tbl>`;
  // A paragraph and a table with one cell each make up paragraph 0, so the positions below fit
  // both. They differ in whether the cut text can join with the one above.
  for (const above of [p('above'), table]) {
    const file = wordFile(`${above}${p('last', 5000)}${p('wide')}<w:sectPr><w:pgSz w:w="7000"/></w:sectPr>`);
    const session = new WordEditorSession(parseDocx(file));
    const widths = () => session.document.model.sections?.map(({ page }) => page.width * 20);
    // Takes `last` together with its end, which holds the section of width 5000.
    session.select({ anchor: caretAt(1, 0).anchor, focus: caretAt(2, 0).anchor });
    const copied = new OfficePackage(copiedDocument(session.document, session.selection));
    // First the cut is tracked and then accepted: the section must outlive the paragraph that held
    // it.
    session.run('Cut', deleteSelection, { track: { author: 'Ann', date: '2026-01-01T00:00:00Z' } });
    session.run('Accept', resolveAll('accept'));
    assert.deepEqual(widths(), [5000, 7000]);
    // Two steps back, the accepting and the cut, so that the same text can be cut again without
    // tracking.
    session.undo();
    session.undo();
    session.run('Cut', deleteSelection);
    assert.deepEqual(widths(), [5000, 7000]);
    const { paragraphs } = session.document;
    // Counted from the end, this is `wide`, also if the cut has left an empty paragraph that holds
    // the section.
    session.select(caretAt(paragraphs.length - 1, 0));
    session.run('Paste', pasteDocument(copied));
    // The copy brought no section of its own along, or there would be a third width here.
    assert.deepEqual(widths(), [5000, 7000]);
    assert.deepEqual(
      session.document.paragraphs.slice(-2).map(({ text }) => text),
      ['last', 'wide'],
    );
  }
});
