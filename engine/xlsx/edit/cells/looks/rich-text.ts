// Texts whose parts have fonts of their own.
import type { CellValue, TextRun } from '#xlsx/model/cell.ts';
import type { CellFont, StylePatch } from '#xlsx/model/style.ts';
import type { Theme } from '#xlsx/model/theme.ts';
import { patchedFont } from './style-patch.ts';

/**
 * The fonts of a text that was edited: what stayed at its beginning and end keeps its own, and what was put between goes
 * on as the text before it. Nothing for a text that has little in common with the old one, which somebody typed anew.
 */
export function keptRuns(runs: readonly TextRun[], text: string): readonly TextRun[] | undefined {
  const old = runs.map(run => run.text).join('');
  if (old === text) return runs;
  const shorter = Math.min(old.length, text.length);
  let start = 0;
  while (start < shorter && old[start] === text[start]) start++;
  let end = 0;
  while (end < shorter - start && old[old.length - 1 - end] === text[text.length - 1 - end]) end++;
  if ((start + end) * 2 < old.length) return undefined;
  const middle = { ...runAt(runs, Math.max(start - 1, 0)), text: text.slice(start, text.length - end) };
  return joined([...cut(runs, 0, start), middle, ...cut(runs, old.length - end, old.length)]);
}

/** The runs as they go into the cell; nothing where they don't spell its value, or all have the cell's font. */
export function richEntry(value: CellValue, runs: readonly TextRun[]): readonly TextRun[] | undefined {
  const text = runs.map(run => run.text).join('');
  // The apostrophe before an entry makes it a text and is no part of it.
  const own = text === `'${value}` ? cut(runs, 1, text.length) : runs;
  const isSpelled = typeof value === 'string' && (own !== runs || text === value);
  return isSpelled && own.some(run => run.font) ? own : undefined;
}

/** What a change of font means for a text that begins there: looks that are on already are taken away. */
export function turnedFont(
  runs: readonly TextRun[],
  place: number,
  base: CellFont,
  { bold, italic, underline, strike, ...others }: NonNullable<StylePatch['font']>,
): NonNullable<StylePatch['font']> {
  const now = runAt(runs, place)?.font ?? base;
  return {
    ...others,
    ...(bold !== undefined && { bold: !now.bold }),
    ...(italic !== undefined && { italic: !now.italic }),
    ...(strike !== undefined && { strike: !now.strike }),
    ...(underline !== undefined && { underline: now.underline ? null : 'single' }),
  };
}

/** The runs with the fonts between two places changed; those without a font of their own have `base`. */
export function restyledRuns(
  runs: readonly TextRun[],
  [from, to]: readonly [number, number],
  base: CellFont,
  patch: NonNullable<StylePatch['font']>,
  theme: Theme,
): readonly TextRun[] {
  const changed = cut(runs, from, to).map(({ font = base, ...run }) => ({
    ...run,
    font: patchedFont(font, patch, theme),
  }));
  return joined([...cut(runs, 0, from), ...changed, ...cut(runs, to, Number.POSITIVE_INFINITY)]);
}

function runAt(runs: readonly TextRun[], place: number): TextRun | undefined {
  return cut(runs, place, place + 1)[0];
}

/** The part of the text between two places. */
function cut(runs: readonly TextRun[], from: number, to: number): TextRun[] {
  const found: TextRun[] = [];
  let at = 0;
  for (const run of runs) {
    const text = run.text.slice(Math.max(from - at, 0), Math.max(to - at, 0));
    if (text !== '') found.push({ ...run, text });
    at += run.text.length;
  }
  return found;
}

/** Neighbors in one font become one run. */
function joined(runs: readonly TextRun[]): readonly TextRun[] {
  const found: TextRun[] = [];
  for (const run of runs) {
    if (run.text === '') continue;
    const last = found.at(-1);
    if (last && sameFont(last.font, run.font) && sameStored(last, run))
      found[found.length - 1] = { ...last, text: last.text + run.text };
    else found.push(run);
  }
  return found;
}

/** Runs that went through a window are copies. */
const sameStored = (one: TextRun, other: TextRun) =>
  one.stored === other.stored ||
  JSON.stringify(one.stored?.properties) === JSON.stringify(other.stored?.properties);

const looks = [
  'family',
  'size',
  'color',
  'bold',
  'italic',
  'underline',
  'strike',
  'verticalAlign',
  'scheme',
] as const satisfies readonly (keyof CellFont)[];

const sameFont = (one: CellFont | undefined, other: CellFont | undefined): boolean =>
  one === other || (!!one && !!other && looks.every(look => one[look] === other[look]));
