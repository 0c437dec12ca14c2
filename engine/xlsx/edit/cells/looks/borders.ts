// Lines around and between cells.
import type { Paced } from '#core/bytes/paced.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { commonRange, lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { BorderLine, ColorChoice, StylePatch } from '#xlsx/model/style.ts';
import { formatRange, formattingRange } from './format.ts';

/**
 * The names `top`, `bottom`, `left` and `right` double as sides: `drawingBorders` hands them to
 * `edge` in its default case. A preset with any other name needs a case of its own there.
 */
export type BorderPreset =
  | 'none'
  | 'all'
  | 'outside'
  | 'top'
  | 'bottom'
  | 'left'
  | 'right'
  | 'thickOutside'
  | 'topBottom'
  | 'doubleBottom';

interface Line {
  readonly line: BorderLine;
  readonly color?: ColorChoice;
}

/**
 * For an area as a whole, unlike the borders of a single cell: `horizontal` and `vertical` exist
 * only between cells, and each diagonal has its own line here.
 */
export type BoxSide =
  | 'top'
  | 'bottom'
  | 'left'
  | 'right'
  /** The lines between the cells. */
  | 'horizontal'
  | 'vertical'
  | 'diagonalUp'
  | 'diagonalDown';

/** Lines of an area; null takes one away, and what isn't named stays. */
export type BorderBox = { readonly [side in BoxSide]?: Line | null };

/** The side that faces away from a range's edge belongs to the cells within. */
export function* drawingBorders(
  editor: WorkbookEditor,
  sheet: SheetRef,
  range: Range,
  preset: BorderPreset,
  color?: ColorChoice,
): Paced<void> {
  const thin: Line = { line: 'thin', ...(color && { color }) };
  // Draws one side on the outermost row or column alone. For B2:D5 and `bottom`, that is B5:D5.
  // `formatRange` runs to its end without pausing, unlike the `formattingRange` calls below, which
  // cover the whole area.
  const edge = (side: 'top' | 'bottom' | 'left' | 'right', line: Line) =>
    formatRange(editor, sheet, edgeOf(range, side), { borders: { [side]: line } });
  const outside = (line: Line) => {
    for (const side of ['top', 'bottom', 'left', 'right'] as const) edge(side, line);
  };
  switch (preset) {
    case 'none':
      // Diagonals go as well, though `all` doesn't draw any.
      yield* formattingRange(editor, sheet, range, {
        borders: { left: null, right: null, top: null, bottom: null, diagonal: null },
      });
      // The line at the rim may be stored in the cell next door, as its own side. Without this
      // step it would still be seen after the range lost its borders.
      clearNeighbors(editor, sheet, range);
      break;
    case 'all':
      // Every cell gets all four sides, so a line between two cells is stored in both of them.
      yield* formattingRange(editor, sheet, range, {
        borders: { left: thin, right: thin, top: thin, bottom: thin },
      });
      break;
    case 'outside':
      outside(thin);
      break;
    case 'thickOutside':
      // The spread keeps the chosen color and changes only the kind of line.
      outside({ ...thin, line: 'medium' });
      break;
    case 'topBottom':
      edge('top', thin);
      edge('bottom', thin);
      break;
    case 'doubleBottom':
      edge('bottom', { ...thin, line: 'double' });
      break;
    default:
      edge(preset, thin);
  }
}

