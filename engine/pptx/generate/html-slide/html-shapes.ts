// What a slide that is written as HTML consists of: shapes, tables and charts, from the back to the front.

import { toBase64 } from '#core/bytes/base64.ts';
import type { Fill } from '#drawing/model/paint.ts';
import type { ShapeInsert } from '#pptx/edit/shapes/insert/shape-insert.ts';
import type { EditedLine } from '#pptx/edit/text/body/edited-line.ts';
import { normalizeColor } from '#pptx/generate/css/colors.ts';
import { computeStyle, pageStyle } from '#pptx/generate/css/computed-style.ts';
import { dataUrlImage, pxToPptx, type StyleMap } from '#pptx/generate/css/declarations.ts';
import { addGeneratedContent } from '#pptx/generate/css/generated-content.ts';
import { classesOf, descendantsOf, type HtmlElement, parseHtml } from '#pptx/generate/css/html-tree.ts';
import { parseCssRules, resolveCssVariables } from '#pptx/generate/css/rules.ts';
import { type Bounds, clipLayoutBounds } from '#pptx/generate/layout-fit/bounds.ts';
import { type ChartShape, chartShapeFromElement } from './chart-shape.ts';
import { type Decoration, decorationOf, edgesOf, fillOf } from './decoration.ts';
import { type Box, isPositioned } from './layout/box.ts';
import { type MeasureText, roughMeasure } from './layout/inline.ts';
import { SlideLayout } from './layout/slide-layout.ts';
import { itemBeside, listLines } from './list-shape.ts';
import type { PlacedShape } from './placed-shape.ts';
import { type TableShape, tableShapeOf } from './table-shape.ts';
import { alignOf, baselineShiftPx, paragraphsOf } from './text-shape.ts';

/** Anything but tables and charts, as `shape.insert` takes it. */
export interface DrawnShape extends PlacedShape {
  /**
   * Text that sits in a decorated box is “text”, too: the kind tells whether there is something to
   * read, not whether there is a form around it.
   */
  readonly kind: 'text' | 'shape' | 'picture';
  /**
   * Has the frame in it once more, so it can be inserted without the fields around it.
   */
  readonly shape: ShapeInsert;
  /** Of text: what it says, and where it may lie within the box around it. */
  readonly text?: string;
  /**
   * The frame cut to the nearest positioned box; missing when there is no such box around the
   * text. The search for overlaps prefers it to the frame.
   */
  readonly extent?: Bounds;
}

export type HtmlShape = DrawnShape | TableShape | ChartShape;

export interface HtmlSlide {
  /** Without a color of its own a slide is white. */
  readonly backgroundColor: string;
  /**
   * A solid color comes without its opacity, as nothing lies behind a slide that could show
   * through.
   */
  readonly background: Fill;
  readonly shapes: readonly HtmlShape[];
  /** The slide's size in pixels. */
  readonly widthPx: number;
  readonly heightPx: number;
}

/** The element in which everything stands that a slide shows. */
export function findSlideContainer(root: HtmlElement): HtmlElement {
  const found = descendantsOf(root).find(element => classesOf(element).includes('slide-container'));
  if (!found) throw new Error('HTML slide is missing exactly one .slide-container');
  return found;
}

/**
 * Both the shorthand and the single sides, because the document may have set either, and one that
 * is left would still count.
 */
const noPadding = Object.fromEntries(
  ['', '-top', '-right', '-bottom', '-left'].map(side => [`padding${side}`, '0px']),
);

export interface HtmlReading {
  readonly measure?: MeasureText | undefined;
  /** In pixels, in the place of what the document says; it has no margins of its own then. */
  readonly size?: { readonly width: number; readonly height: number } | undefined;
}

