// Tells when a large save would not fit beside what the pages keep decoded.
import { isSmallBudget, memoryBudgetBytes } from './memory-budget.ts';

const largeSave = 32 * 1024 ** 2;

/** Whether the caller should give memory back before it saves `operations` onto a deck of `baseBytes`. */
export function shouldReleaseSaveMemory(
  baseBytes: number,
  operations: readonly unknown[],
  memoryBytes = memoryBudgetBytes(),
): boolean {
  if (!isSmallBudget(memoryBytes)) return false;
  const seen = new Set<object>();
  const waiting: unknown[] = [...operations];
  let size = baseBytes;
  while (size < largeSave && waiting.length) {
    const value = waiting.pop();
    if (typeof value === 'string') size += value.length * 2;
    else if (value instanceof Uint8Array) size += value.length;
    else if (typeof value === 'object' && value !== null && !seen.has(value)) {
      seen.add(value);
      for (const member of Object.values(value)) waiting.push(member);
    }
  }
  return size >= largeSave;
}
