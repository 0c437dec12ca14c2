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

/**
 * The paragraph in another language. Models lose marks and write between them: words without a mark look like those
 * beside them, and fields and equations stay, whatever the answer says.
 */
export function translatedLine(line: SlideTextLine, translation: string, lang: string): SlideTextLine {
  const { runs } = line;
  const pieces = withAllKept(runs, piecesOf(runs, translation));
  const next = pieces.map(({ at, text }) => (isKept(runs[at]!) ? runs[at]! : { ...runs[at]!, text, lang }));
  return { ...line, runs: next, text: next.map(run => run.text).join('') };
}

/** `at` tells the run whose place it takes. */
interface Piece {
  readonly at: number;
  readonly text: string;
}

const withoutMarks = (text: string) => text.replace(/<\/?\d+\/?>/g, '');

function piecesOf(runs: readonly SlideTextRun[], translation: string): readonly Piece[] {
  const pieces: Piece[] = [];
  /** Text without a mark that no words stand before. */
  let loose = '';
  const join = (text: string, next = '') => {
    const last = pieces.at(-1);
    const isDouble = text.trim() === '' && (/\s$/.test(last?.text ?? '') || /^\s/.test(next));
    if (isDouble) return;
    if (last && !isKept(runs[last.at]!)) pieces[pieces.length - 1] = { ...last, text: last.text + text };
    else loose += text;
  };
  /** No marked words follow that it could join. */
  const settle = () => {
    const words = pieces.findLast(({ at }) => !isKept(runs[at]!))?.at ?? runs.findIndex(run => !isKept(run));
    if (loose !== '') pieces.push({ at: Math.max(0, words), text: loose });
    loose = '';
  };
  const answer = runs.length > 1 ? translation.trim() : translation;
  let end = 0;
  for (const { 0: whole, 1: first, 2: marked = '', 3: alone, index } of answer.matchAll(
    /<(\d+)>([\s\S]*?)<\/\1>|<(\d+)\/>/g,
  )) {
    const at = Number(first ?? alone);
    const text = withoutMarks(marked);
    join(withoutMarks(answer.slice(end, index)), text);
    end = index + whole.length;
    if (!runs[at]) join(text);
    else if (isKept(runs[at])) {
      if (pieces.some(piece => piece.at === at)) continue;
      if (hasWords(loose)) settle();
      pieces.push({ at, text: '' });
    } else if (text !== '') {
      pieces.push({ at, text: loose + text });
      loose = '';
    }
  }
  join(withoutMarks(answer.slice(end)));
  settle();
  return pieces;
}

/** What the answer left out comes back behind the text that it stood behind. */
function withAllKept(runs: readonly SlideTextRun[], pieces: readonly Piece[]): readonly Piece[] {
  const all = [...pieces];
  for (const [at, run] of runs.entries()) {
    if (!isKept(run) || all.some(piece => piece.at === at)) continue;
    const before = all.findLastIndex(piece => piece.at < at);
    all.splice(before + 1, 0, { at, text: '' });
  }
  return all;
}
