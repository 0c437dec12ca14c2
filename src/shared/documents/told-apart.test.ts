/*
 * Checks the shortest label that tells listed files apart, and where two names stop being alike.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sameStart, toldApart } from './told-apart.ts';

test('files of the same name are told apart by their folders', () => {
  const files = [
    '/a/Plan.docx',
    '/a/Minutes.docx',
    'C:\\b\\Minutes.docx',
    '/x/c/Offer.docx',
    '/y/c/Offer.docx',
  ];
  const listed = files.map(path => ({ path, name: path.split(/[/\\]/).at(-1)! }));
  // Both Offer files lie in a folder `c`, so only whole paths differ. The unsaved Minutes has no
  // folder, and its bare name is unique among the labels with folders.
  assert.deepEqual(toldApart([...listed, { name: 'Minutes.docx', path: null }]), [
    'Plan.docx',
    'Minutes.docx – a',
    'Minutes.docx – b',
    '/x/c/Offer.docx',
    '/y/c/Offer.docx',
    'Minutes.docx',
  ]);
});

test('names that begin alike differ from the first word that isn’t the same', () => {
  // 2027 and 2028 part inside a word, so the count goes back from 8 to 5.
  const cases: [one: string, other: string, alike: string][] = [
    ['Plan 2027.xlsx', 'Plan 2027 (2).xlsx', 'Plan 2027'],
    ['Plan 2027.xlsx', 'Plan 2028.xlsx', 'Plan '],
    ['Plan.xlsx – spring', 'Plan.xlsx – summer', 'Plan.xlsx – '],
    ['Plan.xlsx', 'Planning.xlsx', ''],
  ];
  for (const [one, other, alike] of cases) assert.equal(one.slice(0, sameStart(one, other)), alike, other);
});
