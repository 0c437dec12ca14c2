// Which older shapes are drawn as objects of their own, and where the members of their groups stand.
import { attr, attrIfAny, child, descendants, type XmlNode } from '#core/xml/node.ts';
import {
  type Frame,
  frameCenter,
  fullCircle,
  type GroupTurn,
  type Turn,
} from '#docx/read/drawings/placement/group-turns.ts';
import { vmlGeometry, vmlLineBox, vmlPolyline } from '#shapes/older/geometry.ts';
import { numberPair, vmlLength, vmlNumber, vmlStyleOf } from '#shapes/older/style.ts';
import { turnOfOlder } from '#shapes/older/turn.ts';
import { vmlShapetype } from './shapetypes.ts';

const vmlTextBoxShapeNames: ReadonlySet<string> = new Set(['shape', 'rect', 'roundrect', 'oval']);
const vmlDrawnShapeNames: ReadonlySet<string> = new Set([...vmlTextBoxShapeNames, 'line']);
export const vmlShapeNames: ReadonlySet<string> = new Set([...vmlDrawnShapeNames, 'polyline', 'group']);

export interface GroupPlacement extends Turn {
  readonly frame: Frame;
}

/** The space in which a group's members are measured. */
export interface VmlGroupSpace {
  readonly offset: readonly [number, number];
  readonly origin: readonly [number, number];
  /** Points for each of the group's units. */
  readonly scale: readonly [number, number];
  /** The groups that turn or mirror, the innermost first. */
  readonly transforms: readonly GroupTurn[];
  /** The groups around a member, the outermost first. */
  readonly groups: readonly GroupPlacement[];
}

export interface PlacedMember {
  readonly shape: XmlNode;
  readonly space: VmlGroupSpace;
}

/** A shape's own turn and mirroring. */
export const vmlTurn = (shape: XmlNode): Turn => turnOfOlder(vmlStyleOf(shape));

/** A group's space, for its frame in points; nothing for a group without room. */
function vmlGroupSpace(
  group: XmlNode,
  frame: Frame,
  outer: readonly GroupTurn[] = [],
  parents: readonly GroupPlacement[] = [],
): VmlGroupSpace | undefined {
  const [width, height] = numberPair(attrIfAny(group, 'coordsize'), [1000, 1000]);
  if (width <= 0 || height <= 0 || frame[2] <= 0 || frame[3] <= 0) return undefined;
  const turn = vmlTurn(group);
  const turns = turn.rotation !== 0 || turn.flipH || turn.flipV;
  return {
    offset: [frame[0], frame[1]],
    origin: numberPair(attrIfAny(group, 'coordorigin'), [0, 0]),
    scale: [frame[2] / width, frame[3] / height],
    transforms: turns ? [{ ...turn, center: frameCenter(frame) }, ...outer] : outer,
    groups: [...parents, { ...turn, rotation: fullCircle(turn.rotation), frame }],
  };
}

/** A frame in a group's units as points. */
export function inGroupSpace([x, y, width, height]: Frame, space: VmlGroupSpace): Frame {
  const { offset, origin, scale } = space;
  return [
    offset[0] + (x - origin[0]) * scale[0],
    offset[1] + (y - origin[1]) * scale[1],
    width * scale[0],
    height * scale[1],
  ];
}

/** The frame that a style gives, each length read by `length`. */
export function vmlFrame(
  shape: XmlNode,
  length: (text: string | undefined) => number | undefined,
  names: readonly [string, string] = ['left', 'top'],
): Frame {
  const styles = vmlStyleOf(shape);
  const of = (name: string) => length(styles.get(name)) ?? 0;
  return [of(names[0]), of(names[1]), of('width'), of('height')];
}

/** A top-level shape stands at its margins. */
export const vmlOuterFrame = (shape: XmlNode): Frame =>
  vmlFrame(shape, vmlLength, ['margin-left', 'margin-top']);

