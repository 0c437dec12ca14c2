// Measures and declarations of older (VML) shapes.
import { remembered } from '#core/lists/remembered.ts';
import { attr, attrIfAny, type XmlNode } from '#core/xml/node.ts';
import { emuPerPoint, pointsByUnit } from '#types/units.ts';

const vmlPoints: Readonly<Record<string, number>> = {
  ...pointsByUnit,
  emu: 1 / emuPerPoint,
  '': 0.75,
};

/** A length in points; a bare number counts pixels. */
export function vmlLength(text: string | undefined): number | undefined {
  const found = /^\s*([-+]?(?:\d+\.?\d*|\.\d+))\s*([a-z]*)\s*$/i.exec(text ?? '');
  const unit = found && vmlPoints[found[2]!.toLowerCase()];
  return unit ? Number(found![1]) * unit : undefined;
}

/** A bare number, as members of groups are measured in their group's units. */
export function vmlNumber(text: string | undefined): number | undefined {
  const value = Number.parseFloat(text ?? '');
  return Number.isFinite(value) ? value : undefined;
}

const none: ReadonlyMap<string, string> = new Map();
const declarationsOf = remembered(
  (shape: XmlNode): ReadonlyMap<string, string> =>
    new Map(
      attr(shape, 'style')
        .split(';')
        .map(each => [each, each.indexOf(':')] as const)
        .filter(([, colon]) => colon > 0)
        .map(([each, colon]) => [each.slice(0, colon).trim().toLowerCase(), each.slice(colon + 1).trim()]),
    ),
);

/** A shape's style declarations by lower-cased name; a later one of the same name wins. */
export function vmlStyleOf(shape: XmlNode | undefined): ReadonlyMap<string, string> {
  if (shape === undefined || attrIfAny(shape, 'style') === undefined) return none;
  return declarationsOf(shape);
}

/** A turn in degrees; fixed-point degrees carry an "fd". */
export function vmlRotation(text: string | undefined): number {
  const value = Number.parseFloat(text ?? '0') || 0;
  return /fd\s*$/i.test(text ?? '') ? value / 65536 : value;
}

/** Two numbers over their defaults, each of which may be left out; the defaults when one can't be read. */
export function numberPair(
  value: string | undefined,
  fallback: readonly [number, number],
): readonly [number, number] {
  if (!value?.trim()) return fallback;
  const parts = value.split(',');
  const pair = [0, 1].map(at => {
    const part = parts[at]?.trim() ?? '';
    return part === '' ? fallback[at]! : Number(part);
  }) as [number, number];
  return pair.every(Number.isFinite) ? pair : fallback;
}

/** A share as a decimal, a percentage or 65536ths with an "f". */
export function vmlFraction(text: string | undefined): number | undefined {
  const trimmed = text?.trim() ?? '';
  const value = Number.parseFloat(trimmed);
  if (!Number.isFinite(value)) return undefined;
  if (/f$/i.test(trimmed)) return value / 65536;
  return trimmed.endsWith('%') ? value / 100 : value;
}

/** Whether a flag attribute is on; `missing` where the attribute isn't there. */
export function vmlFlag(shape: XmlNode | undefined, name: string, missing: boolean): boolean {
  const value = attrIfAny(shape, name)?.trim().toLowerCase();
  return value === undefined || value === '' ? missing : !['f', 'false', '0', 'no', 'off'].includes(value);
}
