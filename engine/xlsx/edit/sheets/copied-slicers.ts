// Slicers and timelines on a copied sheet: their names belong to the whole workbook, so that copies need new ones.
import { attr, childElements } from '#core/xml/node.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { findDescendants, type RawElement } from '#xlsx/raw-xml/element.ts';

/** In the lists of slicers and timelines, and in the drawings that show them. */
const elements = ['slicer', 'timeline', 'timeslicer'];
const isList = (part: string) => /\/(?:slicers|timelines)\/[^/]+\.xml$/i.test(part);

/** `copied` are the parts that were made for the copy. */
export function renameCopiedSlicers(editor: WorkbookEditor, copied: readonly string[]): void {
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
