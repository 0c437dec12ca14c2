// A table's rows as items that stand on a page.
import type { PlacedFrame, PlacedItem } from '#docx/layout/page.ts';
import { paintRow } from './paint-row.ts';
import type { CellBox, TableBox } from './table-box.ts';

export interface PlacedRow {
  readonly items: readonly PlacedItem[];
  readonly top: number;
  readonly bottom: number;
}

/** All rows of a table that stands in one piece, from its top left corner. */
export function placedRows(box: TableBox): PlacedRow[] {
  return box.rows.map(({ top, height, cells }, index) => {
    const closes = index === box.rows.length - 1;
    const primitives = paintRow(box, index, height, { closes });
    const frames = cells.flatMap(cell => {
      const end = box.rows[index + cell.rows - 1]!;
      return cell.stack ? [cellFrame(cell, top, end.top + end.height - top)] : [];
    });
    return {
      items: [{ kind: 'paint', x: 0, y: top, primitives }, ...frames],
      top,
      bottom: closes ? box.height : top + height,
    };
  });
}

/** A cell with its text, or with the pieces of it that stand on this page. */
export function cellFrame(
  { cell, x, width, inset, stack, turn }: CellBox,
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
    return { ...place, items: [{ ...text, ...corner, turn }] };
  }
  const spare = Math.max(0, height - inset - margins.bottom - textHeight);
  return {
    ...place,
    items: [{ ...text, x: margins.left, y: inset + aligned(verticalAlign, spare) - above }],
  };
}

const aligned = (align: string | undefined, spare: number): number =>
  align === 'center' ? spare / 2 : align === 'bottom' ? spare : 0;
