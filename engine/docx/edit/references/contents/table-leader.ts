// What leads from an entry of a table to its page: it isn't in the field's code, but in the entries' tab stops.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { type ContentsTable, contentsToUpdate } from './find-contents.ts';

const stopsOf = (paragraph: LosslessNode): readonly LosslessNode[] => {
  const stops = first(first(paragraph, 'pPr'), 'tabs');
  return stops ? elements(stops, 'tab') : [];
};

const isRight = (stop: LosslessNode) => attribute(stop, 'val') === 'right';

/** As stored: `dot`, `hyphen`, `underscore` or `none`, for one. */
export function leaderOf({ paragraphs }: WordEditingDocument, table: ContentsTable): string {
  const entries = paragraphs.slice(table.first, table.last + 1).map(({ node }) => stopsOf(node));
  const stops = entries.find(each => each.length > 0);
  return stops ? (attribute(stops.find(isRight) ?? stops[0], 'leader') ?? 'none') : 'dot';
}

/** For the tables at the selection. Their entries keep it when they are updated. */
export const setLeader =
  (leader: string): WordCommand =>
  edit => {
    const { document, prefix } = edit;
    for (const { first: from, last } of contentsToUpdate(document, edit.selection))
      for (let index = from; index <= last; index++) {
        if (!stopsOf(document.paragraph(index)!.node).some(isRight)) continue;
        for (const stop of stopsOf(edit.paragraph(index)).filter(isRight))
          setAttribute(stop, `${prefix}:leader`, leader);
      }
    return undefined;
  };
