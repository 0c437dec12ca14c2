// Reads a web page as Word documents can show it, without a browser: its looks, lists, links, tables and pictures.
import type { NewPicture } from '#docx/model/new-content.ts';
import {
  endedParagraph,
  type WebBlock,
  type WebCell,
  type WebItem,
  type WebParagraph,
  type WebRun,
} from '#docx/model/web-content.ts';
import { type ComputedStyle, computeStyle, pageStyle } from '#pptx/generate/css/computed-style.ts';
import { numericCss } from '#pptx/generate/css/declarations.ts';
import {
  childElements,
  descendantsOf,
  type HtmlElement,
  parseHtml,
  textOf,
} from '#pptx/generate/css/html-tree.ts';
import { type CssRule, parseCssRules } from '#pptx/generate/css/rules.ts';
import {
  alignmentOf,
  breaksPage,
  gapsOf,
  groundOf,
  lettersOf,
  linesOf,
  pointsPerPixel,
  settingOf,
  withOlderLooks,
} from './page-look.ts';

/**
 * These begin and end a paragraph by their tag alone; other elements do so when their style
 * displays them as block, flex or grid. `#element` handles `br`, `img` and `table` before this set
 * is asked.
 */
const blockTags = new Set(
  `p div h1 h2 h3 h4 h5 h6 li ul ol dl dt dd blockquote pre section article header footer main nav aside address
  figure figcaption form fieldset hr center body html`.split(/\s+/),
);
/**
 * Left out with all they hold. Style sheets still count, because `pageContent` takes the rules
 * from the whole text before the tree is walked.
 */
const unseen = new Set('head xml script style title template noscript svg math object iframe'.split(' '));

/** The picture that an address within the page means; nothing for one that lies elsewhere. */
export type PictureAt = (
  address: string,
) => Pick<NewPicture, 'bytes' | 'type' | 'width' | 'height'> | undefined;

export interface PageContent {
  readonly blocks: readonly WebBlock[];
  /** Pictures that lie elsewhere, or that nobody can read. */
  readonly lostPictures: number;
}

/**
 * The blocks must be read before `lostPictures` is asked for, since it is counted during the
 * reading, so the order of the two properties in the result matters. Without a `body` the whole
 * tree is read.
 */
export function pageContent(html: string, pictureAt: PictureAt): PageContent {
  const reader = new PageReader(parseCssRules(html), pictureAt);
  const page = parseHtml(html);
  const body = descendantsOf(page).find(({ tagName }) => tagName === 'body') ?? page;
  return { blocks: reader.read(body), lostPictures: reader.lostPictures };
}

/** What elements hand down that no style tells. */
interface Around {
  readonly style: ComputedStyle;
  /** The innermost block around the text. */
  readonly block: ComputedStyle;
  /**
   * 1 to 6, from `h1` to `h6`; letters within a heading inherit it through inline elements.
   */
  readonly heading?: number;
  /**
   * The entry to which paragraphs begun here belong, so two paragraphs in one `li` both get it.
   */
  readonly item?: WebItem;
  /**
   * The innermost list, from which the next `li` makes its `item` by adding a level.
   */
  readonly list?: Omit<WebItem, 'level'>;
  /** How many lists the text stands in. */
  readonly depth: number;
}

type OpenParagraph = WebParagraph & { readonly runs: WebRun[] };

/**
 * Walks the tree once and keeps its place in `#blocks`, `#open` and `#gap`. Text, line breaks and
 * pictures go through `#add`, which opens a paragraph when none is open; block elements and tables
 * close it with `#end`. Tables put a fresh `#blocks` in place for each cell and bring the outer
 * one back afterwards.
 */
class PageReader {
  readonly #rules: readonly CssRule[];
  readonly #pictureAt: PictureAt;
  #blocks: WebBlock[] = [];
  #open: OpenParagraph | undefined;
  /**
   * Counts up from 1, while `writtenItem` numbers the lists that Word wrote from -1 down, so the
   * two kinds never meet.
   */
  #lists = 0;
  /** What stays free before the next block, in points: of several distances only the largest counts. */
  #gap = 0;
  lostPictures = 0;

