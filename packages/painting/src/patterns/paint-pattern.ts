// Preset patterns of rectangles and paths.
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Box, PatternPaint } from '#types/scene.ts';

/** Fills the box with the pattern, within the context's clip. */
export function paintPattern(context: PaintContext, box: Box, pattern: PatternPaint): void {
  context.fillStyle = pattern.background;
  context.fillRect(box.x, box.y, box.width, box.height);
}
