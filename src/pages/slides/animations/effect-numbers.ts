// The numbers of the clicks with which effects play: 0 for those that play by themselves, a flash for those that wait for a
// click on a shape.
import { stepsOf } from '#pages/slides/show/animation-steps.ts';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';

/** One for each effect. */
export function clickNumbers(effects: readonly AnimationEffect[]): readonly string[] {
  const steps = stepsOf(effects);
  const first = steps[0]?.isAutomatic ? 0 : 1;
  const numbers = steps.flatMap((step, index) => step.effects.map(() => String(first + index)));
  return effects.map((_, place) => numbers[place] ?? '⚡');
}

const [width, height] = [18, 16];

/** Draws them at the corners of their shapes; `unit` is a pixel of the screen. */
export function paintEffectNumbers(context: CanvasRenderingContext2D, slide: Slide, unit: number): void {
  const effects = slide.animations ?? [];
  const numbers = clickNumbers(effects);
  context.save();
  context.font = `${11 * unit}px sans-serif`;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.lineWidth = unit;
  for (const shape of slide.shapes) {
    const own = new Set(numbers.filter((_, place) => effects[place]!.shapeId === shape.id));
    [...own].forEach((number, row) => {
      // Beside the shape, but never off the slide, where nothing is drawn.
      const x = Math.max(unit, shape.left - (width + 2) * unit);
      const y = Math.max(unit, shape.top) + row * (height + 2) * unit;
      context.fillStyle = '#fff4e5';
      context.strokeStyle = '#c58b00';
      context.fillRect(x, y, width * unit, height * unit);
      context.strokeRect(x, y, width * unit, height * unit);
      context.fillStyle = '#5c4100';
      context.fillText(number, x + (width / 2) * unit, y + (height / 2) * unit);
    });
  }
  context.restore();
}
