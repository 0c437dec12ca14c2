// The text of a shape as an editor needs it: its lines, how they lie on the slide, and how the shape goes with them.
import { multiply, transformAffine } from '#painting/scene/affine.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { fittedShare, type TextFit } from '#text/body/autofit.ts';
import { fitText, layOutTextBody } from '#text/body/lay-out-body.ts';
import { insetHeight, insetWidth } from '#text/body/text-area.ts';
import type { TextLayout } from '#text/model/text-layout.ts';
import type { Matrix } from '#types/scene.ts';
import type { ShapeBuildContext } from '#viewer/context/build-context.ts';
import { frameOf } from '#viewer/context/shape-frame.ts';
import { slideTextContext } from './slide-text-context.ts';
import { textBoxOf, unwrappedWithoutRoom } from './text-frame.ts';

export interface PlacedText {
  readonly layout: TextLayout;
  /** From the shape's upright box to the slide, in points. */
  readonly place: Matrix;
  /** What the shape's height should be, in points, when it fits its text. */
  readonly fittedHeight: number;
  /** The same for its width, when its lines end only where a paragraph does. */
  readonly fittedWidth?: number;
  /** How much text that fits its shape must shrink. */
  fit(): TextFit;
}

export function placedText(stated: SlideShape, context: ShapeBuildContext): PlacedText {
  const frame = frameOf(stated);
  const { x, y, width, height, rotation = 0, flipV } = frame;
  const box = textBoxOf(stated, frame);
  const shape = unwrappedWithoutRoom(stated, width, box);
  const setting = slideTextContext(context);
  const layout = layOutTextBody(shape, box, setting);
  const turn = rotation + (flipV ? 180 : 0) + (shape.textRotation ?? 0);
  const center = transformAffine({ x: x + width / 2, y: y + height / 2, rotation: turn });
  const around = height - box.height + insetHeight(shape);
  const beside = width - box.width + insetWidth(shape);
  return {
    layout,
    place: multiply(center, [1, 0, 0, 1, -width / 2, -height / 2]),
    // Bent text is as large as its shape.
    fittedHeight: layout.bend ? height : layout.textHeight * fittedShare + around,
    ...(!layout.bend &&
      stated.wordWrap === false && {
        fittedWidth: widestLine(shape, layout) + beside,
      }),
    fit: () => fitText(shape, box, setting),
  };
}

/** With the indent of lines that begin at the left; others lie where the width puts them. */
function widestLine({ textLines = [] }: SlideShape, { lines }: TextLayout): number {
  const widths = lines.map(({ line, paragraph, rtl }) => {
    const { align = 'left' } = textLines[paragraph] ?? {};
    // An equation on a line of its own stands in its middle.
    const isCentered = line.pieces.some(
      ({ span: { shownAs } }) => shownAs?.kind === 'equation' && shownAs.box.isDisplay,
    );
    return line.width + (align === 'left' && !rtl && !isCentered ? line.x : 0);
  });
  return Math.max(0, ...widths);
}
