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

/** The number in the stack, counted away from the text; 0 for what has none. */
export const olderLayer = (shape: LosslessNode): number =>
  Math.abs(Number.parseInt(vmlStyle(shape).get('z-index') ?? '', 10)) || 0;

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
  const depth = olderLayer(shape) || 1;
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

/** In front of all the others, whose numbers are given, or behind them. */
export function stackOlder(shape: LosslessNode, to: 'front' | 'back', layers: readonly number[]): void {
  const isBehindText = vmlStyle(shape).get('z-index')?.startsWith('-') === true;
  const isFarthest = (to === 'front') !== isBehindText;
  const depth = isFarthest ? Math.max(0, ...layers) + 1 : Math.max(1, Math.min(...layers) - 1);
  setVmlStyle(shape, { 'z-index': String(isBehindText ? -depth : depth) });
}
