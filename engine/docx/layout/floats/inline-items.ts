// The objects that stand in a line of text.
import { moved, type PlacedItem, type PlacedLine } from '#docx/layout/page.ts';
import { isGraphic } from './drawn-graphics.ts';
import type { ObjectTools } from './object-index.ts';
import { objectItems } from './object-items.ts';

/** What the line's object characters stand for, in the frame that holds the line. */
export function inlineItems({ line, x, y }: PlacedLine, tools: ObjectTools): PlacedItem[] {
  const items: PlacedItem[] = [];
  for (const { run, x: left } of line.runs) {
    const image = run.of.inlineImage;
    if (!image || !run.extent) continue;
    const { effect, textBoxId, height } = image;
    const at = {
      x: x + left + (effect?.left ?? 0),
      y: y + line.baseline + (run.baselineShift ?? 0) - (effect?.bottom ?? 0) - height,
    };
    if (image.dataUri !== '' || image.shape || image.paint || isGraphic(image))
      items.push(...objectItems(image, at.x, at.y, tools));
    if (textBoxId === undefined) continue;
    for (const member of tools.objects.inLine(textBoxId))
      items.push(...moved(objectItems(member, 0, 0, tools), at.x, at.y));
  }
  return items;
}
