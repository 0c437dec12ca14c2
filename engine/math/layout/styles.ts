// Sizes and distances of formulas, in ems of the text that they belong to.
import type { MathFont, MathNode } from '#math/model/math-node.ts';
import type { MathBox } from './math-box.ts';

/** Of an equation on lines of its own, of fractions in it, within a line of text, and of scripts. */
export type MathStyle = 'display' | 'fraction' | 'text' | 'script' | 'scriptScript';

export const scriptStyle: Readonly<Record<MathStyle, MathStyle>> = {
  display: 'script',
  fraction: 'script',
  text: 'script',
  script: 'scriptScript',
  scriptScript: 'scriptScript',
};

/** Of the parts of a fraction. */
export const fractionStyle: Readonly<Record<MathStyle, MathStyle>> = {
  display: 'fraction',
  fraction: 'fraction',
  text: 'script',
  script: 'scriptScript',
  scriptScript: 'scriptScript',
};

const scales: Readonly<Record<MathStyle, number>> = {
  display: 1,
  fraction: 1,
  text: 1,
  script: 0.73,
  scriptScript: 0.6,
};

export const isScript = (style: MathStyle): boolean => style === 'script' || style === 'scriptScript';

export const sizeIn = ({ size }: Pick<MathFont, 'size'>, style: MathStyle): number => size * scales[style];

export const sized = (font: MathFont, style: MathStyle): MathFont => ({ ...font, size: sizeIn(font, style) });

export const isPrime = /^[′″‴]$/;
/** Typefaces for text have strokes that are high and small by themselves: as scripts they'd be both twice. */
export const primeSize = (font: Pick<MathFont, 'size'>, style: MathStyle): number | undefined =>
  isScript(style) ? sizeIn(font, style === 'script' ? 'text' : 'script') : undefined;
export const primeDrop = 0.38;

/** How thick lines are, and how far the middle of signs lies above the baseline. */
export const rule = 0.055;
export const axis = 0.26;
/** How far a line of text reaches above and below its baseline. */
export const textAscent = 0.75;
export const textDescent = 0.25;

/** What the layouts of structures ask for: the width of text, and the layout of what they hold. */
export interface MathSetting {
  readonly measure: (text: string, font: MathFont) => number;
  readonly lay: (node: MathNode, style: MathStyle) => MathBox;
}
