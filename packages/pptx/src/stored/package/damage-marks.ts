// What is known about parts whose bytes were damaged in the file.

/** "recovered": the bytes are again those that were saved; "damaged": they are what could still be read. */
export type Damage = 'damaged' | 'recovered';

const marks = new WeakMap<Uint8Array, Damage>();

/** Marks the bytes of a part. */
export function noteDamagedPart(bytes: Uint8Array, damage: Damage): void {
  marks.set(bytes, damage);
}

/** The mark of a part's bytes; nothing for sound ones. */
export function damageOfPart(bytes: Uint8Array): Damage | undefined {
  return marks.get(bytes);
}

const unreadable = new WeakMap<Uint8Array, Set<string>>();

/** Notes a part that a read of these zip bytes left out, since nothing of it could be read. */
export function noteUnreadablePart(zip: Uint8Array, part: string): void {
  const parts = unreadable.get(zip);
  if (parts === undefined) unreadable.set(zip, new Set([part]));
  else parts.add(part);
}

/** The parts that reads of these zip bytes left out. */
export function unreadablePartsOf(zip: Uint8Array): string[] {
  return [...(unreadable.get(zip) ?? [])];
}
