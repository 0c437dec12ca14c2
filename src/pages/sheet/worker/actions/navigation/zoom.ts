// The zoom that shows just what is selected.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { zoomToSelection } from '#xlsx/grid/geometry/zoom-to-selection.ts';

export function zoomOnSelection(session: SheetSession): void {
  const { editor, sheet, selection, size, ground } = session;
  const { headings } = session.window();
  // Headings are measured at the present scale and zoom, so both are divided out: 60 wide at scale
  // 2 and zoom 150 gives 20.
  const heading = (length: number) => (length * 100) / (size.scale * sheet.view.zoom);
  const [range] = selection.ranges;
  // Just the first selected range counts.
  const zoom = zoomToSelection(sheet, range, ground.geometry, {
    width: size.width / size.scale,
    height: size.height / size.scale,
    headingWidth: heading(headings.width),
    headingHeight: heading(headings.height),
  });
  // Without a fitting zoom neither view nor scroll place changes.
  if (zoom === undefined) return;
  editor.changeView(sheet, { zoom: Math.round(zoom * 100) });
  // Asked again after the zoom changed, because the line starts used for scrolling must belong to
  // the new zoom.
  const { columns, rows } = session.window();
  session.scrollTo(
    columns.lines.start(range.left) - columns.lines.start(1),
    rows.lines.start(range.top) - rows.lines.start(1),
  );
}
