// Puts items into an argument and takes them out. Where changes are tracked, what comes stands in an insertion and what
// goes in a deletion, as around runs of text; what one reviewer put in and takes out again leaves no trace.
import { copyOfElement, opened, remove } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import {
  areWords,
  isInsertion,
  isRemoval,
  isRun,
  isSameLook,
  itemsOf,
  lettersOf,
  type MathItem,
  runLike,
  setLetters,
} from './items.ts';

/** Makes the records of tracked changes. */
export interface MathTrack {
  readonly insertion: () => LosslessNode;
  readonly deletion: () => LosslessNode;
  /** Whether a record is the same reviewer's, so that it can grow. */
  readonly isOwn: (record: LosslessNode) => boolean;
}

interface Place {
  readonly parent: LosslessNode;
  readonly at: number;
}

/** Puts nodes before an item of an argument, or at its end. */
export function insertNodes(
  container: LosslessNode,
  index: number,
  nodes: readonly LosslessNode[],
  track?: MathTrack,
): void {
  if (nodes.length === 0) return;
  if (track) insertTracked(container, index, nodes, track);
  else put(boundary(container, index), nodes);
}

/**
 * Puts a character before an item; it looks like the text before it, else like that behind it, else as `newRun` has it. Only
 * within words it becomes a word, too. `stored` is the character as a run's style has it.
 */
export function insertText(
  container: LosslessNode,
  index: number,
  stored: (like: LosslessNode) => string,
  newRun: () => LosslessNode,
  track?: MathTrack,
): void {
  const items = itemsOf(container);
  const isWithin = items[index - 1]?.node === items[index]?.node;
  const [before, after] = [items[index - 1], items[index]].map(item =>
    item?.at === undefined || (areWords(item.node) && !isWithin) ? undefined : item,
  );
  const isAtEnd = before && items[index]?.node !== before.node;
  if (before && isAtEnd && (!track || isOwnInsertion(before.parent, track))) {
    setLetters(before.node, lettersOf(before.node).join('') + stored(before.node));
    return;
  }
  const like = before ?? after;
  insertNodes(container, index, [like ? runLike(like.node, stored(like.node)) : newRun()], track);
}

/** Takes out the items between two places of an argument. */
export function removeItems(container: LosslessNode, from: number, to: number, track?: MathTrack): void {
  const items = itemsOf(container).slice(from, to);
  // From the end, so that a run that is cut leaves the items before it where they are.
  for (const item of items.toReversed()) {
    if (track && !isOwnInsertion(item.parent, track)) markDeleted(item.parent, alone(item), track);
    else takeOut(container, item);
  }
}

/** The runs and structures of a stretch, cut so that they hold nothing else. */
export function cutOut(container: LosslessNode, from: number, to: number): readonly LosslessNode[] {
  for (const at of [to, from]) {
    const item = itemsOf(container)[at];
    if (item) cutBefore(item);
  }
  return [
    ...new Set(
      itemsOf(container)
        .slice(from, to)
        .map(({ node }) => node),
    ),
  ];
}

const isOwnInsertion = (node: LosslessNode, track: MathTrack): boolean =>
  isInsertion(node) && track.isOwn(node);

function put({ parent, at }: Place, nodes: readonly LosslessNode[]): void {
  opened(parent).children.splice(at, 0, ...nodes);
}

const placeOf = (parent: LosslessNode, node: LosslessNode, behind = 0): Place => ({
  parent,
  at: parent.children.indexOf(node) + behind,
});

/** Cuts a run before one of its characters; the run that now begins there. */
function cutBefore({ parent, node, at = 0 }: MathItem): LosslessNode {
  if (at === 0) return node;
  const letters = lettersOf(node);
  const rest = runLike(node, letters.slice(at).join(''));
  setLetters(node, letters.slice(0, at).join(''));
  put(placeOf(parent, node, 1), [rest]);
  return rest;
}

/** An item that shares its run with no other. */
function alone(item: MathItem): LosslessNode {
  if (item.at === undefined) return item.node;
  const node = cutBefore(item);
  if (lettersOf(node).length > 1) cutBefore({ parent: item.parent, node, at: 1 });
  return node;
}

