/*
 * Checks what a press takes hold of where an unfilled text box lies over a shape. Small pages are
 * laid out from markup, and `foremostAt` is asked with the page's objects and lines.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { floating, pagesOf, paragraph } from '#test-support/documents/small-pages.ts';
import { foremostAt, objectsOn } from './object-places.ts';

test("a press on a label's letters means its text, and beside them what lies behind", () => {
  const named = (id: number, object: string) =>
    object.replace('id="1"', `id="${id}"`).replace('relativeHeight="1"', `relativeHeight="${id}"`);
  // The number is both the drawing's id and its height in the stack, so 3 lies before the label,
  // which is 2.
  const sign = (id: number) => named(id, floating(100, 50, 'wrapNone'));
  const content = `<wps:txbx><w:txbxContent>${paragraph('Door')}</w:txbxContent></wps:txbx>`;
  // Without a fill the label hides nothing, and only its letters keep a press from what lies
  // behind.
  const label = named(2, floating(80, 40, 'wrapNone', { x: 10, y: 5, content })).replace(
    /<a:solidFill>.*?<\/a:solidFill>/,
    '<a:noFill/>',
  );
  // The text area begins at 10, 10; the word is 20 points wide and 10 high.
  const [letters, beside] = [
    { x: 30, y: 21 },
    { x: 60, y: 35 },
  ];
  const cases = [
    { body: sign(1) + label, point: letters, found: undefined },
    { body: sign(1) + label, point: beside, found: 1 },
    { body: sign(1) + label + sign(3), point: letters, found: 3 },
  ];
  for (const { body, point, found } of cases) {
    const pages = pagesOf(`<w:p>${body}</w:p>`);
    const object = foremostAt(objectsOn(pages, 0), pageLines(pages.page(0)), point);
    // Objects come back to front, so the place in the list plus one is the number given above.
    assert.equal(object && objectsOn(pages, 0).indexOf(object) + 1, found);
  }
});
