// How large a metafile is drawn, at 96 dots per inch.
import type { PictureSize } from './picture-size.ts';

const mostInches = 1000;
const mostRecords = 100_000;
const placeable = 0x9ac6cdd7;

/** Units per inch of the mapping modes that have lengths; the others count in pixels. */
const unitsPerInch: Readonly<Record<number, number>> = { 2: 254, 3: 2540, 4: 100, 5: 1000, 6: 1440 };

const drawingRecords = new Set([
  0x0213, 0x0325, 0x0324, 0x0538, 0x041b, 0x061c, 0x0418, 0x0817, 0x081a, 0x0830, 0x0521, 0x0a32, 0x0b41,
  0x0f43, 0x0940, 0x0922, 0x0b23, 0x041f, 0x0228, 0x0419, 0x0548, 0x041d,
]);

/** Of a WMF or an EMF; nothing for other data and for sizes that can't be meant. */
export function readMetafileSize(bytes: Uint8Array): PictureSize | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const size = placeableSize(view) ?? windowSize(view) ?? enhancedSize(view);
  const most = mostInches * 96;
  const isMeant = size && size.width > 0 && size.height > 0 && size.width <= most && size.height <= most;
  return isMeant ? size : undefined;
}

function placeableSize(view: DataView): PictureSize | undefined {
  if (view.byteLength < 22 || view.getUint32(0, true) !== placeable) return undefined;
  const units = view.getUint16(14, true);
  const [left, top, right, bottom] = [6, 8, 10, 12].map(at => view.getInt16(at, true)) as [
    number,
    number,
    number,
    number,
  ];
  return { width: (Math.abs(right - left) * 96) / units, height: (Math.abs(bottom - top) * 96) / units };
}

/** The window that a plain WMF sets before it draws. */
function windowSize(view: DataView): PictureSize | undefined {
  if (view.byteLength < 18) return undefined;
  const [type, words, version] = [0, 2, 4].map(at => view.getUint16(at, true));
  if (!(type === 1 || type === 2) || words !== 9 || !(version === 0x0100 || version === 0x0300))
    return undefined;
  let mode = 1;
  for (let at = 18, count = 0; count < mostRecords && at + 10 <= view.byteLength; count++) {
    const size = view.getUint32(at, true);
    const action = view.getUint16(at + 4, true);
    if (action === 0 || size < 3 || drawingRecords.has(action)) return undefined;
    if (action === 0x0103) mode = view.getUint16(at + 6, true);
    if (action === 0x020c) {
      const units = unitsPerInch[mode] ?? 96;
      const side = (place: number) => (Math.abs(view.getInt16(place, true)) * 96) / units;
      return { width: side(at + 8), height: side(at + 6) };
    }
    at += size * 2;
  }
  return undefined;
}

/** An EMF's frame counts in hundredths of a millimeter. */
function enhancedSize(view: DataView): PictureSize | undefined {
  if (view.byteLength < 44 || view.getUint32(0, true) !== 1 || view.getUint32(40, true) !== 0x464d4520)
    return undefined;
  const [left, top, right, bottom] = [24, 28, 32, 36].map(at => view.getInt32(at, true)) as [
    number,
    number,
    number,
    number,
  ];
  return { width: ((right - left) * 96) / 2540, height: ((bottom - top) * 96) / 2540 };
}
