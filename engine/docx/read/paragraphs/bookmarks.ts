// The names of a document's bookmarks, by which references find out whether their target is there.
import { remembered } from '#core/lists/remembered.ts';
import { attr, type XmlNode } from '#core/xml/node.ts';
import { type ChildListSlot, childLists, isLongCell, recentLists } from '#docx/read/again/child-lists.ts';
import { namedText } from '#docx/read/fields/field-code.ts';

const none: readonly string[] = Object.freeze([]);

/** The names below an element in document order, kept as long as the element lives. */
export const namesBelow = remembered((node: XmlNode): readonly string[] =>
  isLongCell(node) ? listedNames(node) : walked(node),
);

function walked(node: XmlNode): readonly string[] {
  const found: string[] = [];
  collect(node, found);
  return found.length > 0 ? found : none;
}

function collect(node: XmlNode, found: string[]): void {
  if (node.name === 'bookmarkStart' && attr(node, 'name')) found.push(attr(node, 'name'));
  if (node.name === 'instrText') found.push(...askedName(node));
  for (const child of node.children) {
    // An edit in a long table leaves the other rows as they are.
    if (child.name === 'tr' || isLongCell(child)) for (const name of namesBelow(child)) found.push(name);
    else if (child.children.length > 0 || child.name === 'bookmarkStart') collect(child, found);
  }
}

/** Letters ask for texts, or set them, and refer to them by name. */
function askedName(code: XmlNode): readonly string[] {
  const named = namedText(code.children.map(({ text }) => text).join(''));
  return named ? [named.name] : none;
}

const listedNames = (node: XmlNode) =>
  childLists(recentLists(slots, node, bookmarkSlotReads), node, namesBelow);

const slots: ChildListSlot<string>[] = [];
const bookmarkSlotReads = { matched: 0, missed: 0 };

/** The names of a story's part; after an edit only the changed blocks are looked through. */
export const bookmarkNames = remembered((root: XmlNode): readonly string[] =>
  root.children.flatMap(namesInContainer),
);

const namesInContainer = (container: XmlNode): readonly string[] =>
  container.name === 'body' ? listedNames(container) : namesBelow(container);

let last: { readonly lists: readonly (readonly string[])[]; readonly names: ReadonlySet<string> } | undefined;

/** The names of all stories as one set; the last set again when nothing changed. */
export function bookmarkNameSet(lists: readonly (readonly string[])[]): ReadonlySet<string> {
  const same = (a: readonly string[], b: readonly string[]) =>
    a === b || (a.length === b.length && a.every((name, index) => name === b[index]));
  const kept = last?.lists.length === lists.length && last.lists.every((list, at) => same(list, lists[at]!));
  last = { lists, names: kept ? last!.names : new Set(lists.flat()) };
  return last.names;
}
