// Translates places in a decoded text into places in its UTF-8 bytes.

/** The byte offset of each text offset; `offsets` are in rising order, `bytes` begin where they count from. */
export function byteOffsets(bytes: Uint8Array, offsets: readonly number[]): Int32Array {
  const found = new Int32Array(offsets.length);
  let at = 0;
  let units = 0;
  offsets.forEach((offset, index) => {
    while (units < offset) {
      const lead = bytes[at]!;
      // Four bytes make a pair of units, all shorter sequences one.
      units += lead >= 0xf0 ? 2 : 1;
      at += lead < 0x80 ? 1 : lead < 0xe0 ? 2 : lead < 0xf0 ? 3 : 4;
    }
    found[index] = at;
  });
  return found;
}

/** Whether bytes are UTF-8 throughout and begin with no byte order mark: only then places can be translated. */
export function isUtf8(bytes: Uint8Array): boolean {
  if (bytes[0] === 0xef && bytes[1] === 0xbb && bytes[2] === 0xbf) return false;
  try {
    strict.decode(bytes);
    return true;
  } catch {
    return false;
  }
}

const strict = new TextDecoder('utf-8', { fatal: true });
