// Text that a reviewer took from one place to another is one change, a move, instead of a deletion and an insertion.
import { attribute } from '#core/lossless/attributes.ts';
import { create, prefixed, renamed } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, type PlacedItem, positioned } from '#docx/edit/text/inline-items.ts';
import { rebuildInline } from '#docx/edit/text/rebuild-inline.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';
import { tracksMoves } from './tracked-kinds.ts';

/** A stretch of one paragraph, as the text stands now. */
export interface MovedText {
  readonly paragraph: number;
  readonly start: number;
  readonly end: number;
}

/**
 * Joins what the same person has just deleted and inserted. Nothing happens where either isn't tracked as a whole, or where
 * the document asks for moves not to be told apart.
 */
export const markMove =
  (from: MovedText, to: MovedText): WordCommand =>
  edit => {
    const { track, document } = edit;
    if (!track || !tracksMoves(document.model)) return undefined;
    const isWhole = ({ paragraph, start, end }: MovedText, name: string) => {
      const items = within(document.paragraph(paragraph)!.node, start, end);
      return items.length > 0 && items.every(({ wrappers }) => isOwn(wrappers.at(-1), name, track));
    };
    if (!isWhole(from, 'del') || !isWhole(to, 'ins')) return undefined;
    const name = `move${edit.nextId()}`;
    mark(edit, from, 'moveFrom', name, track);
    mark(edit, to, 'moveTo', name, track);
    return undefined;
  };

const isOwn = (wrapper: LosslessNode | undefined, name: string, { author, date }: TrackingStamp): boolean =>
  wrapper !== undefined &&
  hasLocalName(wrapper, name) &&
  attribute(wrapper, 'author') === author &&
  attribute(wrapper, 'date') === date;

const isWithin = ({ start, end, text }: PlacedItem, from: number, to: number) =>
  text !== '' && start >= from && end <= to;

const within = (paragraph: LosslessNode, from: number, to: number): readonly PlacedItem[] =>
  positioned(flattenInline(paragraph)).filter(item => isWithin(item, from, to));

function mark(
  edit: WordEdit,
  { paragraph, start, end }: MovedText,
  kind: 'moveFrom' | 'moveTo',
  name: string,
  { author, date }: TrackingStamp,
): void {
  const node = edit.paragraph(paragraph);
  const items = positioned(flattenInline(node));
  const moved = new Map<LosslessNode, LosslessNode>();
  const wrapperOf = (old: LosslessNode) => {
    let wrapper = moved.get(old);
    if (!wrapper) moved.set(old, (wrapper = renamed(old, kind)));
    return wrapper;
  };
  const inRange = items.filter(item => isWithin(item, start, end));
  const marked = items.map(item => {
    if (!inRange.includes(item)) return item;
    const wrappers = [...item.wrappers.slice(0, -1), wrapperOf(item.wrappers.at(-1)!)];
    const parts = item.parts?.map(part => ({ ...part, node: withText(part.node), wrappers }));
    return { ...item, node: withText(item.node), wrappers, ...(parts && { parts }) };
  });
  const { prefix } = edit;
  const id = edit.nextId();
  const edge = (side: string, values: Readonly<Record<string, string>>) => ({
    node: create(`${prefix}:${kind}Range${side}`, prefixed(values, prefix)),
    wrappers: inRange[0]!.wrappers.slice(0, -1),
    text: '',
    marker: true,
  });
  marked.splice(items.indexOf(inRange.at(-1)!) + 1, 0, { ...edge('End', { id }), start: end, end });
  marked.splice(items.indexOf(inRange[0]!), 0, {
    ...edge('Start', { id, name, author, date }),
    start,
    end: start,
  });
  rebuildInline(node, marked, edit.nextId);
}

/** Moved text isn't stored as deleted text is. */
function withText(node: LosslessNode): LosslessNode {
  const names: Readonly<Record<string, string>> = { delText: 't', delInstrText: 'instrText' };
  if (!elements(node).some(each => localName(each) in names)) return node;
  const children = node.children.map(each => {
    const name = typeof each === 'string' ? undefined : names[localName(each)];
    return name ? renamed(each as LosslessNode, name) : each;
  });
  return { ...node, children };
}
