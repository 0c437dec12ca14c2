// Slicers and timelines on a copied sheet: their names belong to the whole workbook, so that copies need new ones. Those
// that filter something on the sheet filter its copy there.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, keepChildren } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { storedRoot } from '#core/package/stored-trees.ts';
import { attr, childElements, descendants } from '#core/xml/node.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { addCache, type NewFrameKind } from '#xlsx/edit/slicers/add-frame.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { framesOn, type StoredFrame } from '#xlsx/slicers/frame-parts.ts';

/** In the lists of slicers and timelines, and in the drawings that show them. */
const elements = ['slicer', 'timeline', 'timeslicer'];
const isList = (part: string) => /\/(?:slicers|timelines)\/[^/]+\.xml$/i.test(part);

/** `copied` names the parts that were made for the copy, by those of the original. */
export function followCopiedSlicers(
  editor: WorkbookEditor,
  original: Sheet,
  copy: Sheet,
  copied: ReadonlyMap<string, string>,
): void {
  // Has to come first: the frames are read from the book below, and are then found again in their
  // parts by the new names.
  renameCopies(editor, [...copied.values()]);
  // From the part of an original cache to the name of the copy's own. Slicers that share a cache
  // on the original thus share one on the copy too.
  const caches = new Map<string, string>();
  for (const kind of ['slicer', 'timeline'] as const) {
    for (const frame of framesOn(editor.book, copy, kind)) {
      const cache = caches.get(frame.cachePart) ?? ownCache(editor, original, copy, copied, frame);
      // Such a frame keeps the cache of the original, and goes on filtering the other sheets along
      // with it.
      if (cache === undefined) continue;
      caches.set(frame.cachePart, cache);
      editPart(editor, frame.part, root => {
        for (const each of walk(root, kind))
          if (attribute(each, 'name') === frame.name) setAttribute(each, 'cache', cache);
        return true;
      });
    }
  }
}

/** The name of a new cache for what the copy holds; nothing where the frame filters other sheets alone. */
function ownCache(
  editor: WorkbookEditor,
  original: Sheet,
  copy: Sheet,
  copied: ReadonlyMap<string, string>,
  { cachePart, cache }: StoredFrame,
): string | undefined {
  const { package: source } = editor.book;
  // Only caches that filter a table have this element; for the others no table is found and
  // `ownTable` stays undefined.
  const tableId = attr(descendants(cache, 'tableSlicerCache')[0], 'tableId');
  const table = original.tables.find(({ part }) => attr(source.xml(part), 'id') === tableId);
  // The keys of `copied` are part names as the package writes them, so the table's part is brought
  // to that form first.
  const ownTable = tableId && table ? copied.get(source.partName(table.part)) : undefined;
  // The cache still speaks of the original sheet, so its entries are compared with the original's
  // id, not the copy's.
  const isHere = (tab: string | undefined) => tab === String(original.id);
  const hasReports = descendants(cache, 'pivotTable').some(each => isHere(attr(each, 'tabId')));
  if (!ownTable && !hasReports) return undefined;
  const isTimeline = descendants(cache, 'state').length > 0;
  const kind: NewFrameKind = ownTable ? 'table' : isTimeline ? 'timeline' : 'pivot';
  return addCache(editor, kind, attr(cache, 'sourceName'), name => {
    // The original's slicers go on using the stored tree, so the changes are made to a clone.
    const root = cloneTree(storedRoot(source, cachePart));
    setAttribute(root, 'name', name);
    for (const entry of walk(root, 'tableSlicerCache'))
      if (ownTable) setAttribute(entry, 'tableId', attr(source.xml(ownTable), 'id'));
    for (const list of walk(root, 'pivotTables')) {
      // Reports on other sheets stay with the original cache alone. With an original of id 1 and a
      // copy of id 4, a list for tabs 1 and 2 keeps the entry for 1, which then says 4.
      keepChildren(list, each => isHere(attribute(each, 'tabId')));
      for (const entry of walk(list, 'pivotTable')) setAttribute(entry, 'tabId', copy.id);
    }
    return root;
  });
}

function renameCopies(editor: WorkbookEditor, copied: readonly string[]): void {
  const own = new Set(copied);
  const { package: source } = editor.book;
  const namesIn = (part: string) => childElements(source.xml(part)).map(each => attr(each, 'name'));
  const lists = source.partNames().filter(isList);
  // Names that lists outside the copy use, in lower case because names that differ only in case
  // count as the same.
  const taken = new Set(
    lists
      .filter(part => !own.has(part))
      .flatMap(namesIn)
      .map(name => name.toLowerCase()),
  );
  const renames = new Map<string, string>();
  // The copied lists still hold the names of the original. “Region” becomes “Region 1”, or “Region
  // 2” if that is taken; “Region 1” becomes “Region 1 1”, as a number at the end isn't counted on.
  for (const name of lists.filter(part => own.has(part)).flatMap(namesIn)) {
    let number = 1;
    while (taken.has(`${name} ${number}`.toLowerCase())) number++;
    renames.set(name, `${name} ${number}`);
    // Noted at once, so that the next name of the same copy can't get it too.
    taken.add(`${name} ${number}`.toLowerCase());
  }
  if (renames.size === 0) return;
  // Drawings show a slicer by its name, so they have to change together with the lists or they
  // would point to the original's.
  for (const part of copied) {
    if (isList(part) || /\/drawings\/[^/]+\.xml$/i.test(part))
      editPart(editor, part, root => rename(root, renames));
  }
}

function rename(root: LosslessNode, renames: ReadonlyMap<string, string>): boolean {
  const named = elements.flatMap(name => walk(root, name));
  for (const each of named) {
    const name = renames.get(attribute(each, 'name') ?? '');
    if (name) setAttribute(each, 'name', name);
  }
  return named.length > 0;
}
