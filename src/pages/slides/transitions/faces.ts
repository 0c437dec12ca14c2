// Slides that turn and move in space, as seen from in front: each is a face between two upright or two lying edges.
import type { SlideTransition } from '#pptx/deck-model/slide.ts';

/** Where an edge is: beside the middle of the screen, and behind it; lengths are shares of the slide. */
type Edge = readonly [beside: number, behind: number];

export interface Face {
  readonly of: 'old' | 'next';
  /** Its edges stand upright and go from left to right; lying ones go from the top down. */
  readonly isUpright: boolean;
  readonly from: Edge;
  readonly to: Edge;
  /** Which part of the slide it shows, between these edges. */
  readonly part?: readonly [from: number, to: number];
  /** 1 without it. */
  readonly opacity?: number;
}

/** From where the slides are looked at, in shares of their width. */
const distance = 2;

/** How large things are that lie so far behind the screen. */
export const sizeAt = (behind: number): number => distance / Math.max(0.1, distance + behind);

const behindFor = (size: number) => distance / size - distance;

const turned = ([x, z]: Edge, angle: number, [aroundX, aroundZ]: Edge): Edge => {
  const [dx, dz] = [x - aroundX, z - aroundZ];
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return [aroundX + dx * cos - dz * sin, aroundZ + dx * sin + dz * cos];
};

/** What comes from the right; other directions are the same, mirrored or lying. */
type Scene = (at: number, options: SlideTransition['options']) => readonly Omit<Face, 'isUpright'>[];

const [left, right]: readonly Edge[] = [
  [-0.5, 0],
  [0.5, 0],
];
const quarter = Math.PI / 2;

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
    { of: 'old', from: turn(left!), to: turn(right!) },
    { of: 'next', from: turn(right!), to: turn([0.5, depth]) },
  ];
};

/** Both are sides of one card. */
const flip: Scene = at => {
  const angle = at < 0.5 ? at * Math.PI : (at - 1) * Math.PI;
  const turn = (edge: Edge) => turned(edge, -angle, [0, 0]);
  return [{ of: at < 0.5 ? 'old' : 'next', from: turn(left!), to: turn(right!) }];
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
      return { from: edge(left!), to: edge(right!) };
    };
    return [
      { of: 'old', ...placed(-1.1 * at) },
      { of: 'next', ...placed(1.1 * (1 - at)) },
    ];
  };

const flat = (size: number, x = 0): Pick<Face, 'from' | 'to'> => {
  const behind = behindFor(size);
  return { from: [x - 0.5, behind], to: [x + 0.5, behind] };
};

/** The halves of a slide, each turned around its outer edge. */
const leaves = (of: Face['of'], angle: number): ReturnType<Scene> => [
  { of, from: left!, to: turned([0, 0], angle, left!), part: [0, 0.5] },
  { of, from: turned([0, 0], -angle, right!), to: right!, part: [0.5, 1] },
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
};

/** The faces of a transition from back to front; nothing for one that plays on the screen's plane. */
export function facesOf(
  kind: string,
  options: SlideTransition['options'],
  at: number,
): readonly Face[] | undefined {
  if (!Object.hasOwn(scenes, kind)) return undefined;
  const { dir = '' } = options;
  const isUpright = !/^(u|d|horz)$/.test(dir);
  const mirrored = ([beside, behind]: Edge): Edge => [-beside, behind];
  return scenes[kind]!(at, options).map(face => {
    if (dir !== 'r' && dir !== 'd') return { ...face, isUpright };
    const { part } = face;
    return {
      ...face,
      isUpright,
      from: mirrored(face.to),
      to: mirrored(face.from),
      ...(part && { part: [1 - part[1], 1 - part[0]] }),
    };
  });
}
