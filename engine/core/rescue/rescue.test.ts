import assert from 'node:assert/strict';
import { test } from 'node:test';
import { deflateSync, strFromU8, unzipSync } from 'fflate';
import { packageOf, relationships, slideFile, wordFile } from '#test-support/office-file.ts';
import { entryContent, OverBudget } from './entry-content.ts';
import { dataEnd } from './local-entries.ts';
import { rescueDocument } from './rescue-document.ts';
import { toldLosses } from './told-losses.ts';

test('an entry is inflated only within its bounds', () => {
  const data = deflateSync(new Uint8Array(1000));
  const entry = { data, method: 8, flags: 0, crc: -1 };
  assert.equal(entryContent(entry, { left: 5000, entry: 1000 })?.bytes.length, 1000);
  assert.equal(entryContent(entry, { left: 5000, entry: 999 }), undefined);
  assert.throws(() => entryContent(entry, { left: 999, entry: 999 }), OverBudget);
  assert.equal(entryContent({ ...entry, flags: 1 }, { left: 5000, entry: 5000 }), undefined);
  assert.equal(entryContent({ ...entry, crc: 1 }, { left: 5000, entry: 5000 })?.isSound, false);
});

test('data ends before its descriptor', () => {
  const header = (at: number) => {
    const bytes = new Uint8Array(40);
    bytes.set([80, 75, 3, 4], at);
    return bytes;
  };
  assert.deepEqual(
    [dataEnd(header(20), 0), dataEnd(header(5), 0), dataEnd(new Uint8Array(9), 0)],
    [8, 5, -1],
  );
});

const paragraph = (text: string) => `<w:p><w:r>${text}</w:r></w:p>`;
const picture = '<w:drawing><a:blip xmlns:a="a" r:embed="rId1"/></w:drawing>';
const texts = Array.from({ length: 4000 }, (_, index) =>
  paragraph(`<w:t>${(index * 7919) % 4001}</w:t>`),
).join('');
const website = '<w:hyperlink r:id="rId2"><w:r><w:t>site</w:t></w:r></w:hyperlink>';
const letter = wordFile(paragraph(picture) + paragraph(website) + texts + paragraph(picture), {
  'word/_rels/document.xml.rels': relationships({
    rId1: ['image', 'media/image1.png'],
    rId2: ['hyperlink', 'https://example.com', true],
  }),
  'word/media/image1.png': new Uint8Array(3000),
});
const textOf = (file: Uint8Array, part: string) => strFromU8(unzipSync(file)[part]!);

test('a Word document cut short keeps its text up to there, and names nothing that is gone', () => {
  const end = rescueDocument('docx', letter.slice(0, -1));
  assert.deepEqual(end?.removed, []);
  const parts = unzipSync(letter);
  assert.deepEqual(unzipSync(end!.bytes)['word/document.xml'], parts['word/document.xml']);

  const half = rescueDocument('docx', letter.slice(0, letter.length / 2))!;
  const text = textOf(half.bytes, 'word/document.xml');
  assert.match(
    text,
    /<w:body><w:p><w:r><\/w:r><\/w:p><w:p><w:r><w:hyperlink><w:r><w:t>site<.*<\/w:body><\/w:document>$/,
  );
  assert.ok(text.length > 10_000 && text.length < parts['word/document.xml']!.length);
  assert.match(half.removed.join(), /Some of the text may be missing or wrong.*Pictures or other objects/);
  assert.equal(rescueDocument('docx', letter.slice(0, 300)), undefined);
});

test('losses are told in plain words, each kind once', () => {
  const embedded = (count: number) =>
    Array.from({ length: count }, (_, index) => `word/embeddings/oleObject${index}.bin`);
  const gone = new Set([...embedded(9), 'word/media/a.png', 'word/header1.xml', 'word/theme/theme1.xml']);
  assert.deepEqual(
    toldLosses(gone, new Set(['word/document.xml', 'word/comments.xml', 'word/settings.xml'])),
    [
      'Some of the text may be missing or wrong: compare it with an earlier copy.',
      'Damaged, and perhaps incomplete or wrong: comments.',
      'Missing: embedded objects, pictures, films or sounds, headers.',
      'Styles or designs are missing, so that it may look different.',
    ],
  );
});

test('slides come back in the order of their numbers where the list of them is lost', () => {
  const parts = unzipSync(slideFile(['<a/>', '<b/>']));
  for (const part of ['ppt/presentation.xml', 'ppt/_rels/presentation.xml.rels', '[Content_Types].xml'])
    delete parts[part];
  const { bytes, removed } = rescueDocument('pptx', packageOf(parts).slice(0, -22))!;
  assert.deepEqual(removed, ['Slides may be missing or stand in another order.']);
  assert.match(textOf(bytes, 'ppt/presentation.xml'), /r:id="slide1"\/><p:sldId id="257" r:id="slide2"/);
  assert.match(
    textOf(bytes, 'ppt/_rels/presentation.xml.rels'),
    /Id="slide2"[^>]*Target="slides\/slide2.xml"/,
  );
  assert.match(
    textOf(bytes, '[Content_Types].xml'),
    /slide2.xml" ContentType="[^"]*presentationml.slide\+xml/,
  );
});
