// Which effect brings what of a chart, where that comes by series or by categories.
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Primitive } from '#types/scene.ts';

/** `effects` are those about parts of the chart. */
export function partsOfChart(
  effects: readonly AnimationEffect[],
  { chartData }: SlideShape,
): (item: Primitive) => AnimationEffect | undefined {
  const positions = (chartData?.chart?.groups ?? [])
    .flatMap(({ series }) => series.map(({ position }) => position))
    .sort((one, other) => one - other);
  const around = effects.find(({ chartPart }) => isAround(chartPart));
  const marks = effects.filter(({ chartPart }) => !isAround(chartPart));
  return ({ source }) => {
    const found = /^series:(\d+)(?:\/point:(\d+))?/.exec(source?.element ?? '');
    if (!found) return around;
    const series = Math.max(positions.indexOf(Number(found[1])), 0);
    const category = found[2] === undefined ? undefined : Number(found[2]);
    const own = marks.filter(({ chartPart }) => (chartPart?.series ?? series) === series);
    // A line through all points is there with the last of them.
    if (category === undefined) return own.at(-1);
    return own.find(({ chartPart }) => (chartPart?.category ?? category) === category);
  };
}

const isAround = (part: AnimationEffect['chartPart']) =>
  part?.series === undefined && part?.category === undefined;
