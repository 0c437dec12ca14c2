// The pages of a sheet as they lie beside each other, with the empty ones around those that are printed: what a person
// sees who types on pages.
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { lastColumn, lastRow } from '#xlsx/model/address.ts';
import { cutArea, type PagePlan, pageCount, type Segment } from './plan-pages.ts';

export interface PageGrid {
  readonly plan: PagePlan;
  readonly rows: readonly Segment[];
  readonly columns: readonly Segment[];
  /** How far the lines of a page stand behind its margin, in points; only where printed pages are centered. */
  readonly indents: { readonly rows: readonly number[]; readonly columns: readonly number[] };
}

/** From the first printed cell to the end of the sheet. `points` is the geometry by which the plan was made. */
export function pageGrid(plan: PagePlan, points: SheetGeometry): PageGrid {
  const rows = pagesAlong('rows', plan, points);
  const columns = pagesAlong('columns', plan, points);
  return {
    plan,
    rows: rows.segments,
    columns: columns.segments,
    indents: { rows: rows.indents, columns: columns.indents },
  };
}

type AxisName = 'rows' | 'columns';

/**
 * Each print area begins a page and ends one. Without print areas, the last printed page shows what else has room on it,
 * so that somebody who types there goes on on the same page.
 */
function pagesAlong(axis: AxisName, plan: PagePlan, points: SheetGeometry) {
  const { setup, areas } = plan;
  const lines = points[axis];
  const end = axis === 'rows' ? lastRow : lastColumn;
  const cut = (first: number, last: number): readonly Segment[] => {
    const place = axis === 'rows' ? { top: first, bottom: last } : { left: first, right: last };
    const area = { top: 1, left: 1, bottom: 1, right: 1, ...place };
    return cutArea(setup, area, points, plan.scale)[axis];
  };
  const segments: Segment[] = [];
  const indents: number[] = [];
  const printed = areas
    .flatMap(area => area[axis])
    .sort((one, other) => one[0] - other[0] || other[1] - one[1]);
  let next = printed[0]?.[0] ?? 1;
  for (const [first, last] of printed) {
    // Areas that lie side by side share their pages.
    if (last < next) continue;
    if (first > next) segments.push(...cut(next, first - 1));
    indents[segments.length] = centering(axis, plan, points, [first, last]);
    segments.push([Math.max(first, next), last]);
    next = last + 1;
  }
  if (printed.length > 0 && setup.printArea.length === 0) {
    const [first, last] = segments.pop()!;
    const [[, fullest]] = cut(first, end);
    const indent = indents[segments.length];
    const room = lines.at(lines.start(last + 1) + (indent * 100) / plan.scale) - 1;
    const to = indent > 0 ? Math.min(Math.max(room, last), fullest) : fullest;
    segments.push([first, to]);
    next = to + 1;
  }
  if (next <= end) segments.push(...cut(next, end));
  return { segments, indents };
}

/** The room before the lines of a printed page whose lines stand in its middle. */
function centering(
  axis: AxisName,
  { setup, scale }: PagePlan,
  points: SheetGeometry,
  [first, last]: Segment,
): number {
  const { paper, margins, titleRows, titleColumns, centeredAcross, centeredDown } = setup;
  if (!(axis === 'rows' ? centeredDown : centeredAcross)) return 0;
  const lines = points[axis];
  const length = (from: number, to: number) => lines.start(to + 1) - lines.start(from);
  const titles = axis === 'rows' ? titleRows : titleColumns;
  const repeated = titles && first > titles.last ? length(titles.first, titles.last) : 0;
  const room =
    axis === 'rows'
      ? paper.height - margins.top - margins.bottom
      : paper.width - margins.left - margins.right;
  return Math.max((room - ((repeated + length(first, last)) * scale) / 100) / 2, 0);
}

/**
 * The place of a page in the order of printing, counted from 0. Empty pages come after all printed ones, so that a sheet
 * of one page is "page 1 of 1" whatever lies around it.
 */
export function pageNumberAt({ plan, rows, columns }: PageGrid, row: number, column: number): number {
  const { setup, areas } = plan;
  const pageOf = (segments: readonly Segment[], line: number) =>
    segments.findIndex(([, last]) => line <= last);
  const [outer, inner] = setup.overThenDown ? [row, column] : [column, row];
  let printed = 0;
  let before = 0;
  for (const area of areas) {
    const down = { from: pageOf(rows, area.rows[0][0]), count: area.rows.length };
    const across = { from: pageOf(columns, area.columns[0][0]), count: area.columns.length };
    const [outside, inside] = setup.overThenDown ? [down, across] : [across, down];
    const [slow, fast] = [outer - outside.from, inner - inside.from];
    const isInLine = slow >= 0 && slow < outside.count;
    if (isInLine && fast >= 0 && fast < inside.count) return printed + slow * inside.count + fast;
    before += Math.min(Math.max(slow, 0), outside.count) * inside.count;
    if (isInLine) before += Math.min(Math.max(fast, 0), inside.count);
    printed += outside.count * inside.count;
  }
  const place = outer * (setup.overThenDown ? columns : rows).length + inner;
  return pageCount(plan) + place - before;
}
