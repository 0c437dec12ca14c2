// A paragraph as a text to translate, in which runs that look different are marked: "<1>Read</1><2> this</2>".
import type { SlideTextLine, SlideTextRun } from '#drawing/model/text.ts';

/** Fields and equations say the same in every language. */
const isKept = ({ fieldType, equation }: SlideTextRun): boolean => Boolean(fieldType) || Boolean(equation);

export const hasWords = (text: string): boolean => /\p{L}/u.test(text);

/** Nothing for a paragraph without words. */
export function markedText({ runs, text }: SlideTextLine): string | undefined {
  if (!hasWords(text)) return undefined;
  if (runs.length === 1) return isKept(runs[0]!) ? undefined : text;
  return runs.map((run, at) => (isKept(run) ? `<${at}/>` : `<${at}>${run.text}</${at}>`)).join('');
}

/** The paragraph in another language; where marks were lost, it all looks like its first words. */
export function translatedLine(line: SlideTextLine, translation: string, lang: string): SlideTextLine {
  const { runs } = line;
  const marked = [...translation.matchAll(/<(\d+)>([\s\S]*?)<\/\1>|<(\d+)\/>/g)];
  const isWhole =
    runs.length > 1 &&
    marked.length === runs.length &&
    marked.every(([, at, , kept]) => runs[Number(at ?? kept)]) &&
    marked.map(([found]) => found).join('') === translation.trim();
  const next = isWhole
    ? marked.map(([, at, text = '', kept]) =>
        kept ? runs[Number(kept)]! : { ...runs[Number(at)]!, text, lang },
      )
    : [
        {
          ...(runs.find(run => !isKept(run)) ?? runs[0]!),
          text: translation.replace(/<\/?\d+\/?>/g, ''),
          lang,
        },
      ];
  return { ...line, runs: next, text: next.map(run => run.text).join('') };
}
