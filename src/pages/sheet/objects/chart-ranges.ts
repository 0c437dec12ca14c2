// The cells of a selected chart, framed on the sheet: names of series, names of categories, and values.
import { areasOf } from '#charts/data/area.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import type { MarkedRange } from '#pages/sheet/worker/painting/paint-marks.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { chartSources } from '#xlsx/edit/charts/chart-of-object.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

const colors = { name: '#c0392b', categories: '#7e57c2', values: '#2f6fd0' } as const;

/** More series than that would cover the sheet with frames. */
const mostFrames = 60;

let last:
  | { readonly book: Workbook; readonly key: string; readonly ranges: readonly MarkedRange[] }
  | undefined;

/** None while no chart is selected by itself, unless the whole workbook is there for one. */
export function chartRanges(session: SheetSession): readonly MarkedRange[] {
  const { book, sheet, framed } = session;
  if (framed.length > 0) return joined(framed, sheet.name);
  const [object, ...others] = session.objects.selected(book, sheet, session.geometry(sheet));
  if (object?.kind !== 'frame' || others.length > 0) return [];
  const key = `${sheet.id} ${object.id}`;
  if (last?.book !== book || last.key !== key) {
    const ranges = joined(chartSources(book, sheet, object.id), sheet.name);
    last = { book, key, ranges };
  }
  return last.ranges;
}

/** Series beside each other share a frame. */
function joined(sources: readonly SeriesSource[], sheet: string): readonly MarkedRange[] {
  return (['name', 'categories', 'values'] as const).flatMap(part => {
    const areas = sources.flatMap(source => {
      const text = source[part];
      return text?.startsWith('=') ? (areasOf(text.slice(1)) ?? []) : [];
    });
    const here = areas.filter(area => area.sheet.toLowerCase() === sheet.toLowerCase());
    const ranges: { top: number; left: number; bottom: number; right: number }[] = [];
    for (const { top, left, bottom, right } of here.slice(0, mostFrames)) {
      const before = ranges.at(-1);
      const isBeside = before?.top === top && before.bottom === bottom && left <= before.right + 1;
      const isBelow = before?.left === left && before.right === right && top <= before.bottom + 1;
      if (before && isBeside) before.right = Math.max(before.right, right);
      else if (before && isBelow) before.bottom = Math.max(before.bottom, bottom);
      else ranges.push({ top, left, bottom, right });
    }
    return ranges.map(range => ({ range, color: colors[part] }));
  });
}
