// What is see-through in a JPEG XR picture stands behind its colors, as a gray picture without a head of its own. The
// decoder passes over it, but reads it once the head tells of it.

const tags = { format: 0xbc01, colorsAt: 0xbcc0, colorsLength: 0xbcc1, alphaAt: 0xbcc2, alphaLength: 0xbcc3 };
/** All ids of gray formats begin so. */
const grayId = [0x24, 0xc3, 0xdd, 0x6f, 0x03, 0x4e, 0xfe, 0x4b, 0xb1, 0x85, 0x3d, 0x77, 0x76, 0x8d, 0xc9];

/** The gray picture, white where nothing shines through; nothing for a picture without one. */
export function alphaPicture(picture: Uint8Array, grayFormat: number): Uint8Array | undefined {
  const bytes = picture.slice();
  const view = new DataView(bytes.buffer);
  const directory = view.getUint32(4, true);
  const entries = new Map<number, number>();
  for (let index = 0; index < view.getUint16(directory, true); index++) {
    const at = directory + 2 + 12 * index;
    entries.set(view.getUint16(at, true), at + 8);
  }
  const [format, colorsAt, colorsLength, alphaAt, alphaLength] = Object.values(tags).map(tag =>
    entries.get(tag),
  );
  if (!(format && colorsAt && colorsLength && alphaAt && alphaLength)) return undefined;
  bytes.set([...grayId, grayFormat], view.getUint32(format, true));
  view.setUint32(colorsAt, view.getUint32(alphaAt, true), true);
  view.setUint32(colorsLength, view.getUint32(alphaLength, true), true);
  return bytes;
}
