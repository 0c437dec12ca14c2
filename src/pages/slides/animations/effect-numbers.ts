// The numbers of the clicks with which effects play: 0 for those that play by themselves, a flash for those that wait for a
// click on a shape.
import { stepsOf } from '#pages/slides/show/animations/animation-steps.ts';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';

/** One for each effect. */
export function clickNumbers(effects: readonly AnimationEffect[]): readonly string[] {
  const steps = stepsOf(effects);
  const first = steps[0]?.isAutomatic ? 0 : 1;
  const numbers = steps.flatMap((step, index) => step.effects.map(() => String(first + index)));
  return effects.map((_, place) => numbers[place] ?? '⚡');
}

const [width, height] = [18, 16];

/** Where a paragraph of a shape begins, in points; nothing where that isn't known. */
export type ParagraphTop = (shape: SlideShape, paragraph: number) => number | undefined;

/** Draws them at the corners of their shapes, or beside their paragraphs; `unit` is a pixel of the screen. */
export function paintEffectNumbers(
  context: CanvasRenderingContext2D,
  slide: Slide,
  unit: number,
  topOf: ParagraphTop,
): void {
  const effects = slide.animations ?? [];
  const numbers = clickNumbers(effects);
  context.save();
  context.font = `${11 * unit}px sans-serif`;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.lineWidth = unit;
  for (const shape of slide.shapes) {
    const own = effects.flatMap(({ shapeId, paragraphs }, place) =>
      shapeId === shape.id ? [{ number: numbers[place]!, paragraph: paragraphs?.[0] }] : [],
    );
    const seen = new Set<string>();
    let free = Math.max(unit, shape.top);
    for (const { number, paragraph } of own) {
      if (seen.has(number)) continue;
      seen.add(number);
      // Beside the shape, but never off the slide, where nothing is drawn.
      const x = Math.max(unit, shape.left - (width + 2) * unit);
      const beside = paragraph === undefined ? undefined : topOf(shape, paragraph);
      const y = Math.max(unit, beside ?? free);
      if (beside === undefined) free = y + (height + 2) * unit;
      context.fillStyle = '#fff4e5';
      context.strokeStyle = '#c58b00';
      context.fillRect(x, y, width * unit, height * unit);
      context.strokeRect(x, y, width * unit, height * unit);
      context.fillStyle = '#5c4100';
      context.fillText(number, x + (width / 2) * unit, y + (height / 2) * unit);
    }
  }
  context.restore();
}
