// Rows and columns of boxes that share the room between them.
import type { ComputedStyle } from '#pptx/generate/css/computed-style.ts';
import type { StyleMap } from '#pptx/generate/css/declarations.ts';
import { type Box, lengthIn, type Room, sidesOf } from './box.ts';
import type { Content, Item, SlideLayout } from './slide-layout.ts';

/**
 * The room inside the padding and border of the container. Without a height, the container becomes
 * as high as its content and a column has no free room to share.
 */
interface Inner {
  readonly width: number;
  readonly height?: number | undefined;
}

/**
 * An item with its numbers along the main axis: widths in a row, heights in a column.
 */
interface Flexible {
  readonly item: Item;
  /** Of the whole box, before room is shared. */
  readonly basis: number;
  readonly grow: number;
  readonly shrink: number;
  /**
   * Both margins along the main axis, kept out of `basis` because they use up room but neither
   * grow nor shrink.
   */
  readonly margins: number;
}

export function layOutFlex(
  layout: SlideLayout,
  given: readonly Item[],
  { css }: ComputedStyle,
  inner: Inner,
): Content {
  const isColumn = (css['flex-direction'] ?? css['flex-flow'] ?? '').includes('column');
  const isReversed = (css['flex-direction'] ?? '').endsWith('reverse');
  // The sort is stable, so items of equal `order` keep their order in the source, and a missing
  // `order` counts as 0. Reversal comes after sorting, so it turns the sorted sequence around.
  const ordered = given.toSorted(
    (one, other) => Number(one.style.css.order ?? 0) - Number(other.style.css.order ?? 0),
  );
  const items = isReversed ? ordered.toReversed() : ordered;
  return isColumn ? column(layout, items, css, inner) : rows(layout, items, css, inner);
}

/**
 * One value serves both directions: `20px` gives 20 and 20, `10px 20px` gives 10 between rows and
 * 20 between columns. A missing gap, or a percentage of an unknown height, becomes 0.
 */
export const gapsOf = (css: StyleMap, inner: Inner) => {
  const [row, column = row] = (css.gap ?? css['grid-gap'] ?? '').split(/\s+/);
  return {
    row: lengthIn(css['row-gap'] ?? row, inner.height) ?? 0,
    column: lengthIn(css['column-gap'] ?? column, inner.width) ?? 0,
  };
};

/** `flex: 1` begins at nothing; without a basis an item begins at its size. */
function factorsOf({ flex = '', ...css }: StyleMap): {
  grow: number;
  shrink: number;
  basis: string | undefined;
} {
  if (flex.trim() === 'none') return { grow: 0, shrink: 0, basis: undefined };
  // Bare numbers are grow and then shrink; the first other piece is the basis. So `1 1 200px`
  // gives 1, 1 and `200px`, while `1` and `1 1 0` both end up with `0px`.
  const pieces = flex.split(/\s+/).filter(Boolean);
  const [grow, shrink] = pieces.filter(piece => /^[\d.]+$/.test(piece)).map(Number);
  const basis = pieces.find(piece => !/^[\d.]+$/.test(piece)) ?? (grow === undefined ? undefined : '0px');
  // Numbers in the shorthand win over `flex-grow` and `flex-shrink`, but a separate `flex-basis`
  // wins over the shorthand.
  return {
    grow: grow ?? Number(css['flex-grow'] ?? (flex.trim() === 'auto' ? 1 : 0)),
    shrink: shrink ?? Number(css['flex-shrink'] ?? 1),
    basis: css['flex-basis'] ?? basis,
  };
}

/**
 * Works line by line: settle the widths, measure the heights these widths lead to, then lay out
 * each item for good. The order matters because text breaks differently at another width, so no
 * height is known before `shared` has run.
 */
