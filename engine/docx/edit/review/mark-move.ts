// Text that a reviewer took from one place to another is one change, a move, instead of a deletion and an insertion.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { create, prefixed, renamed } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { OrderedSelection } from '#docx/edit/document/positions.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, type PlacedItem, positioned } from '#docx/edit/text/inline-items.ts';
import { rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';
import { tracksMoves } from './tracked-kinds.ts';
import { isRecord } from './tracked-markup.ts';

/** What a range holds of one paragraph. */
interface Stretch {
  readonly paragraph: number;
  readonly from: number;
  readonly to: number;
  /** The range goes on behind the paragraph's end; that of a cell's last paragraph comes and goes with the row. */
  readonly withMark: boolean;
}

/**
 * Joins what the same person has deleted and inserted; the ranges are those of the text as it stands now. Nothing happens
 * where either isn't tracked as a whole, or where the document asks for moves not to be told apart.
 */
export const markMove =
  (from: OrderedSelection, to: OrderedSelection): WordCommand =>
  edit => {
    const { track, document } = edit;
    if (!track || !tracksMoves(document.model)) return undefined;
    if (!isTrackedAs(document, from, 'del', track) || !isTrackedAs(document, to, 'ins', track))
      return undefined;
    const name = `move${edit.nextId()}`;
    mark(edit, stretchesOf(document, from), 'moveFrom', name, track);
    mark(edit, stretchesOf(document, to), 'moveTo', name, track);
    return undefined;
  };

/** Whether the reviewer has deleted, or put in, all of a text. */
export function isTrackedAs(
  document: WordEditingDocument,
  range: OrderedSelection,
  name: 'ins' | 'del',
  track: TrackingStamp,
): boolean {
  const stretches = stretchesOf(document, range);
  const hasText = stretches.some(({ from, to }) => to > from);
  return hasText && stretches.every(stretch => isChanged(document, stretch, name, track));
}

function stretchesOf(document: WordEditingDocument, { start, end }: OrderedSelection): readonly Stretch[] {
  const stretches: Stretch[] = [];
  for (let paragraph = start.paragraph; paragraph <= end.paragraph; paragraph++) {
    const isLast = paragraph === end.paragraph;
    if (isLast && end.offset === 0 && start.paragraph < paragraph) break;
    stretches.push({
      paragraph,
      from: paragraph === start.paragraph ? start.offset : 0,
      to: isLast ? end.offset : document.paragraph(paragraph)!.text.length,
      withMark: !isLast && !isLastBlock(document, paragraph),
    });
  }
  return stretches;
}

const isLastBlock = (document: WordEditingDocument, paragraph: number): boolean =>
  elements(document.parentOf(paragraph)).findLast(each => anyLocalName(each, ['p', 'tbl', 'sdt'])) ===
  document.paragraph(paragraph)!.node;

const isOwn = (record: LosslessNode | undefined, name: string, { author }: TrackingStamp): boolean =>
  record !== undefined && hasLocalName(record, name) && attribute(record, 'author') === author;

function isChanged(
  document: WordEditingDocument,
  { paragraph, from, to, withMark }: Stretch,
  name: string,
  track: TrackingStamp,
): boolean {
  const { node } = document.paragraph(paragraph)!;
  return (
    (!withMark || markRecords(node).some(each => isOwn(each, name, track))) &&
    positioned(flattenInline(node)).every(
      item =>
        item.text === '' ||
        item.end <= from ||
        item.start >= to ||
        isOwn(item.wrappers[recordAt(item)], name, track) ||
        (name === 'del' && isOthersInsertion(item.wrappers[recordAt(item)], track)),
    )
  );
}

/** What somebody else wrote in another copy wasn't there yet when the text around it went. */
const isOthersInsertion = (record: LosslessNode | undefined, { author }: TrackingStamp): boolean =>
  record !== undefined && hasLocalName(record, 'ins') && attribute(record, 'author') !== author;

/** The record of a control's text may stand around the control. */
const recordAt = ({ wrappers }: PlacedItem) => wrappers.findLastIndex(isRecord);

const markRecords = (paragraph: LosslessNode): readonly LosslessNode[] => {
  const look = first(first(paragraph, 'pPr'), 'rPr');
  return look ? elements(look) : [];
};

const changes = { moveFrom: 'del', moveTo: 'ins' } as const;

function mark(
  edit: WordEdit,
  stretches: readonly Stretch[],
  kind: 'moveFrom' | 'moveTo',
  name: string,
  track: TrackingStamp,
): void {
  const { prefix } = edit;
  const id = edit.nextId();
  const edge = (side: string, values: Readonly<Record<string, string>>) =>
    create(`${prefix}:${kind}Range${side}`, prefixed(values, prefix));
  const start = edge('Start', { id, name, author: track.author, ...(track.date && { date: track.date }) });
  const end = edge('End', { id });
  const last = stretches.at(-1)!;
  for (const stretch of stretches) {
    const node = edit.paragraph(stretch.paragraph);
    if (stretch.withMark) markEnd(node, kind, track);
    const edges = {
      ...(stretch === stretches[0] && { start }),
      ...(stretch === last && !last.withMark && { end }),
    };
    markText(edit, node, stretch, kind, track, edges);
  }
  if (!last.withMark) return;
  const holder = edit.holder(last.paragraph);
  holder.children.splice(holder.children.indexOf(edit.paragraph(last.paragraph)) + 1, 0, end);
}

function markEnd(paragraph: LosslessNode, kind: 'moveFrom' | 'moveTo', track: TrackingStamp): void {
  const look = first(first(paragraph, 'pPr'), 'rPr');
  const record = markRecords(paragraph).find(each => isOwn(each, changes[kind], track));
  if (!look || !record) return;
  // Moves stand behind what was put in and deleted there.
  const others = look.children.filter(each => each !== record);
  const at = others.findLastIndex(each => typeof each !== 'string' && anyLocalName(each, ['ins', 'del']));
  look.children = others.toSpliced(at + 1, 0, renamed(record, kind));
}

function markText(
  edit: WordEdit,
  paragraph: LosslessNode,
  { from, to }: Stretch,
  kind: 'moveFrom' | 'moveTo',
  track: TrackingStamp,
  edges: { readonly start?: LosslessNode; readonly end?: LosslessNode },
): void {
  const items = positioned(splitItems(flattenInline(paragraph), [from, to], edit.prefix, edit.nextId));
  const moved = new Map<LosslessNode, LosslessNode>();
  const wrapperOf = (old: LosslessNode) => {
    let wrapper = moved.get(old);
    if (!wrapper) {
      moved.set(old, (wrapper = renamed(old, kind)));
      // The rest of the change may stay what it was.
      setAttribute(wrapper, attributeName(wrapper, 'id')!, edit.nextId());
    }
    return wrapper;
  };
  const isMeant = ({ start, end, wrappers }: PlacedItem) =>
    start >= from && end <= to && isOwn(wrappers.findLast(isRecord), changes[kind], track);
  const meant = items.filter(isMeant);
  const marked = items.map(item => {
    if (!meant.includes(item)) return item;
    const at = recordAt(item);
    const wrappers = item.wrappers.with(at, wrapperOf(item.wrappers[at]!));
    const parts = item.parts?.map(part => ({ ...part, node: withText(part.node), wrappers }));
    return { ...item, node: withText(item.node), wrappers, ...(parts && { parts }) };
  });
  const placed = (node: LosslessNode, at: number): PlacedItem => {
    const wrappers = meant[0]?.wrappers.slice(0, recordAt(meant[0])) ?? [];
    return { node, wrappers, text: '', marker: true, start: at, end: at };
  };
  const indexAt = (offset: number) => {
    const next = items.findIndex(item => item.start >= offset);
    return next < 0 ? items.length : next;
  };
  if (edges.end)
    marked.splice(meant.length ? items.indexOf(meant.at(-1)!) + 1 : indexAt(to), 0, placed(edges.end, to));
  if (edges.start)
    marked.splice(meant.length ? items.indexOf(meant[0]!) : indexAt(from), 0, placed(edges.start, from));
  if (meant.length > 0 || edges.start || edges.end) rebuildInline(paragraph, marked, edit.nextId);
}

const TEXT_OF: Readonly<Record<string, string>> = { delText: 't', delInstrText: 'instrText' };

/** Moved text isn't stored as deleted text is, nor is that of a citation or another control in it. */
function withText(node: LosslessNode): LosslessNode {
  const name = TEXT_OF[localName(node)];
  if (name) return renamed(node, name);
  const children = node.children.map(each =>
    typeof each === 'string' || hasLocalName(each, 'del') ? each : withText(each),
  );
  return children.every((each, at) => each === node.children[at]) ? node : { ...node, children };
}
