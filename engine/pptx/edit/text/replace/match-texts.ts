// Finds for each paragraph of a text without looks the stored one that it rewrites.
import type { SlideTextLine } from '#drawing/model/text.ts';
import { commonEnds } from '#pptx/edit/text/body/compare-lines.ts';

/** Those that stay or mostly stay keep their own; others follow in order, and go on like the last one. */
export function alignParagraphsByText(texts: readonly string[], stored: readonly SlideTextLine[]): number[] {
  const filled = stored.flatMap(({ text }, index) => (text === '' ? [] : [{ index, text }]));
  if (filled.length === 0) return texts.map((_, index) => Math.min(index, stored.length - 1));
  let next = 0;
  return texts.map((text, at) => {
    const left = filled.slice(next);
    const later = new Set(texts.slice(at + 1));
    const kept = left.findIndex(old => later.has(old.text));
    const free = kept < 0 ? left : left.slice(0, kept);
    const same = left.findIndex(old => old.text === text);
    const alike = free.findIndex(old => isAlike(old.text, text));
    const found = [same, alike, free.length > 0 ? 0 : -1].find(each => each >= 0) ?? -1;
    next += found + 1;
    return filled[Math.max(next - 1, 0)]!.index;
  });
}

function isAlike(one: string, other: string): boolean {
  const { prefix, suffix } = commonEnds(one, other);
  return prefix + suffix > Math.max(one.length, other.length) / 2;
}

/** The blank lines directly above each model where it is first used: whoever reads a text as one line doesn't see them. */
export function blankLines(stored: readonly SlideTextLine[], models: readonly number[]): readonly number[][] {
  let last = -1;
  return models.map(model => {
    const above: number[] = [];
    for (let at = model - 1; at > last && stored[at]?.text === ''; at--) above.unshift(at);
    last = Math.max(last, model);
    return above;
  });
}
