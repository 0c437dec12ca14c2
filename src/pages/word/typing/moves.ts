// Where arrow keys and their relatives lead.
import type { WordPosition } from '#docx/edit/document/positions.ts';
import { graphemeSegments } from '#painting/scene/graphemes.ts';
import { isLeftOut, restingPlace, type TextView } from './resting-places.ts';

/** One character on or back; over the paragraph's end to the next one. */
export function characterMove(view: TextView, { paragraph, offset }: WordPosition, by: 1 | -1): WordPosition {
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
  return { paragraph: other, offset: by > 0 ? 0 : document.paragraph(other)!.text.length };
}

/** Letters, blanks and signs each stick together. */
const wordParts = /[\p{L}\p{N}\p{M}_'’]+\s*|\s+|[^\p{L}\p{N}\p{M}_\s]+\s*/gu;

const partsOf = (text: string) =>
  Array.from(text.matchAll(wordParts), ({ index, 0: part }) => ({ start: index, end: index + part.length }));

/** The beginning of the next word, or of this one or the one before. */
export function wordMove(view: TextView, position: WordPosition, by: 1 | -1): WordPosition {
  const { paragraph, offset } = position;
  const { text } = view.session.document.paragraph(paragraph)!;
  const isAtEdge = by > 0 ? offset >= text.length : offset === 0;
  if (isAtEdge) return characterMove(view, position, by);
  const parts = partsOf(text);
  const found =
    by > 0 ? parts.find(part => part.end > offset)!.end : parts.findLast(part => part.start < offset)!.start;
  return restingPlace(view, { paragraph, offset: found }, by);
}

/** The word at a place, as a double click selects it: without the blanks behind it, which typing would take along. */
export function wordAt(text: string, offset: number): { readonly start: number; readonly end: number } {
  const parts = partsOf(text);
  const part = parts.findLast(each => each.start <= offset && offset < each.end) ?? parts.at(-1);
  if (!part) return { start: 0, end: 0 };
  const { start, end } = part;
  const { length } = text.slice(start, end).trimEnd();
  return { start, end: length > 0 && offset <= start + length ? start + length : end };
}
