// Pictures and shapes that stand in the text as letters do. Each lies in the data stream with its size.
import { type ArtPicture, type ArtPictures, placeableWmf } from '#legacy/art/pictures.ts';
import { ART, artRecords } from '#legacy/art/records.ts';
import type { ArtShape } from '#legacy/art/shape.ts';
import { readShape } from '#legacy/art/shapes.ts';
import { i16, i32, u8, u16 } from '#legacy/shared/bytes.ts';

/** What a letter shows; sizes are in English metric units. */
export interface InlineObject {
  readonly cx: number;
  readonly cy: number;
  readonly picture: ArtPicture | undefined;
  /** How it looks; without a picture it is drawn. */
  readonly shape: ArtShape | undefined;
}

export const emuPerTwip = 635;
const SHAPE_WITH_FILE = 0x66;
/** Word 6 keeps a Windows metafile as it is. */
const METAFILE = 8;
const emuPerMetafileUnit = 360;

/** The object at a byte of the data stream. Fails when none lies there. */
export function readInlineObject(data: Uint8Array, at: number, pictures: ArtPictures): InlineObject {
  const [end, head, kind] = [at + i32(data, at), u16(data, at + 4), u16(data, at + 6)];
  if (kind === METAFILE) return metafileObject(data, at, end);
  // The name of the file that it came from.
  const name = kind === SHAPE_WITH_FILE ? 1 + u8(data, at + head) : 0;
  const records = artRecords(data, at + head + name, end);
  const shape = records.find(({ type }) => type === ART.shape);
  const stored = records.find(({ type }) => type !== ART.shape);
  const size = (goal: number, scale: number) =>
    Math.max(1, Math.round((i16(data, at + goal) * u16(data, at + scale) * emuPerTwip) / 1000));
  return {
    cx: size(28, 32),
    cy: size(30, 34),
    picture: stored && pictures.pictureAt(data, stored.at),
    shape: shape && readShape(shape),
  };
}

function metafileObject(data: Uint8Array, at: number, end: number): InlineObject {
  const [width, height] = [i16(data, at + 8), i16(data, at + 10)];
  const head = new Uint8Array(34);
  const view = new DataView(head.buffer);
  view.setInt32(12, width, true);
  view.setInt32(16, height, true);
  view.setInt32(20, width * emuPerMetafileUnit, true);
  const bytes = placeableWmf(data.subarray(at + u16(data, at + 4), end), head);
  const size = (goal: number, scale: number, cropped: readonly number[]) => {
    const left = cropped.reduce((length, place) => length - i16(data, at + place), i16(data, at + goal));
    return Math.max(1, Math.round((left * u16(data, at + scale) * emuPerTwip) / 1000));
  };
  return {
    cx: size(28, 32, [36, 40]),
    cy: size(30, 34, [38, 42]),
    picture: { ext: 'wmf', bytes },
    shape: undefined,
  };
}
