// One moment of a transition: which of the new slide can be seen, and where both slides stand. Effects that aren't here
// fade.
import type { SlideTransition } from '#pptx/deck-model/slide.ts';
import { wholeOptions } from './catalog.ts';
import { facesOf } from './faces.ts';
import type { Face } from './space.ts';

type Rect = readonly [x: number, y: number, width: number, height: number];

/** Lengths are shares of the slide's width and height. */
export interface TransitionFrame {
  /** How far the old and the new slide stand from their place. */
  readonly old: readonly [x: number, y: number];
  readonly next: readonly [x: number, y: number];
  /** How much of the new slide shines through, from 0 to 1. */
  readonly opacity: number;
  /** How much black, or white, lies over everything. */
  readonly black: number;
  readonly white?: number;
  /** The slides turn in space; then nothing else counts. */
  readonly faces?: readonly Face[];
  /** The old slide lies above the new one. */
  readonly oldOnTop?: true;
  /** The parts of the new slide that are there; all of it without them. */
  readonly shown?: readonly Shown[];
}

export type Shown =
  | { readonly rect: Rect }
  /** Corners; of a hole everything around it is there. */
  | { readonly corners: readonly (readonly [x: number, y: number])[]; readonly isHole?: true }
  /** A circle around the middle; of a radius as a share of the way to the corners. */
  | { readonly radius: number; readonly isHole?: true }
  /** A slice around the middle, in turns from the top. */
  | { readonly slice: readonly [from: number, to: number] };

const still: TransitionFrame = { old: [0, 0], next: [0, 0], opacity: 1, black: 0 };

/** From where to where a direction leads: `l` comes from the right and goes left. */
function heading(dir = 'l'): readonly [number, number] {
  const x = dir.includes('l') ? -1 : dir.includes('r') ? 1 : 0;
  const y = dir.includes('u') ? -1 : dir.includes('d') ? 1 : 0;
  return [x, y];
}

const times = ([x, y]: readonly [number, number], by: number) => [x * by, y * by] as const;
const rects = (all: readonly Rect[]): TransitionFrame => ({ ...still, shown: all.map(rect => ({ rect })) });

/** The same order each time, so that a frame can be drawn again. */
function scattered(count: number, at: number): readonly number[] {
  const order = Array.from({ length: count }, (_, index) => index).sort(
    (a, b) => ((a * 7919 + 13) % 1009) - ((b * 7919 + 13) % 1009) || a - b,
  );
  return order.slice(0, Math.round(count * at));
}

/** Strips across or along the slide, each with what `part` says of it from 0 to 1. */
function strips(
  count: number,
  isUpright: boolean,
  part: (index: number) => readonly [number, number],
): Rect[] {
  return Array.from({ length: count }, (_, index) => {
    const [from, size] = part(index);
    return isUpright
      ? [(index + from) / count, 0, size / count, 1]
      : [0, (index + from) / count, 1, size / count];
  });
}

/** Small forms of the new slide, which come in the order of a direction, and within it as by chance. */
function swept(at: number, [x, y]: readonly [number, number], form: (column: number, row: number) => Shown) {
  const [columns, rows] = [24, 14];
  const chance = (index: number) => ((index * 7919 + 13) % 1009) / 1009;
  const shown = Array.from({ length: columns * rows }, (_, index): Shown | undefined => {
    const [column, row] = [index % columns, Math.floor(index / columns)];
    const way = x > 0 ? column / columns : x < 0 ? 1 - column / columns : row / rows;
    return 0.6 * (y < 0 ? 1 - way : way) + 0.4 * chance(index) < at ? form(column, row) : undefined;
  });
  return { ...still, shown: shown.filter(each => each !== undefined) };
}

const tile = (column: number, row: number): Shown => ({
  rect: [column / 24, row / 14, 1 / 24, 1 / 14],
});

/** Rows of six-sided cells, every other one moved by half a cell. */
const cell = (column: number, row: number): Shown => {
  const [middleX, middleY] = [(column + (row % 2 ? 1 : 0.5)) / 24, (row + 0.5) / 14];
  const [side, half] = [1 / 48, 1 / 28];
  const corners = [
    [0, -1.34],
    [1, -0.67],
    [1, 0.67],
    [0, 1.34],
    [-1, 0.67],
    [-1, -0.67],
  ].map(([x, y]) => [middleX + x! * side, middleY + y! * half] as const);
  return { corners };
};

