// Bookmarks, comments, permissions, moves and fields reach from one mark to another. Where an edit takes away the rows,
// cells or blocks with one of them, the rest of the range stays: its mark comes back in the text beside.
import { changedItems } from '#core/lists/changed-items.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, copyOfElement, opened } from '#core/lossless/edit.ts';
import { entryOf, serializedState } from '#core/lossless/entry.ts';
import { elements, first, parentOf } from '#core/lossless/find.ts';
import { FoundBelow } from '#core/lossless/found-below.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { halfFieldRuns } from '#docx/edit/text/half-fields.ts';
import type { WordEdit } from './word-edit.ts';

const RANGE_MARK = /^(bookmark|perm|(?:comment|moveFrom|moveTo)Range)(Start|End)$/;

type Block = LosslessNode | string;

const ends = new FoundBelow<string>((element, found) => {
  const name = localName(element);
  if (name === 'fldChar') found.push(attribute(element, 'fldCharType') ?? '');
  else if (name === 'commentReference' || RANGE_MARK.test(name)) found.push(keyOf(element));
});

const keyOf = (mark: LosslessNode): string => `${localName(mark)} ${attribute(mark, 'id')}`;

const endsIn = (blocks: readonly Block[]): readonly string[] =>
  ends.in({ name: '', open: '', close: '', children: [...blocks] });

/** Answers which paragraphs were written anew for it. */
export function keepRanges(edit: WordEdit): ReadonlyMap<LosslessNode, LosslessNode> {
  const { document } = edit;
  const [before, now] = [document.body.children, edit.current(document.body).children];
  if (keepsEnds(before, now)) return new Map();
  const { from, oldTo, to } = changedItems(before, now);
  return new RangeKeeper(edit, before.slice(from, oldTo), { from, to }).keep();
}

/** Whoever types in a long table has only that cell looked at. */
function keepsEnds(before: readonly Block[], now: readonly Block[]): boolean {
  const { from, oldTo, to } = changedItems(before, now);
  const [old, young] = [before.slice(from, oldTo), now.slice(from, to)];
  const [one, other] = [old[0], young[0]];
  if (old.length === 1 && young.length === 1 && isHolder(one) && isHolder(other) && one.name === other.name)
    return keepsEnds(one.children, other.children);
  const was = endsIn(old);
  if (was.length === 0) return true;
  const is = endsIn(young);
  return was.length === is.length && was.every((each, at) => each === is[at]);
}

const isHolder = (block: Block | undefined): block is LosslessNode =>
  typeof block === 'object' && /^(?:tbl|tr|tc|sdt|sdtContent)$/.test(localName(block));

interface Mark {
  readonly node: LosslessNode;
  /** How many paragraphs of the changed blocks begin before it. */
  readonly behind: number;
}

/** The paragraphs of blocks and the marks between and in them; text boxes are texts of their own. */
function textOf(blocks: readonly Block[]) {
  const paragraphs: LosslessNode[] = [];
  const marks: Mark[] = [];
  const visit = (node: LosslessNode) => {
    if (hasLocalName(node, 'p')) paragraphs.push(node);
    const isSign = hasLocalName(node, 'r') && first(node, 'commentReference');
    if (isSign || RANGE_MARK.test(localName(node))) marks.push({ node, behind: paragraphs.length });
    else if (!hasLocalName(node, 'r')) for (const each of elements(node)) visit(each);
  };
  for (const each of blocks) if (typeof each !== 'string') visit(each);
  return { paragraphs, marks };
}

class RangeKeeper {
  readonly #body: LosslessNode;
  readonly #old: ReturnType<typeof textOf>;
  readonly #changed: { readonly from: number; readonly to: number };
  readonly #now: LosslessNode[];
  /** Of each paragraph that was there, where it stands now. */
  readonly #left: readonly (LosslessNode | undefined)[];
  readonly #written = new Map<LosslessNode, LosslessNode>();

  constructor(
    edit: WordEdit,
    old: readonly Block[],
    changed: { readonly from: number; readonly to: number },
  ) {
    this.#body = edit.open(edit.document.bodyPath);
    this.#changed = changed;
    this.#old = textOf(old);
    this.#now = textOf(this.#blocks).paragraphs;
    const known = new Map(this.#now.map(each => [serializedState(each), each]));
    this.#left = this.#old.paragraphs.map(each => known.get(entryOf(each)));
  }

  get #blocks(): readonly Block[] {
    return this.#body.children.slice(this.#changed.from, this.#changed.to);
  }

