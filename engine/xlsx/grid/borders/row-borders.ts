// The border lines of one row: those above it and those beside its cells. The row's top is 0; lines that follow each
// other in one style are drawn as one.
import type { Primitive } from '#types/scene.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import type { Border } from '#xlsx/model/style.ts';
import { strokeOf, strongerBorder } from './border-strokes.ts';

export interface ColumnSpan {
  readonly left: number;
  readonly right: number;
}

/** Edges that a text runs over: the columns whose left edge isn't drawn. */
export type CrossedEdges = ReadonlySet<number>;

export function rowBorders(
  look: GridLook,
  row: number,
  span: ColumnSpan,
  crossed: CrossedEdges,
): Primitive[] {
  return [...linesAbove(look, row, span), ...linesBeside(look, row, span, crossed)];
}

/** The lines between a row and the visible one before it, at 0. */
export function linesAbove(look: GridLook, row: number, { left, right }: ColumnSpan): Primitive[] {
  const primitives: Primitive[] = [];
  const { columns, rows } = look.geometry;
  const above = rows.previousVisible(row - 1);
  let run: { border: Border; from: number; to: number } | undefined;
  const endRun = () => {
    if (run) drawBars(look, primitives, run.border, true, run.from, run.to, 0, above === 0);
    run = undefined;
  };
  for (let column = columns.nextVisible(left); column <= right; column = columns.nextVisible(column + 1)) {
    const [from, to] = [columns.start(column), columns.start(column + 1)];
    const edge = topEdge(look, above, row, column);
    if (edge && run && run.to === from && sameBorder(run.border, edge)) run.to = to;
    else {
      endRun();
      if (edge) run = { border: edge, from, to };
    }
  }
  endRun();
  return primitives;
}

/** The lines before each column of the window and behind its last one. */
function linesBeside(
  look: GridLook,
  row: number,
  { left, right }: ColumnSpan,
  crossed: CrossedEdges,
): Primitive[] {
  const primitives: Primitive[] = [];
  const { columns, rows } = look.geometry;
  const height = rows.size(row);
  if (height === 0) return [];
  const end = columns.nextVisible(right + 1);
  let before = columns.previousVisible(left - 1);
  for (let column = columns.nextVisible(left); column <= end; column = columns.nextVisible(column + 1)) {
    const edge = crossed.has(column) ? undefined : leftEdge(look, row, before, column);
    const x = columns.start(column);
    if (edge) drawBars(look, primitives, edge, false, 0, height, x, before === 0, rows.start(row));
    before = column;
    if (column > columns.last) break;
  }
  return primitives;
}

const sameBorder = (one: Border, other: Border) => one.line === other.line && one.color === other.color;

/**
 * The edge of a table shows whatever lines the cells beside it have, and lines that somebody drew within a table instead
 * of its own; else the stronger line does.
 */
function topEdge({ cells }: GridLook, above: number, row: number, column: number): Border | undefined {
  if (above > 0) {
    const merge = cells.merged(row, column);
    if (merge && above >= merge.top) return undefined;
  }
  const before = above > 0 ? cells.style(above, column).borders.bottom : undefined;
  const own = cells.style(row, column).borders.top;
  if (before && own) {
    const ofTable = cells.isTableEdge(row, column, 'top');
    if (ofTable !== cells.isTableEdge(above, column, 'bottom'))
      return ofTable === cells.isWithinTable(above, column, row, column) ? before : own;
  }
  return strongerBorder(before, own);
}

function leftEdge({ cells }: GridLook, row: number, before: number, column: number): Border | undefined {
  if (before > 0) {
    const merge = cells.merged(row, column);
    if (merge && before >= merge.left) return undefined;
  }
  const beside = before > 0 ? cells.style(row, before).borders.right : undefined;
  const own = cells.style(row, column).borders.left;
  if (beside && own) {
    const ofTable = cells.isTableEdge(row, column, 'left');
    if (ofTable !== cells.isTableEdge(row, before, 'right'))
      return ofTable === cells.isWithinTable(row, before, row, column) ? beside : own;
  }
  return strongerBorder(beside, own);
}

/** The bars of a line along an edge at `at`. At the sheet's own edge they lie inside the sheet. */
function drawBars(
  { hairline }: GridLook,
  primitives: Primitive[],
  { line, color = '#000000' }: Border,
  isLevel: boolean,
  from: number,
  to: number,
  at: number,
  atSheetEdge: boolean,
  phase = 0,
): void {
  const { bars, dash } = strokeOf(line);
  const inward = atSheetEdge ? -bars[0][0] : 0;
  // Corners are closed: a line begins as far before its cell as the lines across it reach.
  const start = from - (dash ? 0 : hairline);
  for (const [near, far] of bars) {
    const edge = at + (near + inward) * hairline;
    const width = (far - near) * hairline;
    if (!dash) {
      const [x, y, w, h] = isLevel ? [start, edge, to - start, width] : [edge, start, width, to - start];
      primitives.push({ kind: 'rect', x, y, width: w, height: h, fill: color });
      continue;
    }
    const middle = edge + width / 2;
    const pattern = dash.map(length => length * hairline);
    const period = pattern.reduce((sum, length) => sum + length, 0);
    primitives.push({
      kind: 'line',
      ...(isLevel
        ? { x1: from, x2: to, y1: middle, y2: middle }
        : { x1: middle, x2: middle, y1: from, y2: to }),
      color,
      width,
      dash: pattern,
      dashOffset: (from + phase) % period,
      fillDashes: true,
    });
  }
}

/** The diagonal lines of a cell, in its own box. */
export function diagonalBorders(
  { hairline }: GridLook,
  borders: {
    readonly diagonal?: Border;
    readonly diagonalUp?: boolean;
    readonly diagonalDown?: boolean;
  },
  x: number,
  width: number,
  height: number,
): Primitive[] {
  const { diagonal, diagonalUp, diagonalDown } = borders;
  if (!diagonal || width <= 0 || height <= 0) return [];
  const { bars, dash } = strokeOf(diagonal.line);
  const line = (y1: number, y2: number): Primitive => ({
    kind: 'line',
    x1: x,
    x2: x + width,
    y1,
    y2,
    color: diagonal.color ?? '#000000',
    width: (bars[0][1] - bars[0][0]) * hairline,
    ...(dash && { dash: dash.map(length => length * hairline) }),
  });
  return [...(diagonalDown ? [line(0, height)] : []), ...(diagonalUp ? [line(height, 0)] : [])];
}
