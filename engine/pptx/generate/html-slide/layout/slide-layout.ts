// Lays out the elements of a slide as a browser does: in blocks, rows, grids and tables, and at places of their own.
import { anonymousStyle, type ComputedStyle, computeStyle } from '#pptx/generate/css/computed-style.ts';
import { boxValuesPx } from '#pptx/generate/css/declarations.ts';
import { childElements, type HtmlElement } from '#pptx/generate/css/html-tree.ts';
import type { CssRule } from '#pptx/generate/css/rules.ts';
import { type Box, isAbsolute, isPositioned, lengthIn, type Room, sidesOf } from './box.ts';
import { layOutFlex } from './flex.ts';
import { layOutGrid } from './grid.ts';
import { hasText, layOutInline, type MeasureText, textLines } from './inline.ts';
import { naturalSize } from './pictures.ts';
import { layOutTable } from './table.ts';

/** An element in the flow, or text between elements. */
export interface Item {
  readonly element?: HtmlElement;
  /**
   * Read only when there is no element; an item is one or the other.
   */
  readonly nodes?: readonly (HtmlElement | string)[];
  readonly style: ComputedStyle;
}

/** What a box holds, with places from the corner of its content. */
export interface Content {
  readonly children: readonly Box[];
  readonly height: number;
  readonly text?: Box['text'];
  /** Margins that reach out of it. */
  readonly outer?: { readonly top: number; readonly bottom: number };
}

const inlineTags = new Set(
  '::before ::after a abbr b bdi br cite code del em i ins kbd mark q s small span strong sub sup time u var'.split(
    ' ',
  ),
);

/** Of a chart that says nothing of its size. */
const chartSize = { width: 520, height: 280 };

const isChart = ({ attrs }: HtmlElement) => attrs['data-pptx-chart'] !== undefined;

/**
 * An element taken out of the flow, with the style of its parent, from which its own is computed
 * once its place can be settled.
 */
interface Waiting {
  readonly element: HtmlElement;
  readonly around: ComputedStyle;
}

/**
 * Turns items into boxes, from the outside in for widths and from the inside out for heights.
 * `box` settles a width, hands the content to the flex, grid, table or block layout, and these
 * call `box` or `probe` again for what they hold. Children come back with places counted from the
 * content corner of their parent. The list of waiting elements is shared by all these nested
 * calls, so each call has to leave it in order for the one around it.
 */
export class SlideLayout {
  readonly rules: readonly CssRule[];
  readonly measure: MeasureText;
  /** Boxes with a place of their own, until the one that they count from is done. */
  #waiting: Waiting[] = [];

  constructor(rules: readonly CssRule[], measure: MeasureText) {
    this.rules = rules;
    this.measure = measure;
  }

