// One row of a sheet, laid out between two columns: what lies behind its text, its borders and its texts. The row's top
// is 0, so that the same layout serves wherever the row is painted.
import type { Box, Primitive } from '#types/scene.ts';
import { type ColumnSpan, diagonalBorders, rowBorders } from '#xlsx/grid/borders/row-borders.ts';
import { fillPrimitive, sameSolidFill } from '#xlsx/grid/cells/fill-primitive.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import { showsCheckbox } from '#xlsx/grid/decorations/checkboxes.ts';
import { iconRoom, markPrimitives } from '#xlsx/grid/decorations/rule-marks.ts';
import { cellText } from '#xlsx/grid/text/cell-text.ts';
import { lastColumn, type Range } from '#xlsx/model/address.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import type { Fill } from '#xlsx/model/style.ts';

/** In the order in which they are painted; a layer of all rows comes before the next one. */
export const layers = ['fills', 'texts', 'borders'] as const;

export type LaidOut = Readonly<Record<(typeof layers)[number], readonly Primitive[]>>;

/** How far beside the window a text is looked for that may run into it. */
const farthestOverflow = 120;

export function layoutRow(look: GridLook, row: number, span: ColumnSpan): LaidOut {
  const { cells, geometry } = look;
  const { columns } = geometry;
  const height = geometry.rows.size(row);
  const fills = new RowFills(look, height);
  const crossed = new Set<number>();
  const texts: Primitive[] = [];
  const diagonals: Primitive[] = [];
  const decorations: Primitive[] = [];
  const over: Primitive[] = [];
  const write = (cell: Cell, inset = 0) => {
    const { column } = cell;
    const box = { x: columns.start(column) + inset, y: 0, width: columns.size(column) - inset, height };
    const placed = cellText(look, cell, cells.style(row, column, cell), box, false);
    if (!placed) return;
    texts.push(...placed.primitives);
    for (let edge = placed.from + 1; edge <= placed.to; edge++) crossed.add(edge);
  };
  for (const cell of outerTexts(look, row, span)) write(cell);
  if (height > 0) {
    for (let column = columns.nextVisible(span.left); column <= span.right; ) {
      if (!cells.merged(row, column)) {
        const cell = cells.at(row, column);
        const style = cells.style(row, column, cell);
        if (style.fill) fills.add(column, style.fill);
        const box = { x: columns.start(column), y: 0, width: columns.size(column), height };
        const added = additionsTo(look, row, column, box);
        decorations.push(...added.behind);
        over.push(...added.over);
        if (style.borders.diagonal) {
          diagonals.push(
            ...diagonalBorders(look, style.borders, columns.start(column), columns.size(column), height),
          );
        }
        if (cell && !isBlank(cell) && !added.hidesValue && !showsCheckbox(cell)) write(cell, added.inset);
      }
      column = columns.nextVisible(column + 1);
    }
  }
  return {
    fills: [...gridlineGaps(look, crossed, height), ...fills.finish(), ...decorations],
    texts,
    borders: [...rowBorders(look, row, span, crossed), ...diagonals, ...over],
  };
}

/** What rules, filters and notes put into a cell beside its text. */
interface Additions {
  readonly behind: readonly Primitive[];
  readonly over: readonly Primitive[];
  /** The room that the text leaves for an icon. */
  readonly inset: number;
  readonly hidesValue: boolean;
}

function additionsTo(look: GridLook, row: number, column: number, box: Box): Additions {
  const { rules } = look.cells;
  const marks = rules.marks?.(row, column);
  const drawn = marks?.bar || marks?.icon ? markPrimitives(look, marks, box) : [];
  return {
    behind: [...drawn, ...rules.behind.flatMap(decorate => decorate(look, row, column, box))],
    over: rules.over.flatMap(decorate => decorate(look, row, column, box)),
    inset: marks?.icon ? iconRoom * look.scale : 0,
    hidesValue: marks?.hidesValue ?? false,
  };
}

