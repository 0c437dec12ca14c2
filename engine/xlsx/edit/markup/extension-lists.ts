// Lists that newer programs keep in the extensions of a sheet, because the older ones can't hold what is in them.
import { attribute, attributeEntries, attributes, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild, removeChildren } from '#core/lossless/child-order.ts';
import { cloneTree, create, keepChildren } from '#core/lossless/edit.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';

/** In the order in which sheets hold them, before all other extensions. */
const identifiers = {
  conditionalFormattings: '{78C0D931-6437-407d-A8EE-F0AAD7539E65}',
  dataValidations: '{CCE6A557-97BC-4b89-ADB6-D9C93CAAB3DF}',
} as const;
const newerNamespace = 'http://schemas.microsoft.com/office/spreadsheetml/2009/9/main';

export type ExtensionName = keyof typeof identifiers;

export const extensionLists = (root: LosslessNode, name: ExtensionName): readonly LosslessNode[] =>
  elements(first(root, 'extLst'), 'ext').flatMap(ext => elements(ext, name));

export const extensionRanges = (entry: LosslessNode): readonly Range[] =>
  rangesIn(textContent(first(entry, 'sqref')));

export function setExtensionRanges(entry: LosslessNode, ranges: readonly Range[]): void {
  first(entry, 'sqref')!.children = [escapeText(ranges.map(rangeText).join(' '))];
}

/** A copy that names the namespaces of its prefixes itself, so that it can stand in any sheet. */
export function detachedEntry(root: LosslessNode, list: LosslessNode, entry: LosslessNode): LosslessNode {
  const extensions = first(root, 'extLst');
  const around = elements(extensions, 'ext').find(ext => ext.children.includes(list));
  const copy = cloneTree(entry);
  const own = attributes(entry);
  for (const [name, value] of [root, extensions, around, list].flatMap(attributeEntries)) {
    const isUsed = name.startsWith('xmlns:') && uses(entry, `${name.slice('xmlns:'.length)}:`);
    if (isUsed && !Object.hasOwn(own, name)) setAttribute(copy, name, value);
  }
  return copy;
}

const uses = (element: LosslessNode, prefix: string): boolean =>
  element.name.startsWith(prefix) ||
  attributeEntries(element).some(([name]) => name.startsWith(prefix)) ||
  element.children.some(node => typeof node !== 'string' && uses(node, prefix));

/** Puts entries at the end of the sheet's list, which is made where it is missing. */
export function addToExtension(
  root: LosslessNode,
  name: ExtensionName,
  entries: readonly LosslessNode[],
): void {
  const [known] = extensionLists(root, name);
  if (known) {
    for (const entry of entries) known.children.push(entry);
    countEntries(known);
    return;
  }
  const list = create(`x14:${name}`, {}, [...entries]);
  if (name === 'dataValidations') setAttribute(list, 'count', entries.length);
  const attributes = { uri: identifiers[name], 'xmlns:x14': newerNamespace };
  const extension = create(sameNamespace(root, 'ext'), attributes, [list]);
  const extensions = ensureChild(root, 'extLst');
  const isBefore = (ext: LosslessNode) =>
    name === 'dataValidations' && first(ext, 'conditionalFormattings') !== undefined;
  const place = extensions.children.findLastIndex(node => typeof node !== 'string' && isBefore(node));
  extensions.children.splice(place + 1, 0, extension);
}

/** Keeps the lists right after entries went; empty ones go too. */
export function tidyExtensions(root: LosslessNode, name: ExtensionName): void {
  const extensions = first(root, 'extLst');
  if (!extensions) return;
  for (const list of extensionLists(root, name)) countEntries(list);
  keepChildren(extensions, extension => {
    const list = first(extension, name);
    return list === undefined || elements(list).length > 0;
  });
  if (elements(extensions).length === 0) removeChildren(root, 'extLst');
}

function countEntries(list: LosslessNode): void {
  if (attribute(list, 'count') !== undefined) setAttribute(list, 'count', elements(list).length);
}