  /** The box of an element whose size the box around it may have settled. */
  box({ element, nodes, style }: Item, room: Room): Box {
    if (!element) return this.#textBox(nodes ?? [], style, room);
    const { css } = style;
    const { padding, border } = sidesOf(css);
    const margin = boxValuesPx(css, 'margin');
    const inset = {
      top: padding.top + border.top,
      right: padding.right + border.right,
      bottom: padding.bottom + border.bottom,
      left: padding.left + border.left,
    };
    const [across, down] = [inset.left + inset.right, inset.top + inset.bottom];
    const isBorderBox = css['box-sizing'] === 'border-box';
    // Widths and heights are those of the whole box with its edges. A `width` of 100 with 10 of
    // padding on both sides gives 120, but stays 100 under `border-box`.
    const said = (name: string, whole: number | undefined, edges: number) => {
      const length = lengthIn(css[name], whole);
      return length === undefined ? undefined : length + (isBorderBox ? 0 : edges);
    };
    const natural = naturalSize(element, css);
    const free = room.width - margin.left - margin.right;
    // Kept as a function because measuring the widest content walks through all that the element
    // holds, and that is needed only if neither the room nor the style gives a width.
    const usual = room.shrinks
      ? () => Math.min(free, this.widestContent({ element, style }) + across)
      : () => (natural ? natural.width + across : free);
    // A width fixed by the room comes before the one in the style, but the smallest and largest
    // widths limit both.
    const width = between(
      room.fixedWidth ?? said('width', room.width, across) ?? usual(),
      said('min-width', room.width, across),
      said('max-width', room.width, across),
    );
    const settled = room.fixedHeight ?? said('height', room.height, down);
    const inner = { width: Math.max(0, width - across), height: settled && Math.max(0, settled - down) };
    // The content collects its waiting elements in a list of its own, so that they can be told
    // from those that were found before this box.
    const outside = this.#waiting;
    this.#waiting = [];
    // The height of a picture follows the width it got: one of 400 by 200 in a width of 100 is 50
    // high. A natural width of 0 is divided as 1.
    const content = natural
      ? { children: [], height: (inner.width * natural.height) / (natural.width || 1) }
      : this.#content(element, style, inner, room);
    const height = between(
      settled ?? content.height + down,
      said('min-height', room.height, down),
      said('max-height', room.height, down),
    );
    // From the corner of the content to the corner of the box. The placed boxes added later count
    // from the box already and must not be moved again.
    for (const child of content.children) {
      child.left += inset.left;
      child.top += inset.top;
    }
    // A positioned box places what waited inside it; any other box passes it on to the boxes
    // around it, behind what waited there before.
    const own = isPositioned(style) ? this.#waiting : [];
    this.#waiting = isPositioned(style) ? outside : [...outside, ...this.#waiting];
    // This has to come after the height is settled, since offsets from the bottom and shares of
    // the height depend on it. Placed boxes go behind the children in the flow.
    const placed = own.map(each => this.#placed(each, { width, height, border }));
    return {
      element,
      style,
      left: 0,
      top: 0,
      width,
      height,
      inset,
      margin: content.outer ? { ...margin, ...collapsed(margin, content.outer) } : margin,
      children: [...content.children, ...placed],
      ...(content.text && { text: content.text }),
    };
  }

  /** Lays something out only to know its size. */
  probe(item: Item, room: Room): Box {
    // The trial gets a list that is thrown away afterwards. Otherwise elements found in it would
    // wait once for the trial and once more for the real layout.
    const waiting = this.#waiting;
    this.#waiting = [];
    const box = this.box(item, room);
    this.#waiting = waiting;
    return box;
  }

  #textBox(nodes: readonly (HtmlElement | string)[], style: ComputedStyle, room: Room): Box {
    const none = { top: 0, right: 0, bottom: 0, left: 0 };
    const lines = textLines(nodes, style, this.rules);
    const text = layOutInline(lines, room.fixedWidth ?? room.width, style, this.measure);
    // Text fills the width of its room unless it may shrink, and then it is as wide as its longest
    // line.
    const width = room.fixedWidth ?? (room.shrinks ? text.widthPx : room.width);
    const height = room.fixedHeight ?? text.heightPx;
    return {
      element: undefined,
      style,
      left: 0,
      top: 0,
      width,
      height,
      inset: none,
      margin: none,
      children: [],
      text,
    };
  }

