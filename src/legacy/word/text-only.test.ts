/*
 * Checks the two ways to a new docx when a file can't be read as a formatted Word document: from
 * its bare text, and from rich text or a web page under a Word name. The first two tests call the
 * text functions directly, while the last goes through the whole conversion and reads the parts of
 * the zipped result.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { strFromU8, unzipSync } from 'fflate';
import { convertOld } from '#legacy/convert-old.ts';
import { blankDocumentBytes } from '#main/documents/blanks/blank-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { docxFromText, wordParagraphs } from './text-only.ts';

test('fields keep what they show, and a row adds no paragraph of its own', () => {
  // In the second case the result of the inner field, 1, lies within the code of the outer one, so
  // only "yes" is left. In the third, the last mark directly follows that of cell c and adds
  // nothing. In the fourth, a page break ends a paragraph and \x01 is dropped.
  const cases: readonly (readonly [string, readonly string[]])[] = [
    ['See \x13 HYPERLINK "x" \x14there\x15.\r', ['See there.']],
    ['\x13 IF \x13 PAGE \x141\x15 = 1 \x14yes\x15\r', ['yes']],
    ['a\x07b\x07c\x07\x07', ['a', 'b', 'c']],
    ['one\fa\vb\x01\tc', ['one', 'a\nb\tc']],
    ['', []],
  ];
  for (const [text, paragraphs] of cases) assert.deepEqual(wordParagraphs(text), paragraphs);
});

test('the text takes the place of what a new document holds, on the same page', () => {
  const section = '<w:sectPr><w:pgSz w:w="5000" w:h="7000"/></w:sectPr>';
  // Three paragraphs go in and two come out: the empty one at the end is dropped, the one before
  // it stays as an empty element.
  const made = docxFromText(['a\tb\n<c>', '', ''], wordFile(`<w:p/><w:p/>${section}`));
  const body = /<w:body>.*<\/w:body>/s.exec(strFromU8(unzipSync(made)['word/document.xml']!))![0];
  const text = (content: string) => `<w:r><w:t xml:space="preserve">${content}</w:t></w:r>`;
  const runs = `${text('a')}<w:r><w:tab/></w:r>${text('b')}<w:r><w:br/></w:r>${text('&lt;c&gt;')}`;
  assert.equal(body, `<w:body><w:p>${runs}</w:p><w:p/>${section}</w:body>`);
  assert.throws(() => docxFromText(['a'], wordFile('').slice(0, 0)));
});

test('rich text and web pages named like a Word file open as what they show', () => {
  const blank = () => blankDocumentBytes('docx', { languageTag: 'en-US' });
  const convert = (text: string) => {
    const { bytes, notice } = convertOld({ bytes: new TextEncoder().encode(text), name: 'Old.doc', blank });
    const parts = unzipSync(bytes);
    const xml = strFromU8(parts['word/document.xml']!);
    // Only the main document part is searched, so text of headers never shows up in `text`.
    return { parts, xml, text: [...xml.matchAll(/<w:t\b[^>]*>([^<]*)/g)].map(found => found[1]), notice };
  };
  const rich = convert(
    String.raw`{\rtf1\ansi\paperw11906\paperh16838\margl720\facingp{\header Seite {\field{\*\fldinst  PAGE }{\fldrslt {\b 7}}}\par}{\footerl Even}Plain {\b bold}\par\sect\sectd{\header Other}}`,
  );
  // The left margin goes from 720 twips to 36 points and comes back as 720.
  assert.match(rich.xml, /<w:pgSz w:w="11906" w:h="16838".*<w:pgMar [^>]*w:left="720"/);
  assert.match(
    rich.xml,
    /<w:headerReference w:type="default".*<w:footerReference w:type="even"|<w:footerReference w:type="even".*<w:headerReference w:type="default"/,
  );
  assert.deepEqual(rich.text, ['Plain ', 'bold']);
  const header = strFromU8(rich.parts['word/header1.xml']!);
  assert.match(header, /Seite <.*<w:fldSimple w:instr=" PAGE "><w:r><w:rPr><w:b\/>.*<w:t>7</);
  assert.match(strFromU8(rich.parts['word/settings.xml']!), /<w:evenAndOddHeaders\/>/);
  // Headers are added to the first section alone, so the one of the second section, "Other", is
  // reported as left out.
  assert.match(rich.notice!, /Not converted: headers and footers/);
  const page = convert(
    '<html><head><title>T</title></head><body><h1>Title</h1><p>a &amp; b</p></body></html>',
  );
  // The title in the head isn't content, and `&amp;` stays escaped because the XML is compared
  // unparsed.
  assert.deepEqual([page.text, page.notice], [['Title', 'a &amp; b'], undefined]);
});
