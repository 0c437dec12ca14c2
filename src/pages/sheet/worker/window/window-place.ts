// Where the window of a sheet stands, and what it shows first. All lengths are device pixels.
import type { Position } from '#xlsx/model/address.ts';

export interface WindowPlace {
  /** Of the whole window. */
  readonly width: number;
  readonly height: number;
  /** Device pixels for one pixel at 100 %. */
  readonly scale: number;
  /** What stands first where the cells scroll; see `Axis.cornerAt`. */
  readonly corner: Position;
  /** The same for the cells before the bars of a split window. */
  readonly head?: Position;
  /** Room before the headings, for the buttons of groups. */
  readonly margin?: { readonly width: number; readonly height: number };
}

export interface HeadingSizes {
  readonly width: number;
  readonly height: number;
}
