// Cuts the items of a paragraph and writes them back into it.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, opened } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import { documentName, hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { complexField } from './deleted-content.ts';
import type { InlineItem } from './inline-items.ts';
import { partedId } from './parted-wrappers.ts';
import { withText } from './run-text.ts';

/** Gives a revision id that nothing in the document uses yet. */
export type NextId = () => string;

/** The items, cut so that none crosses one of the offsets. Fails where an offset lies inside an object. */
export function splitItems(
  items: readonly InlineItem[],
  offsets: readonly number[],
  prefix: string,
  nextId?: NextId,
): InlineItem[] {
  const result: InlineItem[] = [];
  let start = 0;
  for (const item of items) {
    const end = start + item.text.length;
    const cuts = [...new Set(offsets)].filter(at => at > start && at < end).sort((a, b) => a - b);
    if (cuts.length > 0 && item.atomic) {
      throw new UserFacingError(
        tr('Select the whole reference to replace it, or use the References tab to edit it.'),
      );
    }
    if (cuts.length === 0) result.push(item);
    else {
      for (const [index, from] of [start, ...cuts].entries()) {
        const text = item.text.slice(from - start, (cuts[index] ?? end) - start);
        const node = withText(item.node, text, prefix);
        if (index > 0 && nextId) renumberRevisions(node, nextId);
        result.push({ ...item, node, text });
      }
    }
    start = end;
  }
  return result;
}

/** The items with others in the place of some: what began or ended among these does so around the others. */
export function inPlaceOf<Item extends InlineItem>(
  replaced: readonly Item[],
  items: readonly Item[],
  others: readonly InlineItem[],
): readonly InlineItem[] {
  const [from, to] = [items.indexOf(replaced[0]!), items.indexOf(replaced.at(-1)!)];
  const within = items.slice(from, to).filter(item => !replaced.includes(item));
  const isEnd = ({ node }: InlineItem) => /End$/.test(localName(node));
  return [
    ...items.slice(0, from),
    ...within.filter(each => !isEnd(each)),
    ...others,
    ...within.filter(isEnd),
    ...items.slice(to + 1),
  ];
}

const REVISIONS = new Set('ins del moveFrom moveTo rPrChange pPrChange'.split(' '));

export const isRevision = (node: LosslessNode): boolean => REVISIONS.has(localName(node));

/** Gives new ids to the tracked changes of a copy. */
export function renumberRevisions(node: LosslessNode, nextId: NextId): void {
  for (const name of REVISIONS) for (const each of walk(node, name)) renewId(each, nextId);
}

function renewId(node: LosslessNode, nextId: NextId): void {
  const name = attributeName(node, 'id');
  if (name) setAttribute(node, name, nextId());
}

/**
 * Replaces all that follows the paragraph's properties by the items. Neighbors that share a wrapper stand in one copy
 * of it; `written` holds the wrappers that other paragraphs of the same edit have written, whose ids are taken.
 */
export function rebuildInline(
  paragraph: LosslessNode,
  items: readonly InlineItem[],
  nextId: NextId,
  written: Set<LosslessNode> = new Set(),
): void {
  const properties = first(paragraph, 'pPr');
  const content: (LosslessNode | string)[] = properties ? [properties] : [];
  /** The wrappers around the place of writing, each with the element that takes its content. */
  let open: { readonly wrapper: LosslessNode; readonly content: (LosslessNode | string)[] }[] = [];
  for (const { node, wrappers } of items.flatMap(item => item.parts ?? item)) {
    let shared = 0;
    while (shared < open.length && open[shared]!.wrapper === wrappers[shared]) shared++;
    open = open.slice(0, shared);
    for (const wrapper of wrappers.slice(shared)) {
      const copy = emptied(wrapper);
      if (written.has(wrapper)) renewWrapper(copy, nextId);
      written.add(wrapper);
      (open.at(-1)?.content ?? content).push(copy);
      open.push({ wrapper, content: contentOf(copy).children });
    }
    const isChange = hasLocalName(node, 'fldSimple') && wrappers.some(isRevision);
    const stored = isChange ? complexField(node, node.name.replace(/:?fldSimple$/, '')) : node;
    (open.at(-1)?.content ?? content).push(...(stored.name === documentName ? stored.children : [stored]));
  }
  opened(paragraph).children = content;
}

/** The wrapper's tag and properties. */
function emptied(wrapper: LosslessNode): LosslessNode {
  const kept = wrapper.children.filter(
    (each): each is LosslessNode => typeof each !== 'string' && /Pr$/.test(each.name),
  );
  const children = kept.map(cloneTree);
  const content = hasLocalName(wrapper, 'sdt') ? first(wrapper, 'sdtContent') : undefined;
  if (content) children.push({ ...content, children: [] });
  return opened({ name: wrapper.name, open: wrapper.open, close: wrapper.close, children });
}

function contentOf(wrapper: LosslessNode): LosslessNode {
  const content = hasLocalName(wrapper, 'sdt') ? first(wrapper, 'sdtContent') : undefined;
  return opened(content ?? wrapper);
}

function renewWrapper(wrapper: LosslessNode, nextId: NextId): void {
  if (isRevision(wrapper)) renewId(wrapper, nextId);
  const controlId = first(first(wrapper, 'sdtPr'), 'id');
  const name = controlId && attributeName(controlId, 'val');
  if (name) setAttribute(controlId, name, partedId(attribute(controlId, 'val')));
}
