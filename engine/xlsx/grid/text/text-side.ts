// To which side of its cell a text goes, and in which direction it is read.
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import type { CellStyle } from '#xlsx/model/style.ts';
import type { CellContent } from './cell-content.ts';
import type { Side } from './text-block.ts';

const strongCharacter = /\p{L}/u;
const rightToLeftLetter =
  /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]|[\u{10800}-\u{10fff}\u{1e800}-\u{1efff}]/u;

/** As the format tells, or else as the first letter runs. */
export function runsRightToLeft(text: string, { readingOrder }: CellStyle): boolean {
  if (readingOrder) return readingOrder === 'rightToLeft';
  const [first] = strongCharacter.exec(text) ?? [];
  return first !== undefined && rightToLeftLetter.test(first);
}

/** A number in a cell that was formatted as text later stands as one. */
const isNumberAsText = (kind: CellContent['kind'], { numberFormat }: CellStyle): boolean =>
  kind === 'number' && numberFormat === '@';

/** On a sheet that runs from right to left, the sides are exchanged: it is laid out as if it ran the other way. */
export function sideOf({ sheet }: GridLook, style: CellStyle, { kind, text }: CellContent): Side {
  const isMirrored = sheet.view.rightToLeft;
  switch (style.horizontal) {
    case 'general':
      if (kind === 'text' || isNumberAsText(kind, style))
        return !isMirrored && runsRightToLeft(text, style) ? 'right' : 'left';
      return kind === 'number' ? 'right' : 'center';
    case 'center':
    case 'centerContinuous':
      return 'center';
    case 'right':
      return isMirrored ? 'left' : 'right';
    case 'justify':
      return 'spread';
    case 'distributed':
      return 'spreadAll';
    case 'left':
      return isMirrored ? 'right' : 'left';
    default:
      return 'left';
  }
}
