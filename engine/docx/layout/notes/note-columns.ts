// Notes side by side: their pieces fill as many columns as the section asks for, all as high as the least height allows.
import type { StoryStack } from '#docx/layout/stories/story-pieces.ts';

/** A note, or the pieces of it that stand together. */
export interface NotePart {
  readonly key: string;
  readonly stack: StoryStack;
  readonly from: number;
  readonly to: number;
}

export interface NoteColumns {
  readonly columns: readonly (readonly NotePart[])[];
  readonly height: number;
}

export function noteColumns(parts: readonly NotePart[], count: number): NoteColumns {
  if (count === 1) return { columns: [parts], height: heightOf(parts) };
  const solid = parts.flatMap(solidParts);
  const heights = solid.map(part => ({ height: partHeight(part) }));
  const most = referenceColumnHeight(heights, count, heightOf(solid));
  const columns: NotePart[][] = [[]];
  let used = 0;
  for (const part of solid) {
    const height = partHeight(part);
    if (used > 0 && used + height > most + FIT && columns.length < count) {
      columns.push([]);
      used = 0;
    }
    used += height;
    put(columns.at(-1)!, part);
  }
  return { columns, height: Math.max(...columns.map(heightOf)) };
}

const FIT = 0.001;
const HALVINGS = 24;

/** The height at which lines that follow one another fill so many columns evenly; what there is when they need more. */
function referenceColumnHeight(
  lines: readonly { readonly height: number }[],
  columns: number,
  available: number,
): number {
  if (lines.reduce((sum, line) => sum + line.height, 0) > available * columns) return available;
  let low = Math.max(0, ...lines.map(line => line.height));
  let high = available;
  for (let halving = 0; halving < HALVINGS; halving++) {
    const middle = (low + high) / 2;
    if (columnsAt(lines, middle) <= columns) high = middle;
    else low = middle;
  }
  return high;
}

function columnsAt(lines: readonly { readonly height: number }[], most: number): number {
  let columns = 1;
  let used = 0;
  for (const { height } of lines) {
    if (used > 0 && used + height > most + FIT) {
      columns++;
      used = 0;
    }
    used += height;
  }
  return columns;
}

/** Parts of one note that follow one another are one part again. */
function put(column: NotePart[], part: NotePart): void {
  const last = column.at(-1);
  if (last?.key === part.key) column[column.length - 1] = { ...last, to: part.to };
  else column.push(part);
}

/** The note cut wherever a column may end. */
function solidParts(part: NotePart): NotePart[] {
  const solid: NotePart[] = [];
  let from = part.from;
  for (let at = from + 1; at <= part.to; at++) {
    if (at < part.to && !part.stack.pieces[at]!.cutsBefore) continue;
    solid.push({ ...part, from, to: at });
    from = at;
  }
  return solid;
}

const heightOf = (parts: readonly NotePart[]): number =>
  parts.reduce((sum, part) => sum + partHeight(part), 0);

export function partHeight({ stack: { pieces, height }, from, to }: NotePart): number {
  if (to <= from) return 0;
  const end = to === pieces.length ? height : pieces[to - 1]!.bottom;
  return end - (from === 0 ? 0 : pieces[from]!.top);
}