/** Fails when the document has no slide in it. */
export function parseHtmlShapes(
  rawHtml: string,
  { measure = roughMeasure, size }: HtmlReading = {},
): HtmlSlide {
  // Has to come first: the rules and the tree are both read from this text and would otherwise
  // carry unresolved variables.
  const html = resolveCssVariables(rawHtml);
  const rules = parseCssRules(html);
  const container = findSlideContainer(parseHtml(html));
  // Adds to the tree in place, so it must run before the layout measures the container.
  addGeneratedContent(container, rules);
  const around: HtmlElement[] = [];
  // Collects what lies around the container, outermost first, and stops short of the root, which
  // has no parent. Styles are then computed from the outside in, as each element inherits from the
  // one around it.
  for (let each = container.parent; each?.parent; each = each.parent) around.unshift(each);
  const page = around.reduce((style, element) => computeStyle(element, style, rules), pageStyle);
  const own = computeStyle(container, page, rules);
  // The order counts: what is set here overrules the document's own CSS, and a size that the
  // caller gives overrules both.
  const css: StyleMap = {
    ...own.css,
    // Whatever counts from a corner counts from the slide's, which is as large as it is with padding, too.
    position: 'relative',
    'box-sizing': 'border-box',
    ...(size && { ...noPadding, width: `${size.width}px`, height: `${size.height}px` }),
  };
  const style = { ...own, css };
  const layout = new SlideLayout(rules, measure);
  const box = layout.box({ element: container, style }, { width: 1280, height: 720 });
  const fill = fillOf(style.css) ?? { type: 'solid', color: '#FFFFFF' };
  const painter = new ShapePainter(layout, box.width);
  // A container that holds text directly is painted as if it were its own child. Its CSS is
  // emptied for that, or its background, which is the slide's already, would be drawn again as a
  // shape.
  for (const child of box.text ? [{ ...box, style: { ...style, css: {} } }] : box.children)
    painter.paint(child, { left: 0, top: 0, zIndex: 0, opacity: 1, clip: undefined });
  // Sorting keeps the order of shapes with the same z-index, so among these the one painted later
  // stays in front.
  return {
    backgroundColor: normalizeColor(style.css.background ?? style.css['background-color']) ?? '#FFFFFF',
    background: fill.type === 'solid' ? { ...fill, color: fill.color!.split('|')[0]! } : fill,
    shapes: painter.shapes.toSorted((one, other) => one.zIndex - other.zIndex),
    widthPx: box.width,
    heightPx: box.height,
  };
}

/**
 * What a box hands down to those within it. Places are sums from the slide's corner in pixels, the
 * opacity is a product.
 */
interface Around {
  readonly left: number;
  readonly top: number;
  readonly zIndex: number;
  readonly opacity: number;
  /** The positioned box around it, in points. */
  readonly clip: Bounds | undefined;
}

const inPoints = (left: number, top: number, width: number, height: number): Bounds => ({
  left: pxToPptx(left),
  top: pxToPptx(top),
  width: pxToPptx(width),
  height: pxToPptx(height),
});

/**
 * Walks the boxes of the layout from the outside in and adds shapes as it goes. A box's own form
 * is added before what it holds; as sorting by z-index leaves equals in their order, this is what
 * puts content in front of its background.
 */
class ShapePainter {
  readonly shapes: HtmlShape[] = [];
  readonly #layout: SlideLayout;
  /** Of the slide, in pixels. */
  readonly #width: number;

  constructor(layout: SlideLayout, width: number) {
    this.#layout = layout;
    this.#width = width;
  }

