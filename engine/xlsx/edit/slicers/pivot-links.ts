// How caches of slicers and timelines name the PivotTables that they filter, and the data behind these.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { attr, descendants } from '#core/xml/node.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { allReports, definitionOf, type ReportPlace } from '#xlsx/pivots/reports.ts';
import { connectionsOf } from '#xlsx/slicers/connections.ts';
import { newer } from './add-frame.ts';

const extension = '{725AE2AE-9491-48be-B2B4-4EB974FC3084}';

/** `name` is that of the element, with the prefix that it needs. */
export const reportEntry = (book: Workbook, { sheet, part }: ReportPlace, name: string): LosslessNode =>
  create(name, { tabId: sheet.id, name: escapedText(definitionOf(book, part).name) });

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
    const extensions = ensureChild(root, 'extLst');
    const [inner] = walk(extensions, 'pivotCacheDefinition');
    if (inner) setAttribute(inner, 'pivotCacheId', id);
    else
      extensions.children.unshift(
        create(sameNamespace(root, 'ext'), { uri: extension, 'xmlns:x14': newer }, [
          create('x14:pivotCacheDefinition', { pivotCacheId: id }),
        ]),
      );
    return true;
  });
  return id;
}

/** Call it before the PivotTable gets its new name. */
export const renameConnections = (editor: WorkbookEditor, part: string, name: string): void =>
  changeEntries(editor, part, each => setAttribute(each, 'name', escapedText(name)));

/** Call it before the PivotTable leaves its sheet. */
export const moveConnections = (editor: WorkbookEditor, part: string, { id }: Sheet): void =>
  changeEntries(editor, part, each => setAttribute(each, 'tabId', id));

function changeEntries(editor: WorkbookEditor, part: string, change: (entry: LosslessNode) => void): void {
  const { book } = editor;
  const own = allReports(book).find(each => each.part === part);
  if (!own) return;
  const before = definitionOf(book, part).name.toLowerCase();
  for (const kind of ['slicer', 'timeline'] as const) {
    for (const { cachePart } of connectionsOf(book, part, kind)) {
      editPart(editor, cachePart, root => {
        for (const entry of walk(root, 'pivotTable')) {
          const isOwn =
            attribute(entry, 'tabId') === String(own.sheet.id) &&
            attribute(entry, 'name')?.toLowerCase() === before;
          if (isOwn) change(entry);
        }
        return true;
      });
    }
  }
}
