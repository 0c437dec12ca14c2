// Tables of rich text: rows say where their cells end, and cells that two rows share are marked in each.
import type { BorderSpec } from '#docx/model/new-content.ts';
import type { WebBlock, WebCell, WebSide, WebTable } from '#docx/model/web-content.ts';

/** What a row says of a cell before its text comes. */
export interface CellFrame {
  /** Where it ends, in twips from the left. */
  readonly right: number;
  readonly align?: WebCell['align'];
  readonly background?: string;
  readonly lines?: Readonly<Partial<Record<WebSide, BorderSpec>>>;
  /** It begins a cell that goes on below, or goes on with the one above. */
  readonly down?: 'begins' | 'goesOn';
  /** It goes on with the cell before it. */
  readonly isJoined?: true;
}

export interface RtfRow {
  readonly frames: readonly CellFrame[];
  readonly cells: readonly (readonly WebBlock[])[];
}

interface PlacedCell extends CellFrame {
  readonly left: number;
  readonly blocks: readonly WebBlock[];
}

/** Edges that differ by less, in twips, are the same: programs round. */
const rounding = 20;

export function tableOf(rows: readonly RtfRow[]): WebTable {
  const placed = rows.map(placedCells);
  const edges: number[] = [];
  for (const edge of placed
    .flat()
    .map(({ right }) => right)
    .sort((a, b) => a - b))
    if (edge - (edges.at(-1) ?? Number.NEGATIVE_INFINITY) > rounding) edges.push(edge);
  const columnAt = (edge: number) => edges.findLastIndex(each => each <= edge + rounding) + 1;
  const goesOn = (row: number, { left }: PlacedCell) =>
    placed[row]?.some(cell => cell.down === 'goesOn' && Math.abs(cell.left - left) <= rounding) === true;
  return {
    kind: 'table',
    hasOwnLines: true,
    widths: edges.map((edge, at) => (edge - (edges[at - 1] ?? 0)) / 20),
    rows: placed.map((row, at) =>
      row
        .filter(({ down }) => down !== 'goesOn')
        .map((cell): WebCell => {
          let count = 1;
          while (cell.down === 'begins' && goesOn(at + count, cell)) count++;
          const { blocks, align, background, lines, left, right } = cell;
          const columns = Math.max(1, columnAt(right) - columnAt(left));
          return {
            blocks,
            columns,
            rows: count,
            ...(align && { align }),
            ...(background && { background }),
            ...(lines && { lines }),
          };
        }),
    ),
  };
}

/** Rows without measures have cells as wide as one another. */
function placedCells({ frames, cells }: RtfRow): readonly PlacedCell[] {
  const placed: PlacedCell[] = [];
  let left = 0;
  for (const [at, blocks] of cells.entries()) {
    const frame = frames[at] ?? { right: left + 1440 };
    const before = placed.at(-1);
    if (frame.isJoined && before)
      placed[placed.length - 1] = { ...before, right: frame.right, blocks: [...before.blocks, ...blocks] };
    else placed.push({ ...frame, left, blocks });
    left = frame.right;
  }
  return placed;
}