  paint(box: Box, around: Around): void {
    const { css } = box.style;
    if (css.visibility === 'hidden') return;
    // A box knows its place only within the one around it, hence the sum.
    const left = around.left + box.left;
    const top = around.top + box.top;
    // “auto” or nothing gives NaN, and the box then keeps the z-index of what is around it.
    const zIndex = Number.parseInt(css['z-index'] ?? '', 10);
    // Opacities multiply: 0.5 within 0.5 is drawn at 0.25. A box without an element has none of
    // its own to add. A positioned box takes the place of the clip so far; the two aren't cut with
    // each other.
    const here: Around = {
      left,
      top,
      zIndex: Number.isNaN(zIndex) ? around.zIndex : zIndex,
      opacity: around.opacity * (box.element ? Number(css.opacity ?? 1) : 1),
      clip: isPositioned(box.style) ? inPoints(left, top, box.width, box.height) : around.clip,
    };
    // Ends the walk here, so what a fully clear box holds isn't drawn either.
    if (here.opacity <= 0) return;
    const frame = inPoints(left, top, box.width, box.height);
    const { element } = box;
    // Asked before the tag name and the children: whatever stands within a chart's element isn't
    // painted.
    if (element?.attrs['data-pptx-chart'] !== undefined) {
      this.shapes.push(chartShapeFromElement(element, { ...frame, zIndex: here.zIndex }));
      return;
    }
    if (element?.tagName === 'img' || element?.tagName === 'svg') this.#picture(element, box, here);
    else this.#box(box, here);
  }

