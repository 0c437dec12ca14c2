// Boxes on a page that text keeps clear of, and the room that they leave beside them.
import { layoutSwapped, type MemberFrame, type Placement } from '#docx/model/drawing.ts';
import type { PageSettings } from '#docx/model/section.ts';
import type { Box } from '#types/scene.ts';

export interface Exclusion extends Box {
  /** Text goes on only above and below it. */
  readonly isFullWidth: boolean;
  /** The sides on which text may stand: `bothSides` when absent. */
  readonly sides?: string;
  /** Text keeps to this outline instead of the box, with `clear` points between them. */
  readonly outline?: readonly (readonly [x: number, y: number])[];
  readonly clear?: number;
  /** What it belongs to. */
  readonly of: object;
}

/** Text never squeezes into gaps narrower than this, unless its column is. */
const LEAST_ROOM = 72;

type Wrapped = Placement & {
  readonly width: number;
  readonly height: number;
  readonly rotation?: number;
  readonly memberFrame?: MemberFrame;
};

/** `height` is that of a box which has grown with its text. Nothing for objects that lie over the text or behind it. */
export function exclusionOf(
  object: Wrapped,
  x: number,
  y: number,
  height = object.height,
): Exclusion | undefined {
  const { wrap, wrapText, wrapDistance, wrapEffect, wrapPolygon, width } = object;
  if (!wrap || wrap === 'none') return undefined;
  // The members of a group turn inside its frame, which text keeps clear of.
  const rotation = object.memberFrame ? 0 : (object.rotation ?? 0);
  const frame = turnedFrame({ x, y, width, height }, rotation);
  const reach = (side: 'top' | 'right' | 'bottom' | 'left') =>
    (wrapDistance?.[side] ?? 0) + (wrapEffect?.[side] ?? 0);
  return {
    x: frame.x - reach('left'),
    y: frame.y - reach('top'),
    width: reach('left') + frame.width + reach('right'),
    height: reach('top') + frame.height + reach('bottom'),
    isFullWidth: wrap === 'topAndBottom',
    of: object,
    ...(wrapText && { sides: wrapText }),
    ...(wrapPolygon &&
      wrapPolygon.length > 2 &&
      (wrap === 'tight' || wrap === 'through') && {
        outline: turnedOutline(wrapPolygon, { x, y, width, height }, rotation),
        // The room around a turned frame makes up for its corners, which the outline has itself.
        clear:
          rotation % 180 === 0
            ? Math.max(reach('left'), reach('right'))
            : Math.max(wrapDistance?.left ?? 0, wrapDistance?.right ?? 0),
      }),
  };
}

/** The upright frame around the same center that a turned shape is laid out in; `wrapEffect` is the rest of its reach. */
export function turnedFrame(frame: Box, degrees: number): Box {
  if (!layoutSwapped(degrees)) return frame;
  const { x, y, width, height } = frame;
  return { x: x + (width - height) / 2, y: y + (height - width) / 2, width: height, height: width };
}

/** The points are shares of the frame, and turn with it. */
function turnedOutline(
  points: readonly (readonly [x: number, y: number])[],
  { x, y, width, height }: Box,
  degrees: number,
): readonly (readonly [x: number, y: number])[] {
  const angle = (degrees * Math.PI) / 180;
  const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
  return points.map(([px, py]) => {
    const [across, down] = [(px - 0.5) * width, (py - 0.5) * height];
    return [x + width / 2 + across * cos - down * sin, y + height / 2 + across * sin + down * cos] as const;
  });
}

interface TextArea {
  readonly page: Pick<PageSettings, 'width' | 'left' | 'right'>;
  readonly top: number;
  readonly bottom: number;
}

/** Text doesn't keep clear of what covers all of its page: there would be none on any. */
export const leavesRoom = (box: Exclusion, { page, top, bottom }: TextArea): boolean =>
  box.y > top ||
  box.y + box.height < bottom ||
  (!box.isFullWidth && (box.x > page.left || box.x + box.width < page.width - page.right));