/** Splinters of a pane that was hit in its middle: those near it fall first. */
const shards = Array.from({ length: 12 * 8 }, (_, index) => {
  const chance = (seed: number) => (((index + seed) * 7919 + seed * 104_729) % 1009) / 1009;
  const [column, row] = [index % 12, Math.floor(index / 12)];
  const corner = (x: number, y: number) => {
    // Neighbors share their corners.
    const [moveX, moveY] = [Math.sin(7 * x + 13 * y), Math.cos(11 * x + 5 * y)];
    const isEdge = { x: x % 12 === 0, y: y % 8 === 0 };
    return [(x + (isEdge.x ? 0 : 0.4 * moveX)) / 12, (y + (isEdge.y ? 0 : 0.4 * moveY)) / 8] as const;
  };
  const [a, b, c, d] = [
    corner(column, row),
    corner(column + 1, row),
    corner(column + 1, row + 1),
    corner(column, row + 1),
  ];
  const far = Math.hypot((column + 0.5) / 12 - 0.5, (row + 0.5) / 8 - 0.5) / Math.SQRT1_2;
  return [
    { corners: [a, b, c], late: 0.75 * far + 0.25 * chance(1) },
    { corners: [a, c, d], late: 0.75 * far + 0.25 * chance(2) },
  ];
}).flat();

type Frame = (at: number, options: SlideTransition['options']) => TransitionFrame;

const throughBlack: Frame = at => ({
  ...still,
  opacity: at < 0.5 ? 0 : 1,
  black: 1 - Math.abs(2 * at - 1),
});

