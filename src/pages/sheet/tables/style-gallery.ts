// Small pictures of the styles that tables may have, in the colors of the workbook's theme.
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { tr } from '#types/tr.ts';
import type { LookRule } from '#xlsx/grid/cells/cell-source.ts';
import { pivotStyle, pivotStyleNames } from '#xlsx/grid/pivots/pivot-looks.ts';
import { paintedStyle } from '#xlsx/grid/tables/painted-style.ts';
import { tableLook } from '#xlsx/grid/tables/table-looks.ts';
import { presetTableStyle, presetTableStyles } from '#xlsx/grid/tables/table-styles.ts';
import type { Table } from '#xlsx/model/sheet.ts';
import type { Border, CellStyle } from '#xlsx/model/style.ts';

/**
 * Each picture is a grid of five rows and five columns, with cells 12 wide and 8 high.
 */
const [rows, columns, width, height] = [5, 5, 12, 8];

/**
 * Stands in for a real table when a style is resolved: one header row, striped rows and no total
 * row, so these are the parts of a style that its picture can show.
 */
const sample: Table = {
  name: '',
  part: '',
  range: { top: 1, left: 1, bottom: rows, right: columns },
  headerRows: 1,
  totalsRows: 0,
  filtered: false,
  columns: [],
  look: { style: '', rowStripes: true, columnStripes: false, firstColumn: false, lastColumn: false },
};

/**
 * What each cell looks like before the style is laid over it. It has no fill and no font color, so
 * the drawing falls back to white and black where a style sets none.
 */
const plain: CellStyle = {
  numberFormat: 'General',
  font: { family: '', size: 11 },
  borders: {},
  horizontal: 'general',
  vertical: 'bottom',
  wrap: false,
  shrinkToFit: false,
  indent: 0,
  textRotation: 0,
  justifyLastLine: false,
  protection: { locked: true, hidden: false },
  quotePrefix: false,
};

/** `own` are the names of styles that only this workbook has. */
export const tableStyleChoices = (colors: readonly string[], own: readonly string[]): readonly Choice[] => [
  { value: '', label: tr('None') },
  ...own.map(name => ({ value: name, label: name })),
  ...presetTableStyles.map(name => ({
    value: name,
    label: presetStyleLabel(name),
    picture: pictureOf(name, colors),
  })),
];

/**
 * The keys are the words that presetStyleLabel cuts out of a name; a new kind needs its entry here
 * to get a translated label.
 */
const labels: Readonly<Record<string, (number: string) => string>> = {
  Light: number => tr('Light {number}', { number }),
  Medium: number => tr('Medium {number}', { number }),
  Dark: number => tr('Dark {number}', { number }),
};

/** What a style of all workbooks is called: its name is a word of the file. */
export function presetStyleLabel(name: string): string {
  // “TableStyleMedium2” gives “Medium” and “2”, and so the label “Medium 2”. A name without such
  // an ending, or with a kind that has no label, is returned unchanged.
  const [, kind = '', number = ''] = /([A-Z][a-z]+)(\d+)$/.exec(name) ?? [];
  return labels[kind]?.(number) ?? name;
}

/**
 * The name must be one of the preset styles, because a missing style isn't handled here.
 */
function pictureOf(name: string, colors: readonly string[]): string {
  return pictureOfLook(tableLook(sample, presetTableStyle(name, { colors })!));
}

/** The same for PivotTables, whose first column heads the rows. */
export const pivotStyleChoices = (colors: readonly string[]): readonly Choice[] => [
  { value: '', label: tr('None') },
  ...pivotStyleNames.map(name => {
    const style = pivotStyle(name, { colors })!;
    // Works out by hand which parts of the style cover a cell, as there is no pivot table to read
    // them from.
    const look: LookRule = (row, column, own) => {
      const edges = { top: row === 1, bottom: row === rows, left: column === 1, right: column === columns };
      // Row 1 is the header, row 2 a subheading and row 5 the total; rows 3 and 4 show only what
      // holds for the whole table.
      const part =
        row === 1 ? 'headerRow' : row === rows ? 'totalRow' : row === 2 ? 'firstRowSubheading' : undefined;
      // The whole table comes first and the more particular part behind it. Such a part is a
      // single row, so each of its cells touches both its top and its bottom edge, whereas left
      // and right remain those of the table.
      const places = [
        { part: 'wholeTable', ...edges },
        ...(part ? [{ part, ...edges, top: true, bottom: true }] : []),
      ];
      return paintedStyle(own, style, places, undefined);
    };
    return { value: name, label: presetStyleLabel(name), picture: pictureOfLook(look) };
  }),
];

function pictureOfLook(look: LookRule): string {
  const drawn: string[] = [];
  // A border without a color of its own is drawn black; a missing border draws nothing.
  const line = (border: Border | undefined, path: string) => {
    if (border) drawn.push(`<path d="${path}" stroke="${border.color ?? '#000'}"/>`);
  };
  for (let row = 1; row <= rows; row++) {
    for (let column = 1; column <= columns; column++) {
      const { fill, font, borders } = look(row, column, plain, undefined);
      // Rows and columns count from 1 and the picture from 0: row 2, column 3 starts at x 24, y 8.
      const [x, y] = [(column - 1) * width, (row - 1) * height];
      const color = fill?.kind === 'solid' ? fill.color : '#FFFFFF';
      drawn.push(`<rect x="${x}" y="${y}" width="${width}" height="${height}" fill="${color}"/>`);
      // A short dash at half height stands for the text, 3 away from either side, in the color of
      // the font.
      drawn.push(`<path d="M${x + 3} ${y + height / 2}h${width - 6}" stroke="${font.color ?? '#000'}"/>`);
      line(borders.top, `M${x} ${y}h${width}`);
      line(borders.bottom, `M${x} ${y + height}h${width}`);
      line(borders.left, `M${x} ${y}v${height}`);
      line(borders.right, `M${x + width} ${y}v${height}`);
    }
  }
  // One unit of margin on each side keeps the outer borders from being cut in half: 5 × 12 + 2 is
  // 62 wide and 5 × 8 + 2 is 42 high.
  const [right, bottom] = [columns * width + 2, rows * height + 2];
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-1 -1 ${right} ${bottom}" width="${right}" height="${bottom}">${drawn.join('')}</svg>`;
  // Encoding is needed because the # of a color would otherwise end the data and begin a fragment.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
