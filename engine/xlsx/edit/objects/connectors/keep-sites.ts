// Another form has other sites: the connectors of an object stay at the nearest one.
import { renumberedSite } from '#shapes/place/renumbered-site.ts';
import { emuPerPoint } from '#types/units.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import {
  type AttachableObject,
  type AttachedEnd,
  hasAttachedLines,
  sheetConnections,
} from './connections.ts';
import { attachConnector } from './follow-objects.ts';

/** `change` gives these objects other outlines. `geometry` is in points. */
export function keepSites(
  editor: WorkbookEditor,
  ref: SheetRef,
  ids: readonly string[],
  geometry: SheetGeometry,
  change: () => void,
): void {
  const connections = () => sheetConnections(editor.book, editor.sheet(ref), geometry);
  // Has to be read before `change` runs, because the old sites can't be found afterwards. Without
  // attached connectors only the change itself is made.
  const before = hasAttachedLines(editor.book, editor.sheet(ref)) ? connections() : undefined;
  change();
  if (!before) return;
  const { objects } = connections();
  const moved = (end: AttachedEnd | undefined): AttachedEnd | undefined => {
    // Ends at objects whose outline stays the same keep their number.
    if (!end || !ids.includes(end.id)) return end;
    const [former, now] = [before.objects, objects].map(all => placesOf(all, end.id));
    // An object without sites before or after gives nothing to compare, so the old number stays.
    return former!.length > 0 && now!.length > 0
      ? { ...end, site: renumberedSite(end.site, former!, now!) }
      : end;
  };
  for (const { line, start, end } of before.lines) {
    const ends = { start: moved(start), end: moved(end) };
    // Connectors whose numbers both still hold are not written or led again here; free ones fall
    // out the same way.
    if (ends.start?.site === start?.site && ends.end?.site === end?.site) continue;
    // Both ends are passed even if only one was renumbered, since `attachConnector` frees an end
    // that is left out.
    attachConnector(
      editor,
      ref,
      line.id,
      { ...(ends.start && { start: ends.start }), ...(ends.end && { end: ends.end }) },
      geometry,
    );
  }
}

/**
 * Unusable sites stay as undefined entries: dropping them would shift the numbers of those after
 * them.
 */
const placesOf = (objects: readonly AttachableObject[], id: string) =>
  (objects.find(each => each.id === id)?.sites ?? []).map(
    site => site && { x: site.x * emuPerPoint, y: site.y * emuPerPoint },
  );
