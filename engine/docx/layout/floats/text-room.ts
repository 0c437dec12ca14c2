// Where in a box its text may stand.
import type { DrawingTextBox } from '#docx/model/drawing.ts';
import type { Margins } from '#docx/model/table.ts';
import { outlineOf } from '#painting/shapes/outlines.ts';

/** From the edges of a box of that size to its text: a form such as an oval leaves it only what lies inside. */
export function textMargins(
  { margin, shape, flipH, flipV }: DrawingTextBox,
  { width, height }: { readonly width: number; readonly height: number },
): Margins {
  if (!shape) return margin;
  const { left, top, right, bottom } = outlineOf(shape.geometry, width, height, shape.adjustments).textBox;
  // An upside-down shape has its text turned with it, which mirrors the room sideways as well.
  const isMirrored = Boolean(flipH) !== Boolean(flipV);
  return {
    left: margin.left + (isMirrored ? width - right : left),
    top: margin.top + top,
    right: margin.right + (isMirrored ? left : width - right),
    bottom: margin.bottom + height - bottom,
  };
}
