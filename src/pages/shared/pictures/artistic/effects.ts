// Artistic effects of pictures: each tells the channels of a pixel by the layers that the picture is mixed of.
import { tr } from '#types/tr.ts';
import { Layers, lightOf, type Pixels } from './layers.ts';

/** One channel of the pixel at (x, y), whose bytes begin at `at`. */
type Shade = (at: number, channel: number, x: number, y: number) => number;

export interface ArtisticEffect {
  readonly id: string;
  readonly label: string;
  /**
   * Runs once for a picture: it gets the layers and lengths, and returns the function that then
   * runs for three channels of each pixel, so costly work belongs in the outer part. Shades may
   * leave the range of 0 to 255.
   */
  readonly shade: (layers: Layers) => Shade;
}

const mix = (one: number, other: number, share: number) => one + (other - one) * share;
/**
 * Rounds to one of steps + 1 even levels, black and white among them: with 3 steps, 100 lies 1.18
 * steps up, rounds to 1 and gives 85.
 */
const stepped = (value: number, steps: number) => (Math.round((value / 255) * steps) / steps) * 255;
/**
 * Multiplies what both lack of white, so for values from 0 to 255 the result is never darker than
 * either: 200 and 60 give about 213.
 */
const screened = (one: number, other: number) => 255 - ((255 - one) * (255 - other)) / 255;

/** From −1 to 1, always the same for a place. */
function grain(x: number, y: number): number {
  // The fraction of a large, fast-changing number looks random but needs no state. Subtracting the
  // floor keeps it at 0 or above for negative values, too.
  const value = Math.sin(x * 12.9898 + y * 78.233) * 43_758.5453;
  return 2 * (value - Math.floor(value)) - 1;
}

/** From −1 to 1 and back over `length` pixels. */
const wave = (at: number, length: number) => Math.sin((at / length) * 2 * Math.PI);

/** Lines where a picture is darker than what surrounds it, on white paper. */
function drawnLines(layers: Layers): (at: number) => number {
  const { data } = layers.source;
  const around = layers.soft(0.015);
  // Even areas come out white unless they are almost black, since their ratio is 1. Squaring
  // deepens the rest: a pixel at 0.9 of its surroundings gives about 207. The 1 keeps black
  // surroundings from dividing by zero.
  return at => Math.min(255, 255 * (lightOf(data, at) / Math.max(1, lightOf(around, at))) ** 2);
}

/** Where the middle of a pixel's cell lies. */
const cellOf = (at: number, size: number, most: number) =>
  Math.min(most - 1, Math.floor(at / size) * size + (size >> 1));