  #content(
    element: HtmlElement,
    style: ComputedStyle,
    inner: { readonly width: number; readonly height?: number | undefined },
    room: Room,
  ): Content {
    // Only the height is given here; `box` uses it when the style sets none. The width of the
    // chart counts where content is measured.
    if (isChart(element)) return { children: [], height: chartSize.height };
    // Its cells go into a table of the slide, however it is set.
    if (element.tagName === 'table') return layOutTable(this, element, style, inner);
    const display = style.css.display ?? '';
    const isFlex = /flex$/.test(display);
    // In a flex box or a grid each element is an item of its own, even one that would otherwise
    // run along with the text.
    const items = this.#items(element, style, isFlex || /grid$/.test(display));
    if (isFlex) return layOutFlex(this, items, style, inner);
    if (/grid$/.test(display)) return layOutGrid(this, items, style, inner);
    const [only] = items;
    // Text alone belongs to the box itself, without a nameless child around it.
    if (items.length === 1 && only?.nodes) {
      const text = layOutInline(textLines(only.nodes, style, this.rules), inner.width, style, this.measure);
      return { children: [], height: text.heightPx, text };
    }
    return this.#stacked(items, style, inner, keptMargins(style, room));
  }

  /** What is in the flow of an element; text goes together with the inline elements beside it. */
  #items(element: HtmlElement, style: ComputedStyle, everyElement: boolean): Item[] {
    const items: Item[] = [];
    let nodes: (HtmlElement | string)[] = [];
    const endText = () => {
      // Blanks between elements make no item, or they would take up a place in rows and grids.
      if (nodes.length > 0 && hasText(textLines(nodes, style, this.rules)))
        items.push({ nodes, style: anonymousStyle(style) });
      nodes = [];
    };
    for (const node of element.children) {
      const own = typeof node === 'string' ? undefined : computeStyle(node, style, this.rules);
      if (typeof node === 'string' || !own) nodes.push(node);
      else if (own.css.display === 'none') continue;
      else if (isAbsolute(own)) this.#waiting.push({ element: node, around: style });
      else if (!everyElement && isInline(node, own, this.rules)) nodes.push(node);
      else {
        endText();
        items.push({ element: node, style: own });
      }
    }
    endText();
    return items;
  }

  /** One below the other; of two margins that meet, the larger one stays. */
  #stacked(
    items: readonly Item[],
    style: ComputedStyle,
    inner: { readonly width: number; readonly height?: number | undefined },
    keeps: ReturnType<typeof keptMargins>,
  ): Content {
    const children: Box[] = [];
    let top = 0;
    let above = 0;
    let first = 0;
    for (const group of rowsOf(items)) {
      const box =
        group.length > 1
          ? this.#rowBox(group, style, inner.width)
          : this.box(group[0]!, { width: inner.width, height: inner.height, shrinks: isSmallBox(group[0]!) });
      // With a margin of 20 below one box and 30 above the next, they stand 30 apart, not 50.
      const gap = Math.max(above, box.margin.top);
      // The first margin reaches out through the top of the parent: it is reported instead of
      // added, and the box starts at 0.
      if (children.length === 0 && !keeps.top) first = box.margin.top;
      else top += gap;
      box.top = top;
      const isSmall = group.length === 1 && isSmallBox(group[0]!);
      box.left = isSmall ? alongText(style, box, inner.width) : besideMargins(box, inner.width);
      top += box.height;
      above = box.margin.bottom;
      children.push(box);
    }
    // The last margin is counted once, either in the height or as one that reaches out of the box.
    return {
      children,
      height: top + (keeps.bottom ? above : 0),
      outer: { top: first, bottom: keeps.bottom ? 0 : above },
    };
  }

  /** Small boxes stand beside each other like words. */
  #rowBox(items: readonly Item[], style: ComputedStyle, width: number): Box {
    // Follows the size of the text: at 20px the boxes stand 5.4px apart.
    const gap = `${style.look.sizePx * 0.27}px`;
    const row = anonymousStyle(style);
    // The flex layout does the work: it wraps the boxes as lines would break, and `text-align`
    // becomes the way they are justified.
    const css = {
      ...row.css,
      'flex-wrap': 'wrap',
      'align-items': 'center',
      'justify-content': row.css['text-align'] ?? 'start',
      gap,
    };
    const content = layOutFlex(this, items, { ...row, css }, { width });
    const none = { top: 0, right: 0, bottom: 0, left: 0 };
    return {
      element: undefined,
      style: row,
      left: 0,
      top: 0,
      width,
      height: content.height,
      inset: none,
      margin: none,
      children: content.children,
    };
  }

  /** How wide what an item holds is when no line is broken. */
  widestContent({ element, nodes, style }: Item): number {
    // Rounded up, so that text given this width has room for its longest line.
    const widest = (lines: ReturnType<typeof textLines>) =>
      Math.ceil(layOutInline(lines, Number.POSITIVE_INFINITY, style, this.measure).widthPx);
    if (!element) return widest(textLines(nodes ?? [], style, this.rules));
    const natural = naturalSize(element, style.css);
    if (natural) return natural.width;
    if (isChart(element)) return chartSize.width;
    const { css } = style;
    const waiting = this.#waiting;
    const items = this.#items(element, style, /(?:flex|grid)$/.test(css.display ?? ''));
    this.#waiting = waiting;
    if (items.length === 1 && items[0]?.nodes) return widest(textLines(items[0].nodes, style, this.rules));
    const widths = items.map(item => this.outerWidth(item));
    const isRow = /flex$/.test(css.display ?? '') && !css['flex-direction']?.startsWith('column');
    // Items below each other or in a grid count by the widest one alone.
    if (!isRow) return Math.max(0, ...widths);
    // Of two values in `gap`, the last one is between columns. Widths of 100 and 50 with 20
    // between them make 170.
    const gap = lengthIn(css['column-gap'] ?? css.gap?.split(/\s+/).at(-1), undefined) ?? 0;
    return widths.reduce((sum, each) => sum + each, 0) + gap * Math.max(0, items.length - 1);
  }

  /** Of an item with its edges and margins. */
  outerWidth(item: Item): number {
    const { css } = item.style;
    if (!item.element) return this.widestContent(item);
    const { padding, border } = sidesOf(css);
    const margin = boxValuesPx(css, 'margin');
    const edges = padding.left + padding.right + border.left + border.right;
    const said = lengthIn(css.width, undefined);
    const own = said === undefined ? undefined : said + (css['box-sizing'] === 'border-box' ? 0 : edges);
    const least = lengthIn(css['min-width'], undefined) ?? 0;
    // A width in the style replaces the measured content. Content of 80 with 10 of padding and 5
    // of margin on each side makes 110.
    return Math.max(least, own ?? this.widestContent(item) + edges) + margin.left + margin.right;
  }

  #placed(
    { element, around }: Waiting,
    { width, height, border }: Pick<Box, 'width' | 'height'> & Pick<ReturnType<typeof sidesOf>, 'border'>,
  ): Box {
    const style = computeStyle(element, around, this.rules);
    const { css } = style;
    const inset = css.inset?.split(/\s+/) ?? [];
    // Fills in the shorthand as CSS does: `10px 20px` means 10 at the top and bottom, 20 at the
    // right and left. Single properties such as `left` come before it.
    const [insetTop, insetRight = insetTop, insetBottom = insetTop, insetLeft = insetRight] = inset;
    // Offsets count from inside the border, so the border is taken off here and added back to the
    // final place.
    const roomWidth = width - border.left - border.right;
    const roomHeight = height - border.top - border.bottom;
    const left = lengthIn(css.left ?? insetLeft, roomWidth);
    const right = lengthIn(css.right ?? insetRight, roomWidth);
    const top = lengthIn(css.top ?? insetTop, roomHeight);
    const bottom = lengthIn(css.bottom ?? insetBottom, roomHeight);
    const margin = boxValuesPx(css, 'margin');
    // Two opposite offsets without a width stretch the box: in a room of 500, a `left` of 50 and a
    // `right` of 100 leave 350, less the margins.
    const stretchedWidth =
      left !== undefined && right !== undefined && css.width === undefined
        ? roomWidth - left - right - margin.left - margin.right
        : undefined;
    const stretchedHeight =
      top !== undefined && bottom !== undefined && css.height === undefined
        ? roomHeight - top - bottom - margin.top - margin.bottom
        : undefined;
    const box = this.box(
      { element, style },
      {
        width: roomWidth - (left ?? 0) - (right ?? 0),
        height: roomHeight,
        fixedWidth:
          stretchedWidth ?? (css.width?.endsWith('%') ? undefinedUnless(css, roomWidth) : undefined),
        fixedHeight: stretchedHeight,
        shrinks: css.width === undefined,
        isApart: true,
      },
    );
    // The right and bottom offsets set the place only when their opposites are missing. In a room
    // of 500, a box of 100 with a `right` of 20 starts at 380.
    const isRight = left === undefined && right !== undefined;
    const isBottom = top === undefined && bottom !== undefined;
    box.left =
      border.left + (isRight ? roomWidth - right - box.width - margin.right : (left ?? 0) + margin.left);
    box.top =
      border.top + (isBottom ? roomHeight - bottom - box.height - margin.bottom : (top ?? 0) + margin.top);
    // Comes last, as shares in a transform are of the finished box's own size.
    moveByTransform(box);
    return box;
  }
}

