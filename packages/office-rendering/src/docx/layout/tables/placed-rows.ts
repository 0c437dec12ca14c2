// A table's rows as items that stand on a page.
import type { PlacedFrame, PlacedItem } from '#docx/layout/page.ts';
import type { CellBox, RowBox, TableBox } from './table-box.ts';

/** A row, or the part of it between two places where a page may end. */
export interface RowPart {
  readonly items: readonly PlacedItem[];
  /**
   * Both heights count from the table's top, not the row's.
   */
  readonly top: number;
  readonly bottom: number;
}

/** All rows of a table that stands in one piece, from its top left corner. */
export function placedRows(box: TableBox): RowPart[] {
  return box.rows.flatMap((row, index) => {
    // Whatever the box's height holds below its last row goes to that row's last part: a box of
    // 102 whose last row starts at 80 and is 20 high leaves 2. It extends `bottom` only, not the
    // height of the painted row.
    const closing = index === box.rows.length - 1 ? box.height - row.top - row.height : 0;
    const bands = bandsOf(row);
    return bands.map((band, at): RowPart => {
      const isLast = at === bands.length - 1;
      const height = band.bottom - band.top;
      const y = row.top + band.top;
      const paint: PlacedItem = {
        kind: 'row',
        x: 0,
        y,
        height,
        table: box,
        row: index,
        opens: at === 0,
        closes: isLast && index === box.rows.length - 1,
      };
      const frames = row.cells.flatMap((cell, column) => {
        if (!cell.stack) return [];
        // Rows with cells that span several rows come as a single band, so a spanning cell always
        // takes the path below.
        if (bands.length > 1) return [bandFrame(cell, row, band, column)];
        // A cell over two rows in row 1 ends with row 2, and its frame runs from its own row's top
        // to that row's bottom, beyond the part's own `bottom`.
        const end = box.rows[index + cell.rows - 1]!;
        return [cellFrame(cell, row.top, end.top + end.height - row.top)];
      });
      return { items: [paint, ...frames], top: y, bottom: y + height + (isLast ? closing : 0) };
    });
  });
}

/**
 * The index lists run parallel to the row's cells. Each range leaves out its `to`, which is where
 * the next band's `from` starts.
 */
interface Band {
  readonly top: number;
  readonly bottom: number;
  /** The first piece of each cell that stands in it, and the one behind its last. */
  readonly from: readonly number[];
  readonly to: readonly number[];
}

/** The row between the heights at which no line of any cell would be cut in two. */
function bandsOf({ row, height, cells }: RowBox): readonly Band[] {
  const ends = cells.map(({ stack }) => stack?.pieces.length ?? 0);
  const whole = { top: 0, bottom: height, from: cells.map(() => 0), to: ends };
  // These rows are never divided, whatever pieces their cells hold.
  const isSolid = row.cantSplit || row.exactHeight || cells.some(cell => cell.turn || cell.rows > 1);
  if (isSolid || cells.every(({ stack }) => (stack?.pieces.length ?? 0) < 2)) return [whole];
  const bands: Band[] = [];
  const next = cells.map(() => 0);
  let top = 0;
  // Every round takes at least one piece: while the band is still empty, the first cell with
  // pieces left can't be held back by either test below. This is what ends the loop.
  for (;;) {
    const from = [...next];
    let bottom = top;
    // A piece taken in one cell can lower the band's bottom into a line of a cell already passed,
    // so the cells are gone through until none adds more. With lines at 0–10 and 10–20 beside one
    // at 0–15, the first pass reaches 15, which cuts the second line, and the next pass takes it
    // in and reaches 20.
    for (let grown = true; grown; ) {
      grown = false;
      for (const [at, cell] of cells.entries()) {
        const pieces = cell.stack?.pieces ?? [];
        const above = textTop(cell, height);
        for (; next[at]! < pieces.length; next[at]!++, grown = true) {
          const piece = pieces[next[at]!]!;
          // A further piece stays out only if a cut is allowed before it and it starts at or below
          // the band's bottom; the 0.01 absorbs rounding.
          const isFree = next[at] !== from[at] && piece.cutsBefore && above + piece.top >= bottom - 0.01;
          // A cell that has added nothing to this band yet waits for the next one if its text only
          // starts below.
          const begins = next[at] === from[at] && bottom > top && above + piece.top >= bottom - 0.01;
          if (isFree || begins) break;
          bottom = Math.max(bottom, above + piece.bottom);
        }
      }
    }
    // The last band runs to the row's full height, so room left under the text belongs to it.
    const isLast = next.every((taken, at) => taken === ends[at]);
    bands.push({ top, bottom: isLast ? height : bottom, from, to: [...next] });
    if (isLast) return bands;
    top = bottom;
  }
}

/** From the row's top to a cell's text. */
function textTop({ cell, inset, stack }: CellBox, height: number): number {
  // For a row 40 high, with inset 2, bottom margin 3 and text of 15, 20 is spare; centered text
  // starts at 2 + 10 = 12. Text that is too tall leaves 0 and stays at the inset.
  const spare = Math.max(0, height - inset - cell.margins.bottom - (stack?.height ?? 0));
  return inset + aligned(cell.verticalAlign, spare);
}

function bandFrame(cell: CellBox, row: RowBox, { top, bottom, from, to }: Band, at: number): PlacedFrame {
  const { x, width, stack } = cell;
  const { margins, source } = cell.cell;
  // Pieces keep their heights within the whole story, so the frame is shifted up by the band's
  // top: text starting at 2 in a band from 30 gives y -28, and a piece at 28 lands on the band's
  // upper edge.
  const text: PlacedFrame = {
    kind: 'frame',
    x: margins.left,
    y: textTop(cell, row.height) - top,
    width: width - margins.left - margins.right,
    height: stack!.height,
    items: stack!.pieces.slice(from[at], to[at]).flatMap(piece => piece.items),
  };
  return {
    kind: 'frame',
    story: 'cell',
    address: source.address,
    x,
    y: row.top + top,
    width,
    height: bottom - top,
    items: [text],
  };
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
  // A part from the story's start keeps the space above its first piece; a later part drops
  // everything before its own first piece.
  const above = from === 0 ? 0 : (pieces[0]?.top ?? 0);
  // The whole story's height includes the space after its last paragraph, while a part ends with
  // its last piece: pieces at 30–42 and 42–54 make 24.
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
    // Turned lines are stacked across the cell, so the spare room is taken from its width. With
    // width 60, margins of 5 and text of 20, 30 is spare; centered, the corner stands at x 20 for
    // a negative turn and at 40 otherwise.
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

/**
 * Any other alignment, or none, counts as top.
 */
const aligned = (align: string | undefined, spare: number): number =>
  align === 'center' ? spare / 2 : align === 'bottom' ? spare : 0;