  keep(): ReadonlyMap<LosslessNode, LosslessNode> {
    this.#keepFields();
    const marks = textOf(this.#body.children).marks.map(({ node }) => keyOf(markIn(node)));
    const there = new Set(marks);
    const isHalf = ({ node }: Mark) => {
      const key = keyOf(markIn(node));
      return !there.has(key) && partnersOf(key).some(each => there.has(each));
    };
    // The signs of comments stand behind the ends of their ranges, and so do those that come back.
    const lost = this.#old.marks.filter(isHalf);
    for (const mark of lost.filter(({ node }) => /Start$/.test(localName(node)))) this.#put(mark, 'behind');
    for (const mark of lost.filter(({ node }) => !/Start$/.test(localName(node)))) this.#put(mark, 'before');
    this.#keepOrder();
    return this.#written;
  }

  /** What began or ended a field in text that is gone does so in the text beside. */
  #keepFields(): void {
    const halvesIn = (blocks: readonly Block[]) => {
      const { ends: closing, beginnings } = halfFieldRuns(blocks.filter(each => typeof each !== 'string'));
      return `${closing.length} ${beginnings.length}`;
    };
    const { paragraphs } = this.#old;
    const gone = paragraphs.filter((_, at) => !this.#left[at]);
    if (gone.length === 0 || halvesIn(paragraphs) === halvesIn(this.#now)) return;
    const { ends: closing, beginnings } = halfFieldRuns(gone);
    const at = paragraphs.indexOf(gone[0]!);
    for (const node of beginnings) this.#put({ node, behind: at }, 'before');
    for (const node of closing.toReversed()) this.#put({ node, behind: at }, 'behind');
  }

  /** In the next paragraph behind the mark's old place, or at the end of the last one before it. */
  #put({ node, behind }: Mark, side: 'before' | 'behind'): void {
    const next = () => this.#left.slice(behind).find(each => each) ?? this.#beyond(1);
    const last = () => this.#left.slice(0, behind).findLast(each => each) ?? this.#beyond(-1);
    const [before, target] = side === 'before' ? [last(), next()] : [undefined, next()];
    if (before) opened(this.#write(before)).children.push(cloneTree(node));
    else if (target) {
      const { children } = opened(this.#write(target));
      children.splice(children.indexOf(first({ ...target, children }, 'pPr') ?? '') + 1, 0, cloneTree(node));
    } else {
      const lastLeft = last();
      if (lastLeft) opened(this.#write(lastLeft)).children.push(cloneTree(node));
    }
  }

  /** The nearest paragraph outside the changed blocks. */
  #beyond(by: 1 | -1): LosslessNode | undefined {
    const { children } = this.#body;
    const { from, to } = this.#changed;
    const others = by > 0 ? children.slice(to) : children.slice(0, from).reverse();
    for (const each of others) {
      const { paragraphs } = textOf([each]);
      if (paragraphs.length > 0) return paragraphs.at(by > 0 ? 0 : -1);
    }
    return undefined;
  }

  /** Where rows or paragraphs changed places, a range may end before it begins: its marks change places, too. */
  #keepOrder(): void {
    const marks = textOf(this.#body.children).marks.map(({ node }) => node);
    const places = new Map(marks.map((node, at) => [keyOf(markIn(node)), at]));
    for (const [at, mark] of marks.entries()) {
      if (!/End$/.test(localName(mark))) continue;
      const start = marks[places.get(keyOf(mark).replace('End ', 'Start ')) ?? at]!;
      if (marks.indexOf(start) > at) this.#exchange(start, mark);
    }
  }

  /** The sign of a comment goes with the end of its range. */
  #exchange(start: LosslessNode, end: LosslessNode): void {
    const holders = [start, end].map(each => this.#write(parentOf(this.#body, each)!));
    const [before, behind] = [start, end].map((each, at) =>
      holders[at]!.children.findIndex(child => typeof child !== 'string' && keyOf(child) === keyOf(each)),
    );
    const next = holders[1]!.children[behind! + 1];
    const hasSign = typeof next === 'object' && first(next, 'commentReference') !== undefined;
    const ending = hasSign ? [end, next] : [end];
    const changes = [
      { holder: holders[0]!, at: before!, count: 1, by: ending },
      { holder: holders[1]!, at: behind!, count: ending.length, by: [start] },
    ];
    // In one paragraph, the later place first.
    for (const { holder, at, count, by } of changes.sort((one, other) => other.at - one.at))
      holder.children.splice(at, count, ...by.map(cloneTree));
  }

  /** An element of the story, to be written. */
  #write(node: LosslessNode): LosslessNode {
    const known = this.#written.get(node) ?? node;
    if (!Object.isFrozen(known)) return known;
    const path: LosslessNode[] = [];
    for (let at: LosslessNode | undefined = known; at && at !== this.#body; at = parentOf(this.#body, at))
      path.unshift(at);
    let parent = this.#body;
    for (const each of path) {
      let copy = each;
      if (Object.isFrozen(each)) {
        copy = copyOfElement(each);
        parent.children[parent.children.indexOf(each)] = copy;
        this.#written.set(each, copy);
      }
      parent = copy;
    }
    return parent;
  }
}

/** The sign of a comment stands in a run. */
const markIn = (node: LosslessNode): LosslessNode => first(node, 'commentReference') ?? node;

/** The other marks of the same range. */
function partnersOf(key: string): readonly string[] {
  const [name = '', id = ''] = key.split(' ');
  if (name === 'commentReference') return [`commentRangeStart ${id}`, `commentRangeEnd ${id}`];
  return [`${name.replace(/Start$|End$/, end => (end === 'End' ? 'Start' : 'End'))} ${id}`];
}
