// Text as its style has it, and paragraphs as those without a style are.
import { opened } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { localName } from '#core/lossless/node.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { changeParagraphs } from './format-paragraphs.ts';
import { formatText } from './format-text.ts';
import { clearedLook } from './run-changes.ts';

/** What isn't a look: sections, marks of tracked changes, languages. */
const KEPT = new Set(['rPr', 'sectPr', 'pPrChange']);

/** Takes away what paragraphs say of themselves; their styles stay unless `style` goes too. */
export const plainParagraphs =
  (style: boolean): WordCommand =>
  edit => {
    changeParagraphs(edit, properties => {
      opened(properties).children = elements(properties).filter(
        each => KEPT.has(localName(each)) || (!style && /^(?:pStyle|numPr)$/.test(localName(each))),
      );
    });
    return undefined;
  };

/** Leaves nothing but plain text in the usual style; of paragraphs that are selected in part, only the text is plain. */
export const clearAllLooks: WordCommand = edit => {
  formatText(clearedLook)(edit);
  const { start, end } = edit.range;
  const { text } = edit.document.paragraph(start.paragraph)!;
  const isPart = start.paragraph === end.paragraph && start.offset < end.offset;
  const isWhole = start.offset === 0 && end.offset === text.length;
  return isPart && !isWhole ? undefined : plainParagraphs(true)(edit);
};