/** A share is one of the whole box that it counts from, not of what its offsets leave. */
const undefinedUnless = (css: ComputedStyle['css'], whole: number): number | undefined => {
  const own = lengthIn(css.width, whole);
  if (own === undefined || css['box-sizing'] === 'border-box') return own;
  const { padding, border } = sidesOf(css);
  // A fixed width is one of the whole box, so the edges are added to a width that leaves them out.
  return own + padding.left + padding.right + border.left + border.right;
};

function moveByTransform(box: Box): void {
  const transform = box.style.css.transform ?? '';
  for (const [, axis = '', first, second = '0'] of transform.matchAll(
    /translate([XY]?)\(\s*([^,)]+)\s*(?:,\s*([^)]+))?\)/g,
  )) {
    // Only translations are read, and one value alone moves the box sideways. For a box of 200 by
    // 100, `translate(-50%, -50%)` moves it by -100 and -50.
    const x = axis === 'Y' ? '0' : first;
    const y = axis === 'Y' ? first : axis === 'X' ? '0' : second;
    box.left += lengthIn(x, box.width) ?? 0;
    box.top += lengthIn(y, box.height) ?? 0;
  }
}

/**
 * The smallest size wins over the largest, as in CSS: 50 between a least of 80 and a most of 60
 * gives 80.
 */