  constructor(rules: readonly CssRule[], pictureAt: PictureAt) {
    this.#rules = rules;
    this.#pictureAt = pictureAt;
  }

  /**
   * The body hands its style down, but its margins don't become indents of paragraphs. The last
   * `#end` is needed for text that no block element closes.
   */
  read(body: HtmlElement): readonly WebBlock[] {
    const style = computeStyle(withOlderLooks(body), pageStyle, this.#rules);
    this.#children(body, { style, block: withoutMargins(style), depth: 0 });
    this.#end();
    return this.#blocks;
  }

  #children(parent: HtmlElement, around: Around): void {
    for (const each of parent.children)
      if (typeof each === 'string') this.#text(each, around);
      else if (!unseen.has(each.tagName)) this.#element(each, around);
  }

  #element(element: HtmlElement, outer: Around): void {
    const { tagName } = element;
    const style = computeStyle(withOlderLooks(element), outer.style, this.#rules);
    // Word draws the marker of an entry itself, so one left in the text would show twice.
    if (/^none$/i.test(style.css.display ?? '') || isMarker(style)) return;
    // The break takes the look of the text around it; its own style only tells whether it is a
    // page break, a form feed in the run, or a new line.
    if (tagName === 'br') this.#add({ text: breaksPage(style.css) ? '\f' : '\n' }, outer);
    else if (tagName === 'img') this.#picture(element, style, outer);
    else if (tagName === 'table') this.#table(element, { ...outer, style });
    else this.#textElement(element, style, outer);
  }

  #textElement(element: HtmlElement, style: ComputedStyle, outer: Around): void {
    const { tagName } = element;
    const isBlock = blockTags.has(tagName) || /^(?:block|flex|grid)/i.test(style.css.display ?? '');
    const around = {
      ...outer,
      style,
      ...(isBlock && { block: style }),
      ...this.#partOf(element, style, outer),
    };
    // Distances that meet don't add up: 6 points below a heading and 12 above the next paragraph
    // leave 12. `#begin` takes that number up and sets `#gap` back to 0.
    const { above, below } = gapsOf(style);
    if (isBlock) this.#end();
    if (isBlock) this.#gap = Math.max(this.#gap, above);
    this.#children(element, around);
    if (!isBlock) return;
    // An empty line stays one.
    if (tagName === 'p' && !this.#open) this.#open = this.#begin(around);
    this.#end(tagName === 'p');
    this.#gap = Math.max(this.#gap, below);
  }

  #partOf(element: HtmlElement, { css }: ComputedStyle, outer: Around): Partial<Around> {
    const { tagName, attrs } = element;
    const item = writtenItem(element, css['mso-list']);
    // What Word wrote about its lists goes before the tag: an `h2` with such a style becomes an
    // entry and isn't made a heading.
    if (item) return { item };
    const heading = /^h([1-6])$/.exec(tagName)?.[1];
    if (heading) return { heading: Number(heading) };
    if (tagName === 'li' && outer.list) return { item: { ...outer.list, level: outer.depth - 1 } };
    if (tagName !== 'ul' && tagName !== 'ol') return {};
    const isOrdered = tagName === 'ol';
    // Without the attribute this is NaN, which fails `start > 1` just as 0 and 1 do, so a start is
    // only kept from 2 up.
    const start = isOrdered ? Number(attrs.start) : 1;
    const own = { list: 0, isOrdered, ...(start > 1 && { start }) };
    // A list within one of its kind is a deeper level of that.
    const list = outer.list?.isOrdered === isOrdered ? outer.list : { ...own, list: ++this.#lists };
    // An `ol` in an `ol` keeps the list's number and raises the depth from 1 to 2, so its entries
    // get level 1. A `ul` in an `ol` gets a new number, but level 1 as well.
    return { depth: outer.depth + 1, list };
  }

