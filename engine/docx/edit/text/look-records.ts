// What several reviewers did to one look, one after the other. Other programs know one record of an earlier look: it says
// how things were before everybody. What others did later stands within it, in a namespace that they pass over.
import { attribute, attributes } from '#core/lossless/attributes.ts';
import { insertInOrder } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { youngerPrefix } from '#core/lossless/younger-prefix.ts';
import { type RevisionName, revisionElement } from './mark-revisions.ts';
import type { RevisionContext, TrackingStamp } from './revision-context.ts';

const namespace = 'urn:kestro:document:later-changes';

export interface LookContext extends RevisionContext {
  /** The root of the part, to be written. */
  readonly root: () => LosslessNode;
}

/** Whether a property belongs to no look: marks of what came or went, and what has a record of its own. */
const isBeside = (node: LosslessNode): boolean =>
  /^(?:rPr|sectPr|ins|del|moveFrom|moveTo|cell(?:Ins|Del|Merge)|(?:header|footer)Reference|\w+Change)$/.test(
    localName(node),
  );

/** What a property element says of the look itself. */
export const lookIn = (properties: LosslessNode): LosslessNode[] =>
  elements(properties).filter(each => !isBeside(each));

const textOf = (properties: LosslessNode): string => lookIn(properties).map(serialize).join('');

/** The record itself, which is the oldest, and those of later reviewers. */
export const withLater = (record: LosslessNode | undefined): readonly LosslessNode[] =>
  record ? [record, ...elements(record).filter(each => hasLocalName(each, localName(record)))] : [];

/**
 * Has properties remember a look that they had before this reviewer changed it, unless the reviewer was the last one to do
 * so. The answer takes that back where nothing differs from it.
 */
export function rememberLook(
  context: LookContext,
  properties: LosslessNode,
  before: readonly LosslessNode[],
  name: RevisionName,
  stamp: TrackingStamp,
): () => void {
  const oldest = first(properties, name);
  const last = withLater(oldest).at(-1);
  const isOwn = last !== undefined && attribute(last, 'author') === stamp.author;
  const record = isOwn ? last : revisionElement(context, name, stamp);
  if (!isOwn) {
    opened(record).children.push(create(properties.name, {}, before.map(cloneTree)));
    if (oldest) {
      opened(oldest).children.push(besideOthers(context, record));
    } else insertInOrder(opened(properties), record);
  }
  return () => {
    const own = withLater(first(properties, name)).at(-1);
    if (own && textOf(first(own) ?? own) === textOf(properties))
      remove(own === first(properties, name) ? properties : first(properties, name)!, own);
  };
}

/** A record as it stands within that of another reviewer. */
export function besideOthers(context: LookContext, record: LosslessNode): LosslessNode {
  const prefix = youngerPrefix(context.root(), 'kc', namespace);
  return create(`${prefix}:${localName(record)}`, attributes(record), record.children);
}

/** Accepts or rejects what some of several reviewers did to a look; what the others did stays as it is, with its record. */
export function settleLook(
  properties: LosslessNode,
  record: LosslessNode,
  isChosen: (record: LosslessNode) => boolean,
  accept: boolean,
): void {
  const records = [...withLater(record)];
  const looks = [...records.map(each => first(each) ?? create(properties.name)), properties];
  for (let at = records.length - 1; at >= 0; at--) {
    if (!isChosen(records[at]!)) continue;
    const [before, after] = [looks[at]!, looks[at + 1]!];
    for (const name of new Set([...lookIn(before), ...lookIn(after)].map(each => each.name))) {
      const [old, young] = [said(before, name), said(after, name)];
      if (old === young) continue;
      const value = accept ? named(after, name) : named(before, name);
      const kept = value && cloneTree(value);
      if (accept) for (const look of looks.slice(0, at + 1)) say(look, name, kept);
      else {
        // What somebody else changed once more stays that way.
        const later = looks.slice(at + 1);
        const end = later.findIndex(look => said(look, name) !== young);
        for (const look of end < 0 ? later : later.slice(0, end)) say(look, name, kept);
      }
    }
    records.splice(at, 1);
    looks.splice(at, 1);
  }
  const left = records.flatMap((each, at) =>
    textOf(looks[at]!) === textOf(looks[at + 1]!) ? [] : [{ each, look: looks[at]! }],
  );
  const [oldest, ...others] = left;
  const at = properties.children.indexOf(record);
  const kept = oldest
    ? [create(record.name, attributes(oldest.each), [oldest.look, ...others.map(({ each }) => each)])]
    : [];
  properties.children.splice(at, 1, ...kept);
}

const named = (properties: LosslessNode, name: string): LosslessNode | undefined =>
  properties.children.find((each): each is LosslessNode => typeof each !== 'string' && each.name === name);

const said = (properties: LosslessNode, name: string): string => {
  const property = named(properties, name);
  return property ? serialize(property) : '';
};

function say(properties: LosslessNode, name: string, value: LosslessNode | undefined): void {
  const old = named(properties, name);
  if (old) remove(properties, old);
  if (value) insertInOrder(properties, cloneTree(value));
}