const between = (value: number, least = 0, most = Number.POSITIVE_INFINITY) =>
  Math.max(least, Math.min(most, value));

const collapsed = (own: Box['margin'], outer: { readonly top: number; readonly bottom: number }) => ({
  top: Math.max(own.top, outer.top),
  bottom: Math.max(own.bottom, outer.bottom),
});

/** Which margins of what it holds stay within a box: a line, padding or a height of its own keeps them there. */
function keptMargins(
  { css }: ComputedStyle,
  room: Room,
): { readonly top: boolean; readonly bottom: boolean } {
  const { padding, border } = sidesOf(css);
  const isApart =
    room.isApart === true ||
    /^(?:hidden|auto|scroll)$/.test(css.overflow ?? '') ||
    /^inline/.test(css.display ?? '');
  return {
    top: isApart || padding.top + border.top > 0,
    bottom: isApart || padding.bottom + border.bottom > 0 || css.height !== undefined,
  };
}

/**
 * Pictures, drawings and spans are small unless their display is `block`; other elements need a
 * display that starts with `inline`.
 */
const isSmallBox = ({ element, style }: Item): boolean =>
  element !== undefined &&
  (/^inline/.test(style.css.display ?? '') || /^(?:img|svg|span)$/.test(element.tagName)) &&
  style.css.display !== 'block';

/** Small boxes that follow each other stand in one row; everything else has a row of its own. */
function rowsOf(items: readonly Item[]): Item[][] {
  const rows: Item[][] = [];
  let isRow = false;
  for (const item of items) {
    // Text joins a row that a small box has begun, but doesn't begin one: text, picture, text
    // becomes the text alone, then the picture with the text behind it.
    const isSmall: boolean = isSmallBox(item) || (isRow && !item.element);
    if (isSmall && isRow) rows.at(-1)!.push(item);
    else rows.push([item]);
    isRow = isSmall;
  }
  return rows;
}

/** A small box stands where the text around it would. */
function alongText({ css }: ComputedStyle, { width, margin }: Box, room: number): number {
  const free = room - width - margin.left - margin.right;
  // Alignments not listed here leave the box at the start.
  const share = { center: 0.5, right: 1, end: 1 }[css['text-align'] ?? ''] ?? 0;
  return margin.left + share * Math.max(0, free);
}

/** Margins that are left open center a box. */
function besideMargins({ style: { css }, margin, width }: Box, room: number): number {
  // For `0 auto` the right side is `auto` and the left one copies it; a single value leaves both
  // unset, and the whole `margin` is used below. A box of 300 in a room of 500 then starts at 100.
  const [, right, , left = right] = (css.margin ?? '').split(/\s+/);
  const isOpen = (own: string | undefined, side: string | undefined) => (own ?? side) === 'auto';
  const opensLeft = isOpen(css['margin-left'], left ?? css.margin);
  const opensRight = isOpen(css['margin-right'], right ?? css.margin);
  const free = Math.max(0, room - width);
  if (opensLeft) return opensRight ? free / 2 : free - margin.right;
  return margin.left;
}

/** Whether an element runs along with the text around it. */
function isInline(element: HtmlElement, style: ComputedStyle, rules: readonly CssRule[]): boolean {
  const { display = '' } = style.css;
  if (!inlineTags.has(element.tagName) && display !== 'inline') return false;
  if (display !== '' && display !== 'inline') return false;
  // A label with room around it is a box, however it is written.
  const { padding, border } = sidesOf(style.css);
  if (padding.left > 0 || border.left > 0) return false;
  // One child that can't run along with text makes the whole element a box. An element without
  // child elements passes.
  return childElements(element).every(child => isInline(child, computeStyle(child, style, rules), rules));
}
