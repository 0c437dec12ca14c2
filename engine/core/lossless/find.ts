// Finds elements in a lossless tree.
import { rememberedPairs } from '#core/lists/remembered.ts';
import { decodeXmlEntities } from '#core/xml/entities.ts';
import { attribute } from './attributes.ts';
import { frozenTree } from './edit.ts';
import { FoundBelow } from './found-below.ts';
import { hasLocalName, type LosslessNode } from './node.ts';

/** The element children of a node, all or those of one name (without prefix). */
export function elements(node: LosslessNode | undefined, name?: string): LosslessNode[] {
  const found: LosslessNode[] = [];
  if (node === undefined) return found;
  for (const each of node.children) {
    if (typeof each !== 'string' && (name === undefined || hasLocalName(each, name))) found.push(each);
  }
  return found;
}

/** The first element child of that name (without prefix), if any; without a name the first element child. */
export function first(node: LosslessNode | undefined, name?: string): LosslessNode | undefined {
  if (node === undefined) return undefined;
  for (const each of node.children) {
    if (typeof each !== 'string' && (name === undefined || hasLocalName(each, name))) return each;
  }
  return undefined;
}

/** What a child says as its `val`, as most settings in Office documents do. */
export const valueIn = (node: LosslessNode | undefined, name: string): string | undefined =>
  attribute(first(node, name), 'val');

/**
 * Every element below the node (not itself) of that name, whatever its prefix, in document order. A name that holds
 * a colon finds nothing.
 */
export function walk(node: LosslessNode | undefined, name: string): LosslessNode[] {
  const found: LosslessNode[] = [];
  if (node) collect(node, name, found);
  return found;
}

function collect(node: LosslessNode, name: string, found: LosslessNode[]): void {
  for (const each of node.children) {
    if (typeof each === 'string') continue;
    if (hasLocalName(each, name)) found.push(each);
    if (each.children.length > 0) collect(each, name, found);
  }
}

/** The element that holds a node somewhere below `root`; nothing when it isn't there. */
export function parentOf(root: LosslessNode, node: LosslessNode): LosslessNode | undefined {
  for (const each of root.children) {
    if (each === node) return root;
    if (typeof each === 'string') continue;
    const found = parentOf(each, node);
    if (found !== undefined) return found;
  }
  return undefined;
}

/** The decoded text of everything below a node; comments and processing instructions hold none. */
export function textContent(node: LosslessNode | string | undefined): string {
  if (node === undefined) return '';
  if (typeof node !== 'string') return node.children.map(textContent).join('');
  if (node.startsWith('<![CDATA[')) return node.slice(9, -3);
  return node.startsWith('<') ? '' : decodeXmlEntities(node);
}

/** Whether an element holds neither children nor attributes. */
export function isBlank(node: LosslessNode): boolean {
  return first(node) === undefined && /^<[^\s/>]+\s*\/?>$/.test(node.open);
}

/**
 * What `walk` finds, in the same order; what a frozen element holds is found once and remembered. After an edit only
 * the blocks that it made anew are walked.
 */
export function walkShared(node: LosslessNode, name: string): readonly LosslessNode[] {
  if (frozenTree(node)) return frozenMatches(node, name);
  const found: LosslessNode[] = [];
  for (const each of node.children) {
    if (typeof each === 'string') continue;
    if (hasLocalName(each, name)) found.push(each);
    for (const match of walkShared(each, name)) found.push(match);
  }
  return found;
}

const none: readonly LosslessNode[] = Object.freeze([]);

const frozenMatches = rememberedPairs((node: LosslessNode, name: string): readonly LosslessNode[] => {
  const found = finderOf(name).in(node);
  return found.length > 0 ? Object.freeze(found) : none;
});

const finders = new Map<string, FoundBelow<LosslessNode>>();

function finderOf(name: string): FoundBelow<LosslessNode> {
  let finder = finders.get(name);
  if (!finder) {
    finder = new FoundBelow((element, found) => {
      if (hasLocalName(element, name)) found.push(element);
    });
    finders.set(name, finder);
  }
  return finder;
}
