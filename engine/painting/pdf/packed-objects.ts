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
const mostInStream = 500;
const fewestInRows = 20;

/** A reference as wide as any other, with a blank before it: lists of them are rows, too. */
export const wideReference = (number: number): string => ` ${String(number).padStart(7)} 0 R`;

const referenceWidth = wideReference(1).length;
/** Longer objects are lists of references. */
const longestRow = 500;
/** Rows are a little wider than they need be, so that objects with a longer number stand with the others. */
const rowStep = 10;

const roundedUp = (length: number, step: number): number => Math.ceil(length / step) * step;

function rowWidth({ body }: SmallObject): number {
  const width = roundedUp(body.length + 1, rowStep);
  return width > longestRow ? referenceWidth : width;
}

/** Objects of one stream. */
export interface ObjectRun {
  readonly objects: readonly SmallObject[];
  /** How wide their rows are, where they stand in rows. */
  readonly width?: number;
}

/**
 * Objects put together with those of like length: the cells of a table differ in a few digits, and rows that stand below
 * each other are stored by their differences. What has few of its kind stands as it is.
 */
export function objectRuns(objects: readonly SmallObject[]): readonly ObjectRun[] {
  const kinds = [...Map.groupBy(objects, rowWidth)];
  const few = kinds.filter(([, alike]) => alike.length < fewestInRows).flatMap(([, alike]) => alike);
  const runs = kinds
    .filter(([, alike]) => alike.length >= fewestInRows)
    .flatMap(([width, alike]) => portions(alike).map(part => ({ objects: part, width })));
  return [...runs, ...portions(few).map(part => ({ objects: part }))];
}

const portions = (objects: readonly SmallObject[]): readonly (readonly SmallObject[])[] =>
  Array.from({ length: Math.ceil(objects.length / mostInStream) }, (_, index) =>
    objects.slice(index * mostInStream, (index + 1) * mostInStream),
  );

/** The stream object that holds a run. */
export function objectStream({ objects, width }: ObjectRun): Uint8Array {
  const line = (text: string) => `${width ? text.padEnd(roundedUp(text.length + 1, width) - 1) : text}\n`;
  const bodies = objects.map(({ body }) => line(body));
  let offset = 0;
  const places = objects.map(({ number }, index) => {
    const place = line(`${String(number).padStart(7)} ${String(offset).padStart(7)}`);
    offset += bodies[index]!.length;
    return place;
  });
  const head = places.join('');
  const entries = `/Type /ObjStm\n/N ${objects.length}\n/First ${head.length}`;
  const data = fromLatin1(head + bodies.join(''));
  return width ? streamOfRows(entries, data, width) : flateStream(entries, data);
}

function flateStream(entries: string, data: Uint8Array): Uint8Array {
  const packed = flateData(data);
  const head = `<<${entries}\n/Filter /FlateDecode\n/Length ${packed.length}>>\nstream\n`;
  return joinArrays([fromLatin1(head), packed, fromLatin1('\nendstream')]);
}

/** Each row says only how it differs from the one above, which makes nearly all of them equal. */
function streamOfRows(entries: string, data: Uint8Array, width: number): Uint8Array {
  const rows = new Uint8Array((data.length / width) * (width + 1));
  let to = 0;
  for (let from = 0; from < data.length; from++) {
    if (from % width === 0) rows[to++] = differsFromAbove;
    rows[to++] = data[from]! - (data[from - width] ?? 0);
  }
  return flateStream(`${entries}\n/DecodeParms <</Predictor 12 /Columns ${width}>>`, rows);
}

const differsFromAbove = 2;

/** Bytes for the kind of place, the offset or stream, and the index in it. */
const widths = [1, 4, 2] as const;
const rowLength = widths[0] + widths[1] + widths[2];

/** The table of all objects with numbers below `size`, as a stream object that is the file's trailer as well. */
export function tableStream(
  places: ReadonlyMap<number, ObjectPlace>,
  size: number,
  trailer: string,
): Uint8Array {
  const data = new Uint8Array(size * rowLength);
  const view = new DataView(data.buffer);
  for (let number = 0; number < size; number++) writeRow(view, number * rowLength, places.get(number));
  return streamOfRows(`/Type /XRef\n/Size ${size}\n/W [${widths.join(' ')}]\n${trailer}`, data, rowLength);
}

function writeRow(view: DataView, at: number, place: ObjectPlace | undefined): void {
  if (place === undefined) return;
  const isPacked = typeof place === 'object';
  view.setUint8(at, isPacked ? 2 : 1);
  view.setUint32(at + 1, isPacked ? place.stream : place);
  if (isPacked) view.setUint16(at + 5, place.index);
}
