// The text that a cell shows on the grid, as runs with their fonts, and the kind of value that decides its side.
import { numberFormatColor } from '#formats/number-format/format-number.ts';
import type { TextPiece } from '#painting/text/wrap-runs.ts';
import { formatCellText } from '#xlsx/display/cell-text.ts';
import { displayFormula } from '#xlsx/formula/language/stored-form.ts';
import { thisRowDisplayFormula } from '#xlsx/formula/language/table-references.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { tableAt } from '#xlsx/model/sheet.ts';
import type { CellStyle } from '#xlsx/model/style.ts';
import { usualPalette } from '#xlsx/read/styles/colors.ts';
import { sceneFont, textRaise } from './scene-font.ts';

/** No cell shows more characters. */
const mostShown = 32_767;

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
  if (view.showFormulas && cell.formula !== undefined) {
    const table = tableAt(look.sheet, cell.row, cell.column);
    const shown = thisRowDisplayFormula(displayFormula(cell.formula), table?.name);
    return plainContent(look, style, 'text', `=${shown}`);
  }
  if (value === null || value === '' || (value === 0 && !view.showZeros)) return undefined;
  if (richText && style.numberFormat === 'General') return richContent(look, cell, style);
  const shown = style === cell.style ? cell : { ...cell, style };
  const text = formatCellText(shown, look.text);
  const kind =
    valueType === 'e' || typeof value === 'boolean' ? 'other' : typeof value === 'string' ? 'text' : 'number';
  const color =
    typeof value === 'number' && style.numberFormat.includes('[')
      ? numberFormatColor(style.numberFormat, value, index => usualPalette[index])
      : undefined;
  return text === '' ? undefined : plainContent(look, style, kind, text, color);
}

function plainContent(
  look: GridLook,
  { font }: CellStyle,
  kind: CellContent['kind'],
  text: string,
  color?: string,
): CellContent {
  const raise = textRaise(font, look.scale);
  const shown = text.slice(0, mostShown);
  const piece = { text: shown, font: sceneFont(font, look.scale, color), ...(raise && { raise }) };
  return { kind, text: shown, pieces: [piece] };
}

function richContent(look: GridLook, { richText = [] }: Cell, style: CellStyle): CellContent {
  const pieces: TextPiece[] = [];
  let room = mostShown;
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
