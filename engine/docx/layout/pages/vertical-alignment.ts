// Text that doesn't fill its page: it may stand in the middle or at the foot, and that of full pages may reach from edge
// to edge.
import type { Point } from '#docx/layout/floats/anchor-origin.ts';
import type { PlacedItem } from '#docx/layout/page.ts';
import type { FloatingObject } from '#docx/model/floating-objects.ts';
import type { WordSection } from '#docx/model/section.ts';
import { sourceKey } from '#docx/model/source-ref.ts';

/** Where the items of a block begin, and the column that they stand in. */
export interface BlockStart {
  readonly item: number;
  readonly column: number;
}

export interface AlignedText {
  readonly items: readonly PlacedItem[];
  readonly starts: readonly BlockStart[];
  /** The lowest place that text of a column may reach, by any of its items. */
  readonly bottom: (item: PlacedItem) => number;
  /** The page ends because it is full. */
  readonly isFull: boolean;
}

/** The same items in the same order, each where it is shown. */
export function verticallyAligned(
  text: AlignedText,
  { verticalAlign }: Pick<WordSection, 'verticalAlign'>,
): readonly PlacedItem[] {
  const { items, bottom } = text;
  if (items.length === 0) return items;
  if (verticalAlign === 'both') return text.isFull ? justified(text) : items;
  const share = verticalAlign === 'center' ? 0.5 : verticalAlign === 'bottom' ? 1 : 0;
  const spare = spareBelow(items, bottom);
  if (share === 0 || spare <= 0) return items;
  return items.map(item => (isFixed(item) ? item : { ...item, y: item.y + spare * share }));
}

/** Each column's paragraphs and tables stand apart until the last one ends at the foot. */
function justified({ items, starts: all, bottom }: AlignedText): readonly PlacedItem[] {
  const shown = [...items];
  const starts = all.filter(({ item }, at) => item < (all[at + 1]?.item ?? items.length));
  for (let from = 0; from < starts.length; ) {
    let to = from + 1;
    while (starts[to]?.column === starts[from]!.column) to++;
    const blocks = starts.slice(from, to);
    const end = starts[to]?.item ?? items.length;
    const spare = spareBelow(items.slice(blocks[0]!.item, end), bottom);
    for (const [index, { item }] of blocks.entries()) {
      const down = spare > 0 && index > 0 ? (spare * index) / (blocks.length - 1) : 0;
      const last = blocks[index + 1]?.item ?? end;
      for (let at = item; at < last; at++)
        if (!isFixed(items[at]!)) shown[at] = { ...items[at]!, y: items[at]!.y + down };
    }
    from = to;
  }
  return shown;
}

/** The room below the text, which objects and frames beside it don't take. */
function spareBelow(items: readonly PlacedItem[], bottom: AlignedText['bottom']): number {
  const spare = items.flatMap(item => {
    if (item.kind === 'row') return [bottom(item) - item.y - item.height];
    if (item.kind !== 'line' || item.paragraph.style.frame || item.paragraph.style.dropCap) return [];
    return [bottom(item) - item.y - item.line.shown];
  });
  return spare.length > 0 ? Math.min(...spare) : 0;
}

/** Frames may have their place on the page itself. */
function isFixed(item: PlacedItem): boolean {
  const frame = item.kind === 'line' ? item.paragraph.style.frame : undefined;
  return frame !== undefined && frame.vAnchor !== 'text';
}

/** Objects that stand where their paragraph does go along with it. */
export function objectsAlong(
  objects: ReadonlyMap<FloatingObject, Point>,
  from: readonly PlacedItem[],
  to: readonly PlacedItem[],
): ReadonlyMap<FloatingObject, Point> {
  if (from === to || objects.size === 0) return objects;
  const down = new Map<string, number>();
  for (const [at, item] of from.entries())
    if (item.kind === 'line' && item.first) down.set(sourceKey(item.paragraph.source), to[at]!.y - item.y);
  return new Map(
    [...objects].map(([object, { x, y }]) => {
      const moves = /^(paragraph|line)$/.test(object.verticalFrom);
      return [object, { x, y: y + (moves ? (down.get(sourceKey(object.anchorParagraph)) ?? 0) : 0) }];
    }),
  );
}
