// Boxes in columns and rows.
import type { ComputedStyle } from '#pptx/generate/css/computed-style.ts';
import type { Box } from './box.ts';
import { gapsOf } from './flex.ts';
import type { Content, Item, SlideLayout } from './slide-layout.ts';
import { readTracks, sizeTracks, type Track } from './tracks.ts';

/**
 * Lays out the items of a grid container at the columns and rows that its style asks for. Each
 * item first gets a free place among the tracks, then the columns are sized, and only then can
 * every item be tried at its width to learn how tall the rows have to be. With both sets of sizes
 * known, the items are laid out once more and moved to their areas. Columns and rows are counted
 * from 0, while the style counts its lines from 1.
 */
interface Cell {
  readonly item: Item;
  readonly column: number;
  readonly row: number;
  readonly columns: number;
  readonly rows: number;
}

/** From where, and over how many tracks: `span 2`, `2 / 4`, `1 / -1`. */
function spanIn(value: string | undefined, count: number): { readonly from?: number; readonly span: number } {
  const [first = '', second = ''] = (value ?? '').split('/').map(piece => piece.trim());
  // Turns a line number into an index from 0; negative ones count from the end. With 3 columns, `1
  // / -1` gives 0 and 3, so a span of 3. Words such as `auto` give nothing.
  const line = (text: string) => {
    const number = Number(text);
    return text === '' || !Number.isInteger(number)
      ? undefined
      : number < 0
        ? count + 1 + number
        : number - 1;
  };
  const span = Number(/span\s+(\d+)/.exec(value ?? '')?.[1] ?? 0);
  const [from, to] = [line(first), line(second)];
  const size = span || (from !== undefined && to !== undefined ? to - from : 1);
  // Lines in reverse, such as `4 / 2`, would give -2, so the span is held at 1 or more.
  return { ...(from !== undefined && { from }), span: Math.max(1, size) };
}

function cellsOf(items: readonly Item[], count: number): Cell[] {
  const taken = new Set<string>();
  let next = 0;
  return items.map(item => {
    const { css } = item.style;
    const across = spanIn(css['grid-column'], count);
    const down = spanIn(css['grid-row'], 1);
    // An item wider than the grid is cut to its columns, or no slot could ever fit it.
    const columns = Math.min(across.span, count);
    // Slots are numbered row by row: with 3 columns, slot 4 is column 1 of row 1. The result names
    // every place that an item starting there would cover.
    const places = (at: number) =>
      Array.from({ length: columns * down.span }, (_, index) => {
        const row = Math.floor(at / count) + Math.floor(index / columns);
        return `${(at % count) + (index % columns)},${row}`;
      });
    const fits = (at: number) =>
      (at % count) + columns <= count &&
      (across.from === undefined || at % count === across.from) &&
      (down.from === undefined || Math.floor(at / count) === down.from) &&
      !places(at).some(place => taken.has(place));
    let at = down.from === undefined ? next : down.from * count;
    // Some wishes can't be met, such as a start past the last column; the limit ends the search
    // for them.
    const last = at + 1000;
    while (!fits(at) && at < last) at++;
    for (const place of places(at)) taken.add(place);
    // The next search begins at this same slot, since its places are now taken and get skipped.
    // Items with a row of their own don't move this mark.
    if (down.from === undefined) next = at;
    return { item, column: at % count, row: Math.floor(at / count), columns, rows: down.span };
  });
}

export function layOutGrid(
  layout: SlideLayout,
  items: readonly Item[],
  { css }: ComputedStyle,
  inner: { readonly width: number; readonly height?: number | undefined },
): Content {
  const gap = gapsOf(css, inner);
  const columnTracks = readTracks(css['grid-template-columns'], inner.width);
  const columns: readonly Track[] = columnTracks.length > 0 ? columnTracks : [{ share: 1 }];
  const cells = cellsOf(items, columns.length);
  // Only items within a single column tell how wide it has to be; those over several don't count.
  const widths = sizeTracks(columns, inner.width, gap.column, column =>
    Math.max(
      0,
      ...cells
        .filter(cell => cell.column === column && cell.columns === 1)
        .map(cell => layout.outerWidth(cell.item)),
    ),
  );
  // Adds a gap after each track: for lengths 100 and 50 with a gap of 10, index 2 starts at 120.
  // The `span` below takes the last gap off again, which gives 110.
  const before = (lengths: readonly number[], index: number, between: number) =>
    lengths.slice(0, index).reduce((sum, each) => sum + each + between, 0);
  const span = (lengths: readonly number[], from: number, count: number, between: number) =>
    before(lengths.slice(from), count, between) - between;
  const widthOf = ({ column, columns: count }: Cell) => span(widths, column, count, gap.column);
  const rowCount = Math.max(0, ...cells.map(({ row, rows }) => row + rows));
  const rowTracks = readTracks(css['grid-template-rows'], inner.height);
  const natural = new Map(
    cells.map(cell => [cell, outerHeight(layout.probe(cell.item, { width: widthOf(cell), isApart: true }))]),
  );
  const heights = sizeTracks(
    Array.from(
      { length: rowCount },
      (_, row) => rowTracks[row] ?? readTracks(css['grid-auto-rows'], inner.height)[0] ?? {},
    ),
    inner.height,
    gap.row,
    row =>
      Math.max(
        0,
        ...cells.filter(cell => cell.row === row && cell.rows === 1).map(cell => natural.get(cell)!),
      ),
  );
  const children = cells.map(cell => {
    const [width, height] = [widthOf(cell), span(heights, cell.row, cell.rows, gap.row)];
    const alignment = cell.item.style.css['align-self'] ?? css['align-items'] ?? 'stretch';
    const stretches = /stretch|normal/.test(alignment) && cell.item.style.css.height === undefined;
    const isCentered = /center/.test(
      cell.item.style.css['justify-self'] ?? css['justify-items'] ?? css['place-items'] ?? '',
    );
    const probed = layout.probe(cell.item, { width, isApart: true });
    // This is the layout that counts; the probe above only told the margins. A stretched box gets
    // the area less its margins as its height: 100 with margins of 10 above and below leaves 80.
    const box = layout.box(cell.item, {
      width,
      height,
      shrinks: isCentered,
      isApart: true,
      fixedHeight: stretches ? height - probed.margin.top - probed.margin.bottom : undefined,
    });
    const share =
      /center/.test(alignment) || /center/.test(css['place-items'] ?? '')
        ? 0.5
        : /end/.test(alignment)
          ? 1
          : 0;
    box.left = before(widths, cell.column, gap.column) + box.margin.left;
    if (isCentered) box.left += (width - box.width) / 2;
    box.top = before(heights, cell.row, gap.row) + box.margin.top;
    if (!stretches) box.top += share * (height - outerHeight(box));
    return box;
  });
  // Without rows, the span is one negative gap, hence the floor of 0.
  return { children, height: Math.max(0, span(heights, 0, heights.length, gap.row)) };
}

const outerHeight = ({ height, margin }: Box) => height + margin.top + margin.bottom;
