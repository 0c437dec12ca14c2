// New timelines, for a field of dates in a PivotTable.
import { create } from '#core/lossless/edit.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { PivotTableError } from '#xlsx/edit/pivots/cache/source-columns.ts';
import { fieldNamed } from '#xlsx/edit/pivots/fields/change-items.ts';
import { assertEditable } from '#xlsx/edit/pivots/limits.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { cacheOf, type ReportPlace } from '#xlsx/pivots/reports.ts';
import { isoDay } from '#xlsx/slicers/periods.ts';
import { addFrame, newest } from './add-frame.ts';
import { pivotCacheId, reportEntry } from './pivot-links.ts';
import { yearsOfField } from './years-of-field.ts';

/** As large as most timelines are, in points. */
export const usualTimeline = { width: 262.5, height: 108 };

/** The PivotTable needn't show the field. Gives the frame's id; `geometry` is in points. */
export function insertTimeline(
  editor: WorkbookEditor,
  ref: SheetRef,
  report: ReportPlace,
  field: string,
  box: Box,
  geometry: SheetGeometry,
): string {
  // All that can be refused, the PivotTable, the field or its lack of dates, is checked before the
  // step begins.
  assertEditable(editor.book, report.part);
  const at = fieldNamed(editor, report.part, field);
  // The name as the data spells it, which is what the cache has to refer to. The error below shows
  // the name as it was asked for.
  const { name: source } = cacheOf(editor.book, report.cache!).fields[at]!;
  const years = yearsOfField(editor.book, report.cache!, at);
  // yearsOfField gives nothing for a field without dates, and a timeline can't do without bounds.
  if (!years) throw new PivotTableError(tr('The field “{name}” has no dates.', { name: field }));
  return editor.transact(tr('Insert Timeline'), () => {
    const state = {
      minimalRefreshVersion: 6,
      lastRefreshVersion: 6,
      pivotCacheId: pivotCacheId(editor, report.cache!),
      filterType: 'unknown',
    };
    // The same two days that followReports later compares with the field's dates, so the bounds
    // move along when the data does.
    const days = { startDate: isoDay(years.start), endDate: isoDay(years.end) };
    // The state gets bounds but no selection, so a new timeline filters nothing until a period is
    // chosen.
    const cache = (name: string) =>
      create('timelineCacheDefinition', { xmlns: newest, name, sourceName: escapedText(source) }, [
        create('pivotTables', {}, [reportEntry(editor.book, report, 'pivotTable')]),
        create('state', state, [create('bounds', days)]),
      ]);
    // “level” is a position in timeLevels. The view starts at the first day of the bounds.
    const attributes = { level: 2, selectionLevel: 2, scrollPosition: isoDay(years.start) };
    const frame = { kind: 'timeline', attributes, caption: source, box, cache } as const;
    // Unlike a slicer, a timeline needs no listing of items afterwards: its cache is complete with
    // the bounds.
    return addFrame(editor, ref, tr('Insert Timeline'), frame, geometry);
  });
}
