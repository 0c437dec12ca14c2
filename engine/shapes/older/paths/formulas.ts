// The formulas by which a shape's path follows its adjustments and size.
import { attr, attrIfAny, child, children, type XmlNode } from '#core/xml/node.ts';
import { emuPerPoint } from '#types/units.ts';

/**
 * Computes the formulas that a path refers to. vmlFormulaContext evaluates them once, in document
 * order, and returns two lookups: one for formula results, one for adjustments. Whatever can't be
 * computed becomes undefined and passes on to the formulas that use it, so a reader of the path
 * can tell it from 0.
 */
export interface VmlFormulaValues {
  /** The shape's n-th formula; nothing when it can't be computed. */
  readonly formula: (n: number) => number | undefined;
  /**
   * An adjustment that is stated nowhere is 0; nothing comes back only for text that isn't a
   * finite number.
   */
  readonly adjust: (n: number) => number | undefined;
}

/**
 * Lengths are in points, as the conversions to pixels and EMU below expect.
 */
export interface VmlMetrics {
  readonly width: number;
  readonly height: number;
  readonly lineWidth?: number;
}

/**
 * Radians in one 65536th of a degree, the unit of angles in formulas: 90 degrees are 5898240.
 */
const DEGREE = Math.PI / 180 / 65536;

/** What a formula can do, by the names of the markup. */
export const formulaOperations: Readonly<Record<string, (a: number, b: number, c: number) => number>> = {
  val: a => a,
  sum: (a, b, c) => a + b - c,
  // An omitted divisor arrives as 0 and counts as 1, so "product 3 4" is 12.
  product: (a, b, c) => (a * b) / (c || 1),
  mid: (a, b) => (a + b) / 2,
  abs: a => Math.abs(a),
  min: (a, b) => Math.min(a, b),
  max: (a, b) => Math.max(a, b),
  if: (a, b, c) => (a > 0 ? b : c),
  // The length of a vector, not a remainder: 3, 4 and 0 give 5.
  mod: (a, b, c) => Math.hypot(a, b, c),
  sqrt: a => Math.sqrt(Math.max(0, a)),
  // The horizontal part comes first, the reverse of Math.atan2.
  atan2: (a, b) => Math.atan2(b, a) / DEGREE,
  sin: (a, b) => a * Math.sin(b * DEGREE),
  cos: (a, b) => a * Math.cos(b * DEGREE),
  tan: (a, b) => a * Math.tan(b * DEGREE),
  cosatan2: (a, b, c) => a * Math.cos(Math.atan2(c, b)),
  sinatan2: (a, b, c) => a * Math.sin(Math.atan2(c, b)),
  sumangle: (a, b, c) => a + (b - c) * 65536,
  // The height of an ellipse at a: for 3, 5 and 10 it is 10 * 0.8 = 8.
  ellipse: (a, b, c) => c * Math.sqrt(Math.max(0, 1 - (a / (b || 1)) ** 2)),
};

/** The values of a shape's formulas, its own or its type's. A formula may refer to earlier ones only. */
export function vmlFormulaContext(
  shape: XmlNode,
  shapetype: XmlNode | undefined,
  size: readonly [number, number],
  origin: readonly [number, number],
  metrics: VmlMetrics | undefined,
): VmlFormulaValues {
  // The shape's list replaces the type's as a whole; the two are never merged.
  const formulas = children(child(shape, 'formulas') ?? child(shapetype, 'formulas'), 'f');
  const own = attr(shape, 'adj').split(',');
  const usual = attr(shapetype, 'adj').split(',');
  const adjust = (n: number): number | undefined => {
    // Adjustments fall back one by one: "5,,7" over "1,2,3" gives 5, 2 and 7.
    const text = own[n]?.trim() || usual[n]?.trim() || '0';
    const value = Number(text);
    return Number.isFinite(value) ? value : undefined;
  };
  // Keys must be in lower case, because operands are lowered before the lookup.
  const named: Readonly<Record<string, number>> = {
    width: size[0],
    height: size[1],
    xcenter: origin[0] + size[0] / 2,
    ycenter: origin[1] + size[1] / 2,
    xlimo: 0,
    ylimo: 0,
    hasstroke: 1,
    hasfill: 1,
    pixellinewidth: ((metrics?.lineWidth ?? 0.75) * 4) / 3,
    pixelwidth: ((metrics?.width ?? 0) * 4) / 3,
    pixelheight: ((metrics?.height ?? 0) * 4) / 3,
    emuwidth: (metrics?.width ?? 0) * emuPerPoint,
    emuheight: (metrics?.height ?? 0) * emuPerPoint,
    emuwidth2: (metrics?.width ?? 0) * 6350,
    emuheight2: (metrics?.height ?? 0) * 6350,
  };
  const values: (number | undefined)[] = [];
  const operand = (text: string | undefined, before: number): number | undefined => {
    if (text === undefined) return 0;
    if (text.startsWith('@')) {
      const index = Number(text.slice(1));
      // Later formulas have no value yet, and a formula can't refer to itself.
      return index < before ? values[index] : undefined;
    }
    if (text.startsWith('#')) return adjust(Number(text.slice(1)));
    const value = named[text.toLowerCase()] ?? Number(text);
    return Number.isFinite(value) ? value : undefined;
  };
  for (const [index, formula] of formulas.entries()) {
    const [name = '', ...texts] = (attrIfAny(formula, 'eqn') ?? '').trim().split(/\s+/);
    const operation = Object.hasOwn(formulaOperations, name.toLowerCase())
      ? formulaOperations[name.toLowerCase()]
      : undefined;
    const [a, b, c] = [0, 1, 2].map(at => operand(texts[at], index));
    const known = a !== undefined && b !== undefined && c !== undefined;
    // Failed formulas keep their place, or the numbers behind @ would shift.
    values.push(known ? operation?.(a, b, c) : undefined);
  }
  return { formula: n => values[n], adjust };
}
