// What a cell style changes of a cell: a style of numbers only its number format, any other its font, fill and borders.
import type { CellFont, CellStyleLink, StylePatch } from '#xlsx/model/style.ts';
import { type BuiltInStyle, numberStyleGroup, type StyleFont } from './cell-styles.ts';

type Normal = Pick<CellFont, 'family' | 'size' | 'scheme'>;

/** `normal` is the workbook's usual font. */
export function cellStylePatch(style: BuiltInStyle, normal: Normal): StylePatch {
  const { name, builtinId, group, font, fill, border, numberFormat, numberFormatBuiltin } = style;
  const isOfNumbers = group === numberStyleGroup;
  const cellStyle: CellStyleLink = {
    name,
    builtinId,
    defines: {
      font: font !== undefined || builtinId === 0,
      fill: fill !== undefined || builtinId === 0,
      border: border !== undefined || builtinId === 0,
      numberFormat: isOfNumbers || builtinId === 0,
    },
  };
  if (isOfNumbers) {
    return { cellStyle, numberFormat, ...(numberFormatBuiltin !== undefined && { numberFormatBuiltin }) };
  }
  return {
    cellStyle,
    font: fontOf(font, normal),
    fill: fill ?? null,
    borders: {
      left: border?.left ?? null,
      right: border?.right ?? null,
      top: border?.top ?? null,
      bottom: border?.bottom ?? null,
    },
    ...(builtinId === 0 && { numberFormat: 'General' }),
  };
}

/** What the style doesn't say is as in the usual font. */
function fontOf(font: StyleFont = {}, { family, size, scheme }: Normal): NonNullable<StylePatch['font']> {
  return {
    ...(font.major ? { scheme: 'major' } : { family, scheme: scheme ?? null }),
    size: font.size ?? size,
    bold: font.bold ?? false,
    italic: font.italic ?? false,
    underline: font.underline ? 'single' : null,
    strike: false,
    verticalAlign: null,
    color: font.color ?? { theme: 1 },
  };
}
