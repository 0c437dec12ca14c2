// What a save keeps of the check: marks on misspelt words, so that other programs show them, too.
import { speller } from '#pages/shared/spelling/speller.ts';
import { targetsOn } from '#pages/slides/commands/slide-find.ts';
import { linesOf, type TextTarget } from '#pages/slides/typing/text-target.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { CheckedParagraph, CheckedText } from '#pptx/edit/text/proofing.ts';
import { type LineWord, wordsIn } from './slide-words.ts';

/**
 * For the paragraphs that aren't in `opened` as they are now: all others keep what other programs found. A paragraph
 * with a word of which nothing is known, such as one without a dictionary, is left alone: a save never waits for it.
 */
export function storedMarks(deck: DeckModel, opened: DeckModel | undefined): readonly DeckOperation[] {
  const before = new Map(opened?.slides.map(slide => [slide.partPath, slide]));
  return deck.slides.flatMap((slide): DeckOperation[] => {
    const old = before.get(slide.partPath);
    if (slide === old) return [];
    const texts = targetsOn(slide)
      .filter(({ shape }) => shape.sourceLayer === undefined)
      .map(target => checkedText(target, old))
      .filter(({ paragraphs }) => paragraphs.length > 0);
    return texts.length > 0 ? [{ type: 'text.misspelt', slideIndex: slide.index, texts }] : [];
  });
}

function checkedText(target: TextTarget, old: Slide | undefined): CheckedText {
  const { shape, cell } = target;
  const before = old?.shapes.find(({ id }) => id === shape.id);
  const known = new Set(before && paragraphsOf({ shape: before, cell }).map(({ key }) => key));
  const paragraphs = paragraphsOf(target).flatMap(({ key, text, words }, paragraph): CheckedParagraph[] => {
    const isKnown = words.every(({ language, word }) => speller.isRight(language, word) !== undefined);
    return known.has(key) || !isKnown ? [] : [{ paragraph, misspelt: misspeltIn(text, words) }];
  });
  return { shapeId: String(shape.id), ...(cell && { cell }), paragraphs };
}

function paragraphsOf(target: TextTarget) {
  const lines = linesOf(target);
  const words = Map.groupBy(wordsIn(lines), ({ paragraph }) => paragraph);
  return lines.map((line, paragraph) => {
    const own = words.get(paragraph) ?? [];
    const text = line.runs.map(run => run.text).join('');
    return { text, words: own, key: [text, ...own.map(({ language }) => language)].join('\n') };
  });
}

const misspeltIn = (text: string, words: readonly LineWord[]): CheckedParagraph['misspelt'] =>
  words
    .filter(({ language, word }) => speller.isRight(language, word) === false)
    .map(({ start, end }) => ({ start: charactersBefore(text, start), end: charactersBefore(text, end) }));

const charactersBefore = (text: string, offset: number) => Array.from(text.slice(0, offset)).length;
