// Where new small charts go, and what they show.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { rangeText } from '#xlsx/model/address.ts';

export interface SparklinePlaces {
  readonly source: string;
  readonly location: string;
}

/** People select the numbers first, or the empty cells next to them. */
export function sparklinePlaces({ sheet, selection }: SheetSession): SparklinePlaces {
  const area = selection.ranges.at(-1)!;
  const text = rangeText(area);
  let holdsNumbers = false;
  sheet.cells.forEachValue(area, (_row, _column, value) => {
    holdsNumbers ||= typeof value === 'number';
  });
  return holdsNumbers ? { source: text, location: '' } : { source: '', location: text };
}
