// What drawing a shape needs to know beside the shape itself. It is made once for each slide, layout or master.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { ColorText, Fill } from '#drawing/model/paint.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { SlideTheme } from '#pptx/deck-model/theme.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

export interface ShapeBuildContext {
  /** Measures in points. Whoever keeps what was measured may key it by the measurer itself. */
  readonly measure: TextMeasurer;
  readonly theme: SlideTheme;
  /** The theme's colors by slot: `resolveColorText` turns the records' colors into those of a canvas with them. */
  readonly colors: ColorsBySlot;
  /** The part that is drawn, by which what a person hits on the scene is found again; absent on layers beneath. */
  readonly partPath?: string;
  /** All shapes of the part that is drawn, in their order; a member of a group finds its group here. */
  readonly slideShapes: readonly SlideShape[];
  /** From 0. */
  readonly slideIndex: number;
  /** The number that the first slide shows. */
  readonly firstSlideNum: number;
  /** What lies behind the shapes, and how large the slide is in points. */
  readonly background: { readonly fill?: Fill; readonly width: number; readonly height: number };
  /** The same as one color of the canvas. */
  readonly slideBackgroundColor: ColorText;
  /** The region whose separators numbers in charts have; without one, that of each chart. */
  readonly locale?: string;
  /** What fields for date and time show. */
  readonly now: Date;
  /**
   * The address under which the painter finds a picture: a data URI, or the key itself where the host decodes
   * pictures by their keys. Nothing for a picture that isn't there.
   */
  readonly pictureUri: (imageData: string, contentType: string | undefined) => string | undefined;
  /** The same for a drawing (SVG), in the colors of the theme. `standIn` is the picture for where it can't be drawn. */
  readonly drawingUri?: (
    svgData: string,
    colors: ColorsBySlot,
    standIn: string | undefined,
  ) => string | undefined;
  /** Empty placeholders are drawn with their prompts, as in the editor. */
  readonly placeholderPrompt?: boolean;
  /** Those of the slide's layout, which may have prompts of their own. */
  readonly layoutPlaceholders?: readonly SlideShape[];
  /** A master or layout is drawn by itself, and shows what its placeholders and fields stand for. */
  readonly masterPlaceholder?: boolean;
}

/** Where a painter finds what a record shows: the drawing, if there is one that can be drawn, else its picture. */
export function shownPicture(
  {
    imageData,
    imageContentType,
    svgImageData,
  }: Pick<Fill, 'imageData' | 'imageContentType' | 'svgImageData'>,
  { pictureUri, drawingUri, colors }: Pick<ShapeBuildContext, 'pictureUri' | 'drawingUri' | 'colors'>,
): string | undefined {
  const drawing = svgImageData === undefined ? undefined : drawingUri?.(svgImageData, colors, imageData);
  return drawing ?? (imageData === undefined ? undefined : pictureUri(imageData, imageContentType));
}
