// Change Case: the selected text in capitals, small letters, or both.
import { anyLocalName, hasLocalName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { isCaret, type WordSelection } from '#docx/edit/document/positions.ts';
import { selectedParts, selectedText } from '#docx/edit/document/selected-text.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { flattenInline, type InlineItem, positioned } from '#docx/edit/text/inline-items.ts';
import { rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';
import { withText } from '#docx/edit/text/run-text.ts';
import { capitals, type LetterCase, nextCase, smallLetters, toggled } from '#types/letter-case.ts';

/**
 * Toggle and capitals work on the text as given, the other modes on its small letters. From "hELLO
 * you. bye", title gives "Hello You. Bye" and sentence "Hello you. Bye". The start of the given
 * text counts as the start of a word and of a sentence, even where a selection begins inside a
 * word.
 */
export function changeCaseText(text: string, mode: LetterCase): string {
  const lower = smallLetters(text);
  switch (mode) {
    case 'upper':
      return capitals(text);
    case 'lower':
      return lower;
    case 'toggle':
      return text.replace(/\p{L}/gu, toggled);
    case 'title':
      return lower.replace(/(?<=^|\s)\S/gu, capitals);
    case 'sentence':
      // Without the m flag, ^ is the start of the whole text, and the sign has to touch it: "
      // hello" keeps its small h.
      return lower.replace(/(?:^\S|(?<=[.!?]\s+)\S)/gu, capitals);
  }
}

/** Whoever has just typed a word means it too: a caret stands for the word that it touches. */
function wordAt({ paragraphs }: WordEditingDocument, selection: WordSelection): WordSelection {
  if (!isCaret(selection)) return selection;
  const { paragraph, offset } = selection.focus;
  const { text } = paragraphs[paragraph]!;
  // Both patterns may match nothing, so exec finds a match even between two spaces, and the caret
  // then stays a caret. In "say hello now" with the caret at 6, two letters lie before and three
  // after, which selects 4 to 9.
  const before = /[\p{L}\p{N}\p{M}_'’]*$/u.exec(text.slice(0, offset))![0].length;
  const after = /^[\p{L}\p{N}\p{M}_'’]*/u.exec(text.slice(offset))![0].length;
  const at = (offset: number) => ({ paragraph, offset });
  return { anchor: at(offset - before), focus: at(offset + after) };
}

const isDeleted = ({ wrappers }: InlineItem) =>
  wrappers.some(each => anyLocalName(each, ['del', 'moveFrom']));

/** The letters keep their runs and looks; deleted ones stay as somebody may want them back. */
export const changeCase =
  (mode: LetterCase): WordCommand =>
  edit => {
    const { document, prefix, nextId } = edit;
    for (const { paragraph, from, to } of selectedParts(document, wordAt(document, edit.selection))) {
      const { text } = document.paragraph(paragraph)!;
      const changed = changeCaseText(text.slice(from, to), mode);
      // Leaves before the paragraph is fetched for writing, so one that already has the wanted
      // case isn't rebuilt.
      if (changed === text.slice(from, to)) continue;
      const node = edit.paragraph(paragraph);
      // Cutting at both ends first puts every item wholly inside or outside the range; a run
      // selected in part changes only there.
      const items = positioned(splitItems(flattenInline(node), [from, to], prefix, nextId));
      const written = items.map((item): InlineItem => {
        const isText = !item.atomic && item.text !== '' && hasLocalName(item.node, 'r') && !isDeleted(item);
        if (!isText || item.start < from || item.end > to) return item;
        // Items are placed by their offsets in the old text, so this relies on the changed text
        // being just as long. With a range from 4, an item from 6 to 9 takes the slice from 2 to
        // 5.
        const own = changed.slice(item.start - from, item.end - from);
        return { ...item, text: own, node: withText(item.node, own, prefix) };
      });
      rebuildInline(node, written, nextId);
    }
    return undefined;
  };

/** Gives the selected text, or the word around the caret, the next case in turn. */
export const cycleCase: WordCommand = edit => {
  // Nothing is written before changeCase works out the range again, so the case is chosen from the
  // same text that it changes.
  const text = selectedText(edit.document, wordAt(edit.document, edit.selection));
  return changeCase(nextCase(text))(edit);
};
