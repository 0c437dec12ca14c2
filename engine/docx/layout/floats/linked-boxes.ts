// A text that flows from box to box: each shows what those before it leave.
import { placeIn, type StoryStack } from '#docx/layout/stories/story-pieces.ts';
import type { DrawingTextBox } from '#docx/model/drawing.ts';
import type { TextPlace } from '#lines/fill-line.ts';
import type { ObjectTools } from './object-index.ts';
import { textMargins } from './text-room.ts';

const TOLERANCE = 0.1;

/** The text that a box shows; one that isn't linked shows all of its own. */
export function boxText(box: DrawingTextBox, length: number, { objects, stack }: ObjectTools): StoryStack {
  const chain = objects.chainOf(box);
  const head = chain[0]!;
  let blocks = head.blocks ?? head.paragraphs;
  if (chain.length === 1) return stack(blocks, length);
  let from: TextPlace | undefined;
  for (const each of chain) {
    const { width, limit } = boxSpace(each);
    const text = stack(blocks, width, from);
    const over =
      each === chain.at(-1) ? -1 : text.pieces.findIndex(piece => piece.bottom > limit + TOLERANCE);
    if (each === box) return over < 0 ? text : beginning(text, over);
    if (over < 0) return beginning(text, 0);
    const next = text.pieces[over]!;
    from = placeIn(next) ?? (next.block === 0 ? from : undefined);
    blocks = blocks.slice(next.block);
  }
  return stack(blocks, length, from);
}

/** The width to which a linked box's lines are broken, and how far from its first line's start they may reach. */
function boxSpace(box: DrawingTextBox): { readonly width: number; readonly limit: number } {
  const { width, height, vertical } = box;
  const margin = textMargins(box, box);
  const isTurned = vertical !== undefined && vertical !== 'horz';
  const [across, down] = [width - margin.left - margin.right, height - margin.top - margin.bottom];
  return isTurned ? { width: Math.max(1, down), limit: across } : { width: Math.max(1, across), limit: down };
}

function beginning({ pieces }: StoryStack, count: number): StoryStack {
  const shown = pieces.slice(0, count);
  const height = shown.at(-1)?.bottom ?? 0;
  return { pieces: shown, items: shown.flatMap(piece => piece.items), height, reach: 0 };
}
