// The runs of a paragraph: cut at a place, joined again, and given another look.
import type { CharacterLook, SlideTextLine, SlideTextRun } from '#drawing/model/text.ts';
import type { TextPlace } from '#text/places/text-places.ts';
import { runLookKeys } from './run-values.ts';

/** Of a text's paragraphs, from one place to another behind it. */
export interface Stretch {
  readonly start: TextPlace;
  readonly end: TextPlace;
}

/** Line breaks beside an equation are part of its run. */
export const withoutBreaks = (text: string) => text.replace(/^\v+|\v+$/g, '');

const lookKeys = [...runLookKeys, 'themeFontResolved', 'effectiveKerningMinPt', 'sourceFontName'] as const;
const linkKeys: readonly string[] = ['hyperlink', 'hyperlinkColor', 'hoverHyperlink'];
const languageKeys: readonly string[] = ['lang', 'altLang', 'noProof'];

/** How characters look that are typed into an empty paragraph. */
export function lookOf(line: SlideTextLine): CharacterLook {
  const record = line as unknown as Record<string, unknown>;
  const own = lookKeys.filter(key => record[key] !== undefined && !linkKeys.includes(key));
  return Object.fromEntries(own.map(key => [key, record[key]])) as CharacterLook;
}

/** A paragraph with these runs; it takes its own look from the first of them. */
export function lineOf(line: SlideTextLine, runs: readonly SlideTextRun[]): SlideTextLine {
  const joined: SlideTextRun[] = [];
  for (const run of runs) {
    const last = joined.at(-1);
    if (run.text === '') continue;
    if (last && isSamePlainLook(last, run))
      joined[joined.length - 1] = { ...last, text: last.text + run.text };
    else joined.push(run);
  }
  const text = joined.map(run => run.text).join('');
  const first = (joined.length > 0 ? joined : runs).find(run => !run.equation);
  return { ...line, ...(first && lookOf(first as SlideTextLine)), text, runs: joined };
}

function isSamePlainLook(one: SlideTextRun, other: SlideTextRun): boolean {
  if (one.fieldType ?? other.fieldType ?? one.equation ?? other.equation) return false;
  const { text: _, ...look } = one;
  const { text: __, ...otherLook } = other;
  return JSON.stringify(look) === JSON.stringify(otherLook);
}

/** A paragraph's runs between two offsets. */
export function runsBetween({ runs }: SlideTextLine, start: number, end: number): readonly SlideTextRun[] {
  let at = 0;
  return runs.flatMap(run => {
    const [from, to] = [at, (at += run.text.length)];
    if (to <= start || from >= end) return [];
    const text = run.text.slice(Math.max(start - from, 0), end - from);
    if (text === run.text) return [run];
    const { fieldType: _, equation, ...plain } = run;
    const isWhole = text.includes(withoutBreaks(run.text));
    return [{ ...plain, ...(equation && isWhole && { equation }), text }];
  });
}

/** How characters of a paragraph look that state nothing themselves. Their language isn't part of it. */
export function plainLookOf({ inherited }: Pick<SlideTextLine, 'inherited'>): CharacterLook {
  const { lang: _, altLang: __, noProof: ___, ...look } = inherited?.characters ?? {};
  return look;
}

/** Takes away all that was chosen for characters. */
export function clearedLook(line: SlideTextLine): Partial<SlideTextRun> {
  const chosen = lookKeys.filter(key => !linkKeys.includes(key) && !languageKeys.includes(key));
  const nothing = Object.fromEntries(chosen.map(key => [key, undefined]));
  return { ...nothing, ...plainLookOf(line), isCleared: true };
}

/** Changes how characters look; an empty paragraph in the stretch keeps the look for what will be typed. */
export function formatCharacters(
  lines: readonly SlideTextLine[],
  { start, end }: Stretch,
  change: (look: CharacterLook, line: SlideTextLine) => Partial<CharacterLook>,
): readonly SlideTextLine[] {
  return lines.map((line, index) => {
    if (index < start.paragraph || index > end.paragraph) return line;
    const from = index === start.paragraph ? start.offset : 0;
    const to = index === end.paragraph ? end.offset : line.text.length;
    if (line.runs.length === 0) return { ...line, ...change(line, line) };
    if (from === to) return line;
    // Equations lend their look to no text, so what is typed behind them takes the paragraph's.
    const isWhole = to - from === line.text.length;
    const own = isWhole && line.runs.every(run => run.equation) ? { ...line, ...change(line, line) } : line;
    return lineOf(own, [
      ...runsBetween(line, 0, from),
      ...runsBetween(line, from, to).map(run => ({ ...run, ...change(run, line) })),
      ...runsBetween(line, to, Number.POSITIVE_INFINITY),
    ]);
  });
}
