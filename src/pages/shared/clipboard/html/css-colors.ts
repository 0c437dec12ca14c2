// Colors as HTML and style sheets write them.

/** Knows the names of colors; made when the first one is read. */
let painter: OffscreenCanvasRenderingContext2D | undefined;

/** Any color of CSS as "#RRGGBB"; nothing for a transparent one. */
export function hexColor(color: string | undefined): string | undefined {
  if (!color || color === 'transparent' || color === 'inherit' || color === 'windowtext') return undefined;
  painter ??= new OffscreenCanvas(1, 1).getContext('2d')!;
  painter.fillStyle = '#000000';
  painter.fillStyle = color;
  const solid = painter.fillStyle;
  return /^#[\da-f]{6}$/i.test(solid) ? solid.toUpperCase() : undefined;
}
