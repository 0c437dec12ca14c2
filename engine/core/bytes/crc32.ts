// The checksum of zip files.

const tables = crcTables();

function crcTables(): Uint32Array {
  const made = new Uint32Array(8 * 256);
  for (let index = 0; index < 256; index++) {
    let value = index;
    for (let bit = 0; bit < 8; bit++) value = value & 1 ? 0xedb88320 ^ (value >>> 1) : value >>> 1;
    made[index] = value;
  }
  for (let index = 256; index < made.length; index++) {
    const before = made[index - 256]!;
    made[index] = made[before & 255]! ^ (before >>> 8);
  }
  return made;
}

/** The CRC-32 of the bytes; `previous` is that of the bytes before them, so a stream can be taken in pieces. */
export function crc32(bytes: Uint8Array, previous = 0): number {
  const t = tables;
  let crc = ~previous;
  let at = 0;
  for (const last = bytes.length - 7; at < last; at += 8) {
    crc ^= bytes[at]! | (bytes[at + 1]! << 8) | (bytes[at + 2]! << 16) | (bytes[at + 3]! << 24);
    crc =
      t[1792 + (crc & 255)]! ^
      t[1536 + ((crc >>> 8) & 255)]! ^
      t[1280 + ((crc >>> 16) & 255)]! ^
      t[1024 + (crc >>> 24)]! ^
      t[768 + bytes[at + 4]!]! ^
      t[512 + bytes[at + 5]!]! ^
      t[256 + bytes[at + 6]!]! ^
      t[bytes[at + 7]!]!;
  }
  for (; at < bytes.length; at++) crc = t[(crc ^ bytes[at]!) & 255]! ^ (crc >>> 8);
  return ~crc >>> 0;
}

/** The CRC-32 of two stretches of bytes one after the other, from that of each. */
export function joinedCrc32(first: number, second: number, secondLength: number): number {
  let shift = 1 << 31;
  let power = 1 << 23;
  for (let bytes = secondLength; bytes > 0; bytes = Math.floor(bytes / 2)) {
    if (bytes % 2 === 1) shift = product(shift, power);
    power = product(power, power);
  }
  return (product(shift, first) ^ second) >>> 0;
}

/** Of two polynomials over one bit, the highest bit being the lowest power, by the remainder that the checksum takes. */
function product(one: number, other: number): number {
  let result = 0;
  for (let bit = 31; bit >= 0; bit--) {
    if ((one >>> bit) & 1) result ^= other;
    other = other & 1 ? (other >>> 1) ^ 0xedb88320 : other >>> 1;
  }
  return result;
}
