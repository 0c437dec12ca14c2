// Small readers of WordprocessingML values that nearly every reader here uses.
import { attrIfAny, child, type XmlNode } from '#core/xml/node.ts';
import { pointsByUnit } from '#types/units.ts';

type Maybe = XmlNode | undefined;

/** Whether a switch element is on: present, and not switched off by its value. */
export function isOn(node: Maybe): boolean {
  return node !== undefined && !isOff(attrIfAny(node, 'val'));
}

/** Whether a boolean's text says no. */
export function isOff(value: string | undefined): boolean {
  if (value === undefined) return false;
  const text = value.toLowerCase();
  return text === '0' || text === 'false' || text === 'off';
}

/** What a switch below `properties` says; nothing where it doesn't stand. */
export function switchOf(properties: Maybe, name: string): boolean | undefined {
  const node = child(properties, name);
  return node === undefined ? undefined : isOn(node);
}

/** The `val` of a child element. */
export function valOf(properties: Maybe, name: string): string | undefined {
  return attrIfAny(child(properties, name), 'val');
}

/** A length that files may write as a bare number (of `unit` to a point) or with a unit of its own, in points. */
export function lengthIn(text: string | undefined, unitsPerPoint: number): number | undefined {
  if (text === undefined) return undefined;
  const found = /^\s*([-+]?(?:\d+\.?\d*|\.\d+))\s*(mm|cm|in|pt|pc|pi|px)?\s*$/i.exec(text);
  if (!found) return undefined;
  const value = Number(found[1]);
  const unit = found[2]?.toLowerCase();
  return unit === undefined ? value / unitsPerPoint : value * pointsByUnit[unit]!;
}

/** A length attribute in points; bare numbers are twentieths of a point. */
export function twips(node: Maybe, name: string): number | undefined {
  return lengthIn(attrIfAny(node, name), 20);
}

/** Six hexadecimal digits as `#rrggbb`, in the case they are written in; the fallback for anything else. */
export function hexColor(value: string | undefined): string | undefined;
export function hexColor(value: string | undefined, fallback: string): string;
export function hexColor(value: string | undefined, fallback?: string): string | undefined {
  return value !== undefined && /^#?[0-9a-f]{6}$/i.test(value) ? `#${value.replace('#', '')}` : fallback;
}
