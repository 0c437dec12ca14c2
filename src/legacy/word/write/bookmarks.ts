// Bookmarks, as marks between letters.

import { allowed } from '#legacy/shared/markup.ts';
import type { Stories } from '#legacy/word/read/file-information.ts';
import { attributes } from '#legacy/word/write/markup/markup.ts';
import type { Writing } from './writing.ts';

const mostLetters = 40;

/** Two bookmarks of one name would be one: the first keeps it. */
export function addBookmarks({ doc, marks }: Writing, newId: () => number): void {
  const names = new Set<string>();
  const ends = storyEnds(doc.stories);
  for (const { name, start, end } of doc.bookmarks) {
    const own = allowed(name).slice(0, mostLetters);
    const storyEnd = ends.find(each => each > start);
    if (!own || names.has(own.toLowerCase()) || storyEnd === undefined) continue;
    names.add(own.toLowerCase());
    const id = newId();
    marks.add(start, `<w:bookmarkStart${attributes({ id, name: own })}/>`);
    // One that ends with its story ends before the story's last mark.
    marks.add(Math.min(end, storyEnd - 1), `<w:bookmarkEnd w:id="${id}"/>`);
  }
}

const storyEnds = (stories: Stories): readonly number[] =>
  Object.values(stories)
    .filter(position => position > 0)
    .sort((one, other) => one - other);