const frames: Readonly<Record<string, Frame>> = {
  fade: (at, options) => (isOn(options.thruBlk) ? throughBlack(at, options) : { ...still, opacity: at }),
  cut: (at, { thruBlk }) => ({ ...still, opacity: at < 1 ? 0 : 1, black: isOn(thruBlk) && at < 1 ? 1 : 0 }),
  push: (at, { dir }) => ({ ...still, old: times(heading(dir), at), next: times(heading(dir), at - 1) }),
  cover: (at, { dir }) => ({ ...still, next: times(heading(dir), at - 1) }),
  pull: (at, { dir }) => ({ ...still, old: times(heading(dir), at), oldOnTop: true }),
  wipe(at, { dir }) {
    const [x, y] = heading(dir);
    return rects([[x < 0 ? 1 - at : 0, y < 0 ? 1 - at : 0, x ? at : 1, y ? at : 1]]);
  },
  split(at, { dir, orient }) {
    const half = at / 2;
    const isUpright = orient === 'vert';
    const spans =
      dir === 'in'
        ? [
            [0, half],
            [1 - half, half],
          ]
        : [[0.5 - half, at]];
    return rects(spans.map(([from, size]) => (isUpright ? [from!, 0, size!, 1] : [0, from!, 1, size!])));
  },
  circle: at => ({ ...still, shown: [{ radius: at }] }),
  diamond: at => ({
    ...still,
    shown: [
      {
        corners: [
          [0.5, 0.5 - at],
          [0.5 + at, 0.5],
          [0.5, 0.5 + at],
          [0.5 - at, 0.5],
        ],
      },
    ],
  }),
  plus: at =>
    rects([
      [0.5 - at / 2, 0, at, 1],
      [0, 0.5 - at / 2, 1, at],
    ]),
  zoom(at, { dir }) {
    const edge = at / 2;
    if (dir !== 'in') return rects([[0.5 - edge, 0.5 - edge, at, at]]);
    const inner = 1 - at;
    return rects([
      [0, 0, 1, edge],
      [0, 1 - edge, 1, edge],
      [0, edge, edge, inner],
      [1 - edge, edge, edge, inner],
    ]);
  },
  blinds: (at, { dir }) => rects(strips(6, dir === 'vert', () => [0, at])),
  randomBar(at, { dir }) {
    const there = new Set(scattered(60, at));
    return rects(strips(60, dir === 'vert', index => [0, there.has(index) ? 1 : 0]));
  },
  comb(at, { dir }) {
    const isUpright = dir === 'vert';
    const size = 1 / 10;
    return rects(
      Array.from({ length: 10 }, (_, index): Rect => {
        const from = index % 2 ? 1 - at : 0;
        return isUpright ? [index * size, from, size, at] : [from, index * size, at, size];
      }),
    );
  },
  checker(at, { dir }) {
    const [columns, rows] = [8, 6];
    const isDown = dir === 'vert';
    const tiles = Array.from({ length: columns * rows }, (_, index): Rect => {
      const [x, y] = [index % columns, Math.floor(index / columns)];
      // Every other tile begins when its neighbors are done.
      const part = Math.max(0, Math.min(1, at * 2 - ((x + y) % 2)));
      return [x / columns, y / rows, (isDown ? 1 : part) / columns, (isDown ? part : 1) / rows];
    });
    return rects(tiles);
  },
  wheel(at, { spokes }) {
    const count = Math.max(1, Number(spokes) || 4);
    const slices = Array.from(
      { length: count },
      (_, index) => [index / count, (index + at) / count] as const,
    );
    return { ...still, shown: slices.map(slice => ({ slice })) };
  },
  wheelReverse(at, options) {
    const { shown = [] } = frames.wheel!(at, options);
    const mirrored = shown.flatMap(each =>
      'slice' in each ? [{ slice: [-each.slice[1], -each.slice[0]] as const }] : [],
    );
    return { ...still, shown: mirrored };
  },
  wedge: at => ({ ...still, shown: [{ slice: [-at / 2, at / 2] }] }),
  pan: (at, { dir }) => ({ ...still, old: times(heading(dir), at), next: times(heading(dir), at - 1) }),
  ferris(at, { dir }) {
    const [x] = heading(dir);
    const high = (turn: number) => 0.35 * (1 - Math.cos((turn * Math.PI) / 2));
    return { ...still, old: [x * at, high(at)], next: [x * (at - 1), high(1 - at)] };
  },
  flash: at => ({ ...still, opacity: at < 0.3 ? 0 : 1, white: at < 0.3 ? at / 0.3 : (1 - at) / 0.7 }),
  ripple: at => ({ ...still, shown: [{ radius: at }] }),
  glitter: (at, { dir }) => swept(at, heading(dir), tile),
  vortex: (at, { dir }) => swept(at, heading(dir), tile),
  honeycomb: at => swept(at, [1, 0], cell),
  fracture: at => ({ ...still, shown: shards.filter(({ late }) => late < at) }),
  shred: (at, { pattern }) => {
    if (pattern === 'rectangle')
      return rects(
        scattered(96, at).map(index => [(index % 12) / 12, Math.floor(index / 12) / 8, 1 / 12, 1 / 8]),
      );
    const there = new Set(scattered(24, at));
    return rects(strips(24, true, index => [0, there.has(index) ? 1 : 0]));
  },
  /** Stairs that come from a corner: each row is a little behind the one before. */
  strips(at, { dir }) {
    const [x, y] = heading(dir);
    const count = 16;
    return rects(
      strips(count, false, () => [0, 1]).map(([, top, , height], index) => {
        const late = (y < 0 ? count - 1 - index : index) / count;
        const width = Math.max(0, Math.min(1, 2 * at - late));
        return [x < 0 ? 1 - width : 0, top, width, height];
      }),
    );
  },
  dissolve: at =>
    rects(
      scattered(32 * 18, at).map(index => [(index % 32) / 32, Math.floor(index / 32) / 18, 1 / 32, 1 / 18]),
    ),
};

const isOn = (flag: string | undefined) => flag === '1' || flag === 'true';

/** How a transition looks when `at`, from 0 to 1, of its time has passed. */
export function transitionFrame({ kind, options }: SlideTransition, at: number): TransitionFrame {
  const whole = wholeOptions(kind, options);
  const faces = facesOf(kind, whole, at);
  if (faces) return { ...still, faces };
  const frame = Object.hasOwn(frames, kind) ? frames[kind]! : frames.fade!;
  return frame(at, whole);
}
