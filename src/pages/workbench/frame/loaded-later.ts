// The parts of the window that no Start screen needs. They load once New and Open can be chosen.
import { Store } from '#pages/shared/store.ts';

type Parts = typeof import('./around-documents.tsx');

/** Nothing until they are there. */
export const laterParts = new Store<Parts | undefined>(undefined);

export async function loadLaterParts(): Promise<void> {
  laterParts.set(await import('./around-documents.tsx'));
}
