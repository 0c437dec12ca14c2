// Beveled edges as they look from the front: those that face the light are lit, those opposite lie in the shade, and
// those that run along it are neither.
import type { LitBevel } from '#drawing/model/effects.ts';
import type { PathPrimitive, Transform } from '#types/scene.ts';

type Profile = (t: number) => number;

/** How high each kind of bevel rises from the edge (0) to where it ends (1). */
const profiles: Readonly<Record<string, Profile>> = {
  circle: t => Math.sqrt(Math.max(0, 1 - (1 - t) ** 2)),
  relaxedInset: t => (t < 0.35 ? t / 0.35 : 1 - (t - 0.35) / 2),
  cross: t => (t < 0.8 ? (1.1 * t) / 0.8 : 1.1 - 0.5 * (t - 0.8)),
  coolSlant: t => (t < 0.3 ? (t / 0.3) * 0.8 : 0.8 + ((t - 0.3) / 0.7) * 0.2),
  angle: t => t,
  softRound: t => t * t * (3 - 2 * t),
  convex: t => 1 - (1 - t) ** 2,
  slope: t => (t < 0.85 ? (1.1 * t) / 0.85 : 1.1 - ((t - 0.85) * 0.1) / 0.15),
  divot: t =>
    t < 0.45 ? t / 0.45 : t < 0.7 ? 1 - ((t - 0.45) / 0.25) * 0.25 : 0.75 + ((t - 0.7) / 0.3) * 0.25,
  riblet: t => t + 0.08 * Math.sin(6 * Math.PI * t),
  hardEdge: t => Math.min(1, 3 * t) * 0.9 + 0.1 * t,
  artDeco: t => {
    const step = Math.min(2, Math.floor(3 * t));
    return (step + Math.min(1, 4 * (3 * t - step))) / 3;
  },
};

/** Into how many strips a bevel is divided, each as light as it is steep. */
const strips = 4;
/** Wider bevels would meet in the middle of the shape. */
const widestShare = 0.25;
const lit = { shade: 255, share: 0.45, most: 0.6 };
const shaded = { shade: 0, share: 0.32, most: 0.4 };
/** Less light than that shows no edge. */
const unseen = 0.1;
const radian = Math.PI / 180;

/** What lies over the fill of the outlines: lines inside each, light towards the light and dark away from it. */
export function beveledEdges(outlines: readonly PathPrimitive[], bevel: LitBevel): PathPrimitive[] {
  const profile = profiles[bevel.preset] ?? profiles.circle!;
  const steepness = Array.from(
    { length: strips },
    (_, at) => (profile((at + 1) / strips) - profile(at / strips)) * strips,
  );
  const rising = steepness.filter(each => each > 0);
  const rise = rising.reduce((sum, each) => sum + each, 0) / Math.max(1, rising.length);
  const { lightDeg = 0 } = bevel;
  return outlines.flatMap(outline => {
    const { width = 0, height = 0, transform } = outline;
    const edge = Math.min(bevel.widthPt, widestShare * Math.min(width, height));
    if (!(edge > 0)) return [];
    const { rotation = 0 } = transform ?? {};
    const isOnSide = Math.abs(Math.abs(rotation % 180) - 90) < 1;
    const isStraight =
      !bevel.isRound && (isOnSide || Math.abs(rotation % 180) < 1) && hasUprightSides(outline, isOnSide);
    const line = (from: number, strength: number, reach: number, steep = steepness) => {
      const stops = [
        ...side(steep, { strength, reach, end: 0 }),
        ...side(steep, { strength: -strength, reach, end: 1 }).toReversed(),
      ];
      const light = { kind: 'linear' as const, stops, angle: angleWithin(transform, from + 90) };
      return { ...outline, stroke: '#ffffff', strokeGradient: light, strokeWidth: edge, strokeInside: true };
    };
    // Edges that bend lose their light on the way to where they run along it.
    if (!isStraight) return [line(lightDeg, 1, 0.5, [rise])];
    const [across, down] = isOnSide ? [height, width] : [width, height];
    const [above, right] = [Math.cos(lightDeg * radian), Math.sin(lightDeg * radian)];
    return [
      ...(Math.abs(above) > unseen ? [line(0, above, edge / down)] : []),
      ...(Math.abs(right) > unseen ? [line(90, right, edge / across)] : []),
    ];
  });
}

/** A direction on the page, clockwise from the right, as the outline has it before it is turned and mirrored. */
function angleWithin(
  { rotation = 0, scaleX = 1, scaleY = 1 }: Partial<Transform> = {},
  page: number,
): number {
  const turned = (page - rotation) * radian;
  return Math.atan2(Math.sin(turned) * Math.sign(scaleY), Math.cos(turned) * Math.sign(scaleX)) / radian;
}

interface Side {
  /** How much of the light falls on it; below 0 it lies in the shade. */
  readonly strength: number;
  readonly reach: number;
  readonly end: 0 | 1;
}

/** The stops from one end of the outline to where the bevel ends. */
function side(steepness: readonly number[], { strength, reach, end }: Side) {
  const stop = (at: number, steep: number, share = 1) => {
    const light = steep * strength;
    const { shade, most, ...paint } = light > 0 ? lit : shaded;
    const opacity = (share * Math.min(most, Math.abs(light) * paint.share)).toFixed(3);
    return { position: Math.abs(end - at * reach), color: `rgba(${shade}, ${shade}, ${shade}, ${opacity})` };
  };
  return [...steepness.map((each, at) => stop(at / strips, each)), stop(1, steepness.at(-1)!, 0)];
}

/** Whether a good part of the outline runs straight down the page. */
function hasUprightSides({ commands, width = 0, height = 0 }: PathPrimitive, isOnSide: boolean): boolean {
  const [across, down, long] = isOnSide ? ([2, 1, width] as const) : ([1, 2, height] as const);
  return commands.some((command, at) => {
    const before = commands[at - 1];
    if (command[0] !== 'L' || !before || before[0] === 'Z') return false;
    const [x, y] = [before.at(across - 3), before.at(down - 3)] as [number, number];
    return Math.abs(command[across] - x) < 0.5 && Math.abs(command[down] - y) > long / 3;
  });
}
