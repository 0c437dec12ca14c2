// Ready-made headers and footers, and the numbers of pages in them.
import { setChild } from '#core/lossless/child-order.ts';
import { opened } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { ensure } from '#core/lossless/properties.ts';
import { escapeText } from '#core/xml/entities.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import { type ParagraphChange, paragraphProperty, tabStops } from '#docx/edit/format/paragraph-changes.ts';
import { withPrefix } from '#docx/edit/parts/main-parts.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { columnWidthAt } from '#docx/edit/tables/grid/text-width.ts';
import { type ThemeHex, themeHex } from '#docx/edit/theme/theme-colors.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import type { Alignment } from '#docx/model/new-content.ts';
import { tr } from '#types/tr.ts';

/**
 * HeaderBlock is derived from this list, so a name added here also needs a case in blockXml, and a
 * place in asksForText if it begins with a prompt.
 */
export const headerBlocks = ['columns', 'number', 'numberOfPages', 'titleAndNumber', 'line', 'band'] as const;
export type HeaderBlock = (typeof headerBlocks)[number];

/**
 * The 1 is only the stored result, which stands there until a program works out the field.
 */
const field = (code: string) => `<w:fldSimple w:instr=" ${code} "><w:r><w:t>1</w:t></w:r></w:fldSimple>`;

/**
 * Without xml:space the blanks at the ends of "Page " and " of " could be lost, and the numbers
 * would touch the words.
 */
const words = (text: string) => `<w:r><w:t xml:space="preserve">${escapeText(text)}</w:t></w:r>`;

/**
 * This tab is measured from the margins, not from the paragraph's tab stops.
 */
const tabTo = (alignment: 'center' | 'right') =>
  `<w:r><w:ptab w:relativeTo="margin" w:alignment="${alignment}" w:leader="none"/></w:r>`;

/**
 * One constant for the text written and for the length selected later, so the two can't differ in
 * any language.
 */
const promptText = tr('[Type here]');
/**
 * Blocks whose content starts with a prompt. insertHeaderBlock selects from offset 0 for these,
 * which would hit a page number in the others.
 */
const asksForText: ReadonlySet<HeaderBlock> = new Set(['columns', 'titleAndNumber', 'line', 'band']);

/** Asks for text, and goes with the first letter. */
const prompt = (style: string) =>
  `<w:sdt><w:sdtPr><w:showingPlcHdr/><w:text/></w:sdtPr><w:sdtContent><w:r><w:rPr><w:rStyle w:val="${style}"/></w:rPr><w:t>${escapeText(promptText)}</w:t></w:r></w:sdtContent></w:sdt>`;

function blockXml(block: HeaderBlock, style: string): string {
  switch (block) {
    case 'columns':
      return prompt(style) + tabTo('center') + prompt(style) + tabTo('right') + prompt(style);
    case 'number':
      return field('PAGE');
    case 'numberOfPages':
      return words(tr('Page ')) + field('PAGE') + words(tr(' of ')) + field('NUMPAGES');
    // These three have the same content; lookXml alone sets them apart.
    case 'titleAndNumber':
    case 'line':
    case 'band':
      return prompt(style) + tabTo('right') + field('PAGE');
  }
}

/** What the paragraph has in the theme's first accent: a line towards the text, or a band behind all. */
function lookXml(block: HeaderBlock, side: 'top' | 'bottom', hex: ThemeHex): string {
  // Borders are measured in eighths of a point, so 12 is a line of 1.5 points. The colour is
  // written both as a plain value and as a theme colour, for programs that don't follow the theme.
  if (block === 'line')
    return `<w:pBdr><w:${side} w:val="single" w:sz="12" w:space="4" w:color="${hex('accent1')}" w:themeColor="accent1"/></w:pBdr>`;
  // The tint is given to hex and written beside the theme fill, and the two have to agree.
  // Hexadecimal 33 is 51 of 255, a fifth of the accent.
  return block === 'band'
    ? `<w:shd w:val="clear" w:color="auto" w:fill="${hex('accent1', '33')}" w:themeFill="accent1" w:themeFillTint="33"/>`
    : '';
}

const alone: Readonly<Partial<Record<HeaderBlock, Alignment>>> = { number: 'center', numberOfPages: 'right' };

/** Numbers alone are aligned as a whole. Other programs take an aligned tab for a plain one: it needs the stops, too. */
function placing(block: HeaderBlock, { document, range }: WordEdit): ParagraphChange {
  const { paragraph } = range.start;
  const width = columnWidthAt(document, paragraph);
  const right = { position: width, alignment: 'right' } as const;
  const side = alone[block];
  const positions = (paragraphModel(document, paragraph)?.style.tabs ?? []).map(stop => stop.position);
  // With a column 9000 wide, the three prompts of "columns" get a centred stop at 4500 and a right
  // one at 9000; other blocks with a tab need only the one at 9000.
  const stops =
    block === 'columns' ? [{ position: width / 2, alignment: 'center' } as const, right] : [right];
  return (properties, prefix) => {
    if (side) tabStops([], [])(properties, prefix);
    else tabStops(stops, positions)(properties, prefix);
    // Written in both cases, since the paragraph may still be aligned for a block that stood there
    // before.
    paragraphProperty('jc', side ? { val: side } : null)(properties, prefix);
  };
}

/** Puts the block in place of the paragraph that the caret stands in, and selects its first prompt. */
export const insertHeaderBlock =
  (block: HeaderBlock): WordCommand =>
  edit => {
    const { document, prefix, range } = edit;
    const style = ensureStyle(edit, 'PlaceholderText') ?? 'PlaceholderText';
    const { paragraph } = range.start;
    const { text } = document.paragraph(paragraph)!;
    // The paragraph here only gives the parser a single root; its children alone are put into the
    // document.
    const root = parseElement(withPrefix(`<w:p>${blockXml(block, style)}</w:p>`, prefix));
    // Covers the full text of the paragraph where the selection starts, wherever in it the caret
    // stands.
    const whole = { start: { paragraph, offset: 0 }, end: { paragraph, offset: text.length } };
    const { caret } = replaceWith(edit, whole, [{ content: elements(root) }]);
    // A footer has the text above it, so its line goes on top; in any other story it goes below.
    const side = document.story.address === 'ftr' ? 'top' : 'bottom';
    placing(block, edit)(opened(ensure(caret.paragraph, `${prefix}:pPr`)), prefix);
    const look = lookXml(block, side, themeHex(stylesOf(document.model).theme));
    // For a block without a line or band the wrapper is empty, and the loop below adds nothing.
    const looks = elements(parseElement(withPrefix(`<w:pPr>${look}</w:pPr>`, prefix)));
    for (const each of looks) setChild(ensure(caret.paragraph, `${prefix}:pPr`), each);
    if (!asksForText.has(block)) return { anchor: caret };
    const at = (offset: number) => ({ paragraph: caret.paragraph, offset });
    // Selects just the first prompt, so typing replaces it. Untranslated, "[Type here]" gives
    // offsets 0 to 11; the other two prompts of "columns" wait their turn.
    return { anchor: at(0), focus: at(promptText.length) };
  };
