// Heights, widths, formats and outline levels go with their rows and columns.
import { plainShifts, type Shift, shiftSpan } from '#xlsx/formula/rewrite/shift-range.ts';
import { lastColumn, lastRow } from '#xlsx/model/address.ts';
import type { LineMap } from '#xlsx/model/line-map.ts';
import type { FrozenPanes, Sheet } from '#xlsx/model/sheet.ts';

const lineMaps = {
  row: ['rowHeights', 'customHeights', 'rowStyles', 'hiddenRows', 'rowOutline', 'collapsedRows'],
  column: [
    'columnWidths',
    'fittedColumns',
    'columnStyles',
    'hiddenColumns',
    'columnOutline',
    'collapsedColumns',
  ],
} as const;
const sizes = ['rowHeights', 'customHeights', 'columnWidths', 'fittedColumns'];
const looks = ['rowStyles', 'columnStyles'];

type LineField = (typeof lineMaps)['row' | 'column'][number];

/** The fields that differ after the shift. */
export function shiftedLines(sheet: Sheet, shift: Shift): Partial<Sheet> {
  const names = lineMaps[shift.axis];
  const fields = Object.fromEntries(names.map(name => [name, sheet[name]])) as Pick<Sheet, LineField>;
  for (const each of plainShifts(shift)) Object.assign(fields, shiftedAt(fields, each));
  return fields;
}

function shiftedAt(sheet: Pick<Sheet, LineField>, { axis, at, count }: Shift): Partial<Sheet> {
  const last = axis === 'row' ? lastRow : lastColumn;
  // A line without any size is hidden: new ones are to be seen.
  const isHidden = (axis === 'row' ? sheet.rowHeights : sheet.columnWidths).get(at - 1) === 0;
  const inherited = isHidden ? looks : [...sizes, ...looks];
  const entries = lineMaps[axis].flatMap(name => {
    const map = sheet[name] as LineMap<number | true>;
    if (map.runs().length === 0) return [];
    if (count < 0) {
      // What all lines up to the sheet's end have, the new ones at the end have too.
      const end = { from: last + count + 1, to: last, value: map.get(last) };
      return [[name, map.removed(at, -count).patch([end])]];
    }
    const value = inherited.includes(name) ? map.get(at - 1) : levelBetween(name, map, at);
    const moved = map.inserted(at, count, value);
    return [[name, moved.patch([{ from: last + 1, to: last + count, value: undefined }])]];
  });
  return Object.fromEntries(entries);
}

/** Lines that come among the frozen ones are frozen with them, and what a deletion leaves of these stays so. */
export function shiftedPanes(frozen: FrozenPanes | undefined, shift: Shift): FrozenPanes | undefined {
  if (!frozen || shift.band) return frozen;
  const [counts, start] = shift.axis === 'row' ? (['rows', 'top'] as const) : (['columns', 'left'] as const);
  const first = frozen[start];
  const kept = frozen[counts] > 0 && shiftSpan(first, first + frozen[counts] - 1, shift);
  const count = kept ? kept[1] - first + 1 : 0;
  return count < 1 || count === frozen[counts] ? frozen : { ...frozen, [counts]: count };
}

/** Lines that are inserted into an outline group belong to it. */
function levelBetween(name: string, map: LineMap<number | true>, at: number): number | undefined {
  if (!name.endsWith('Outline')) return undefined;
  const [above, below] = [map.get(at - 1), map.get(at)];
  return typeof above === 'number' && typeof below === 'number' ? Math.min(above, below) : undefined;
}