function rows(layout: SlideLayout, items: readonly Item[], css: StyleMap, inner: Inner): Content {
  const gap = gapsOf(css, inner);
  const flexible = items.map((item): Flexible => {
    const { grow, shrink, basis } = factorsOf(item.style.css);
    // Only the margins of this probe are used, so the zero sizes do no harm.
    const { margin } = layout.probe(item, { width: 0, fixedWidth: 0, fixedHeight: 0 });
    const margins = margin.left + margin.right;
    const said = lengthIn(basis ?? item.style.css.width, inner.width);
    const edges = edgesOf(item, 'left', 'right');
    // `basis` is a border-box width. A stated width of 100 px with 10 px of padding on both sides
    // stays 100 under `border-box` and becomes 120 otherwise, and it is never less than the edges
    // alone. Without a stated width the content decides, less the margins, which are counted
    // separately.
    const own =
      said === undefined
        ? layout.outerWidth(item) - margins
        : Math.max(edges, said + (isBorderBox(item) ? 0 : edges));
    return { item, basis: own, grow, shrink, margins };
  });
  const lines = css['flex-wrap'] === 'wrap' ? wrapped(flexible, inner.width, gap.column) : [flexible];
  const boxes: Box[] = [];
  let top = 0;
  for (const line of lines) {
    // Negative when the items are too wide, which makes `shared` take room away.
    const free = inner.width - gap.column * (line.length - 1) - sum(line, each => each.basis + each.margins);
    const widths = shared(line, free);
    const room = (index: number): Room => ({
      width: inner.width,
      height: inner.height,
      fixedWidth: widths[index]!,
      isApart: true,
    });
    const natural = line.map(({ item }, index) => layout.probe(item, room(index)));
    const tallest = Math.max(0, ...natural.map(box => box.height + box.margin.top + box.margin.bottom));
    // A single line fills the height of the container if there is one, so centered and stretched
    // items refer to all of it. Several lines are each as high as their tallest item, margins
    // included.
    const across = lines.length === 1 ? (inner.height ?? tallest) : tallest;
    const placed = line.map(({ item }, index) => {
      const alignment = alignmentOf(item, css);
      const { margin } = natural[index]!;
      // A height of its own keeps an item from being stretched, and text without an element is not
      // stretched either.
      const stretches = alignment === 'stretch' && item.style.css.height === undefined;
      const box = layout.box(item, {
        ...room(index),
        fixedHeight: stretches && item.element ? across - margin.top - margin.bottom : undefined,
      });
      box.top = top + alignedAt(alignment, across, box.height, margin.top, margin.bottom);
      return box;
    });
    placeAlong(placed, css, inner.width, gap.column);
    boxes.push(...placed);
    top += across + gap.row;
  }
  // The last line added a gap with nothing after it. The floor of 0 covers a wrapping container
  // without items, where `top` is still 0.
  return { children: boxes, height: Math.max(0, top - gap.row) };
}

const isBorderBox = ({ style }: Item) => style.css['box-sizing'] === 'border-box';

/**
 * Padding and border on two opposite sides. Text between elements has no edges of its own.
 */
function edgesOf({ element, style }: Item, one: 'left' | 'top', other: 'right' | 'bottom'): number {
  if (!element) return 0;
  const { padding, border } = sidesOf(style.css);
  return padding[one] + border[one] + padding[other] + border[other];
}

const sum = <Each>(all: readonly Each[], of: (each: Each) => number): number =>
  all.reduce((whole, each) => whole + of(each), 0);

function wrapped(items: readonly Flexible[], width: number, gap: number): Flexible[][] {
  const lines: Flexible[][] = [];
  let used = 0;
  for (const item of items) {
    const own = item.basis + item.margins;
    // The first item always opens a line, so one that is too wide gets a line to itself instead of
    // leaving an empty one before it. The half pixel absorbs rounding. With 1000 px, a gap of 20
    // and items of 400, two use 820 and the third would need 1240, so it moves down.
    if (lines.length === 0 || used + gap + own > width + 0.5) {
      lines.push([item]);
      used = own;
    } else {
      lines.at(-1)!.push(item);
      used += gap + own;
    }
  }
  return lines;
}

/** Sizes once the free room is shared, or what is missing taken away. */
function shared(line: readonly Flexible[], free: number): number[] {
  const grows = sum(line, ({ grow }) => grow);
  const shrinks = sum(line, ({ shrink, basis }) => shrink * basis);
  return line.map(({ basis, grow, shrink }) => {
    // If the factors add up to less than 1, part of the room stays free: a lone `grow` of 0.5
    // takes 50 of 100 px.
    if (free > 0 && grows > 0) return basis + (free * grow) / Math.max(1, grows);
    // Wider items give up more: with 100 px missing, 300 and 100 px shrink to 225 and 75.
    if (free < 0 && shrinks > 0) return Math.max(0, basis + (free * shrink * basis) / shrinks);
    return basis;
  });
}

/**
 * Makes `flex-start` and `start`, or `flex-end` and `end`, the same, so callers compare one
 * spelling.
 */
const plain = (value: string | undefined, usual: string) => (value ?? usual).replace('flex-', '').trim();
const alignmentOf = ({ style }: Item, css: StyleMap) => {
  const own = plain(style.css['align-self'], 'auto');
  return own === 'auto' ? plain(css['align-items'], 'stretch') : own;
};

/**
 * Gives the distance from the start of the room to the edge of the box, with the margin before it
 * included. Values other than `center` and `end`, `stretch` among them, put the box at the start.
 */
function alignedAt(alignment: string, room: number, size: number, before: number, after: number): number {
  if (alignment === 'center') return before + (room - size - before - after) / 2;
  return alignment === 'end' ? room - size - after : before;
}

