import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { lines, pagesOf } from '#test-support/small-pages.ts';
import { beginningOn } from './place-in-text.ts';

test('a new object hangs on a paragraph that begins on its own page', () => {
  const page = pagesOf(lines('a', 15) + lines('b', 2) + lines('c', 1)).page(1);
  const paragraphs = pageLines(page).map(({ placed }) => placed.paragraph.source);
  const [a, b, c] = [...new Set(paragraphs)].map(paragraph => ({ paragraph, offset: 3 }));
  assert.deepEqual(beginningOn(page, a!), { paragraph: b!.paragraph, offset: 0 });
  for (const place of [b!, c!]) assert.equal(beginningOn(page, place), place);
});
