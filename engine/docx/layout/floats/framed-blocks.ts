// Blocks that stand beside the text: paragraphs in frames, drop caps and positioned tables.
import { moved, type PlacedItem } from '#docx/layout/page.ts';
import type { StoryLayout } from '#docx/layout/stories/story-layout.ts';
import { inkWidth, UNBOUNDED } from '#docx/layout/tables/column-widths.ts';
import { placedRows } from '#docx/layout/tables/placed-rows.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { PageSettings } from '#docx/model/section.ts';
import type { WordTable } from '#docx/model/table.ts';
import { textFrameBox } from '#docx/read/paragraphs/text-frame.ts';
import type { Exclusion } from './exclusions.ts';

/**
 * The items already stand at their place on the page. The caller goes on with the block that
 * follows the counted ones.
 */
export interface FramedBlocks {
  readonly items: readonly PlacedItem[];
  /** Where they stand on the page; text keeps clear of the exclusion, where there is one. */
  readonly top: number;
  readonly bottom: number;
  /**
   * Its edges include the distances kept to the text, so it can reach beyond top and bottom. A
   * drop cap in the margin has none.
   */
  readonly exclusion?: Exclusion;
  /** How many blocks of the text stand in the frame. */
  readonly count: number;
  /** They stand where the text around them does, and go with it to the next page. */
  readonly moves: boolean;
}

export interface FramePlace {
  readonly page: PageSettings;
  readonly column: { readonly left: number; readonly width: number };
  /** Where the text goes on. */
  readonly y: number;
  readonly evenPage: boolean;
}

/**
 * Must hold for the first block given to framedBlocks, which relies on the settings tested here
 * being present.
 */
export const isFramed = (block: WordBlock | undefined): boolean =>
  block?.kind === 'table'
    ? block.positioning !== undefined
    : Boolean(block?.style.frame ?? block?.style.dropCap);

export function framedBlocks(
  blocks: readonly WordBlock[],
  from: number,
  place: FramePlace,
  stories: StoryLayout,
): FramedBlocks {
  const first = blocks[from]!;
  if (first.kind === 'table') return positionedTable(first, place, stories);
  // Asked before the frame: a paragraph that has both settings is laid out as a drop cap.
  if (first.style.dropCap) return dropCap(first, blocks[from + 1], place, stories);
  return textFrame(blocks, from, first, place, stories);
}

function textFrame(
  blocks: readonly WordBlock[],
  from: number,
  { style }: WordParagraph,
  { page, column, y, evenPage }: FramePlace,
  stories: StoryLayout,
): FramedBlocks {
  const frame = style.frame!;
  // Neighbours with equal settings share one frame. The settings are compared as text because each
  // paragraph may carry an object of its own; a table or a paragraph without a frame ends the run.
  const alike = JSON.stringify(frame);
  let count = 1;
  for (; from + count < blocks.length; count++) {
    const next = blocks[from + count]!;
    if (next.kind !== 'paragraph' || !next.style.frame || JSON.stringify(next.style.frame) !== alike) break;
  }
  const inside = blocks.slice(from, from + count);
  // Without a set width the frame is as wide as its longest unbroken line, but no wider than the
  // column. The first stacking only measures: lines of 140 in a column of 100 give 100, and the
  // text is then broken to that.
  const width = frame.width ?? Math.min(inkWidth(stories.stack(inside, UNBOUNDED)), column.width);
  const text = stories.stack(inside, width);
  const least = frame.heightRule === 'auto' ? 0 : (frame.height ?? 0);
  // With a set height of 30 and text of 42, an exact frame stays at 30 and another grows to 42. An
  // automatic one ignores the set height.
  const height = frame.heightRule === 'exact' ? least : Math.max(least, text.height);
  const box = textFrameBox(frame, { width, height }, page, column, y, evenPage);
  // Text stands beside the frame unless the wrap forbids it; a frame that names no wrap allows it.
  const isBeside = frame.wrap !== 'none' && frame.wrap !== 'notBeside';
  return {
    items: moved(text.items, box.x, box.y),
    top: box.y,
    bottom: box.y + height,
    count,
    moves: frame.vAnchor === 'text' || frame.yAlign === 'inline',
    exclusion: {
      x: box.x - frame.hSpace,
      y: box.y - frame.vSpace,
      width: width + 2 * frame.hSpace,
      height: height + 2 * frame.vSpace,
      isFullWidth: !isBeside,
      of: inside[0]!,
    },
  };
}

