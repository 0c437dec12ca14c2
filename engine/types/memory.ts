// How much memory the application may use, for whoever decides what to keep.

let told: number | undefined;

/** Whoever starts a page or a worker tells it: browsers know what the machine has, but no limit on the application. */
export function tellMemory(memoryGiB: number): void {
  told = memoryGiB;
}

/** In GiB; what was told, else what a browser says. Other hosts don't know. */
export const usableMemory = (): number | undefined =>
  told ?? (globalThis.navigator as { readonly deviceMemory?: number } | undefined)?.deviceMemory;
