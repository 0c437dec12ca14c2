// The slicer or timeline below a point of the window, and the point as the frame's own layout counts it.
import { boxOfObject, objectsOf } from '#pages/sheet/objects/object-actions.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { Box } from '#types/scene.ts';
import { type Slicer, slicerNamed } from '#xlsx/slicers/read-slicers.ts';
import { type Timeline, timelineNamed } from '#xlsx/slicers/read-timelines.ts';

interface Point {
  readonly x: number;
  readonly y: number;
}

interface Under {
  /** The object that it stands in. */
  readonly id: string;
  /** In points, with its corner at 0. */
  readonly frame: Box;
  /** Where any point of the window lies in the frame. */
  readonly pointOf: (at: Point) => Point;
}

export type FrameUnder = Under &
  (
    | { readonly kind: 'slicer'; readonly slicer: Slicer }
    | { readonly kind: 'timeline'; readonly timeline: Timeline }
  );

export const holds = (box: Box | undefined, { x, y }: Point): boolean =>
  box !== undefined && x >= box.x && y >= box.y && x <= box.x + box.width && y <= box.y + box.height;

/** Nothing where another object lies above it. */
export function frameUnder(session: SheetSession, at: Point): FrameUnder | undefined {
  const { book, sheet } = session;
  const over = objectsOf(session).findLast(
    ({ box, format }) => !format.hidden && holds(boxOfObject(session.window(), box), at),
  );
  if (!over?.filter) return undefined;
  const { width, height } = over.box;
  const frame = { x: 0, y: 0, width, height };
  const pointOf = ({ x, y }: Point): Point => {
    const shown = boxOfObject(session.window(), over.box);
    const scale = shown.width / width;
    return { x: (x - shown.x) / scale, y: (y - shown.y) / scale };
  };
  const { id } = over;
  const { kind, name } = over.filter;
  if (kind === 'slicer') {
    const slicer = slicerNamed(book, sheet, name);
    return slicer && { kind, id, slicer, frame, pointOf };
  }
  const timeline = timelineNamed(book, sheet, name);
  return timeline && { kind, id, timeline, frame, pointOf };
}

/** Shows another part of a frame. This is no step: undo keeps it. */
export function scrollFrame({ editor, sheet }: SheetSession, name: string, to: number): void {
  editor.changeView(sheet, { scrolledFrames: { ...sheet.view.scrolledFrames, [name]: to } });
}
