// What lists of effects and triggers call a shape.
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { tr } from '#types/tr.ts';

/** Its name and the first line of its text: "Rectangle 2: Next". */
export function shapeLabel({ name, textLines = [] }: Pick<SlideShape, 'name' | 'textLines'>): string {
  const text = textLines.map(line => line.text.trim()).find(Boolean);
  return [name || tr('Unknown'), ...(text ? [text] : [])].join(': ');
}
