// The text of a box that is bent: along a curve, or to fill the room between two.
import type { PlacedItem, PlacedLine as WordPlacedLine } from '#docx/layout/page.ts';
import { paintText } from '#docx/layout/paint/paint-line.ts';
import type { DrawingTextBox } from '#docx/model/drawing.ts';
import type { TextAlign } from '#drawing/model/text.ts';
import type { PlacedLine } from '#text/model/text-layout.ts';
import { textBend } from '#text/warps/bends.ts';
import { bentLetters } from '#text/warps/bent-letters.ts';
import type { Box, Primitive } from '#types/scene.ts';
import type { ObjectTools } from './object-index.ts';

/** Wide enough for any line: bent text goes on in the next one only where somebody broke it. */
const endless = 20_000;

/** Nothing for text that stays straight. `room` is what the box's form leaves to text, counted from the box's corner. */
export function bentText(
  { bend, blocks, paragraphs }: DrawingTextBox,
  room: Box,
  { objects, stack }: ObjectTools,
): readonly Primitive[] | undefined {
  if (!bend) return undefined;
  const { measure } = objects;
  const placed = linesIn(stack(blocks ?? paragraphs, endless).items);
  const stories = [...new Set(placed.map(({ paragraph }) => paragraph))];
  const lines = placed.map((line): PlacedLine => {
    const pieces = paintText(line, 0, 0, measure).flatMap(item => {
      if (item.kind !== 'text') return [];
      const { text, x, font, layoutWidth: wide = 0, source } = item;
      const span = { start: 0, text, font, lineSize: font.size, raise: line.line.baseline - item.y };
      return [{ span, start: 0, end: text.length, text, x, width: wide, ...(source && { source }) }];
    });
    const { x, width: long, height: high, baseline } = line.line;
    return {
      paragraph: stories.indexOf(line.paragraph),
      x: line.x,
      y: line.y,
      rtl: false,
      line: { start: 0, end: 0, pieces, x, width: long, height: high, baseline },
    };
  });
  const textLines = stories.map(({ style }) => ({ text: '', runs: [], level: 0, align: sides[style.align] }));
  const map = textBend({ prstTxWarp: bend, textLines }, lines, room, measure);
  if (!map) return undefined;
  return lines.flatMap((line, index) => {
    const { source } = placed[index]!.paragraph;
    return bentLetters(line, map, measure).map(letter => ({ ...letter, source }));
  });
}

const sides: Readonly<Record<string, TextAlign>> = {
  left: 'left',
  start: 'left',
  center: 'center',
  right: 'right',
  end: 'right',
};

const linesIn = (items: readonly PlacedItem[]): readonly WordPlacedLine[] =>
  items.filter(item => item.kind === 'line');
