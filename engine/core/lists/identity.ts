// Numbers that tell records apart without holding them: for texts and tables that outlive what they are about.

const numbers = new WeakMap<object, number>();
let next = 1;

/** The same number for the same record, never that of another one; 0 for nothing. */
export function identityOf(record: object | undefined): number {
  if (record === undefined) return 0;
  let number = numbers.get(record);
  if (number === undefined) numbers.set(record, (number = next++));
  return number;
}
