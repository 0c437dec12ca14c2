// One shape of a group that the older markup alone has. A group counts in units of its own, and becomes as large as what it
// holds.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { DrawingSize, DrawingTurn } from '#docx/edit/objects/place/frame-changes.ts';
import { setVmlStyle, vmlPoints, vmlSize, vmlStyle } from '#docx/edit/objects/vml-style.ts';
import { shiftInGroups, shiftOutOfGroup, turnInGroups } from '#docx/read/drawings/placement/group-turns.ts';
import { vmlShapeNames } from '#docx/read/drawings/vml/groups.ts';
import { numberPair, vmlLength } from '#shapes/older/style.ts';
import { turnOfOlder } from '#shapes/older/turn.ts';
import { turnOlder } from './older-frames.ts';

/**
 * Finds a shape within nested groups, and moves, sizes or turns it in the units those groups count
 * in. olderMember gives the shape together with its groups, which the other functions need in that
 * order, innermost first. Moving and sizing refine the groups, measure the unit, rewrite the
 * member's frame and then refit the groups around it. The unit has to be measured after refining,
 * which changes it. The markup holds all the state, so each step sees what the one before has
 * written.
 */
export interface OlderMember {
  readonly shape: LosslessNode;
  /** The groups around it, the innermost first. */
  readonly groups: readonly LosslessNode[];
}

