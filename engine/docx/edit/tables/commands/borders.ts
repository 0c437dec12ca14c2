// Lines and shading of tables and of their cells.
import { opened, prefixed, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { storedColor } from '#docx/edit/format/named-color.ts';
import { alignment } from '#docx/edit/format/paragraph-changes.ts';
import { trackParagraph } from '#docx/edit/format/tracked-format.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { cellsIn, columnCount, type GridCell } from '#docx/edit/tables/grid/table-grid.ts';
import type { BorderSpec } from '#docx/model/new-content.ts';
import { cellProperties, ownersIn, tableCommand } from './table-command.ts';

/**
 * `sz` counts eighths of a point, so 4 is a line half a point wide.
 */
export const usualBorder: BorderSpec = { style: 'single', sz: 4, color: 'auto' };

type Side = 'top' | 'left' | 'bottom' | 'right' | 'insideH' | 'insideV';

/**
 * `none` names all six sides because taking lines away means writing an edge of style none on
 * each, not leaving the sides out.
 */
const PRESET_SIDES = {
  all: ['top', 'left', 'bottom', 'right', 'insideH', 'insideV'],
  none: ['top', 'left', 'bottom', 'right', 'insideH', 'insideV'],
  outside: ['top', 'left', 'bottom', 'right'],
  inside: ['insideH', 'insideV'],
  top: ['top'],
  left: ['left'],
  bottom: ['bottom'],
  right: ['right'],
  insideH: ['insideH'],
  insideV: ['insideV'],
} as const satisfies Record<string, readonly Side[]>;

export type BorderPreset = keyof typeof PRESET_SIDES;

function edgeOf(
  preset: BorderPreset,
  spec: BorderSpec,
  prefix: string,
): Readonly<Record<string, string | number>> {
  // Either the preset or the line style can ask for no line; both then give the same edge, with
  // size 0 and automatic color, whatever else `spec` holds.
  const isNone = preset === 'none' || spec.style === 'none';
  const { style, sz, color } = isNone ? { style: 'none', sz: 0, color: 'auto' } : spec;
  const { shown, theme } = storedColor(color);
  return prefixed({ val: style, sz, space: 0, color: shown, ...theme }, prefix);
}

/** Sets lines of the whole table. */
export function tableBorders(
  table: LosslessNode,
  preset: BorderPreset,
  prefix: string,
  spec: BorderSpec = usualBorder,
): void {
  setBorders(opened(ensure(ensure(table, `${prefix}:tblPr`), `${prefix}:tblBorders`)), preset, prefix, spec);
}

/** Sets lines in an element that holds one for each side. */
export function setBorders(
  borders: LosslessNode,
  preset: BorderPreset,
  prefix: string,
  spec: BorderSpec = usualBorder,
): void {
  // Sides outside the preset aren't touched, so `top` after `all` changes one line and keeps the
  // other five.
  for (const side of PRESET_SIDES[preset]) setSide(borders, side, edgeOf(preset, spec, prefix), prefix);
}

/** The side may be there under the name that doesn't tell left from right. */
function setSide(
  borders: LosslessNode,
  side: Side,
  edge: Readonly<Record<string, string | number>>,
  prefix: string,
): void {
  // Left may be stored as `start` and right as `end`. That element is removed first, or the side
  // would be there twice with different lines. The other sides have no second name.
  const other = first(borders, side === 'left' ? 'start' : side === 'right' ? 'end' : 'none');
  if (other) remove(borders, other);
  setProperty(borders, `${prefix}:${side}`, edge);
}

/** Sets lines of the selected cells; those between two cells are lines of both. */
export const borderCells = (preset: BorderPreset, spec: BorderSpec = usualBorder): WordCommand =>
  tableCommand(({ table, grid, area, prefix }) => {
    const edge = edgeOf(preset, spec, prefix);
    const sides = new Set<Side>(PRESET_SIDES[preset]);
    // Rows and columns of the area count from 0 and include their ends: a table of 3 rows and 4
    // columns is whole at rows 0 to 2 and columns 0 to 3.
    const isWhole =
      area.rowStart === 0 &&
      area.rowEnd === grid.length - 1 &&
      area.columnStart === 0 &&
      area.columnEnd === columnCount(grid) - 1;
    // The cells are still gone through below, because borders of their own would hide those of the
    // table.
    if (isWhole) tableBorders(table, preset, prefix, spec);
    const set = ({ cell }: GridCell, side: Side) => {
      // Lines of the whole table show where its cells have none of their own.
      if (isWhole && !first(first(cell, 'tcPr'), 'tcBorders')) return;
      setSide(opened(ensure(cellProperties(cell, prefix), `${prefix}:tcBorders`)), side, edge, prefix);
    };
    for (const each of cellsIn(grid, area)) {
      // A cell's edge is an outer side of the preset only at the rim of the selection, otherwise
      // an inner one. With rows 1 and 2 selected, the bottom of row 1 and the top of row 2 both
      // follow insideH, so `outside` leaves them as they are.
      const isFirstRow = each.rowIndex === area.rowStart;
      const isLastRow = each.rowIndex === area.rowEnd;
      // A merged cell may begin left of the selection, hence `<=` and not equality.
      const isFirst = each.start <= area.columnStart;
      // `end` is the column after the cell's last: a cell over columns 1 and 2 ends at 3, so it is
      // the last one when columnEnd is 2.
      const isLast = each.end > area.columnEnd;
      if (sides.has(isFirstRow ? 'top' : 'insideH')) set(each, 'top');
      if (sides.has(isLastRow ? 'bottom' : 'insideH')) set(each, 'bottom');
      if (sides.has(isFirst ? 'left' : 'insideV')) set(each, 'left');
      if (sides.has(isLast ? 'right' : 'insideV')) set(each, 'right');
    }
    // The neighbor's line would show instead of the one that was taken away.
    const beside = (rows: readonly [number, number], columns: readonly [number, number], side: Side) => {
      // Past the last row the slice is empty, and past the last column no cell matches, so a
      // selection at the bottom or right of the table needs no check.
      for (const each of grid.slice(rows[0], rows[1] + 1).flat())
        if (each.end > columns[0] && each.start <= columns[1]) set(each, side);
    };
    const { rowStart, rowEnd, columnStart, columnEnd } = area;
    if (sides.has('top') && rowStart > 0)
      beside([rowStart - 1, rowStart - 1], [columnStart, columnEnd], 'bottom');
    // The row below gets the same edge on its top, as the two cells share that line.
    if (sides.has('bottom')) beside([rowEnd + 1, rowEnd + 1], [columnStart, columnEnd], 'top');
    if (sides.has('left') && columnStart > 0)
      beside([rowStart, rowEnd], [columnStart - 1, columnStart - 1], 'right');
    if (sides.has('right')) beside([rowStart, rowEnd], [columnEnd + 1, columnEnd + 1], 'left');
    return undefined;
  });

export interface Shading {
  /** `#` and six hexadecimal digits, or `none`. */
  readonly fill?: string;
  /**
   * Goes into the element's `val`; without one, `clear` is written, which shows the fill alone.
   */
  readonly fillPattern?: string;
  /**
   * The color of the pattern itself, separate from the fill behind it.
   */
  readonly fillPatternColor?: string;
  readonly fillTheme?: string;
  /**
   * Written only together with fillTheme; alone it has no theme color to change and is dropped.
   */
  readonly fillThemeTint?: string;
  readonly fillThemeShade?: string;
}

/** The attributes of a shading element; `q` is the document's prefix with its colon. */
function shadingAttributes(shading: Shading, q: string): Record<string, string> {
  const { fill, fillPattern, fillPatternColor, fillTheme, fillThemeTint, fillThemeShade } = shading;
  // No fill and no pattern is written as `nil`. With a pattern, `none` falls through and only the
  // fill becomes `auto`.
  if (fill === 'none' && !fillPattern) return { [`${q}val`]: 'nil', [`${q}fill`]: 'auto' };
  // `#1f4e79` becomes `1F4E79`; a missing color or `none` becomes `auto`.
  const digits = (color: string | undefined) =>
    color && color !== 'none' ? color.replace('#', '').toUpperCase() : 'auto';
  return {
    [`${q}val`]: fillPattern ?? 'clear',
    [`${q}color`]: digits(fillPatternColor),
    [`${q}fill`]: digits(fill),
    ...(fillTheme && { [`${q}themeFill`]: fillTheme }),
    ...(fillTheme && fillThemeTint && { [`${q}themeFillTint`]: fillThemeTint }),
    ...(fillTheme && fillThemeShade && { [`${q}themeFillShade`]: fillThemeShade }),
  };
}

export const shadeCells = (shading: Shading): WordCommand =>
  tableCommand(({ grid, area, prefix }) => {
    // Each selected cell gets its own shading; the table's properties aren't touched.
    for (const { cell } of cellsIn(grid, area))
      setProperty(cellProperties(cell, prefix), `${prefix}:shd`, shadingAttributes(shading, `${prefix}:`));
    return undefined;
  });

export type CellAlignment = 'top' | 'center' | 'bottom';

/** Where text stands in the selected cells: from top to bottom, and from side to side. */
export const alignCells = (vertical: CellAlignment, horizontal: 'left' | 'center' | 'right'): WordCommand =>
  tableCommand(table => {
    const { prefix } = table;
    // Builds the attribute with the document's prefix, which need not be `w`.
    const value = (val: string) => ({ [`${prefix}:val`]: val });
    for (const { cell } of ownersIn(table)) {
      // Top is where text stands without this property, so it is passed as null rather than as a
      // value.
      setProperty(
        cellProperties(cell, prefix),
        `${prefix}:vAlign`,
        vertical === 'top' ? null : value(vertical),
      );
      // Vertical alignment belongs to the cell, but horizontal alignment belongs to its
      // paragraphs, so each has to be set.
      for (const paragraph of elements(cell, 'p')) {
        const properties = opened(ensure(paragraph, `${prefix}:pPr`));
        // Tracking starts before the alignment changes and is settled after it; the change has to
        // stay between the two calls.
        const settle = trackParagraph(table.edit, properties, table.edit.trackFormats);
        alignment(horizontal)(properties, prefix);
        settle();
      }
    }
    return undefined;
  });

/** Turns the text of the selected cells: upright, up, or down. */
export const turnCells = (direction: 'lrTb' | 'btLr' | 'tbRl'): WordCommand =>
  tableCommand(table => {
    const { prefix } = table;
    // `lrTb` is the usual direction and needs no value of its own.
    const says = direction === 'lrTb' ? null : { [`${prefix}:val`]: direction };
    for (const { cell } of ownersIn(table))
      setProperty(cellProperties(cell, prefix), `${prefix}:textDirection`, says);
    return undefined;
  });
