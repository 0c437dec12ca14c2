// Where the periods of a timeline stand: for painting, and for whoever clicks them.
import type { Box } from '#types/scene.ts';
import { type Period, periodAfter, periodAt, type TimeLevel } from './periods.ts';
import type { Timeline } from './read-timelines.ts';

export interface TimelinePeriod extends Period {
  readonly box: Box;
}

export interface TimelineLayout {
  readonly frame: Box;
  /** Nothing without a header. */
  readonly clear: Box | undefined;
  readonly level: Box | undefined;
  readonly selection: Box | undefined;
  /** Names of the periods stand above their blocks, and years above these. */
  readonly names: Box;
  readonly periods: readonly TimelinePeriod[];
  readonly track: Box | undefined;
  readonly thumb: Box | undefined;
}

/** How wide the block of one period is, in points. */
const widths: Readonly<Record<TimeLevel, number>> = { years: 48, quarters: 36, months: 27, days: 36 };
const edge = 8;

/** All lengths are points. */
export function timelineLayout(
  box: Box,
  timeline: Pick<Timeline, 'level' | 'scroll' | 'bounds' | 'shows'>,
): TimelineLayout {
  const { level, shows, bounds } = timeline;
  const { x, y, width, height } = box;
  const top = y + (shows.header ? 24 : 4);
  const inner = { x: x + edge, width: Math.max(width - 2 * edge, 0) };
  const hasLine = shows.selection || shows.level;
  const names = { ...inner, y: top + (hasLine ? 18 : 0), height: 24 };
  const blocks = names.y + names.height + 2;
  const first = periodAt(Math.max(timeline.scroll, bounds.start), level);
  const periods: TimelinePeriod[] = [];
  const pitch = widths[level];
  for (let at = 0, period = first; at * pitch < inner.width && period.start < bounds.end; at++) {
    const left = inner.x + at * pitch;
    periods.push({
      ...period,
      box: { x: left, y: blocks, width: Math.min(pitch, inner.x + inner.width - left) - 1, height: 12 },
    });
    period = periodAt(period.end, level);
  }
  const track = shows.scrollBar
    ? { x: inner.x, y: Math.max(y + height - 14, blocks + 16), width: inner.width, height: 8 }
    : undefined;
  return {
    frame: box,
    clear: shows.header ? { x: x + width - 25, y: y + 1, width: 19, height: 18 } : undefined,
    selection: shows.selection ? { ...inner, y: top, height: 16, width: inner.width - 80 } : undefined,
    level: shows.level ? { x: x + width - edge - 76, y: top, width: 76, height: 16 } : undefined,
    names,
    periods,
    track,
    thumb: track && thumbOf(track, bounds, first.start, inner.width / pitch, level),
  };
}

function thumbOf(
  track: Box,
  bounds: Period,
  first: number,
  inView: number,
  level: TimeLevel,
): Box | undefined {
  const whole = bounds.end - bounds.start;
  const { start, end } = periodAt(first, level);
  const share = ((end - start) * inView) / whole;
  if (share >= 1) return undefined;
  const width = Math.max(track.width * share, 8);
  const at = Math.min(Math.max((first - bounds.start) / whole / (1 - share), 0), 1);
  return { ...track, x: track.x + (track.width - width) * at, width };
}

/** The furthest that a timeline can be scrolled: the end of its time is in view then. */
export function lastScroll({ level, bounds }: Pick<Timeline, 'level' | 'bounds'>, width: number): number {
  const inView = Math.max(Math.floor((width - 2 * edge) / widths[level]), 1);
  return Math.max(periodAfter(bounds.end - 1, level, 1 - inView).start, bounds.start);
}

/** Scrolled by so many periods, within the time that there is. */
export function scrolledBy(timeline: Timeline, periods: number, width: number): number {
  const next = periodAfter(Math.max(timeline.scroll, timeline.bounds.start), timeline.level, periods).start;
  return Math.max(Math.min(next, lastScroll(timeline, width)), timeline.bounds.start);
}
