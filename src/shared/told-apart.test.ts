/*
 * Checks how files of one name are listed: by name, with their folder, or by whole path.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { toldApart } from './told-apart.ts';

test('files of the same name are told apart by their folders', () => {
  const files = [
    '/a/Plan.docx',
    '/a/Minutes.docx',
    'C:\\b\\Minutes.docx',
    '/x/c/Offer.docx',
    '/y/c/Offer.docx',
  ];
  const listed = files.map(path => ({ path, name: path.split(/[/\\]/).at(-1)! }));
  // Both offers lie in a folder `c`, so the whole path stands instead; an entry without a path
  // keeps its bare name.
  assert.deepEqual(toldApart([...listed, { name: 'Minutes.docx', path: null }]), [
    'Plan.docx',
    'Minutes.docx – a',
    'Minutes.docx – b',
    '/x/c/Offer.docx',
    '/y/c/Offer.docx',
    'Minutes.docx',
  ]);
});
