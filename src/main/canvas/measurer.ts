// Measures text where there is no page: in the main process, its threads, tools and tests. The canvas that paints there
// (`skia.ts`) measures a little otherwise than pages do, and this one unpacks the photos of a PDF: so there are two.
import { createCanvas } from '@napi-rs/canvas';
import { canvasMeasurer } from '#painting/text/canvas-measurer.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { registerFonts } from '#render/fonts/registry.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

let measurer: Required<TextMeasurer> | undefined;

/** The one measurer of this thread. It gives the widths that a page gives, to the last digit. */
export function nodeMeasurer(): Required<TextMeasurer> {
  registerFonts();
  measurer ??= canvasMeasurer(createCanvas(1, 1).getContext('2d') as unknown as PaintContext);
  return measurer;
}
