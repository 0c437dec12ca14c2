// The room that a turned drawing needs beside its frame, which text keeps clear of too.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { first, textContent } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { type Drawing, frameTransform, isFloating } from '#docx/edit/objects/find-drawing.ts';
import { type GroupLevel, groupMembers, scaleOf, transformOf } from '#docx/edit/objects/groups/members.ts';
import { numberOf, setNumbers } from '#docx/edit/objects/stored-numbers.ts';
import { layoutSwapped } from '#docx/model/drawing.ts';
import { boundsOf } from '#shapes/place/frames.ts';
import { emuPerPoint } from '#types/units.ts';
import { turnedOutline } from './turned-outline.ts';

/** How far the turned shape reaches beyond its upright frame and its line on each side, in EMU. */
export function turnReserve(drawing: Drawing): Extent {
  const extent = first(drawing.position, 'extent');
  const [width, height] = [numberOf(extent, 'cx'), numberOf(extent, 'cy')];
  const degrees = numberOf(frameTransform(drawing), 'rot') / 60000;
  if (degrees % 180 === 0) return { l: 0, t: 0, r: 0, b: 0 };
  const angle = (degrees * Math.PI) / 180;
  const [sin, cos] = [Math.abs(Math.sin(angle)), Math.abs(Math.cos(angle))];
  // In a line the upright frame counts, however far the drawing is turned.
  const isSwapped = isFloating(drawing) && layoutSwapped(degrees);
  const [own, other] = isSwapped ? [height, width] : [width, height];
  const outline = degrees % 90 === 0 ? undefined : turnedOutline(drawing.properties, width, height, degrees);
  if (outline) {
    const line = lineExtent(drawing.properties);
    const reach = (edge: number, room: number) => Math.max(0, wholePoints(edge - room / 2) - line);
    const { left, top, right, bottom } = outline;
    return { l: reach(-left, own), t: reach(-top, other), r: reach(right, own), b: reach(bottom, other) };
  }
  const reach = (across: number, room: number) => Math.max(0, wholePoints((across - room) / 2));
  const [x, y] = [reach(width * cos + height * sin, own), reach(width * sin + height * cos, other)];
  return { l: x, t: y, r: x, b: y };
}

/** The old turn's share of the room around the drawing gives way to the new one's; that of effects stays. */
export function settleTurnReserve(drawing: Drawing, before: Extent): void {
  const after = turnReserve(drawing);
  const room = first(drawing.position, 'effectExtent');
  if (!room || sides.every(side => before[side] === after[side])) return;
  const side = (name: keyof Extent) => Math.max(0, numberOf(room, name) - before[name]) + after[name];
  setNumbers(room, Object.fromEntries(sides.map(name => [name, side(name)])));
}

/**
 * A turned drawing that text runs around never reaches above the text's top: it is lowered as far as it takes. `above`
 * is how far below that top its paragraph stands, in points.
 */
export function lowerTurnedAnchor(drawing: Drawing, above: number): void {
  const { position } = drawing;
  const turn = numberOf(frameTransform(drawing), 'rot') % 21600000;
  const wraps = ['wrapSquare', 'wrapTight', 'wrapThrough'].some(name => first(position, name));
  const vertical = first(position, 'positionV');
  const offset = first(vertical, 'posOffset');
  if (turn === 0 || !wraps || !offset || attribute(vertical, 'relativeFrom') !== 'paragraph') return;
  const least = numberOf(first(position, 'effectExtent'), 't') - Math.round(above * emuPerPoint);
  if (least > (Number(textContent(offset)) || 0)) offset.children = [String(least)];
}

/** What lies between the drawing's outline and its frame, in whole points and EMU. */
const wholePoints = (emu: number): number => Math.ceil(emu / emuPerPoint - 1e-6) * emuPerPoint;

export type Extent = Readonly<Record<'l' | 't' | 'r' | 'b', number>>;

const sides = ['l', 't', 'r', 'b'] as const;

