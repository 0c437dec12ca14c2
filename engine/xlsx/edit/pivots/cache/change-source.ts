// Gives a PivotTable other data. Reports that shared the old data keep it.
import type { Paced } from '#core/bytes/paced.ts';
import { attributeEntries, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import { tr } from '#types/tr.ts';
import { changeParts, editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { assertDataEditable } from '#xlsx/edit/pivots/limits.ts';
import { registerCache } from '#xlsx/edit/pivots/report/insert-report.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { PivotSource } from '#xlsx/pivots/model/cache.ts';
import { allReports } from '#xlsx/pivots/reports.ts';
import { connectionsOf } from '#xlsx/slicers/connections.ts';
import { refreshingReport } from './refresh.ts';
import { PivotTableError, sourceArea } from './source-columns.ts';

/** Call it within a step. */
export function* changingSource(
  editor: WorkbookEditor,
  part: string,
  source: NonNullable<PivotSource>,
  mayCover = false,
): Paced<void> {
  if (!sourceArea(editor.book, source)) throw new PivotTableError(tr('Reference isn’t valid.'));
  assertDataEditable(editor.book, part);
  const shared = editor.book.package.related(part, 'pivotCacheDefinition')!;
  const isAlone = allReports(editor.book).every(each => each.part === part || each.cache !== shared);
  const connected = (['slicer', 'timeline'] as const).flatMap(kind => connectionsOf(editor.book, part, kind));
  if (connected.some(({ reports }) => reports.length > 1)) {
    throw new PivotTableError(
      tr(
        'A slicer or timeline filters this PivotTable together with others. Change its report connections first.',
      ),
    );
  }
  const cache = isAlone ? shared : ownCache(editor, part, shared);
  editPart(editor, cache, root => {
    const node = first(first(root, 'cacheSource'), 'worksheetSource');
    if (!node) return false;
    for (const [name] of attributeEntries(node)) removeAttribute(node, name);
    for (const [name, value] of Object.entries(source)) setAttribute(node, name, value);
    return true;
  });
  yield* refreshingReport(editor, part, mayCover);
}

/** A copy of the data for this report alone. */
function ownCache(editor: WorkbookEditor, part: string, shared: string): string {
  const made = changeParts(editor, parts => {
    const cache = parts.add(shared, parts.bytes(shared), parts.contentType(shared)!);
    const records = parts.related(shared, 'pivotCacheRecords');
    if (records) {
      const copy = parts.add(records, parts.bytes(records), parts.contentType(records)!);
      const id = parts.relate(cache, 'pivotCacheRecords', copy);
      setAttribute(parts.root(cache), 'r:id', id);
    }
    const links = parts.relationships(part).filter(({ type }) => type.endsWith('/pivotCacheDefinition'));
    parts.unlink(part, new Set(links.map(({ id }) => id)));
    parts.relate(part, 'pivotCacheDefinition', cache);
    return cache;
  });
  editPart(editor, made, root => {
    // Slicers know the data by this number.
    for (const each of walk(root, 'pivotCacheDefinition')) removeAttribute(each, 'pivotCacheId');
    return true;
  });
  const id = registerCache(editor, made);
  editPart(editor, part, root => {
    setAttribute(root, 'cacheId', id);
    return true;
  });
  return made;
}
