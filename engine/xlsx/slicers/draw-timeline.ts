// Timelines as they are drawn: a caption, what is selected, and a block for each period.
import type { Box, Primitive } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { applyColorTint } from '#xlsx/read/styles/colors.ts';
import { funnelSign } from './draw-slicer.ts';
import { periodName, selectionLabel, type TimeLevel } from './periods.ts';
import type { Timeline } from './read-timelines.ts';
import type { Colored } from './slicer-look.ts';
import { timelineLayout } from './timeline-layout.ts';

/**
 * Draws a timeline as a flat list of scene primitives. Colours come from the style's name and the
 * theme, boxes from the layout, and drawTimeline brings them together by comparing each period
 * with the selection. Signs, labels and the scroll bar are drawn only where the layout gives them
 * a box. Dates are read in UTC throughout, since periods start at midnight in UTC.
 */
const levelNames: Readonly<Record<TimeLevel, string>> = {
  years: tr('YEARS'),
  quarters: tr('QUARTERS'),
  months: tr('MONTHS'),
  days: tr('DAYS'),
};

interface TimelineLook {
  readonly frame: string;
  readonly label: string;
  readonly unselected: string;
  readonly selected: string;
}

/** The names that every workbook knows; each number stands for an accent of the theme. */
export const presetTimelineStyles: readonly string[] = ['Light', 'Dark'].flatMap(kind =>
  [1, 2, 3, 4, 5, 6].map(number => `TimeSlicerStyle${kind}${number}`),
);

/** A style that isn't known looks as the first one. */
export function timelineLook({ theme }: Colored, name: string): TimelineLook {
  // A name that doesn't match yields an empty list, so both defaults apply. "TimeSlicerStyleDark3"
  // gives Dark and 3, and so theme colour 6; an unknown name gives Light and 1, and so theme
  // colour 4.
  const [, kind = 'Light', number = '1'] = /^TimeSlicerStyle(Light|Dark)([1-6])$/.exec(name) ?? [];
  const accent = theme.colors[3 + Number(number)] ?? '#5B9BD5';
  return {
    frame: accent,
    label: applyColorTint(accent, -0.25),
    unselected: kind === 'Dark' ? '#C0C0C0' : '#DADADA',
    selected: kind === 'Dark' ? applyColorTint(accent, -0.25) : accent,
  };
}

export function drawTimeline(book: Workbook, timeline: Timeline, box: Box): readonly Primitive[] {
  const look = timelineLook(book, timeline.style);
  const layout = timelineLayout(box, timeline);
  const { level, selection, caption, shows } = timeline;
  const inside = { x: box.x + 1, y: box.y + 1, width: box.width - 2, height: box.height - 2 };
  const text = (
    written: string,
    x: number,
    y: number,
    size: number,
    color: string,
    bold = false,
  ): Primitive => ({
    kind: 'text',
    x,
    y,
    text: written,
    font: { family: book.normalFont.family, size, color, ...(bold && { bold }) },
    clip: inside,
  });
  const rect = (at: Box, fill: string): Primitive => ({ kind: 'rect', ...at, fill, clip: inside });
  // Ends are exclusive, so periods that merely touch the selection stay out: with a selection from
  // 1 January to the end of February, end is 1 March and the block for March, which starts there,
  // isn't selected. A block that overlaps only in part is coloured whole. Without a selection
  // every block counts as selected.
  const isSelected = (start: number, end: number) =>
    !selection || (start < selection.end && end > selection.start);
  const chosen = selection ? selectionLabel(selection, level) : tr('All Periods');
  const names = layout.periods.flatMap(({ start, box: at }, place) => {
    const date = new Date(start);
    // The upper line is written over the first block in view, so that it is never without a year,
    // and again where a new month (for days) or a new year begins. Days from 30 January 2025 show
    // "JAN 2025" over 30 and "FEB 2025" over 1. Years need no upper line, as their own name says
    // it.
    const isFirst = place === 0 || (level === 'days' ? date.getUTCDate() === 1 : date.getUTCMonth() === 0);
    const year = String(date.getUTCFullYear());
    const above = level === 'days' ? `${periodName(start, 'months').toUpperCase()} ${year}` : year;
    const own = level === 'days' ? String(date.getUTCDate()) : periodName(start, level).toUpperCase();
    return [
      ...(isFirst && level !== 'years' ? [text(above, at.x, layout.names.y + 9, 8, '#595959')] : []),
      text(own, at.x, layout.names.y + 21, 8, '#7F7F7F'),
    ];
  });
  return [
    { kind: 'rect', ...box, fill: '#FFFFFF', stroke: look.frame, strokeWidth: 0.75 },
    ...(shows.header ? [text(caption, box.x + 8, box.y + 16, 11, '#000000', true)] : []),
    ...(layout.clear ? funnelSign(layout.clear, selection !== undefined) : []),
    ...(layout.selection ? [text(chosen, layout.selection.x, layout.selection.y + 11, 9, look.label)] : []),
    ...(layout.level
      ? [text(`${levelNames[level]} ▾`, layout.level.x + 8, layout.level.y + 11, 9, '#595959')]
      : []),
    ...names,
    ...layout.periods.map(({ start, end, box: at }) =>
      rect(at, isSelected(start, end) ? look.selected : look.unselected),
    ),
    ...(layout.track ? [rect(layout.track, '#F0F0F0')] : []),
    ...(layout.thumb ? [rect(layout.thumb, '#A6A6A6')] : []),
  ];
}
