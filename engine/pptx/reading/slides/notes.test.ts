/*
 * Checks that speaker notes report either one language for the whole text or a list of stretches
 * with offsets, using a one-slide deck whose notes page is written as XML and tied to the slide by
 * a relationship.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';

const links = (type: string, target: string) =>
  `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="rId9" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/${type}" Target="${target}"/></Relationships>`;
const run = (text: string, look: string) => `<a:r><a:rPr ${look}/><a:t>${text}</a:t></a:r>`;

/**
 * The shape has to be a `body` placeholder, since the text of the notes is taken from the first of
 * that type.
 */
function notesOf(paragraphs: string) {
  const page = `<p:notes xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"><p:cSld><p:spTree><p:sp><p:nvSpPr><p:cNvPr id="2" name="N"/><p:cNvSpPr/><p:nvPr><p:ph type="body" idx="1"/></p:nvPr></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/>${paragraphs}</p:txBody></p:sp></p:spTree></p:cSld></p:notes>`;
  const file = slideFile([''], {
    'ppt/notesSlides/notesSlide1.xml': page,
    'ppt/slides/_rels/slide1.xml.rels': links('notesSlide', '../notesSlides/notesSlide1.xml'),
  });
  return parsePptx(file).slides[0]!.notes!;
}

test('notes tell their language as a whole, or which words are in which', () => {
  const plain = notesOf(`<a:p>${run('Hello', 'lang="en-US"')}</a:p>`);
  assert.deepEqual([plain.lang, plain.languages], ['en-US', undefined]);
  const mixed = notesOf(
    `<a:p>${run('Say ', 'lang="en-US"')}${run('this: ', 'lang="en-US" b="1"')}${run('Hallo', 'lang="de-DE"')}</a:p><a:p>${run('Acme', 'lang="de-DE" noProof="1"')}</a:p>`,
  );
  assert.equal(mixed.lang, undefined);
  // The first two runs differ only in bold, so they merge into 0 to 10. The line feed at 15
  // belongs to no stretch, which is why the second paragraph starts at 16.
  assert.deepEqual(mixed.languages, [
    { start: 0, end: 10, lang: 'en-US' },
    { start: 10, end: 15, lang: 'de-DE' },
    { start: 16, end: 20, lang: 'de-DE', noProof: true },
  ]);
});
