// How large a drawing is, how it is turned and mirrored.
import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { type Drawing, type DrawingPlace, drawingCommand, frameTransform, numberOf } from './find-drawing.ts';
import { emu, emuPerPoint } from './namespaces.ts';
import { setVmlStyle, vmlPoints } from './vml-style.ts';

/**
 * Sizes, turns and mirrors a drawing, keeping its copies of these values in step: the extent of
 * its position, the transform of its frame and the style of its VML version. Both commands follow
 * one order: measure the room that the present turn needs, write the new values, then let
 * `settleTurnReserve` exchange the old share of `effectExtent` for the new one.
 */
export interface DrawingSize {
  /** In points, before it is turned. */
  readonly width: number;
  readonly height: number;
}

export const resizeDrawing = (place: DrawingPlace, size: DrawingSize): WordCommand =>
  drawingCommand(place, drawing => setSize(drawing, size));

export function setSize(drawing: Drawing, { width, height }: DrawingSize): void {
  // Has to come before the writes: `turnReserve` reads size and turn from the drawing, so measured
  // later it would equal the new reserve and nothing would be settled.
  const before = turnReserve(drawing);
  // The extents never go below one point, even for a zero or negative size.
  const [cx, cy] = [emu(Math.max(1, width)), emu(Math.max(1, height))].map(String) as [string, string];
  for (const extent of [first(drawing.position, 'extent'), first(frameTransform(drawing), 'ext')]) {
    if (!extent) continue;
    setAttribute(extent, 'cx', cx);
    setAttribute(extent, 'cy', cy);
  }
  // Sizes in percent of the page would win over these.
  for (const name of ['sizeRelH', 'sizeRelV']) {
    const relative = first(drawing.position, name);
    if (relative) drawing.position.children = drawing.position.children.filter(each => each !== relative);
  }
  setVmlStyle(drawing.vml, { width: vmlPoints(width), height: vmlPoints(height) });
  settleTurnReserve(drawing, before);
}

export interface DrawingTurn {
  /** Degrees, clockwise. */
  readonly rotation?: number;
  readonly flipH?: boolean;
  readonly flipV?: boolean;
}

/** What is left out stays as it is. */
export const turnDrawing = (place: DrawingPlace, turn: DrawingTurn): WordCommand =>
  drawingCommand(place, drawing => {
    // A drawing without a transform gets one; without properties to hold it, the command changes
    // nothing.
    const transform = frameTransform(drawing) ?? newTransform(drawing);
    if (!transform) return;
    const before = turnReserve(drawing);
    if (turn.rotation !== undefined) {
      // The second remainder brings negative turns into 0 to 360: -90 gives -90, then 270. It is
      // stored in 60000ths of a degree, as 16200000.
      const degrees = ((turn.rotation % 360) + 360) % 360;
      setOrDrop(transform, 'rot', degrees === 0 ? undefined : String(Math.round(degrees * 60000)));
      setVmlStyle(drawing.vml, { rotation: degrees === 0 ? null : String(Math.round(degrees * 100) / 100) });
    }
    if (turn.flipH !== undefined) setOrDrop(transform, 'flipH', turn.flipH ? '1' : undefined);
    if (turn.flipV !== undefined) setOrDrop(transform, 'flipV', turn.flipV ? '1' : undefined);
    if (turn.flipH !== undefined || turn.flipV !== undefined) {
      // Both flips are read back from the transform, so changing one keeps the other in the VML
      // style, which holds them in a single declaration.
      const flip = [numberOf(transform, 'flipH') && 'x', numberOf(transform, 'flipV') && 'y'].filter(Boolean);
      setVmlStyle(drawing.vml, { flip: flip.length > 0 ? flip.join(' ') : null });
    }
    settleTurnReserve(drawing, before);
  });

function newTransform({ position, properties }: Drawing): LosslessNode | undefined {
  if (!properties) return undefined;
  const extent = first(position, 'extent');
  // The new transform starts at the size the line already gives the drawing, so adding it doesn't
  // resize anything.
  const size = { cx: numberOf(extent, 'cx'), cy: numberOf(extent, 'cy') };
  const made = create('a:xfrm', {}, [create('a:off', { x: 0, y: 0 }), create('a:ext', size)]);
  opened(properties).children.unshift(made);
  return made;
}

function setOrDrop(node: LosslessNode, name: string, value: string | undefined): void {
  if (value === undefined) removeAttribute(node, name);
  else setAttribute(node, name, value);
}

interface Reserve {
  readonly x: number;
  readonly y: number;
}

/** How far the turned frame reaches beyond the upright one on each side, in EMU: text keeps clear of it. */
export function turnReserve(drawing: Drawing): Reserve {
  const extent = first(drawing.position, 'extent');
  const [width, height] = [numberOf(extent, 'cx'), numberOf(extent, 'cy')];
  const degrees = numberOf(frameTransform(drawing), 'rot') / 60000;
  if (degrees % 180 === 0) return { x: 0, y: 0 };
  const angle = (degrees * Math.PI) / 180;
  const [sin, cos] = [Math.abs(Math.sin(angle)), Math.abs(Math.cos(angle))];
  // From 45 up to but not including 135 degrees the upright frame counts as lying on its side, so
  // a quarter turn needs no reserve. At 30 degrees, 200 by 100 points span about 223.2 by 186.6,
  // which leaves 11.6 and 43.3 a side, rounded up to 12 and 44.
  const isSwapped = degrees % 180 >= 45 && degrees % 180 < 135;
  const [own, other] = isSwapped ? [height, width] : [width, height];
  // Rounds up to whole points; the small subtraction keeps floating-point noise from adding
  // another point. A span narrower than its room gives 0.
  const reach = (across: number, room: number) =>
    Math.max(0, Math.ceil((across - room) / 2 / emuPerPoint - 1e-6) * emuPerPoint);
  return {
    x: reach(width * cos + height * sin, own),
    y: reach(width * sin + height * cos, other),
  };
}

/** The old turn's share of the room around the drawing gives way to the new one's; that of effects stays. */
export function settleTurnReserve(drawing: Drawing, before: Reserve): void {
  const after = turnReserve(drawing);
  const room = first(drawing.position, 'effectExtent');
  // Without `effectExtent` there is no room to adjust, and none is created.
  if (!room || (before.x === after.x && before.y === after.y)) return;
  for (const [side, axis] of [
    ['l', 'x'],
    ['t', 'y'],
    ['r', 'x'],
    ['b', 'y'],
  ] as const) {
    // What exceeds the old reserve belongs to effects: of 15 points with 12 for the old turn, 3
    // stay, and a new reserve of 44 makes 47. Room smaller than the old reserve counts as no
    // effects.
    const own = Math.max(0, numberOf(room, side) - before[axis]);
    setAttribute(room, side, String(own + after[axis]));
  }
}
