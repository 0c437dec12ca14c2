/*
 * Checks shownStyleName with stored names beside the names a person should read.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { shownStyleName } from './shown-styles.ts';

test('built-in styles are known however a file writes them, and others keep their names', () => {
  // "Quote 7b" doesn't end with a lone digit, and "house style 2" does but has no known family;
  // both come back unchanged.
  const cases = {
    'heading 3': 'Heading 3',
    'toc 1': 'TOC 1',
    'List Bullet 2': 'List Bullet 2',
    'annotation text': 'Comment Text',
    'Quote 7b': 'Quote 7b',
    'house style 2': 'house style 2',
  };
  for (const [stored, shown] of Object.entries(cases)) assert.equal(shownStyleName(stored), shown);
});
