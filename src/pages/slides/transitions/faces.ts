// Slides that turn and move in space, as seen from in front: each is a face between two upright or two lying edges.
import type { SlideTransition } from '#pptx/deck-model/slide.ts';
import { sheets } from './sheets.ts';
import { type Edge, type Face, flat, quarter, type Scene, turned } from './space.ts';

const left: Edge = [-0.5, 0];
const right: Edge = [0.5, 0];

/** Both slides are sides of a cube, seen from outside or from within. */
const cube: Scene = (at, { isInverted }) => {
  const depth = isInverted === '1' || isInverted === 'true' ? -1 : 1;
  const middle: Edge = [0, depth / 2];
  // It steps back, so that its edge doesn't come out of the screen.
  const back = depth > 0 ? 0.5 * Math.sin(at * Math.PI) : 0;
  const turn = (edge: Edge): Edge => {
    const [beside, behind] = turned(edge, -depth * at * quarter, middle);
    return [beside, behind + back];
  };
  return [
    { of: 'old', from: turn(left), to: turn(right) },
    { of: 'next', from: turn(right), to: turn([0.5, depth]) },
  ];
};

/** Both are sides of one card. */
const flip: Scene = at => {
  const angle = at < 0.5 ? at * Math.PI : (at - 1) * Math.PI;
  const turn = (edge: Edge) => turned(edge, -angle, [0, 0]);
  return [{ of: at < 0.5 ? 'old' : 'next', from: turn(left), to: turn(right) }];
};

/** They pass by in a row; `tilt` says how they stand there, in degrees. */
const row =
  (tilt: number, back: number): Scene =>
  at => {
    const away = Math.sin(at * Math.PI);
    const placed = (x: number) => {
      const angle = (tilt * away * Math.PI) / 180;
      const edge = (side: Edge): Edge => {
        const [dx, dz] = turned(side, angle, [0, 0]);
        return [x + dx, dz + back * away];
      };
      return { from: edge(left), to: edge(right) };
    };
    return [
      { of: 'old', ...placed(-1.1 * at) },
      { of: 'next', ...placed(1.1 * (1 - at)) },
    ];
  };

/** The halves of a slide, each turned around its outer edge. */
const leaves = (of: Face['of'], angle: number): ReturnType<Scene> => [
  { of, from: left, to: turned([0, 0], angle, left), part: [0, 0.5] },
  { of, from: turned([0, 0], -angle, right), to: right, part: [0.5, 1] },
];

const doors: Scene = at => [
  { of: 'next', ...flat(0.7 + 0.3 * at), opacity: at },
  ...leaves('old', at * quarter),
];

const windows: Scene = at => [
  { of: 'old', ...flat(1 - 0.3 * at), opacity: 1 - at },
  ...leaves('next', (1 - at) * quarter),
];

/** One slide flies past while the other one comes after it. */
const flight =
  (far: number): Scene =>
  (at, { dir }) => {
    const isIn = dir === 'in';
    const leaving = { of: 'old', ...flat(isIn ? 1 + far * at : 1 - 0.8 * at), opacity: 1 - at } as const;
    const coming = {
      of: 'next',
      ...flat(isIn ? 0.2 + 0.8 * at : 1 + far * (1 - at)),
      opacity: at,
    } as const;
    return isIn ? [coming, leaving] : [leaving, coming];
  };

/** The next slide comes out of the middle, in front of the old one. */
const headline: Scene = at => [
  { of: 'old', ...flat(1) },
  { of: 'next', ...flat(0.05 + 0.95 * at) },
];

/** They change places: one goes behind the other. */
const swap: Scene = at => {
  const aside = 0.6 * Math.sin(at * Math.PI);
  const old = { of: 'old', ...flat(1 - 0.4 * at, -aside) } as const;
  const next = { of: 'next', ...flat(0.6 + 0.4 * at, aside) } as const;
  return at < 0.5 ? [next, old] : [old, next];
};

const slowly: Scene = at => [
  { of: 'old', ...flat(1, -0.1 * at), opacity: Math.max(0, 1 - 2 * at) },
  { of: 'next', ...flat(1, 0.1 * (1 - at)), opacity: Math.max(0, 2 * at - 1) },
];

const scenes: Readonly<Record<string, Scene>> = {
  prism: cube,
  flip,
  gallery: row(-35, 0.4),
  conveyor: row(20, 0.2),
  doors,
  window: windows,
  warp: flight(1),
  flythrough: flight(4),
  switch: swap,
  reveal: slowly,
  newsflash: headline,
  ...sheets,
};

/** The faces of a transition from back to front; nothing for one that plays on the screen's plane. */
export function facesOf(
  kind: string,
  options: SlideTransition['options'],
  at: number,
): readonly Face[] | undefined {
  if (!Object.hasOwn(scenes, kind)) return undefined;
  const { dir = '', invX = '' } = options;
  const isUpright = !/^(u|d|horz)$/.test(dir);
  const mirrored = ([beside, behind]: Edge): Edge => [-beside, behind];
  return scenes[kind]!(at, options).map(face => {
    if (dir !== 'r' && dir !== 'd' && !/^(1|true)$/.test(invX)) return { isUpright, ...face };
    const { part } = face;
    return {
      isUpright,
      ...face,
      from: mirrored(face.to),
      to: mirrored(face.from),
      ...(part && { part: [1 - part[1], 1 - part[0]] }),
    };
  });
}
