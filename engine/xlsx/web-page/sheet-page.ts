// A worksheet as a table of a web page, as it shows on the screen.
import { escapeText } from '#core/xml/entities.ts';
import type { Box } from '#types/scene.ts';
import { linkAddress } from '#xlsx/calculation/cell-links.ts';
import type { CellLook } from '#xlsx/display/cell-text.ts';
import { cellMarkup, cssOf } from '#xlsx/edit/clipboard/other-programs/clipboard-text.ts';
import type { CellSource } from '#xlsx/grid/cells/cell-source.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { CellStyle } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { marksInPage } from './cell-marks.ts';

/** A picture over the cells; the box is in pixels. */
export interface PagePicture {
  readonly file: string;
  readonly box: Box;
}

export interface SheetPageOptions {
  readonly cells: CellSource;
  /** In pixels at 100 %. */
  readonly geometry: SheetGeometry;
  readonly text: CellLook;
  /**
   * One instance can serve several pages, which then share class names and a single stylesheet.
   */
  readonly styles: StyleSheet;
  readonly pictures: readonly PagePicture[];
}

/** One class for each look that cells have. */
export class StyleSheet {
  /**
   * From the text of the CSS rules to the class name; two style objects that look alike share one
   * class.
   */
  readonly #names = new Map<string, string>();
  /**
   * Spares building the rule text again for a style object already seen. Its keys are weak, so it
   * doesn't keep styles alive.
   */
  readonly #known = new WeakMap<CellStyle, string>();

  nameOf(style: CellStyle): string {
    let name = this.#known.get(style);
    if (name === undefined) {
      const rules = rulesOf(style);
      // Names are never removed, so the size plus one is always unused. The first look becomes xl1
      // and the next different one xl2; another style object with the rules of the first gets xl1
      // again.
      name = this.#names.get(rules) ?? `xl${this.#names.size + 1}`;
      this.#names.set(rules, name);
      this.#known.set(style, name);
    }
    return name;
  }

