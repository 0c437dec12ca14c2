// Reads HTML from the clipboard as the browser would show it: its rules, inherited looks and lists.
import {
  endedParagraph,
  type WebBlock,
  type WebCell,
  type WebItem,
  type WebLook,
  type WebParagraph,
  type WebRun,
  type WebSetting,
} from '#docx/model/web-content.ts';
import { equationAttribute } from '#math/edit/carried-math.ts';
import { foreignPage } from '#pages/shared/clipboard/html/foreign-page.ts';
import { pictureInHtml } from '#pages/shared/pictures/picked-pictures.ts';
import { harmlessSheet, keepLooks } from './harmless-rules.ts';

/** Nothing of it runs, and nothing is fetched: pictures come along only where the text itself holds them. */
export async function readWeb(html: string): Promise<readonly WebBlock[]> {
  const source = foreignPage(html);
  // The style elements are read before makeHarmless runs, because it removes them from the source.
  const sheets = [...source.querySelectorAll('style')].map(each => harmlessSheet(each.textContent ?? ''));
  makeHarmless(source);
  const host = document.createElement('div');
  host.className = 'read-web';
  const page = document.createElement('div');
  // Inherited values cross into a shadow tree through its host, so the wrapper sets them all back.
  // It needs display: block again because all: initial would make it inline.
  page.style.cssText = 'all: initial; display: block';
  page.append(...source.body.childNodes);
  // The window's own rules don't reach in here, nor those of the text out.
  const inside = host.attachShadow({ mode: 'open' });
  inside.adoptedStyleSheets = sheets;
  inside.append(page);
  // Computed styles exist only for elements within a document, so the host has to be attached
  // before WebReader asks for the first one.
  document.body.append(host);
  try {
    // The await matters: without it the host would be removed while pictures are still being read,
    // and the styles of everything behind them would be empty.
    return await new WebReader(page).read();
  } finally {
    host.remove();
  }
}

const active =
  'script, style, link, meta, base, iframe, frame, object, embed, video, audio, template, noscript, svg';

function makeHarmless(source: Document): void {
  for (const each of source.querySelectorAll(active)) each.remove();
  for (const element of source.querySelectorAll<HTMLElement>('*')) {
    // The attributes are copied into an array first, since the live list shrinks with each removal
    // and the loop would skip some.
    for (const { name, value } of [...element.attributes]) {
      // Attributes are kept by name, so one that isn't listed goes. An href survives only on a
      // link, and a src only where it holds the image data itself.
      const isKept =
        /^(?:class|id|align|colspan|rowspan|start|type|width|height|alt|color|face|size|bgcolor|border)$/.test(
          name,
        ) ||
        name === equationAttribute ||
        (name === 'href' && element.localName === 'a') ||
        (name === 'src' && value.startsWith('data:image/'));
      if (name === 'style') keepLooks(element.style);
      else if (!isKept) element.removeAttribute(name);
    }
  }
}

/** What elements hand down that isn't inherited by itself. */
interface Around {
  readonly underline?: boolean;
  readonly strike?: boolean;
  readonly raised?: WebLook['raised'];
  readonly background?: string;
  readonly link?: string;
  readonly item?: WebItem;
  /** The innermost list around the text. */
  readonly list?: Omit<WebItem, 'level'>;
  /** How many lists the text stands in. */
  readonly depth: number;
}

/**
 * A paragraph that can still be changed: runs are pushed to it until #end hands it to
 * endedParagraph.
 */
type OpenParagraph = { -readonly [key in keyof WebParagraph]: WebParagraph[key] } & { runs: WebRun[] };

class WebReader {
  readonly #page: HTMLElement;
  /**
   * The look of an empty span at the top of the page. #look compares with it, so that a run names
   * only what differs from plain text.
   */
  readonly #usual: CSSStyleDeclaration;
  /**
   * Where ended paragraphs and tables go. #table puts another array here for each cell and brings
   * the outer one back afterwards.
   */
  #blocks: WebBlock[] = [];
  /**
   * The paragraph that takes the next run. It is undefined between blocks, and #add opens one only
   * when there is something to put in.
   */
  #open: OpenParagraph | undefined;
  /**
   * The number given to the latest list; the first one gets 1.
   */
  #lists = 0;

  constructor(page: HTMLElement) {
    this.#page = page;
    const plain = document.createElement('span');
    page.prepend(plain);
    this.#usual = getComputedStyle(plain);
  }

