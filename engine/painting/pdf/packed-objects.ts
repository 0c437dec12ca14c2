// Packs the many small objects of a PDF into compressed streams, and writes the table that finds them there.
import { joinArrays } from '#core/bytes/codecs.ts';
import { flateData } from './flate.ts';
import { fromLatin1 } from './pdf-syntax.ts';

export interface SmallObject {
  readonly number: number;
  readonly body: string;
}

/** Where an object is found: by its offset in the file, or by its place in the stream with this number. */
export type ObjectPlace = number | { readonly stream: number; readonly index: number };

/** A reader unpacks a whole stream for one object of it, so none grows large. */
export const mostInStream = 500;

const streamObject = (entries: string, data: Uint8Array): Uint8Array => {
  const packed = flateData(data);
  const head = `<<${entries}\n/Filter /FlateDecode\n/Length ${packed.length}>>\nstream\n`;
  return joinArrays([fromLatin1(head), packed, fromLatin1('\nendstream')]);
};

/** The stream object that holds these objects. They have no streams of their own. */
export function objectStream(objects: readonly SmallObject[]): Uint8Array {
  let offset = 0;
  const places = objects.map(({ number, body }) => {
    const place = `${number} ${offset}`;
    offset += body.length + 1;
    return place;
  });
  const head = `${places.join(' ')}\n`;
  const text = head + objects.map(({ body }) => `${body}\n`).join('');
  return streamObject(`/Type /ObjStm\n/N ${objects.length}\n/First ${head.length}`, fromLatin1(text));
}

/** Bytes for the kind of place, the offset or stream, and the index in it. */
const widths = [1, 4, 2] as const;
const rowLength = 1 + widths[0] + widths[1] + widths[2];

/**
 * The table of all objects with numbers below `size`, as a stream object that is the file's trailer as well.
 * Each row says only how it differs from the one above, which makes nearly all of them equal.
 */
export function tableStream(
  places: ReadonlyMap<number, ObjectPlace>,
  size: number,
  trailer: string,
): Uint8Array {
  const data = new Uint8Array(size * rowLength);
  const view = new DataView(data.buffer);
  for (let number = 0; number < size; number++) writeRow(view, number * rowLength, places.get(number));
  for (let at = data.length - 1; at >= rowLength; at--) data[at]! -= data[at - rowLength]!;
  for (let at = 0; at < data.length; at += rowLength) data[at] = 2;
  const predictor = `/DecodeParms <</Predictor 12 /Columns ${rowLength - 1}>>`;
  return streamObject(`/Type /XRef\n/Size ${size}\n/W [${widths.join(' ')}]\n${predictor}\n${trailer}`, data);
}

function writeRow(view: DataView, at: number, place: ObjectPlace | undefined): void {
  if (place === undefined) return;
  const isPacked = typeof place === 'object';
  view.setUint8(at + 1, isPacked ? 2 : 1);
  view.setUint32(at + 2, isPacked ? place.stream : place);
  if (isPacked) view.setUint16(at + 6, place.index);
}