export const artisticEffects: readonly ArtisticEffect[] = [
  {
    id: 'pencilGrayscale',
    label: tr('Pencil Grayscale'),
    shade: layers => {
      const lines = drawnLines(layers);
      const { data } = layers.source;
      return (at, _channel, x, y) => mix(lines(at), lightOf(data, at), 0.35) + 10 * grain(x, y);
    },
  },
  {
    id: 'pencilSketch',
    label: tr('Pencil Sketch'),
    shade: layers => {
      const lines = drawnLines(layers);
      const { data } = layers.source;
      // The 2 keeps the period at three pixels or more: at one or two, the sine is zero at each
      // whole pixel, and the stripes would vanish.
      const length = layers.length(0.012) + 2;
      return (at, _channel, x, y) => {
        // The darker the place, the wider the strokes: at light 0 the wave has to pass only −0.6,
        // at 128 it has to pass 0.4, and from 205 on nothing is hatched.
        const isHatched = wave(x + y, length) > lightOf(data, at) / 128 - 0.6;
        return lines(at) - (isHatched ? 60 : 0);
      };
    },
  },
  {
    id: 'lineDrawing',
    label: tr('Line Drawing'),
    shade: layers => {
      const lines = drawnLines(layers);
      const painted = layers.painted(0.01);
      return (at, channel) => Math.min(lines(at), mix(painted[at + channel]!, 255, 0.4));
    },
  },
  {
    id: 'chalkSketch',
    label: tr('Chalk Sketch'),
    shade: layers => {
      const edges = layers.edges();
      const soft = layers.soft(0.02);
      return (at, _channel, x, y) =>
        mix(200, lightOf(soft, at), 0.5) - 1.5 * edges[at / 4]! + 25 * grain(x, y);
    },
  },
  {
    id: 'photocopy',
    label: tr('Photocopy'),
    shade: layers => {
      const lines = drawnLines(layers);
      const { data } = layers.source;
      // Steep contrast: lines at 175 or below turn black, at 239 or above white. Flat dark areas
      // have hardly any lines, so light below 50 is pulled down by 255 on its own.
      return at => 4 * (lines(at) - 190) + (lightOf(data, at) < 50 ? -255 : 0) + 60;
    },
  },
  {
    id: 'marker',
    label: tr('Marker ¦to draw with'),
    shade: layers => {
      const painted = layers.painted(0.02);
      const length = layers.length(0.03) + 2;
      // The grain of column 0 is one value for a whole row, so the stripes shift row by row, by up
      // to six pixels.
      return (at, channel, x, y) =>
        stepped(painted[at + channel]!, 6) + 12 * wave(x - y + 6 * grain(0, y), length);
    },
  },
  {
    id: 'paintBrush',
    label: tr('Paint Brush'),
    shade: layers => {
      const painted = layers.painted(0.025);
      return (at, channel) => painted[at + channel]!;
    },
  },
  {
    id: 'paintStrokes',
    label: tr('Paint Strokes'),
    shade: layers => {
      const painted = layers.painted(0.04);
      const length = layers.length(0.02) + 2;
      return (at, channel, x, y) => painted[at + channel]! + 10 * wave(x + 2 * y, length);
    },
  },
  {
    id: 'watercolor',
    label: tr('Watercolor Sponge'),
    shade: layers => {
      const painted = layers.painted(0.03);
      const edges = layers.edges();
      return (at, channel, x, y) =>
        mix(painted[at + channel]!, 255, 0.2) - 0.3 * edges[at / 4]! + 8 * grain(x >> 2, y >> 2);
    },
  },
  {
    id: 'pastels',
    label: tr('Pastels Smooth'),
    shade: layers => {
      const soft = layers.soft(0.01);
      const painted = layers.painted(0.02);
      return (at, channel) => mix(screened(soft[at + channel]!, 60), painted[at + channel]!, 0.4);
    },
  },
  {
    id: 'cutout',
    label: tr('Cutout'),
    shade: layers => {
      const painted = layers.painted(0.03);
      return (at, channel) => stepped(painted[at + channel]!, 3);
    },
  },
  {
    id: 'blur',
    label: tr('Blur'),
    shade: layers => {
      const soft = layers.soft(0.02);
      return (at, channel) => soft[at + channel]!;
    },
  },
  {
    id: 'glowDiffused',
    label: tr('Glow Diffused'),
    shade: layers => {
      const { data } = layers.source;
      const soft = layers.soft(0.03);
      return (at, channel) => screened(data[at + channel]!, 0.6 * soft[at + channel]!);
    },
  },
  {
    id: 'glowEdges',
    label: tr('Glow Edges'),
    shade: layers => {
      const { data } = layers.source;
      const edges = layers.edges();
      // The 60 lets edges glow in black places, too, and 315 is 255 + 60, so white gets three
      // times the edge.
      return (at, channel) => (3 * edges[at / 4]! * (data[at + channel]! + 60)) / 315;
    },
  },
  {
    id: 'filmGrain',
    label: tr('Film Grain'),
    shade: layers => {
      const { data } = layers.source;
      return (at, channel, x, y) => data[at + channel]! + 40 * grain(x, y);
    },
  },
  {
    id: 'lightScreen',
    label: tr('Light Screen'),
    shade: layers => {
      const { data } = layers.source;
      const length = layers.length(0.015) + 3;
      return (at, channel, x, y) => data[at + channel]! + 45 * wave(x, length) * wave(y, length);
    },
  },
  {
    id: 'mosaic',
    label: tr('Mosaic Bubbles'),
    shade: layers => {
      const { width, height } = layers.source;
      const size = layers.length(0.03) + 2;
      const soft = layers.soft(0.015);
      return (_at, channel, x, y) => {
        const [across, down] = [cellOf(x, size, width), cellOf(y, size, height)];
        const away = Math.hypot(x - across, y - down) / size;
        // The color comes from the cell's middle alone, so only the light varies within a cell: 14
        // brighter in the middle, unchanged at 0.35 of the size away, darker toward the corners.
        return soft[(down * width + across) * 4 + channel]! + 40 * (0.35 - away);
      };
    },
  },
  {
    id: 'glass',
    label: tr('Glass'),
    shade: layers => {
      const { data, width, height } = layers.source;
      const size = layers.length(0.02) + 2;
      // Shifted places are fractions and may lie outside the picture. Rounding makes them usable
      // as indexes, and clamping repeats the border instead of reading from a neighboring row or
      // past the end.
      const within = (at: number, most: number) => Math.min(most - 1, Math.max(0, Math.round(at)));
      return (_at, channel, x, y) => {
        const [across, down] = [x + size * wave(y, 3 * size), y + size * wave(x, 3 * size)];
        return data[(within(down, height) * width + within(across, width)) * 4 + channel]!;
      };
    },
  },
  {
    id: 'cement',
    label: tr('Cement'),
    shade: layers => {
      const painted = layers.painted(0.01);
      // Two grains in blocks of two pixels, their grids one pixel apart: where x and y are both
      // even they read the same value and nearly cancel, elsewhere they can differ, which roughens
      // the surface.
      return (at, channel, x, y) =>
        mix(painted[at + channel]!, lightOf(painted, at), 0.3) +
        18 * grain(x >> 1, y >> 1) -
        14 * grain((x + 1) >> 1, (y + 1) >> 1);
    },
  },
  {
    id: 'texturizer',
    label: tr('Texturizer'),
    shade: layers => {
      const { data } = layers.source;
      const length = layers.length(0.01) + 3;
      return (at, channel, x, y) => data[at + channel]! + 14 * (wave(x, length) - wave(y, length));
    },
  },
  {
    id: 'crisscross',
    label: tr('Crisscross Etching'),
    shade: layers => {
      const { data } = layers.source;
      const length = layers.length(0.012) + 2;
      return (at, channel, x, y) => {
        const ink = Math.max(wave(x + y, length), wave(x - y, length));
        // Strokes run along both diagonals, and the stronger wave counts. From light 188 on
        // nothing is etched, so bright places only get the 30.
        return data[at + channel]! + (ink * 128 > lightOf(data, at) - 60 ? -70 : 30);
      };
    },
  },
  {
    id: 'plasticWrap',
    label: tr('Plastic Wrap'),
    shade: layers => {
      const painted = layers.painted(0.015);
      const edges = layers.edges();
      return (at, channel) => screened(painted[at + channel]!, Math.min(255, 1.2 * edges[at / 4]!));
    },
  },
];

/** The picture with the effect; what is see-through stays so. */
export function withEffect(source: Pixels, { shade }: ArtisticEffect): Uint8ClampedArray {
  const { data, width, height } = source;
  const result = new Uint8ClampedArray(data.length);
  const shadeAt = shade(new Layers(source));
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at += 4) {
      // The clamped array rounds each shade and cuts it to 0 to 255. The result is an array of its
      // own because effects such as glass read other pixels of the source, which must still be
      // unchanged.
      for (let channel = 0; channel < 3; channel++) result[at + channel] = shadeAt(at, channel, x, y);
      result[at + 3] = data[at + 3]!;
    }
  }
  return result;
}
