// The drawn objects of all 97-2003 formats, as their drawings store them.
import type { ArtJoints } from './joints.ts';

export interface ArtRect {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

export interface ArtProperty {
  readonly value: number;
  /** Of a property that doesn't fit into a number: a text, points, or the stops of a gradient. */
  readonly data?: Uint8Array;
}

export type ArtProperties = ReadonlyMap<number, ArtProperty>;

export interface ArtShape {
  readonly id: number;
  /** The number of its standard type; 0 for a freeform. */
  readonly type: number;
  readonly flipH: boolean;
  readonly flipV: boolean;
  /** Over the defaults of the file. */
  readonly properties: ArtProperties;
  /** These three are records of the format in which the drawing lies. */
  readonly anchor?: Uint8Array;
  readonly clientData?: Uint8Array;
  readonly text?: Uint8Array;
  /** Where it lies in its group, in the units of the group's `space`. */
  readonly box?: ArtRect;
  /** What a connector joins. */
  readonly joints?: ArtJoints;
  /** Only groups have these. */
  readonly space?: ArtRect;
  readonly members?: readonly ArtShape[];
}
