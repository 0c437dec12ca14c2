import assert from 'node:assert/strict';
import { test } from 'node:test';
import { strFromU8, unzipSync } from 'fflate';
import { wordFile } from '#test-support/office-file.ts';
import { docxFromText, wordParagraphs } from './text-only.ts';

test('fields keep what they show, and a row adds no paragraph of its own', () => {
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
  const made = docxFromText(['a\tb\n<c>', '', ''], wordFile(`<w:p/><w:p/>${section}`));
  const body = /<w:body>.*<\/w:body>/s.exec(strFromU8(unzipSync(made)['word/document.xml']!))![0];
  const text = (content: string) => `<w:r><w:t xml:space="preserve">${content}</w:t></w:r>`;
  const runs = `${text('a')}<w:r><w:tab/></w:r>${text('b')}<w:r><w:br/></w:r>${text('&lt;c&gt;')}`;
  assert.equal(body, `<w:body><w:p>${runs}</w:p><w:p/>${section}</w:body>`);
  assert.throws(() => docxFromText(['a'], wordFile('').slice(0, 0)));
});
