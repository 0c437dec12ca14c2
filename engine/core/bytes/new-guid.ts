// The ids that new things in documents get, which tell them from all others.

let next = (): string => crypto.randomUUID();

/** In braces and upper case, as Office documents write them. */
export const newGuid = (): string => `{${next().toUpperCase()}}`;

/**
 * Within `work`, which may not wait for anything, ids follow from `seed`: done again, it gives new things the same ones.
 * Another seed gives others. Without one, they are another each time.
 */
export function withGuidsFrom<Result>(seed: string | undefined, work: () => Result): Result {
  if (seed === undefined) return work();
  const before = next;
  const [head, tail] = [seed.slice(0, -12), Number.parseInt(seed.slice(-12), 16)];
  let made = 0;
  next = () => head + ((tail + made++) % 2 ** 48).toString(16).padStart(12, '0');
  try {
    return work();
  } finally {
    next = before;
  }
}
