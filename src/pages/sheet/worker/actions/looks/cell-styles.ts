// The gallery of cell styles.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { cellOrBlank } from '#xlsx/edit/cells/enter.ts';
import { formatRange } from '#xlsx/edit/cells/looks/format.ts';
import { stylePatchOf } from '#xlsx/edit/cells/looks/style-patch.ts';
import { cellStylePatch, customCellStylePatch } from '#xlsx/edit/data/formats/cell-style-patches.ts';
import { builtInStyles } from '#xlsx/edit/data/formats/cell-styles.ts';
import { shownRanges } from '#xlsx/model/shown-ranges.ts';
import type { StylePatch } from '#xlsx/model/style.ts';
import { namedStyles } from '#xlsx/read/styles/named-styles.ts';

/** Gives the selected cells the style of that name: one of the workbook's own, or one that all workbooks have. */
export function applyCellStyle(session: SheetSession, name: string): void {
  // The own style and the built-in one are looked up separately, because their looks come from
  // different places: an own style carries a cell style to copy, a built-in one is turned into a
  // patch directly.
  const { book } = session;
  // An entry with a builtinId doesn't count as the workbook's own, even when the name matches.
  const own = namedStyles(book).find(each => each.builtinId === undefined && each.name === name);
  const builtIn = builtInStyles.find(each => each.name === name);
  // An own style wins over a built-in one of the same name. A name that neither list knows changes
  // nothing and raises no error.
  if (own) put(session, customCellStylePatch(name, looksOf(stylePatchOf(own.style)), book.normalFont));
  else if (builtIn) put(session, cellStylePatch(builtIn, book.normalFont));
}

/**
 * Copies just these six parts, so anything else in the patch is dropped. The three about filling
 * become keys only when they are set, while the others are passed on even if undefined.
 */
const looksOf = ({ font, fill, pattern, gradient, borders, numberFormat }: StylePatch): StylePatch => ({
  font,
  ...(fill !== undefined && { fill }),
  ...(pattern && { pattern }),
  ...(gradient && { gradient }),
  borders,
  numberFormat,
});

/** The look of the active cell under a name, which the selected cells follow from then on. */
export function newCellStyle(session: SheetSession, name: string): void {
  const { editor, book, sheet, selection } = session;
  const wanted = name.trim();
  // Case and outer blanks don't tell names apart: beside a style called Total, " total " is
  // refused.
  const taken = [...namedStyles(book), ...builtInStyles].some(
    each => each.name.toLowerCase() === wanted.toLowerCase(),
  );
  if (taken) throw new UserFacingError(tr('There is a style named {name} already.', { name: wanted }));
  const { style } = cellOrBlank(editor, sheet, selection.active.row, selection.active.column);
  put(session, customCellStylePatch(wanted, looksOf(stylePatchOf(style)), book.normalFont));
}

/**
 * All ranges are formatted inside one change, so the whole selection is one step under one label.
 */
function put(session: SheetSession, patch: StylePatch): void {
  const { editor, sheet, selection } = session;
  session.change(tr('Cell Style'), () => {
    for (const range of shownRanges(sheet, selection.ranges)) formatRange(editor, sheet, range, patch);
  });
}
