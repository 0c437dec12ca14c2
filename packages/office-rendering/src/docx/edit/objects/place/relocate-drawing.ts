// Drawings leave their place in the text: for another one, or altogether.

import { cloneTree, create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { type DrawingPlace, findDrawing } from '#docx/edit/objects/find-drawing.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { flattenInline, type InlineItem, positioned } from '#docx/edit/text/inline-items.ts';
import { rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';

const holds = (item: InlineItem, id: string) =>
  findDrawing({ name: '', open: '', close: '', children: [item.node] }, id) !== undefined;

/** Where the drawing's character is in its paragraph; a floating one has none. */
export function drawingOffsets(
  paragraph: LosslessNode,
  id: string,
): { readonly start: number; readonly end: number } | undefined {
  return positioned(flattenInline(paragraph)).find(item => holds(item, id));
}

/** A paragraph that holds nothing but the drawing, to be copied. */
export function drawingAlone(
  { paragraphs, prefix }: WordEditingDocument,
  { paragraph, id }: DrawingPlace,
): LosslessNode | undefined {
  const item = flattenInline(paragraphs[paragraph]!.node).find(each => holds(each, id));
  return item && create(`${prefix}:p`, {}, [cloneTree(item.node)]);
}

/** The caret stays where the drawing was. One in the line is deleted as text is, so that it can be tracked. */
export const deleteDrawing =
  ({ paragraph, id }: DrawingPlace): WordCommand =>
  edit => {
    const stored = edit.document.paragraphs[paragraph];
    const place = stored && drawingOffsets(stored.node, id);
    if (!place) return undefined;
    if (place.end > place.start) {
      const at = (offset: number) => ({ paragraph, offset });
      const range = { start: at(place.start), end: at(place.end) };
      return { anchor: replaceWith(edit, range, [{ content: [] }]).caret };
    }
    const node = edit.paragraph(paragraph);
    const items = flattenInline(node);
    rebuildInline(
      node,
      items.filter(item => !holds(item, id)),
      edit.nextId,
    );
    return { anchor: { paragraph: node, offset: place.start } };
  };

/** Takes the drawing to another place of the text. */
export const relocateDrawing =
  (
    { paragraph, id }: DrawingPlace,
    to: { readonly paragraph: number; readonly offset: number },
  ): WordCommand =>
  edit => {
    const from = edit.paragraph(paragraph);
    const items = positioned(flattenInline(from));
    const moved = items.find(item => holds(item, id));
    if (!moved) return undefined;
    const isSame = to.paragraph === paragraph;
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
    return {
      anchor: { paragraph: target, offset },
      ...(width > 0 && { focus: { paragraph: target, offset: offset + width } }),
    };
  };
