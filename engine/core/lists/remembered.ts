// Results that are worked out once for each record, and forgotten with it.

/**
 * The function with a memory: for the same record it gives the same result, also where that is `undefined`. What else it
 * takes only helps to make the result, and is looked at the first time alone.
 */
export function remembered<Key extends object, More extends readonly unknown[], Result>(
  make: (key: Key, ...more: More) => Result,
): (key: Key, ...more: More) => Result {
  const results = new WeakMap<Key, Result>();
  return (key, ...more) => {
    const known = results.get(key);
    if (known !== undefined || results.has(key)) return known as Result;
    const result = make(key, ...more);
    results.set(key, result);
    return result;
  };
}

/** The same for records that are written into until they are frozen: until then, each call works it out anew. */
export function rememberedOnceFrozen<Key extends object, More extends readonly unknown[], Result>(
  make: (key: Key, ...more: More) => Result,
): (key: Key, ...more: More) => Result {
  const ofFrozen = remembered(make);
  return (key, ...more) => (Object.isFrozen(key) ? ofFrozen(key, ...more) : make(key, ...more));
}

/** The same for a record together with a text, a number or another record. */
export function rememberedPairs<Key extends object, Other, More extends readonly unknown[], Result>(
  make: (key: Key, other: Other, ...more: More) => Result,
): (key: Key, other: Other, ...more: More) => Result {
  const resultsOf = remembered((_: Key) => new Map<Other, Result>());
  return (key, other, ...more) => {
    const results = resultsOf(key);
    const known = results.get(other);
    if (known !== undefined || results.has(other)) return known as Result;
    const result = make(key, other, ...more);
    results.set(other, result);
    return result;
  };
}
