// The shapes and pictures of a grouped drawing, nested groups opened, each with its copy for older programs.
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { numberOf } from '#docx/edit/objects/stored-numbers.ts';
import { vmlShapeNames } from '#docx/read/drawings/vml/groups.ts';

/** A group with the one that stands for it in the older markup. */
export interface GroupLevel {
  readonly group: LosslessNode;
  readonly vml: LosslessNode | undefined;
}

export interface LevelMember {
  /** A shape, a picture, a frame or a group. */
  readonly node: LosslessNode;
  readonly vml: LosslessNode | undefined;
}

export interface GroupMember extends LevelMember {
  /** The groups around it, the innermost first. */
  readonly levels: readonly GroupLevel[];
}

const drawn = new Set(['wsp', 'pic', 'graphicFrame', 'grpSp', 'wgp', 'wpc']);
const older = new Set('shape rect roundrect oval line polyline arc curve image group'.split(' '));

export const isGroup = (node: LosslessNode | undefined): node is LosslessNode =>
  node !== undefined && /^(?:wgp|grpSp|wpc)$/.test(localName(node));

/** What a group holds itself. The older markup pairs up with it only where it has as many shapes. */
export function levelMembers({ group, vml }: GroupLevel): LevelMember[] {
  const nodes = elements(group).filter(each => drawn.has(localName(each)));
  const shapes = vml
    ? elements(vml).filter(each => each.name.startsWith('v:') && older.has(localName(each)))
    : [];
  const isPaired = shapes.length === nodes.length;
  return nodes.map((node, at) => ({ node, vml: isPaired ? shapes[at] : undefined }));
}

/** All members in the order in which the pages number them: back to front. */
export function groupMembers(level: GroupLevel, around: readonly GroupLevel[] = []): GroupMember[] {
  const levels = [level, ...around];
  return levelMembers(level).flatMap(member => {
    if (!isGroup(member.node)) return [{ ...member, levels }];
    const vml = member.vml && hasLocalName(member.vml, 'group') ? member.vml : undefined;
    return groupMembers({ group: member.node, vml }, levels);
  });
}

/** The same of a group that only the older markup has; nothing in a shape that is none. */
export const olderMembers = (group: LosslessNode): readonly LosslessNode[] =>
  hasLocalName(group, 'group')
    ? elements(group)
        .filter(each => vmlShapeNames.has(localName(each)))
        .flatMap(each => (hasLocalName(each, 'group') ? olderMembers(each) : [each]))
    : [];

/** The transform of a member or of a group: in its own properties, or beside them. */
export const transformOf = (node: LosslessNode): LosslessNode | undefined =>
  first(first(node, 'grpSpPr') ?? first(node, 'spPr'), 'xfrm') ?? first(node, 'xfrm');

export interface Scale {
  readonly x: number;
  readonly y: number;
}

/** How many of the drawing's own units one of a group's makes, through all groups from this one outwards. */
export function scaleOf(levels: readonly GroupLevel[]): Scale {
  return levels.reduce(
    (scale, { group }) => {
      const transform = transformOf(group);
      const [own, inner] = [first(transform, 'ext'), first(transform, 'chExt')];
      const share = (side: 'cx' | 'cy') =>
        numberOf(own, side) / (numberOf(inner, side) || numberOf(own, side)) || 1;
      return { x: scale.x * share('cx'), y: scale.y * share('cy') };
    },
    { x: 1, y: 1 },
  );
}
