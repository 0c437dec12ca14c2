// How caches of slicers and timelines name the PivotTables that they filter, and the data behind these.

import { namesInOrder } from '#core/lossless/child-order.ts';
import { attr, descendants } from '#core/xml/node.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { allReports, definitionOf, type ReportPlace } from '#xlsx/pivots/reports.ts';
import {
  ensureChild,
  findDescendants,
  type RawElement,
  rawElement,
  sameNamespace,
} from '#xlsx/raw-xml/element.ts';
import { escapedText } from '#xlsx/raw-xml/xstring.ts';
import { connectionsOf } from '#xlsx/slicers/connections.ts';
import { newer } from './add-frame.ts';

const cacheOrder = namesInOrder('pivotCacheDefinition');
const extension = '{725AE2AE-9491-48be-B2B4-4EB974FC3084}';

/** `name` is that of the element, with the prefix that it needs. */
export const reportEntry = (book: Workbook, { sheet, part }: ReportPlace, name: string): RawElement =>
  rawElement(name, { tabId: sheet.id, name: escapedText(definitionOf(book, part).name) });

/** The number by which slicers name a PivotTable's data; 0 where it has none. */
export const pivotCacheIdOf = ({ package: source }: Workbook, cache: string): number =>
  Number(attr(descendants(source.xml(cache), 'pivotCacheDefinition').at(-1), 'pivotCacheId') || 0);

/** The same, given where there is none. Call it within a step. */
export function pivotCacheId(editor: WorkbookEditor, cache: string): number {
  const { package: source } = editor.book;
  const known = pivotCacheIdOf(editor.book, cache);
  if (known > 0) return known;
  const others = source
    .relationships(editor.book.part)
    .filter(({ type, target }) => type.endsWith('/pivotCacheDefinition') && source.has(target));
  const id = Math.max(0, ...others.map(({ target }) => pivotCacheIdOf(editor.book, target))) + 1;
  editPart(editor, cache, root => {
    const extensions = ensureChild(root, 'extLst', cacheOrder);
    const [inner] = findDescendants(extensions, 'pivotCacheDefinition');
    if (inner) inner.attrs.set('pivotCacheId', String(id));
    else
      extensions.children.unshift(
        rawElement(sameNamespace(root, 'ext'), { uri: extension, 'xmlns:x14': newer }, [
          rawElement('x14:pivotCacheDefinition', { pivotCacheId: id }),
        ]),
      );
    return true;
  });
  return id;
}

/** Call it before the PivotTable gets its new name. */
export const renameConnections = (editor: WorkbookEditor, part: string, name: string): void =>
  changeEntries(editor, part, ({ attrs }) => attrs.set('name', escapedText(name)));

/** Call it before the PivotTable leaves its sheet. */
export const moveConnections = (editor: WorkbookEditor, part: string, { id }: Sheet): void =>
  changeEntries(editor, part, ({ attrs }) => attrs.set('tabId', String(id)));

function changeEntries(editor: WorkbookEditor, part: string, change: (entry: RawElement) => unknown): void {
  const { book } = editor;
  const own = allReports(book).find(each => each.part === part);
  if (!own) return;
  const before = definitionOf(book, part).name.toLowerCase();
  for (const kind of ['slicer', 'timeline'] as const) {
    for (const { cachePart } of connectionsOf(book, part, kind)) {
      editPart(editor, cachePart, root => {
        for (const entry of findDescendants(root, 'pivotTable')) {
          const { attrs } = entry;
          const isOwn =
            attrs.get('tabId') === String(own.sheet.id) && attrs.get('name')?.toLowerCase() === before;
          if (isOwn) change(entry);
        }
        return true;
      });
    }
  }
}
