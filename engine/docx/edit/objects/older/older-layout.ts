// How text runs around a shape that is stored in the older markup alone, and what it lies over.
import { create, opened } from '#core/lossless/edit.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { TextWrap } from '#docx/edit/objects/place/frame-changes.ts';
import { putVmlInLine, setVmlStyle, vmlPoints, vmlStyle } from '#docx/edit/objects/vml-style.ts';
import { layerOf, zIndexOf } from '#docx/read/drawings/vml/placement.ts';

const wordNamespace = 'urn:schemas-microsoft-com:office:word';
const types: Partial<Record<TextWrap, string>> = {
  square: 'square',
  tight: 'tight',
  through: 'through',
  topAndBottom: 'topAndBottom',
};

/** Its number in the stack, as newer drawings count; 0 for what has none. */
export const layerOfOlder = (shape: LosslessNode): number =>
  layerOf(Number.parseInt(vmlStyle(shape).get('z-index') ?? '', 10) || 0);

/** Another number there. It stays on its side of the text. */
export function setOlderLayer(shape: LosslessNode, layer: number): void {
  const isBehind = vmlStyle(shape).get('z-index')?.startsWith('-') === true;
  setVmlStyle(shape, { 'z-index': String(zIndexOf(layer, isBehind)) });
}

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
  const layer = layerOfOlder(shape);
  if (vmlStyle(shape).get('position') !== 'absolute')
    setVmlStyle(shape, {
      position: 'absolute',
      'margin-left': vmlPoints(at.x),
      'margin-top': vmlPoints(at.y),
    });
  setVmlStyle(shape, { 'z-index': String(zIndexOf(layer, wrap === 'behind')) });
  const kept = shape.children.filter(each => typeof each === 'string' || !hasLocalName(each, 'wrap'));
  const type = types[wrap];
  const made = type && create('w10:wrap', { 'xmlns:w10': wordNamespace, type });
  opened(shape).children = made ? [...kept, made] : kept;
}