  async read(): Promise<readonly WebBlock[]> {
    // Text that stands behind the last block is still open after the walk, so #end has to follow.
    await this.#children(this.#page, { depth: 0 });
    this.#end();
    return this.#blocks;
  }

  async #children(parent: Element, around: Around): Promise<void> {
    // Children are awaited one after the other because they share #open and #blocks; side by side,
    // their runs would mix. Comments and elements that aren't HTML are passed over.
    for (const node of parent.childNodes) {
      if (node instanceof Text) this.#text(node.data, parent, around);
      else if (node instanceof HTMLElement) await this.#element(node, around);
    }
  }

  async #element(element: HTMLElement, outer: Around): Promise<void> {
    const name = element.localName;
    const style = getComputedStyle(element);
    if (style.display === 'none' || name === 'style') return;
    const equation = element.getAttribute(equationAttribute);
    if (equation) return this.#add({ text: element.textContent ?? '', equation }, element, outer);
    if (name === 'br') return this.#add({ text: '\n' }, element, outer);
    if (name === 'img') return this.#picture(element as HTMLImageElement, outer);
    if (name === 'table') return this.#table(element as HTMLTableElement, outer);
    // Whatever starts with "inline" stays in its line, inline-block as well.
    const isBlock = !/^(?:inline|contents|ruby)/.test(style.display);
    const around = this.#handedDown(element, style, outer, isBlock);
    // Ends the text before the block, so that "a<div>b</div>c" becomes three paragraphs.
    if (isBlock) this.#end();
    await this.#children(element, around);
    // An empty line stays one.
    if (isBlock) this.#end(name === 'p');
  }

  #handedDown(element: HTMLElement, style: CSSStyleDeclaration, outer: Around, isBlock: boolean): Around {
    const name = element.localName;
    // The computed value names only the element's own lines, and a span within an underlined
    // element says "none". That is why Around carries them down.
    const lines = style.textDecorationLine;
    const raised = { super: 'superscript', sub: 'subscript' }[style.verticalAlign] as WebLook['raised'];
    // Only http, https, mailto and ftp addresses become links below; with any other href the link
    // around, if there is one, stays.
    const href = name === 'a' ? (element.getAttribute('href') ?? '') : '';
    const background = isBlock ? undefined : hexColor(style.backgroundColor);
    const isList = name === 'ul' || name === 'ol';
    // A condition that fails adds nothing, so what the outer elements handed down stands until
    // this one says something else. The level of an item counts from 0: an li in a single list has
    // a depth of 1 and so level 0, one in a list within it level 1.
    return {
      ...outer,
      ...(lines.includes('underline') && { underline: true }),
      ...(lines.includes('line-through') && { strike: true }),
      ...(raised && { raised }),
      ...(background && { background }),
      ...(/^(?:https?|mailto|ftp):/i.test(href) && { link: href }),
      ...(isList && { depth: outer.depth + 1, list: this.#listOf(element, outer) }),
      ...(name === 'li' && outer.list && { item: { ...outer.list, level: outer.depth - 1 } }),
    };
  }

  /** A list within one of its kind is a deeper level of that. */
  #listOf(element: HTMLElement, { list: outer }: Around): Omit<WebItem, 'level'> {
    const isOrdered = element.localName === 'ol';
    // A ul within a ul shares its number and differs only by level, whereas an ol within a ul gets
    // a number of its own.
    if (outer?.isOrdered === isOrdered) return outer;
    const start = isOrdered ? (element as HTMLOListElement).start : 1;
    return { list: ++this.#lists, isOrdered, ...(start > 1 && { start }) };
  }

  #text(data: string, parent: Element, around: Around): void {
    const isKept = /^(?:pre|break-spaces)/.test(getComputedStyle(parent).whiteSpace);
    // Line breaks become blanks unless the element keeps them. Non-breaking spaces aren't in the
    // set and stay as they are.
    const text = isKept ? data.replace(/\r\n?/g, '\n') : data.replace(/[ \t\r\n\f]+/g, ' ');
    const before = this.#open?.runs.at(-1)?.text;
    // A blank at the start of a paragraph or behind another blank isn't shown: "a " followed by "
    // b" in the next element gives "a b". A picture's run has empty text, so a blank behind it
    // stays.
    const isAfterBlank = before === undefined || /[ \n]$/.test(before);
    const shown = !isKept && isAfterBlank ? text.replace(/^ /, '') : text;
    // Empty text must not reach #add, or the line breaks between two blocks in the source would
    // open a paragraph.
    if (shown !== '') this.#add({ text: shown }, parent, around);
  }

  #add(run: WebRun, parent: Element, around: Around): void {
    // The first run decides the alignment, heading and list item of the whole paragraph.
    const open = (this.#open ??= this.#begin(parent, around));
    // Runs in a heading carry no look of their own, though they keep their links.
    const look = open.heading === undefined ? this.#look(parent, around) : {};
    open.runs.push({
      ...run,
      ...(Object.keys(look).length > 0 && { look }),
      ...(around.link && { link: around.link }),
    });
  }

  #begin(parent: Element, { item }: Around): OpenParagraph {
    const heading = /^h([1-6])$/.exec(parent.closest('h1, h2, h3, h4, h5, h6')?.localName ?? '')?.[1];
    // Left and start have no entry and are left out. Browsers may answer with a prefix, as in
    // "-webkit-center".
    const align = { center: 'center', right: 'right', end: 'right', justify: 'both' }[
      getComputedStyle(parent).textAlign.replace('-webkit-', '')
    ] as WebParagraph['align'];
    const setting = item || heading ? undefined : settingOf(parent);
    return {
      kind: 'paragraph',
      runs: [],
      ...(heading && { heading: Number(heading) }),
      ...(align && { align }),
      ...(item && { item }),
      ...(setting && { setting }),
    };
  }

  #look(parent: Element, { underline, strike, raised, background, link }: Around): WebLook {
    const style = getComputedStyle(parent);
    const usual = this.#usual;
    // Links name neither color nor underline, as the link itself is handed on.
    const color = style.color === usual.color || link ? undefined : digitsOf(style.color);
    // Pixels become points, rounded to halves: 16px gives 24 / 2 = 12, and 15px gives 22.5,
    // rounded 23, so 11.5. Raised and lowered text names no size, since browsers already make it
    // smaller.
    const size = Math.round(Number.parseFloat(style.fontSize) * 1.5) / 2;
    return {
      ...(Number(style.fontWeight) >= 600 && { bold: true }),
      ...(style.fontStyle !== 'normal' && { italic: true }),
      ...(underline && !link && { underline }),
      ...(strike && { strike }),
      ...(raised && { raised }),
      ...(style.fontFamily !== usual.fontFamily && familyOf(style.fontFamily)),
      ...(style.fontSize !== usual.fontSize && !raised && size >= 1 && { size }),
      ...(color && { color: `#${color}` }),
      ...(background && { background }),
    };
  }

  async #picture(image: HTMLImageElement, around: Around): Promise<void> {
    const picture = await pictureInHtml(image);
    if (picture) this.#add({ text: '', picture }, image.parentElement ?? this.#page, around);
  }

  async #table(table: HTMLTableElement, around: Around): Promise<void> {
    // An open paragraph has to end before #blocks is exchanged, or it would land in the first
    // cell.
    this.#end();
    const outside = this.#blocks;
    const rows: WebCell[][] = [];
    for (const row of table.rows) {
      const cells: WebCell[] = [];
      for (const cell of row.cells) {
        this.#blocks = [];
        // Depth starts at 0 again, so a list in a cell begins at level 0 even if the table stands
        // in a list.
        await this.#children(cell, { ...around, depth: 0 });
        this.#end();
        const style = getComputedStyle(cell);
        const background = hexColor(style.backgroundColor);
        const lines = linesOf(cell, style);
        cells.push({
          blocks: this.#blocks,
          columns: Math.min(cell.colSpan, 63),
          rows: Math.max(cell.rowSpan, 1),
          ...(background && { background }),
          ...(lines && { lines }),
        });
      }
      if (cells.length > 0) rows.push(cells);
    }
    // The outer blocks come back before the table is added to them; a table within a cell thus
    // lands in that cell.
    this.#blocks = outside;
    // Widths in points, one for each column: a col with span 2 and width 64 gives 48 twice.
    const widths = [...table.querySelectorAll<HTMLTableColElement>(':scope > colgroup > col')].flatMap(each =>
      Array.from({ length: Math.min(each.span, 63) }, () => Number.parseFloat(each.width) * 0.75),
    );
    // A col without a width gives NaN, which isn't above 0, so one missing width drops them all.
    const areKnown = widths.length > 0 && widths.every(width => width > 0);
    // A border of 0 also counts as a wish: that there be no lines.
    const hasOwnLines =
      table.getAttribute('border') === '0' || rows.some(cells => cells.some(({ lines }) => lines));
    if (rows.length > 0) this.#blocks.push({ kind: 'table', rows, hasOwnLines, ...(areKnown && { widths }) });
  }

  #end(keepsEmpty = false): void {
    const open = this.#open;
    // Where nothing was added no paragraph is open, and then keepsEmpty makes none either.
    this.#open = undefined;
    const ended = open && endedParagraph(open, keepsEmpty);
    if (ended) this.#blocks.push(ended);
  }
}