/** Draws lines around and between the cells of an area, and over them. */
export function frameCells(editor: WorkbookEditor, sheet: SheetRef, range: Range, box: BorderBox): void {
  const { top, left, bottom, right } = range;
  const put = (area: Range, borders: NonNullable<StylePatch['borders']>) =>
    formatRange(editor, sheet, area, { borders });
  const { horizontal, vertical, diagonalUp, diagonalDown } = box;
  // Both neighbors carry the line between them, so that neither hides it. An area that ends with the sheet stays one
  // that does: its last line gets its own border below.
  if (horizontal !== undefined && bottom > top) {
    // For rows 2 to 5, rows 2 to 4 get the line below them and rows 3 to 5 the same line above
    // them. With a single row there is nothing between, and both calls are skipped.
    put({ ...range, bottom: bottom === lastRow ? bottom : bottom - 1 }, { bottom: horizontal });
    put({ ...range, top: top + 1 }, { top: horizontal });
  }
  if (vertical !== undefined && right > left) {
    put({ ...range, right: right === lastColumn ? right : right - 1 }, { right: vertical });
    put({ ...range, left: left + 1 }, { left: vertical });
  }
  // A cell has one diagonal line and two switches for its directions. With `diagonalUp` null and
  // `diagonalDown` a line, the cell takes the line of `diagonalDown`, with up switched off and
  // down on. If both are lines, that of `diagonalUp` is used for both.
  if (diagonalUp !== undefined || diagonalDown !== undefined) {
    put(range, {
      diagonal: diagonalUp ?? diagonalDown ?? null,
      ...(diagonalUp !== undefined && { diagonalUp: diagonalUp !== null }),
      ...(diagonalDown !== undefined && { diagonalDown: diagonalDown !== null }),
    });
  }
  const edges = ['top', 'bottom', 'left', 'right'] as const;
  // Has to follow the inner lines: in an area that ends with the sheet, the last row or column has
  // just received an inner line on its outer side, which a named edge replaces here.
  for (const side of edges) {
    const line = box[side];
    if (line !== undefined) put(edgeOf(range, side), { [side]: line });
  }
  // Only sides that are taken away reach beyond the area. A side that is drawn leaves the
  // neighbors' borders as they are.
  if (edges.some(side => box[side] === null))
    clearNeighbors(
      editor,
      sheet,
      range,
      edges.filter(side => box[side] === null),
    );
}

/**
 * One row or column of the range, with the corners included: for B2:D5, `left` gives B2:B5 and
 * `right` gives D2:D5.
 */
function edgeOf({ top, left, bottom, right }: Range, side: 'top' | 'bottom' | 'left' | 'right'): Range {
  if (side === 'top') return { top, left, bottom: top, right };
  if (side === 'bottom') return { top: bottom, left, bottom, right };
  return side === 'left' ? { top, left, bottom, right: left } : { top, left: right, bottom, right };
}

/** The lines that the cells around a range draw towards it. */
function clearNeighbors(
  editor: WorkbookEditor,
  ref: SheetRef,
  { top, left, bottom, right }: Range,
  wanted: readonly ('top' | 'bottom' | 'left' | 'right')[] = ['top', 'bottom', 'left', 'right'],
): void {
  const opposite = { top: 'bottom', bottom: 'top', left: 'right', right: 'left' } as const;
  // To clear the top of a range, the row above has to lose its bottom line, so the wanted sides
  // are turned around before they are compared.
  const facing = wanted.map(side => opposite[side]);
  const sides = [
    [top > 1, { top: top - 1, bottom: top - 1, left, right }, 'bottom'],
    [bottom < lastRow, { top: bottom + 1, bottom: bottom + 1, left, right }, 'top'],
    [left > 1, { top, bottom, left: left - 1, right: left - 1 }, 'right'],
    [right < lastColumn, { top, bottom, left: right + 1, right: right + 1 }, 'left'],
  ] as const;
  for (const [isInside, range, side] of sides) {
    if (!facing.includes(side)) continue;
    // At the rim of the sheet there is no neighbor, and rows past `rowsEnd` are left out, so that
    // a range of whole columns doesn't make the search run down the entire sheet.
    const used =
      isInside &&
      commonRange(range, { top: 1, left: 1, bottom: editor.sheet(ref).cells.rowsEnd, right: lastColumn });
    if (!used) continue;
    // The format is changed only if some neighbor really has a line on that side; otherwise the
    // cells around stay untouched.
    let has = false;
    editor.sheet(ref).cells.forEachIn(used, cell => {
      has ||= cell.style.borders[side] !== undefined;
    });
    if (has) formatRange(editor, ref, used, { borders: { [side]: null } });
  }
}
