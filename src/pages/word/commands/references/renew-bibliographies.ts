// Bibliographies follow the citations: these are numbered anew at once, and must not lead to another source of the list.
import {
  areBibliographiesAsWritten,
  updateBibliographies,
} from '#docx/edit/references/contents/update-contents.ts';
import { BODY } from '#docx/model/addresses.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';

/** The bibliography stands in the text, also while a note is being written. */
export function renewBibliographies(view: WordRooms, name: string, joins: string): void {
  const { model, story } = view.session.document;
  const stories = [{ part: model.part, address: BODY }, ...(view.stories.isBody ? [] : [story])];
  const edits = stories.map(each => ({ story: each, command: updateBibliographies }));
  view.editStories(name, edits, joins);
}

/** Brings them up to date after a change of citations or sources, unless somebody wrote in them. */
export function withBibliographies(view: WordRooms, name: string, joins: string, change: () => void): void {
  const before = view.session.document;
  const follow = areBibliographiesAsWritten(before);
  change();
  if (follow && view.session.document !== before) renewBibliographies(view, name, joins);
}
