// Slicers and timelines on a copied sheet: their names belong to the whole workbook, so that copies need new ones. Those
// that filter something on the sheet filter its copy there.
import { attr, childElements, descendants } from '#core/xml/node.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { addCache, type NewFrameKind } from '#xlsx/edit/slicers/add-frame.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { findDescendants, keepChildren, type RawElement } from '#xlsx/raw-xml/element.ts';
import { parseRawXml } from '#xlsx/raw-xml/parse.ts';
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
  renameCopies(editor, [...copied.values()]);
  const caches = new Map<string, string>();
  for (const kind of ['slicer', 'timeline'] as const) {
    for (const frame of framesOn(editor.book, copy, kind)) {
      const cache = caches.get(frame.cachePart) ?? ownCache(editor, original, copy, copied, frame);
      if (cache === undefined) continue;
      caches.set(frame.cachePart, cache);
      editPart(editor, frame.part, root => {
        for (const { attrs } of findDescendants(root, kind))
          if (attrs.get('name') === frame.name) attrs.set('cache', cache);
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
  const tableId = attr(descendants(cache, 'tableSlicerCache')[0], 'tableId');
  const table = original.tables.find(({ part }) => attr(source.xml(part), 'id') === tableId);
  const ownTable = tableId && table ? copied.get(source.partName(table.part)) : undefined;
  const isHere = (tab: string | undefined) => tab === String(original.id);
  const hasReports = descendants(cache, 'pivotTable').some(each => isHere(attr(each, 'tabId')));
  if (!ownTable && !hasReports) return undefined;
  const isTimeline = descendants(cache, 'state').length > 0;
  const kind: NewFrameKind = ownTable ? 'table' : isTimeline ? 'timeline' : 'pivot';
  return addCache(editor, kind, attr(cache, 'sourceName'), name => {
    const { root } = parseRawXml(source.partPeek(cachePart));
    root.attrs.set('name', name);
    for (const { attrs } of findDescendants(root, 'tableSlicerCache'))
      if (ownTable) attrs.set('tableId', attr(source.xml(ownTable), 'id'));
    for (const list of findDescendants(root, 'pivotTables')) {
      keepChildren(list, ({ attrs }) => isHere(attrs.get('tabId')));
      for (const { attrs } of findDescendants(list, 'pivotTable')) attrs.set('tabId', String(copy.id));
    }
    return root;
  });
}

function renameCopies(editor: WorkbookEditor, copied: readonly string[]): void {
  const own = new Set(copied);
  const { package: source } = editor.book;
  const namesIn = (part: string) => childElements(source.xml(part)).map(each => attr(each, 'name'));
  const lists = source.partNames().filter(isList);
  const taken = new Set(
    lists
      .filter(part => !own.has(part))
      .flatMap(namesIn)
      .map(name => name.toLowerCase()),
  );
  const renames = new Map<string, string>();
  for (const name of lists.filter(part => own.has(part)).flatMap(namesIn)) {
    let number = 1;
    while (taken.has(`${name} ${number}`.toLowerCase())) number++;
    renames.set(name, `${name} ${number}`);
    taken.add(`${name} ${number}`.toLowerCase());
  }
  if (renames.size === 0) return;
  for (const part of copied) {
    if (isList(part) || /\/drawings\/[^/]+\.xml$/i.test(part))
      editPart(editor, part, root => rename(root, renames));
  }
}

function rename(root: RawElement, renames: ReadonlyMap<string, string>): boolean {
  const named = elements.flatMap(name => findDescendants(root, name));
  for (const { attrs } of named) {
    const name = renames.get(attrs.get('name') ?? '');
    if (name) attrs.set('name', name);
  }
  return named.length > 0;
}
