// Backspace and Delete at a caret.
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { isBefore, isCaret, samePosition, type WordPosition } from '#docx/edit/document/positions.ts';
import { deleteInField } from '#docx/edit/forms/fill-text.ts';
import { removeList } from '#docx/edit/lists/list-levels.ts';
import { takeBackIndent } from '#docx/edit/lists/shift-indents.ts';
import { endsPartOfSection, keepSectionEnd } from '#docx/edit/sections/kept-section-end.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { linesOf } from '#docx/edit/text/replace-range.ts';
import { inSight } from './line-at-section-end.ts';
import { clearControl } from './placeholders.ts';
import { replaceSelection, replaceWith, withoutLastMark } from './replace-selection.ts';

/** Deletes what is selected. A control or field that loses its text stays, and asks for another one. */
export const deleteSelection: WordCommand = edit => {
  const emptied = clearControl(edit) ?? deleteInField(edit, edit.range, true);
  if (emptied) return emptied;
  const { document, range, track } = edit;
  if (range.start.offset > 0 || !endsPartOfSection(document, range)) return replaceSelection('')(edit);
  // Once the review accepts it, the paragraph that ends the section is an empty one, which takes no line.
  if (track) return { anchor: replaceWith(edit, withoutLastMark(edit), linesOf('')).caret };
  keepSectionEnd(edit, range);
  return replaceSelection('')(edit);
};

/**
 * Deletes what is selected, or else what lies between the caret and `to`, which is the caret itself for a Backspace at
 * the text's very beginning. At the beginning of a list item, Backspace takes the number first, and that of an indented
 * paragraph its indent; text doesn't run together over the edge of a cell.
 */
export const deleteTo = (to: WordPosition): WordCommand =>
  inSight(edit => {
    if (!isCaret(edit.selection) || edit.selection.whole) return deleteSelection(edit);
    const { focus } = edit.selection;
    const isBack = !isBefore(focus, to);
    const isList = paragraphModel(edit.document, focus.paragraph)?.listFormat !== undefined;
    if (focus.offset === 0 && isBack) {
      const settled = isList ? removeList(edit) : takeBackIndent(edit);
      if (isList || settled) return settled;
    }
    if (samePosition(to, focus)) return undefined;
    if (to.paragraph !== focus.paragraph && !areJoined(edit, to.paragraph, focus.paragraph)) return undefined;
    const [start, end] = isBack ? [to, focus] : [focus, to];
    const emptied = deleteInField(edit, { start, end }, false) ?? clearControl(edit, { start, end });
    if (emptied) return emptied;
    const { caret, paragraphs } = replaceWith(edit, { start, end }, [{ content: [] }]);
    // Tracked deletions stay in the text: the caret goes on in its direction, past them.
    return { anchor: isBack ? { paragraph: paragraphs[0]!, offset: start.offset } : caret };
  });

/** Whether two neighboring paragraphs stand in one holder with nothing between them. */
function areJoined({ document }: WordEdit, a: number, b: number): boolean {
  return (
    document.parentOf(a) === document.parentOf(b) && Math.abs(a - b) === 1 && !hasTableBetween(document, a, b)
  );
}

function hasTableBetween(document: WordEdit['document'], a: number, b: number): boolean {
  const holder = document.parentOf(a);
  const [low, high] = [a, b]
    .map(index => holder.children.indexOf(document.paragraph(index)!.node))
    .sort((one, other) => one - other);
  return holder.children
    .slice(low! + 1, high)
    .some(each => typeof each !== 'string' && /(?:^|:)(?:tbl|sdt)$/.test(each.name));
}
