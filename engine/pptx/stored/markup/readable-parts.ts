// Damaged parts don't keep a deck from being saved: repairs leave alone what they can't read.
import { type NativeElement, rootElement } from './element.ts';

/** The root of a text; nothing where it isn't well nested. */
export function readableRoot(text: string): NativeElement | undefined {
  try {
    return rootElement(text);
  } catch {
    return undefined;
  }
}

/** Does a repair, which changes parts only after it has read all that it needs. */
export function repairIfReadable(what: string, repair: () => void): void {
  try {
    repair();
  } catch (error) {
    console.warn(`[save] ${what} can’t be repaired:`, (error as Error).message);
  }
}
