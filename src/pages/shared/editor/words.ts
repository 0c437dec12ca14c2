// Words as arrow keys, double clicks and Backspace take them.
interface Part {
  readonly start: number;
  readonly end: number;
}

/** Letters and signs each stick together, with the blanks behind them. */
const parts = /[\p{L}\p{N}\p{M}_'’]+\s*|\s+|[^\p{L}\p{N}\p{M}_\s]+\s*/gu;

/** Scripts that put no blanks between words. */
const unspaced =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;
let words: Intl.Segmenter | undefined;

function wordParts(text: string): readonly Part[] {
  const found = Array.from(text.matchAll(parts), ({ index, 0: part }) => ({
    start: index,
    end: index + part.length,
  }));
  return unspaced.test(text) ? found.flatMap(part => wordsWithin(text, part)) : found;
}

function wordsWithin(text: string, part: Part): readonly Part[] {
  const own = text.slice(part.start, part.end);
  if (!unspaced.test(own)) return [part];
  words ??= new Intl.Segmenter(undefined, { granularity: 'word' });
  const starts = Array.from(words.segment(own)).flatMap(({ index, segment }) =>
    index > 0 && segment.trim() === '' ? [] : [part.start + index],
  );
  return starts.map((start, at) => ({ start, end: starts[at + 1] ?? part.end }));
}

/** Marks that are typed after their letter, unlike accents and what belongs to an emoji. */
const typedMark = /(?![\u0300-\u036f\u20d0-\u20ff\ufe00-\ufe0f])\p{M}$/u;

/** The length of a tone, vowel or point before the caret: Backspace takes it alone, so that a wrong one is typed anew. */
export const markBefore = (text: string, offset: number): number =>
  typedMark.exec(text.slice(Math.max(0, offset - 2), offset))?.[0].length ?? 0;

/** Where the next word begins, or this one or the one before. The offset isn't at the text's edge. */
export function nextWord(text: string, offset: number, by: 1 | -1): number {
  const all = wordParts(text);
  return by > 0 ? all.find(part => part.end > offset)!.end : all.findLast(part => part.start < offset)!.start;
}

/** The word at a place, as a double click selects it: without the blanks behind it, which typing would take along. */
export function wordAround(text: string, offset: number): Part {
  const all = wordParts(text);
  const part = all.findLast(each => each.start <= offset && offset < each.end) ?? all.at(-1);
  if (!part) return { start: 0, end: 0 };
  const { start, end } = part;
  const { length } = text.slice(start, end).trimEnd();
  return { start, end: length > 0 && offset <= start + length ? start + length : end };
}
