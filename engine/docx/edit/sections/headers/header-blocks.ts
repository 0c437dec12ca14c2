// Ready-made headers and footers, and the numbers of pages in them.
import { setChild } from '#core/lossless/child-order.ts';
import { elements, first } from '#core/lossless/find.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { ensure } from '#core/lossless/properties.ts';
import { escapeText } from '#core/xml/entities.ts';
import { withPrefix } from '#docx/edit/parts/main-parts.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { tr } from '#types/tr.ts';

export const headerBlocks = ['columns', 'number', 'numberOfPages', 'titleAndNumber', 'line', 'band'] as const;
export type HeaderBlock = (typeof headerBlocks)[number];

const field = (code: string) => `<w:fldSimple w:instr=" ${code} "><w:r><w:t>1</w:t></w:r></w:fldSimple>`;

const words = (text: string) => `<w:r><w:t xml:space="preserve">${escapeText(text)}</w:t></w:r>`;

const tabTo = (alignment: 'center' | 'right') =>
  `<w:r><w:ptab w:relativeTo="margin" w:alignment="${alignment}" w:leader="none"/></w:r>`;

const promptText = tr('[Type here]');
const asksForText: ReadonlySet<HeaderBlock> = new Set(['columns', 'titleAndNumber', 'line', 'band']);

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
    case 'line':
    case 'band':
      return prompt(style) + tabTo('right') + field('PAGE');
  }
}

const accent = (fill: string) =>
  `w:${fill}="4472C4" w:theme${fill[0]!.toUpperCase()}${fill.slice(1)}="accent1"`;

/** What the paragraph has in the theme's first accent: a line towards the text, or a band behind all. */
function lookXml(block: HeaderBlock, side: 'top' | 'bottom'): string {
  if (block === 'line')
    return `<w:pBdr><w:${side} w:val="single" w:sz="12" w:space="4" ${accent('color')}/></w:pBdr>`;
  return block === 'band'
    ? `<w:shd w:val="clear" w:color="auto" ${accent('fill')} w:themeFillTint="33"/>`
    : '';
}

/** Puts the block in place of the paragraph that the caret stands in, and selects its first prompt. */
export const insertHeaderBlock =
  (block: HeaderBlock): WordCommand =>
  edit => {
    const { document, prefix, range } = edit;
    const style = ensureStyle(edit, 'PlaceholderText') ?? 'PlaceholderText';
    const { paragraph } = range.start;
    const { text } = document.paragraph(paragraph)!;
    const root = first(parseLossless(withPrefix(`<w:p>${blockXml(block, style)}</w:p>`, prefix)))!;
    const whole = { start: { paragraph, offset: 0 }, end: { paragraph, offset: text.length } };
    const { caret } = replaceWith(edit, whole, [{ content: elements(root) }]);
    const side = document.story.address === 'ftr' ? 'top' : 'bottom';
    const looks = elements(
      first(parseLossless(withPrefix(`<w:pPr>${lookXml(block, side)}</w:pPr>`, prefix)))!,
    );
    for (const look of looks) setChild(ensure(caret.paragraph, `${prefix}:pPr`), look);
    if (!asksForText.has(block)) return { anchor: caret };
    const at = (offset: number) => ({ paragraph: caret.paragraph, offset });
    return { anchor: at(0), focus: at(promptText.length) };
  };
