// The built-in styles of tables, each with a small picture in the colors of the theme.
import { remembered } from '#core/lists/remembered.ts';
import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { Fill } from '#drawing/model/paint.ts';
import type { StyleUser } from '#drawing/theme/theme-styles.ts';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import type { TableStyle, TableStyleLine, TableStylePart } from '#pptx/deck-model/table.ts';
import type { SlideTheme } from '#pptx/deck-model/theme.ts';
import { builtInTableStyle, builtInTableStyles } from '#pptx/reading/tables/built-in-table-styles.ts';

/**
 * Units of the SVG's own viewBox: a row is 40 / 5 = 8 high and a column 56 / 4 = 14 wide. The
 * inner lines in `pictureOf` are listed by hand, 1 to 4 for rows and 1 to 3 for columns, so a
 * change of these counts must change those lists, too.
 */
const [width, height, rows, columns] = [56, 40, 5, 4];

/** The same list for the same theme. */
export const tableStyleChoices = remembered((theme: SlideTheme): readonly Choice[] => {
  // A theme without a format scheme gives an empty list, as no style is looked up for it. A style
  // that `builtInTableStyle` does not return is left out as well.
  const { formatScheme: format } = theme;
  const user = { colors: {}, theme: { ...theme, format } } as unknown as StyleUser;
  const styles = format ? builtInTableStyles : [];
  return styles.flatMap(({ id, name }) => {
    const style = builtInTableStyle(id, user);
    return style ? [{ value: id, label: name, picture: pictureOf(style, theme) }] : [];
  });
});

function pictureOf({ parts }: TableStyle, { colors }: SlideTheme): string {
  const color = (text: string | undefined) => resolveColorText(text, colors);
  const fillOf = (fill: Fill | undefined) => (fill?.type === 'solid' ? color(fill.color) : undefined);
  const rowHeight = height / rows;
  // The order matters, as the callers take the first part that fits: the special part of a row
  // wins over that of the whole table. Row 0 is the header, rows 1 and 3 take `band1H`, rows 2 and
  // 4 `band2H`.
  const partOf = (row: number): readonly (TableStylePart | undefined)[] =>
    row === 0
      ? [parts.firstRow, parts.wholeTbl]
      : [row % 2 === 1 ? parts.band1H : parts.band2H, parts.wholeTbl];
  const bands = Array.from({ length: rows }, (_, row) => {
    // A part whose fill is 'none' is passed over, so the whole table's fill shows through. A fill
    // of another kind that is not solid ends the search, but has no single color here and is
    // painted white.
    const shown = partOf(row).find(part => part?.fill && part.fill.type !== 'none');
    const paint = fillOf(shown?.fill) ?? '#ffffff';
    return `<rect y="${row * rowHeight}" width="${width}" height="${rowHeight}" fill="${paint}"/>`;
  });
  const texts = Array.from({ length: rows * columns }, (_, cell) => {
    const [row, column] = [Math.floor(cell / columns), cell % columns];
    const ink = color(partOf(row).find(part => part?.text?.color)?.text?.color) ?? '#444444';
    const x = (column + 0.3) * (width / columns);
    return `<rect x="${x}" y="${(row + 0.45) * rowHeight}" width="6" height="1.2" fill="${ink}"/>`;
  });
  const edge = (line: TableStyleLine | undefined, path: string) => {
    // A missing line, one marked `none` and one whose color can't be resolved all give an empty
    // string, which adds nothing to the picture.
    const ink = line && !line.none ? color(line.color) : undefined;
    return ink ? `<path d="${path}" stroke="${ink}" stroke-width=".8"/>` : '';
  };
  const { borders = {} } = parts.wholeTbl ?? {};
  const across = (y: number) => `M0 ${y}H${width}`;
  // SVG paints later elements over earlier ones, so the lines lie on the bands, and the header's
  // bottom edge covers the inner line at the same height, y = 8. Outer lines are moved in by 0.4,
  // half of their width of 0.8, as the edge of the picture would cut off half of them.
  const lines = [
    edge(borders.top, across(0.4)),
    edge(borders.bottom, across(height - 0.4)),
    edge(borders.left, `M.4 0V${height}`),
    edge(borders.right, `M${width - 0.4} 0V${height}`),
    ...[1, 2, 3, 4].map(row => edge(borders.insideH, across(row * rowHeight))),
    ...[1, 2, 3].map(column => edge(borders.insideV, `M${(column * width) / columns} 0V${height}`)),
    edge(parts.firstRow?.borders?.bottom, across(rowHeight)),
  ];
  const drawn = [...bands, ...texts, ...lines].join('');
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">${drawn}</svg>`;
  // The colors hold `#`, which would end the data of the address and begin a fragment if it were
  // not encoded.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
