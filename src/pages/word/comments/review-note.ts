// A change as people read it: who, when and what.
import { shownDate } from '#pages/shared/comments/shown-date.ts';

/** The same `of` means the same note. */
export interface ReviewNote {
  readonly of: object;
  readonly author: string;
  readonly date?: string;
  readonly text: string;
}

export function entryOf(note: ReviewNote): HTMLElement {
  const entry = document.createElement('article');
  const author = document.createElement('strong');
  author.textContent = note.author;
  const date = document.createElement('time');
  date.textContent = shownDate(note.date);
  const text = document.createElement('p');
  text.textContent = note.text;
  entry.append(author, date, text);
  return entry;
}
