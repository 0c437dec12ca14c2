// Brings a stretch of text to the front that was found on a slide or in its notes.
import type { NotesPane } from '#pages/slides/panes/notes.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { isInNotes, type Match } from './all-texts.ts';

export interface WithNotes extends SlideRooms {
  readonly notes: NotesPane;
}

/** Selects it; in the notes it is marked, and the person goes on where they are. */
export function showMatch(view: WithNotes, match: Match): void {
  view.notes.mark(undefined);
  if (isInNotes(match)) {
    view.showSlide(match.slide);
    if (!view.showsNotes) view.toggleNotes();
    view.notes.mark(match);
    return;
  }
  const { slide, shape, cell, range } = match;
  view.showSlide(slide, { shapes: [shape], text: range, ...(cell && { cell }) });
}
