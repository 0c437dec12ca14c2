// What artistic effects are mixed of: a picture out of focus, in strokes of a brush, and as its edges.

/** Four bytes a pixel, row by row. */
export interface Pixels {
  readonly data: Uint8ClampedArray;
  readonly width: number;
  readonly height: number;
}

export const lightOf = (data: Uint8ClampedArray, at: number): number =>
  0.299 * data[at]! + 0.587 * data[at + 1]! + 0.114 * data[at + 2]!;

/** The same picture in other states, each made when first asked for. Sizes are shares of its shorter side. */
export class Layers {
  readonly source: Pixels;
  readonly #soft = new Map<number, Uint8ClampedArray>();
  readonly #painted = new Map<number, Uint8ClampedArray>();
  #edges: Uint8ClampedArray | undefined;

  constructor(source: Pixels) {
    this.source = source;
  }

  /** In pixels; at least one. */
  length(share: number): number {
    return Math.max(1, Math.round(share * Math.min(this.source.width, this.source.height)));
  }

  soft(share: number): Uint8ClampedArray {
    return this.#known(this.#soft, share, () => blurred(this.source, this.length(share)));
  }

  /** Each pixel takes the mean of its most even neighborhood, which leaves flat strokes with sharp ends. */
  painted(share: number): Uint8ClampedArray {
    return this.#known(this.#painted, share, () => strokes(this.source, this.length(share)));
  }

  /** How much the light changes at each pixel, one byte for each. */
  edges(): Uint8ClampedArray {
    this.#edges ??= edgesOf({ ...this.source, data: this.soft(0.002) });
    return this.#edges;
  }

  #known(map: Map<number, Uint8ClampedArray>, share: number, make: () => Uint8ClampedArray) {
    const known = map.get(share) ?? make();
    map.set(share, known);
    return known;
  }
}

/** The mean of all pixels within `radius`, along both axes one after the other. */
function blurred({ data, width, height }: Pixels, radius: number): Uint8ClampedArray {
  const rows = new Uint8ClampedArray(data.length);
  const both = new Uint8ClampedArray(data.length);
  for (let y = 0; y < height; y++) blurLine(data, rows, y * width * 4, 4, width, radius);
  for (let x = 0; x < width; x++) blurLine(rows, both, x * 4, width * 4, height, radius);
  return both;
}

function blurLine(
  from: Uint8ClampedArray,
  to: Uint8ClampedArray,
  start: number,
  step: number,
  count: number,
  radius: number,
): void {
  const within = (at: number) => start + Math.min(count - 1, Math.max(0, at)) * step;
  for (let channel = 0; channel < 4; channel++) {
    let sum = 0;
    for (let at = -radius; at <= radius; at++) sum += from[within(at) + channel]!;
    for (let at = 0; at < count; at++) {
      to[start + at * step + channel] = sum / (2 * radius + 1);
      sum += from[within(at + radius + 1) + channel]! - from[within(at - radius) + channel]!;
    }
  }
}

function strokes(picture: Pixels, radius: number): Uint8ClampedArray {
  const { data, width, height } = picture;
  const half = Math.max(1, Math.round(radius / 2));
  const means = blurred(picture, half);
  // How far each pixel is from the mean around it, spread likewise: small where all are alike.
  const spread = new Uint8ClampedArray(data.length);
  for (let at = 0; at < data.length; at += 4) {
    spread[at] = 4 * Math.abs(lightOf(data, at) - lightOf(means, at));
  }
  const uneven = blurred({ data: spread, width, height }, half);
  const result = new Uint8ClampedArray(data.length);
  for (let y = 0; y < height; y++) {
    const [above, below] = [Math.max(0, y - half) * width, Math.min(height - 1, y + half) * width];
    for (let x = 0; x < width; x++) {
      const [left, right] = [Math.max(0, x - half), Math.min(width - 1, x + half)];
      let best = (above + left) * 4;
      for (const other of [(above + right) * 4, (below + left) * 4, (below + right) * 4]) {
        if (uneven[other]! < uneven[best]!) best = other;
      }
      const at = (y * width + x) * 4;
      for (let channel = 0; channel < 3; channel++) result[at + channel] = means[best + channel]!;
      result[at + 3] = data[at + 3]!;
    }
  }
  return result;
}

function edgesOf({ data, width, height }: Pixels): Uint8ClampedArray {
  const edges = new Uint8ClampedArray(width * height);
  for (let y = 0; y < height; y++) {
    const [above, below] = [Math.max(0, y - 1) * width, Math.min(height - 1, y + 1) * width];
    for (let x = 0; x < width; x++) {
      const [left, right] = [Math.max(0, x - 1), Math.min(width - 1, x + 1)];
      const across = lightOf(data, (y * width + right) * 4) - lightOf(data, (y * width + left) * 4);
      const down = lightOf(data, (below + x) * 4) - lightOf(data, (above + x) * 4);
      edges[y * width + x] = 2 * Math.hypot(across, down);
    }
  }
  return edges;
}
