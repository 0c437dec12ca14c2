// The wavy line below a misspelt word.

const step = 1.5;
const depth = 1.2;

/** From `x` on, with its middle at `y`; lengths as the canvas counts them. */
export function paintWave(
  context: CanvasRenderingContext2D,
  { x, y, width }: { readonly x: number; readonly y: number; readonly width: number },
  color: string,
): void {
  context.strokeStyle = color;
  context.lineWidth = 0.7;
  context.beginPath();
  context.moveTo(x, y);
  for (let at = step, isUp = true; at <= width; at += step, isUp = !isUp)
    context.lineTo(x + at, y + (isUp ? -depth / 2 : depth / 2));
  context.stroke();
}
