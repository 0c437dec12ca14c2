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

/** The bytes of a part whose text was changed when it was read; what is known of their damage stays known. */
export function rewrittenPart(before: Uint8Array, text: string): Uint8Array {
  const written = new TextEncoder().encode(text);
  const damage = damageOfPart(before);
  if (damage !== undefined) noteDamagedPart(written, damage);
  return written;
}
