// The paragraphs of a story in document order, those in tables and content controls included.
import { changedItems, changedSince, replacedItems } from '#core/lists/changed-items.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { paragraphText } from '#docx/edit/text/inline-items.ts';
import {
  BLOCK_WRAPPERS,
  cellEntries,
  childAddress,
  contentOf,
  controlContent,
  losslessTree,
  numberedChildren,
  rowEntries,
} from '#docx/model/addresses.ts';
import { type BlockKeys, keysOfCell, type LongCell } from '#docx/model/block-keys.ts';

/** One paragraph of a story; the same record for as long as neither it nor its place is edited. */
export class StoryParagraph {
  /** Its address, by which pages and the read document name it too. */
  readonly id: string;
  readonly node: LosslessNode;

  constructor(id: string, node: LosslessNode) {
    this.id = id;
    this.node = node;
  }

  /** Its characters; offsets of carets count them. */
  get text(): string {
    return paragraphText(this.node);
  }
}

interface KnownBlock {
  readonly address: string;
  /** What the blocks in it are named by. */
  readonly keys: readonly unknown[] | undefined;
  readonly paragraphs: readonly StoryParagraph[];
}

const lastRead = new WeakMap<LosslessNode, KnownBlock>();

/** The paragraphs of each block of a container; `own` are the blocks' keys, without which they are numbered. */
function blockParagraphs(
  container: LosslessNode,
  address: string,
  keys?: BlockKeys,
  own = keys?.lists.get(address),
): (readonly StoryParagraph[])[] {
  return numberedChildren(losslessTree, container).map(({ element, index }, place) =>
    paragraphsIn(element, childAddress(address, own?.[place] ?? index), keys),
  );
}

const none: readonly never[] = Object.freeze([]);

/**
 * The paragraphs that a block is or holds. One that an edit left alone isn't walked again; `earlier` is what may have
 * stood in its place before the edit.
 */
export function paragraphsIn(
  block: LosslessNode,
  address: string,
  keys?: BlockKeys,
  earlier?: LosslessNode,
): readonly StoryParagraph[] {
  const cells = keys?.cells.get(address);
  const inner = cells ?? keys?.lists.get(controlContent(address));
  const last = lastRead.get(block);
  if (last?.address === address && last.keys === inner) return last.paragraphs;
  const isTable = localName(block) === 'tbl';
  const paragraphs =
    (isTable && earlier && withEditedPart(block, earlier, address, cells)) ||
    walkedBlock(block, address, keys);
  if (Object.isFrozen(block)) lastRead.set(block, { address, keys: inner, paragraphs });
  return paragraphs;
}

function walkedBlock(block: LosslessNode, address: string, keys?: BlockKeys): readonly StoryParagraph[] {
  const name = localName(block);
  if (name === 'p') return [new StoryParagraph(address, block)];
  if (name === 'tbl') {
    return rowEntries(losslessTree, block).flatMap(({ element, path }) =>
      rowParagraphs(element, `${address}/${path}`, keys?.cells.get(address)),
    );
  }
  if (name === 'sdt') {
    const content = contentOf(losslessTree, block);
    return content ? blockParagraphs(content, controlContent(address), keys).flat() : none;
  }
  return BLOCK_WRAPPERS.has(name) ? blockParagraphs(block, `${address}/${name}`).flat() : none;
}

/** Rows and cells are remembered by themselves, for tables with thousands of them, and cells that hold a whole text. */
function rowParagraphs(
  row: LosslessNode,
  address: string,
  cells: readonly LongCell[] | undefined,
  earlier?: LosslessNode,
): readonly StoryParagraph[] {
  const own = cells?.filter(cell => cell.address.startsWith(`${address}/`));
  return readOnce(row, { address, keys: own?.length ? own : undefined }, earlier, () =>
    cellEntries(losslessTree, row).flatMap(({ element, path }) =>
      cellParagraphs(element, `${address}/${path}`, own),
    ),
  );
}

function cellParagraphs(
  cell: LosslessNode,
  address: string,
  cells: readonly LongCell[] | undefined,
  earlier?: LosslessNode,
): readonly StoryParagraph[] {
  const keys = keysOfCell(cells, address);
  const isNamedAlike = earlier && lastRead.get(earlier)?.keys === keys;
  return readOnce(cell, { address, keys }, isNamedAlike ? earlier : undefined, () =>
    blockParagraphs(cell, address, undefined, keys).flat(),
  );
}

function readOnce(
  part: LosslessNode,
  { address, keys }: Pick<KnownBlock, 'address' | 'keys'>,
  earlier: LosslessNode | undefined,
  walk: () => readonly StoryParagraph[],
): readonly StoryParagraph[] {
  const last = lastRead.get(part);
  if (last?.address === address && sameItems(last.keys, keys)) return last.paragraphs;
  const cells = localName(part) === 'tr' ? (keys as readonly LongCell[] | undefined) : undefined;
  const paragraphs = (earlier && withEditedPart(part, earlier, address, cells)) ?? walk();
  if (Object.isFrozen(part)) lastRead.set(part, { address, keys, paragraphs });
  return paragraphs;
}

