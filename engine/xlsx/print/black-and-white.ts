// Cells printed in black and white: without fills, with black letters and lines, as for a printer without colors.
import { remembered } from '#core/lists/remembered.ts';
import type { Primitive } from '#types/scene.ts';
import type { LookRule, SheetRules } from '#xlsx/grid/cells/cell-source.ts';
import type { Border, Borders, CellStyle } from '#xlsx/model/style.ts';

const black = '#000000';

/** Cells share their styles, so that each is changed once. */
const inBlack = remembered((style: CellStyle): CellStyle => {
  const { fill: _, ...rest } = style;
  const lines = Object.entries(style.borders).map(([side, line]: [string, Border | boolean]) => [
    side,
    typeof line === 'object' ? { ...line, color: black } : line,
  ]);
  const borders: Borders = Object.fromEntries(lines);
  return { ...rest, borders, font: { ...style.font, color: black } };
});

const withoutColors: LookRule = (_row, _column, style) => inBlack(style);

/** The rules of a sheet, and then one that takes the colors from what they made. */
export const plainRules = (rules: SheetRules = { looks: [], behind: [], over: [] }): SheetRules => ({
  ...rules,
  looks: [...rules.looks, withoutColors],
});

/** Letters get their color also from number formats and from runs of their own. */
export const blackText = (primitive: Primitive): Primitive =>
  primitive.kind === 'text' ? { ...primitive, font: { ...primitive.font, color: black } } : primitive;
