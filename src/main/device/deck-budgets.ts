// What the thread that parses presentations may use.
import type { DeviceBudgets } from '#shared/device-budgets.ts';

/** Reading a deck makes much that is gone at once: with room for it, it never reaches the old generation. */
export function parserYoungGenerationMb({ bitmapCacheMb }: Pick<DeviceBudgets, 'bitmapCacheMb'>): number {
  return bitmapCacheMb >= 256 ? 192 : Math.max(16, Math.floor((192 * bitmapCacheMb) / 512));
}
