// Where in a box its text may stand.
import type { DrawingTextBox } from '#docx/model/drawing.ts';
import type { Margins } from '#docx/model/table.ts';
import { outlineOf } from '#painting/shapes/outlines.ts';
import type { Box } from '#types/scene.ts';

interface Size {
  readonly width: number;
  readonly height: number;
}

/** What the form of a box of that size leaves to text, its margins included. */
export function formRoom(box: DrawingTextBox, size: Size): Box {
  const { left, top, right, bottom } = textMargins({ ...box, margin: noMargin }, size);
  return { x: left, y: top, width: size.width - left - right, height: size.height - top - bottom };
}

const noMargin: Margins = { left: 0, top: 0, right: 0, bottom: 0 };

/** From the edges of a box of that size to its text: a form such as an oval leaves it only what lies inside. */
export function textMargins(
  { margin, shape, flipH, flipV }: DrawingTextBox,
  { width, height }: Size,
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