/** Quotes stand further in. Lines of a mail are paragraphs, but nobody sees a gap between them. */
function settingOf(parent: Element): WebSetting | undefined {
  let quotes = 0;
  // The search goes on from the parent, because closest would find the same quote again. Two
  // nested quotes give 60 on the left.
  for (let at = parent.closest('blockquote'); at; at = at.parentElement?.closest('blockquote') ?? null)
    quotes++;
  // The nearest of these elements decides: text in a p within a div is no line, text in a span
  // within a div is one.
  const isLine = parent.closest('p, div, pre, td, th, dd, dt')?.localName === 'div';
  if (quotes === 0 && !isLine) return undefined;
  return { ...(quotes > 0 && { left: quotes * 30 }), ...(isLine && { before: 0, after: 0 }) };
}

/** White and nothing are what paper is anyway. */
function hexColor(color: string): string | undefined {
  const digits = digitsOf(color);
  return digits === undefined || digits === 'ffffff' ? undefined : `#${digits}`;
}

function digitsOf(color: string): string | undefined {
  // "rgb(255, 128, 0)" gives "ff8000". A missing alpha counts as 1; other alphas above 0 are
  // dropped, and only full transparency counts as no color.
  const [red, green, blue, alpha = 1] = (color.match(/[\d.]+/g) ?? []).map(Number);
  if (!color.startsWith('rgb') || alpha === 0 || blue === undefined) return undefined;
  return [red!, green!, blue].map(each => Math.round(each).toString(16).padStart(2, '0')).join('');
}

