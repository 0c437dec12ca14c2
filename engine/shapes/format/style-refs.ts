// Writes the theme's styles that a shape refers to.
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';

/** A color of a style reference: a slot of the theme, or six hexadecimal digits. */
export interface StyleRefColor {
  readonly scheme?: string;
  readonly srgb?: string;
  readonly transforms?: readonly { readonly name: string; readonly val: number }[];
}

export interface ShapeStyleRefs {
  readonly line: { readonly idx: number; readonly color: StyleRefColor };
  readonly fill: { readonly idx: number; readonly color: StyleRefColor };
  readonly effect: { readonly idx: number; readonly color: StyleRefColor };
  readonly font: { readonly idx: 'major' | 'minor' | 'none'; readonly color: StyleRefColor | null };
}

/** Has a shape follow these styles; null has it follow none. */
export function writeStyleRefs(shape: LosslessNode, refs: ShapeStyleRefs | null): void {
  if (refs === null) removeChildren(shape, 'style');
  else setChild(shape, styleElement(refs, sameNamespace(shape, 'style')));
}

/** The style of a shape; documents other than slides give it a prefix of their own. */
export function styleElement({ line, fill, effect, font }: ShapeStyleRefs, name = 'p:style'): LosslessNode {
  const reference = (name: string, idx: number | string, color: StyleRefColor | null) =>
    create(`a:${name}`, { idx }, color ? [colorElement(color)] : []);
  return create(name, {}, [
    reference('lnRef', line.idx, line.color),
    reference('fillRef', fill.idx, fill.color),
    reference('effectRef', effect.idx, effect.color),
    reference('fontRef', font.idx, font.color),
  ]);
}

function colorElement({ scheme, srgb = '000000', transforms = [] }: StyleRefColor): LosslessNode {
  const steps = transforms.map(({ name, val }) => create(`a:${name}`, { val: Math.round(val) }));
  return scheme === undefined
    ? create('a:srgbClr', { val: srgb.toUpperCase() }, steps)
    : create('a:schemeClr', { val: scheme }, steps);
}
