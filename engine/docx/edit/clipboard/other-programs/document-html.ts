// A copied piece of a document as HTML, for other programs.
import { escapeText, escapeXml } from '#core/xml/entities.ts';
import { HtmlLists } from '#core/xml/html-lists.ts';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { DrawingImage } from '#docx/model/drawing.ts';
import type { Font } from '#docx/model/font.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { WordTextRun } from '#docx/model/run.ts';
import type { SourceRef } from '#docx/model/source-ref.ts';
import { cellContent } from '#docx/model/table.ts';
import { removesText } from '#docx/views/markup-options.ts';
import { shownInRun } from '#docx/views/shown-in-run.ts';
import { equationHtml } from '#math/edit/carried-math.ts';
import { pictureUri } from '#painting/pictures/named-pictures.ts';
import { pixelsPerPoint } from '#types/units.ts';
import { tableHtml } from './table-html.ts';

/**
 * Fractions are fine in both sizes, because imageHtml rounds them when it writes the attributes.
 */
export interface HtmlPicture {
  readonly uri: string;
  /** In pixels. */
  readonly width: number;
  readonly height: number;
}

/** Drawings as they are shown. */
export interface HtmlPictures {
  /** As a data URI: one in the line that isn't a picture, or of which a part is cut off. */
  inLine(drawing: DrawingImage): string | undefined;
  /** What floats beside the text of a paragraph. */
  beside(paragraph: SourceRef): readonly HtmlPicture[];
}

/**
 * With this default, floating pictures are left out, and a drawing in the line appears only if it
 * has a stored image of its own.
 */
const noPictures: HtmlPictures = { inLine: () => undefined, beside: () => [] };

/**
 * A paragraph that is the only block gives its runs without a tag around them; a table that is the
 * only block still goes through blocksHtml.
 */
export function documentHtml({ blocks }: WordDocumentModel, pictures = noPictures): string {
  const [first, last] = [blocks[0], blocks.at(-1)];
  // Words without the end of their paragraph are no heading or item elsewhere.
  if (first?.kind === 'paragraph' && blocks.length === 1)
    return `<html><body>${runsHtml(first, pictures)}</body></html>`;
  // The last paragraph goes on where it is pasted; without text there is nothing of it.
  const isOpen = last?.kind === 'paragraph' && last.runs.length === 0 && blocks.length > 1;
  // A paragraph followed by an empty one is a single block here, yet it keeps its tag: the case
  // above went by the full count, and the empty one shows that the paragraph's end was copied too.
  const shown = isOpen ? blocks.slice(0, -1) : blocks;
  return `<html><body>${blocksHtml(shown, pictures)}</body></html>`;
}

/**
 * The blocks have to be taken in order, since `lists` remembers which lists are open. Each block
 * that is no entry closes them first, and the end of the content closes what is left. A cell calls
 * this again with an HtmlLists of its own, so its lists never mix with those around the table.
 */
function blocksHtml(blocks: readonly WordBlock[], pictures: HtmlPictures): string {
  const lists = new HtmlLists();
  const html = blocks.map(block => {
    if (block.kind === 'table')
      return lists.end() + tableHtml(block, cell => blocksHtml(cellContent(cell), pictures));
    const { listFormat, style } = block;
    if (listFormat === undefined || listFormat === 'none')
      return lists.end() + paragraphHtml(block, pictures);
    // The depth comes from where the first line begins, at 36 points a level. With left 72 and
    // firstLine -18 that is 54 / 36 = 1.5, rounded to 2; an entry at the margin gives 0 and is
    // raised to 1.
    const depth = Math.max(1, Math.round((style.left + style.firstLine) / 36));
    const tag = listFormat === 'bullet' ? 'ul' : 'ol';
    return lists.item(tag, depth, countedFrom(block), runsHtml(block, pictures));
  });
  return html.join('') + lists.end();
}

/** Letters and Roman numerals as HTML names them. */
const numberings: Readonly<Record<string, string>> = {
  lowerLetter: 'a',
  upperLetter: 'A',
  lowerRoman: 'i',
  upperRoman: 'I',
};

/**
 * Gives the attributes for the list tag, each with its leading space, or an empty string. A marker
 * "3.2." yields the last number, 2, and so ` start="2"`.
 */
function countedFrom({ listFormat = '', runs }: WordParagraph): string {
  const type = numberings[listFormat];
  // In front of it may stand the numbers of the levels above, as in 3.2.
  const number = /\d+(?=\D*$)/.exec(runs.find(run => run.numberingMarker)?.text ?? '');
  // Lettered and Roman lists get no start. A marker without digits, such as a bullet, makes this
  // NaN, which fails the comparison below and adds nothing either.
  const first = type ? 1 : Number(number?.[0]);
  return `${type ? ` type="${type}"` : ''}${first > 1 ? ` start="${first}"` : ''}`;
}

