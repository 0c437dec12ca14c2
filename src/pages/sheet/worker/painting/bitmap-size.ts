// How finely the pictures of a sheet are kept, so that many photos side by side don't take all memory.
import { WORKSTATION_BUDGETS } from '#shared/device-budgets.ts';

/** A picture keeps as much whatever the memory: some 500 by 500 points. */
const leastBytes = 2 ** 20;

export class BitmapSizes {
  /** In bytes, for all pictures that show together. */
  share = WORKSTATION_BUDGETS.bitmapCacheMb * 2 ** 20;

  /** The size for one of `count` pictures; its own where there is room for it. */
  fitting({ width, height }: Size, count: number): Size {
    const most = Math.max(leastBytes, this.share / Math.max(1, count));
    const scale = Math.min(1, Math.sqrt(most / (width * height * 4)));
    if (scale === 1) return { width, height };
    const scaled = (length: number) => Math.max(1, Math.floor(length * scale));
    return { width: scaled(width), height: scaled(height) };
  }
}

interface Size {
  readonly width: number;
  readonly height: number;
}
