// Moves paragraphs in and out: list items by a level, all others by half an inch.
import { first } from '#core/lossless/find.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { changeParagraphs } from '#docx/edit/format/format-paragraphs.ts';
import { indents } from '#docx/edit/format/paragraph-changes.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { setLevel } from './list-levels.ts';
import { listOf } from './paragraph-list.ts';

const step = 36;

/** Each selected paragraph moves from where it is; none leaves the margin. */
export const shiftIndents =
  (by: 1 | -1): WordCommand =>
  edit => {
    const { document, prefix } = edit;
    changeParagraphs(edit, (properties, paragraph) => {
      const list = listOf(document, document.paragraph(paragraph)!.node);
      const { left = 0 } = paragraphModel(document, paragraph)?.style ?? {};
      if (list) setLevel(edit, properties, list, list.level + by);
      else indents({ left: Math.max(0, left + by * step) })(properties, prefix);
    });
    return undefined;
  };

/** Backspace at the beginning of a paragraph that says itself how far it is indented; nothing for any other. */
export const takeBackIndent: WordCommand = edit => {
  const { document, prefix, range } = edit;
  const { node } = document.paragraph(range.start.paragraph)!;
  if (!first(first(node, 'pPr'), 'ind')) return undefined;
  const { left = 0, firstLine = 0 } = paragraphModel(document, range.start.paragraph)?.style ?? {};
  if (left + firstLine <= 0) return undefined;
  const change = firstLine > 0 ? { firstLine: 0 } : { left: Math.max(0, left - step), firstLine: 0 };
  changeParagraphs(edit, properties => indents(change)(properties, prefix));
  return { anchor: { paragraph: edit.paragraph(range.start.paragraph), offset: 0 } };
};
