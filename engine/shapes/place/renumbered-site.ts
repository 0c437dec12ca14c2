// Connectors name the sites of a shape by number. Where the shape gets another form, they are to stay at the same place.
import { distance, type Point } from '#drawing/outlines/outline.ts';

type Sites = readonly (Point | undefined)[];

/** Which site after the change is the one that had that number before. Both lists are places on the page, in EMU. */
export function renumberedSite(site: number, before: Sites, after: Sites): number {
  const isKept = (one: Point | undefined, other: Point | undefined) =>
    one !== undefined && other !== undefined && distance(one, other) < 10;
  const grown = after.length - before.length;
  const fromEnd = site + grown;
  if (isKept(before[site], after[site])) return site;
  if (isKept(before[site], after[fromEnd])) return fromEnd;
  // One point was moved: all others are where they were.
  const isSameList = grown === 0 && before.filter((at, index) => !isKept(at, after[index])).length === 1;
  const at = before[site];
  if (isSameList || !at) return Math.min(site, after.length - 1);
  const distances = after.map(point => (point ? distance(at, point) : Number.POSITIVE_INFINITY));
  return distances.indexOf(Math.min(...distances));
}
