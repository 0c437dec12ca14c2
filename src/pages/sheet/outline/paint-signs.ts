// The outline's buttons and brackets beside the headings.
import type { MarkColors } from '#pages/sheet/worker/painting/mark-colors.ts';
import type { GridWindow } from '#pages/sheet/worker/window/grid-window.ts';
import { fontCss } from '#painting/scene/font-css.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { groupSigns } from './group-signs.ts';

/**
 * Paints from back to front: the margin's ground, the brackets, then the buttons over them. Does
 * nothing when the sheet has no outline margin.
 */
export function paintSigns(
  context: PaintContext,
  window: GridWindow,
  scale: number,
  colors: MarkColors,
): void {
  const { place, headings } = window;
  const { width, height } = place.margin ?? { width: 0, height: 0 };
  if (width === 0 && height === 0) return;
  context.fillStyle = colors.heading;
  // The strip for row groups changes sides in a mirrored window; the one for column groups spans
  // the top either way.
  context.fillRect(window.mirrored ? place.width - width : 0, 0, width, place.height);
  context.fillRect(0, 0, place.width, height);
  const { buttons, brackets } = groupSigns(window, scale);
  context.fillStyle = colors.headingText;
  for (const { x, y, width: w, height: h } of brackets) context.fillRect(x, y, w, h);
  const line = Math.max(Math.round(scale), 1);
  context.font = fontCss({ family: 'Carlito', size: 10 * scale, color: colors.headingText });
  context.textAlign = 'center';
  for (const { box, text, does } of buttons) {
    const { x, y, width: w, height: h } = box;
    // What lies under the headings' corner belongs to the levels.
    const isCovered =
      does.kind === 'group' &&
      (does.group.axis === 'row'
        ? y < headings.height
        : window.mirror(x + (window.mirrored ? w : 0)) < headings.width);
    // For columns the box is mirrored back before the test, by its right edge, which was the left
    // one before mirroring.
    if (isCovered) continue;
    context.fillStyle = colors.headingText;
    context.fillRect(x, y, w, h);
    context.fillStyle = colors.heading;
    // Filling a smaller box over the first leaves a frame as thick as `line`: 11 pixels with a
    // line of 1 keep 9 inside.
    context.fillRect(x + line, y + line, w - 2 * line, h - 2 * line);
    context.fillStyle = colors.headingText;
    // Canvas text stands on its baseline by default, so it is pushed below the middle to look
    // centred.
    context.fillText(text, x + w / 2, y + h / 2 + 3.2 * scale);
  }
  context.textAlign = 'left';
}
