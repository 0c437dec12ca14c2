// The sides of paper that a document takes: where a chapter begins on a front, the side before it may stay empty.
import type { WordPages } from '#docx/layout/word-pages.ts';

/** The page on each side; nothing on those whose number the document leaves out. `pages` are all laid out. */
export const paperSides = (pages: WordPages): readonly (number | undefined)[] =>
  Array.from({ length: pages.count }, (_, page) => page).flatMap(page =>
    isOnSameSide(pages, page) ? [undefined, page] : [page],
  );

/** Whether a page would lie on the back of the one before it, though its section asks for a front or a back. */
function isOnSameSide(pages: WordPages, index: number): boolean {
  if (index === 0) return false;
  const { isFirstOfSection, section, number } = pages.page(index);
  const isSided = section.breakType === 'oddPage' || section.breakType === 'evenPage';
  return isFirstOfSection && isSided && (number - pages.page(index - 1).number) % 2 === 0;
}
