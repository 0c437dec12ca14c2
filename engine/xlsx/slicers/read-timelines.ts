// Timelines: frames over a sheet that filter PivotTables by a range of dates.
import { attr, attrIfAny, booleanAttr, child, descendants, numberAttr } from '#core/xml/node.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { ReportPlace } from '#xlsx/pivots/reports.ts';
import { connectedReports, framesOn, scrolledTo } from './frame-parts.ts';
import { type Period, parseDay, periodAt, type TimeLevel, timeLevels } from './periods.ts';

/**
 * Builds a timeline from two stored nodes: the sheet's list gives its looks, level and scroll
 * position, the cache its field, bounds and selection. A lookup by cache finds the sheet and name
 * first and then takes the same path as one by name. Stored ranges are turned into periods whose
 * end is exclusive, which drawing relies on.
 */
export interface Timeline {
  readonly name: string;
  readonly caption: string;
  readonly part: string;
  readonly cachePart: string;
  readonly cacheName: string;
  /** The field of dates. */
  readonly source: string;
  readonly reports: readonly ReportPlace[];
  readonly level: TimeLevel;
  /** The first day in view. */
  readonly scroll: number;
  readonly bounds: Period;
  /** Nothing while all periods count. */
  readonly selection: Period | undefined;
  readonly style: string;
  readonly shows: Readonly<Record<'header' | 'selection' | 'level' | 'scrollBar', boolean>>;
}

export function timelineNamed(book: Workbook, home: Pick<Sheet, 'part'>, name: string): Timeline | undefined {
  const stored = framesOn(book, home, 'timeline').find(each => each.name === name);
  if (!stored) return undefined;
  const { node, cache, cachePart, part } = stored;
  const state = child(cache, 'state') ?? descendants(cache, 'state')[0];
  // The stored number is a place in timeLevels, so 0 is years and 3 is days; a number outside the
  // list gives months.
  const level = timeLevels[numberAttr(node, 'level', 2)] ?? 'months';
  const chosen = period(descendants(state, 'selection')[0], true);
  const today = periodAt(Date.now(), 'years');
  // Without usable bounds the selection serves, and failing that the current year, so bounds are
  // never missing.
  const bounds = period(descendants(state, 'bounds')[0], false) ?? chosen ?? today;
  const shown = (flag: string) => booleanAttr(node, flag) ?? true;
  // The selection counts only under the filter type "dateBetween"; dates that remain under another
  // type select nothing.
  return {
    name,
    caption: attrIfAny(node, 'caption') ?? name,
    part,
    cachePart,
    cacheName: attr(cache, 'name'),
    source: attr(cache, 'sourceName'),
    reports: connectedReports(book, cache),
    level,
    scroll: scrolledTo(book, home, name) ?? parseDay(attr(node, 'scrollPosition')) ?? bounds.start,
    bounds,
    selection: attr(state, 'filterType') === 'dateBetween' ? chosen : undefined,
    style: attr(node, 'style'),
    shows: {
      header: shown('showHeader'),
      selection: shown('showSelectionLabel'),
      level: shown('showTimeLevel'),
      scrollBar: shown('showHorizontalScrollbar'),
    },
  };
}

/** The first timeline that shows what the cache says. */
export function cachedTimeline(book: Workbook, cachePart: string): Timeline | undefined {
  for (const sheet of book.sheets) {
    const stored = framesOn(book, sheet, 'timeline').find(each => each.cachePart === cachePart);
    if (stored) return timelineNamed(book, sheet, stored.name);
  }
  return undefined;
}

/** A selection names its last day, the bounds the one behind it. */
function period(node: Parameters<typeof attr>[0], isInclusive: boolean): Period | undefined {
  const [start, last] = [parseDay(attr(node, 'startDate')), parseDay(attr(node, 'endDate'))];
  if (start === undefined || last === undefined || last < start) return undefined;
  // A selection from 1 January to 31 March ends on 1 April. Bounds keep their end, unless both
  // dates are equal: then they get one day, as an empty period would have no length.
  return { start, end: isInclusive || last === start ? last + 86_400_000 : last };
}
