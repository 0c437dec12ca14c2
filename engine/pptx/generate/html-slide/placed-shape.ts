// Where a shape made of HTML stands on its slide.
import type { Bounds } from '#pptx/generate/layout-fit/bounds.ts';

/** Lengths are points. */
export interface PlacedShape extends Bounds {
  readonly zIndex: number;
}
