// Cells are pointed at for a field of a dialog: other sheets may be looked at meanwhile, and edits still mean the first.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';

/** No sheet goes by that. */
const elsewhere = -1;

/** A dialog `outside` of the workbook gets references that always name their sheet. */
export function startPointing(session: SheetSession, outside = false): void {
  session.pointingFrom ??= outside ? elsewhere : (session.typing?.sheet ?? session.sheet.id);
}

/** The sheet from which somebody went to look is in front again. */
export function stopPointing(session: SheetSession): void {
  const home = session.pointingFrom;
  session.pointingFrom = undefined;
  session.target = undefined;
  if (session.book.sheets.some(({ id }) => id === home)) session.showSheet(home!);
  session.options.changed();
}
