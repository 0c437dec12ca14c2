// The text that a cell shows on the grid, as runs with their fonts, and the kind of value that decides its side.
import { formatNumberValueWithFill } from '#formats/number-format/display-text.ts';
import { numberFormatColor } from '#formats/number-format/format-number.ts';
import type { TextPiece } from '#painting/text/wrap-runs.ts';
import { withIntersections } from '#xlsx/calculation/spills/implicit-intersection.ts';
import { formatCellText } from '#xlsx/display/cell-text.ts';
import { shownFormula } from '#xlsx/entry/typed-formula.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import { type Cell, longestText } from '#xlsx/model/cell.ts';
import { isFormulaHidden } from '#xlsx/model/hidden-formula.ts';
import { tableAt } from '#xlsx/model/sheet.ts';
import type { CellStyle } from '#xlsx/model/style.ts';
import { pictureIn } from '#xlsx/read/cells/cell-pictures.ts';
import { usualPalette } from '#xlsx/read/styles/colors.ts';
import { sceneFont, textRaise } from './scene-font.ts';

export interface CellContent {
  readonly kind: 'text' | 'number' | 'other';
  /** With the marks of number formats. */
  readonly text: string;
  readonly pieces: readonly TextPiece[];
}

/** Nothing for a cell that shows nothing. */
export function cellContent(look: GridLook, cell: Cell, style: CellStyle): CellContent | undefined {
  const { value, valueType, richText } = cell;
  const { view } = look.sheet;
  if (view.showFormulas) {
    const text = textBehind(look, cell);
    if (text !== undefined) return text === '' ? undefined : plainContent(look, style, 'text', text);
  }
  // A picture shows in the place of its error.
  if (pictureIn(look.book, cell)) return undefined;
  if (value === null || value === '' || (value === 0 && !view.showZeros)) return undefined;
  const shown = style === cell.style ? cell : { ...cell, style };
  const text = formatCellText(shown, look.text);
  // Where a format adds something to texts, nobody can say to which of its parts that belongs.
  if (richText && text === value) return richContent(look, cell, style);
  const kind =
    valueType === 'e' || typeof value === 'boolean' ? 'other' : typeof value === 'string' ? 'text' : 'number';
  const color =
    typeof value === 'number' && style.numberFormat.includes('[')
      ? numberFormatColor(style.numberFormat, value, index => usualPalette[index])
      : undefined;
  return text === '' ? undefined : plainContent(look, style, kind, text, color);
}

/** What stands in the cell rather than what it shows; nothing where both are the same. */
function textBehind({ book, sheet, text }: GridLook, cell: Cell): string | undefined {
  const { formula, value, richText, row, column } = cell;
  if (formula === undefined) {
    const isPlain = richText !== undefined || typeof value !== 'number';
    return isPlain ? undefined : formatNumberValueWithFill(value, 'General', text);
  }
  if (isFormulaHidden(sheet, cell)) return '';
  const place = { book, sheet: sheet.id, row, column };
  const typed = cell.array ? formula : withIntersections(formula, place);
  return `=${shownFormula(typed, book, text, tableAt(sheet, row, column)?.name)}`;
}

function plainContent(
  look: GridLook,
  { font }: CellStyle,
  kind: CellContent['kind'],
  text: string,
  color?: string,
): CellContent {
  const raise = textRaise(font, look.scale);
  const shown = text.slice(0, longestText);
  const piece = { text: shown, font: sceneFont(font, look.scale, color), ...(raise && { raise }) };
  return { kind, text: shown, pieces: [piece] };
}

function richContent(look: GridLook, { richText = [] }: Cell, style: CellStyle): CellContent {
  const pieces: TextPiece[] = [];
  let room = longestText;
  for (const run of richText) {
    if (room <= 0) break;
    const font = run.font ?? style.font;
    const raise = textRaise(font, look.scale);
    const text = run.text.slice(0, room);
    room -= text.length;
    pieces.push({ text, font: sceneFont(font, look.scale), ...(raise && { raise }) });
  }
  return { kind: 'text', text: pieces.map(piece => piece.text).join(''), pieces };
}
