// What slicers and timelines leave behind when their frames go, or the sheet that shows them.
import { attribute, attributeEntries } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { keepChildren } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { attr } from '#core/xml/node.ts';
import { changeParts, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { framesOn } from '#xlsx/slicers/frame-parts.ts';

const kinds = ['slicer', 'timeline'] as const;

/** Takes those of the names out of the sheet's lists. What they filter stays filtered. Call it within a step. */
export function removeFrames(editor: WorkbookEditor, ref: SheetRef, names: ReadonlySet<string>): void {
  const sheet = editor.sheet(ref);
  const lists = kinds
    .flatMap(kind => framesOn(editor.book, sheet, kind))
    .filter(({ name }) => names.has(name));
  if (lists.length === 0) return;
  const emptied = new Set<string>();
  changeParts(editor, parts => {
    for (const part of new Set(lists.map(each => each.part))) {
      const root = parts.root(part);
      keepChildren(root, entry => !names.has(attribute(entry, 'name') ?? ''));
      if (elements(root).length > 0) continue;
      for (const id of unlink(parts, sheet.part, part)) emptied.add(id);
    }
  });
  if (emptied.size > 0) editSheetMarkup(editor, ref, root => dropEntries(root, emptied));
  dropUnusedCaches(
    editor,
    lists.map(({ cachePart }) => cachePart),
  );
}

/** Of the given caches, those that no slicer and no timeline names any more. Call it within a step. */
export function dropUnusedCaches(editor: WorkbookEditor, candidates: readonly string[]): void {
  const { book } = editor;
  const used = new Set(
    book.sheets.flatMap(sheet =>
      kinds.flatMap(kind => framesOn(book, sheet, kind).map(each => each.cachePart)),
    ),
  );
  const lost = candidates.filter(part => !used.has(part) && book.package.has(part));
  if (lost.length === 0) return;
  const gone = new Set(lost.map(part => attr(book.package.xml(part), 'name').toLowerCase()));
  changeParts(editor, parts => {
    const ids = new Set(lost.flatMap(part => unlink(parts, book.part, part)));
    dropEntries(parts.root(book.part), ids);
  });
  editor.changeBook({
    names: editor.book.names.filter(
      ({ name, formula }) => formula !== '#N/A' || !gone.has(name.toLowerCase()),
    ),
  });
}

/** The caches of all slicers and timelines that a sheet shows. */
export const cachesUsedOn = (editor: WorkbookEditor, part: string): readonly string[] =>
  kinds.flatMap(kind => framesOn(editor.book, { part }, kind).map(each => each.cachePart));

/** Gives the ids of the links that led from one part to the other. */
function unlink(parts: WorkbookParts, from: string, to: string): readonly string[] {
  const ids = parts.relationships(from).flatMap(({ id, target }) => (target === to ? [id] : []));
  parts.unlink(from, new Set(ids));
  return ids;
}

/** Entries stand in a list of their kind, which stands in an extension: what is left empty goes, too. */
function dropEntries(root: LosslessNode, ids: ReadonlySet<string>): boolean {
  const extensions = first(root, 'extLst');
  if (!extensions) return false;
  const isNamed = (entry: LosslessNode) =>
    attributeEntries(entry).some(([name, value]) => name.endsWith(':id') && ids.has(value));
  keepChildren(extensions, extension => {
    const lists = elements(extension);
    const held = lists.filter(list => elements(list).some(isNamed));
    for (const list of held) keepChildren(list, each => !isNamed(each));
    return held.length === 0 || lists.some(list => elements(list).length > 0);
  });
  if (elements(extensions).length === 0) removeChildren(root, 'extLst');
  return true;
}
