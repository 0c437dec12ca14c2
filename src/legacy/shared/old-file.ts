// An old file on its way to a new package, as the converters of all formats get and give it.

import type { OfficeKind } from '#types/office-kind.ts';
import type { LeftOut } from './left-out.ts';
import type { Streams } from './streams.ts';

export interface OldFile {
  readonly bytes: Uint8Array;
  /** As the person knows it, for sentences. */
  readonly name: string;
  /** How the person writes numbers and dates, for texts that hold some. */
  readonly locale?: string;
  /** The document of today that an old one within this file becomes; nothing where it can't be converted. */
  readonly converted?: (bytes: Uint8Array) => Converted | undefined;
  /** A new package that converters fill. */
  readonly blank: (kind: OfficeKind) => Uint8Array;
}

export interface Converted {
  readonly kind: OfficeKind;
  readonly bytes: Uint8Array;
  /** What the new document lacks, in a sentence. */
  readonly notice?: string;
}

/** Gives the new package, and counts what it leaves out. Refuses with a `UserFacingError`; any other means damage. */
export type Converter = (streams: Streams, file: OldFile, leftOut: LeftOut) => Uint8Array;