interface Frame {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** By its number from back to front, as pages count; nothing where no member is meant, or the shape is no group. */
export const olderMember = (group: LosslessNode, number: number | undefined): OlderMember | undefined =>
  number === undefined || !hasLocalName(group, 'group') ? undefined : membersOf(group, [])[number];

const shapesOf = (group: LosslessNode) => elements(group).filter(each => vmlShapeNames.has(localName(each)));

/**
 * Nested groups are opened in place and not counted themselves: in a group with a rectangle and
 * then a group of two, number 0 is the rectangle, and 1 and 2 are the inner shapes.
 */
function membersOf(group: LosslessNode, around: readonly LosslessNode[]): readonly OlderMember[] {
  const groups = [group, ...around];
  return shapesOf(group).flatMap(shape =>
    hasLocalName(shape, 'group') ? membersOf(shape, groups) : [{ shape, groups }],
  );
}

/** Points on the page, whichever way the groups are turned. */
export function moveOlderMember({ shape, groups }: OlderMember, dx: number, dy: number): void {
  refine(groups);
  const unit = unitOf(groups);
  // The shift is given on the page but the frame counts along the groups' own axes, so their turns
  // come first and the unit second: 12 points at 0.5 points a unit are 24 units.
  const [x, y] = shiftInGroups(groups.map(turnOf), dx, dy);
  const frame = frameOf(shape);
  setFrame(shape, { ...frame, x: frame.x + x / unit.x, y: frame.y + y / unit.y });
  refit(groups);
}

/** In points. */
export function olderMemberSize({ shape, groups }: OlderMember): DrawingSize {
  const [unit, { width, height }] = [unitOf(groups), frameOf(shape)];
  return { width: width * unit.x, height: height * unit.y };
}

/** The member's upper left corner stays. */
export function sizeOlderMember({ shape, groups }: OlderMember, { width, height }: DrawingSize): void {
  refine(groups);
  const unit = unitOf(groups);
  setFrame(shape, { ...frameOf(shape), width: width / unit.x, height: height / unit.y });
  refit(groups);
}

export function turnOlderMember({ shape, groups }: OlderMember, turn: DrawingTurn): void {
  const own = turnInGroups(groups.map(turnOf), turn);
  // Lines have their points themselves turned and rounded to whole units, so the groups are
  // refined first. Other shapes only get a new turn in their style.
  if (pointNames[localName(shape)]) {
    refine(groups);
    turnPoints(shape, own);
  } else turnOlder(shape, own);
  refit(groups);
}

const turnOf = (shape: LosslessNode) => turnOfOlder(vmlStyle(shape));

const pairOf = (group: LosslessNode, name: string, usual: readonly [number, number]) =>
  numberPair(attribute(group, name), [...usual]);

/** How many points one unit of the innermost group is. */
function unitOf(groups: readonly LosslessNode[]) {
  const outer = groups.at(-1)!;
  // The outermost frame is in points and an inner one in the units of the group around it, so the
  // factors multiply. An outer group 200 points wide that counts 1000 has units of 0.2; an inner
  // one 500 wide that counts 100 has units of 0.2 * 500 / 100 = 1 point.
  return groups.reduce(
    (unit, group) => {
      const [across, down] = pairOf(group, 'coordsize', [1000, 1000]);
      const { width, height } = group === outer ? drawnFrame(group) : frameOf(group);
      // A result of 0 or NaN becomes 1, as callers divide by the unit.
      return { x: (unit.x * width) / across || 1, y: (unit.y * height) / down || 1 };
    },
    { x: 1, y: 1 },
  );
}

/** Places are whole numbers. Where a unit is large, such as a pixel, the groups count in smaller ones from now on. */
function refine(groups: readonly LosslessNode[]): void {
  for (const [depth, group] of groups.entries()) {
    // Measured from this group outwards. Refining an outer group later scales its count and its
    // members' frames alike, so inner units stay as they are.
    const { x, y } = unitOf(groups.slice(depth));
    // A unit of 1 point gives 20, which makes units of 0.05 points. Units up to 0.1 points give
    // less than 3 and are left alone, so repeated edits don't go on enlarging the numbers.
    const times = Math.ceil(Math.max(x, y) / 0.05);
    if (times < 3) continue;
    const pairs = { coordorigin: [0, 0], coordsize: [1000, 1000] } as const;
    for (const [name, usual] of Object.entries(pairs))
      setAttribute(
        group,
        name,
        pairOf(group, name, usual)
          .map(each => Math.round(each * times))
          .join(','),
      );
    // The members grow by the same factor as the group's count, or they would shrink on the page.
    for (const shape of shapesOf(group)) {
      const frame = frameOf(shape);
      setFrame(shape, {
        x: frame.x * times,
        y: frame.y * times,
        width: frame.width * times,
        height: frame.height * times,
      });
    }
  }
}

/** The outermost group stands at its margins, in points. */
function drawnFrame(group: LosslessNode): Frame {
  const style = vmlStyle(group);
  const of = (name: string) => vmlLength(style.get(name)) ?? 0;
  return { x: of('margin-left'), y: of('margin-top'), width: of('width'), height: of('height') };
}

/** Lines run from point to point and have no frame of their own. */
const pointNames: Readonly<Record<string, readonly string[]>> = {
  line: ['from', 'to'],
  polyline: ['points'],
};

const pointsOf = (shape: LosslessNode, names: readonly string[]): readonly number[] =>
  names.flatMap(name => {
    // A missing or empty attribute takes the usual point, and an unreadable number counts as 0.
    const text = attribute(shape, name)?.trim() || (name === 'to' ? '10,10' : '0,0');
    return text.split(/[\s,]+/).map(each => Number.parseFloat(each) || 0);
  });

function setPoints(shape: LosslessNode, names: readonly string[], points: readonly number[]): void {
  const whole = points.map(Math.round);
  if (names.length === 1) setAttribute(shape, 'points', whole.join(','));
  else
    for (const [at, name] of names.entries())
      setAttribute(shape, name, whole.slice(at * 2, at * 2 + 2).join(','));
}

/** A line from right to left counts as mirrored. */
function turnPoints(shape: LosslessNode, { rotation = 0, flipH, flipV }: DrawingTurn): void {
  const names = pointNames[localName(shape)]!;
  const points = pointsOf(shape, names);
  const isMirrored = (axis: 0 | 1) => names.length === 2 && points[axis + 2]! < points[axis]!;
  // The flips say how the line should end up, not that it be flipped again: a line that already
  // runs from right to left isn't mirrored when flipH is true.
  const change = {
    rotation,
    flipH: flipH !== undefined && flipH !== isMirrored(0),
    flipV: flipV !== undefined && flipV !== isMirrored(1),
  };
  const { x, y, width, height } = frameOf(shape);
  const middle = [x + width / 2, y + height / 2] as const;
  // Each x takes the y after it and gives back a pair, while the odd places give nothing, so the
  // order of the points is kept. They turn about the middle of their box.
  const turned = points.flatMap((value, at) =>
    at % 2 === 0 ? shiftOutOfGroup(change, value - middle[0], points[at + 1]! - middle[1]) : [],
  );
  setPoints(
    shape,
    names,
    turned.map((value, at) => value + middle[at % 2]!),
  );
}

/** In the units of the group around it. */
function frameOf(shape: LosslessNode): Frame {
  const names = pointNames[localName(shape)];
  if (!names) {
    const style = vmlStyle(shape);
    const of = (name: string) => Number.parseFloat(style.get(name) ?? '') || 0;
    return { x: of('left'), y: of('top'), width: of('width'), height: of('height') };
  }
  const points = pointsOf(shape, names);
  const [xs, ys] = [points.filter((_, at) => at % 2 === 0), points.filter((_, at) => at % 2 === 1)];
  const [x, y] = [Math.min(...xs), Math.min(...ys)];
  return { x, y, width: Math.max(...xs) - x, height: Math.max(...ys) - y };
}

function setFrame(shape: LosslessNode, frame: Frame): void {
  const { x, y, width, height } = frame;
  const names = pointNames[localName(shape)];
  if (!names) {
    const whole = (value: number) => String(Math.round(value));
    setVmlStyle(shape, { left: whole(x), top: whole(y), width: whole(width), height: whole(height) });
    return;
  }
  const before = frameOf(shape);
  const placed = pointsOf(shape, names).map((value, at) => {
    // With x from 10 to 30, a frame at 0 that is 40 wide takes 30 to 0 + 20 * 40 / 20 = 40. On a
    // flat axis all points land on the new edge, so a level line stays level whatever height is
    // asked for.
    const [low, span, to, size] =
      at % 2 === 0 ? [before.x, before.width, x, width] : [before.y, before.height, y, height];
    return to + (span > 0 ? ((value - low) * size) / span : 0);
  });
  setPoints(shape, names, placed);
}

/** From the innermost group outwards, each one becomes as large as its members; what they show stays where it is. */
function refit(groups: readonly LosslessNode[]): void {
  const outer = groups.at(-1)!;
  // The order matters: an outer group measures the frame that the inner one has just been given.
  for (const group of groups) {
    // A canvas keeps its size, and the groups outside it are left alone too.
    if (attribute(group, 'editas') === 'canvas') return;
    const bounds = shapesOf(group).map(boundsOf);
    // Rounded outwards, down here and up below, so that whole units still cover each member.
    const left = Math.floor(Math.min(...bounds.map(each => each.x)));
    const top = Math.floor(Math.min(...bounds.map(each => each.y)));
    const across = Math.ceil(Math.max(...bounds.map(each => each.x + each.width))) - left;
    const down = Math.ceil(Math.max(...bounds.map(each => each.y + each.height))) - top;
    // A group that holds just a level line has no height to count in, so it and the groups outside
    // it keep their frames.
    if (across <= 0 || down <= 0) return;
    const [x, y] = pairOf(group, 'coordorigin', [0, 0]);
    const [oldAcross, oldDown] = pairOf(group, 'coordsize', [1000, 1000]);
    const old = group === outer ? drawnFrame(group) : frameOf(group);
    const unit = { x: old.width / oldAcross, y: old.height / oldDown };
    // How far the middle moves, in the measure of the old frame. It goes through the group's own
    // turn, because a turned group turns about its middle and its content would otherwise drift.
    const [dx, dy] = shiftOutOfGroup(
      turnOf(group),
      (left + across / 2 - x - oldAcross / 2) * unit.x,
      (top + down / 2 - y - oldDown / 2) * unit.y,
    );
    // The points per unit stay the same. If 1000 units are drawn 100 wide and a member now reaches
    // 1200, the width becomes 120, the middle moves by 10 and the left edge stays put.
    const [width, height] = [across * unit.x, down * unit.y];
    const frame = {
      x: old.x + old.width / 2 + dx - width / 2,
      y: old.y + old.height / 2 + dy - height / 2,
      width,
      height,
    };
    setAttribute(group, 'coordorigin', `${left},${top}`);
    setAttribute(group, 'coordsize', `${across},${down}`);
    if (group === outer) setDrawnFrame(group, frame);
    else setFrame(group, frame);
  }
}

/** What a shape covers, turned as it is. */
function boundsOf(shape: LosslessNode): Frame {
  const { x, y, width, height } = frameOf(shape);
  const angle = (turnOf(shape).rotation / 180) * Math.PI;
  const [sin, cos] = [Math.abs(Math.sin(angle)), Math.abs(Math.cos(angle))];
  // A shape of 100 by 40 turned by 90 degrees covers 40 by 100 about the same middle.
  const [across, down] = [width * cos + height * sin, width * sin + height * cos];
  return { x: x + (width - across) / 2, y: y + (height - down) / 2, width: across, height: down };
}

/** A group in the line has no place of its own. */
function setDrawnFrame(group: LosslessNode, { x, y, width, height }: Frame): void {
  const style = vmlStyle(group);
  const isPlaced = style.get('position') === 'absolute';
  setVmlStyle(group, {
    ...(isPlaced && { 'margin-left': vmlPoints(x), 'margin-top': vmlPoints(y) }),
    ...vmlSize(width, height),
  });
}
