// From a point on bent text back to where it lies on the straight lines.
import type { PlacedLine, TextBend } from '#text/model/text-layout.ts';
import type { WarpPoint } from './curves.ts';

interface Straightened {
  readonly line: PlacedLine;
  /** In the body's plane. */
  readonly at: WarpPoint;
}

/** The place that shows nearest to the point. */
export function straightened(lines: readonly PlacedLine[], bend: TextBend, point: WarpPoint): Straightened {
  const found = lines.map(line => ({ line, ...nearest(line, bend, point) }));
  return found.reduce((best, each) => (each.error < best.error ? each : best));
}

interface Guess {
  readonly at: WarpPoint;
  readonly error: number;
}

/** The best of some places all over the line, brought nearer step by step. */
function nearest(placed: PlacedLine, bend: TextBend, [toX, toY]: WarpPoint): Guess {
  const { line, x, y } = placed;
  const guess = (across: number, down: number): Guess => {
    const [shownX, shownY] = bend.at(placed, across, down);
    return { at: [across, down], error: Math.hypot(shownX - toX, shownY - toY) };
  };
  let best = guess(x + line.x, y + line.height / 2);
  for (let i = 0; i <= 32; i++) {
    for (const share of [0, 0.25, 0.5, 0.75, 1]) {
      const next = guess(x + line.x + (line.width * i) / 32, y + line.height * share);
      if (next.error < best.error) best = next;
    }
  }
  const step = line.height / 1000;
  for (let round = 0; round < 20 && best.error > 1e-3; round++) {
    const [across, down] = best.at;
    const here = bend.at(placed, across, down);
    const [right, below] = [bend.at(placed, across + step, down), bend.at(placed, across, down + step)];
    const [a, b] = [(right[0] - here[0]) / step, (right[1] - here[1]) / step];
    const [c, d] = [(below[0] - here[0]) / step, (below[1] - here[1]) / step];
    const determinant = a * d - b * c;
    if (Math.abs(determinant) < 1e-9) break;
    const [wantedX, wantedY] = [toX - here[0], toY - here[1]];
    const next = guess(
      across + (wantedX * d - wantedY * c) / determinant,
      down + (wantedY * a - wantedX * b) / determinant,
    );
    if (next.error >= best.error) break;
    best = next;
  }
  return best;
}
