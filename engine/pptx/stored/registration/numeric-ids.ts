// The numbers by which masters and layouts are registered.

/** The lowest and the highest number that a registration may have. */
export const firstRegistrationId = 2_147_483_648;
export const lastRegistrationId = 4_294_967_295;

/**
 * The next free number: one above the largest in use, or the smallest free one when that is the last. Fails when every
 * number is taken.
 */
export function nextSourceNumericId(values: Iterable<number | string>): string {
  const inRange = (id: number) =>
    Number.isInteger(id) && id >= firstRegistrationId && id <= lastRegistrationId;
  const used = new Set(Array.from(values, Number).filter(inRange));
  let next = used.size === 0 ? firstRegistrationId + 1 : Math.max(...used) + 1;
  if (next > lastRegistrationId) for (next = firstRegistrationId; used.has(next); ) next++;
  if (next > lastRegistrationId) throw new Error('No unused source registration ID is available');
  return String(next);
}
