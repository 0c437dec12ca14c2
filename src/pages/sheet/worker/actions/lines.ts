// Rows and columns that take the size of what they hold.

import { type Done, longChange } from '#pages/sheet/worker/session/requests/long-work.ts';
import { workOnGroup } from '#pages/sheet/worker/session/requests/sheet-group.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { pixelsPerPoint } from '#types/units.ts';
import { type Axis, linesOf } from '#xlsx/edit/lines/line-kinds.ts';
import type { LineSpan } from '#xlsx/edit/lines/line-span.ts';
import { fittingColumns, fittingRows } from '#xlsx/edit/lines/sizes.ts';
import type { FittedColumns } from '#xlsx/grid/geometry/column-fit.ts';
import { charactersIn, columnPixels, defaultWidth, digitWidth } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Range } from '#xlsx/model/address.ts';

/** Without `lines`, what is selected: columns by the selected cells, unless whole ones are. */
export function fit(session: SheetSession, axis: Axis, lines?: readonly LineSpan[]): Done {
  const { editor, options } = session;
  const { measure, locale } = options;
  const { ranges } = session.selection;
  const doing = tr('Measuring…');
  return axis === 'row'
    ? longChange(session, { doing, step: tr('AutoFit Row Height') }, () =>
        workOnGroup(session, id => fittingRows(editor, id, lines ?? linesOf(ranges, axis), measure)),
      )
    : longChange(session, { doing, step: tr('AutoFit Column Width') }, () =>
        workOnGroup(session, id =>
          fittingColumns(editor, id, lines ?? ranges.map(fittedBy), measure, locale),
        ),
      );
}

const fittedBy = ({ left, right, top, bottom }: Range): FittedColumns => ({
  from: left,
  to: right,
  top,
  bottom,
});

/** What the selected lines have in common: points of height, or characters of width; nothing where they differ. */
export function lineSize(session: SheetSession, axis: Axis): number | undefined {
  const { book, sheet, selection, options } = session;
  const { rows, columns } = session.geometry(sheet);
  const offsets = axis === 'row' ? rows : columns;
  const [size, ...others] = linesOf(selection.ranges, axis).map(({ from, to }) =>
    offsets.commonSize(from, to),
  );
  if (size === undefined || others.some(other => other !== size)) return undefined;
  if (axis === 'row') return size / pixelsPerPoint;
  return charactersIn(sheet.view.showFormulas ? size / 2 : size, digitWidth(book, options.measure));
}

/** The width in characters of the columns that have none of their own. */
export function usualWidth({ book, sheet, options }: SheetSession): number {
  const digit = digitWidth(book, options.measure);
  return charactersIn(columnPixels(defaultWidth(sheet, digit), digit), digit);
}