/** The nearest texts on both sides of the window, which may run into it. */
function outerTexts({ cells }: GridLook, row: number, { left, right }: ColumnSpan): Cell[] {
  const found: Cell[] = [];
  const look = (from: number, step: 1 | -1) => {
    for (let column = from; Math.abs(column - from) < farthestOverflow; column += step) {
      if (column < 1 || column > lastColumn) return;
      const cell = cells.at(row, column);
      if (!cell || isBlank(cell)) continue;
      if (typeof cell.value === 'string' && !cells.merged(row, column)) found.push(cell);
      return;
    }
  };
  look(left - 1, -1);
  look(right + 1, 1);
  return found;
}

/** A text that runs over a grid line hides it. */
function gridlineGaps(
  { geometry, hairline, gridlines }: GridLook,
  crossed: ReadonlySet<number>,
  height: number,
) {
  if (!gridlines) return [];
  return Array.from(crossed, (column): Primitive => {
    const x = geometry.columns.start(column) - hairline;
    return { kind: 'rect', x, y: 0, width: hairline, height: height - hairline, fill: '#FFFFFF' };
  });
}

/** Neighbors of one color are filled at once. */
class RowFills {
  readonly #look: GridLook;
  readonly #height: number;
  readonly #primitives: Primitive[] = [];
  #run: { fill: Fill; from: number; to: number } | undefined;

  constructor(look: GridLook, height: number) {
    this.#look = look;
    this.#height = height;
  }

  add(column: number, fill: Fill): void {
    const { columns } = this.#look.geometry;
    const from = columns.start(column);
    const to = columns.start(column + 1);
    if (this.#run && this.#run.to === from && sameSolidFill(this.#run.fill, fill)) this.#run.to = to;
    else {
      this.finish();
      this.#run = { fill, from, to };
    }
  }

  finish(): readonly Primitive[] {
    if (this.#run) {
      const { fill, from, to } = this.#run;
      const box = { x: from, y: 0, width: to - from, height: this.#height };
      this.#primitives.push(fillPrimitive(fill, withGridlines(this.#look, box), this.#look.hairline));
      this.#run = undefined;
    }
    return this.#primitives;
  }
}

/** The box with the grid lines above and before it, which belong to its neighbors. */
function withGridlines({ gridlines, hairline }: GridLook, { x, y, width, height }: Box): Box {
  if (!gridlines) return { x, y, width, height };
  return { x: x - hairline, y: y - hairline, width: width + hairline, height: height + hairline };
}

/** A merged range, which shows its first cell; the top of its first row is 0. */
export function layoutMerge(look: GridLook, merge: Range): LaidOut {
  const { cells, geometry } = look;
  const { columns, rows } = geometry;
  const x = columns.start(merge.left);
  const box: Box = {
    x,
    y: 0,
    width: columns.start(merge.right + 1) - x,
    height: rows.start(merge.bottom + 1) - rows.start(merge.top),
  };
  if (box.width <= 0 || box.height <= 0) return { fills: [], texts: [], borders: [] };
  const cell = cells.at(merge.top, merge.left);
  const style = cells.style(merge.top, merge.left, cell);
  const { behind, over, inset, hidesValue } = additionsTo(look, merge.top, merge.left, box);
  const room = { ...box, x: box.x + inset, width: box.width - inset };
  const text =
    cell && !hidesValue && !showsCheckbox(cell) ? cellText(look, cell, style, room, true) : undefined;
  return {
    fills: [...mergedFill(look, style.fill, box), ...behind],
    texts: text?.primitives ?? [],
    borders: [...diagonalBorders(look, style.borders, box.x, box.width, box.height), ...over],
  };
}

/** What lies between the cells of the range, such as grid lines, doesn't show. */
function mergedFill(look: GridLook, fill: Fill | undefined, box: Box): readonly Primitive[] {
  const { hairline, gridlines } = look;
  if (fill) return [fillPrimitive(fill, withGridlines(look, box), hairline)];
  const inner = { ...box, width: box.width - hairline, height: box.height - hairline };
  return gridlines ? [{ kind: 'rect', ...inner, fill: '#FFFFFF' }] : [];
}
