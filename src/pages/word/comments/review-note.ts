// A comment or a change as people read it: who, when and what.

/** The same `of` means the same note. */
export interface ReviewNote {
  readonly of: object;
  readonly author: string;
  readonly date?: string;
  readonly text: string;
  readonly isAnswer?: boolean;
}

export function entryOf(note: ReviewNote): HTMLElement {
  const entry = document.createElement('article');
  const author = document.createElement('strong');
  author.textContent = note.author;
  const date = document.createElement('time');
  const written = note.date ? new Date(note.date) : undefined;
  if (written && !Number.isNaN(written.getTime()))
    date.textContent = written.toLocaleString(undefined, { dateStyle: 'medium', timeStyle: 'short' });
  const text = document.createElement('p');
  text.textContent = note.text;
  entry.dataset.answer = String(note.isAnswer === true);
  entry.append(author, date, text);
  return entry;
}
