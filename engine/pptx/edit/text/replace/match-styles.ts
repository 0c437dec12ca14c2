// Finds for each paragraph of a new text the stored one that it should look like.
import type { SlideTextLine } from '#drawing/model/text.ts';
import type { TextRun } from './text-runs.ts';

/** What paragraphs are compared by; missing values match everything. */
export interface ParagraphStyle {
  readonly bullet?: boolean | undefined;
  readonly fontName?: string | undefined;
  readonly fontSize?: number | undefined;
  readonly bold?: boolean | undefined;
  readonly italic?: boolean | undefined;
}

function styleOfLine(line: SlideTextLine): ParagraphStyle {
  const { fontName, fontSize, bold, italic } = line.runs[0] ?? line;
  const bullet = Boolean(line.bulletChar || line.bulletNumberingFormat || line.bulletImageRId);
  return { bullet, fontName: fontName?.trim().toLowerCase(), fontSize, bold, italic };
}

function paragraphStyleFromRuns(runs: readonly TextRun[]): ParagraphStyle {
  const [first] = runs;
  return {
    bullet: first?.paragraph?.bulletFormatVisible ?? undefined,
    fontName: first?.font?.name?.trim().toLowerCase() || undefined,
    fontSize: first?.font?.size ?? undefined,
    bold: first?.font?.bold ?? undefined,
    italic: first?.font?.italic ?? undefined,
  };
}

/** How little two styles have in common; 0 for a match. */
function paragraphStyleDistance(wanted: ParagraphStyle, stored: ParagraphStyle): number {
  const differ = (key: keyof ParagraphStyle) =>
    wanted[key] !== undefined && stored[key] !== undefined && wanted[key] !== stored[key];
  const sizes = Math.abs((wanted.fontSize ?? 0) - (stored.fontSize ?? 0));
  return (
    (differ('bullet') ? 100 : wanted.bullet !== undefined && stored.bullet === undefined ? 1 : 0) +
    (differ('fontName') ? 20 : 0) +
    (differ('fontSize') && sizes > 0.01 ? 10 : 0) +
    (differ('bold') ? 4 : 0) +
    (differ('italic') ? 4 : 0)
  );
}

/**
 * For each paragraph the position of the nearest stored one at or after the one that followed the last match. When none
 * is left, the search begins anew for paragraphs that state a look, and the others go on like the last one.
 */
export function alignParagraphsByStyle(
  paragraphs: readonly (readonly TextRun[])[],
  stored: readonly SlideTextLine[],
): number[] {
  const filled = stored.flatMap((line, index) =>
    line.text === '' ? [] : [{ index, style: styleOfLine(line) }],
  );
  if (filled.length === 0) return paragraphs.map((_, index) => Math.min(index, stored.length - 1));
  let cursor = 0;
  return paragraphs.map(runs => {
    const wanted = paragraphStyleFromRuns(runs);
    const isPlain = Object.values(wanted).every(value => value === undefined);
    if (cursor === filled.length && isPlain) return filled.at(-1)!.index;
    const from = cursor < filled.length ? cursor : 0;
    const scores = filled.slice(from).map(({ style }) => paragraphStyleDistance(wanted, style));
    const best = from + scores.indexOf(Math.min(...scores));
    cursor = best + 1;
    return filled[best]!.index;
  });
}
