// The format of a cell with those of a table's parts below it: what the cell says itself lies over them.
import type { Border, CellStyle } from '#xlsx/model/style.ts';
import { changedFont, type DifferentialFormat } from '#xlsx/read/styles/differential-formats.ts';

/** Where a cell lies in a part of the table: lines between the part's cells differ from those around it. */
export interface PartPlace<Part extends string = string> {
  readonly part: Part;
  readonly top: boolean;
  readonly bottom: boolean;
  readonly left: boolean;
  readonly right: boolean;
}

/** Later places lie over earlier ones. */
export function paintedStyle<Part extends string>(
  style: CellStyle,
  parts: Readonly<Partial<Record<Part, { readonly format: DifferentialFormat }>>>,
  places: readonly PartPlace<Part>[],
  plainColor: string | undefined,
): CellStyle {
  let font: DifferentialFormat['font'];
  let { fill } = style;
  const borders: { -readonly [side in 'top' | 'bottom' | 'left' | 'right']?: Border } = {};
  let tableFill: typeof fill;
  for (const place of places) {
    const format = parts[place.part]?.format;
    if (!format) continue;
    font = { ...font, ...format.font };
    tableFill = format.fill ?? tableFill;
    const lines = format.borders;
    borders.top = (place.top ? lines?.top : lines?.horizontal) ?? borders.top;
    borders.bottom = (place.bottom ? lines?.bottom : lines?.horizontal) ?? borders.bottom;
    borders.left = (place.left ? lines?.left : lines?.vertical) ?? borders.left;
    borders.right = (place.right ? lines?.right : lines?.vertical) ?? borders.right;
  }
  fill ??= tableFill;
  const { color } = style.font;
  const isPlain = color === undefined || color === plainColor;
  const own = isPlain ? {} : { color };
  return {
    ...style,
    font: font ? { ...changedFont(style.font, font), ...own } : style.font,
    fill,
    borders: {
      ...style.borders,
      top: style.borders.top ?? borders.top,
      bottom: style.borders.bottom ?? borders.bottom,
      left: style.borders.left ?? borders.left,
      right: style.borders.right ?? borders.right,
    },
  };
}
