// Cells in one of the named styles that all workbooks have, or that somebody made.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { cellStylePatch, customCellStylePatch } from '#xlsx/edit/data/formats/cell-style-patches.ts';
import { builtInStyles } from '#xlsx/edit/data/formats/cell-styles.ts';
import type { CellStyle, StylePatch } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { namedStyles } from '#xlsx/read/styles/named-styles.ts';
import { stylePatchOf } from './style-patch.ts';

const looksOf = ({ font, fill, pattern, gradient, borders, numberFormat }: StylePatch): StylePatch => ({
  font,
  ...(fill !== undefined && { fill }),
  ...(pattern && { pattern }),
  ...(gradient && { gradient }),
  borders,
  numberFormat,
});

/** What a style of that name says; one of the workbook's own comes before those that all workbooks have. */
export function namedStylePatch(book: Workbook, name: string): StylePatch {
  const own = namedStyles(book).find(each => each.builtinId === undefined && each.name === name);
  if (own) return customCellStylePatch(name, looksOf(stylePatchOf(own.style)), book.normalFont);
  const builtIn = builtInStyles.find(each => each.name === name);
  if (builtIn) return cellStylePatch(builtIn, book.normalFont);
  throw new UserFacingError(tr('There is no style “{name}”.', { name }));
}

/** A style of that name that looks like the cell. */
export function newStylePatch(book: Workbook, name: string, style: CellStyle): StylePatch {
  const taken = [...namedStyles(book), ...builtInStyles].some(
    each => each.name.toLowerCase() === name.toLowerCase(),
  );
  if (taken) throw new UserFacingError(tr('There is a style named {name} already.', { name }));
  return customCellStylePatch(name, looksOf(stylePatchOf(style)), book.normalFont);
}
