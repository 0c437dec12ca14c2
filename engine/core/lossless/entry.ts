// What an element last wrote, kept so that unchanged elements are neither written nor compared again.
import { utf8Length } from '#core/bytes/utf8.ts';
import type { LosslessNode } from './node.ts';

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

  constructor(name: string, open: string, close: string, children: readonly (Entry | string)[]) {
    this.name = name;
    this.open = open;
    this.close = close;
    this.children = children;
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
}

function textOf(entry: Entry): string {
  let text = entry.open;
  for (const each of entry.children) text += typeof each === 'string' ? each : (each.joined ?? textOf(each));
  return text + entry.close;
}

function measured(entry: Entry): number {
  let sum = 0;
  for (const each of [entry.open, ...entry.children, entry.close]) {
    const length = typeof each === 'string' ? utf8Length(each) : each.byteLength;
    if (length < 0) return -1;
    sum += length;
  }
  return sum;
}

const lastEntry = Symbol('lastEntry');
type Written = LosslessNode & { [lastEntry]?: Entry };

/** The element's entry, made anew for it and for what changed below it; what is unchanged keeps its own. */
export function entryOf(node: LosslessNode): Entry {
  const written = node as Written;
  const last = written[lastEntry];
  if (last !== undefined && Object.isFrozen(node)) return last;
  const children = node.children.map(each => (typeof each === 'string' ? each : entryOf(each)));
  if (
    last !== undefined &&
    writes(last, node) &&
    children.every((each, index) => each === last.children[index])
  ) {
    return last;
  }
  const entry = new Entry(node.name, node.open, node.close, children);
  if (!Object.isFrozen(node)) written[lastEntry] = entry;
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