/** The members of a drawn group, nested groups opened in their place. */
export function vmlPlacedGroupMembers(group: XmlNode, frame: Frame = vmlOuterFrame(group)): PlacedMember[] {
  const space = vmlGroupSpace(group, frame);
  return space ? membersIn(group, space) : [];
}

function membersIn(group: XmlNode, space: VmlGroupSpace): PlacedMember[] {
  return group.children.flatMap(shape => {
    if (!vmlShapeNames.has(shape.name)) return [];
    if (shape.name !== 'group') return [{ shape, space }];
    const frame = inGroupSpace(vmlFrame(shape, vmlNumber), space);
    const inner = vmlGroupSpace(shape, frame, space.transforms, space.groups);
    return inner ? membersIn(shape, inner) : [];
  });
}

const textBoxContent = (shape: XmlNode) => child(child(shape, 'textbox'), 'txbxContent');

export const hasVmlTextBox = (shape: XmlNode): boolean =>
  vmlTextBoxShapeNames.has(shape.name) && textBoxContent(shape) !== undefined;

function vmlIsTextPath(shape: XmlNode, shapetype: XmlNode | undefined): boolean {
  const path = child(shape, 'textpath') ?? child(shapetype, 'textpath');
  return path !== undefined && Boolean(attr(child(shape, 'textpath'), 'string') || child(shape, 'textpath'));
}

/** Whether a shape without text draws itself. `root` is the part that may define its type. */
function vmlDrawsWithoutText(shape: XmlNode, pict: XmlNode, root: XmlNode): boolean {
  if (shape.name === 'group') return vmlGroupDraws(shape, pict, root);
  if (descendants(shape, 'imagedata').length > 0) return false;
  if (shape.name === 'polyline') return vmlPolyline(shape, vmlLength) !== undefined;
  if (!vmlDrawnShapeNames.has(shape.name)) return false;
  const shapetype = vmlShapetype(shape, pict, root);
  if (vmlIsTextPath(shape, shapetype) || !vmlGeometry(shape, shapetype)) return false;
  if (shape.name === 'line') {
    const box = vmlLineBox(shape, vmlLength);
    return box !== undefined && box.width + box.height > 0;
  }
  // Level and upright lines have no height or no width.
  const [, , width, height] = vmlFrame(shape, vmlLength);
  return width > 0 || height > 0;
}

/** Whether a group is drawn as its shapes: those of its members that can be drawn. */
const vmlGroupDraws = (group: XmlNode, pict: XmlNode, root: XmlNode): boolean =>
  vmlPlacedGroupMembers(group).some(({ shape }) => vmlMemberDraws(shape, pict, root));

export function vmlMemberDraws(member: XmlNode, pict: XmlNode, root: XmlNode): boolean {
  if (descendants(member, 'imagedata').length > 0) return true;
  if (!hasVmlTextBox(member)) return vmlDrawsWithoutText(member, pict, root);
  const [, , width, height] = vmlFrame(member, vmlNumber);
  return width > 0 && height > 0;
}

/**
 * The shapes of a picture element that are laid out as objects of their own; none where its text then stands in the
 * paragraph.
 */
export function vmlTextBoxShapes(pict: XmlNode, root: XmlNode): readonly XmlNode[] {
  const textBoxes = pict.children.filter(hasVmlTextBox);
  const isSized = (shape: XmlNode) => {
    const [, , width, height] = vmlFrame(shape, vmlLength);
    return width > 0 && height > 0;
  };
  const shapes = pict.children.filter(each => vmlShapeNames.has(each.name));
  const drawn = shapes.filter(each => textBoxes.includes(each) || vmlDrawsWithoutText(each, pict, root));
  const inGroups = drawn
    .filter(each => each.name === 'group')
    .reduce((count, group) => count + descendants(group, 'textbox').length, 0);
  const placed = textBoxes.length + inGroups;
  if (!textBoxes.every(isSized) || placed < descendants(pict, 'textbox').length) return [];
  return drawn;
}
