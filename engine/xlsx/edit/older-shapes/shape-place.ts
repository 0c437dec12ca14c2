// Where an older shape lies: in its anchor, which names cells, and once more in its style.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { Box } from '#types/scene.ts';

/** The box in points, for programs that don't know cells; `box` is in pixels. */
export function placeStyle(shape: LosslessNode, { x, y, width, height }: Box): void {
  const points = (pixels: number) => `${Math.round(pixels * 75) / 100}pt`;
  setStyle(shape, {
    'margin-left': points(x),
    'margin-top': points(y),
    width: points(width),
    height: points(height),
  });
}

/** Changes some of what the style of a shape says. */
export function setStyle(shape: LosslessNode, values: Readonly<Record<string, string>>): void {
  const style = new Map(
    (attribute(shape, 'style') ?? '').split(';').flatMap(piece => {
      const at = piece.indexOf(':');
      return at > 0 ? [[piece.slice(0, at).trim(), piece.slice(at + 1).trim()] as const] : [];
    }),
  );
  for (const [name, value] of Object.entries(values)) style.set(name, value);
  setAttribute(shape, 'style', [...style].map(([name, value]) => `${name}:${value}`).join(';'));
}
