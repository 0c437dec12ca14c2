// The frame of a shape that is stored in the older markup alone: its size, place and turn stand in a style text.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { DrawingAlign, DrawingSize, DrawingTurn } from '#docx/edit/objects/place/frame-changes.ts';
import { setVmlStyle, vmlPoints, vmlSize, vmlStyle } from '#docx/edit/objects/vml-style.ts';
import { vmlLength } from '#shapes/older/style.ts';
import { olderTurn, turnOfOlder } from '#shapes/older/turn.ts';

/**
 * Changes one shape's frame by reading its current markup and handing new entries to setVmlStyle.
 * Lines and polylines take a new size through their point attributes instead, while turning,
 * moving and aligning go through the style text. Nothing is kept between calls, as the style is
 * read anew when it is needed.
 */
const lengthOf = (shape: LosslessNode, name: string) => vmlLength(vmlStyle(shape).get(name)) ?? 0;

export function sizeOlder(shape: LosslessNode, { width, height }: DrawingSize): void {
  // Lines may be 0 wide or high, so only boxes get the minimum of 1.
  if (hasLocalName(shape, 'line')) sizePoints(shape, ['from', 'to'], width, height);
  else if (hasLocalName(shape, 'polyline')) sizePoints(shape, ['points'], width, height);
  else setVmlStyle(shape, vmlSize(Math.max(1, width), Math.max(1, height)));
}

/** Lines run from point to point and have no size of their own: the points keep their upper left corner. */
function sizePoints(shape: LosslessNode, names: readonly string[], width: number, height: number): void {
  const texts = names.map(name => attribute(shape, name) ?? (name === 'from' ? '0,0' : '10,10'));
  const values = texts.flatMap(text => text.trim().split(/[\s,]+/)).map(vmlLength);
  // Fewer than two points, half a point or an unreadable length leaves the shape as it was.
  if (values.length < 4 || values.length % 2 > 0 || values.includes(undefined)) return;
  const numbers = values as readonly number[];
  const sized = numbers.map((value, at) => {
    // Even places hold x and odd ones y, so each axis is scaled on its own.
    const own = numbers.filter((_, other) => other % 2 === at % 2);
    const [low, size] = [Math.min(...own), at % 2 === 0 ? width : height];
    const span = Math.max(...own) - low;
    // With x from 10 to 30 and a width of 40, 30 becomes 10 + 20 * 40 / 20 = 50, and 10 stays.
    if (span > 0) return low + ((value - low) * size) / span;
    // A flat axis has no span to divide by. A line from 0,5 to 20,5 given a height of 10 ends at y
    // 15; a polyline stays flat.
    return names.length === 2 && at >= 2 ? low + size : value;
  });
  const written = sized.map(vmlPoints);
  if (names.length === 1) setAttribute(shape, 'points', written.join(','));
  else
    for (const [at, name] of names.entries())
      setAttribute(shape, name, written.slice(at * 2, at * 2 + 2).join(','));
}

export function turnOlder(shape: LosslessNode, { rotation, flipH, flipV }: DrawingTurn): void {
  // What the change leaves out keeps its present value.
  const before = turnOfOlder(vmlStyle(shape));
  const turn = {
    rotation: rotation ?? before.rotation,
    flipH: flipH ?? before.flipH,
    flipV: flipV ?? before.flipV,
  };
  setVmlStyle(shape, olderTurn(turn));
}

/** By so many points; a shape that was aligned stands at a place of the page from now on. */
export function moveOlder(
  shape: LosslessNode,
  to: { readonly dx: number; readonly dy: number; readonly x: number; readonly y: number },
): void {
  const style = vmlStyle(shape);
  for (const [side, margin, by, onPage] of [
    ['horizontal', 'margin-left', to.dx, to.x],
    ['vertical', 'margin-top', to.dy, to.y],
  ] as const) {
    // An axis that hardly moves is skipped, so a sideways move keeps the vertical alignment.
    if (Math.abs(by) < 0.01) continue;
    const aligned = style.get(`mso-position-${side}`);
    const isAligned = aligned !== undefined && aligned !== 'absolute';
    // An aligned shape's margin isn't its real place, so adding to it would make it jump; the page
    // place is used instead.
    setVmlStyle(shape, {
      [margin]: vmlPoints(isAligned ? onPage : lengthOf(shape, margin) + by),
      ...(isAligned && { [`mso-position-${side}`]: null, [`mso-position-${side}-relative`]: 'page' }),
    });
  }
}

/** Between the margins. */
export function alignOlder(shape: LosslessNode, to: DrawingAlign, reference: 'margin' | 'page'): void {
  const isAcross = to === 'left' || to === 'center' || to === 'right';
  const side = isAcross ? 'horizontal' : 'vertical';
  setVmlStyle(shape, {
    [`mso-position-${side}`]: to === 'middle' ? 'center' : to,
    [`mso-position-${side}-relative`]: reference,
  });
}
