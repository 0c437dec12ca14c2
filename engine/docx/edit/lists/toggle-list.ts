// The list buttons: paragraphs become items of a list, or plain paragraphs again.
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { setProperty } from '#core/lossless/properties.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { selectedParts } from '#docx/edit/document/selected-text.ts';
import { changeParagraphs } from '#docx/edit/format/format-paragraphs.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { listIsButtonDefault } from './button-default.ts';
import { putInList, removeList } from './list-levels.ts';
import { type ListKind, newList, restartedList } from './new-list.ts';
import { listOf } from './paragraph-list.ts';

const isOfKind = (format: string | undefined, kind: ListKind) =>
  format !== undefined && (format === 'bullet') === (kind === 'bullet');

/** Takes the paragraphs out when all are in such a list; else they go on with the list above, or begin a new one. */
export const toggleList =
  (kind: ListKind): WordCommand =>
  edit => {
    const selected = selectedParts(edit.document, edit.selection).map(({ paragraph }) => paragraph);
    const formats = selected.map(index => paragraphModel(edit.document, index)?.listFormat);
    if (kind !== 'outline' && formats.every(format => isOfKind(format, kind))) return removeList(edit);
    const numId = (kind !== 'outline' && listAbove(edit, selected[0]!, kind)) || newList(edit, kind);
    const isDefault = (id: string | undefined) => id === undefined || id === 'Normal';
    const style = ensureStyle(edit, 'ListParagraph');
    changeParagraphs(edit, (properties, paragraph) => {
      const list = listOf(edit.document, edit.document.paragraph(paragraph)!.node);
      if (style && isDefault(attribute(first(properties, 'pStyle'), 'val')))
        setProperty(properties, `${edit.prefix}:pStyle`, { [`${edit.prefix}:val`]: style });
      putInList(edit, properties, numId, list?.level ?? 0);
    });
    return undefined;
  };

/** The last list above, if it looks like the button's own and ends right above, or on a deeper level. */
function listAbove({ document }: WordEdit, paragraph: number, kind: ListKind): string | undefined {
  for (let above = paragraph - 1; above >= 0; above--) {
    const list = listOf(document, document.paragraph(above)!.node);
    if (!list) continue;
    const isNear = above === paragraph - 1 || list.level > 0;
    return isNear && listIsButtonDefault(document, list.numId, kind) ? list.numId : undefined;
  }
  return undefined;
}

/** The item at the caret and those of its list behind it count from `start` again. */
export const restartList =
  (start = 1): WordCommand =>
  edit => {
    const { document } = edit;
    const from = edit.range.start.paragraph;
    const list = listOf(document, document.paragraph(from)!.node);
    const numId = list && restartedList(edit, list.numId, list.level, start);
    if (!list || !numId) return undefined;
    for (let index = from; index < document.paragraphCount; index++) {
      const own = listOf(document, document.paragraph(index)!.node);
      if (own?.numId !== list.numId) continue;
      const properties = first(edit.paragraph(index), 'pPr')!;
      putInList(edit, properties, numId, own.level);
    }
    return undefined;
  };
