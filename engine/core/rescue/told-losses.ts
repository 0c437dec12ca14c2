// Tells the person what a rescued document lacks, in the words of whoever looks at it.
import { tr } from '#types/tr.ts';

/** Nobody misses these. */
const unseen =
  /\/(?:settings|webSettings|fontTable|viewProps|presProps|tableStyles)\.xml$|\/(?:printerSettings|_rels)\//;
const looks = /\/(?:styles|stylesWithEffects|numbering|theme\d*|slideLayout\d+|slideMaster\d+)\.xml$/;
/** Other parts tell of the file, not what is in it; a damaged name says nothing. */
const isContent = /^(?:word|ppt)\/[\w./-]+\w$/;

export const slideList = 'ppt/presentation.xml';

/**
 * A line for each kind of loss: parts that are `gone`, and those that are `wrong` in part. `lacksObjects`: something was
 * taken out of the text that named a lost part.
 */
export function toldLosses(
  gone: ReadonlySet<string>,
  wrong: ReadonlySet<string>,
  lacksObjects = false,
): readonly string[] {
  const missed = [...gone].filter(part => isContent.test(part) && !unseen.test(part));
  const pictures = missed.filter(part => part.includes('/media/'));
  const slides = missed.filter(part => /\/slides\/[^/]+$/.test(part));
  const others = missed.filter(
    part => ![...pictures, ...slides, slideList].includes(part) && !looks.test(part),
  );
  const areLooksLost = [...missed, ...wrong].some(part => looks.test(part));
  return [
    ...(wrong.has('word/document.xml')
      ? [tr('Some of the text may be missing or wrong: compare it with an earlier copy.')]
      : []),
    ...[...wrong]
      .filter(
        part =>
          isContent.test(part) &&
          !unseen.test(part) &&
          !looks.test(part) &&
          ![slideList, 'word/document.xml'].includes(part),
      )
      .map(part => tr('{part} is damaged: some of it may be missing or wrong.', { part })),
    ...(gone.has(slideList) || wrong.has(slideList)
      ? [tr('Slides may be missing or stand in another order.')]
      : []),
    ...(slides.length > 0 ? [tr('Missing slides: {count}.', { count: slides.length })] : []),
    ...(pictures.length > 0
      ? [tr('Missing pictures, films or sounds: {count}.', { count: pictures.length })]
      : []),
    ...(lacksObjects && pictures.length === 0
      ? [tr('Pictures or other objects are missing in the text.')]
      : []),
    ...others.map(part => `Removed part: /${part}`),
    ...(areLooksLost ? [tr('Styles or designs are missing, so that it may look different.')] : []),
  ];
}
