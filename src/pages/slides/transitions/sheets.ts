// Slides that leave as paper or cloth does: bent, folded, crumpled or blown away. Each is cut into strips that stand aslant.
import { type Edge, flat, quarter, type Scene, type SceneFace, turned } from './space.ts';

const stripCount = 36;

/** A slide whose places from its left edge, 0, to its right one, 1, are where `place` says. */
function sheet(
  of: SceneFace['of'],
  place: (at: number) => Edge,
  [first, last]: readonly [number, number] = [0, 1],
  more: Partial<SceneFace> = {},
): SceneFace[] {
  const count = Math.round(stripCount * (last - first));
  const faces = Array.from({ length: count }, (_, index): SceneFace => {
    const part = [index, index + 1].map(each => first + ((last - first) * each) / count) as [number, number];
    const [from, to] = part.map(place) as [Edge, Edge];
    const slope = (to[1] - from[1]) * count;
    // Where it is bent back, one sees its other side, which is mostly white.
    return from[0] <= to[0]
      ? { of, part, from, to, shade: -Math.min(0.35, 0.15 * Math.abs(slope)), ...more }
      : { of, part, from: to, to: from, shade: 0.75 - Math.min(0.3, 0.1 * Math.abs(slope)), ...more };
  });
  return faces.sort((one, other) => other.from[1] + other.to[1] - (one.from[1] + one.to[1]));
}

const under = { of: 'next', ...flat(1) } as const;
const wave = (turns: number) => Math.sin(2 * Math.PI * turns);

/** It tips over backwards and lies on the ground. */
const fallOver: Scene = at => [
  { ...under, isUpright: false },
  {
    of: 'old',
    from: turned([-0.5, 0], -at * quarter, [0.5, 0]),
    to: [0.5, 0],
    opacity: Math.min(1, 8 * (1 - at)),
    isUpright: false,
  },
];

/** Drawn to one side in folds. */
const drape: Scene = at => [
  under,
  ...sheet('old', place => [
    -0.5 - 0.1 * at ** 4 + place * (1 - at),
    0.25 * Math.min(1, 3 * at) * wave(3 * place + at),
  ]),
];

const curtains: Scene = at => {
  const folded = (place: number): Edge => [
    -0.5 - 0.05 * at ** 4 + place * (1 - at),
    0.1 * Math.min(1, 3 * at) * wave(10 * place),
  ];
  const mirrored = (place: number): Edge => {
    const [beside, behind] = folded(1 - place);
    return [-beside, behind];
  };
  return [under, ...sheet('old', folded, [0, 0.5]), ...sheet('old', mirrored, [0.5, 1])];
};

const wind: Scene = at => [
  under,
  ...sheet('old', place => [
    place - 0.5 - 1.7 * at ** 2,
    Math.min(1, 4 * at) * (0.3 * place + 0.1) * wave(1.5 * place - 3 * at),
  ]),
];

const crush: Scene = at => [
  under,
  ...sheet(
    'old',
    place => [
      (place - 0.5) * (1 - 0.9 * at),
      6 * at ** 2 + 0.5 * Math.min(1, 2 * at) * wave(place * 7 + wave(place * 3)),
    ],
    [0, 1],
    { opacity: 1 - at ** 6 },
  ),
];

/** The paper is rolled up from its right edge, around a roll that comes nearer. */
const curl =
  (radius: number, isUpright?: false): Scene =>
  at => {
    const lifted = 1 - at * (1 + Math.PI * radius);
    const place = (along: number): Edge => {
      const beyond = along - lifted;
      if (beyond <= 0) return [along - 0.5, 0];
      const angle = beyond / radius;
      if (angle < Math.PI) return [lifted + radius * Math.sin(angle) - 0.5, radius * (Math.cos(angle) - 1)];
      return [lifted - (beyond - Math.PI * radius) - 0.5, -2 * radius];
    };
    const own = isUpright === false ? { isUpright } : {};
    return [{ ...under, ...own }, ...sheet('old', place, [0, 1], own)];
  };

/** As in a book: the right page turns over, and has the next left one on its back. */
const bookPage: Scene = at => {
  const isOver = at > 0.5;
  const outer = turned([0.5, 0], at * Math.PI, [0, 0]);
  const [beside, behind] = outer;
  const edge: Edge = [beside, -Math.abs(behind)];
  return [
    { of: 'next', from: [0, 0], to: [0.5, 0], part: [0.5, 1] },
    { of: 'old', from: [-0.5, 0], to: [0, 0], part: [0, 0.5] },
    isOver
      ? { of: 'next', from: edge, to: [0, 0], part: [0, 0.5] }
      : { of: 'old', from: [0, 0], to: edge, part: [0.5, 1] },
  ];
};

/** Folded along its middle, it flies away. */
const airplane: Scene = at => {
  const [fold, flight] = [Math.min(1, 2 * at), Math.max(0, 2 * at - 1)];
  const placed = ([beside, behind]: Edge): Edge => [beside + 1.6 * flight ** 2, behind + 3 * flight];
  const angle = 0.9 * fold * quarter;
  return [
    under,
    { of: 'old', from: placed(turned([-0.5, 0], -angle, [0, 0])), to: placed([0, 0]), part: [0, 0.5] },
    { of: 'old', from: placed([0, 0]), to: placed(turned([0.5, 0], angle, [0, 0])), part: [0.5, 1] },
  ];
};

/** Folded like a fan until it is narrow, and the next one unfolded. */
const origami: Scene = at => {
  const angle = (at < 0.5 ? at : 1 - at) * 2 * 0.95 * quarter;
  const [panels, width, depth] = [6, Math.cos(angle) / 6, Math.sin(angle) / 6];
  return Array.from({ length: panels }, (_, index): SceneFace => {
    const edge = (at: number): Edge => [(at - panels / 2) * width, at % 2 ? depth : 0];
    return {
      of: at < 0.5 ? 'old' : 'next',
      from: edge(index),
      to: edge(index + 1),
      part: [index / panels, (index + 1) / panels],
    };
  });
};

/** A card that turns far behind the screen, and comes back as another one. */
const prestige: Scene = at => {
  const away = 2.5 * Math.sin(at * Math.PI);
  const placed = (edge: Edge): Edge => {
    const [beside, behind] = turned(edge, (at < 0.5 ? -at : 1 - at) * 3 * Math.PI, [0, 0]);
    return [beside, behind + away];
  };
  const [from, to] = [placed([-0.5, 0]), placed([0.5, 0])];
  return [{ of: at < 0.5 ? 'old' : 'next', ...(from[0] <= to[0] ? { from, to } : { from: to, to: from }) }];
};

export const sheets: Readonly<Record<string, Scene>> = {
  fallOver,
  drape,
  curtains,
  wind,
  crush,
  peelOff: curl(0.2, false),
  pageCurlSingle: curl(0.09),
  pageCurlDouble: bookPage,
  airplane,
  origami,
  prestige,
};
