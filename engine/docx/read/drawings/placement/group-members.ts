// The shapes and pictures of a drawn group, nested groups opened, each placed in the drawing's frame.
import { attr, attrIfAny, child, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { MemberFrame } from '#docx/model/drawing.ts';
import { isOff } from '#docx/read/markup.ts';
import { emuPerPoint } from '#types/units.ts';
import { type Frame, frameCenter, type GroupTurn, inGroupTransforms, type Turn } from './group-turns.ts';

export interface GroupMember {
  /** A `pic`, `wsp` or graphic frame. */
  readonly node: XmlNode;
  /** Its place among all members, back to front. */
  readonly order: number;
  readonly frame: MemberFrame;
  /** The groups that hold it, the innermost first. */
  readonly groups: readonly XmlNode[];
}

interface Space {
  readonly offset: readonly [number, number];
  readonly origin: readonly [number, number];
  readonly scale: readonly [number, number];
  readonly turns: readonly GroupTurn[];
  readonly groups: readonly XmlNode[];
}

export const isGroup = (node: XmlNode): boolean =>
  node.name === 'wgp' || node.name === 'grpSp' || node.name === 'wpc';
const MEMBERS = new Set(['pic', 'wsp', 'graphicFrame']);

/** The properties that hold a member's own transform. */
function memberProperties(node: XmlNode): XmlNode | undefined {
  return child(node, 'spPr') ?? child(node, 'grpSpPr');
}

/** What an `xfrm` says of a shape's own turn. */
export function transformTurn(xfrm: XmlNode | undefined): Turn {
  const flag = (name: string) => {
    const value = attrIfAny(xfrm, name);
    return value !== undefined && !isOff(value);
  };
  return { rotation: numberAttr(xfrm, 'rot', 0) / 60000, flipH: flag('flipH'), flipV: flag('flipV') };
}

/** The members of the drawing's groups; `width` and `height` are its frame in points. */
export function groupMembers(groups: readonly XmlNode[], width: number, height: number): GroupMember[] {
  const members: GroupMember[] = [];
  for (const group of groups) {
    const space = spaceOf(group, [0, 0, width, height], undefined);
    if (space) collect(group, space, members);
  }
  return members;
}

function collect(group: XmlNode, space: Space, members: GroupMember[]): void {
  for (const node of group.children) {
    if (!isGroup(node) && !MEMBERS.has(node.name)) continue;
    const xfrm = child(memberProperties(node), 'xfrm') ?? child(node, 'xfrm');
    const frame = inSpace(xfrm, space);
    if (isGroup(node)) {
      const inner = frame && spaceOf(node, frame, space);
      if (inner) collect(node, inner, members);
      continue;
    }
    const order = members.length;
    const turned = inGroupTransforms(space.turns, frame ?? [0, 0, 0, 0], transformTurn(xfrm));
    const [x, y, width, height] = turned.frame;
    const { rotation, flipH, flipV } = turned;
    members.push({
      node,
      order,
      frame: { x, y, width, height, rotation, flipH, flipV },
      groups: space.groups,
    });
  }
}

/** How a group's own coordinates lie in the drawing's frame. */
function spaceOf(group: XmlNode, frame: Frame, outer: Space | undefined): Space | undefined {
  const xfrm = child(child(group, 'grpSpPr'), 'xfrm');
  const extent = child(xfrm, 'chExt') ?? child(xfrm, 'ext');
  const origin = child(xfrm, 'chOff');
  const width = numberAttr(extent, 'cx', frame[2] * emuPerPoint);
  const height = numberAttr(extent, 'cy', frame[3] * emuPerPoint);
  const turn = transformTurn(xfrm);
  const turns = turn.rotation !== 0 || turn.flipH || turn.flipV;
  return {
    offset: [frame[0], frame[1]],
    origin: [numberAttr(origin, 'x', 0), numberAttr(origin, 'y', 0)],
    // A group without extent in one direction holds lines; they keep their size in the other one.
    scale: [width > 0 ? frame[2] / width : 1 / emuPerPoint, height > 0 ? frame[3] / height : 1 / emuPerPoint],
    turns: [...(turns ? [{ ...turn, center: frameCenter(frame) }] : []), ...(outer?.turns ?? [])],
    groups: [group, ...(outer?.groups ?? [])],
  };
}

function inSpace(xfrm: XmlNode | undefined, space: Space): Frame | undefined {
  const offset = child(xfrm, 'off');
  const extent = child(xfrm, 'ext');
  if (!offset || !extent) return undefined;
  return [
    space.offset[0] + (numberAttr(offset, 'x', 0) - space.origin[0]) * space.scale[0],
    space.offset[1] + (numberAttr(offset, 'y', 0) - space.origin[1]) * space.scale[1],
    numberAttr(extent, 'cx', 0) * space.scale[0],
    numberAttr(extent, 'cy', 0) * space.scale[1],
  ];
}

const FILL_NAMES = new Set(['noFill', 'solidFill', 'gradFill', 'blipFill', 'pattFill']);

/** A member's properties with the fill of its nearest filled group in the place where it asks for it. */
export function groupFilledProperties(
  properties: XmlNode | undefined,
  groups: readonly XmlNode[],
): XmlNode | undefined {
  if (!properties || !child(properties, 'grpFill')) return properties;
  const fills = groups.map(group =>
    child(group, 'grpSpPr')?.children.find(each => FILL_NAMES.has(each.name)),
  );
  const fill = fills.find(each => each !== undefined) ?? {
    name: 'noFill',
    attributes: {},
    children: [],
    text: '',
  };
  return {
    ...properties,
    children: properties.children.map(each => (each.name === 'grpFill' ? fill : each)),
  };
}

/** Whether a text box heads or continues a chain that text flows through. */
export function textBoxChain(shape: XmlNode): { readonly id: string; readonly seq: number } | undefined {
  const whole = (text: string) => (/^\s*\d+\s*$/.test(text) ? Number(text) : undefined);
  const linked = child(shape, 'linkedTxbx');
  if (linked) {
    const id = whole(attr(linked, 'id'));
    const seq = whole(attr(linked, 'seq')) ?? 0;
    return id !== undefined && seq > 0 ? { id: String(id), seq } : undefined;
  }
  const id = whole(attr(child(shape, 'txbx'), 'id'));
  return id === undefined ? undefined : { id: String(id), seq: 0 };
}
