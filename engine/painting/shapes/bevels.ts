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
const [lit, shaded] = [0.32, 0.26];

/** What lies over the fill of the outlines. */
export function beveledEdges(outlines: readonly PathPrimitive[], bevel: Bevel): PathPrimitive[] {
  const profile = profiles[bevel.preset] ?? profiles.circle!;
  const steepness = Array.from(
    { length: strips },
    (_, at) => (profile((at + 1) / strips) - profile(at / strips)) * strips,
  );
  return outlines.flatMap(outline => {
    const width = Math.min(bevel.widthPt, widestShare * Math.min(outline.width ?? 0, outline.height ?? 0));
    if (!(width > 0)) return [];
    // Light and shade fall in from the edge, one strip further each time, so that those before lie below them.
    return steepness.flatMap((own, at) => {
      const more = own - (steepness[at + 1] ?? 0);
      const reach = (width * (at + 1)) / strips;
      return Math.abs(more) < 0.05
        ? []
        : [fallingIn(outline, reach, more), fallingIn(outline, -reach, -more)];
    });
  });
}

/** Light, or with a negative `strength` shade, as far into the outline as it lies below (or above) its edge. */
function fallingIn(outline: PathPrimitive, dy: number, strength: number): PathPrimitive {
  const opacity = Math.min(0.6, Math.abs(strength) * (strength > 0 ? lit : shaded));
  const shade = strength > 0 ? 255 : 0;
  const color = `rgba(${shade}, ${shade}, ${shade}, ${opacity.toFixed(3)})`;
  const blur = Math.abs(dy) / 6;
  return { ...outline, innerShadow: { color, blur, dx: 0, dy, padding: Math.abs(dy) + 2 * blur } };
}
