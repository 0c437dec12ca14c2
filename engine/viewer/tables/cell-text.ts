// The text of a table's cell, with what the table's style says where the text itself is silent.

import type { CharacterLook, OwnCharacters } from '#drawing/model/text.ts';
import type { SlideTableCell } from '#pptx/deck-model/table.ts';
import type { TextBody } from '#text/model/text-body.ts';
import type { ShapeBuildContext } from '#viewer/context/build-context.ts';
import type { CellStyle } from './cell-style.ts';

/** Insets of cells that state none, in points. */
const usualAcross = 7.2;
const usualDown = 3.6;

/** The cell as a text body. */
export function cellText(
  cell: SlideTableCell,
  { text }: CellStyle,
  { theme }: Pick<ShapeBuildContext, 'theme'>,
): TextBody {
  const fontName = text.font && (text.font === 'major' ? theme.fonts.heading : theme.fonts.body).name;
  const styled = <Look extends CharacterLook & { readonly own?: OwnCharacters }>(look: Look): Look => ({
    ...look,
    ...(look.color === undefined && { color: text.color ?? 'theme:dk1' }),
    ...(!look.own?.bold && text.bold !== undefined && { bold: text.bold }),
    ...(!look.own?.italic && text.italic !== undefined && { italic: text.italic }),
    ...(!look.own?.fontName && fontName && { fontName }),
  });
  return {
    textLines: cell.paragraphs.map(line => ({ ...styled(line), runs: line.runs.map(styled) })),
    verticalAlign: cell.verticalAlign ?? 'top',
    ...(cell.anchorCtr && { anchorCtr: true }),
    ...(cell.textDirection && { textDirection: cell.textDirection }),
    marginLeftPt: cell.marginLeftPt ?? usualAcross,
    marginRightPt: cell.marginRightPt ?? usualAcross,
    marginTopPt: cell.marginTopPt ?? usualDown,
    marginBottomPt: cell.marginBottomPt ?? usualDown,
  };
}
