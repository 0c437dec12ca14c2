// How many pixels of a picture make an inch. Programs that give a picture its own size ask for it.
import { crc32 } from '#core/bytes/crc32.ts';

const inchesPerMeter = 100 / 2.54;
/** Behind the signature and the header. */
const pngHeaderEnd = 33;

/** PNG and JPEG files as browsers write them, which say nothing of it; others stay as they are. */
export function withDensity(picture: Uint8Array, perInch: number): Uint8Array {
  const view = new DataView(picture.buffer, picture.byteOffset, picture.byteLength);
  if (picture.length > pngHeaderEnd && view.getUint32(0) === 0x89504e47) {
    const chunk = new DataView(new ArrayBuffer(21));
    const perMeter = Math.round(perInch * inchesPerMeter);
    chunk.setUint32(0, 9);
    chunk.setUint32(4, 0x70485973); // pHYs
    chunk.setUint32(8, perMeter);
    chunk.setUint32(12, perMeter);
    chunk.setUint8(16, 1);
    chunk.setUint32(17, crc32(new Uint8Array(chunk.buffer, 4, 13)));
    const made = new Uint8Array(picture.length + chunk.byteLength);
    made.set(picture.subarray(0, pngHeaderEnd));
    made.set(new Uint8Array(chunk.buffer), pngHeaderEnd);
    made.set(picture.subarray(pngHeaderEnd), pngHeaderEnd + chunk.byteLength);
    return made;
  }
  // The first segment is that of JFIF.
  if (picture.length > 20 && view.getUint32(0) === 0xffd8ffe0 && view.getUint32(6) === 0x4a464946) {
    const made = picture.slice();
    const header = new DataView(made.buffer);
    header.setUint8(13, 1);
    header.setUint16(14, Math.round(perInch));
    header.setUint16(16, Math.round(perInch));
    return made;
  }
  return picture;
}
