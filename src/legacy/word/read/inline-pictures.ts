// Pictures that stand in the text as letters do. Each lies in the data stream, with its size and what is cut away.
import type { ArtPicture, ArtPictures } from '#legacy/art/pictures.ts';
import { fraction, readProperties, textValue } from '#legacy/art/properties.ts';
import { ART, artRecords } from '#legacy/art/records.ts';
import { i16, i32, u8, u16 } from '#legacy/bytes.ts';

/** A picture in English metric units; the parts cut away are fractions of the whole. */
export interface InlinePicture extends ArtPicture {
  readonly cx: number;
  readonly cy: number;
  readonly crop: { readonly l: number; readonly t: number; readonly r: number; readonly b: number };
  readonly altText: string | undefined;
}

const emuPerTwip = 635;
const SHAPE_WITH_FILE = 0x66;

/** The picture at a byte of the data stream; nothing when it shows none that programs of today read. */
export function readInlinePicture(
  data: Uint8Array,
  at: number,
  pictures: ArtPictures,
): InlinePicture | undefined {
  const [end, head, kind] = [at + i32(data, at), u16(data, at + 4), u16(data, at + 6)];
  // The name of the file that it came from.
  const name = kind === SHAPE_WITH_FILE ? 1 + u8(data, at + head) : 0;
  const records = artRecords(data, at + head + name, end);
  const shape = records.find(({ type }) => type === ART.shape);
  const stored = records.find(({ type }) => type !== ART.shape);
  const picture = stored && pictures.pictureAt(data, stored.at);
  if (!picture) return undefined;
  const properties = readProperties(shape ? artRecords(shape.body) : []);
  const cut = (number: number) => fraction(properties, number) ?? 0;
  const size = (goal: number, scale: number) =>
    Math.max(1, Math.round((i16(data, at + goal) * u16(data, at + scale) * emuPerTwip) / 1000));
  return {
    ...picture,
    cx: size(28, 32),
    cy: size(30, 34),
    crop: { l: cut(0x102), t: cut(0x100), r: cut(0x103), b: cut(0x101) },
    altText: textValue(properties, 0x381),
  };
}