/** A capital spans whole lines of the text beside it. */
function dropCap(
  cap: WordParagraph,
  next: WordBlock | undefined,
  { column, y }: FramePlace,
  stories: StoryLayout,
): FramedBlocks {
  const { mode, lines, hSpace } = cap.style.dropCap!;
  const width = inkWidth(stories.stack([cap], UNBOUNDED));
  // Clicks beside the letter mean the text there.
  const text = stories.stack([cap], width);
  // The first line of the next paragraph, broken at the column's width, gives the height of a
  // line: 3 lines of 14 make 42. When no paragraph follows, the letter's own height counts.
  const beside = next?.kind === 'paragraph' ? stories.lines.at(next, column.width)[0]?.height : undefined;
  const height = beside ? beside * lines : text.height;
  // In the margin the letter ends hSpace before the column: with a column at 100, a width of 20
  // and a space of 5 it starts at 75.
  const x = mode === 'margin' ? column.left - width - hSpace : column.left;
  // Half a point less than the letter's lines, so that the line after them, which begins right at
  // their end, isn't taken for one beside the letter.
  const exclusion = { x, y, width: width + hSpace, height: height - 0.5, isFullWidth: false, of: cap };
  return {
    items: moved(text.items, x, y),
    top: y,
    bottom: y + height,
    count: 1,
    moves: true,
    ...(mode === 'drop' && { exclusion }),
  };
}

/**
 * The table is laid out first, since its width and height are needed to align it to the right,
 * middle or bottom. It moves with the text under the same condition by which its y counts from the
 * text.
 */
function positionedTable(table: WordTable, place: FramePlace, stories: StoryLayout): FramedBlocks {
  const { distance } = table.positioning!;
  const box = stories.table(table, place.column.width);
  const x = positionedTableX(table, box.width, place);
  const y = positionedTableY(table, box.height, place);
  return {
    items: moved(placedRows(box), x, y),
    top: y,
    bottom: y + box.height,
    count: 1,
    moves: !/^(page|margin)$/.test(table.positioning!.verticalAnchor),
    exclusion: {
      x: x - distance.left,
      y: y - distance.top,
      width: distance.left + box.width + distance.right,
      height: distance.top + box.height + distance.bottom,
      isFullWidth: false,
      of: table,
    },
  };
}

/** The left edge of a floating table. */
function positionedTableX(
  { positioning }: WordTable,
  width: number,
  { page, column, evenPage }: FramePlace,
): number {
  const { horizontalAnchor, xSpec, x } = positioning!;
  const [origin, span] =
    horizontalAnchor === 'page'
      ? [0, page.width]
      : horizontalAnchor === 'margin'
        ? [page.left, page.width - page.left - page.right]
        : [column.left, column.width];
  // Centring leaves the offset x out: a table 100 wide in a span of 400 from 72 starts at 72 + 150
  // = 222.
  if (xSpec === 'center') return origin + (span - width) / 2;
  // Inside and outside change sides with the page: the right is outside on an odd page and inside
  // on an even one.
  const isAtEnd = xSpec === 'right' || xSpec === (evenPage ? 'inside' : 'outside');
  return isAtEnd ? origin + span - width : origin + x;
}

function positionedTableY({ positioning }: WordTable, height: number, { page, y: flow }: FramePlace): number {
  const { verticalAnchor, ySpec, y } = positioning!;
  // Counted from the text, only the offset matters; ySpec is not looked at.
  if (verticalAnchor !== 'page' && verticalAnchor !== 'margin') return flow + y;
  // Margins can be below 0; only their size counts as the distance from the paper's edge.
  const top = verticalAnchor === 'page' ? 0 : Math.abs(page.top);
  const bottom = verticalAnchor === 'page' ? page.height : page.height - Math.abs(page.bottom);
  // On a page 800 high with margins of 50 and 70, a table of 100 starts at (50 + 730 - 100) / 2 =
  // 340.
  if (ySpec === 'center') return (top + bottom - height) / 2;
  return ySpec === 'bottom' || ySpec === 'outside' ? bottom - height : top + y;
}