function paragraphHtml(paragraph: WordParagraph, pictures: HtmlPictures): string {
  const { style } = paragraph;
  const level = style.outlineLevel;
  // Outline levels count from 0: level 0 becomes h1 and level 5 h6. HTML has no deeper heading, so
  // 6 and up are plain paragraphs.
  const tag = level !== undefined && level < 6 ? `h${level + 1}` : 'p';
  // The space above and below is written even when it is 0, or the reading program would use its
  // own margins for p and the headings.
  const says = [
    style.justify ? 'text-align:justify' : style.align === 'left' ? '' : `text-align:${style.align}`,
    style.left ? `margin-left:${style.left}pt` : '',
    `margin-top:${style.before}pt;margin-bottom:${style.after}pt`,
    style.shading ? `background:${style.shading}` : '',
  ].filter(Boolean);
  // Without the line break, a paragraph that shows nothing would collapse and its empty line would
  // be lost.
  return `<${tag} style="${escapeXml(says.join(';'))}">${runsHtml(paragraph, pictures) || '<br>'}</${tag}>`;
}

/**
 * Markers are dropped because the list tags number the entries themselves. Floating pictures come
 * after all the text of their paragraph.
 */
const runsHtml = ({ source, runs }: WordParagraph, pictures: HtmlPictures): string =>
  runs
    .filter(run => !run.numberingMarker && !run.numberingMarkerTab && !run.hidden)
    .filter(({ revision }) => !revision || !removesText(revision))
    .map(run => runHtml(run, pictures))
    .concat(pictures.beside(source).map(imageHtml))
    .join('');

/** What is cut off isn't for others to see. */
function shownPicture(drawing: DrawingImage, pictures: HtmlPictures): string | undefined {
  const stored = pictureUri(drawing.dataUri);
  const isCut = drawing.crop !== undefined && !drawing.rotation;
  return isCut ? pictures.inLine(drawing) || stored : stored || pictures.inLine(drawing);
}

const imageHtml = ({ uri, width, height }: HtmlPicture): string =>
  `<img src="${uri}" width="${Math.round(width)}" height="${Math.round(height)}">`;

function runHtml(run: WordTextRun, pictures: HtmlPictures): string {
  const { inlineImage, hyperlink, font } = run;
  const picture = inlineImage && shownPicture(inlineImage, pictures);
  // A drawing without a usable image URI falls through: it may still carry an equation, and
  // otherwise the check further down writes nothing for it.
  if (inlineImage && picture?.startsWith('data:image/')) {
    const { width, height } = inlineImage;
    return imageHtml({ uri: picture, width: width * pixelsPerPoint, height: height * pixelsPerPoint });
  }
  if (run.math)
    return `<span style="${escapeXml(fontCss(font, run))}">${equationHtml(run.math.node, run.math.display)}</span>`;
  if (run.inlineImage || run.break) return '';
  // Escaping comes first; done afterwards, it would turn the inserted tags and entities into
  // visible text.
  const text = escapeText(shownInRun(run)).replaceAll('\n', '<br>').replaceAll('\t', '&emsp;');
  const styled = `<span style="${escapeXml(fontCss(font, run))}">${text}</span>`;
  return hyperlink?.uri ? `<a href="${escapeXml(hyperlink.uri)}">${styled}</a>` : styled;
}

function fontCss(font: Font, { highlight, shading }: WordTextRun): string {
  // Both lines go into one text-decoration, since a second declaration would replace the first.
  const lines = [
    font.underline ? 'underline' : '',
    font.strike || font.doubleStrike ? 'line-through' : '',
  ].filter(Boolean);
  return [
    `font-family:'${font.runFamily ?? font.family}'`,
    `font-size:${font.runSize ?? font.size}pt`,
    font.bold ? 'font-weight:bold' : '',
    font.italic ? 'font-style:italic' : '',
    lines.length > 0 ? `text-decoration:${lines.join(' ')}` : '',
    font.automaticColor ? '' : `color:${font.color}`,
    highlight ? `background:${highlight}` : shading ? `background:${shading}` : '',
    font.verticalAlign === 'superscript' ? 'vertical-align:super' : '',
    font.verticalAlign === 'subscript' ? 'vertical-align:sub' : '',
  ]
    .filter(Boolean)
    .join(';');
}