  #text(data: string, around: Around): void {
    const { css } = around.style;
    const isKept = /^(?:pre|break-spaces)/i.test(css['white-space'] ?? '');
    // Blanks and line breaks shrink to one space, but non-breaking spaces aren't in the set and
    // stay.
    const text = isKept ? data.replace(/\r\n?/g, '\n') : data.replace(/[ \t\r\n\f]+/g, ' ');
    const before = this.#open?.runs.at(-1)?.text;
    // "a " followed by " b" gives "a b", even across elements. A picture's run has an empty text,
    // which doesn't count as a blank, so a space behind it is kept.
    const isAfterBlank = before === undefined || /[ \n]$/.test(before);
    // In kept text, a line break directly behind the opening tag of a `pre` isn't shown, as in
    // HTML.
    const isFirst = this.#open === undefined;
    const shown = isKept
      ? text.replace(isFirst ? /^\n/ : '', '')
      : isAfterBlank
        ? text.replace(/^ /, '')
        : text;
    const isUpper = /uppercase/i.test(css['text-transform'] ?? '');
    // The blanks between two block elements come down to nothing here; adding them would open an
    // empty paragraph.
    if (shown !== '') this.#add({ text: isUpper ? shown.toUpperCase() : shown }, around);
  }

  /**
   * The first run decides the heading, list entry and alignment of the paragraph, since `#begin`
   * sees only its surroundings.
   */
  #add(run: WebRun, around: Around): void {
    this.#open ??= this.#begin(around);
    const href = around.style.look.href ?? '';
    // Other addresses, such as "#top", leave the text without a link, and it then keeps its own
    // color and underline.
    const link = /^(?:https?|mailto|ftp):/i.test(href) ? href : undefined;
    const look = lettersOf(around.style, link !== undefined, around.heading !== undefined);
    this.#open.runs.push({ ...run, look, ...(link && { link }) });
  }

  /**
   * Distances between paragraphs are all put in `before`, with `after` at 0, so none counts twice.
   * Only `#keepGapBelow` moves one to `after`.
   */
  #begin({ block, heading, item }: Around): OpenParagraph {
    const before = this.#gap;
    this.#gap = 0;
    const align = alignmentOf(block);
    return {
      kind: 'paragraph',
      runs: [],
      setting: { before, after: 0, ...settingOf(block) },
      ...(heading && { heading }),
      ...(align && { align }),
      ...(item && { item }),
    };
  }

  #picture({ attrs }: HtmlElement, { css }: ComputedStyle, around: Around): void {
    const found = this.#pictureAt(attrs.src ?? '');
    if (!found) {
      this.lostPictures++;
      return;
    }
    // The style goes before the attribute. A share counts as not told, because the width it refers
    // to isn't known here.
    const told = (side: 'width' | 'height') =>
      /%/.test(css[side] ?? attrs[side] ?? '') ? 0 : numericCss(css[side] ?? attrs[side]) * pointsPerPixel;
    const [wide, high] = [told('width'), told('height')];
    const ratio = found.height / found.width;
    // A side that isn't told follows from the picture's ratio: for one of 40 by 20 points, a
    // height of 40 pixels is 30 points and gives a width of 60. With both sides told, the ratio
    // isn't kept.
    const width = wide || (high ? high / ratio : found.width);
    const altText = attrs.alt ? { altText: attrs.alt } : {};
    this.#add({ text: '', picture: { ...found, width, height: high || width * ratio, ...altText } }, around);
  }

  #table(table: HtmlElement, around: Around): void {
    this.#end();
    this.#keepGapBelow();
    // Cells collect their content in `#blocks` too, so the outer ones are set aside. This also
    // holds for tables within cells, as each call restores what it found.
    const outside = this.#blocks;
    const rows = rowsOf(table).map(row => this.#row(row, around));
    this.#blocks = outside;
    // What the last cell left free below must not move the text behind the table.
    this.#gap = 0;
    const filled = rows.filter(({ cells }) => cells.length > 0);
    if (filled.length === 0) return;
    const isLined = numericCss(table.attrs.border) > 0;
    // Only a row in which no cell spans several columns gives one width for each column. If one of
    // them isn't above 0, no widths are given.
    const widths = filled.find(({ cells }) => cells.every(({ columns }) => columns === 1))?.widths;
    this.#blocks.push({
      kind: 'table',
      rows: filled.map(({ cells }) => cells),
      ...(widths?.every(width => width > 0) && { widths }),
      ...(!isLined && { hasOwnLines: true }),
    });
  }

  /** Tables keep nothing free above themselves. */
  #keepGapBelow(): void {
    // When no paragraph stands directly above, as after another table, the distance is dropped.
    const last = this.#blocks.at(-1);
    if (last?.kind === 'paragraph')
      this.#blocks[this.#blocks.length - 1] = { ...last, setting: { ...last.setting, after: this.#gap } };
    this.#gap = 0;
  }

  #row(row: HtmlElement, around: Around) {
    const rowStyle = computeStyle(withOlderLooks(row), around.style, this.#rules);
    const widths: number[] = [];
    const cells = childElements(row)
      .filter(({ tagName }) => tagName === 'td' || tagName === 'th')
      .map((cell): WebCell => {
        const style = computeStyle(withOlderLooks(cell), rowStyle, this.#rules);
        this.#blocks = [];
        this.#gap = 0;
        // A cell starts afresh with neither heading nor list from outside, so a list in it begins
        // at level 0 again.
        this.#children(cell, { style, block: withoutMargins(style), depth: 0 });
        this.#end();
        widths.push(widthOf(style.css.width ?? cell.attrs.width));
        const background = groundOf(style) ?? groundOf(rowStyle);
        return {
          blocks: this.#blocks,
          columns: spanOf(cell.attrs.colspan),
          rows: spanOf(cell.attrs.rowspan),
          lines: linesOf(style),
          ...(background && { background }),
        };
      });
    return { cells, widths };
  }

  /**
   * With no open paragraph this does nothing, so callers needn't ask first. `endedParagraph` may
   * give nothing back, and then no block is added.
   */
  #end(keepsEmpty = false): void {
    const open = this.#open;
    this.#open = undefined;
    const ended = open && endedParagraph(open, keepsEmpty);
    if (ended) this.#blocks.push(ended);
  }
}

