// Text in shapes: Word documents keep it as paragraphs of their own markup, slides and worksheets as those of drawings.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { escapeText, escapeXml } from '#core/xml/entities.ts';
import { drawingLetters, type Looks, wordLetters } from './word-letters.ts';
import { DrawingItems, type WordLevel, type WordLists } from './word-lists.ts';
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
  /** How the items of a list count on one of its levels. */
  levelOf(list: string, level: string): WordLevel | undefined;
  /**
   * The style of that id and those that it is based on, then what all text has; for none, the usual one of paragraphs.
   */
  styles(id: string | undefined): readonly LosslessNode[];
}

/** Paragraphs of a drawing. */
export function drawingParagraphs(content: LosslessNode, around: WordSurroundings): string {
  const items = new DrawingItems();
  return walk(content, 'p')
    .map(paragraph => drawingParagraph(paragraph, around, items))
    .join('');
}

function drawingParagraph(paragraph: LosslessNode, around: WordSurroundings, items: DrawingItems): string {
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
  const list = attribute(first(item, 'numId'), 'val') ?? '';
  const level = attribute(first(item, 'ilvl'), 'val') ?? '0';
  const counts = item && around.levelOf(list, level);
  const depth = Math.min(Number(level), 8);
  const usualLeft = counts ? 228_600 * (depth + 1) : 0;
  const place = drawingIndents(settings, usualLeft, counts ? -228_600 : 0);
  const mark = counts ? items.mark(list, depth, counts) : '';
  // Empty lines don't end a list.
  if (!counts && runs.length > 0) items.skip();
  const outline = counts ? ` lvl="${depth}"` : '';
  const aligned = side ? ` algn="${side}"` : '';
  const end = `<a:endParaRPr sz="${around.halfPoints * 50}"/>`;
  return `<a:p><a:pPr${place}${outline}${aligned}>${drawingSpacing(settings)}${mark}</a:pPr>${runs.join('')}${end}</a:p>`;
}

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

/** Paragraphs of a Word document; `body` is the text of a drawn shape. */
export function wordParagraphs(body: LosslessNode, lists: WordLists): string {
  const itemOf = lists.items();
  const styles = first(body, 'lstStyle');
  const paragraphs = elements(body, 'p').map(paragraph => wordParagraph(paragraph, styles, itemOf));
  return paragraphs.join('') || '<w:p/>';
}

function wordParagraph(
  paragraph: LosslessNode,
  styles: LosslessNode | undefined,
  itemOf: ReturnType<WordLists['items']>,
): string {
  const own = first(paragraph, 'pPr');
  const depth = Number(attribute(own, 'lvl') ?? 0);
  const level = first(styles, `lvl${depth + 1}pPr`) ?? first(styles, 'lvl1pPr');
  const usual = first(level, 'defRPr');
  const align = attribute(own, 'algn') ?? attribute(level, 'algn');
  const side = alignments.find(([, drawing]) => drawing === align)?.[0];
  const settings = [own, level];
  const parts = elements(paragraph);
  const runs = parts.map(part => wordRun(part, usual));
  // Numbers are as large as the text behind them, and empty lines as high as they were.
  const letters = first(parts.find(part => localName(part) === 'r') ?? parts.at(-1), 'rPr');
  const size = Number(attribute(letters, 'sz') ?? attribute(usual, 'sz')) || usualSize;
  const properties = [
    itemOf(paragraph, depth, level),
    wordSpacing(settings, size),
    wordIndents(settings),
    side ? `<w:jc w:val="${side}"/>` : '',
    `<w:rPr><w:sz w:val="${Math.round(size / 50)}"/></w:rPr>`,
  ];
  return `<w:p><w:pPr>${properties.join('')}</w:pPr>${runs.join('')}</w:p>`;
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
