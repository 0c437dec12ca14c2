// The regions whose outlines the program knows: countries, and the states of some large ones.
import regions from './regions.data.json' with { type: 'json' };
import { decodeRing } from './rings.ts';

export interface KnownRegion {
  readonly code: string;
  /** Three letters, of countries. */
  readonly other?: string;
  /** Of states; countries are called in many languages (`region-names.ts`). */
  readonly name?: string;
  /** The code of the country to which a state belongs. */
  readonly country?: string;
  readonly rings: readonly string[];
}

export const knownRegions: readonly KnownRegion[] = regions;

/** In parts of a degree. */
const units = 100;

const decoded = new WeakMap<KnownRegion, readonly (readonly number[])[]>();

/** Longitude and latitude of each point in turn; the largest piece of the region comes first. */
export function ringsOf(region: KnownRegion): readonly (readonly number[])[] {
  let rings = decoded.get(region);
  if (!rings) decoded.set(region, (rings = region.rings.map(ring => decodeRing(ring, units))));
  return rings;
}
