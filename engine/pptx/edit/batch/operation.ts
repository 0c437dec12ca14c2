// One edit of a presentation as a plain record: what the editor keeps until a save, and what the agent asks for.
import { emuPerPixel, emuPerPoint } from '#types/units.ts';

/** The unit of every length in an operation; pixels have 9525 EMU. */
export type LengthUnit = 'emu' | 'pt' | 'px';

/** The part that an operation edits instead of its slide. */
export interface OperationTarget {
  readonly kind: 'master' | 'layout';
  readonly partPath: string;
}

/** What all operations share. */
export interface OperationHead {
  /** The kind, such as `shape.delete`. */
  readonly type: string;
  /** The slide as the deck stands before this operation, from 0; deck-wide kinds carry 0. */
  readonly slideIndex: number;
  readonly target?: OperationTarget;
  /** Points when absent, as in the deck model. */
  readonly unit?: LengthUnit;
  /** A UUID from which the ids of what it makes follow, so that the same edit, applied again, makes the same things. */
  readonly seed?: string;
}

export type PptxEditOperation = OperationHead & { readonly [field: string]: unknown };

const emuPerUnit: Readonly<Record<LengthUnit, number>> = { emu: 1, pt: emuPerPoint, px: emuPerPixel };

/** A length of an operation in whole EMU. */
export function toEmu(value: number, unit: LengthUnit = 'pt'): number {
  return Math.round(value * emuPerUnit[unit]);
}
