// Draws slides that stand aslant in space, strip by strip.
import { type Face, sizeAt } from './space.ts';

type Still = HTMLCanvasElement | OffscreenCanvas;
type Context = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

/** Pixels of the screen. */
const stripSize = 6;

export function paintFaces(
  context: Context,
  faces: readonly Face[],
  slides: { readonly old: Still | undefined; readonly next: Still },
): void {
  const { width, height } = context.canvas;
  for (const face of faces) {
    const still = slides[face.of];
    if (!still) continue;
    context.save();
    context.globalAlpha = face.opacity ?? 1;
    // A lying face is an upright one whose screen is turned.
    const [along, across] = face.isUpright ? [width, height] : [height, width];
    const isFlat = face.from[1] === face.to[1];
    const seen = Math.abs(placeAt(face, 1).beside - placeAt(face, 0).beside) * along;
    const count = isFlat ? 1 : Math.max(1, Math.ceil(seen / stripSize));
    const [first, last] = face.part ?? [0, 1];
    for (let strip = 0; strip < count; strip++) {
      const [start, end] = [strip / count, (strip + 1) / count].map(at => placeAt(face, at)) as [
        Place,
        Place,
      ];
      const from = (0.5 + start.beside) * along;
      const size = (end.beside - start.beside) * along;
      // Seen from behind it shows nothing.
      if (size <= 0) continue;
      const high = ((start.size + end.size) / 2) * across;
      const [source, sourceSize] = [first + ((last - first) * strip) / count, (last - first) / count];
      // Strips lie a little over each other, so that nothing shines through between them.
      const over = isFlat ? 0 : 0.7;
      const [at, length] = [source * along, sourceSize * along];
      const edge = (across - high) / 2;
      if (face.isUpright) context.drawImage(still, at, 0, length, height, from, edge, size + over, high);
      else context.drawImage(still, 0, at, width, length, edge, from, high, size + over);
      if (!face.shade) continue;
      context.fillStyle = face.shade > 0 ? '#fff' : '#000';
      context.globalAlpha = Math.abs(face.shade) * (face.opacity ?? 1);
      if (face.isUpright) context.fillRect(from, edge, size + over, high);
      else context.fillRect(edge, from, high, size + over);
      context.globalAlpha = face.opacity ?? 1;
    }
    context.restore();
  }
}

interface Place {
  readonly beside: number;
  readonly size: number;
}

/** Where a place of the face is on the screen, from 0 at its first edge to 1. */
function placeAt({ from, to }: Face, at: number): Place {
  const size = sizeAt(from[1] + (to[1] - from[1]) * at);
  return { beside: (from[0] + (to[0] - from[0]) * at) * size, size };
}

/** Its corners in shares of the screen, around it. */
export function cornersOf(face: Face): readonly (readonly [x: number, y: number])[] {
  const [start, end] = [placeAt(face, 0), placeAt(face, 1)];
  const edge = ({ beside, size }: Place) =>
    [-size / 2, size / 2].map(across => [0.5 + beside, 0.5 + across] as const);
  const corners = [...edge(start), ...edge(end).reverse()];
  return face.isUpright ? corners : corners.map(([x, y]) => [y, x]);
}
