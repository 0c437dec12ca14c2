// Tells pictures that move from stills, by their bytes.

const textAt = (bytes: Uint8Array, at: number, length: number) =>
  String.fromCharCode(...bytes.subarray(at, at + length));

/** Whether a GIF, PNG or WebP picture shows more than one frame. */
export function isMovingPicture(bytes: Uint8Array): boolean {
  if (textAt(bytes, 0, 3) === 'GIF') return gifFrames(bytes) > 1;
  if (textAt(bytes, 1, 3) === 'PNG') return hasAnimationControl(bytes);
  // The flags of the extended format come first.
  return textAt(bytes, 0, 4) === 'RIFF' && textAt(bytes, 12, 4) === 'VP8X' && ((bytes[20] ?? 0) & 0x02) !== 0;
}

/** Stops at the second one. */
function gifFrames(bytes: Uint8Array): number {
  const tableSize = (flags = 0) => (flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0);
  const behindBlocks = (from: number) => {
    let at = from;
    for (let size = bytes[at] ?? 0; size > 0; size = bytes[at] ?? 0) at += size + 1;
    return at + 1;
  };
  let frames = 0;
  let at = 13 + tableSize(bytes[10]);
  while (at < bytes.length && frames < 2) {
    if (bytes[at] === 0x21) at = behindBlocks(at + 2);
    else if (bytes[at] === 0x2c) {
      frames++;
      at = behindBlocks(at + 10 + tableSize(bytes[at + 9]) + 1);
    } else break;
  }
  return frames;
}

/** It comes before the picture's data. */
function hasAnimationControl(bytes: Uint8Array): boolean {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  for (let at = 8; at + 8 <= bytes.length; at += view.getUint32(at) + 12) {
    const name = textAt(bytes, at + 4, 4);
    if (name === 'acTL' || name === 'IDAT') return name === 'acTL';
  }
  return false;
}
