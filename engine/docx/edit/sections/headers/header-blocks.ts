// Ready-made headers and footers, and the numbers of pages in them.
import { elements, first } from '#core/lossless/find.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { escapeText } from '#core/xml/entities.ts';
import { withPrefix } from '#docx/edit/parts/main-parts.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { tr } from '#types/tr.ts';

export type HeaderBlock = 'columns' | 'number' | 'numberOfPages' | 'titleAndNumber';

const field = (code: string) => `<w:fldSimple w:instr=" ${code} "><w:r><w:t>1</w:t></w:r></w:fldSimple>`;

const words = (text: string) => `<w:r><w:t xml:space="preserve">${escapeText(text)}</w:t></w:r>`;

const tabTo = (alignment: 'center' | 'right') =>
  `<w:r><w:ptab w:relativeTo="margin" w:alignment="${alignment}" w:leader="none"/></w:r>`;

const promptText = tr('[Type here]');
const asksForText: ReadonlySet<HeaderBlock> = new Set(['columns', 'titleAndNumber']);

/** Asks for text, and goes with the first letter. */
const prompt = (style: string) =>
  `<w:sdt><w:sdtPr><w:showingPlcHdr/><w:text/></w:sdtPr><w:sdtContent><w:r><w:rPr><w:rStyle w:val="${style}"/></w:rPr><w:t>${escapeText(promptText)}</w:t></w:r></w:sdtContent></w:sdt>`;

function blockXml(block: HeaderBlock, style: string): string {
  switch (block) {
    case 'columns':
      return prompt(style) + tabTo('center') + prompt(style) + tabTo('right') + prompt(style);
    case 'number':
      return tabTo('center') + field('PAGE');
    case 'numberOfPages':
      return tabTo('right') + words(tr('Page ')) + field('PAGE') + words(tr(' of ')) + field('NUMPAGES');
    case 'titleAndNumber':
      return prompt(style) + tabTo('right') + field('PAGE');
  }
}

/** Puts the block in place of the paragraph that the caret stands in, and selects its first prompt. */
export const insertHeaderBlock =
  (block: HeaderBlock): WordCommand =>
  edit => {
    const { document, prefix, range } = edit;
    const style = ensureStyle(edit, 'PlaceholderText') ?? 'PlaceholderText';
    const { paragraph } = range.start;
    const { text } = document.paragraphs[paragraph]!;
    const root = first(parseLossless(withPrefix(`<w:p>${blockXml(block, style)}</w:p>`, prefix)))!;
    const whole = { start: { paragraph, offset: 0 }, end: { paragraph, offset: text.length } };
    const { caret } = replaceWith(edit, whole, [{ content: elements(root) }]);
    if (!asksForText.has(block)) return { anchor: caret };
    const at = (offset: number) => ({ paragraph: caret.paragraph, offset });
    return { anchor: at(0), focus: at(promptText.length) };
  };
