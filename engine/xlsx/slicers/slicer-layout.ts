// Where the buttons of a slicer stand: for painting, and for whoever clicks them.
import type { Box } from '#types/scene.ts';
import type { Slicer } from './read-slicers.ts';

const [edge, gap, headerHeight, barWidth] = [6, 2, 24, 4];

export interface SlicerButton {
  /** The number of its item. */
  readonly item: number;
  readonly box: Box;
}

export interface SlicerScroll {
  readonly rows: number;
  readonly firstRow: number;
  readonly lastFirstRow: number;
  readonly track: Box;
  readonly thumb: Box;
}

export interface SlicerLayout {
  readonly frame: Box;
  readonly buttons: readonly SlicerButton[];
  /** Nothing where all items have room. */
  readonly scroll: SlicerScroll | undefined;
  /** Only with a caption: they choose several items, and all of them again. */
  readonly header: { readonly several: Box; readonly clear: Box } | undefined;
}

type Shown = Pick<Slicer, 'columns' | 'rowHeight' | 'showsCaption' | 'start'>;

/** All lengths are points. A last row that has room only in part is there, too. */
export function slicerLayout(box: Box, count: number, shown: Shown): SlicerLayout {
  const [x, y] = [Math.round(box.x), Math.round(box.y)];
  const frame = {
    x,
    y,
    width: Math.round(box.x + box.width) - x,
    height: Math.round(box.y + box.height) - y,
  };
  const right = frame.x + frame.width - 1;
  const header = shown.showsCaption
    ? {
        several: { x: right - 47, y: frame.y + 1, width: 19, height: 18 },
        clear: { x: right - 24, y: frame.y + 1, width: 19, height: 18 },
      }
    : undefined;
  if (frame.width < 3 || frame.height < 3) return { frame, buttons: [], scroll: undefined, header };
  const top = frame.y + edge + (shown.showsCaption ? headerHeight - edge + gap : 0);
  // Rounded edges may lie nearer to each other where the slicer stands: it has room for the same buttons everywhere.
  const room = { ...frame, height: Math.max(frame.height, Math.round(box.height)) };
  const scroll = scrollOf(room, top, count, shown);
  const { columns, rowHeight } = shown;
  const width = (frame.width - 2 * edge - (scroll ? barWidth : 0) - (columns - 1) * gap) / columns;
  const first = scroll ? scroll.firstRow * columns : 0;
  const buttons: SlicerButton[] = [];
  for (let item = first; item < count && width > 2; item++) {
    const [row, column] = [Math.floor((item - first) / columns), (item - first) % columns];
    const buttonTop = top + row * (rowHeight + gap);
    if (buttonTop >= frame.y + frame.height - 1) break;
    const from = frame.x + edge + column * (width + gap);
    const left = Math.round(from);
    buttons.push({
      item,
      box: { x: left, y: buttonTop, width: Math.round(from + width) - left, height: rowHeight },
    });
  }
  return { frame, buttons, scroll, header };
}

function scrollOf(
  { x, y, width, height }: Box,
  top: number,
  count: number,
  { columns, rowHeight, start }: Shown,
): SlicerScroll | undefined {
  const bottom = y + height - 1;
  const rows = Math.max(1, Math.floor((bottom - top + gap) / (rowHeight + gap)));
  const all = Math.ceil(count / columns);
  if (count === 0 || all <= rows || bottom - top < 8) return undefined;
  const lastFirstRow = all - rows;
  const firstRow = Math.min(Math.floor(start / columns), lastFirstRow);
  const track = { x: x + width - 1 - barWidth, y: top, width: barWidth, height: bottom - 1 - top };
  const thumbHeight = Math.max(8, (track.height * rows) / all);
  const thumbTop = track.y + ((track.height - thumbHeight) * firstRow) / lastFirstRow;
  return { rows, firstRow, lastFirstRow, track, thumb: { ...track, y: thumbTop, height: thumbHeight } };
}
