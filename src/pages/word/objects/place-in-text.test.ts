/*
 * Checks on small laid-out pages which paragraph a new object hangs on, and that its place is
 * counted so that it shows where it was drawn. No browser is needed: the documents are built from
 * markup and laid out directly.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { floating, lines, pagesOf, run, tableOf } from '#test-support/documents/small-pages.ts';
import { objectsOn } from './object-places.ts';
import { beginningOn, placeInText } from './place-in-text.ts';

// The 15 lines of "a" begin on the page before and run on into this one, so the object moves to
// the start of "b". The offset of 3 tells a changed place from one that is handed back as it was.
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

test('a new object stands where it was drawn', () => {
  const below = (object: string) =>
    `<w:p>${floating(500, 15, 'wrapSquare', { y: 10 })}${run('a')}</w:p><w:p>${object}${run('x')}</w:p>`;
  const cases: Record<string, (object: string) => string> = {
    'on text that a wide object pushed down': below,
    'on such text in a cell': object => tableOf([[below(object)]]),
  };
  for (const [name, body] of Object.entries(cases)) {
    const page = pagesOf(body('')).page(0);
    const line = pageLines(page).find(({ placed }) => placed.line.runs.some(({ text }) => text === 'x'))!;
    // Asks for the place on a page without the object, then lays the text out again with it. The
    // added object has no wrapping, as otherwise it would move the very line it is measured from.
    const place = placeInText(page, line.placed.paragraph.source.address, { x: 30, y: 60 })!;
    const shown = objectsOn(pagesOf(body(floating(5, 5, 'wrapNone', place))), 0).at(-1)!;
    assert.deepEqual([shown.frame.x, shown.frame.y].map(Math.round), [30, 60], name);
  }
});
