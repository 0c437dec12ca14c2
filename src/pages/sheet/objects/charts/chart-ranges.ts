// The cells of a selected chart, framed on the sheet: names of series, names of categories, and values.
import { areasOf } from '#charts/data/area.ts';
import { type DataRange, rangeOfSources } from '#charts/data/data-range.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import { type ChartFormName, rangeUseOf } from '#charts/design/forms.ts';
import type { MarkedRange } from '#pages/sheet/worker/painting/paint-marks.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { chartSources } from '#xlsx/edit/charts/chart-of-object.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { selectedChart } from './chart-actions.ts';
import type { OuterChart } from './outer-chart.ts';

/**
 * Works out which cells the selected chart reads and frames them in one color per part. The
 * sources come from the outer chart or the single selected frame, pass through a cache of one
 * entry, and become both the frames to paint and, where possible, one whole rectangle. chartRanges
 * adds the handle to the frame that ends at the corner of that rectangle.
 */
const colors = { name: '#c0392b', categories: '#7e57c2', values: '#2f6fd0' } as const;

/** More series than that would cover the sheet with frames. */
const mostFrames = 60;

interface ChartCells {
  readonly sources: readonly SeriesSource[];
  readonly form?: ChartFormName | undefined;
  readonly ranges: readonly MarkedRange[];
  /** All of them, where they are one rectangle of this sheet: it can be pulled larger. */
  readonly whole?: DataRange | undefined;
}

const none: ChartCells = { sources: [], ranges: [] };

/**
 * Holds just the latest chart, shared by all callers, so asking again for the same one doesn't
 * parse its sources anew.
 */
let last:
  | { readonly book: Workbook; readonly key: string | OuterChart; readonly cells: ChartCells }
  | undefined;

/** None while no chart is selected by itself, unless the whole workbook is there for one. */
export function cellsOfChart(session: SheetSession): ChartCells {
  const { book, sheet, outerChart } = session;
  if (outerChart) return keptCells(session, outerChart, () => outerChart);
  const [object, ...others] = session.objects.selected(book, sheet, session.geometry(sheet));
  if (object?.kind !== 'frame' || others.length > 0) return none;
  // The sheet's id is part of the key, so objects with equal ids on two sheets aren't confused.
  return keptCells(session, `${sheet.id} ${object.id}`, () => ({
    sources: chartSources(book, sheet, object.id),
    form: selectedChart(session)?.form,
  }));
}

function keptCells(
  { book, sheet }: SheetSession,
  key: string | OuterChart,
  chart: () => OuterChart,
): ChartCells {
  // The book and an outer chart are compared by identity: a change is seen only when it brings a
  // new object, not when one is altered in place.
  if (last?.book !== book || last.key !== key) last = { book, key, cells: cellsOn(sheet, chart()) };
  return last.cells;
}

function cellsOn(sheet: Sheet, { sources, form }: OuterChart): ChartCells {
  const whole = rangeOfSources(sources, form && rangeUseOf(form));
  // Without one common rectangle the left side is undefined, which equals no name, so whole stays
  // out.
  const isHere = whole?.sheet.toLowerCase() === sheet.name.toLowerCase();
  return { sources, form, ranges: joined(sources, sheet.name), ...(isHere && { whole }) };
}

export function chartRanges(session: SheetSession): readonly MarkedRange[] {
  const { ranges, whole } = cellsOfChart(session);
  // Only a frame that shares both the bottom and the right edge of the whole gets the handle.
  const isCorner = ({ range }: MarkedRange) => range.bottom === whole?.bottom && range.right === whole.right;
  return whole ? ranges.map(each => (isCorner(each) ? { ...each, hasHandle: true } : each)) : ranges;
}

/** Series beside each other share a frame. */
function joined(sources: readonly SeriesSource[], sheet: string): readonly MarkedRange[] {
  return (['name', 'categories', 'values'] as const).flatMap(part => {
    const areas = sources.flatMap(source => {
      const text = source[part];
      // A part that is missing or is no formula has no cells to frame, and one that can't be read
      // as areas adds none.
      return text?.startsWith('=') ? (areasOf(text.slice(1)) ?? []) : [];
    });
    const here = areas.filter(area => area.sheet.toLowerCase() === sheet.toLowerCase());
    const ranges: Range[] = [];
    // The limit counts areas of each part before they are joined.
    for (const { top, left, bottom, right } of here.slice(0, mostFrames)) {
      // Only the latest frame is tried, so the order of the series matters. B2:B5 followed by
      // C2:C5 becomes B2:C5, but with E2:E5 between them all three stay apart.
      const before = ranges.at(-1);
      const isBeside = before?.top === top && before.bottom === bottom;
      const isBelow = before?.left === left && before.right === right;
      // The 1 lets frames join that merely touch; a gap of one column or row keeps them separate.
      const touches =
        (isBeside && left <= before.right + 1 && right >= before.left - 1) ||
        (isBelow && top <= before.bottom + 1 && bottom >= before.top - 1);
      if (before && touches)
        ranges[ranges.length - 1] = {
          top: Math.min(before.top, top),
          left: Math.min(before.left, left),
          bottom: Math.max(before.bottom, bottom),
          right: Math.max(before.right, right),
        };
      else ranges.push({ top, left, bottom, right });
    }
    return ranges.map(range => ({ range, color: colors[part] }));
  });
}
