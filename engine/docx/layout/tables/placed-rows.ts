// A table's rows as items that stand on a page.
import type { PlacedFrame, PlacedItem, PlacedRow } from '#docx/layout/page.ts';
import type { CellBox, TableBox } from './table-box.ts';

/** Rows that stand in one piece, all of the table's or those between two, from the table's top left corner. */
export const placedRows = (box: TableBox, from = 0, to = box.rows.length): readonly PlacedItem[] =>
  box.rows.slice(from, to).flatMap((row, at) => {
    const index = from + at;
    const frames = row.cells.flatMap(cell => {
      const end = box.rows[index + cell.rows - 1]!;
      return cell.stack ? [cellFrame(cell, row.top, end.top + end.height - row.top)] : [];
    });
    return [rowPaint(box, index, row.top, row.top + row.height), ...frames];
  });

/** What a row draws around its text between two heights of the table. */
export function rowPaint(box: TableBox, index: number, top: number, bottom: number): PlacedRow {
  const row = box.rows[index]!;
  const isLast = index === box.rows.length - 1;
  return {
    kind: 'row',
    x: 0,
    y: top,
    height: bottom - top,
    table: box,
    row: index,
    opens: top <= row.top,
    closes: isLast && bottom >= row.top + row.height,
  };
}

/** From a cell's top to its text, where the cell is so high. */
export function textTop({ cell, inset, stack }: CellBox, height: number): number {
  const spare = Math.max(0, height - inset - cell.margins.bottom - (stack?.height ?? 0));
  return inset + aligned(cell.verticalAlign, spare);
}

/** A cell with its text, or with the pieces of it that stand on this page. */
export function cellFrame(
  { cell, x, width, inset, stack, turn, clips }: CellBox,
  y: number,
  height: number,
  from = 0,
  to = stack?.pieces.length ?? 0,
): PlacedFrame {
  const { margins, verticalAlign, source } = cell;
  const pieces = stack?.pieces.slice(from, to) ?? [];
  const isWhole = from === 0 && to === stack?.pieces.length;
  const above = from === 0 ? 0 : (pieces[0]?.top ?? 0);
  const textHeight = isWhole ? stack.height : (pieces.at(-1)?.bottom ?? 0) - above;
  const place = {
    kind: 'frame' as const,
    story: 'cell' as const,
    x,
    y,
    width,
    height,
    address: source.address,
    ...(clips && { clips }),
  };
  const text = {
    kind: 'frame' as const,
    width: width - margins.left - margins.right,
    height: textHeight,
    items: isWhole ? stack.items : pieces.flatMap(piece => piece.items),
  };
  if (turn) {
    const spare = Math.max(0, width - margins.left - margins.right - textHeight);
    const down = aligned(verticalAlign, spare);
    const corner =
      turn < 0
        ? { x: margins.left + down, y: height - margins.bottom }
        : { x: width - margins.right - down, y: margins.top };
    const upright = cell.textDirection === 'tbRl';
    return { ...place, items: [{ ...text, ...corner, turn, ...(upright && { upright }) }] };
  }
  const spare = Math.max(0, height - inset - margins.bottom - textHeight);
  return {
    ...place,
    items: [{ ...text, x: margins.left, y: inset + aligned(verticalAlign, spare) - above }],
  };
}

const aligned = (align: string | undefined, spare: number): number =>
  align === 'center' ? spare / 2 : align === 'bottom' ? spare : 0;