const sameItems = (one: readonly unknown[] = none, other: readonly unknown[] = none): boolean =>
  one === other || (one.length === other.length && one.every((each, at) => each === other[at]));

/** Of a table, row or cell in which one part alone is new, only this part is walked. */
function withEditedPart(
  element: LosslessNode,
  earlier: LosslessNode,
  address: string,
  cells: readonly LongCell[] | undefined,
): readonly StoryParagraph[] | undefined {
  const last = lastRead.get(earlier);
  const { children } = element;
  if (last?.address !== address || children.length !== earlier.children.length) return undefined;
  const changes = Object.isFrozen(element) ? changedSince : changedItems;
  const { from: at, to } = changes(earlier.children, children);
  const [part, old] = [children[at], earlier.children[at]];
  if (to - at !== 1 || !part || !old || typeof part === 'string' || typeof old === 'string') return undefined;
  const before = lastRead.get(old);
  const from = before?.paragraphs[0] ? last.paragraphs.indexOf(before.paragraphs[0]) : -1;
  if (!before || from < 0 || localName(part) !== localName(old)) return undefined;
  const paragraphs = partParagraphs(part, before.address, cells, old);
  if (before.paragraphs.length === last.paragraphs.length) return paragraphs;
  return replacedItems(last.paragraphs, from, from + before.paragraphs.length, paragraphs);
}

function partParagraphs(
  part: LosslessNode,
  address: string,
  cells: readonly LongCell[] | undefined,
  earlier: LosslessNode,
): readonly StoryParagraph[] {
  const name = localName(part);
  if (name === 'tr') return rowParagraphs(part, address, cells, earlier);
  return name === 'tc'
    ? cellParagraphs(part, address, cells, earlier)
    : paragraphsIn(part, address, undefined, earlier);
}

interface AskedBlock {
  readonly block: LosslessNode;
  /** To the paragraph that was asked for first. */
  readonly path: readonly LosslessNode[];
  /** Of each element down to the paragraphs. */
  readonly parents?: ReadonlyMap<LosslessNode, LosslessNode>;
}

/** Only of the table or control that was asked for last: undo steps hold many versions of it. */
let asked: AskedBlock | undefined;

/**
 * The elements from a block of a version that can't change down to one of its paragraphs, both included. Whoever types
 * asks for one of them again and again; whoever asks for another one mostly goes through them all.
 */
export function pathBelow(block: LosslessNode, paragraph: LosslessNode): readonly LosslessNode[] {
  if (block === paragraph) return [block];
  if (asked?.block !== block)
    asked = { block, path: (asked && alike(block, asked.path, paragraph)) ?? searched(block, paragraph)! };
  if (asked.path.at(-1) === paragraph) return asked.path;
  const { parents = parentsIn(block) } = asked;
  asked = { ...asked, parents };
  const path = [paragraph];
  for (let parent = parents.get(paragraph); parent; parent = parents.get(parent)) path.push(parent);
  return path.reverse();
}

/** The path that leads as the last one did, if the paragraph stands at its end: an edit seldom moves it. */
function alike(
  block: LosslessNode,
  last: readonly LosslessNode[],
  paragraph: LosslessNode,
): readonly LosslessNode[] | undefined {
  const path = [block];
  for (const [at, node] of last.slice(1).entries()) {
    const next = path.at(-1)!.children[last[at]!.children.indexOf(node)];
    if (!next || typeof next === 'string') return undefined;
    path.push(next);
  }
  return path.at(-1) === paragraph ? path : undefined;
}

function searched(block: LosslessNode, paragraph: LosslessNode): LosslessNode[] | undefined {
  if (block === paragraph) return [block];
  for (const each of childrenOf(block)) {
    const path = searched(each, paragraph);
    if (path) return [block, ...path];
  }
  return undefined;
}

function parentsIn(block: LosslessNode): ReadonlyMap<LosslessNode, LosslessNode> {
  const parents = new Map<LosslessNode, LosslessNode>();
  const visit = (parent: LosslessNode) => {
    for (const each of childrenOf(parent)) {
      parents.set(each, parent);
      visit(each);
    }
  };
  visit(block);
  return parents;
}

/** What may lead to a paragraph; those in text boxes belong to other stories. */
const childrenOf = (node: LosslessNode): readonly LosslessNode[] =>
  localName(node) === 'p' ? none : elements(node).filter(each => !isProperties(each));

const isProperties = (node: LosslessNode) => /(?:Pr|Grid|PrEx)$/.test(node.name);
