// The regions whose outlines the program knows: countries, and the states of some large ones.
import { remembered } from '#core/lists/remembered.ts';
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

/** Longitude and latitude of each point in turn; the largest piece of the region comes first. */
export const ringsOf = remembered((region: KnownRegion): readonly (readonly number[])[] =>
  region.rings.map(ring => decodeRing(ring, units)),
);
