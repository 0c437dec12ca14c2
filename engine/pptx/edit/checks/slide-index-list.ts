// Checks a list of slides in an operation.
import type { Check } from '#core/checks/value-checks.ts';

/** Positions of slides, at least one and none twice. */
export function slideIndexList(label = 'slide index array'): Check {
  return (errors, value, path) => {
    if (!Array.isArray(value)) {
      errors.push(`${path} must be an array`);
      return;
    }
    if (value.length === 0) errors.push(`${path} must be a non-empty ${label}`);
    const seen = new Set<number>();
    for (const [index, entry] of value.entries()) {
      if (!Number.isSafeInteger(entry) || entry < 0) {
        errors.push(`${path}[${index}] must be a non-negative integer`);
        continue;
      }
      if (seen.has(entry)) errors.push(`${path}[${index}] must be unique`);
      seen.add(entry);
    }
  };
}
