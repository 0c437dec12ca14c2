// Whether two versions of a document's records say the same. What an edit left alone is the very same record in both,
// so the tests look at identity first and at content only where that fails.

const isPlain = (value: object): boolean => {
  const kind = Object.getPrototypeOf(value);
  return kind === Object.prototype || kind === null || Array.isArray(value);
};

/** Records and lists of one form whose values are the same, none of which is looked into. */
export function sameValues(one: unknown, other: unknown): boolean {
  return sameForm(one, other, Object.is);
}

/** Alike in depth. Maps, functions and other things with behavior are alike only when they are the same. */
export function sameContent(one: unknown, other: unknown): boolean {
  return Object.is(one, other) || sameValues(one, other) || sameForm(one, other, sameInDepth());
}

/** Many records name the same one, such as each row of a table the whole of it: they are looked into once. */
function sameInDepth(): (one: unknown, other: unknown) => boolean {
  const alike = new Map<unknown, unknown>();
  const same = (one: unknown, other: unknown): boolean => {
    if (Object.is(one, other)) return true;
    if (typeof one !== 'object' || one === null) return false;
    if (alike.get(one) === other) return true;
    const isSame = sameForm(one, other, same);
    if (isSame) alike.set(one, other);
    return isSame;
  };
  return same;
}

function sameForm(one: unknown, other: unknown, same: (one: unknown, other: unknown) => boolean): boolean {
  if (typeof one !== 'object' || typeof other !== 'object' || one === null || other === null) return false;
  if (!isPlain(one) || Object.getPrototypeOf(one) !== Object.getPrototypeOf(other)) return false;
  if (Array.isArray(one)) {
    const list = other as unknown[];
    return one.length === list.length && one.every((value, index) => same(value, list[index]));
  }
  const [first, second] = [one, other] as Record<string, unknown>[];
  const keys = Object.keys(first!);
  return (
    keys.length === Object.keys(second!).length &&
    keys.every(key => Object.hasOwn(second!, key) && same(first![key], second![key]))
  );
}

/** Alike in every field but the named ones. */
export function sameBesides<T extends object>(one: T, other: T, besides: readonly (keyof T)[]): boolean {
  const keys = new Set([...Object.keys(one), ...Object.keys(other)] as (keyof T)[]);
  for (const key of besides) keys.delete(key);
  return [...keys].every(key => sameContent(one[key], other[key]));
}
