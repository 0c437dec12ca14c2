// How large the members of a room become, and what somebody changed about them by hand.
import { attr, child, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { PresentationNode } from '#smartart/definition/walk.ts';
import { type Box, boxFrom } from './constraints.ts';
import { boundsOf, type Pass } from './pass.ts';

export interface Size {
  readonly w: number;
  readonly h: number;
}

/** The size that a member of a line, a row or a ring takes in a room, with what was set by hand. */
export function sizeOf(member: PresentationNode, room: Size, pass: Pass): Size {
  const own = applyOwn(member, room, pass);
  const scale = handScale(member);
  return { w: own.w * scale.w, h: own.h * scale.h };
}

/** A node's size after its own constraints on it; an open side takes what its members or its text need. */
export function applyOwn(member: PresentationNode, room: Size, pass: Pass): Size {
  const { values } = pass;
  // Connectors and gaps take only the room that a layout keeps free for them.
  const isGap = member.algorithm === 'conn' || (member.algorithm === 'sp' && member.shape === undefined);
  const open = isGap ? { w: 0, h: 0 } : room;
  const given = { w: values.get(member, 'w') ?? open.w, h: values.get(member, 'h') ?? open.h };
  const isOpenDown = growsWithText(member);
  for (const constraint of member.constraints) {
    const type = attr(constraint, 'type');
    if ((type !== 'w' && type !== 'h') || attr(constraint, 'for', 'self') !== 'self') continue;
    const reference = attr(constraint, 'refType');
    const referred =
      reference === 'w' || reference === 'h' ? given[reference] : values.get(member, reference);
    if (reference === '') {
      // What the room says of its member counts more.
      if (values.get(member, type) === undefined) given[type] = numberAttr(constraint, 'val', 0);
    } else if (referred !== undefined) {
      const value = referred * numberAttr(constraint, 'fact', 1);
      given[type] = attr(constraint, 'op') === 'lte' ? Math.min(given[type], value) : value;
    }
  }
  if (isOpenDown && Number.isFinite(given.w)) {
    const text = member.texts.length > 0 ? pass.textHeight(member, given.w) : 0;
    given.h = values.heightFor(member, Math.max(Number.isFinite(given.h) ? given.h : 0, text));
  } else if (Number.isFinite(given.w) && Number.isFinite(given.h)) {
    const grown = grownHeight(member, given, pass);
    if (grown !== undefined) given.h = values.heightFor(member, grown);
  }
  const isGrowing = member.algorithm === 'lin' && growsWithMembers(member);
  if (isAsWideAsOthers(member)) return { ...given, w: widthInside(member, given, pass) };
  if (Number.isFinite(given.w) && Number.isFinite(given.h) && !isGrowing) return inProportion(member, given);
  const inside = {
    w: Number.isFinite(given.w) ? given.w : room.w,
    h: Number.isFinite(given.h) ? given.h : room.h,
  };
  const needs = member.children.map(each => sizeOf(each, inside, pass));
  const isAcross = !['fromT', 'fromB'].includes(member.parameters.linDir ?? 'fromL');
  const need = (side: 'w' | 'h') =>
    (side === 'w') === isAcross
      ? needs.reduce((sum, size) => sum + size[side], 0)
      : Math.max(0, ...needs.map(size => size[side]));
  const taken = (side: 'w' | 'h') => {
    if (isGrowing && side === 'w') return need(side);
    const isStated = Number.isFinite(given[side]) && values.get(member, side) !== undefined;
    return isStated ? Math.max(given[side], isGrowing ? need(side) : 0) : need(side);
  };
  const size = { w: taken('w'), h: taken('h') };
  // What stands above or below is as wide as the line has become.
  if (isGrowing) values.set(member, 'w', size.w);
  return size;
}

/** Whether a place shows something or is there to keep it free. */
export const takesRoom = ({ shape, algorithm, children }: PresentationNode): boolean =>
  shape !== undefined || algorithm === 'sp' || children.some(takesRoom);

/** Some rooms keep a proportion of width to height. */
function inProportion({ algorithm, parameters }: PresentationNode, { w, h }: Size): Size {
  const ratio = algorithm === 'composite' ? Number(parameters.ar) || 0 : 0;
  if (ratio <= 0) return { w, h };
  const width = Math.min(w, h * ratio);
  return { w: width, h: width / ratio };
}

/** Whether other shapes are as wide as a chart's boxes: they follow once these fit into their room. */
export function measuresOthers(chart: PresentationNode): boolean {
  return handsOnWidths(chart) || (chart.parent !== undefined && measuresOthers(chart.parent));
}

/** Whether a room tells all that it holds how wide certain shapes are. */
export const handsOnWidths = ({ constraints }: PresentationNode): boolean =>
  constraints.some(
    each =>
      attr(each, 'type').startsWith('user') && attr(each, 'for') === 'des' && attr(each, 'refType') === 'w',
  );

/** Whether shapes elsewhere tell how wide a room's members are: then it is as wide as these. */
function isAsWideAsOthers({ algorithm, constraints }: PresentationNode): boolean {
  const refersToOthers = (each: XmlNode) =>
    attr(each, 'type') === 'w' && attr(each, 'for') === 'ch' && /^user[A-Z]$/.test(attr(each, 'refType'));
  return algorithm === 'composite' && constraints.some(refersToOthers);
}

function widthInside(room: PresentationNode, size: Size, pass: Pass): number {
  pass.values.apply(room, size);
  return boundsOf(room.children.map(each => boxFrom(type => pass.values.get(each, type), size))).w;
}

/** Whether a shape becomes as high as its text. Where text may also become smaller, the shape keeps its size. */
export function growsWithText({ algorithm, rules }: PresentationNode): boolean {
  return algorithm === 'tx' && attr(rules[0], 'type') === 'h' && attr(rules[0], 'val') === 'INF';
}

/**
 * The height of a shape that grows once its text has shrunk to some size: first up to a multiple of its own and, when
 * the text has become as small as it may, to that of the diagram. Nothing for shapes that keep theirs.
 */
function grownHeight(member: PresentationNode, { w, h }: Size, pass: Pass): number | undefined {
  const { algorithm, rules, texts } = member;
  if (algorithm !== 'tx' || !rules.some(rule => attr(rule, 'type') === 'h')) return undefined;
  if (texts.length === 0) return h;
  let [height, font] = [h, undefined as number | undefined];
  for (const rule of rules) {
    const value = Number(attr(rule, 'val', 'NaN'));
    if (attr(rule, 'type') === 'primFontSz') {
      font = value;
      continue;
    }
    if (attr(rule, 'type') !== 'h') continue;
    const needed = pass.textHeight(member, w, font);
    if (needed <= height) return height;
    const most = attr(rule, 'val') === 'INF' ? pass.frame.h : h * numberAttr(rule, 'fact', 1);
    height = Math.min(needed, Math.max(height, most));
  }
  return height;
}

/** By how much sizes set by hand within a member change what it takes of a line. */
export function contentScale(member: PresentationNode, size: Size, pass: Pass): Size {
  const scaled = (each: PresentationNode) =>
    ['custScaleX', 'custScaleY'].some(name => attr(child(each.stored, 'prSet'), name) !== '');
  if (!member.children.some(scaled)) return { w: 1, h: 1 };
  if (member.algorithm === 'lin') return lineScale(member, size, pass);
  if (member.algorithm !== 'composite') return { w: 1, h: 1 };
  pass.values.apply(member, size);
  pass.values.apply(member, size);
  const boxes = member.children.map(each => boxFrom(type => pass.values.get(each, type), size));
  const plain = boundsOf(boxes);
  const changed = boundsOf(boxes.map((box, at) => resized(member.children[at]!, box)));
  return { w: changed.w / plain.w || 1, h: changed.h / plain.h || 1 };
}

/** A line within another is as broad as its broadest member. */
function lineScale(line: PresentationNode, room: Size, pass: Pass): Size {
  const isAcross = !['fromT', 'fromB'].includes(line.parameters.linDir ?? 'fromL');
  const side = isAcross ? 'h' : 'w';
  // One that grows with its members is as wide as they are anyway.
  const isFollowing = side === 'w' && growsWithMembers(line);
  if (isFollowing || pass.values.get(line, side) === undefined) return { w: 1, h: 1 };
  pass.values.apply(line, room);
  pass.values.apply(line, room);
  const sizes = line.children.map(each => sizeOf(each, room, pass)[side]);
  const plain = sizes.map((size, at) => size / handScale(line.children[at]!)[side]);
  return { w: 1, h: 1, [side]: Math.max(...sizes) / Math.max(...plain) || 1 };
}

/** Whether a rule lets a line, or one within it, become as wide as its members. */
export function growsWithMembers(node: PresentationNode): boolean {
  if (node.algorithm !== 'lin') return false;
  const grows = node.rules.some(rule => attr(rule, 'type') === 'w' && attr(rule, 'val') === 'INF');
  return grows || node.children.some(growsWithMembers);
}

/** A box resized and moved as somebody did it by hand. */
export const byHand = (node: PresentationNode, box: Box): Box => moved(node, resized(node, box));

function resized(node: PresentationNode, box: Box): Box {
  const scale = handScale(node);
  const [w, h] = [box.w * scale.w, box.h * scale.h];
  return { x: box.x + (box.w - w) / 2, y: box.y + (box.h - h) / 2, w, h };
}

/** By how much somebody made a shape larger than its layout did. */
export function handScale(node: PresentationNode): Size {
  const stored = child(node.stored, 'prSet');
  const share = (name: string) => numberAttr(stored, name, 100_000) / 100_000 || 1;
  return { w: share('custScaleX'), h: share('custScaleY') };
}

/** The part of a room that a label takes, after the shape that it belongs to was resized and moved by hand. */
export function besideChanged(label: Box, shape: PresentationNode, changed: Box): Box {
  const scale = handScale(shape);
  const still = moved(shape, { x: 0, y: 0, w: changed.w, h: changed.h });
  const [w, h] = [changed.w / scale.w, changed.h / scale.h];
  const plain = {
    x: changed.x - still.x + (changed.w - w) / 2,
    y: changed.y - still.y + (changed.h - h) / 2,
  };
  return {
    x: changed.x + (label.x - plain.x) * scale.w,
    y: changed.y + (label.y - plain.y) * scale.h,
    w: label.w * scale.w,
    h: label.h * scale.h,
  };
}

/** A box moved as somebody did it by hand. */
export function moved(node: PresentationNode, box: Box): Box {
  const shift = shiftOf(node, box);
  return { ...box, x: box.x + shift.w, y: box.y + shift.h };
}

/**
 * How far somebody moved a shape across and down. One part is stored as a share of the size that the layout gave it, the
 * other of what stands beside it in its line; that is the shape itself where nothing does.
 */
export function shiftOf(node: PresentationNode, size: Size, beside: Partial<Size> = {}): Size {
  const stored = child(node.stored, 'prSet');
  const scale = handScale(node);
  const share = (name: string) => numberAttr(stored, name, 0) / 100_000;
  const along = (side: 'w' | 'h', axis: 'X' | 'Y') => {
    const own = size[side] / scale[side];
    return share(`custLinFact${axis}`) * own + share(`custLinFactNeighbor${axis}`) * (beside[side] ?? own);
  };
  return { w: along('w', 'X'), h: along('h', 'Y') };
}

/** The height that a member's own members take at a width; the width where nothing tells. */
export function contentHeight(member: PresentationNode, width: number, pass: Pass): number {
  if (pass.values.get(member, 'h') !== undefined) return sizeOf(member, { w: width, h: width }, pass).h;
  const room = { w: width, h: width };
  pass.values.apply(member, room);
  pass.values.apply(member, room);
  const boxes = member.children.map(each => boxFrom(type => pass.values.get(each, type), room));
  return member.algorithm === 'composite' && boxes.length > 0 ? boundsOf(boxes).h : width;
}
