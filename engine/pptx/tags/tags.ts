// Names and values that programs keep with a presentation, a slide or a shape. They lie in parts of their own, to which
// the owner's markup leads.
import { attribute } from '#core/lossless/attributes.ts';
import { insertInOrder } from '#core/lossless/child-order.ts';
import { declarePrefixes } from '#core/lossless/declare-prefixes.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { bindingsAt } from '#core/lossless/namespaces.ts';
import { hasLocalName, type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';

/** In the order in which they are stored. */
export type Tags = ReadonlyMap<string, string>;

/** A part without its leading slash: the presentation's or a slide's; with an id, a shape of the slide. */
export interface TagOwner {
  readonly part: string;
  readonly shapeId?: string;
}

const tagsType = 'application/vnd.openxmlformats-officedocument.presentationml.tags+xml';
const relationships = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const namespace = 'http://schemas.openxmlformats.org/presentationml/2006/main';

const shapeProperties = ['nvSpPr', 'nvPicPr', 'nvGrpSpPr', 'nvGraphicFramePr', 'nvCxnSpPr'];

/** The element that leads to the owner's tags; nothing for a shape that isn't there. */
function holderOf(root: LosslessNode, shapeId: string | undefined): LosslessNode | undefined {
  if (shapeId === undefined) return hasLocalName(root, 'presentation') ? root : first(root, 'cSld');
  const properties = shapeProperties
    .flatMap(name => walk(root, name))
    .find(each => attribute(first(each, 'cNvPr'), 'id') === shapeId);
  return first(properties, 'nvPr');
}

const referenceOf = (holder: LosslessNode | undefined) => first(first(holder, 'custDataLst'), 'tags');

/** The part to which a reference leads; nothing when it is missing. */
function partOf(parts: StagedParts, owner: string, reference: LosslessNode | undefined): string | undefined {
  const id = attribute(reference, 'id');
  const link = parts.relationships(owner).find(each => each.id === id && !each.external);
  return link && parts.has(link.target) ? parts.partName(link.target) : undefined;
}

/** Empty for an owner without any. */
export function readTags(parts: StagedParts, { part, shapeId }: TagOwner): Tags {
  const stored = partOf(parts, part, referenceOf(holderOf(first(parts.read(part))!, shapeId)));
  const entries = stored === undefined ? [] : walk(parts.read(stored), 'tag');
  return new Map(entries.map(tag => [attribute(tag, 'name') ?? '', attribute(tag, 'val') ?? '']));
}

/** Another owner may lead to the same part, since copies do. */
function isShared(parts: StagedParts, owner: string, root: LosslessNode, target: string): boolean {
  const own = walk(root, 'tags').filter(each => partOf(parts, owner, each) === target);
  const isLinked = (part: string) =>
    parts.relationships(part).some(each => !each.external && parts.partName(each.target) === target);
  const others = () => parts.partNames().filter(part => /^ppt\/.*\.xml$/i.test(part) && part !== owner);
  return own.length > 1 || others().some(isLinked);
}

/** Gives the owner these tags and no others. */
export function writeTags(parts: StagedParts, { part, shapeId }: TagOwner, tags: Tags): void {
  const root = first(parts.write(part))!;
  const holder = holderOf(root, shapeId);
  if (!holder)
    throw new Error(shapeId === undefined ? 'Only slides have tags.' : `Shape ${shapeId} was not found`);
  const known = partOf(parts, part, referenceOf(holder));
  if (known !== undefined && !isShared(parts, part, root, known)) {
    fill(parts, known, tags);
    return;
  }
  const stored = parts.add('ppt/tags/tag1.xml', `<p:tagLst xmlns:p="${namespace}"></p:tagLst>`, tagsType);
  fill(parts, stored, tags);
  const list = listIn(holder);
  // One whose part is missing or another owner's is replaced.
  for (const each of elements(list).filter(child => hasLocalName(child, 'tags'))) remove(list, each);
  const reference = create(sameNamespace(list, 'tags'), { 'r:id': parts.relate(part, 'tags', stored) });
  declarePrefixes(reference, { r: relationships }, bindingsAt(root));
  insertInOrder(list, reference);
}

function fill(parts: StagedParts, stored: string, tags: Tags): void {
  const list = opened(first(parts.write(stored))!);
  list.children = [...tags].map(([name, val]) => create(sameNamespace(list, 'tag'), { name, val }));
}

function listIn(holder: LosslessNode): LosslessNode {
  const known = first(holder, 'custDataLst');
  if (known) return opened(known);
  const list = opened(create(sameNamespace(holder, 'custDataLst')));
  insertInOrder(opened(holder), list);
  return list;
}