  /**
   * Adds the form first, then lines on single sides, then the content. The content is one of: text
   * held by the form, a table, a list, text of its own, or further boxes.
   */
  #box(box: Box, here: Around): void {
    const decoration = box.element && decorationOf(box, here.opacity);
    // Only a decorated box can hold text, as there is no form to put it into otherwise.
    const held = decoration ? textWithin(box) : undefined;
    const rotation = turnOf(box);
    if (decoration) {
      const { lineWidthPx, ...look } = decoration;
      // A shape's line lies half outside of its edge, a browser's wholly inside. A box of 100 with
      // a line of 4 thus becomes a frame that starts 2 further in and is 96 wide; its line reaches
      // from 0 to 100 again.
      const half = lineWidthPx / 2;
      const frame = inPoints(
        here.left + half,
        here.top + half,
        box.width - lineWidthPx,
        box.height - lineWidthPx,
      );
      this.#draw(held ? 'text' : 'shape', frame, here, {
        shapeType: 'AUTO_SHAPE',
        ...look,
        ...rotation,
        ...(held && shapeText(held, textInset(look, frame), here.opacity, half)),
      });
    }
    // Runs even when there was no decoration: a box with nothing but a line below it gets just
    // that line.
    for (const { color, ...edge } of edgesOf(box, here.opacity)) {
      const frame = inPoints(here.left + edge.left, here.top + edge.top, edge.width, edge.height);
      const fill = { type: 'solid', color } as const;
      this.#draw('shape', frame, here, {
        shapeType: 'AUTO_SHAPE',
        autoShapeType: 'rect',
        fill,
        outline: { none: true },
      });
    }
    // The form has the text already. Going on would paint it a second time, as a box of its own.
    if (held) return;
    if (box.element?.tagName === 'table') {
      const frame = inPoints(here.left, here.top, box.width, box.height);
      // Cells become part of the table's one shape, so the children are never painted one by one,
      // even when no table comes back.
      const table = tableShapeOf(box, { ...frame, zIndex: here.zIndex }, this.#layout);
      if (table) this.shapes.push(table);
      return;
    }
    // A list that can be told as lines becomes one text, so that a person can go on typing in it.
    const list = listLines(box, here.opacity);
    if (list) this.#text(box, list, here, {});
    else if (box.text)
      this.#text(
        box,
        paragraphsOf(box.text, {
          align: alignOf(box.style.css),
          sizePx: box.style.look.sizePx,
          opacity: here.opacity,
        }),
        here,
        rotation,
      );
    for (const child of box.children) {
      if (list && isInFlow(child)) {
        // Its text is in the list; marks may have places of their own.
        const inItem = { ...here, left: here.left + child.left, top: here.top + child.top };
        // A child that is positioned absolutely isn't in the list's lines. It is painted on its
        // own, counted from its item's corner.
        for (const mark of child.children) if (!isInFlow(mark)) this.paint(mark, inItem);
        continue;
      }
      const item = itemBeside(box, child, here.opacity);
      if (item) this.#item(child, item, here);
      else this.paint(child, here);
    }
  }

  /** With its mark in front. */
  #item(box: Box, { lines, markPx }: NonNullable<ReturnType<typeof itemBeside>>, around: Around): void {
    // Starts further left by the mark's width and is wider by as much, so the words keep their
    // place: an item at 40 with a mark of 20 gives a box at 20.
    const here = { ...around, left: around.left + box.left - markPx, top: around.top + box.top };
    this.#text({ ...box, width: box.width + markPx }, lines, here, {});
  }

  /** Text without a shape of its own; its box has room for a letter that another program sets wider. */
  #text(box: Box, textLines: readonly EditedLine[], here: Around, more: Partial<ShapeInsert>): void {
    const { inset, text } = box;
    const align = alignOf(box.style.css);
    // Only a list comes here without text of its own; it keeps its whole width, without the inset
    // to the left and right.
    const isList = text === undefined;
    const width = box.width - (isList ? 0 : inset.left + inset.right);
    const left = here.left + (isList ? 0 : inset.left);
    // The room between the text and the slide's edges. It limits how much wider the box may get.
    const [before, behind] = [Math.max(0, left), Math.max(0, this.#width - left - width)];
    // Text grows away from the side it is aligned to: to the left when right-aligned, to both
    // sides when centered, so twice the narrower room, and else to the right. It then takes 3% of
    // its width but at least 4 pixels: 12 for 400, 4 for 100. Text that wraps takes none, since
    // its lines would break elsewhere in a wider box.
    const most = { right: before, center: 2 * Math.min(before, behind) }[align as string] ?? behind;
    // Text as wide as the slide stays within it.
    const slack = text && text.lineCount > text.lines.length ? 0 : Math.min(most, Math.max(4, width * 0.03));
    const shift = text ? baselineShiftPx(text, box.style.look.sizePx) : firstShift(box);
    // The box moves left by all of the slack when right-aligned and by half when centered, so the
    // letters stay where they were. Its height is never less than that of the text.
    const frame = inPoints(
      left - (align === 'right' ? slack : align === 'center' ? slack / 2 : 0),
      here.top + inset.top + shift,
      width + slack,
      Math.max(box.height - inset.top - inset.bottom, text?.heightPx ?? 0),
    );
    this.#draw('text', frame, here, {
      shapeType: 'TEXT_BOX',
      textLines,
      wordWrap: true,
      autoSize: 'NONE',
      verticalAlign: 'top',
      ...noMargins,
      ...more,
    });
  }

  #picture(element: HtmlElement, box: Box, here: Around): void {
    // A drawing is written out anew, while an img must carry its picture in its src. One that
    // doesn't fails the whole slide, and the message quotes just the beginning, as such a src can
    // be very long.
    const source = element.tagName === 'svg' ? drawing(element, box) : dataUrlImage(element.attrs.src);
    if (!source) throw new Error(`The picture “${(element.attrs.src ?? '').slice(0, 80)}” can’t be read.`);
    const frame = inPoints(here.left, here.top, box.width, box.height);
    // Both values keep the whole picture in view; without them imageFit is left out.
    const fits = /contain|scale-down/.test(box.style.css['object-fit'] ?? '');
    this.#draw('picture', frame, here, {
      shapeType: 'PICTURE',
      imageData: source.imageBase64,
      imageContentType: source.imageContentType,
      ...(fits && { imageFit: 'contain' }),
      ...(element.attrs.alt && { altText: element.attrs.alt }),
    });
  }

  #draw(kind: DrawnShape['kind'], frame: Bounds, { zIndex, clip }: Around, shape: ShapeInsert): void {
    // Taken from the lines that are really inserted, so a shape without lines gets neither text
    // nor extent and is passed over in the search for overlaps.
    const text = shape.textLines?.map(line => line.text).join('\n');
    this.shapes.push({
      kind,
      ...frame,
      zIndex,
      shape: { ...frame, ...shape },
      ...(text !== undefined && { text, ...(clip && { extent: clipLayoutBounds(frame, clip) }) }),
    });
  }
}

