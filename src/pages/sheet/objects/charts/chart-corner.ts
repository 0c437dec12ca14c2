// The corner of the cells behind the selected chart: pulled, the chart shows more of them, or fewer.
import { type DataRange, sourcesOfRange } from '#charts/data/data-range.ts';
import { rangeUseOf } from '#charts/design/forms.ts';
import { handleSize } from '#pages/sheet/worker/painting/paint-marks.ts';
import { type HeldCorner, heldCorner } from '#pages/sheet/worker/pointer/held-corner.ts';
import { type Drag, onceMoved, type Tool } from '#pages/sheet/worker/pointer/tool.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import type { Position } from '#xlsx/model/address.ts';
import { chartActions } from './chart-actions.ts';
import { cellsOfChart } from './chart-ranges.ts';
import type { OuterChart } from './outer-chart.ts';

/**
 * Turns a drag on the bottom corner of the selected chart's data range into a new set of series.
 * The tool offers itself only within reach of that corner, and only where the chart's cells form
 * one rectangle on this sheet. While the pointer moves, session.target holds the range to preview;
 * the release clears it and hands the series to the outer chart, or else to an edit of the chart.
 */
const { editChart, frameOuterChart } = chartActions;

export const chartCorner: Tool = ({ session, at, window, hit }) => {
  if (at.menu || at.picks || hit.zone !== 'cells' || session.editor.options.viewOnly) return undefined;
  const { whole, ...chart } = cellsOfChart(session);
  if (!whole) return undefined;
  const box = window.boxOf(whole);
  const near = handleSize * window.place.scale;
  const corner = window.mirrored ? box.x : box.x + box.width;
  // The reach grows with the zoom, and in a mirrored window the corner lies on the left edge of
  // the box.
  if (Math.abs(at.x - corner) >= near || Math.abs(at.y - box.y - box.height) >= near) return undefined;
  const cursor = window.mirrored ? 'nesw-resize' : 'nwse-resize';
  const held = heldCorner(at, box, window.mirrored);
  return {
    hover: { cursor },
    press: () => onceMoved(at, { ...pulling(session, chart, whole, held), cursor }),
  };
};

function pulling(
  session: SheetSession,
  { sources, form }: OuterChart,
  range: DataRange,
  held: HeldCorner,
): Omit<Drag, 'cursor'> {
  const show = (target: DataRange | undefined) => {
    session.target = target;
    session.options.changed();
  };
  let to = range;
  return {
    move: (at, window) => {
      to = pulledTo(range, held(at, window));
      show(to);
      return {};
    },
    end: () => {
      // The preview goes first, so it is also cleared when the range ends up unchanged and nothing
      // is edited.
      show(undefined);
      if (to.bottom === range.bottom && to.right === range.right) return;
      // Each series that existed keeps its index in from. With 2 sources pulled to 3, the first
      // two carry 0 and 1, and the third has none.
      const series = sourcesOfRange(to, form && rangeUseOf(form)).map((source, from) =>
        from < sources.length ? { ...source, from } : source,
      );
      if (session.outerChart) frameOuterChart(session, { ...session.outerChart, pulled: series });
      else editChart(session, tr('Select Data'), { series });
    },
  };
}

/** Names and one number stay. */
function pulledTo(range: DataRange, { row, column }: Position): DataRange {
  const { by, names, categories } = range;
  // Series in columns have their names in rows on top and categories in columns at the left;
  // series in rows swap the two. With top 2 and one row of names, bottom stops at 3, so one row of
  // values is left.
  const [above, before] = by === 'columns' ? [names, categories] : [categories, names];
  return {
    ...range,
    bottom: Math.max(row, range.top + above),
    right: Math.max(column, range.left + before),
  };
}
