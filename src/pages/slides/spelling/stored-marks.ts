// What a save keeps of the check: marks on misspelt words, so that other programs show them, too.
import { firstMisspelt, speller } from '#pages/shared/spelling/speller.ts';
import { targetsOn } from '#pages/slides/typing/all-texts.ts';
import { linesOf, type TextTarget } from '#pages/slides/typing/text-target.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { CheckedParagraph, CheckedText } from '#pptx/edit/text/proofing.ts';
import { type LineWord, wordsIn } from './slide-words.ts';

/** A save waits no longer for the dictionary. */
const longestMs = 300;

/**
 * `place` is the index of the line in its text, and the offsets of `words` count UTF-16 units in
 * `text`.
 */
interface Paragraph {
  readonly place: number;
  readonly text: string;
  readonly words: readonly LineWord[];
}

interface Text {
  readonly slide: number;
  readonly target: TextTarget;
  readonly paragraphs: readonly Paragraph[];
}

/**
 * For the paragraphs that aren't in `opened` as they are now: all others keep what other programs found, and so do those
 * with a word of which nothing is known, such as one without a dictionary.
 */
export async function storedMarks(
  deck: DeckModel,
  opened: DeckModel | undefined,
): Promise<readonly DeckOperation[]> {
  // Only changed paragraphs go on from here, so the dictionary isn't asked about the rest of the
  // deck.
  const texts = changedTexts(deck, opened);
  const words = texts.flatMap(({ paragraphs }) => paragraphs.flatMap(each => each.words));
  // Words that already have a verdict cost no wait. Otherwise the save goes on after the answer, a
  // failure or the time limit, whichever is first; a failure is only logged, so it can't stop the
  // save. Words still unknown then keep their paragraph out in checkedText.
  if (words.some(word => isRight(word) === undefined))
    await Promise.race([
      firstMisspelt(words).catch(error => console.error('[spelling] Words could not be checked:', error)),
      new Promise(resolve => setTimeout(resolve, longestMs)),
    ]);
  // Each slide gets at most one operation, which holds all its checked texts.
  const slides = Map.groupBy(texts, ({ slide }) => slide);
  return Array.from(slides).flatMap(([slideIndex, own]): DeckOperation[] => {
    const checked = own.map(checkedText).filter(({ paragraphs }) => paragraphs.length > 0);
    return checked.length > 0 ? [{ type: 'text.misspelt', slideIndex, texts: checked }] : [];
  });
}

function changedTexts(deck: DeckModel, opened: DeckModel | undefined): readonly Text[] {
  // Slides are matched by part path and not by position, so a slide that has moved is still
  // compared with itself. Without `opened` the map is empty and all paragraphs count as changed.
  const before = new Map(opened?.slides.map(slide => [slide.partPath, slide]));
  return deck.slides.flatMap(slide => {
    const old = before.get(slide.partPath);
    // An object that is still the same can't hold a change, which spares the comparison of its
    // texts.
    if (slide === old) return [];
    return targetsOn(slide)
      .filter(({ shape }) => shape.sourceLayer === undefined)
      .map(target => ({ slide: slide.index, target, paragraphs: changedParagraphs(target, old) }))
      .filter(({ paragraphs }) => paragraphs.length > 0);
  });
}

/**
 * Paragraphs are compared by content and not by place: one that only moved down within its shape
 * counts as known. A shape that wasn't there before has no known ones, so all of its paragraphs
 * are returned.
 */
function changedParagraphs(target: TextTarget, old: Slide | undefined): readonly Paragraph[] {
  const before = old?.shapes.find(({ id }) => id === target.shape.id);
  // The cell of the target is kept, so a table cell is compared with the old cell in the same row
  // and column.
  const known = new Set(before && paragraphsOf({ ...target, shape: before }).map(keyOf));
  return paragraphsOf(target).filter(paragraph => !known.has(keyOf(paragraph)));
}

function paragraphsOf(target: TextTarget): readonly Paragraph[] {
  const lines = linesOf(target);
  const words = Map.groupBy(wordsIn(lines), ({ paragraph }) => paragraph);
  // A paragraph without words to judge stays in with an empty list, so that places still match the
  // lines.
  return lines.map((line, place) => ({
    place,
    text: line.runs.map(run => run.text).join(''),
    words: words.get(place) ?? [],
  }));
}

/**
 * The languages belong to the key: the same text set to another language has to be judged again.
 */
const keyOf = ({ text, words }: Paragraph): string =>
  [text, ...words.map(({ language }) => language)].join('\n');

function checkedText({ target: { shape, cell }, paragraphs }: Text): CheckedText {
  // One unknown word leaves out the whole paragraph, as a list of slips would otherwise pass for
  // complete. A paragraph without words passes and gets an empty list.
  const checked = paragraphs.filter(({ words }) => words.every(word => isRight(word) !== undefined));
  return { shapeId: String(shape.id), ...(cell && { cell }), paragraphs: checked.map(misspeltIn) };
}

function misspeltIn({ place, text, words }: Paragraph): CheckedParagraph {
  // Turns an offset in UTF-16 units into a count of characters. In '😀 Mistke' the word runs from 3
  // to 9 in the string and is stored as 2 to 8.
  const charactersBefore = (offset: number) => Array.from(text.slice(0, offset)).length;
  const misspelt = words
    .filter(word => isRight(word) === false)
    .map(({ start, end }) => ({ start: charactersBefore(start), end: charactersBefore(end) }));
  return { paragraph: place, misspelt };
}

const isRight = (word: LineWord): boolean | undefined => speller.isRight(word);
