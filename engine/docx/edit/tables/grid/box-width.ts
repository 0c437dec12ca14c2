// How wide the text of a text box or shape may be.
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { scaleOf, transformOf } from '#docx/edit/objects/groups/members.ts';
import { numberOf } from '#docx/edit/objects/stored-numbers.ts';
import { vmlStyle } from '#docx/edit/objects/vml-style.ts';
import { vmlLength } from '#shapes/older/style.ts';
import { emuPerPoint } from '#types/units.ts';

/** What a box keeps free at each side unless it says otherwise. */
const usualMargin = 7.2;

/** In points; nothing where the open text is in no box. */
export function boxWidthOf({ bodyPath }: WordEditingDocument): number | undefined {
  const at = bodyPath.findLastIndex(each => hasLocalName(each, 'txbxContent'));
  if (at < 0) return undefined;
  const around = bodyPath.slice(0, at);
  const shape = around.findLast(each => hasLocalName(each, 'wsp'));
  return shape ? shapeWidth(shape, around) : olderWidth(around);
}

function shapeWidth(shape: LosslessNode, around: readonly LosslessNode[]): number | undefined {
  const groups = around
    .filter(each => hasLocalName(each, 'wgp') || hasLocalName(each, 'grpSp'))
    .map(group => ({ group, vml: undefined }));
  const position = around.findLast(each => hasLocalName(each, 'anchor') || hasLocalName(each, 'inline'));
  const size = first(transformOf(shape), 'ext') ?? first(position, 'extent');
  const scale = scaleOf(groups);
  const body = first(shape, 'bodyPr');
  // Lines of turned text run along the height.
  const isTurned = /vert/.test(attribute(body, 'vert') ?? '');
  const full = isTurned ? numberOf(size, 'cy') * scale.y : numberOf(size, 'cx') * scale.x;
  const margins = (isTurned ? ['tIns', 'bIns'] : ['lIns', 'rIns']).map(name =>
    attribute(body, name) === undefined ? usualMargin : numberOf(body, name) / emuPerPoint,
  );
  const width = full / emuPerPoint - margins[0]! - margins[1]!;
  return full > 0 ? Math.max(1, width) : undefined;
}

/** Members of older groups count in their group's own units. */
function olderWidth(around: readonly LosslessNode[]): number | undefined {
  if (around.some(each => hasLocalName(each, 'group'))) return undefined;
  const [shape, box] = around.slice(-2);
  const width = shape && vmlLength(vmlStyle(shape).get('width'));
  const inset = attribute(box, 'inset')?.split(',') ?? [];
  const margin = (at: number) => vmlLength(inset[at]) ?? usualMargin;
  return width && Math.max(1, width - margin(0) - margin(2));
}