/** Where an item begins in the markup: before the insertion whose first item it is. */
function boundary(container: LosslessNode, index: number): Place {
  const item = itemsOf(container)[index];
  if (!item) return { parent: container, at: container.children.length };
  let node = cutBefore(item);
  let { parent } = item;
  while (parent !== container && elements(parent)[0] === node) {
    node = parent;
    parent = holderOf(container, node);
  }
  return placeOf(parent, node);
}

/** The element that holds a node: the argument, or an insertion in it. */
function holderOf(container: LosslessNode, node: LosslessNode): LosslessNode {
  if (container.children.includes(node)) return container;
  const inner = elements(container).filter(isInsertion);
  return inner.map(each => holderOf(each, node)).find(each => each.children.includes(node)) ?? container;
}

function insertTracked(
  container: LosslessNode,
  index: number,
  nodes: readonly LosslessNode[],
  track: MathTrack,
): void {
  const items = itemsOf(container);
  const [before, after] = [items[index - 1], items[index]];
  if (before && isOwnInsertion(before.parent, track)) {
    put(behind(before), nodes);
    return;
  }
  const isInRun = before?.at !== undefined && before.node === after?.node;
  if (after && isOwnInsertion(after.parent, track) && !isInRun) {
    put(placeOf(after.parent, after.node), nodes);
    return;
  }
  const insertion = track.insertion();
  opened(insertion).children.push(...nodes);
  if (!before) put(boundary(container, index), [insertion]);
  else if (before.parent === container) put(behind(before), [insertion]);
  else put(outside(container, behind(before), track), [insertion]);
}

const behind = (item: MathItem): Place => {
  if (item.at !== undefined && item.at + 1 < lettersOf(item.node).length)
    cutBefore({ ...item, at: item.at + 1 });
  return placeOf(item.parent, item.node, 1);
};

/** The place outside the insertions of others: one that goes on behind it is cut in two. */
function outside(container: LosslessNode, { parent, at }: Place, track: MathTrack): Place {
  if (parent === container) return { parent, at };
  const holder = holderOf(container, parent);
  const rest = parent.children.slice(at);
  const place = placeOf(holder, parent, 1);
  if (rest.some(each => typeof each !== 'string')) {
    const other = copyOfElement(parent);
    parent.children = parent.children.slice(0, at);
    other.children = rest;
    other.open = withIdOf(other.open, track.insertion().open);
    put(place, [other]);
  }
  return outside(container, place, track);
}

const idAttribute = /(\s(?:[\w.-]+:)?id\s*=\s*)("[^"]*"|'[^']*')/;

const withIdOf = (tag: string, other: string): string => {
  const id = idAttribute.exec(other)?.[2];
  return id ? tag.replace(idAttribute, (_, name: string) => name + id) : tag;
};

function takeOut(container: LosslessNode, { parent, node, at }: MathItem): void {
  const letters = at === undefined ? [] : lettersOf(node).toSpliced(at, 1);
  if (letters.length > 0) {
    setLetters(node, letters.join(''));
    return;
  }
  remove(parent, node);
  for (let empty = parent; empty !== container && elements(empty).length === 0; ) {
    const holder = holderOf(container, empty);
    remove(holder, empty);
    empty = holder;
  }
}

/** Puts a node into a deletion of its own, or into the same reviewer's beside it. */
function markDeleted(parent: LosslessNode, node: LosslessNode, track: MathTrack): void {
  const siblings = elements(parent);
  const at = siblings.indexOf(node);
  const isGrowing = (each: LosslessNode | undefined): each is LosslessNode =>
    each !== undefined && isRemoval(each) && track.isOwn(each);
  const [before, after] = [siblings[at - 1], siblings[at + 1]];
  const deletion = isGrowing(before) ? before : isGrowing(after) ? after : undefined;
  if (!deletion) {
    const made = opened(track.deletion());
    made.children.push(node);
    parent.children[parent.children.indexOf(node)] = made;
    return;
  }
  remove(parent, node);
  const isBefore = deletion === before;
  const edge = elements(deletion).at(isBefore ? -1 : 0);
  if (edge && isRun(edge) && isRun(node) && isSameLook(edge, node)) {
    const texts = [lettersOf(edge).join(''), lettersOf(node).join('')];
    setLetters(edge, (isBefore ? texts : texts.reverse()).join(''));
  } else if (isBefore) deletion.children.push(node);
  else deletion.children.unshift(node);
}
