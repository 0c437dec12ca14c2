// What becomes of a paragraph's look when it goes to another outline level.
import type { LevelStyle, SlideTextLine } from '#drawing/model/text.ts';
import { isSameValue } from '#drawing/write/characters.ts';

/** What text looks like on each level unless it says otherwise, as far as it is known. */
export type Levels = readonly Partial<LevelStyle>[];

/** The levels of a shape's text. */
export const levelsOf = (
  shape: { readonly placeholderLevelStyles?: Levels } | undefined,
  [line]: readonly SlideTextLine[],
): Levels =>
  shape?.placeholderLevelStyles ??
  line?.inherited?.levelMarginsPt?.map(marginLeftPt => ({ marginLeftPt })) ??
  [];

/** A look that belongs to one level as it is on another: what the level gave changes, and all else stays. */
export function lookOnLevel<Look extends object>(look: Look, from: number, to: number, levels: Levels): Look {
  const [old, next] = [levels[from], levels[to]] as readonly (Record<string, unknown> | undefined)[];
  if (from === to || !old || !next) return look;
  const changed = { ...look } as Record<string, unknown>;
  for (const key of new Set([...Object.keys(old), ...Object.keys(next)])) {
    if (key === 'level' || !isSameValue(changed[key], old[key])) continue;
    if (next[key] === undefined) delete changed[key];
    else changed[key] = next[key];
  }
  return changed as Look;
}

/** The paragraph on another level. */
export function lineOnLevel(line: SlideTextLine, level: number, levels: Levels): SlideTextLine {
  const runs = line.runs.map(run => lookOnLevel(run, line.level, level, levels));
  return { ...lookOnLevel(line, line.level, level, levels), level, runs };
}