  /**
   * Writes only the classes named so far, so it has to be called after the pages that use this
   * instance are made. Both colors come without the number sign, which is added here.
   */
  text(link: string, followed: string): string {
    const own = [...this.#names].map(([rules, name]) => `.${name} { ${rules} }`);
    return [
      'body { margin: 0; }',
      'table { border-collapse: collapse; table-layout: fixed; }',
      'td { padding: 0 2px; white-space: nowrap; vertical-align: bottom; }',
      'img { position: absolute; }',
      `a:link { color: #${link}; }`,
      `a:visited { color: #${followed}; }`,
      ...own,
      '',
    ].join('\r\n');
  }
}

/**
 * Top and center are spelled out, while any other vertical position is left to the bottom
 * alignment that the stylesheet gives every td. An indent adds 9 pixels a step to the usual 2 of
 * padding, so an indent of 2 gives 20px. Conditions that don't hold leave false or undefined,
 * which the filter drops before joining.
 */
function rulesOf(style: CellStyle): string {
  const { font, vertical, wrap, indent } = style;
  return [
    cssOf(style),
    `font-family:'${font.family}',sans-serif`,
    vertical === 'top' && 'vertical-align:top',
    vertical === 'center' && 'vertical-align:middle',
    wrap && 'white-space:normal',
    indent > 0 && `padding-left:${2 + indent * 9}px`,
  ]
    .filter(Boolean)
    .join(';');
}

export function sheetPage(book: Workbook, sheet: Sheet, options: SheetPageOptions): string {
  const { geometry, pictures } = options;
  const { rows, columns } = sheet.cells.usedBounds();
  const lines: string[] = [];
  // Rows count from 1, and hidden ones are skipped: with row 2 hidden the loop goes from 1 to 3.
  // It ends with the last used row, so an empty area below isn't written.
  for (let row = geometry.rows.nextVisible(1); row <= rows; row = geometry.rows.nextVisible(row + 1))
    lines.push(
      `<tr height=${geometry.rows.size(row)}>${cellsOfRow(book, sheet, row, columns, options)}</tr>`,
    );
  // The stylesheet sets a fixed table layout, so these elements decide the widths and not the
  // contents of the cells.
  const widths = shownColumns(geometry, columns).map(
    column => `<col width=${geometry.columns.size(column)}>`,
  );
  // Where the column after the last used one would start is the total width of the table.
  const width = geometry.columns.start(columns + 1);
  // Pictures follow the table and are placed by pixel position, which the stylesheet's absolute
  // positioning of img makes effective.
  const images = pictures.map(
    ({ file, box: { x, y, width: across, height } }) =>
      `<img src="${file}" alt="" width=${Math.round(across)} height=${Math.round(height)} style="left:${Math.round(x)}px;top:${Math.round(y)}px">`,
  );
  return [
    '<html>',
    '<head>',
    '<meta http-equiv=Content-Type content="text/html; charset=utf-8">',
    '<link rel=Stylesheet href=stylesheet.css>',
    `<title>${escapeText(sheet.name)}</title>`,
    '</head>',
    sheet.view.rightToLeft ? '<body dir=rtl>' : '<body>',
    `<table border=0 width=${width}>`,
    ...widths,
    ...lines,
    '</table>',
    ...images,
    '</body>',
    '</html>',
    '',
  ].join('\r\n');
}

/**
 * Serves both the col elements and the cells of each row, so the two agree on which columns exist.
 */
const shownColumns = ({ columns }: SheetGeometry, last: number): readonly number[] => {
  const shown: number[] = [];
  for (let column = columns.nextVisible(1); column <= last; column = columns.nextVisible(column + 1))
    shown.push(column);
  return shown;
};

function cellsOfRow(
  book: Workbook,
  sheet: Sheet,
  row: number,
  last: number,
  { cells, geometry, text, styles }: SheetPageOptions,
): string {
  return shownColumns(geometry, last)
    .map(column => {
      const merge = cells.merges.at(row, column);
      // Only the top left cell of a merged area writes a td; its span covers the places of the
      // others, and a td for them would push the rest of the row aside.
      if (merge && (merge.top !== row || merge.left !== column)) return '';
      // Spans count shown lines only, since hidden rows and columns have no elements in the table.
      const span = merge
        ? ` colspan=${shownBetween(geometry.columns, merge.left, merge.right)} rowspan=${shownBetween(geometry.rows, merge.top, merge.bottom)}`
        : '';
      const cell = sheet.cells.at(row, column);
      const style = cells.style(row, column, cell);
      const marks = cells.rules.marks?.(row, column) ?? {};
      const { style: bar, before } = marksInPage(marks);
      // A conditional format may ask for its bar or icon alone; the text is then left out while
      // the mark still shows.
      const isShown = cell && !marks.hidesValue;
      const shown = isShown ? cellMarkup({ ...cell, style }, style, text) : '';
      const link = shown && linkAddress(book, sheet, row, column);
      // Numbers go to the right only under general alignment; an alignment chosen in the style is
      // left to the style.
      const isNumber = typeof cell?.value === 'number' && style.horizontal === 'general';
      // Links with other schemes, or with none, leave the text as it is without an anchor. The
      // target replaces the whole frameset instead of loading inside the sheet's frame.
      const content =
        link && /^(?:https?|mailto|ftp):/i.test(link)
          ? `<a href="${escapeText(link).replaceAll('"', '&quot;')}" target="_top">${shown}</a>`
          : shown;
      const align = isNumber ? ' align=right' : '';
      return `<td class=${styles.nameOf(style)}${span}${align}${bar}>${before}${content}</td>`;
    })
    .join('');
}

function shownBetween(lines: SheetGeometry['rows'], from: number, to: number): number {
  let count = 0;
  for (let line = lines.nextVisible(from); line <= to; line = lines.nextVisible(line + 1)) count++;
  // A span is at least 1 even when no line in the range is visible. From 2 to 4 with 3 hidden, the
  // count is 2.
  return Math.max(count, 1);
}
