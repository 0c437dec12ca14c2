// Text in shapes: Word documents keep it as paragraphs of their own markup, slides and worksheets as those of drawings.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { escapeText, escapeXml } from '#core/xml/entities.ts';
import { drawingLetters, type Looks, wordLetters } from './word-letters.ts';
import { drawingIndents, drawingSpacing, wordIndents, wordSpacing } from './word-spacing.ts';

const alignments: readonly (readonly [word: string, drawing: string])[] = [
  ['left', 'l'],
  ['center', 'ctr'],
  ['right', 'r'],
  ['both', 'just'],
  ['start', 'l'],
  ['end', 'r'],
];
/** What shapes need to know of the Word document that they come from. */
export interface WordSurroundings {
  /** The size of text that has none of its own. */
  readonly halfPoints: number;
  /** How the items of a list are numbered, such as `decimal` or `bullet`. */
  formatOf(list: string, level: string): string | undefined;
  /**
   * The style of that id and those that it is based on, then what all text has; for none, the usual one of paragraphs.
   */
  styles(id: string | undefined): readonly LosslessNode[];
}

/** Of how lists are numbered, all that drawings have as well. */
const schemes: Readonly<Record<string, string>> = {
  lowerLetter: 'alphaLcPeriod',
  upperLetter: 'alphaUcPeriod',
  lowerRoman: 'romanLcPeriod',
  upperRoman: 'romanUcPeriod',
};

/** Paragraphs of a drawing. */
export const drawingParagraphs = (content: LosslessNode, around: WordSurroundings): string =>
  walk(content, 'p')
    .map(paragraph => {
      const { halfPoints } = around;
      const own = first(paragraph, 'pPr');
      const styles = around.styles(attribute(first(own, 'pStyle'), 'val'));
      const settings = [own, ...styles.map(style => first(style, 'pPr'))];
      const stated = (name: string) => settings.map(each => first(each, name)).find(Boolean);
      const align = attribute(stated('jc'), 'val');
      const side = alignments.find(([word]) => word === align)?.[1];
      const looks = styles.map(style => first(style, 'rPr'));
      const runs = runsIn(paragraph).map(({ run, link }) =>
        localName(run) === 'm' ? serialize(run) : drawingRun(run, looks, around, link),
      );
      const item = stated('numPr');
      const level = attribute(first(item, 'ilvl'), 'val') ?? '0';
      const format = item && around.formatOf(attribute(first(item, 'numId'), 'val') ?? '', level);
      const depth = Math.min(Number(level), 8);
      const usualLeft = format ? 228_600 * (depth + 1) : 0;
      const place = drawingIndents(settings, usualLeft, format ? -228_600 : 0);
      const mark =
        format === 'bullet'
          ? '<a:buFont typeface="Arial"/><a:buChar char="•"/>'
          : format
            ? `<a:buFont typeface="+mj-lt"/><a:buAutoNum type="${schemes[format] ?? 'arabicPeriod'}"/>`
            : '';
      const outline = format ? ` lvl="${depth}"` : '';
      return `<a:p><a:pPr${place}${outline}${side ? ` algn="${side}"` : ''}>${drawingSpacing(settings)}${mark}</a:pPr>${runs.join('')}<a:endParaRPr sz="${halfPoints * 50}"/></a:p>`;
    })
    .join('');

interface LinkedRun {
  readonly run: LosslessNode;
  readonly link?: string | undefined;
}

/** With the equations among them, which are drawings' own by now. */
const runsIn = (node: LosslessNode, link?: string): readonly LinkedRun[] =>
  elements(node).flatMap(each =>
    /^[rm]$/.test(localName(each))
      ? { run: each, link }
      : runsIn(each, localName(each) === 'hyperlink' ? attribute(each, 'id') : link),
  );

function drawingRun(
  run: LosslessNode,
  ofParagraph: Looks,
  { halfPoints, styles }: WordSurroundings,
  link: string | undefined,
): string {
  const own = first(run, 'rPr');
  const style = attribute(first(own, 'rStyle'), 'val');
  // What all text has comes behind the paragraph's own styles.
  const chain = style ? styles(style).filter(each => localName(each) === 'style') : [];
  const named = chain.map(each => first(each, 'rPr'));
  const rules = drawingLetters([own, ...named, ...ofParagraph], halfPoints, link);
  return elements(run)
    .map(part => {
      const name = localName(part);
      if (name === 'br' || name === 'cr') return `<a:br>${rules}</a:br>`;
      const text =
        name === 't' ? textContent(part) : name === 'tab' ? '\t' : name === 'noBreakHyphen' ? '‑' : '';
      return text && `<a:r>${rules}<a:t>${escapeText(text)}</a:t></a:r>`;
    })
    .join('');
}

/** The ids of the lists to which items of a text in a shape belong. */
const wordLists = ['bullet', 'decimal', 'lowerLetter', 'upperLetter', 'lowerRoman', 'upperRoman'] as const;

