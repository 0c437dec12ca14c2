// Enter at the beginning of a table that nothing stands above: there a line for text comes in.
import { elements } from '#core/lossless/find.ts';
import { hasLocalName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { isCaret, type WordSelection } from '#docx/edit/document/positions.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { paragraphsBelow, tableAt } from '#docx/edit/tables/grid/table-at.ts';
import { paragraphLike } from './table-command.ts';

/** Whether the caret stands where nobody could write above the table otherwise. */
export function beginsWithTable(document: WordEditingDocument, selection: WordSelection): boolean {
  const { paragraph, offset } = selection.focus;
  if (!isCaret(selection) || offset > 0) return false;
  const location = tableAt(document, paragraph);
  if (!location || paragraphsBelow(location.table)[0] !== document.paragraph(paragraph)!.node) return false;
  const holder = location.path.at(-2)!;
  return elements(holder).find(each => !hasLocalName(each, 'tcPr')) === location.table;
}

export const lineAboveTable: WordCommand = edit => {
  const location = tableAt(edit.document, edit.selection.focus.paragraph);
  if (!location) return undefined;
  const holder = edit.open(location.path.slice(0, -1));
  const line = paragraphLike(undefined, edit.prefix);
  holder.children.splice(holder.children.indexOf(edit.current(location.table)), 0, line);
  return { anchor: { paragraph: line, offset: 0 } };
};
