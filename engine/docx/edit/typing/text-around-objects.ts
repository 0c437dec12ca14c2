// Gives a paragraph another text in which some of its objects are named as models read them: these stay where they are. So
// do references, links and comments whose words the new text has, too.
import type { LosslessNode } from '#core/lossless/node.ts';
import { commentMarkers } from '#docx/edit/comments/comment-anchors.ts';
import { objectNames } from '#docx/edit/document/object-names.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { readFieldEvents } from '#docx/edit/references/fields/field-ranges.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { OBJECT_CHARACTER } from '#docx/model/run.ts';
import { isReplaceable, type ReplacedPlace, replacePlaces } from './replace-all.ts';
import { changedWords } from './rewrite-line.ts';

/** Nothing for a text that has none of them. Fails for one that would lose or move a note. */
export function textAroundObjects(edit: WordEdit, text: string): WordCommand | undefined {
  const { start, end } = edit.range;
  const { paragraph } = start;
  const pieces: Piece[] = [];
  // `from` is an offset in the paragraph and `at` one in the new text; both move on past each
  // object that is kept. With “See ” before an object named “[note 1]”, the text “Look [note 1]
  // now” gives the piece 0 to 4 with “Look ”, and goes on from 5 and 13.
  let [from, at] = [start.offset, 0];
  for (const { offset, name } of paragraph === end.paragraph ? objectsIn(edit) : []) {
    const found = text.indexOf(name, at);
    // The name stands only before `at`, so keeping the object would mean moving it.
    if (found < 0 && text.includes(name))
      throw new Error(`Name ${name} and the others in the order in which paragraph ${paragraph} has them.`);
    // An object that the text doesn't name gets no gap: the piece around it runs over its offset.
    if (found < 0) continue;
    pieces.push({ from, to: offset, text: text.slice(at, found) });
    [from, at] = [offset + 1, found + name.length];
  }
  const rest = text.slice(at);
  // Kept names are cut out of the pieces by now, so a note still found here has no object left to
  // stand for. Over several paragraphs no object is looked up, which is why this comes before the
  // return for them.
  const [unknown] = [...pieces.map(piece => piece.text), rest].join(' ').match(/\[note [^\]\s]+\]/) ?? [];
  if (unknown)
    throw new Error(`Paragraph ${paragraph} has no ${unknown} to keep. insert_note makes new notes.`);
  pieces.push({ from, to: end.offset, text: rest });
  if (paragraph !== end.paragraph) return undefined;
  const parts = pieces.flatMap(piece => aroundSpans(edit, piece));
  // A single part means that nothing is kept within the range. The parts are in document order,
  // which `replacePlaces` relies on as it writes from the last one back.
  return parts.length === 1 ? undefined : replacePlaces(parts.flatMap(part => changedIn(edit, part)));
}

/**
 * New text for a stretch of the paragraph. What lies between two pieces is in neither, and so
 * stays untouched.
 */
interface Piece {
  readonly from: number;
  readonly to: number;
  readonly text: string;
}

function objectsIn({ document, range: { start, end } }: WordEdit) {
  const { text } = document.paragraph(start.paragraph)!;
  // Names belong to objects by their count in the whole paragraph, so the range may only be
  // applied after the pairing.
  const names = objectNames(paragraphModel(document, start.paragraph)?.runs);
  return [...text.matchAll(new RegExp(OBJECT_CHARACTER, 'g'))]
    .map(({ index: offset }, at) => ({ offset, name: names[at] ?? '' }))
    .filter(({ offset, name }) => name !== '' && offset >= start.offset && offset < end.offset);
}

/** Parts a piece at the fields and links whose words are there once, before and now. */
function aroundSpans(edit: WordEdit, { from, to, text }: Piece): readonly Piece[] {
  const { text: said } = edit.document.paragraph(edit.range.start.paragraph)!;
  const parts: Piece[] = [];
  let rest: Piece = { from, to, text };
  for (const span of spansIn(edit)) {
    // Spans come sorted by their start: one that begins before the rest lies in an earlier piece
    // or overlaps a span already kept.
    if (span.start < rest.from || span.end > to) continue;
    const words = said.slice(span.start, span.end);
    const [found, another] = placesOf(words, rest.text);
    if (found === undefined || another !== undefined || placesOf(words, said.slice(from, to)).length > 1)
      continue;
    // For “see Table 2 here” with a field at 4 to 11, the text “in Table 2 now” gives 0 to 4 with
    // “in ”, and leaves 11 to 16 with “ now”.
    parts.push({ from: rest.from, to: span.start, text: rest.text.slice(0, found) });
    rest = { from: span.end, to, text: rest.text.slice(found + words.length) };
  }
  return [...parts, rest];
}

interface Span {
  readonly start: number;
  readonly end: number;
}

/** The fields and links of the paragraph, and the words with a comment, in order. */
function spansIn({ document, range }: WordEdit): readonly Span[] {
  const { paragraph } = range.start;
  const fields = readFieldEvents(document.paragraph(paragraph)!.node).filter(event => event.kind === 'field');
  const links = (paragraphModel(document, paragraph)?.runs ?? []).flatMap(({ hyperlink, source, text }) => {
    const start = source?.offset;
    return hyperlink && start !== undefined ? [{ start, end: start + text.length }] : [];
  });
  // `aroundSpans` only moves forward, so the three lists have to be merged by offset.
  return [...fields, ...links, ...commentedWords(document.paragraph(paragraph)!.node)].sort(
    (one, other) => one.start - other.start,
  );
}

function commentedWords(paragraph: LosslessNode): readonly Span[] {
  const marks = commentMarkers(paragraph);
  return marks.flatMap(({ id, kind, offset: start }) => {
    // Without an end mark the span is empty, and is dropped below.
    const end = marks.find(other => other.id === id && other.kind === 'commentRangeEnd')?.offset ?? start;
    return kind === 'commentRangeStart' && start < end ? [{ start, end }] : [];
  });
}

/** Where words stand by themselves in a text. */
function placesOf(words: string, text: string): readonly number[] {
  // An empty string would be found without end by the loop below.
  if (words.trim() === '' || words.includes(OBJECT_CHARACTER)) return [];
  const letter = /[\p{L}\p{N}]/u;
  const places: number[] = [];
  for (let at = text.indexOf(words); at >= 0; at = text.indexOf(words, at + 1))
    if (!letter.test(text[at - 1] ?? ' ') && !letter.test(text[at + words.length] ?? ' ')) places.push(at);
  return places;
}

/** Only the words that differ: the others keep their looks. */
function changedIn({ document, range }: WordEdit, { from, to, text }: Piece): readonly ReplacedPlace[] {
  const { paragraph } = range.start;
  const { node, text: said } = document.paragraph(paragraph)!;
  const words = changedWords(said.slice(from, to), text);
  const place = { start: from + words.start, end: from + words.end };
  // Where the differing words cut into an object, or touch deleted or chosen text, the whole piece
  // is written instead.
  const changed = isReplaceable(node, place)
    ? { ...place, text: words.text }
    : { start: from, end: to, text };
  // An unchanged piece gives no place, so nothing is written for it.
  if (changed.start === changed.end && changed.text === '') return [];
  return [
    {
      start: { paragraph, offset: changed.start },
      end: { paragraph, offset: changed.end },
      text: changed.text,
    },
  ];
}
