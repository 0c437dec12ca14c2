// Values that DrawingML writes in ways of its own.
import { attrIfAny, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { RelativeRect } from './paint.ts';

/** The insets of a rectangle element (`srcRect`, `fillRect`, `tileRect` …) as fractions. */
export function readRelativeRect(rect: XmlNode): RelativeRect {
  return {
    left: percentAttr(rect, 'l') ?? 0,
    top: percentAttr(rect, 't') ?? 0,
    right: percentAttr(rect, 'r') ?? 0,
    bottom: percentAttr(rect, 'b') ?? 0,
  };
}

/** A percentage as a fraction, in either of its forms: `50000` or `50%`. */
export function percentAttr(node: XmlNode | undefined, name: string): number | undefined {
  const text = attrIfAny(node, name)?.trim();
  if (text?.endsWith('%')) {
    const percent = Number.parseFloat(text);
    return Number.isFinite(percent) ? percent / 100 : undefined;
  }
  const value = numberAttr(node, name);
  return value === undefined ? undefined : value / 100_000;
}

/** The text when it is one of the values, else nothing. */
export function oneOf<Value extends string>(
  text: string | undefined,
  values: readonly Value[],
): Value | undefined {
  return values.find(each => each === text);
}
