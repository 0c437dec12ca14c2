// Whoever gives a table's column another name means the same data: PivotTables go on with it at their next refresh.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { withRenamedFields } from '#xlsx/pivots/layout/calculated-fields.ts';
import { allReports, cacheOf } from '#xlsx/pivots/reports.ts';
import { decodeXstring } from '#xlsx/read/cells/shared-strings.ts';
import { cachesOf, connectedReports } from '#xlsx/slicers/frame-parts.ts';
import { renameAskedFields } from './asked-fields.ts';

/** The new names by the old ones in small letters. */
type Renamed = ReadonlyMap<string, string>;

/** Has the fields, and what names them, follow. Call it within a step. */
export function renameSourceFields(step: WorkbookStep, table: string, renamed: Renamed): void {
  const isOwn = (cache: string | undefined) => {
    const source = cache === undefined ? undefined : cacheOf(step.book, cache).source;
    return source !== undefined && 'name' in source && source.name.toLowerCase() === table.toLowerCase();
  };
  const caches = new Set(allReports(step.book).flatMap(({ cache }) => (cache && isOwn(cache) ? cache : [])));
  if (caches.size === 0) return;
  for (const cache of caches) {
    editPart(step, cache, root =>
      elements(first(root, 'cacheFields'), 'cacheField')
        .map(field => {
          const formula = attribute(field, 'formula');
          if (formula === undefined) return rename(field, 'name', renamed);
          setAttribute(field, 'formula', escapedText(withRenamedFields(decodeXstring(formula), renamed)));
          return true;
        })
        .includes(true),
    );
  }
  for (const frames of ['slicer', 'timeline'] as const) {
    for (const part of cachesOf(step.book, frames)) {
      const [report] = connectedReports(step.book, step.book.package.xml(part));
      if (isOwn(report?.cache)) editPart(step, part, root => rename(root, 'sourceName', renamed));
    }
  }
  renameAskedFields(step, caches, renamed);
}

function rename(element: LosslessNode, name: string, renamed: Renamed): boolean {
  const now = renamed.get(decodeXstring(attribute(element, name) ?? '').toLowerCase());
  if (now !== undefined) setAttribute(element, name, escapedText(now));
  return now !== undefined;
}
