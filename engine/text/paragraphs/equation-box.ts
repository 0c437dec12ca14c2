// Equations in the text of slides, laid out from their stored markup.

import { attr, child, descendants } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { type ColorsBySlot, resolveColorText } from '#drawing/colors/color-text.ts';
import { readColor } from '#drawing/colors/read-color.ts';
import { layoutMath } from '#math/layout/layout-math.ts';
import { compose } from '#math/layout/math-box.ts';
import { mathMeasure } from '#math/layout/paint-math.ts';
import { numberedEquation } from '#math/layout/stacks.ts';
import { defaultFont, type FontOf } from '#math/model/fonts.ts';
import type { MathNode } from '#math/model/math-node.ts';
import { orPrompt } from '#math/model/prompt.ts';
import { readMath } from '#math/model/read-math.ts';
import type { EquationBox } from '#text/model/text-layout.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

interface EquationLook {
  /** Points of text that states none. */
  readonly size: number;
  /** By how much a body that fits its text scales all of it. */
  readonly scale: number;
  /** Those of the theme. Without them, and where letters have none of their own, all have that of the text around. */
  readonly colors?: ColorsBySlot;
}

const mostKept = 256;
const boxes = new WeakMap<TextMeasurer, Map<string, EquationBox | undefined>>();

/** Nothing for markup that can't be read; its letters then stand in the equation's place. */
export function equationBox(
  markup: string,
  look: EquationLook,
  measure: TextMeasurer,
): EquationBox | undefined {
  const known = boxes.get(measure) ?? new Map<string, EquationBox | undefined>();
  boxes.set(measure, known);
  const colors = look.colors && markup.includes('solidFill') ? JSON.stringify(look.colors) : '';
  const key = `${look.size}|${look.scale}|${colors}|${markup}`;
  if (known.has(key)) return known.get(key);
  if (known.size >= mostKept) known.delete(known.keys().next().value!);
  const box = layOut(markup, look, measure);
  known.set(key, box);
  return box;
}

function layOut(
  markup: string,
  { size, scale, colors }: EquationLook,
  measure: TextMeasurer,
): EquationBox | undefined {
  try {
    const tree = parseXmlText(`<equation>${markup}</equation>`);
    const zones = descendants(tree, 'oMath');
    if (zones.length === 0) return undefined;
    const isDisplay = descendants(tree, 'oMathPara').length > 0;
    const side = attr(child(descendants(tree, 'oMathParaPr')[0], 'jc'), 'val');
    const align = side === 'left' || side === 'right' ? side : 'center';
    const stated = defaultFont(size, 'Calibri');
    const fontOf: FontOf = (properties, normal) => {
      const font = stated(properties, normal);
      const color = colors && resolveColorText(readColor(child(properties, 'solidFill')), colors);
      return { ...font, size: font.size * scale, ...(color && { color }) };
    };
    const rows = zones.map(zone => orPrompt(readMath(zone, fontOf), fontOf));
    const font = fontOf(undefined, false);
    const node = rows.length === 1 ? rows[0]! : ({ kind: 'array', font, rows } as const);
    const lay = (part: MathNode) => layoutMath(part, mathMeasure(measure), isDisplay ? 'display' : 'text');
    const parts = numberedEquation(node);
    const numbered = parts && { equation: lay(parts.equation), number: lay(parts.number) };
    return { ...lay(node), isDisplay, align, ...(numbered && { numbered }) };
  } catch (error) {
    console.warn(`An equation can't be drawn: ${(error as Error).message}`);
    return undefined;
  }
}

/** The same in a line of that width: its number stands at the end, as far as there is room. */
export function acrossLine(box: EquationBox, width: number): EquationBox {
  if (!box.numbered || box.width > width) return box;
  const { equation, number } = box.numbered;
  const numberAt = width - number.width;
  const middle = Math.min((width - equation.width) / 2, numberAt - (box.width - number.width));
  const placed = compose([
    { box: equation, x: box.align === 'left' ? 0 : Math.max(0, middle), y: 0 },
    { box: number, x: numberAt, y: 0 },
  ]);
  return { ...box, ...placed };
}
