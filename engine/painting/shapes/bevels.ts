// Beveled edges as they look from the front: those that face the light are lit, those opposite lie in the shade, and
// those that run along it are neither.

import type { LitBevel } from '#drawing/model/effects.ts';
import { channelsOf } from '#painting/painter/colors.ts';
import { polygonsOf } from '#painting/painter/paths.ts';
import { mapBox, transformAffine } from '#painting/scene/affine.ts';
import type { PathPrimitive } from '#types/scene.ts';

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
const lit = { share: 0.45, most: 0.6 };
const shaded = { share: 0.32, most: 0.4 };
/** Less light than that shows no edge. */
const unseen = 0.04;
const radian = Math.PI / 180;
const curveSteps = 24;
/** Of outlines with more edges, all are put together before they lie over the fill: seams would show between them. */
const mostEdgesApart = 12;

/** What lies over the fill of the outlines: for each edge a facet, light towards the light and dark away from it. */
export function beveledEdges(outlines: readonly PathPrimitive[], bevel: LitBevel): PathPrimitive[] {
  const profile = profiles[bevel.preset] ?? profiles.circle!;
  const steepness = Array.from(
    { length: strips },
    (_, at) => (profile((at + 1) / strips) - profile(at / strips)) * strips,
  );
  return outlines.flatMap(outline => {
    const edge = Math.min(bevel.widthPt, widestShare * Math.min(outline.width, outline.height));
    if (!(edge > 0)) return [];
    const facets = facetsOf(polygonsOf(outline.commands, curveSteps), edge);
    const [a, b, c, d] = transformAffine(outline.transform);
    const [across, down] = [
      Math.sin((bevel.lightDeg ?? 0) * radian),
      -Math.cos((bevel.lightDeg ?? 0) * radian),
    ];
    const place = { x: outline.x, y: outline.y };
    const painted = facets.flatMap(({ corners, normal: [nx, ny] }): PathPrimitive[] => {
      const [px, py] = [a * nx + c * ny, b * nx + d * ny];
      const strength = (px * across + py * down) / (Math.hypot(px, py) || 1);
      const stops = stopsOf(steepness, strength, bevel);
      if (stops.length === 0) return [];
      const [[x, y], ...others] = corners as [Point, ...Point[]];
      const { transform, source } = outline;
      // The gradient runs over a box that is as long, in its direction, as the edge is deep.
      const [width, height] = [edge * Math.abs(nx), edge * Math.abs(ny)];
      const [left, top] = [x - (nx * edge) / 2 - width / 2, y - (ny * edge) / 2 - height / 2];
      return [
        {
          kind: 'path',
          x: place.x + left,
          y: place.y + top,
          width,
          height,
          commands: [
            ['M', x - left, y - top],
            ...others.map(([right, below]) => ['L', right - left, below - top] as const),
            ['Z'],
          ],
          gradient: { kind: 'linear', stops, angle: Math.atan2(-ny, -nx) / radian },
          ...(transform && { transform }),
          ...(source && { source }),
        },
      ];
    });
    if (painted.length <= mostEdgesApart) return painted;
    const rasterGroup = { ...mapBox(transformAffine(outline.transform), outline) };
    return painted.map(facet => ({ ...facet, blend: 'lighter', rasterGroup }));
  });
}

type Point = readonly [x: number, y: number];

interface Facet {
  /** Along the outline, and back within it. */
  readonly corners: readonly Point[];
  /** Leads out of the shape. */
  readonly normal: Point;
}

/** The sloping faces between an outline and the same one farther inside, which meet halfway at its corners. */
function facetsOf(polygons: readonly (readonly Point[])[], depth: number): readonly Facet[] {
  return polygons.flatMap(all => {
    const points = all.filter((point, at) => distance(point, all.at(at - 1)!) > 0.01);
    if (points.length < 3) return [];
    const next = (at: number) => points[(at + 1) % points.length]!;
    const side = isInside(middleBeside(points[0]!, next(0)), polygons) ? 1 : -1;
    /** Into the shape. */
    const normals = points.map((from, at): Point => {
      const to = next(at);
      const length = distance(from, to);
      return [(-side * (to[1] - from[1])) / length, (side * (to[0] - from[0])) / length];
    });
    const inner = points.map(([x, y], at): Point => {
      const [before, after] = [normals.at(at - 1)!, normals[at]!];
      const reach = depth / Math.max(0.1, 1 + before[0] * after[0] + before[1] * after[1]);
      return [x + (before[0] + after[0]) * reach, y + (before[1] + after[1]) * reach];
    });
    return points.map((from, at): Facet => {
      const to = next(at);
      const [start, end] = [inner[at]!, inner[(at + 1) % points.length]!];
      const [nx, ny] = normals[at]!;
      const isCrossed = (end[0] - start[0]) * (to[0] - from[0]) + (end[1] - start[1]) * (to[1] - from[1]) < 0;
      // Where an edge is shorter than the bevel takes, its face ends in a point.
      const corners = isCrossed ? [from, to, meeting(from, start, to, end)] : [from, to, end, start];
      return { corners, normal: [-nx, -ny] };
    });
  });
}

const distance = ([x, y]: Point, [u, v]: Point): number => Math.hypot(u - x, v - y);

/** Where the lines from one point to another, and from a third to a fourth, cross. */
function meeting(from: Point, start: Point, to: Point, end: Point): Point {
  const [ax, ay, bx, by] = [start[0] - from[0], start[1] - from[1], end[0] - to[0], end[1] - to[1]];
  const across = ax * by - ay * bx;
  const share = across === 0 ? 1 : ((to[0] - from[0]) * by - (to[1] - from[1]) * bx) / across;
  return [from[0] + ax * share, from[1] + ay * share];
}

/** A little to the right of the middle of an edge, for someone who goes along it on the page. */
function middleBeside(from: Point, to: Point): Point {
  const by = 0.01 / distance(from, to);
  return [(from[0] + to[0]) / 2 - (to[1] - from[1]) * by, (from[1] + to[1]) / 2 + (to[0] - from[0]) * by];
}

function isInside([x, y]: Point, polygons: readonly (readonly Point[])[]): boolean {
  let inside = false;
  for (const polygon of polygons)
    for (const [at, [u, v]] of polygon.entries()) {
      const [s, t] = polygon.at(at - 1)!;
      if (v > y !== t > y && x < u + ((y - v) / (t - v)) * (s - u)) inside = !inside;
    }
  return inside;
}

/** From the outline to where the bevel ends. `strength` is how much of the light falls there; below 0 it lies in the shade. */
function stopsOf(
  steepness: readonly number[],
  strength: number,
  { glare = 1, gloom = 1, tint = '#ffffff' }: LitBevel,
) {
  if (Math.abs(strength) * Math.max(glare, gloom) < unseen) return [];
  const bright = (channelsOf(tint) ?? [255, 255, 255]).slice(0, 3).join(', ');
  const stop = (at: number, steep: number, share = 1) => {
    const isLit = steep * strength > 0;
    const { most, ...paint } = isLit ? lit : shaded;
    const light = Math.abs(steep * strength) * (isLit ? glare : gloom);
    const opacity = (share * Math.min(most, light * paint.share)).toFixed(3);
    return { position: at, color: `rgba(${isLit ? bright : '0, 0, 0'}, ${opacity})` };
  };
  return [...steepness.map((each, at) => stop(at / strips, each)), stop(1, steepness.at(-1)!, 0)];
}
