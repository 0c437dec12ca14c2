// Drawings leave their place in the text: for another one, or altogether.
import { cloneTree, create, remove } from '#core/lossless/edit.ts';
import { parentOf } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { NodeSelection } from '#docx/edit/document/positions.ts';
import { letLinesGrow } from '#docx/edit/format/tall-lines.ts';
import {
  type DrawingPlace,
  drawingsIn,
  findDrawing,
  findOlderShape,
  olderPictures,
  placeInParagraph,
} from '#docx/edit/objects/find-drawing.ts';
import { deleteMember } from '#docx/edit/objects/groups/change-member.ts';
import { olderMembers } from '#docx/edit/objects/groups/members.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { deletedItem } from '#docx/edit/text/cuts/kept-pieces.ts';
import { flattenInline, type InlineItem, type PlacedItem, positioned } from '#docx/edit/text/inline-items.ts';
import { rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';

const alone = ({ node }: InlineItem): LosslessNode => ({ name: '', open: '', close: '', children: [node] });

/** The item that holds the drawing, with all that stands around it. */
export function holderOf<Item extends InlineItem>(
  items: readonly Item[],
  { id }: Pick<DrawingPlace, 'id'>,
): Item | undefined {
  const counted = placeInParagraph(id);
  if (!counted) return items.find(item => findDrawing(alone(item), { id }));
  let before = 0;
  return items.find(item => {
    const { kind } = counted;
    const held = kind === 'drawing' ? [...drawingsIn(alone(item))] : olderPictures(alone(item), kind);
    before += held.length;
    return counted.at < before;
  });
}

const itemsOf = (paragraph: LosslessNode): readonly PlacedItem[] => positioned(flattenInline(paragraph));

/** Where the drawing's character is in its paragraph; a floating one has none. */
export const drawingOffsets = (
  paragraph: LosslessNode,
  place: Pick<DrawingPlace, 'id'>,
): { readonly start: number; readonly end: number } | undefined => holderOf(itemsOf(paragraph), place);

/** A paragraph that holds nothing but these drawings, to be copied; nothing where none of them is there. */
export function drawingsAlone(
  { paragraphs, prefix }: WordEditingDocument,
  places: readonly DrawingPlace[],
): LosslessNode | undefined {
  const items = places.flatMap(place => holderOf(itemsOf(paragraphs[place.paragraph]!.node), place) ?? []);
  const nodes = [...new Set(items.map(({ node }) => node))];
  return nodes.length > 0 ? create(`${prefix}:p`, {}, nodes.map(cloneTree)) : undefined;
}

/**
 * The caret stays where the drawing was. Tracked, it stays as deleted, and one in the line is deleted as text is; of a group
 * only the member goes that is meant.
 */
export const deleteDrawing =
  (place: DrawingPlace): WordCommand =>
  edit =>
    removeDrawing(edit, place, edit.track);

/** The same for a floating one that goes on as part of another: there is nothing to bring back. */
export const takeDrawing =
  (place: DrawingPlace): WordCommand =>
  edit =>
    removeDrawing(edit, place, undefined);

function removeDrawing(
  edit: WordEdit,
  place: DrawingPlace,
  track: TrackingStamp | undefined,
): NodeSelection | undefined {
  const { paragraph, member } = place;
  const stored = edit.document.paragraph(paragraph);
  const held = stored && drawingOffsets(stored.node, place);
  if (!held) return undefined;
  if (member !== undefined) {
    const older = findOlderShape(edit.paragraph(paragraph), place);
    if (older && deleteOlderMember(older.shape, member)) return undefined;
    const drawing = findDrawing(edit.paragraph(paragraph), place);
    if (drawing?.member && !deleteMember(drawing, drawing.member)) return undefined;
  }
  if (held.end > held.start) {
    const at = (offset: number) => ({ paragraph, offset });
    const range = { start: at(held.start), end: at(held.end) };
    return { anchor: replaceWith(edit, range, [{ content: [] }]).caret };
  }
  const node = edit.paragraph(paragraph);
  const items = flattenInline(node);
  const gone = holderOf(items, place);
  rebuildInline(
    node,
    items.flatMap(item => (item !== gone ? [item] : track ? deletedItem(edit, item, track) : [])),
    edit.nextId,
  );
  return { anchor: { paragraph: node, offset: held.start } };
}

/** Answers whether others are left in the group. */
function deleteOlderMember(group: LosslessNode, member: number): boolean {
  const members = olderMembers(group);
  const gone = members[member];
  if (!gone || members.length === 1) return false;
  remove(parentOf(group, gone)!, gone);
  return true;
}

/** Takes the drawing to another place of the text. */
export const relocateDrawing =
  (place: DrawingPlace, to: { readonly paragraph: number; readonly offset: number }): WordCommand =>
  edit => {
    const from = edit.paragraph(place.paragraph);
    const items = itemsOf(from);
    const moved = holderOf(items, place);
    if (!moved) return undefined;
    const isSame = to.paragraph === place.paragraph;
    if (isSame && to.offset >= moved.start && to.offset <= moved.end) return undefined;
    const width = moved.end - moved.start;
    const offset = isSame && to.offset > moved.start ? to.offset - width : to.offset;
    rebuildInline(
      from,
      items.filter(item => item !== moved),
      edit.nextId,
    );
    const target = isSame ? from : edit.paragraph(to.paragraph);
    const parts = splitItems(flattenInline(target), [offset], edit.prefix, edit.nextId);
    const at = positioned(parts).findIndex(part => part.start >= offset);
    const put: InlineItem = { node: moved.node, wrappers: [], text: moved.text, atomic: true };
    rebuildInline(target, parts.toSpliced(at < 0 ? parts.length : at, 0, put), edit.nextId);
    letLinesGrow(edit, to.paragraph, target);
    return {
      anchor: { paragraph: target, offset },
      ...(width > 0 && { focus: { paragraph: target, offset: offset + width } }),
    };
  };
