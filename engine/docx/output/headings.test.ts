/*
 * Reads a small Word file and checks what a PDF takes over from it: bookmarks with title, level
 * and page, and the main language. The headings are first collected from the model, then looked
 * for on the pages as laid out.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { layoutDocument } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { HeadingSearch } from '#painting/pdf/outline.ts';
import { wordFile } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { headingsOf, mainLanguage } from './headings.ts';

/**
 * Without a level the paragraph has no outline level and so is no heading.
 */
const p = (text: string, level = '', lang = 'de-AT') =>
  `<w:p><w:pPr>${level && `<w:outlineLvl w:val="${level}"/>`}</w:pPr><w:r><w:rPr><w:lang w:val="${lang}"/></w:rPr>${text}</w:r></w:p>`;
const t = (text: string) => `<w:t xml:space="preserve">${text}</w:t>`;

test('bookmarks are the headings in their order, and the language is that of most text', () => {
  const cell = `<w:tbl><w:tr><w:tc>${p(t('Im Kasten'), '2')}</w:tc></w:tr></w:tbl>`;
  const model = parseDocx(
    wordFile(
      p(`${t('Ein ')}<w:br/>${t('Titel')}`, '0') +
        p(t('An English text'), '', 'en-GB') +
        p('', '1') +
        cell +
        p(t('a text that nobody proofs, longer than all others together'), '', 'x-none'),
    ),
  );
  const search = new HeadingSearch(headingsOf(model));
  for (const [page, scene] of layoutDocument(model, simpleMeasurer).entries()) search.look(scene, page);
  const bookmarks = search.bookmarks();
  // The line break in the title becomes one space, the heading without text is left out, and the
  // stored level 2 counts as 3.
  assert.deepEqual(
    bookmarks.map(({ title, level, page }) => [title, level, page]),
    [
      ['Ein Titel', 1, 0],
      ['Im Kasten', 3, 0],
    ],
  );
  // The two German headings together are longer than the English text. The longest text is marked
  // x-none and doesn't count.
  assert.equal(mainLanguage(model), 'de-AT');
});
