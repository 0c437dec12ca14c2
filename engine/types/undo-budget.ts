// How much Word and sheets keep for undo. The steps of a presentation are its edits themselves, and all stay.
import { usableMemory } from './memory.ts';

const MiB = 2 ** 20;

export interface UndoBudgets {
  readonly word: { readonly steps: number; readonly bytes: number };
  readonly excel: { readonly steps: number; readonly cells: number };
}

/** The budgets for a computer with that much memory; up to 4 GiB they are small, unknown memory counts as plenty. */
export function undoBudget(memoryGiB = usableMemory() ?? Number.POSITIVE_INFINITY): UndoBudgets {
  const small = memoryGiB > 0 && memoryGiB <= 4;
  return small
    ? {
        word: { steps: 100, bytes: 8 * MiB },
        excel: { steps: 50, cells: 250_000 },
      }
    : {
        word: { steps: 1000, bytes: 64 * MiB },
        excel: { steps: 1000, cells: 2_000_000 },
      };
}
