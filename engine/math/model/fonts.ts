// The font of an equation's text, from the run properties of a Word document or of DrawingML.
import { attrIfAny, booleanAttr, child, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { MathFont } from './math-node.ts';

/** The properties of a run or of a structure's own signs; `normal` tells words from formulas. */
export type FontOf = (properties: XmlNode | undefined, normal: boolean) => MathFont;

/** Formulas name a typeface of their own; its letters are those of this text face. */
const mathFamily = 'Cambria Math';

const isMathFace = (family: string | undefined): boolean => family !== undefined && /math/i.test(family);

/** For text that states none, its size in points and the family of its words. */
export function defaultFont(size: number, textFamily: string): FontOf {
  return (properties, normal) => {
    const named =
      attrIfAny(child(properties, 'latin'), 'typeface') ?? attrIfAny(child(properties, 'rFonts'), 'ascii');
    const words = named === undefined || isMathFace(named) ? textFamily : named;
    const color = attrIfAny(child(properties, 'color'), 'val');
    return {
      size: sizeOf(properties) ?? size,
      family: normal ? words : isMathFace(named) ? named! : mathFamily,
      italic: false,
      bold: normal && isBold(properties),
      ...(color && /^[\dA-F]{6}$/i.test(color) && { color: `#${color}` }),
    };
  };
}

/** Hundredths of a point as an attribute, or half points as an element. */
function sizeOf(properties: XmlNode | undefined): number | undefined {
  const hundredths = numberAttr(properties, 'sz');
  const halves = numberAttr(child(properties, 'sz'), 'val');
  const size = hundredths !== undefined ? hundredths / 100 : halves !== undefined ? halves / 2 : undefined;
  return size !== undefined && size > 0 ? size : undefined;
}

function isBold(properties: XmlNode | undefined): boolean {
  const stated = booleanAttr(properties, 'b');
  if (stated !== undefined) return stated;
  const element = child(properties, 'b');
  return element !== undefined && (booleanAttr(element, 'val') ?? true);
}
