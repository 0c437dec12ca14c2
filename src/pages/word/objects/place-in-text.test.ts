import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { lines, pagesOf } from '#test-support/documents/small-pages.ts';
import { beginningOn } from './place-in-text.ts';

test('a new object hangs on a paragraph that begins on its own page', () => {
  const page = pagesOf(lines('a', 15) + lines('b', 2) + lines('c', 1)).page(1);
  const paragraphs = pageLines(page).map(({ placed }) => placed.paragraph.source);
  const [a, b, c] = [...new Set(paragraphs)].map(paragraph => ({ paragraph, offset: 3 }));
  assert.deepEqual(beginningOn(page, a!), { paragraph: b!.paragraph, offset: 0 });
  for (const place of [b!, c!]) assert.equal(beginningOn(page, place), place);
});

test('a new object hangs on the text beside a drop cap, and not on the drop cap', () => {
  const cap =
    '<w:p><w:pPr><w:framePr w:dropCap="drop" w:lines="3" w:wrap="around" w:vAnchor="text" w:hAnchor="text"/></w:pPr><w:r><w:t>S</w:t></w:r></w:p>';
  const page = pagesOf(cap + lines('a', 2)).page(0);
  const [letter, text] = [...new Set(pageLines(page).map(({ placed }) => placed.paragraph.source))];
  assert.deepEqual(beginningOn(page, { paragraph: letter!, offset: 0 }), { paragraph: text, offset: 0 });
});