/**
 * Styles that aren't listed, such as none or inset, make linesOf leave out that side.
 */
const lineStyles: Readonly<Record<string, string>> = {
  solid: 'single',
  double: 'double',
  dashed: 'dashed',
  dotted: 'dotted',
};

/** The lines that a cell asks for itself; those that browsers draw for plain tables are no wish of anybody's. */
function linesOf(cell: HTMLElement, style: CSSStyleDeclaration): WebCell['lines'] {
  const found = (['top', 'left', 'bottom', 'right'] as const).flatMap(side => {
    const kind = lineStyles[style.getPropertyValue(`border-${side}-style`)];
    const width = `border-${side}-width`;
    // Screens round what was asked for: a medium line would be as thin as a thin one.
    const asked = /^([\d.]+)pt$/.exec(cell.style.getPropertyValue(width))?.[1];
    // Sizes are in eighths of a point: 1px is 0.75 points and gives 6, and a double line of 3px
    // gives 2.25 / 3 = 0.75 and so 6 too. They are held between 2 and 96.
    const points = asked ? Number(asked) : Number.parseFloat(style.getPropertyValue(width)) * 0.75;
    // Documents count each of two lines, and not the room between them.
    const each = kind === 'double' ? points / 3 : points;
    const color = digitsOf(style.getPropertyValue(`border-${side}-color`))?.toUpperCase();
    if (!kind || !color || !(points > 0)) return [];
    return [[side, { style: kind, sz: Math.min(Math.max(Math.round(each * 8), 2), 96), color }] as const];
  });
  // No lines at all gives undefined rather than an empty object, since #table asks just whether
  // there is something.
  return found.length > 0 ? Object.fromEntries(found) : undefined;
}

const generic =
  /^(?:-apple-system|blinkmacsystemfont|system-ui|ui-.*|serif|sans-serif|monospace|cursive|fantasy|inherit)$/i;

/** The first font that has a name of its own. */
function familyOf(families: string): Pick<WebLook, 'family'> {
  const names = families.split(',').map(name => name.trim().replace(/^["']|["']$/g, ''));
  // In "system-ui, Georgia, serif" this is Georgia. If all names are generic, only monospace leads
  // to a font.
  const family = names.find(name => name !== '' && !generic.test(name));
  if (family) return { family };
  return names.includes('monospace') ? { family: 'Courier New' } : {};
}
