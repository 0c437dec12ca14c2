// The short hashes of passwords that Office has written since long before it salted them.

/** At most 15 bytes of a password: each character's lower byte, or its upper one where that is zero. */
function singleBytes(password: string): number[] {
  return Array.from({ length: Math.min(password.length, 15) }, (_, at) => {
    const code = password.charCodeAt(at);
    return code & 0xff || code >> 8;
  });
}

/** The 16 bits that sheets and workbooks keep of a password, as four upper-case hexadecimal digits. */
export function legacyPasswordHash(password: string): string {
  const bytes = Array.from(password.slice(0, 15), character => character.charCodeAt(0) & 0xff);
  return rotatingHash(bytes).toString(16).toUpperCase().padStart(4, '0');
}

function rotatingHash(bytes: readonly number[]): number {
  const rotate = (value: number) => ((value >> 14) & 1) | ((value << 1) & 0x7fff);
  return rotate(bytes.reduceRight((hash, byte) => rotate(hash) ^ byte, 0)) ^ bytes.length ^ 0xce4b;
}

/** The 32 bits that Word makes of a password before it hashes them; 0 for none. */
export function legacyPasswordKey(password: string): number {
  const bytes = singleBytes(password);
  return bytes.length === 0 ? 0 : checksum(bytes) * 0x10000 + rotatingHash(bytes);
}

/** The key's upper half: a 16-bit cyclic checksum over the lower seven bits of each byte. */
function checksum(bytes: readonly number[]): number {
  let value = 0xffff;
  for (const byte of bytes) {
    value ^= (byte & 0x7f) << 8;
    for (let bit = 0; bit < 8; bit++)
      value = value & 0x8000 ? ((value << 1) & 0xffff) ^ 0x1021 : (value << 1) & 0xffff;
  }
  return value;
}
