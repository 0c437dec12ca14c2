// The pages of a sheet as they lie beside each other, with the empty ones around those that are printed: what a person
// sees who types on pages.
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { lastColumn, lastRow } from '#xlsx/model/address.ts';
import { cutArea, type PagePlan, pageCount, type Segment } from './plan-pages.ts';

export interface PageGrid {
  readonly plan: PagePlan;
  readonly rows: readonly Segment[];
  readonly columns: readonly Segment[];
}

/** From the first printed cell to the end of the sheet. `points` is the geometry by which the plan was made. */
export function pageGrid(plan: PagePlan, points: SheetGeometry): PageGrid {
  const { areas } = plan;
  const first = (axis: 'rows' | 'columns') => Math.min(...areas.map(area => area[axis][0][0]));
  const [top, left] = areas.length > 0 ? [first('rows'), first('columns')] : [1, 1];
  return {
    plan,
    ...cutArea(plan.setup, { top, left, bottom: lastRow, right: lastColumn }, points, plan.scale),
  };
}

/**
 * The place of a page in the order of printing, counted from 0. Empty pages come after all printed ones, so that a sheet
 * of one page is "page 1 of 1" whatever lies around it.
 */
export function pageNumberAt({ plan, rows, columns }: PageGrid, row: number, column: number): number {
  const { setup, areas } = plan;
  const [area] = areas;
  const printed = { rows: area?.rows.length ?? 0, columns: area?.columns.length ?? 0 };
  const [outer, inner] = setup.overThenDown ? [row, column] : [column, row];
  const [printedOuter, printedInner] = setup.overThenDown
    ? [printed.rows, printed.columns]
    : [printed.columns, printed.rows];
  const before =
    Math.min(outer, printedOuter) * printedInner + (outer < printedOuter ? Math.min(inner, printedInner) : 0);
  if (outer < printedOuter && inner < printedInner) return before;
  const place = outer * (setup.overThenDown ? columns : rows).length + inner;
  return pageCount(plan) + place - before;
}
