// How text runs around a shape that is stored in the older markup alone, and what it lies over.
import { create, opened } from '#core/lossless/edit.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { TextWrap } from '#docx/edit/objects/place/frame-changes.ts';
import { putVmlInLine, setVmlStyle, vmlPoints, vmlStyle } from '#docx/edit/objects/vml-style.ts';

const wordNamespace = 'urn:schemas-microsoft-com:office:word';
const types: Partial<Record<TextWrap, string>> = {
  square: 'square',
  tight: 'tight',
  through: 'through',
  topAndBottom: 'topAndBottom',
};

const depthOf = (shape: LosslessNode) =>
  Math.abs(Number.parseInt(vmlStyle(shape).get('z-index') ?? '', 10)) || 1;

/** `at` is where a shape goes that leaves the line. */
export function wrapOlder(
  shape: LosslessNode,
  wrap: TextWrap,
  at: { readonly x: number; readonly y: number },
): void {
  if (wrap === 'inline') {
    putVmlInLine(shape);
    return;
  }
  const depth = depthOf(shape);
  if (vmlStyle(shape).get('position') !== 'absolute')
    setVmlStyle(shape, {
      position: 'absolute',
      'margin-left': vmlPoints(at.x),
      'margin-top': vmlPoints(at.y),
    });
  setVmlStyle(shape, { 'z-index': String(wrap === 'behind' ? -depth : depth) });
  const kept = shape.children.filter(each => typeof each === 'string' || !hasLocalName(each, 'wrap'));
  const type = types[wrap];
  const made = type && create('w10:wrap', { 'xmlns:w10': wordNamespace, type });
  opened(shape).children = made ? [...kept, made] : kept;
}

/** In front of the usual layers, or below them. */
export function stackOlder(shape: LosslessNode, to: 'front' | 'back'): void {
  const isBehind = vmlStyle(shape).get('z-index')?.startsWith('-') === true;
  const depth = to === 'front' ? 251700000 : 1;
  setVmlStyle(shape, { 'z-index': String(isBehind ? -depth : depth) });
}