/** Those lists, for a part of its own; `name` keeps the numbers from going on with those of other shapes. */
export function wordListDefinitions(name: string): string {
  const levels = (format: string, text: (level: number) => string) =>
    Array.from({ length: 9 }, (_, level) => {
      const place = `<w:pPr><w:ind w:left="${360 * (level + 1)}" w:hanging="360"/></w:pPr>`;
      return `<w:lvl w:ilvl="${level}"><w:start w:val="1"/><w:numFmt w:val="${format}"/><w:lvlText w:val="${text(level)}"/><w:lvlJc w:val="left"/>${place}</w:lvl>`;
    }).join('');
  const definitions = wordLists.map((format, at) => {
    const isBullet = format === 'bullet';
    const named = isBullet ? '' : `<w:name w:val="${escapeXml(`${name}-${format}`)}"/>`;
    const content = levels(format, level => (isBullet ? '•' : `%${level + 1}.`));
    return `<w:abstractNum w:abstractNumId="${at + 1}"><w:multiLevelType w:val="hybridMultilevel"/>${named}${content}</w:abstractNum>`;
  });
  const lists = wordLists.map(
    (_, at) => `<w:num w:numId="${at + 1}"><w:abstractNumId w:val="${at + 1}"/></w:num>`,
  );
  return [...definitions, ...lists].join('');
}

/** What marks an item, by itself or by its level. */
const markOf = (properties: LosslessNode | undefined) =>
  properties && elements(properties).find(each => /^bu(?:None|Char|Blip|AutoNum)$/.test(localName(each)));

function wordItem(paragraph: LosslessNode, depth: number, level: LosslessNode | undefined): string {
  const mark = markOf(first(paragraph, 'pPr')) ?? markOf(level);
  if (!mark || localName(mark) === 'buNone' || walk(paragraph, 't').length === 0) return '';
  const scheme = attribute(mark, 'type') ?? '';
  const numbers = wordLists.find(format => scheme.startsWith(schemes[format]?.replace(/Period$/, '') ?? '-'));
  const list = localName(mark) === 'buAutoNum' ? (numbers ?? 'decimal') : 'bullet';
  return `<w:numPr><w:ilvl w:val="${depth}"/><w:numId w:val="${wordLists.indexOf(list) + 1}"/></w:numPr>`;
}

/** Paragraphs of a Word document; `body` is the text of a drawn shape. */
export function wordParagraphs(body: LosslessNode): string {
  const styles = first(body, 'lstStyle');
  const paragraphs = elements(body, 'p').map(paragraph => {
    const depth = Number(attribute(first(paragraph, 'pPr'), 'lvl') ?? 0);
    const level = first(styles, `lvl${depth + 1}pPr`) ?? first(styles, 'lvl1pPr');
    const usual = first(level, 'defRPr');
    const align = attribute(first(paragraph, 'pPr'), 'algn') ?? attribute(level, 'algn');
    const side = alignments.find(([, drawing]) => drawing === align)?.[0];
    const settings = [first(paragraph, 'pPr'), level];
    const parts = elements(paragraph);
    const runs = parts.map(part => wordRun(part, usual));
    // Numbers are as large as the text behind them, and empty lines as high as they were.
    const letters = first(parts.find(part => localName(part) === 'r') ?? parts.at(-1), 'rPr');
    const size = Number(attribute(letters, 'sz') ?? attribute(usual, 'sz')) || usualSize;
    const mark = `<w:rPr><w:sz w:val="${Math.round(size / 50)}"/></w:rPr>`;
    return `<w:p><w:pPr>${wordItem(paragraph, depth, level)}${wordSpacing(settings, size)}${wordIndents(settings)}${side ? `<w:jc w:val="${side}"/>` : ''}${mark}</w:pPr>${runs.join('')}</w:p>`;
  });
  return paragraphs.join('') || '<w:p/>';
}

/** Of text that says nothing, in hundredths of a point. */
const usualSize = 1800;

function wordRun(part: LosslessNode, usual: LosslessNode | undefined): string {
  const name = localName(part);
  // Equations are Word's own by now.
  if (name.startsWith('oMath')) return serialize(part);
  if (!['r', 'fld', 'br'].includes(name)) return '';
  const look = first(part, 'rPr');
  const link = attribute(first(look, 'hlinkClick'), 'id');
  const content =
    name === 'br'
      ? '<w:br/>'
      : `<w:t xml:space="preserve">${escapeText(textContent(first(part, 't') ?? ''))}</w:t>`;
  const run = `<w:r><w:rPr>${wordLetters([look, usual], usualSize, Boolean(link))}</w:rPr>${content}</w:r>`;
  return link ? `<w:hyperlink r:id="${escapeXml(link)}">${run}</w:hyperlink>` : run;
}
