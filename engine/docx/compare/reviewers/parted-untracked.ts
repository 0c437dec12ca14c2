// Somebody made two paragraphs of one, or one of two, while no changes were tracked. The halves are compared each with its
// own, once both documents have them: else one would go and come as a whole, with what a colleague changed in it.
import type { LosslessNode } from '#core/lossless/node.ts';
import { ObjectSigns } from '#docx/compare/paragraphs/object-signs.ts';
import { ComparedSide } from '#docx/compare/side.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { endsSection } from '#docx/edit/sections/section-properties.ts';
import { runCommand } from '#docx/edit/session/run-command.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';
import { newParagraph } from '#docx/edit/typing/new-paragraph.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { newEnd, offsetIn } from './parted-paragraphs.ts';

/** So many letters on each side tell a place in a text. */
const BESIDE = 16;

/** Where a paragraph of one document is parted in the other one, behind the paragraph `end` there. */
interface PartedPlace {
  readonly paragraph: number;
  readonly offset: number;
  readonly end: number;
}

/** Both documents with the same halves; the ends that came and went are a change of whoever `track` names. */
export function withSameHalves(
  original: WordEditingDocument,
  copy: WordEditingDocument,
  track: TrackingStamp,
): readonly [original: WordEditingDocument, copy: WordEditingDocument] {
  const parted = partedAt(original, partedPlaces(original, copy), track);
  const joined = partedPlaces(copy, parted);
  const ends = joined.map(({ end }) => end).toSorted((a, b) => a - b);
  // Each place before it made one paragraph more of the copy.
  const halves = joined.map(({ paragraph }, at) => paragraph + at);
  return [withoutEnds(parted, ends, track), withoutEnds(partedAt(copy, joined), halves, track)];
}

/** From the last one up, so that the others keep their places. */
const partedAt = (document: WordEditingDocument, places: readonly PartedPlace[], track?: TrackingStamp) =>
  places.reduceRight(
    (left, { paragraph, offset }) =>
      runCommand(left, caretAt(paragraph, offset), newParagraph, track).document,
    document,
  );

const withoutEnds = (document: WordEditingDocument, ends: readonly number[], track: TrackingStamp) =>
  ends.reduceRight((left, paragraph) => {
    const anchor = { paragraph, offset: left.paragraph(paragraph)!.text.length };
    const focus = { paragraph: paragraph + 1, offset: 0 };
    return runCommand(left, { anchor, focus }, replaceSelection(''), track).document;
  }, document);

/** In the order of the text. */
function partedPlaces(whole: WordEditingDocument, parted: WordEditingDocument): readonly PartedPlace[] {
  const side = new ComparedSide(whole, new ObjectSigns());
  const [texts, theirs] = [textsOf(side), textsOf(new ComparedSide(parted, new ObjectSigns()))];
  const [known, kept] = [new Set(texts), new Set(theirs)];
  const isNew = (at: number) => at < theirs.length && !known.has(theirs[at]!);
  const ends = new Map<string, number>();
  for (const [at, text] of theirs.entries()) {
    const isHalf = isNew(at) && isNew(at + 1) && parted.parentOf(at) === parted.parentOf(at + 1);
    if (isHalf && !isEndOfItsOwn(parted.paragraph(at)!.node))
      ends.set(placeKey(lettersOf(text), lettersOf(theirs[at + 1]!)), at);
  }
  if (ends.size === 0) return [];
  return texts.flatMap((text, paragraph) => {
    if (kept.has(text)) return [];
    const letters = lettersOf(text);
    const found: PartedPlace[] = [];
    let at = 0;
    for (const { 0: own, index } of text.matchAll(letter)) {
      const key = placeKey(letters.slice(Math.max(0, at - BESIDE), at), letters.slice(at, at + BESIDE));
      const end = at > 0 ? ends.get(key) : undefined;
      at += own.length;
      if (end === undefined) continue;
      ends.delete(key);
      // A quotation mark belongs to the word behind it.
      const [signs = ''] = /^[^\p{L}\p{N}]+/u.exec(theirs[end + 1]!) ?? [];
      const start = text.slice(0, index).endsWith(signs) ? index - signs.length : index;
      const { node } = whole.paragraph(paragraph)!;
      found.push({ paragraph, offset: offsetIn(side, node, start, new Set()), end });
    }
    return found;
  });
}

const textsOf = (side: ComparedSide): readonly string[] =>
  side.document.paragraphs.map(({ node }) => side.read(node, 'base').text);

/** Tracked ends are known by their records, and those of sections come with them. */
const isEndOfItsOwn = (paragraph: LosslessNode) => newEnd(paragraph) !== undefined || endsSection(paragraph);

const letter = /[\p{L}\p{N}]/gu;
const lettersOf = (text: string): string => text.replace(/[^\p{L}\p{N}]+/gu, '');

const placeKey = (before: string, behind: string): string =>
  `${before.slice(-BESIDE)}\n${behind.slice(0, BESIDE)}`;
