// Lists that pasted text needs, brought along where the document lacks them.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, valueIn, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, serialize } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { withOwnPrefix } from '#docx/edit/clipboard/own-prefix.ts';
import { listFont } from '#docx/edit/parts/font-table.ts';
import { mainPartRoot, writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { carryNamespaces } from './carried-namespaces.ts';
import { carryParts } from './carried-parts.ts';

/** Where the text comes from: `part` holds its lists. */
export interface ListSource {
  readonly package: OfficePackage;
  readonly part: string | undefined;
  /** The ids that styles have here which came along with the text. */
  readonly styles: ReadonlyMap<string, string>;
}

/** Points list items at lists of this document: an equal one, or a new one like theirs. */
export function carryLists(edit: WordEdit, texts: readonly LosslessNode[], source: ListSource): void {
  const ids = new Map<string, string>();
  for (const item of texts.flatMap(text => walk(text, 'numId'))) {
    const id = attribute(item, 'val') ?? '0';
    if (id === '0') continue;
    if (!ids.has(id)) ids.set(id, carriedList(edit, source, id, [...ids.values()]) ?? '0');
    const name = attributeName(item, 'val')!;
    if (ids.get(id) !== id) setAttribute(item, name, ids.get(id)!);
  }
}

/** `taken` are lists of this document that stand for others of the source already. */
function carriedList(
  edit: WordEdit,
  from: ListSource,
  id: string,
  taken: readonly string[],
): string | undefined {
  if (from.part === undefined || !from.package.has(from.part)) return undefined;
  const source = first(storedTree(from.package, from.part))!;
  const wanted = listText(source, id, from.styles);
  if (wanted === undefined) return undefined;
  const target = mainPartRoot(edit, 'numbering');
  const nums = target ? elements(target, 'num').map(num => attribute(num, 'numId')!) : [];
  // The list of that very id goes on when it is the same; that is so within one document.
  const same = [id, ...nums].find(each => target && nums.includes(each) && listText(target, each) === wanted);
  const startsAnew = wanted.includes('startOverride');
  return same === undefined || (startsAnew && taken.includes(same)) ? newList(edit, from, source, id) : same;
}

function newList(edit: WordEdit, from: ListSource, source: LosslessNode, id: string): string {
  const root = opened(writeMainPart(edit, 'numbering'));
  const { num, abstract } = storedList(source, id)!;
  carryNamespaces([num, abstract], source, root, () => root);
  const abstractId = nextId(root, 'abstractNum', 'abstractNumId');
  const numId = nextId(root, 'num', 'numId');
  const prefix = prefixOfRoot(root);
  const definition = withOwnPrefix(cloneTree(abstract), source, prefix);
  const copy = withOwnPrefix(cloneTree(num), source, prefix);
  setAttribute(definition, attributeName(definition, 'abstractNumId')!, abstractId);
  setAttribute(copy, attributeName(copy, 'numId')!, numId);
  const reference = first(copy, 'abstractNumId')!;
  setAttribute(reference, attributeName(reference, 'val')!, abstractId);
  for (const link of elements(definition, 'styleLink')) remove(definition, link);
  linkLevels(definition, from.styles);
  const at = root.children.findIndex(each => typeof each !== 'string' && hasLocalName(each, 'num'));
  root.children.splice(at < 0 ? root.children.length : at, 0, definition);
  const end = root.children.findIndex(
    each => typeof each !== 'string' && hasLocalName(each, 'numIdMacAtCleanup'),
  );
  root.children.splice(end < 0 ? root.children.length : end, 0, copy);
  for (const fonts of walk(definition, 'rFonts')) listFont(edit, attribute(fonts, 'ascii') ?? '');
  for (const bullet of walk(definition, 'lvlPicBulletId')) carryBullet(edit, from, source, root, bullet);
  return numId;
}

const nextId = (root: LosslessNode, name: string, key: string) =>
  String(Math.max(0, ...elements(root, name).map(each => Number(attribute(each, key)) || 0)) + 1);

/** A level leads to its style where that came along; the document's own styles have lists of their own. */
function linkLevels(definition: LosslessNode, styles: ReadonlyMap<string, string>): void {
  for (const level of elements(definition, 'lvl')) {
    const link = first(level, 'pStyle');
    const own = styles.get(attribute(link, 'val') ?? '');
    if (link && own === undefined) remove(level, link);
    else if (link) setAttribute(link, attributeName(link, 'val')!, own!);
  }
}

/** Bullets that are pictures stand before all lists. */
function carryBullet(
  edit: WordEdit,
  from: ListSource,
  source: LosslessNode,
  root: LosslessNode,
  reference: LosslessNode,
): void {
  const id = attribute(reference, 'val');
  const stored = elements(source, 'numPicBullet').find(each => attribute(each, 'numPicBulletId') === id);
  if (!stored) return;
  carryNamespaces([stored], source, root, () => root);
  const bullet = withOwnPrefix(cloneTree(stored), source, prefixOfRoot(root));
  const own = nextId(root, 'numPicBullet', 'numPicBulletId');
  setAttribute(bullet, attributeName(bullet, 'numPicBulletId')!, own);
  setAttribute(reference, attributeName(reference, 'val')!, own);
  const part = edit.parts.related(edit.document.model.part, 'numbering')!;
  carryParts(edit, [bullet], from.package, from.part!, part);
  root.children.unshift(bullet);
}

function storedList(root: LosslessNode, id: string) {
  const num = elements(root, 'num').find(each => attribute(each, 'numId') === id);
  const abstractId = valueIn(num, 'abstractNumId');
  const definitions = elements(root, 'abstractNum');
  const own = definitions.find(each => attribute(each, 'abstractNumId') === abstractId);
  // A list may take its levels from a list style.
  const link = valueIn(own, 'numStyleLink');
  const abstract = (link && definitions.find(each => valueIn(each, 'styleLink') === link)) || own;
  return num && abstract && { num, abstract };
}

/**
 * What a list looks like, without the ids by which documents tell lists apart. `styles` has ids that are others here.
 * Numbers keep the one that lists have in all documents: they go on only in their own list.
 */
function listText(
  root: LosslessNode,
  id: string,
  styles: ReadonlyMap<string, string> = new Map(),
): string | undefined {
  const list = storedList(root, id);
  if (!list) return undefined;
  const isNumbered = walk(list.abstract, 'numFmt').some(each => attribute(each, 'val') !== 'bullet');
  const ids = isNumbered ? /(?:tmpl|abstractNumId|styleLink)$/ : /(?:nsid|tmpl|abstractNumId|styleLink)$/;
  const kept = (node: LosslessNode) =>
    elements(node)
      .filter(each => !ids.test(each.name))
      .map(serialize)
      .join('')
      .replace(/(pStyle [\w:]*val=")([^"]*)/g, (_, before, style) => before + (styles.get(style) ?? style));
  return `${kept(list.abstract)}\n${kept(list.num)}`;
}
