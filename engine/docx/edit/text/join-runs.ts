// Puts runs of one look together again where nothing separates them.
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName, serialize, tagPrefix } from '#core/lossless/node.ts';
import type { InlineItem } from './inline-items.ts';
import { TEXT, withText } from './run-text.ts';

/** Whether two runs hold nothing but text, in the same look and with the same attributes. */
function mergeableRun(a: LosslessNode, b: LosslessNode): boolean {
  return isTextRun(a) && isTextRun(b) && sameLook(a, b);
}

/**
 * The text part is required and nothing beyond properties and text may stand beside it, because
 * joinedRun rebuilds the run from those two alone: a tab or a break would be lost.
 */
const isTextRun = (run: LosslessNode) =>
  hasLocalName(run, 'r') &&
  first(run, 't') !== undefined &&
  elements(run).every(part => hasLocalName(part, 'rPr') || hasLocalName(part, 't'));

/**
 * Compares markup as written, so the same attributes in another order count as different. A
 * missing rPr equals another missing one but not an empty element.
 */
function sameLook(a: LosslessNode, b: LosslessNode): boolean {
  const [one, other] = [first(a, 'rPr'), first(b, 'rPr')];
  return a.open === b.open && (one ? serialize(one) : '') === (other ? serialize(other) : '');
}

/** Joins neighboring runs among the children of an element. */
export function mergeRuns(parent: LosslessNode): void {
  const children: (LosslessNode | string)[] = [];
  for (const each of parent.children) {
    const last = children.at(-1);
    // The joined run takes the place of the last child, so a third run is compared with it: a, b,
    // c become ab, then abc. A string between two runs keeps them apart.
    if (typeof each !== 'string' && last && typeof last !== 'string' && mergeableRun(last, each))
      children[children.length - 1] = joinedRun(last, each);
    else children.push(each);
  }
  if (children.length < parent.children.length) parent.children = children;
}

function joinedRun(a: LosslessNode, b: LosslessNode): LosslessNode {
  const text = [a, b].flatMap(run => elements(run, 't').flatMap(part => part.children)).join('');
  // XML readers may drop such spaces unless told to keep them. "a " and "b" give "a b", which
  // needs no attribute; "a" and " " give "a ", which does.
  const isSpaced = /^\s|\s$|\s\s/.test(text);
  const prefix = tagPrefix(a);
  const properties = first(a, 'rPr');
  const joined = opened({ name: a.name, open: a.open, close: a.close, children: [] });
  joined.children = [
    ...(properties ? [cloneTree(properties)] : []),
    create(`${prefix}t`, isSpaced ? { 'xml:space': 'preserve' } : {}, [text]),
  ];
  return joined;
}

/**
 * Wider than isTextRun: it takes whatever parts TEXT names, and a run without text too.
 */
const isPlainText = (run: LosslessNode): boolean =>
  hasLocalName(run, 'r') &&
  elements(run).every(part => hasLocalName(part, 'rPr') || TEXT.has(localName(part)));

/** The items with neighbors of one look joined, as typing and deleting leave them beside each other. */
export function joinItems(items: readonly InlineItem[], prefix: string): InlineItem[] {
  const joined: InlineItem[] = [];
  for (const item of items) {
    const last = joined.at(-1);
    if (last && canJoin(last, item)) {
      const text = last.text + item.text;
      // A new item replaces the earlier one, whose other fields stay; the given items array is not
      // changed.
      joined[joined.length - 1] = { ...last, text, node: withText(last.node, text, prefix) };
    } else joined.push(item);
  }
  return joined;
}

function canJoin(a: InlineItem, b: InlineItem): boolean {
  if (a.atomic || b.atomic || a.marker || b.marker) return false;
  // Wrappers are compared by identity, so text from two separate elements stays apart even if they
  // read alike.
  const sameWrappers =
    a.wrappers.length === b.wrappers.length && a.wrappers.every((each, at) => each === b.wrappers[at]);
  return sameWrappers && isPlainText(a.node) && isPlainText(b.node) && sameLook(a.node, b.node);
}
