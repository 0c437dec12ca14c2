// New slicers: for a column of a table, or a field of a PivotTable.
import { finished } from '#core/bytes/paced.ts';
import { create } from '#core/lossless/edit.ts';
import { attr, descendants } from '#core/xml/node.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { renewingReports } from '#xlsx/edit/pivots/cache/refresh.ts';
import { cachedColumns } from '#xlsx/edit/pivots/cache/source-columns.ts';
import { fieldNamed } from '#xlsx/edit/pivots/fields/change-items.ts';
import { assertEditable } from '#xlsx/edit/pivots/limits.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import type { SheetRef, Table } from '#xlsx/model/sheet.ts';
import { cacheOf, formatCode, type ReportPlace } from '#xlsx/pivots/reports.ts';
import { addFrame, newer, newest } from './add-frame.ts';
import { followReports } from './follow-reports.ts';
import { pivotCacheId, reportEntry } from './pivot-links.ts';

/**
 * Builds the cache of a new slicer as markup and lets addFrame put it into the workbook with the
 * frame. A slicer of a table points to the table and column by their stored ids, inside an
 * extension. One of a PivotTable names the number of the data and the report, and starts with an
 * empty list of items. That list is filled only once the frame is there, after the data's items
 * have been read if the cache didn't list them. Each insertion is a single step.
 */
const main = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
const inCache = '{2F2917AC-EB37-4324-AD4E-5DD8C200BD13}';
/**
 * In EMUs: 241,300 is 19 points at 12,700 each.
 */
const usualHeight = { rowHeight: 241_300 };

/** As large as most slicers are, in points. */
export const usualSlicer = { width: 144, height: 198 };

/** Gives the frame's id. `geometry` is in points. */
export function insertTableSlicer(
  editor: WorkbookEditor,
  ref: SheetRef,
  { part, columns }: Table,
  column: string,
  box: Box,
  geometry: SheetGeometry,
): string {
  return editor.transact(tr('Insert Slicer'), () => {
    const root = editor.book.package.xml(part);
    // The position in `columns` has to be that of the “tableColumn” element, and `column` has to
    // be spelled just as in the table, since indexOf compares exactly.
    const stored = descendants(root, 'tableColumn')[columns.indexOf(column)];
    const place = { tableId: attr(root, 'id'), column: attr(stored, 'id') };
    // A function, because the cache's name is given to it by addFrame.
    const cache = (name: string) =>
      create('slicerCacheDefinition', { xmlns: newer, 'xmlns:x': main, name, sourceName: column }, [
        create('extLst', {}, [
          create('x:ext', { uri: inCache, 'xmlns:x15': newest }, [create('x15:tableSlicerCache', place)]),
        ]),
      ]);
    const frame = { kind: 'table', attributes: usualHeight, caption: column, box, cache } as const;
    return addFrame(editor, ref, tr('Insert Slicer'), frame, geometry);
  });
}

/** The PivotTable needn't show the field. Gives the frame's id. */
export function insertPivotSlicer(
  editor: WorkbookEditor,
  ref: SheetRef,
  report: ReportPlace,
  field: string,
  box: Box,
  geometry: SheetGeometry,
): string {
  // Stands before the step, so a PivotTable that can't be edited is refused before anything is
  // begun.
  assertEditable(editor.book, report.part);
  return editor.transact(tr('Insert Slicer'), () => {
    const at = fieldNamed(editor, report.part, field);
    // The data's own spelling of the field goes into the markup and the caption, not the one that
    // was typed.
    const { name: source } = cacheOf(editor.book, report.cache!).fields[at]!;
    // Has to be within the step: data without a number gets one here, which edits the cache part.
    const tabular = create('tabular', { pivotCacheId: pivotCacheId(editor, report.cache!) }, [
      create('items', { count: 0 }),
    ]);
    const cache = (name: string) =>
      create('slicerCacheDefinition', { xmlns: newer, name, sourceName: escapedText(source) }, [
        create('pivotTables', {}, [reportEntry(editor.book, report, 'pivotTable')]),
        create('data', {}, [tabular]),
      ]);
    const frame = { kind: 'pivot', attributes: usualHeight, caption: source, box, cache } as const;
    const id = addFrame(editor, ref, tr('Insert Slicer'), frame, geometry);
    // Only after addFrame, because followReports finds the slicers to fill through their
    // connections, and this one must be among them.
    listItems(editor, report, at);
    return id;
  });
}

/** Caches list the items only of fields that somebody looks at: now there is a slicer that does. */
function listItems(editor: WorkbookEditor, { part, cache }: ReportPlace, at: number): void {
  const known = cacheOf(editor.book, cache!);
  // Only a stored field whose items aren't listed needs the renewal; if they are listed, that work
  // is skipped.
  if (known.fields[at]!.items.length === 0 && known.fields[at]!.isStored)
    finished(
      renewingReports(
        editor,
        cache!,
        cachedColumns(editor.book, known, id => formatCode(editor.book, id)),
      ),
    );
  // Comes last, as it builds the slicer's list from the items that the renewal may just have
  // added.
  followReports(editor, part);
}
