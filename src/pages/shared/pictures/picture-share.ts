// How much memory this window may fill with decoded pictures: as the device allows, and less while memory is short.
import { kestro } from '#bridge/kestro.ts';
import { Store } from '#pages/shared/store.ts';
import { IPC } from '#shared/channels.ts';
import { type DeviceBudgets, sanitizeBudgets, WORKSTATION_BUDGETS } from '#shared/device-budgets.ts';

const megabyte = 2 ** 20;

/** In bytes. Whoever keeps pictures gives some back when it becomes less. */
export const pictureShare = new Store(WORKSTATION_BUDGETS.bitmapCacheMb * megabyte);

/** To be called once, with what the window was started with. */
export function followPictureShare(first: DeviceBudgets): void {
  const take = (budgets: unknown) => pictureShare.set(sanitizeBudgets(budgets).bitmapCacheMb * megabyte);
  take(first);
  kestro().on(IPC.deviceBudgets, take);
}

/** What a decoded picture takes: four bytes for each of its points. */
export function decodedBytes(picture: CanvasImageSource): number {
  const { width, height } = picture as { readonly width: unknown; readonly height: unknown };
  return Number(width) * Number(height) * 4 || 0;
}