/** Places boxes one beside the other, with the free room where the style wants it. */
function placeAlong(boxes: readonly Box[], css: StyleMap, width: number, gap: number): void {
  const used = sum(boxes, box => box.width + box.margin.left + box.margin.right) + gap * (boxes.length - 1);
  // Automatic left margins take all the free room in equal parts, which leaves nothing for
  // `justify-content` to distribute.
  const open = boxes.filter(({ style }) => style.css['margin-left'] === 'auto').length;
  // Boxes that overflow start at the left edge instead of being moved out beyond it.
  const free = Math.max(0, width - used);
  const { before, between } = open > 0 ? { before: 0, between: 0 } : spacing(css, free, boxes.length);
  let left = before;
  for (const box of boxes) {
    if (box.style.css['margin-left'] === 'auto') left += free / open;
    box.left = left + box.margin.left;
    left = box.left + box.width + box.margin.right + gap + between;
  }
}

/**
 * With 120 px free and three boxes, `space-between` gives 0 before and 60 between, `space-around`
 * 20 and 40, `space-evenly` 30 and 30. The result comes on top of the gap.
 */
function spacing(css: StyleMap, free: number, count: number): { before: number; between: number } {
  switch (plain(css['justify-content'], 'start')) {
    case 'center':
      return { before: free / 2, between: 0 };
    case 'end':
      return { before: free, between: 0 };
    case 'space-between':
      return { before: 0, between: count > 1 ? free / (count - 1) : 0 };
    case 'space-around':
      return { before: free / count / 2, between: free / count };
    case 'space-evenly':
      return { before: free / (count + 1), between: free / (count + 1) };
    default:
      return { before: 0, between: 0 };
  }
}

function column(layout: SlideLayout, items: readonly Item[], css: StyleMap, inner: Inner): Content {
  const gap = gapsOf(css, inner).row;
  // Serves both the probe and the final layout, so the heights measured first hold for the same
  // widths later. An item that is neither stretched nor given a width is only as wide as its
  // content.
  const roomOf = (item: Item): Room => {
    const alignment = alignmentOf(item, css);
    const shrinks = alignment !== 'stretch' && item.style.css.width === undefined;
    return { width: inner.width, height: inner.height, shrinks, isApart: true };
  };
  const flexible = items.map((item): Flexible => {
    const { grow, shrink, basis } = factorsOf(item.style.css);
    const natural = layout.probe(item, roomOf(item));
    const said = inner.height === undefined ? undefined : lengthIn(basis, inner.height);
    const edges = edgesOf(item, 'top', 'bottom');
    // Nothing becomes lower than what it holds.
    const own = said === undefined || grow > 0 ? natural.height : Math.max(edges, said);
    // Only images may shrink; other items keep their height even when the column overflows.
    return {
      item,
      basis: own,
      grow,
      shrink: item.element?.tagName === 'img' ? shrink : 0,
      margins: natural.margin.top + natural.margin.bottom,
    };
  });
  const used = sum(flexible, each => each.basis + each.margins) + gap * (items.length - 1);
  // Without a height to fill, nothing grows and `justify-content` has no effect.
  const free = inner.height === undefined ? 0 : inner.height - used;
  const heights = evenly(flexible, free);
  // An item that grows is taken to use up the free room, so none is spread between items.
  const isFilled = flexible.some(({ grow }) => grow > 0);
  const { before, between } = isFilled
    ? { before: 0, between: 0 }
    : spacing(css, Math.max(0, free), items.length);
  let top = before;
  const children = items.map((item, index) => {
    const isSettled = Math.abs(heights[index]! - flexible[index]!.basis) > 0.01;
    const box = layout.box(item, { ...roomOf(item), fixedHeight: isSettled ? heights[index] : undefined });
    if (item.style.css['margin-top'] === 'auto' && !isFilled) top += Math.max(0, free);
    box.top = top + box.margin.top;
    box.left = alignedAt(alignmentOf(item, css), inner.width, box.width, box.margin.left, box.margin.right);
    top = box.top + box.height + box.margin.bottom + gap + between;
    return box;
  });
  // Without a given height no free room was spread, so taking off the last gap leaves the height
  // of the content.
  return { children, height: inner.height ?? Math.max(0, top - gap) };
}

/** Items that begin at nothing become equally high, as long as what they hold lets them. */
function evenly(items: readonly Flexible[], free: number): number[] {
  // Growing items start from their natural height in `column`, so `shared` alone would keep `flex:
  // 1` items unequal. Here their heights go back into the pot: 40 and 100 px in a column of 300
  // become 150 each.
  const growing = items.filter(({ grow, item }) => grow > 0 && factorsOf(item.style.css).basis === '0px');
  if (free <= 0 || growing.length < 2) return shared(items, free);
  const room = free + sum(growing, ({ basis }) => basis);
  const grows = sum(growing, ({ grow }) => grow);
  // If one item holds more than its part, all fall back to `shared`: with 40 and 200 px in 300,
  // the 60 px left are split and give 70 and 230.
  const fits = growing.every(({ basis, grow }) => basis <= (room * grow) / grows);
  return fits
    ? items.map(each => (growing.includes(each) ? (room * each.grow) / grows : each.basis))
    : shared(items, free);
}
