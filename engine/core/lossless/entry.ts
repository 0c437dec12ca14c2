// What an element last wrote, kept so that unchanged elements are neither written nor compared again.
import { utf8Length } from '#core/bytes/utf8.ts';
import { changedItems, changedSince, nextVersion } from '#core/lists/changed-items.ts';
import { endTagged, type LosslessNode } from './node.ts';

/**
 * An immutable record of an element's markup. While an element and all below it stay as they are, it keeps one entry,
 * so what depends on the markup alone can be cached under the entry.
 */
export class Entry {
  readonly name: string;
  readonly open: string;
  readonly close: string;
  readonly children: readonly (Entry | string)[];
  #joined: string | undefined;
  #byteLength: number | undefined;

  /** `byteLength` is given where somebody knows it without measuring. */
  constructor(
    { name, open, close }: Pick<Entry, 'name' | 'open' | 'close'>,
    children: readonly (Entry | string)[],
    byteLength?: number,
  ) {
    this.name = name;
    this.open = open;
    this.close = close;
    this.children = children;
    this.#byteLength = byteLength;
  }

  /** The markup as one text if somebody has asked for it before. */
  get joined(): string | undefined {
    return this.#joined;
  }

  /** The markup as one text, joined once. */
  get xml(): string {
    this.#joined ??= textOf(this);
    return this.#joined;
  }

  /** The length of the markup in UTF-8; -1 when it holds half a surrogate pair. */
  get byteLength(): number {
    this.#byteLength ??= measured(this);
    return this.#byteLength;
  }

  /** A child, and how many bytes stand before it in its parent: the one that was asked for last. */
  #place = { child: 0, offset: 0 };

  /** How many bytes the children before one take. Whoever types asks for the same one again and again. */
  offsetOf(child: number): number {
    let { child: at, offset } = this.#place;
    while (at < child) offset += lengthOf([this.children[at++]!]);
    while (at > child) offset -= lengthOf([this.children[--at]!]);
    this.#place = { child, offset };
    return offset;
  }

  /** Takes over where a child begins from an earlier entry, with which it shares all children before that one. */
  takePlace(earlier: Entry, child: number): void {
    this.#place = { child, offset: earlier.offsetOf(child) };
  }
}

function textOf(entry: Entry): string {
  let text = entry.open;
  for (const each of entry.children) text += typeof each === 'string' ? each : (each.joined ?? textOf(each));
  return text + entry.close;
}

const measured = ({ open, children, close }: Entry) => lengthOf([open, ...children, close]);

function lengthOf(parts: readonly (Entry | string)[]): number {
  let sum = 0;
  for (const each of parts) {
    const length = typeof each === 'string' ? utf8Length(each) : each.byteLength;
    if (length < 0) return -1;
    sum += length;
  }
  return sum;
}

const lastEntry = Symbol('lastEntry');
type Written = LosslessNode & { [lastEntry]?: Entry };

/**
 * The element's entry, made anew for it and for what changed below it; what is unchanged keeps its own. Whoever makes the
 * element unchangeable next gives `changedSince`.
 */
export function entryOf(node: LosslessNode, changes = changedItems): Entry {
  const written = node as Written;
  const last = written[lastEntry];
  if (last !== undefined && Object.isFrozen(node)) return last;
  const entry = newEntry(node, changes);
  if (
    last !== undefined &&
    writes(last, node) &&
    entry.children.every((each, index) => each === last.children[index])
  ) {
    return last;
  }
  if (!Object.isFrozen(node)) written[lastEntry] = entry;
  return entry;
}

/**
 * Of copies that may be changed, the element that each was made of and that can't be: what their lists of children share
 * needn't be looked at.
 */
const originals = new WeakMap<LosslessNode, LosslessNode>();

/** Has a copy know its original until the copy is made unchangeable itself. */
export function noteOriginal(copy: LosslessNode, original: LosslessNode): void {
  if (Object.isFrozen(original)) originals.set(copy, original);
}

export const forgetOriginal = (copy: LosslessNode): void => {
  originals.delete(copy);
};

/** Of an element that is made unchangeable: the children that its original doesn't have; all where there is none. */
export function newChildren(node: LosslessNode): readonly (LosslessNode | string)[] {
  const original = originals.get(node);
  if (!original) return node.children;
  const { from, to } = changedSince(original.children, node.children);
  return node.children.slice(from, to);
}

function newEntry(node: LosslessNode, changes: typeof changedItems): Entry {
  endTagged(node);
  const childEntry = (each: LosslessNode | string) =>
    typeof each === 'string' ? each : entryOf(each, changes);
  const original = originals.get(node);
  if (!original) return new Entry(node, node.children.map(childEntry));
  const before = entryOf(original);
  const { from, oldTo, to } = changes(original.children, node.children);
  const removed = before.children.slice(from, oldTo);
  const added = node.children.slice(from, to).map(childEntry);
  const [gone, come] = [
    lengthOf([before.open, ...removed, before.close]),
    lengthOf([node.open, ...added, node.close]),
  ];
  const isKnown = before.byteLength >= 0 && come >= 0;
  const children = nextVersion(before.children, from, oldTo, added);
  const entry = new Entry(node, children, isKnown ? before.byteLength - gone + come : undefined);
  if (isKnown) entry.takePlace(before, from);
  return entry;
}

/** The element's entry while it and everything below it still read as last written; else nothing. */
export function serializedState(node: LosslessNode): Entry | undefined {
  const last = (node as Written)[lastEntry];
  if (last === undefined || Object.isFrozen(node)) return last;
  if (!writes(last, node)) return undefined;
  const same = node.children.every((each, index) => {
    const state = typeof each === 'string' ? each : serializedState(each);
    return state !== undefined && state === last.children[index];
  });
  return same ? last : undefined;
}

/** Has a copy of a node start with the node's entry, which holds as long as the copy reads the same. */
export function shareEntry(from: LosslessNode, to: LosslessNode): void {
  const last = (from as Written)[lastEntry];
  if (last !== undefined) (to as Written)[lastEntry] = last;
}

function writes(entry: Entry, node: LosslessNode): boolean {
  return (
    entry.open === node.open &&
    entry.close === node.close &&
    entry.name === node.name &&
    entry.children.length === node.children.length
  );
}
