// Beveled edges as they look from the front, in light from above: the upper edges are lit, the lower ones in the shade,
// and those that stand upright are neither.
import type { Bevel } from '#drawing/model/effects.ts';
import type { PathPrimitive } from '#types/scene.ts';

type Profile = (t: number) => number;

/** How high each kind of bevel rises from the edge (0) to where it ends (1). */
const profiles: Readonly<Record<string, Profile>> = {
  circle: t => Math.sqrt(Math.max(0, 1 - (1 - t) ** 2)),
  relaxedInset: t => (t < 0.85 ? 1.06 * Math.sin(((t / 0.85) * Math.PI) / 2) : 1.06 - 0.4 * (t - 0.85)),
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
const [lit, shaded] = [0.45, 0.32];

/** What lies over the fill of the outlines: a line inside each, whose light comes from above. */
export function beveledEdges(outlines: readonly PathPrimitive[], bevel: Bevel): PathPrimitive[] {
  const profile = profiles[bevel.preset] ?? profiles.circle!;
  const steepness = Array.from(
    { length: strips },
    (_, at) => (profile((at + 1) / strips) - profile(at / strips)) * strips,
  );
  return outlines.flatMap(outline => {
    const { width = 0, height = 0, transform } = outline;
    const edge = Math.min(bevel.widthPt, widestShare * Math.min(width, height));
    if (!(edge > 0)) return [];
    const { rotation = 0, scaleY = 1 } = transform ?? {};
    const isOnSide = Math.abs(Math.abs(rotation % 180) - 90) < 1;
    const isStraight = (isOnSide || Math.abs(rotation % 180) < 1) && hasUprightSides(outline, isOnSide);
    // Edges that stand upright have no light of their own; those that bend lose it on their way there.
    const reach = isStraight ? edge / (isOnSide ? width : height) : 0.5;
    const light = {
      kind: 'linear' as const,
      stops: [...side(steepness, reach, 0), ...side(steepness, reach, 1).toReversed()],
      angle: (scaleY < 0 ? -90 : 90) - rotation,
    };
    return { ...outline, stroke: '#ffffff', strokeGradient: light, strokeWidth: edge, strokeInside: true };
  });
}

/** The stops from the upper edge (0) or the lower one (1) to where the bevel ends. */
function side(steepness: readonly number[], reach: number, from: 0 | 1) {
  const [shade, share] = from === 0 ? [255, lit] : [0, shaded];
  const stop = (at: number, strength: number) => {
    const opacity = Math.min(0.6, Math.max(0, strength * share)).toFixed(3);
    return { position: Math.abs(from - at * reach), color: `rgba(${shade}, ${shade}, ${shade}, ${opacity})` };
  };
  return [...steepness.map((each, at) => stop(at / strips, each)), stop(1, 0)];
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
