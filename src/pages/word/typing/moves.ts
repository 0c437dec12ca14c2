// Where arrow keys and their relatives lead.
import { isCaret, type WordPosition, type WordSelection } from '#docx/edit/document/positions.ts';
import { markBefore, nextWord } from '#pages/shared/editor/words.ts';
import { graphemeSegments } from '#painting/scene/graphemes.ts';
import { beyondHidden, isLeftOut, restingPlace, type TextView, upToHidden } from './resting-places.ts';

/** One character on or back; over the paragraph's end to the next one. */
export function characterMove(view: TextView, place: WordPosition, by: 1 | -1): WordPosition {
  const { paragraph, offset } = beyondHidden(view, place, by);
  const { document } = view.session;
  const { text } = document.paragraph(paragraph)!;
  if (by > 0 && offset < text.length) {
    const [next] = graphemeSegments(text.slice(offset, offset + 64));
    return restingPlace(view, { paragraph, offset: offset + next!.length }, by);
  }
  if (by < 0 && offset > 0) {
    const from = Math.max(0, offset - 64);
    const { length } = graphemeSegments(text.slice(from, offset)).at(-1)!;
    return restingPlace(view, { paragraph, offset: offset - length }, by);
  }
  let other = paragraph + by;
  while (other > 0 && other < document.paragraphCount && isLeftOut(view, other)) other += by;
  if (other < 0 || other >= document.paragraphCount) return { paragraph, offset };
  const next = { paragraph: other, offset: by > 0 ? 0 : document.paragraph(other)!.text.length };
  return view.options.fieldCodes ? restingPlace(view, next, by) : next;
}

/** The beginning of the next word, or of this one or the one before. */
export function wordMove(view: TextView, place: WordPosition, by: 1 | -1): WordPosition {
  const position = beyondHidden(view, place, by);
  const { paragraph, offset } = position;
  const { text } = view.session.document.paragraph(paragraph)!;
  const isAtEdge = by > 0 ? offset >= text.length : offset === 0;
  if (isAtEdge) return characterMove(view, position, by);
  return restingPlace(view, { paragraph, offset: nextWord(text, offset, by) }, by);
}

/** What Backspace or Delete takes. Text that the view hides stays: it may be the record of somebody's change. */
export function deletedByKey(
  view: TextView,
  selection: WordSelection,
  by: 1 | -1,
  unit: 'character' | 'word',
): { readonly from: WordPosition; readonly to: WordPosition } {
  const from = isCaret(selection) ? beyondHidden(view, selection.focus, by) : selection.focus;
  const { paragraph, offset } = from;
  const { text } = view.session.document.paragraph(paragraph)!;
  const mark = by < 0 && unit === 'character' && markBefore(text, offset);
  if (mark) return { from, to: { paragraph, offset: offset - mark } };
  const move = unit === 'word' ? wordMove : characterMove;
  return { from, to: upToHidden(view, from, move(view, from, by)) };
}
