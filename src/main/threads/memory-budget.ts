// Whether threads must be sparing: their heaps share the process's memory with the editor that runs live.
import { totalmem } from 'node:os';

const smallBytes = 4 * 1024 ** 3;

/** What the process may use: its limit, or the machine's memory where that is less. */
export function memoryBudgetBytes(limit = process.constrainedMemory(), machine = totalmem()): number {
  return limit > 0 ? Math.min(limit, machine) : machine;
}

/** A reading of nothing says nothing, and counts as enough. */
export const isSmallBudget = (bytes: number): boolean => bytes > 0 && bytes <= smallBytes;
