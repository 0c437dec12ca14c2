// The speaker's notes of the slide in front, below it.
import type { NotesFormat, SlideNotes } from '#pptx/deck-model/notes.ts';
import { tr } from '#types/tr.ts';

/**
 * Draws notes into one section element that stays for the pane's life, while show replaces what is
 * in it. The text is split at its line breaks, and each line becomes a paragraph, cut into spans
 * where bold, italic or underline begins or ends. Marks count characters through the whole text,
 * so each paragraph is told where its line starts.
 */
export class NotesPane {
  readonly element = document.createElement('section');

  constructor() {
    this.element.className = 'slide-notes';
    this.element.tabIndex = 0;
    this.element.setAttribute('aria-label', tr('Notes'));
  }

  show(notes: SlideNotes | undefined): void {
    const { text = '', format } = notes ?? {};
    this.element.toggleAttribute('data-empty', text.trim() === '');
    if (text.trim() === '') {
      this.element.textContent = tr('No notes');
      return;
    }
    let start = 0;
    const lines = text.split('\n').map((line, index) => {
      const element = paragraph(line, start, index, format);
      // The one more is the line break that split took away: after "ab" at 0 the next line starts
      // at 3.
      start += line.length + 1;
      return element;
    });
    this.element.replaceChildren(...lines);
  }
}

function paragraph(line: string, start: number, index: number, format: NotesFormat | undefined): HTMLElement {
  const element = document.createElement('p');
  const bullet = format?.bullets[index];
  if (bullet) element.dataset.bullet = 'char' in bullet ? bullet.char : '•';
  const end = start + line.length;
  const marks = (format?.marks ?? []).filter(mark => mark.start < end && mark.end > start);
  const cuts = marks.flatMap(mark => [Math.max(mark.start, start), Math.min(mark.end, end)]);
  // A line of five letters from 10 with a mark from 12 to 14 is cut at 10, 12, 14 and 15, which
  // makes three spans. The set drops doubled places, which would give empty spans.
  const places = [...new Set([start, ...cuts, end])].sort((a, b) => a - b);
  element.append(
    ...places.slice(0, -1).map((from, piece) => {
      // No mark begins or ends inside a piece, so its first character speaks for all of it.
      const own = marks.filter(mark => mark.start <= from && mark.end > from);
      const span = document.createElement('span');
      span.textContent = line.slice(from - start, places[piece + 1]! - start);
      if (own.some(mark => mark.bold)) span.style.fontWeight = 'bold';
      if (own.some(mark => mark.italic)) span.style.fontStyle = 'italic';
      if (own.some(mark => mark.underline)) span.style.textDecoration = 'underline';
      return span;
    }),
  );
  // A paragraph without content would have no height, and the blank line would vanish.
  if (line === '') element.append(document.createElement('br'));
  return element;
}