const noMargins = { marginLeftPt: 0, marginTopPt: 0, marginRightPt: 0, marginBottomPt: 0 };

/**
 * Relative boxes count as in the flow, since they keep their room there.
 */
const isInFlow = ({ style }: Box) => !/^(?:absolute|fixed)$/.test(style.css.position ?? '');

const turnOf = ({ style }: Box): Pick<ShapeInsert, 'rotation'> => {
  // Reads a rotate in degrees, so “rotate(-5deg)” gives −5. Without one the object is empty:
  // spreading it adds nothing, and textWithin can tell that from a turn of 0.
  const turn = /rotate\(\s*(-?[\d.]+)deg/.exec(style.css.transform ?? '')?.[1];
  return turn === undefined ? {} : { rotation: Number(turn) };
};

/** How far the form itself keeps text from its edge, in points. */
interface TextInset {
  readonly across: number;
  readonly down: number;
}

function textInset(
  { autoShapeType, shapeAdjustments }: Pick<Decoration, 'autoShapeType' | 'shapeAdjustments'>,
  { width, height }: Bounds,
): TextInset {
  // Where a quarter of a circle lies at half its turn.
  const cut = 1 - Math.SQRT1_2;
  // The text area of an ellipse is the rectangle whose corners lie on its curve. The cut is about
  // 0.293 of the radius, so on a width of 200 it begins 29.3 from the edge.
  if (autoShapeType === 'ellipse') return { across: (cut * width) / 2, down: (cut * height) / 2 };
  // Turns adj back into a length: 20,000 on a shorter side of 40 is a radius of 8, which keeps
  // text about 2.3 away. A plain rectangle has no adj and gives 0.
  const radius = ((shapeAdjustments?.adj ?? 0) / 100_000) * Math.min(width, height);
  return { across: cut * radius, down: cut * radius };
}

interface HeldText {
  readonly box: Box;
  /** The box that has the text, with its place in the other. */
  readonly own: Box;
  /**
   * Where the text begins, counted from the corner of the outer box with the inner one's inset
   * taken in.
   */
  readonly left: number;
  readonly top: number;
}

/** The text of a box that holds nothing else: it belongs into the shape, where a person looks for it. */
function textWithin(box: Box): HeldText | undefined {
  if (box.text) return { box, own: box, left: box.inset.left, top: box.inset.top };
  const [only] = box.children;
  // Several children, a child without text of its own or one that is turned can't be held: the
  // text in a shape can't turn apart from it.
  if (box.children.length !== 1 || !only?.text || turnOf(only).rotation !== undefined) return undefined;
  // A child with a look of its own has to stay a shape of its own. The opacity of 1 is passed only
  // because the question is whether there is a look at all.
  if (only.element && (decorationOf(only, 1) || edgesOf(only, 1).length > 0)) return undefined;
  return { box, own: only, left: only.left + only.inset.left, top: only.top + only.inset.top };
}

/** Text within its shape; what stands in the middle stays there when the text changes. */
function shapeText(
  { box, own, left, top }: HeldText,
  inset: TextInset,
  opacity: number,
  lineHalf: number,
): Partial<ShapeInsert> {
  const text = own.text!;
  const sizePx = own.style.look.sizePx;
  const shift = baselineShiftPx(text, sizePx);
  const isOneLine = text.lineCount === text.lines.length;
  const width =
    own === box ? box.width - box.inset.left - box.inset.right : own.width - own.inset.left - own.inset.right;
  const right = box.width - left - width;
  const bottom = box.height - top - text.heightPx;
  // Less than 2 pixels between the space above and below counts as the middle, so rounding in the
  // layout doesn't undo it.
  const isMiddle = Math.abs(top - bottom) < 2;
  const said = alignOf(own.style.css);
  // Text may be centered by its box without its CSS saying so. That is assumed when one line fills
  // its own box and has the same space on both sides, give or take 2 pixels.
  const isCentered =
    said === 'center' || (width <= text.widthPx + 1 && Math.abs(left - right) < 2 && isOneLine);
  // Turns a gap from the box's edge into a margin. The frame starts half a line further in and the
  // form keeps text away by its inset, so both come off: a gap of 20 with a line of 4 leaves 18
  // pixels, less the inset.
  const across = (pixels: number) => pxToPptx(pixels - lineHalf) - inset.across;
  // Room for letters set wider, taken from the margin on the side to which the text grows.
  const slack = isOneLine ? Math.max(2, width * 0.03) : 0;
  // One centered line gets no side margins and so the whole width to grow in. In the middle a
  // margin moves text by half of itself, hence twice the shift: 3 pixels down need a margin of 6
  // at the top. A shift upward goes into the bottom margin instead.
  return {
    textLines: paragraphsOf(text, { align: isCentered ? 'center' : said, sizePx, opacity }),
    wordWrap: true,
    autoSize: 'NONE',
    verticalAlign: isMiddle ? 'middle' : 'top',
    marginLeftPt: isCentered && isOneLine ? 0 : across(left - (said === 'right' ? slack : 0)),
    marginRightPt: isCentered && isOneLine ? 0 : across(right - (said === 'right' ? 0 : slack)),
    marginTopPt: isMiddle ? pxToPptx(Math.max(0, 2 * shift)) : pxToPptx(top + shift - lineHalf) - inset.down,
    marginBottomPt: isMiddle ? pxToPptx(Math.max(0, -2 * shift)) : 0,
  };
}

/** Of a list: that of its first item. */
function firstShift(box: Box): number {
  const [item] = box.children;
  // An item has its text itself or in its first child. Its own distance from the top of the list
  // is added, because the list's box starts at the inset and not at the item.
  const first = item?.text ? item : item?.children[0];
  return first?.text ? baselineShiftPx(first.text, first.style.look.sizePx) + item!.top - box.inset.top : 0;
}

/** A drawing within the page, as a file of its own. */
function drawing(element: HtmlElement, box: Box) {
  // Calls itself for children, down to the texts, which are escaped like the values of attributes.
  const write = ({ tagName, attrs, children }: HtmlElement): string => {
    const own = Object.entries(attrs).map(
      ([name, value]) => ` ${svgNames[name] ?? name}="${escaped(value)}"`,
    );
    const inner = children.map(child => (typeof child === 'string' ? escaped(child) : write(child)));
    return `<${tagName}${own.join('')}>${inner.join('')}</${tagName}>`;
  };
  const { width, height, style } = box;
  // These come after the element's own attributes and overrule them: a file that stands alone
  // needs the namespace, and its size is the one the layout gave it, not the one that was written.
  const attrs = {
    ...element.attrs,
    xmlns: 'http://www.w3.org/2000/svg',
    width: String(width),
    height: String(height),
  };
  // A file of its own has no page from which currentColor could take its value, so the text color
  // is written in, or black.
  const text = write({ ...element, attrs }).replaceAll('currentColor', style.look.color ?? '#000000');
  return { imageContentType: 'image/svg+xml', imageBase64: toBase64(new TextEncoder().encode(text)) };
}

/**
 * SVG tells capitals from small letters, so these names must get theirs back, or the drawing would
 * lose its coordinates.
 */
const svgNames: Readonly<Record<string, string>> = {
  viewbox: 'viewBox',
  preserveaspectratio: 'preserveAspectRatio',
};
/**
 * Replaces in a single pass, so the ampersand of an entity just written isn't escaped again.
 */
const escaped = (text: string) =>
  text.replace(
    /[&<>"]/g,
    character => ({ '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' })[character]!,
  );
