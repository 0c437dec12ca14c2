// Cuts a sheet into pages. A plan lists stretches of rows and columns, never pages, so that it stays small for any sheet.
import type { LineOffsets } from '#xlsx/grid/geometry/line-offsets.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { PageSetup } from './page-setup.ts';

export type Segment = readonly [first: number, last: number];

export interface PrintedArea {
  readonly columns: readonly Segment[];
  readonly rows: readonly Segment[];
}

export interface PagePlan {
  readonly setup: PageSetup;
  /** In percent. */
  readonly scale: number;
  readonly areas: readonly PrintedArea[];
}

export interface PrintedPage {
  readonly columns: Segment;
  readonly rows: Segment;
}

/** Room for row numbers and column letters, in points. */
export const headingRoom = { width: 30, height: 15 };

/** `geometry` is in points; `areas` are the sheet's print areas, or the range that it uses. */
export function planPages(setup: PageSetup, areas: readonly Range[], geometry: SheetGeometry): PagePlan {
  const planned = (scale: number) => areas.map(area => cutArea(setup, area, geometry, scale));
  if (!setup.fit) return { setup, scale: setup.scale, areas: planned(setup.scale) };
  const { width, height } = setup.fit;
  const fits = (scale: number) =>
    planned(scale).every(
      ({ columns, rows }) =>
        (width === 0 || columns.length <= width) && (height === 0 || rows.length <= height),
    );
  let [low, high] = [10, 100];
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (fits(middle)) low = middle;
    else high = middle - 1;
  }
  return { setup, scale: low, areas: planned(low) };
}

/** `scale` is in percent. */
export function cutArea(
  setup: PageSetup,
  area: Range,
  { rows, columns }: SheetGeometry,
  scale: number,
): PrintedArea {
  const { paper, margins, headings, titleRows, titleColumns } = setup;
  // Breaks that somebody made don't count where a number of pages is asked for.
  const { rowBreaks, columnBreaks } = setup.fit ? { rowBreaks: [], columnBreaks: [] } : setup;
  const room = (length: number, taken: number) => ((length - taken) * 100) / scale;
  const width = room(paper.width, margins.left + margins.right) - (headings ? headingRoom.width : 0);
  const height = room(paper.height, margins.top + margins.bottom) - (headings ? headingRoom.height : 0);
  return {
    columns: cutLines(columns, area.left, area.right, width, new Set(columnBreaks), titleColumns),
    rows: cutLines(rows, area.top, area.bottom, height, new Set(rowBreaks), titleRows),
  };
}

/** Every page gets at least one line, however little room the margins leave. */
function cutLines(
  lines: LineOffsets,
  first: number,
  last: number,
  room: number,
  breaks: ReadonlySet<number>,
  titles: { readonly first: number; readonly last: number } | undefined,
): readonly Segment[] {
  const titleSize = titles ? lines.start(titles.last + 1) - lines.start(titles.first) : 0;
  const manual = [...breaks].filter(id => id >= first && id < last).sort((one, other) => one - other);
  const segments: Segment[] = [];
  let from = first;
  while (from <= last) {
    const rest = lines.start(last + 1) - lines.start(from);
    const before = segments.at(-1);
    // Hidden lines at the end need no page.
    if (rest === 0 && before) {
      segments[segments.length - 1] = [before[0], last];
      break;
    }
    const free = room - (titles && from > titles.last ? titleSize : 0);
    const fitting = lines.at(lines.start(from) + Math.max(free, 0) + 0.01);
    // The line at the page's end may be cut; it then begins the next page.
    const isWhole = lines.start(fitting + 1) - lines.start(from) <= free + 0.01;
    const whole = rest <= free + 0.01 ? last : isWhole ? fitting : fitting - 1;
    const nextBreak = manual.find(id => id >= from) ?? last;
    const to = Math.min(Math.max(whole, from), nextBreak, last);
    segments.push([from, to]);
    from = to + 1;
  }
  return segments;
}

export const pageCount = ({ areas }: PagePlan): number =>
  areas.reduce((sum, { columns, rows }) => sum + columns.length * rows.length, 0);

/** The page at a place in printing order, counted from 0; nothing past the last one. */
export function plannedPage({ setup, areas }: PagePlan, index: number): PrintedPage | undefined {
  if (!Number.isInteger(index) || index < 0) return undefined;
  let rest = index;
  for (const { columns, rows } of areas) {
    const count = columns.length * rows.length;
    if (rest >= count) {
      rest -= count;
      continue;
    }
    return setup.overThenDown
      ? { columns: columns[rest % columns.length], rows: rows[Math.floor(rest / columns.length)] }
      : { columns: columns[Math.floor(rest / rows.length)], rows: rows[rest % rows.length] };
  }
  return undefined;
}