/** The place below `top` where a column begins that boxes cover from side to side. */
export function startBelow(
  boxes: readonly Exclusion[],
  { left, width }: { readonly left: number; readonly width: number },
  top: number,
): number {
  let start = top;
  const covers = (box: Exclusion) =>
    box.isFullWidth &&
    box.y <= start + 0.01 &&
    box.y + box.height > start &&
    box.x <= left + 0.01 &&
    box.x + box.width >= left + width - 0.01;
  for (let box = boxes.find(covers); box; box = boxes.find(covers)) start = box.y + box.height;
  return start;
}

/** What of an object stands beside a line: its box, or as much of its outline as the line's height meets. */
function besideLine(exclusion: Exclusion, top: number, bottom: number): Exclusion | undefined {
  const { outline, clear = 0 } = exclusion;
  if (!outline) return exclusion;
  let [left, right] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const [index, [x1, y1]] of outline.entries()) {
    const [x2, y2] = outline[(index + 1) % outline.length]!;
    const [from, to] = [Math.max(top, Math.min(y1, y2)), Math.min(bottom, Math.max(y1, y2))];
    if (from > to) continue;
    const at = (y: number) => (y1 === y2 ? x1 : x1 + ((x2 - x1) * (y - y1)) / (y2 - y1));
    const xs = y1 === y2 ? [x1, x2] : [at(from), at(to)];
    left = Math.min(left, ...xs);
    right = Math.max(right, ...xs);
  }
  return left > right ? undefined : { ...exclusion, x: left - clear, width: right - left + 2 * clear };
}

export interface Interval {
  readonly start: number;
  readonly end: number;
}

export const overlapsBand = (box: Box, top: number, bottom: number): boolean =>
  box.y < bottom - 0.01 && box.y + box.height > top + 0.01;

export const overlapsSpan = (box: Box, left: number, right: number): boolean =>
  box.x < right - 0.01 && box.x + box.width > left + 0.01;

/** The stretches of a column in which a line between `top` and `bottom` may stand, from left to right. */
export function freeIntervals(
  exclusions: readonly Exclusion[],
  column: Interval,
  top: number,
  bottom: number,
): readonly Interval[] {
  let free: Interval[] = [column];
  for (const exclusion of exclusions) {
    const box = overlapsBand(exclusion, top, bottom) ? besideLine(exclusion, top, bottom) : undefined;
    if (!box || !overlapsSpan(box, column.start, column.end)) continue;
    if (box.isFullWidth) return [];
    free = free.flatMap(interval => besides(interval, box, column));
  }
  const least = Math.min(LEAST_ROOM, column.end - column.start);
  return free.filter(({ start, end }) => end - start >= least - 0.01);
}

function besides({ start, end }: Interval, box: Exclusion, column: Interval): Interval[] {
  const right = box.x + box.width;
  const before = { start, end: Math.min(end, box.x) };
  const after = { start: Math.max(start, right), end };
  if (box.sides === 'left') return [before];
  if (box.sides === 'right') return [after];
  if (box.sides === 'largest') return box.x - column.start >= column.end - right ? [before] : [after];
  return [before, after];
}

/** The next place below `top` where something ends that stands in the way of a line. */
export function nextBottom(
  exclusions: readonly Exclusion[],
  column: Interval,
  top: number,
  bottom: number,
): number | undefined {
  let next: number | undefined;
  for (const box of exclusions) {
    if (!overlapsBand(box, top, bottom) || !overlapsSpan(box, column.start, column.end)) continue;
    const end = box.y + box.height;
    if (end > top && (next === undefined || end < next)) next = end;
  }
  return next;
}

/** The top at which a table of this height stands clear of everything. */
export function tableTopBelowFloats(
  top: number,
  height: number,
  left: number,
  right: number,
  boxes: readonly Box[],
): number {
  let found = top;
  for (let pass = 0; pass <= boxes.length; pass++) {
    let lowest = found;
    for (const box of boxes) {
      if (!(box.width > 0) || !(box.height > 0)) continue;
      if (overlapsBand(box, found, found + height) && overlapsSpan(box, left, right)) {
        lowest = Math.max(lowest, box.y + box.height);
      }
    }
    if (lowest <= found) break;
    found = lowest;
  }
  return found;
}
