// The first directory of TIFF pictures, and of JPEG XR ones, which are built alike.
import type { PictureResolution } from './picture-size.ts';

export interface DirectoryFields {
  readonly width: number;
  readonly height: number;
  readonly resolution?: PictureResolution;
}

interface Entry {
  readonly tag: number;
  readonly type: number;
  /** Where the value, or the place of a long one, stands. */
  readonly at: number;
}

/** Entries with a single value; nothing when the directory doesn't fit into the data. */
function directory(view: DataView, little: boolean): Entry[] | undefined {
  const start = view.getUint32(4, little);
  if (start < 8 || start > view.byteLength - 2) return undefined;
  const count = view.getUint16(start, little);
  if (start + 2 + 12 * count > view.byteLength) return undefined;
  return Array.from({ length: count }, (_, index) => start + 2 + 12 * index)
    .filter(at => view.getUint32(at + 4, little) === 1)
    .map(at => ({ tag: view.getUint16(at, little), type: view.getUint16(at + 2, little), at: at + 8 }));
}

const viewOf = (bytes: Uint8Array) => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);

/** Nothing for bytes that aren't a TIFF. */
export function tiffFields(bytes: Uint8Array): DirectoryFields | undefined {
  const little = bytes[0] === 0x49 && bytes[1] === 0x49;
  const big = bytes[0] === 0x4d && bytes[1] === 0x4d;
  const view = viewOf(bytes);
  if (bytes.length < 8 || !(little || big) || view.getUint16(2, little) !== 42) return undefined;
  const entries = directory(view, little);
  if (!entries) return undefined;
  const whole = (tag: number) => {
    const entry = entries.find(each => each.tag === tag && (each.type === 3 || each.type === 4));
    if (!entry) return undefined;
    return entry.type === 3 ? view.getUint16(entry.at, little) : view.getUint32(entry.at, little);
  };
  const ratio = (tag: number) => {
    const entry = entries.find(each => each.tag === tag && each.type === 5);
    const at = entry && view.getUint32(entry.at, little);
    if (at === undefined || at > view.byteLength - 8) return undefined;
    const divisor = view.getUint32(at + 4, little);
    return divisor === 0 ? undefined : view.getUint32(at, little) / divisor;
  };
  const [x, y] = [ratio(282), ratio(283)];
  // Unit 1 has no meaning in lengths, 3 counts by the centimeter.
  const unit = whole(296) ?? 2;
  const scale = unit === 3 ? 2.54 : 1;
  const resolution = x && y && unit !== 1 ? { resolution: { x: x * scale, y: y * scale } } : {};
  return { width: whole(256) ?? 0, height: whole(257) ?? 0, ...resolution };
}

/** Nothing for bytes that aren't a JPEG XR. */
export function jpegXrFields(bytes: Uint8Array): DirectoryFields | undefined {
  const view = viewOf(bytes);
  if (bytes.length < 8 || view.getUint32(0, true) !== 0x01bc4949) return undefined;
  const entries = directory(view, true);
  if (!entries) return undefined;
  const value = (tag: number, type: number) => {
    const entry = entries.find(each => each.tag === tag && each.type === type);
    if (!entry) return 0;
    return type === 11 ? view.getFloat32(entry.at, true) : view.getUint32(entry.at, true);
  };
  const [x, y] = [value(0xbc82, 11), value(0xbc83, 11)];
  return {
    width: value(0xbc80, 4),
    height: value(0xbc81, 4),
    ...(x > 0 && y > 0 && { resolution: { x, y } }),
  };
}
