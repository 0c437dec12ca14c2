// Styles and lists that pasted text needs, brought along where the document lacks them.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, serialize } from '#core/lossless/node.ts';
import { listFont } from '#docx/edit/parts/font-table.ts';
import { mainPartRoot, writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { carryNamespaces } from './carried-namespaces.ts';
import { withOwnPrefix } from './own-prefix.ts';

/**
 * The `val` of the named child, or undefined where the child is missing; callers pass that on as
 * an id that matches nothing.
 */
const valOf = (node: LosslessNode | undefined, name: string) => attribute(first(node, name), 'val');

/** The document's own style wins where both have one of that id. */
export function carryStyles(
  edit: WordEdit,
  blocks: readonly LosslessNode[],
  source: LosslessNode | undefined,
): void {
  if (!source) return;
  const target = mainPartRoot(edit, 'styles');
  // Begins with the styles that the document has and grows with each one taken below, so it
  // answers both "already here" and "already added".
  const known = new Set((target ? elements(target, 'style') : []).map(style => attribute(style, 'styleId')));
  const stored = new Map(elements(source, 'style').map(style => [attribute(style, 'styleId'), style]));
  // The ids that paragraphs, runs and tables in the text name directly. Duplicates may stay in,
  // since the loop below skips an id it has met.
  const wanted = blocks.flatMap(block =>
    ['pStyle', 'rStyle', 'tblStyle'].flatMap(name => walk(block, name).map(each => attribute(each, 'val'))),
  );
  const added: LosslessNode[] = [];
  // A style brings along those that it is based on, linked to and followed by.
  while (wanted.length > 0) {
    const id = wanted.pop();
    const style = stored.get(id);
    // This check also ends the loop where styles name each other: if A is followed by B and B is
    // based on A, A is known by the time B asks for it. A style that the document has is not
    // followed further, so its own relatives here stay in force.
    if (id === undefined || !style || known.has(id)) continue;
    known.add(id);
    added.push(style);
    wanted.push(...['basedOn', 'link', 'next'].map(name => valOf(style, name)));
  }
  if (added.length === 0) return;
  // Asked for only once there is something to add, so that text with known styles leaves the
  // styles part alone.
  const root = writeMainPart(edit, 'styles');
  carryNamespaces(added, source, root, () => root);
  for (const style of added) {
    const copy = withOwnPrefix(cloneTree(style), source, prefixOfRoot(root));
    const name = attributeName(copy, 'default');
    // A copied default style would compete with the document's own default of that type, so the
    // mark is switched off in the copy.
    if (name) setAttribute(copy, name, '0');
    opened(root).children.push(copy);
  }
}

/** Points list items at lists of this document: an equal one, or a new one like theirs. */
export function carryLists(
  edit: WordEdit,
  blocks: readonly LosslessNode[],
  source: LosslessNode | undefined,
): void {
  const items = blocks.flatMap(block => walk(block, 'numId'));
  const ids = new Map<string, string>();
  for (const item of items) {
    const id = attribute(item, 'val') ?? '0';
    if (id === '0') continue;
    // Each source list is resolved once, so all items that shared a list still share one
    // afterwards. Where no list can be carried the items get 0, which means no numbering, rather
    // than an id that could belong to an unrelated list here.
    if (!ids.has(id)) ids.set(id, (source && carriedList(edit, source, id)) ?? '0');
    const name = attributeName(item, 'val')!;
    if (ids.get(id) !== id) setAttribute(item, name, ids.get(id)!);
  }
}

function carriedList(edit: WordEdit, source: LosslessNode, id: string): string | undefined {
  const wanted = listText(source, id);
  if (wanted === undefined) return undefined;
  const target = mainPartRoot(edit, 'numbering');
  const nums = target ? elements(target, 'num').map(num => attribute(num, 'numId')!) : [];
  // The list of that very id goes on when it is the same; that is so within one document.
  const same = [id, ...nums].find(each => target && nums.includes(each) && listText(target, each) === wanted);
  if (same !== undefined) return same;
  const root = opened(writeMainPart(edit, 'numbering'));
  // Can't be undefined here: `listText` gave a text for this id, and it does so only when
  // `storedList` finds both halves.
  const { num, abstract } = storedList(source, id)!;
  carryNamespaces([num, abstract], source, root, () => root);
  // An id that is missing or not a number counts as 0, as a single NaN would turn the whole
  // maximum into NaN. Ids 0, 1 and 4 lead to 5, an empty part to 1.
  const most = (name: string, key: string) =>
    Math.max(0, ...elements(root, name).map(each => Number(attribute(each, key)) || 0));
  const abstractId = String(most('abstractNum', 'abstractNumId') + 1);
  const numId = String(most('num', 'numId') + 1);
  const prefix = prefixOfRoot(root);
  const definition = withOwnPrefix(cloneTree(abstract), source, prefix);
  const copy = withOwnPrefix(cloneTree(num), source, prefix);
  setAttribute(definition, attributeName(definition, 'abstractNumId')!, abstractId);
  setAttribute(copy, attributeName(copy, 'numId')!, numId);
  // The copied list still names the definition by its number in the source, so it has to be
  // pointed at the new one.
  const reference = first(copy, 'abstractNumId')!;
  setAttribute(reference, attributeName(reference, 'val')!, abstractId);
  // The schema wants all definitions before the first list, so the new one goes right in front of
  // it, or to the end when there are no lists yet.
  const at = root.children.findIndex(each => typeof each !== 'string' && hasLocalName(each, 'num'));
  root.children.splice(at < 0 ? root.children.length : at, 0, definition);
  // Searched anew because the insertion above has shifted the positions. Lists must stand before
  // this closing element where it exists.
  const end = root.children.findIndex(
    each => typeof each !== 'string' && hasLocalName(each, 'numIdMacAtCleanup'),
  );
  root.children.splice(end < 0 ? root.children.length : end, 0, copy);
  for (const fonts of walk(definition, 'rFonts')) listFont(edit, attribute(fonts, 'ascii') ?? '');
  return numId;
}

function storedList(root: LosslessNode, id: string) {
  const num = elements(root, 'num').find(each => attribute(each, 'numId') === id);
  const abstractId = valOf(num, 'abstractNumId');
  const abstract = elements(root, 'abstractNum').find(
    each => attribute(each, 'abstractNumId') === abstractId,
  );
  return num && abstract && { num, abstract };
}

/** What a list looks like, without the ids by which documents tell lists apart. */
function listText(root: LosslessNode, id: string): string | undefined {
  const list = storedList(root, id);
  if (!list) return undefined;
  // Only children are serialized, so the ids that the list and its definition carry as attributes
  // of their own never enter the comparison. Level overrides are children of the list and do
  // count: two lists on one definition differ if only one of them restarts.
  const kept = (node: LosslessNode) =>
    elements(node)
      .filter(each => !/(?:nsid|tmpl|abstractNumId)$/.test(each.name))
      .map(serialize)
      .join('');
  return `${kept(list.abstract)}\n${kept(list.num)}`;
}