function lineExtent(properties: LosslessNode | undefined): number {
  const line = first(properties, 'ln');
  const isDrawn = line !== undefined && first(line, 'noFill') === undefined;
  return isDrawn ? wholePoints((numberOf(line, 'w') || 9525) / 2) : 0;
}

/** How far a shape's line, glow and shadow reach beyond its frame. */
export function effectExtentOf(properties: LosslessNode | undefined): Extent {
  const half = lineExtent(properties);
  const effects = first(properties, 'effectLst');
  const glow = numberOf(first(effects, 'glow'), 'rad');
  const shadow = outerShadowExtent(first(effects, 'outerShdw'));
  const side = (name: keyof Extent) => half + wholePoints(Math.max(glow, shadow[name]));
  return { l: side('l'), t: side('t'), r: side('r'), b: side('b') };
}

function outerShadowExtent(shadow: LosslessNode | undefined): Extent {
  const [blur, distance] = [numberOf(shadow, 'blurRad'), numberOf(shadow, 'dist')];
  const angle = (numberOf(shadow, 'dir') / 60000 / 180) * Math.PI;
  const [dx, dy] = [Math.round(distance * Math.cos(angle)), Math.round(distance * Math.sin(angle))];
  const reach = (by: number) => Math.max(0, blur + by);
  return { l: reach(-dx), t: reach(-dy), r: reach(dx), b: reach(dy) };
}

/** After a change of line or effects: their old share of the room around the drawing gives way to the new one. */
export function settleEffects(drawing: Drawing, before: Extent): void {
  const { position, properties, member } = drawing;
  const room = first(position, 'effectExtent');
  if (!room) return;
  if (member) {
    setNumbers(room, groupExtent(position, member.levels.at(-1)!.group));
    return;
  }
  const after = effectExtentOf(properties);
  for (const side of sides) {
    // Other programs keep less room than this one would.
    if (before[side] === after[side]) continue;
    setAttribute(room, side, String(Math.max(0, numberOf(room, side) - before[side]) + after[side]));
  }
}

/** How far the lines and effects of a group's members reach beyond the group. */
export function groupExtent(position: LosslessNode, group: LosslessNode): Extent {
  const extent = first(position, 'extent');
  const [width, height] = [numberOf(extent, 'cx'), numberOf(extent, 'cy')];
  const reaches = groupMembers({ group, vml: undefined }).map(({ node, levels }): Extent => {
    const own = effectExtentOf(first(node, 'spPr'));
    const { x, y, cx, cy } = boxIn(node, levels);
    return { l: own.l - x, t: own.t - y, r: own.r - (width - x - cx), b: own.b - (height - y - cy) };
  });
  const most = (side: keyof Extent) => Math.round(Math.max(0, ...reaches.map(each => each[side])));
  return { l: most('l'), t: most('t'), r: most('r'), b: most('b') };
}

/** What a member covers, turned as it is, from the top left corner of the whole drawing, in EMU. */
function boxIn(node: LosslessNode, levels: readonly GroupLevel[]) {
  const frame = transformOf(node);
  const [offset, size] = [first(frame, 'off'), first(frame, 'ext')];
  const covered = boundsOf({
    x: numberOf(offset, 'x'),
    y: numberOf(offset, 'y'),
    width: numberOf(size, 'cx'),
    height: numberOf(size, 'cy'),
    rotation: numberOf(frame, 'rot') / 60000,
  });
  let { x, y } = covered;
  const scale = scaleOf(levels);
  for (const [at, { group }] of levels.entries()) {
    const transform = transformOf(group);
    const inner = scaleOf([{ group, vml: undefined }]);
    const [from, to] = [first(transform, 'chOff'), first(transform, 'off')];
    const isOutermost = at === levels.length - 1;
    x = (x - numberOf(from, 'x')) * inner.x + (isOutermost ? 0 : numberOf(to, 'x'));
    y = (y - numberOf(from, 'y')) * inner.y + (isOutermost ? 0 : numberOf(to, 'y'));
  }
  return { x, y, cx: covered.width * scale.x, cy: covered.height * scale.y };
}
