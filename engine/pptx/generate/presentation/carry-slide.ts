// Brings a slide onto another layout. Placeholders go to their slots by themselves; what else lies on the slide keeps to
// the area that the new layout has for content.
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { placeholderOf } from '#pptx/edit/shapes/edit-shape.ts';
import { type Bounds, boundsAround } from '#pptx/generate/layout-fit/bounds.ts';
import {
  calculateContentAreaRemapping,
  transformSingleShape,
} from '#pptx/generate/layout-fit/carry-content.ts';
import { frameOf } from '#pptx/generate/layout-fit/content-area.ts';

const shapeNames = new Set(['sp', 'pic', 'graphicFrame', 'grpSp', 'cxnSp', 'AlternateContent']);

const isFree = (shape: LosslessNode) =>
  shapeNames.has(localName(shape)) && placeholderOf(shape) === undefined;

const treeOf = (slide: LosslessNode) => first(first(first(slide), 'cSld'), 'spTree');

/** The slide's text with its free content in another area; what fits there already stays where it is. */
export function carryContent(text: string, area: Bounds): string {
  const slide = parseLossless(text);
  const tree = treeOf(slide);
  const free = tree ? elements(tree).filter(isFree) : [];
  const content = boundsAround(free.flatMap(shape => frameOf(shape) ?? []));
  if (!tree || !content || isWithin(content, area)) return text;
  const transform = calculateContentAreaRemapping(content, area, { horizontal: 'center', vertical: 'top' });
  if (!transform) return text;
  tree.children = tree.children.map(child =>
    typeof child !== 'string' && free.includes(child) ? transformSingleShape(child, transform) : child,
  );
  return serialize(slide);
}

const isWithin = (content: Bounds, area: Bounds) =>
  content.left >= area.left - 1 &&
  content.top >= area.top - 1 &&
  content.left + content.width <= area.left + area.width + 1 &&
  content.top + content.height <= area.top + area.height + 1;
