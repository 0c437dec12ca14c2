// Rows and columns that take the size of what they hold.
import { type Done, longChange } from '#pages/sheet/worker/session/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { type Axis, linesOf } from '#xlsx/edit/lines/line-kinds.ts';
import { fittingColumns, fittingRows } from '#xlsx/edit/lines/sizes.ts';

export function fit(
  session: SheetSession,
  axis: Axis,
  lines = linesOf(session.selection.ranges, axis),
): Done {
  const { editor, sheet, options } = session;
  const { measure, locale } = options;
  const doing = tr('Measuring…');
  return axis === 'row'
    ? longChange(session, { doing, step: tr('AutoFit Row Height') }, () =>
        fittingRows(editor, sheet, lines, measure),
      )
    : longChange(session, { doing, step: tr('AutoFit Column Width') }, () =>
        fittingColumns(editor, sheet, lines, measure, locale),
      );
}
