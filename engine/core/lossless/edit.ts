// Makes, copies and moves elements of a lossless tree.
import { changedSince } from '#core/lists/changed-items.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { attributeEntries, removeAttribute } from './attributes.ts';
import { entryOf, forgetOriginal, newChildren, noteOriginal, shareEntry } from './entry.ts';
import { type LosslessNode, sameNamespace } from './node.ts';

type Attributes = Readonly<Record<string, string | number | undefined>>;

/**
 * A new element with its attributes in the order given, without those that have no value. Without children it is written
 * as an empty element; texts among them are markup, so `escapeText` goes before.
 */
export function create(
  name: string,
  attributes: Attributes = {},
  children: readonly (LosslessNode | string)[] = [],
): LosslessNode {
  let open = `<${name}`;
  for (const [key, value] of Object.entries(attributes))
    if (value !== undefined) open += ` ${key}="${escapeXml(String(value))}"`;
  const empty = children.length === 0;
  return {
    name,
    open: open + (empty ? '/>' : '>'),
    close: empty ? '' : `</${name}>`,
    children: [...children],
  };
}

/** Makes elements of one namespace with the given one. Children that are nothing are left out. */
export const elementMaker =
  (beside: LosslessNode) =>
  (
    local: string,
    attributes?: Attributes,
    children: readonly (LosslessNode | string | undefined | false)[] = [],
  ): LosslessNode =>
    create(
      sameNamespace(beside, local),
      attributes,
      children.filter((each): each is LosslessNode | string => Boolean(each)),
    );

/** The same attributes with `prefix` before their names. */
export const prefixed = <Value>(
  attributes: Readonly<Record<string, Value>>,
  prefix: string,
): Readonly<Record<string, Value>> =>
  Object.fromEntries(Object.entries(attributes).map(([name, value]) => [`${prefix}:${name}`, value]));

/** Makes elements as `create` does, all of them and their attributes with one prefix. */
export const creator =
  (prefix: string) =>
  (
    name: string,
    attributes: Attributes = {},
    children: readonly (LosslessNode | string)[] = [],
  ): LosslessNode =>
    create(`${prefix}:${name}`, prefixed(attributes, prefix), children);

/** The same element under another name, behind the same prefix; it holds what the first holds. */
export const renamed = (node: LosslessNode, localName: string): LosslessNode =>
  named(node, sameNamespace(node, localName));

/** As `renamed`, with another prefix, too. */
export const named = ({ name, open, close, children }: LosslessNode, next: string): LosslessNode => ({
  name: next,
  open: `<${next}${open.slice(1 + name.length)}`,
  close: close && `</${next}>`,
  children,
});

/** A copy whose elements have other names, without declarations of prefixes: it fits where those names mean something. */
export function renamedTree(node: LosslessNode, name: (name: string) => string): LosslessNode {
  const copy = named(node, name(node.name));
  for (const [key] of attributeEntries(node)) if (key.startsWith('xmlns')) removeAttribute(copy, key);
  copy.children = node.children.map(each => (typeof each === 'string' ? each : renamedTree(each, name)));
  return copy;
}

/** A deep copy that shares nothing with the node and may be changed. */
export function cloneTree(node: LosslessNode): LosslessNode {
  const children = node.children.map(each => (typeof each === 'string' ? each : cloneTree(each)));
  const copy: LosslessNode = { name: node.name, open: node.open, close: node.close, children };
  shareEntry(node, copy);
  return copy;
}

/** A copy whose tag and list of children may be changed; the children themselves are shared. */
export function copyOfElement(node: LosslessNode): LosslessNode {
  const copy: LosslessNode = {
    name: node.name,
    open: node.open,
    close: node.close,
    children: [...node.children],
  };
  noteOriginal(copy, node);
  return copy;
}

/** Takes a child out of a node's children; nothing happens when it isn't among them. */
export function remove(parent: LosslessNode, node: LosslessNode): void {
  const at = parent.children.indexOf(node);
  if (at >= 0) parent.children.splice(at, 1);
}

/** Takes those child elements away for which the test fails; whether there were any. */
export function keepChildren(parent: LosslessNode, isKept: (child: LosslessNode) => boolean): boolean {
  const kept = parent.children.filter(each => typeof each === 'string' || isKept(each));
  if (kept.length === parent.children.length) return false;
  parent.children = kept;
  return true;
}

/** Gives an element written as an empty one an end tag, so that it can hold children; returns the element. */
export function opened(node: LosslessNode): LosslessNode {
  if (node.open.endsWith('/>')) {
    node.open = `${node.open.slice(0, -2).trimEnd()}>`;
    node.close = `</${node.name}>`;
  }
  return node;
}

/** Makes a node and everything below it unchangeable, so that documents can share it; returns the node. */
export function freezeTree(node: LosslessNode): LosslessNode {
  entryOf(node, changedSince);
  return frozen(node);
}

function frozen(node: LosslessNode): LosslessNode {
  if (Object.isFrozen(node)) return node;
  for (const each of newChildren(node)) if (typeof each !== 'string') frozen(each);
  forgetOriginal(node);
  Object.freeze(node.children);
  return Object.freeze(node);
}

/** Whether a node was made unchangeable by `freezeTree`. */
export function frozenTree(node: LosslessNode): boolean {
  return Object.isFrozen(node);
}
