// Lists that newer programs keep in the extensions of a sheet, because the older ones can't hold what is in them.
import { type Range, rangeText } from '#xlsx/model/address.ts';
import {
  cloneRaw,
  elementChildren,
  ensureChild,
  isElement,
  keepChildren,
  type RawElement,
  rawChild,
  rawChildren,
  rawElement,
  rawText,
  sameNamespace,
  setChildren,
  setRawChild,
} from '#xlsx/raw-xml/element.ts';
import { worksheetOrder } from '#xlsx/raw-xml/schema-order.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';

/** In the order in which sheets hold them, before all other extensions. */
const identifiers = {
  conditionalFormattings: '{78C0D931-6437-407d-A8EE-F0AAD7539E65}',
  dataValidations: '{CCE6A557-97BC-4b89-ADB6-D9C93CAAB3DF}',
} as const;
const newerNamespace = 'http://schemas.microsoft.com/office/spreadsheetml/2009/9/main';

export type ExtensionName = keyof typeof identifiers;

export const extensionLists = (root: RawElement, name: ExtensionName): readonly RawElement[] =>
  rawChildren(rawChild(root, 'extLst'), 'ext').flatMap(ext => rawChildren(ext, name));

export const extensionRanges = (entry: RawElement): readonly Range[] =>
  rangesIn(rawText(rawChild(entry, 'sqref')));

export function setExtensionRanges(entry: RawElement, ranges: readonly Range[]): void {
  setChildren(rawChild(entry, 'sqref')!, [ranges.map(rangeText).join(' ')]);
}

/** A copy that names the namespaces of its prefixes itself, so that it can stand in any sheet. */
export function detachedEntry(root: RawElement, list: RawElement, entry: RawElement): RawElement {
  const extensions = rawChild(root, 'extLst');
  const around = rawChildren(extensions, 'ext').find(ext => ext.children.includes(list));
  const copy = cloneRaw(entry);
  const own = [...copy.attrs];
  copy.attrs.clear();
  for (const element of [root, extensions, around, list]) {
    for (const [name, value] of element?.attrs ?? []) {
      if (name.startsWith('xmlns:') && uses(entry, `${name.slice('xmlns:'.length)}:`))
        copy.attrs.set(name, value);
    }
  }
  for (const [name, value] of own) copy.attrs.set(name, value);
  return copy;
}

const uses = ({ name, attrs, children }: RawElement, prefix: string): boolean =>
  name.startsWith(prefix) ||
  [...attrs.keys()].some(attribute => attribute.startsWith(prefix)) ||
  children.some(node => isElement(node) && uses(node, prefix));

/** Puts entries at the end of the sheet's list, which is made where it is missing. */
export function addToExtension(root: RawElement, name: ExtensionName, entries: readonly RawElement[]): void {
  const [known] = extensionLists(root, name);
  if (known) {
    for (const entry of entries) known.children.push(entry);
    countEntries(known);
    return;
  }
  const list = rawElement(`x14:${name}`, {}, [...entries]);
  if (name === 'dataValidations') list.attrs.set('count', String(entries.length));
  const attributes = { uri: identifiers[name], 'xmlns:x14': newerNamespace };
  const extension = rawElement(sameNamespace(root, 'ext'), attributes, [list]);
  const extensions = ensureChild(root, 'extLst', worksheetOrder);
  const isBefore = (ext: RawElement) =>
    name === 'dataValidations' && rawChild(ext, 'conditionalFormattings') !== undefined;
  const place = extensions.children.findLastIndex(node => isElement(node) && isBefore(node));
  extensions.children.splice(place + 1, 0, extension);
}

/** Keeps the lists right after entries went; empty ones go too. */
export function tidyExtensions(root: RawElement, name: ExtensionName): void {
  const extensions = rawChild(root, 'extLst');
  if (!extensions) return;
  for (const list of extensionLists(root, name)) countEntries(list);
  keepChildren(extensions, extension => {
    const list = rawChild(extension, name);
    return list === undefined || elementChildren(list).length > 0;
  });
  if (elementChildren(extensions).length === 0) setRawChild(root, undefined, 'extLst', worksheetOrder);
}

function countEntries(list: RawElement): void {
  if (list.attrs.has('count')) list.attrs.set('count', String(elementChildren(list).length));
}
