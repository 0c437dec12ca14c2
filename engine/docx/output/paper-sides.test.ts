/*
 * Checks which sides of paper stay empty before sections that begin on odd or even pages.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pagesOf, paragraph, section } from '#test-support/documents/small-pages.ts';
import { paperSides } from './paper-sides.ts';

test('a side of paper stays empty where a section leaves a page number out', () => {
  const ends = (type: string) => `<w:p><w:pPr>${section('', type)}</w:pPr></w:p>`;
  const body = paragraph('one') + ends('nextPage') + paragraph('three') + ends('oddPage') + paragraph('four');
  // Page 3 follows page 1, so a side stays empty between them; page 4 follows 3 directly.
  assert.deepEqual(paperSides(pagesOf(body, section('', 'evenPage'))), [0, undefined, 1, 2]);
  // Numbered from 1 again, the last page follows page 3: both are fronts, so a side stays empty
  // there too.
  const again = section('<w:pgNumType w:start="1"/>', 'oddPage');
  assert.deepEqual(paperSides(pagesOf(body, again)), [0, undefined, 1, undefined, 2]);
});
