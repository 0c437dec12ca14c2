// Tells the person what a rescued document lacks, in the words of whoever looks at it.
import { tr } from '#types/tr.ts';
import { inWords } from './part-names.ts';

/** Nobody misses these. */
const unseen =
  /\/(?:settings|webSettings|fontTable|viewProps|presProps|tableStyles|calcChain|people|metadata)\.xml$|\/(?:printerSettings|_rels|tags|persons)\/|\.vml$/i;
const looks =
  /\/(?:styles|stylesWithEffects|numbering|theme\d*|slideLayout\d+|slideMaster\d+)\.xml$|\/(?:charts\/(?:colors|style)|diagrams\/(?!data))/i;
/** Other parts tell of the file, not what is in it; a damaged name says nothing. */
const isContent = /^(?:word|ppt|xl)\/[\w./-]+\w$/i;

export const slideList = 'ppt/presentation.xml';
const text = 'word/document.xml';

/**
 * A line for each kind of loss: parts that are `gone`, and those that are `wrong` in part. `lacksObjects`: something was
 * taken out of the text that named a lost part. `lacksSlides`: none is left.
 */
export function toldLosses(
  gone: ReadonlySet<string>,
  wrong: ReadonlySet<string>,
  { lacksObjects = false, lacksSlides = false } = {},
): readonly string[] {
  const slides = [...gone].filter(part => /^ppt\/slides\/[^/]+$/.test(part));
  const told = new Set([...slides, slideList, text]);
  const areObjectsTold = [...gone].some(part => /\/(?:media|embeddings|charts|diagrams)\//.test(part));
  return [
    ...(wrong.has(text)
      ? [tr('Some of the text may be missing or wrong: compare it with an earlier copy.')]
      : []),
    ...(gone.has(slideList) || wrong.has(slideList)
      ? [tr('Slides may be missing or stand in another order.')]
      : []),
    ...(lacksSlides ? [tr('No slide could be read.')] : []),
    ...(slides.length > 0 && !lacksSlides ? [tr('Missing slides: {count}.', { count: slides.length })] : []),
    ...(lacksObjects && !areObjectsTold ? [tr('Pictures or other objects are missing in the text.')] : []),
    ...toldParts([...gone.difference(told)], [...wrong.difference(told)]),
  ];
}

/** A line for all parts that are `gone`, one for those that are `wrong` in part, and one for looks. */
export function toldParts(gone: readonly string[], wrong: readonly string[]): readonly string[] {
  const isSeen = (part: string) => isContent.test(part) && !unseen.test(part);
  const [missed, doubtful] = [gone.filter(isSeen), wrong.filter(isSeen)];
  const things = (parts: readonly string[]) => inWords(parts.filter(part => !looks.test(part)));
  const line = (said: string, sentence: () => string) => (said ? [sentence()] : []);
  const [lost, damaged] = [things(missed), things(doubtful)];
  return [
    ...line(damaged, () => tr('Damaged, and perhaps incomplete or wrong: {things}.', { things: damaged })),
    ...line(lost, () => tr('Missing: {things}.', { things: lost })),
    ...([...missed, ...doubtful].some(part => looks.test(part))
      ? [tr('Styles or designs are missing, so that it may look different.')]
      : []),
  ];
}
