// Several pictures that go onto one place of a slide.
import type { PictureSize } from '#painting/pictures/picture-size.ts';
import type { Box } from '#types/scene.ts';

/** How far each of them lies from the one before it, where there is room. */
const aside = 18;
/** The part of the slide that the steps may take. */
const mostSteps = 0.25;

/**
 * Each stands a step beside the one before it, so that the corner of every one shows. All stay on the slide: large ones
 * become smaller, and many stand closer together.
 */
export function besideEachOther(slide: PictureSize, boxes: readonly Box[]): readonly Box[] {
  const [first, ...others] = boxes;
  if (!first || others.length === 0) return boxes;
  const steps = Math.min(aside * others.length, Math.min(slide.width, slide.height) * mostSteps);
  const sizes = boxes.map(({ width, height }) => {
    const scale = Math.min(1, (slide.width - steps) / width, (slide.height - steps) / height);
    return { width: width * scale, height: height * scale };
  });
  const start = (middle: number, lengths: readonly number[], all: number) => {
    const taken = Math.max(...lengths) + steps;
    return Math.min(Math.max(0, middle - taken / 2), all - taken);
  };
  const widths = sizes.map(({ width }) => width);
  const heights = sizes.map(({ height }) => height);
  const x = start(first.x + first.width / 2, widths, slide.width);
  const y = start(first.y + first.height / 2, heights, slide.height);
  return sizes.map((size, index) => {
    const by = (steps * index) / others.length;
    return { x: x + by, y: y + by, ...size };
  });
}