/** Word writes the entries of lists as paragraphs with their markers before the text. */
const isMarker = ({ css }: ComputedStyle) => /^ignore$/i.test(css['mso-list']?.trim() ?? '');

/**
 * "l0 level2 lfo1" gives list -1 and level 1, as levels count from 0 here. Whether the list is
 * ordered shows only in the marker in the text, such as "a." or "(2)".
 */
function writtenItem(element: HtmlElement, told = ''): WebItem | undefined {
  const [, list, level] = /^l(\d+)\s+level(\d+)/i.exec(told.trim()) ?? [];
  if (list === undefined) return undefined;
  const isOrdered = /^[\s(]*(?:\d+|[a-z]+)[.)]/i.test(textOf(element));
  return { list: -1 - Number(list), isOrdered, level: Number(level) - 1 };
}

/** Of what holds text beside paragraphs: its distances are its own. */
const withoutMargins = (style: ComputedStyle): ComputedStyle => ({
  ...style,
  css: Object.fromEntries(Object.entries(style.css).filter(([name]) => !name.startsWith('margin'))),
});

/** Those of a table within belong to that. */
const rowsOf = (table: HtmlElement): readonly HtmlElement[] =>
  childElements(table).flatMap(each =>
    each.tagName === 'tr' ? [each] : /^t(?:head|body|foot)$/.test(each.tagName) ? rowsOf(each) : [],
  );

/**
 * Missing, unreadable and zero spans count as 1, and 100 becomes 63, the most columns that a table
 * in Word can have.
 */
const spanOf = (text: string | undefined) => Math.min(63, Math.max(1, Number.parseInt(text ?? '', 10) || 1));

/** In points; shares count of a line of usual length. */
const widthOf = (text: string | undefined) =>
  numericCss(text) * (/%/.test(text ?? '') ? 4.68 : pointsPerPixel);
