// The bars in the margin beside lines that hold tracked changes.
import type { LaidPage } from '#docx/layout/page.ts';
import { leftOutOf } from '#docx/layout/places/left-out.ts';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import type { LookChange, WordTextRun } from '#docx/model/run.ts';
import type { MarkupOptions } from '#docx/views/markup-options.ts';
import { mathAuthors } from '#docx/views/math-revisions.ts';
import type { LinePrimitive } from '#types/scene.ts';

const colors: Readonly<Partial<Record<MarkupOptions['view'], string>>> = {
  all: '#808080',
  simple: '#c00000',
};

/** From the text's left margin to the bar. */
const DISTANCE = 14;

/** One bar for lines that follow one another; none in views that show no changes. */
export function changeBars(page: LaidPage, options: MarkupOptions): LinePrimitive[] {
  const { view, insertionsAndDeletions, authors } = options;
  const color = colors[view];
  // Only an explicit false turns the bars off; an option left undefined keeps them.
  if (!color || insertionsAndDeletions === false) return [];
  // Without a list of authors any change counts. With one, a change by somebody else still counts
  // if a later change kept inside it, at any depth, is by a listed author.
  const isShown = (change: LookChange | undefined): boolean =>
    change !== undefined &&
    (!authors || authors.includes(change.author) || (change.later?.some(isShown) ?? false));
  const spans: { top: number; bottom: number }[] = [];
  for (const { placed, y, plane } of pageLines(page)) {
    const isChanged =
      placed.line.runs.some(({ run }) => changesOf(run.of).some(isShown)) ||
      leftOutOf(placed).some(({ change }) => isShown(change)) ||
      isShown(placed.paragraph.markRevision) ||
      (placed.paragraph.objectChanges?.some(isShown) ?? false) ||
      isShown(placed.paragraph.settingChange);
    if (plane || !isChanged) continue;
    const bottom = y + placed.line.height;
    const last = spans.at(-1);
    // A gap of up to 1 still joins lines: a span from 100 to 112 and a line of height 12 at 112.5
    // make one bar from 100 to 124.5. A line that starts above the span, as at the top of a next
    // column, opens a new one.
    if (last && y <= last.bottom + 1 && y >= last.top) last.bottom = Math.max(last.bottom, bottom);
    else spans.push({ top: y, bottom });
  }
  // A left margin of 72 puts the bar at 58; one of 10 would give -4, so the bar stays at 4, on the
  // paper.
  const x = Math.max(4, page.section.page.left - DISTANCE);
  return spans.map(({ top, bottom }) => ({
    kind: 'line',
    x1: x,
    y1: top,
    x2: x,
    y2: bottom,
    color,
    width: 0.75,
  }));
}

const changesOf = ({ revision, formatChange, math }: WordTextRun) => [
  revision,
  formatChange,
  ...(math ? mathAuthors(math.node).map(author => ({ author })) : []),
];
