// How many words the text has. What was counted once stays counted as long as its paragraph isn't edited.
import { remembered } from '#core/lists/remembered.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { isCaret } from '#docx/edit/document/positions.ts';
import { selectedParts } from '#docx/edit/document/selected-text.ts';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { removesText } from '#docx/views/markup-options.ts';
import { shownLetters } from '#pages/word/typing/resting-places.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';

/**
 * Everything between blanks is a word, as text processors count, and so is each Chinese or Japanese character. A note's
 * mark doesn't part a word from its comma.
 */
export function countWords(text: string): number {
  let words = 0;
  let isInWord = false;
  for (let at = 0; at < text.length; at++) {
    const code = text.charCodeAt(at);
    if (code >= firstEastAsian) return countAllWords(text);
    const isBlank = code <= 32 || (code >= 160 && blank.test(text[at]!));
    if (!isBlank && !isInWord) words++;
    isInWord = !isBlank;
  }
  return words;
}

/** All that stands by itself as a word lies behind it, and so does the mark of a note. */
const firstEastAsian = 0x2e80;
const blank = /\s/;

const countAllWords = (text: string): number =>
  text
    .replaceAll('\uFFFC', '')
    .match(/[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}]|[^\s\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}]+/gu)
    ?.length ?? 0;

/** Of the body with its tables, without deleted text, headers and notes. */
export const wordsOf = ({ blocks }: WordDocumentModel): number =>
  blocks.reduce((sum, block) => sum + wordsIn(block), 0) - capsIn(blocks);

const capsIn = (blocks: readonly WordBlock[]): number =>
  blocks.filter((block, at) => beginsWord(block, blocks[at + 1])).length;

/** A drop cap and the text beside it have their first word together. */
const beginsWord = (block: WordBlock, next: WordBlock | undefined): boolean =>
  block.kind === 'paragraph' &&
  block.style.dropCap !== undefined &&
  next?.kind === 'paragraph' &&
  /^\S/.test(textOf(next));

const wordsIn = remembered((block: WordBlock): number =>
  block.kind === 'paragraph'
    ? countWords(textOf(block))
    : block.rows
        .flatMap(row => row.cells.flatMap(cell => cell.blocks ?? cell.paragraphs))
        .reduce((sum, each) => sum + wordsIn(each), 0),
);

const textOf = ({ runs }: WordParagraph) =>
  runs
    .filter(run => !run.numberingMarker && !(run.revision && removesText(run.revision)))
    .map(run => run.text)
    .join('');

export interface DocumentCounts {
  readonly words: number;
  readonly characters: number;
  readonly withBlanks: number;
  /** Only those with text. */
  readonly paragraphs: number;
}

/** Of the body with its tables, as `wordsOf` counts. */
export function documentCounts(model: WordDocumentModel): DocumentCounts {
  const counts = countsOf(model.blocks.flatMap(textsIn));
  return { ...counts, words: wordsOf(model), paragraphs: counts.paragraphs - capsIn(model.blocks) };
}

/** What is selected of each paragraph, to be counted. A drop cap begins the text beside it. */
export function selectedTexts(
  view: Pick<WordEditor, 'session' | 'options' | 'selection'>,
): readonly string[] {
  if (isCaret(view.selection)) return [];
  const { document } = view.session;
  const texts: string[] = [];
  let cap = '';
  for (const part of selectedParts(document, view.selection)) {
    const text = cap + shownLetters(view, part);
    const isCap = paragraphModel(document, part.paragraph)?.style.dropCap !== undefined;
    cap = isCap ? text : '';
    if (!isCap) texts.push(text);
  }
  return cap === '' ? texts : [...texts, cap];
}

/** The same of the texts of some paragraphs. */
export function countsOf(paragraphs: readonly string[]): DocumentCounts {
  const texts = paragraphs.map(text => text.replace(/[\n\t\uFFFC]/g, ''));
  const length = (all: readonly string[]) => all.reduce((sum, text) => sum + text.length, 0);
  return {
    words: countWords(paragraphs.join('\n')),
    characters: length(texts.map(text => text.replace(/\s/g, ''))),
    withBlanks: length(texts),
    paragraphs: texts.filter(text => text.trim() !== '').length,
  };
}

function textsIn(block: WordBlock): readonly string[] {
  if (block.kind === 'paragraph') return [textOf(block)];
  return block.rows.flatMap(row =>
    row.cells.flatMap(cell => (cell.blocks ?? cell.paragraphs).flatMap(textsIn)),
  );
}
