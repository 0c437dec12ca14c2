// Shapes that a person drew over a chart: their corners are fractions of the chart.
import type { ChartDrawing } from '#charts/model/chart.ts';
import type { DrawnShape } from '#charts/paint-chart.ts';
import { child, textContent } from '#core/xml/node.ts';
import { layoutDrawing } from '#objects/placed/placed-drawing.ts';
import type { Box, Primitive, SceneSource } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

export interface DrawnOverHost {
  readonly measure: TextMeasurer;
  /** Of the chart, to which its shapes belong. */
  readonly source: SceneSource;
  /** The address of a picture by its relationship in the drawing's part. */
  readonly picture?: (relationshipId: string) => string | undefined;
}

/** `box` is that of the chart. */
export function drawnOver(
  { part, root, theme }: ChartDrawing,
  box: Box,
  { measure, source, picture }: DrawnOverHost,
): readonly DrawnShape[] {
  const objects = layoutDrawing(part, root, {
    theme,
    measure,
    marker: marker => {
      const [x, y] = ['x', 'y'].map(name => Number.parseFloat(textContent(child(marker, name)))) as [
        number,
        number,
      ];
      return Number.isFinite(x + y) ? { x: box.x + x * box.width, y: box.y + y * box.height } : undefined;
    },
    picture: id => picture?.(id),
  });
  return objects.map(({ box, primitives }, index) => {
    const element = `drawing:${index}`;
    const own = (each: Primitive) => (each.source ? { ...each, source: { ...source, element } } : each);
    return { element, box, primitives: primitives.map(own) };
  });
}
