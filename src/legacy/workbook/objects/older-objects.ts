// Lines, rectangles and ovals as workbooks before Excel 97 stored them; some programs went on writing them so.
import type { ArtProperties, ArtShape } from '#legacy/art/shape.ts';
import { stretch, u8, u16 } from '#legacy/shared/bytes.ts';

/** Standard types by the numbers of the objects. */
const types: Readonly<Record<number, number>> = { 1: 20, 2: 1, 3: 3 };
const line = 1;
const headBytes = 34;
const noLine = 5;
const widths = [3175, 9525, 19_050, 28_575];
/** By which drawings number the same dashes. */
const dashes = [0, 1, 2, 3, 4];
const paletteMark = 0x08000000;
const stated = (bit: number, isOn: boolean) => ({ value: ((1 << (bit + 16)) | (isOn ? 1 << bit : 0)) >>> 0 });

/** Fails for any other object. */
export function olderShape(data: Uint8Array): ArtShape {
  const kind = u16(data, 4);
  const type = types[kind];
  if (type === undefined) throw new Error('The object is of a kind that nobody knows');
  const isLine = kind === line;
  const strokeAt = headBytes + (isLine ? 0 : 4);
  const [color, style, width] = [0, 1, 2].map(at => u8(data, strokeAt + at)) as [number, number, number];
  const properties = new Map([
    [0x1c0, { value: paletteMark | color }],
    [0x1cb, { value: widths[width] ?? 9525 }],
    [0x1ce, { value: dashes[style] ?? 0 }],
    [0x1ff, stated(3, style !== noLine)],
  ]);
  if (!isLine) {
    const [front, pattern] = [u8(data, headBytes + 1), u8(data, headBytes + 2)];
    properties.set(0x181, { value: paletteMark | front });
    properties.set(0x1bf, stated(4, pattern !== 0));
  }
  // Lines may begin at each corner of their box.
  const corner = isLine && data.length > headBytes + 6 ? u8(data, headBytes + 6) : 0;
  const anchor = new Uint8Array(18);
  anchor.set(stretch(data, 10, 16), 2);
  return {
    id: u16(data, 6),
    type,
    flipH: false,
    flipV: corner === 1 || corner === 3,
    properties: properties as ArtProperties,
    anchor,
  };
}
