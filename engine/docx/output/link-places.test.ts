/*
 * Lays out a bookmark behind enough lines to push it to the second page, and expects its name,
 * page 1 counted from 0, and 30 points from the top.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { lines, pagesOf } from '#test-support/documents/small-pages.ts';
import { linkPlaces } from './link-places.ts';

test('links lead to the height at which their bookmark begins', () => {
  const named =
    '<w:bookmarkStart w:id="1" w:name="Here"/><w:r><w:t>here</w:t></w:r><w:bookmarkEnd w:id="1"/>';
  const pages = pagesOf(`${lines('a', 12)}<w:p>${named}</w:p>`);
  assert.deepEqual(linkPlaces(pages.document, pages), [['Here', 1, 30]]);
});
