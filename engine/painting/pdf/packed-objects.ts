// Packs the many small objects of a PDF into compressed streams, and writes the table that finds them there.
import { joinArrays } from '#core/bytes/join-arrays.ts';
import { flateData } from './flate.ts';
import { fromLatin1 } from './pdf-syntax.ts';

export interface SmallObject {
  readonly number: number;
  readonly body: string;
}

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
 * Puts objects together with those of like length: the cells of a table differ in a few digits, and rows that stand below
 * each other are stored by their differences. What has few of its kind stands as it is.
 */
export class ObjectPacker {
  readonly #alike = new Map<number, SmallObject[]>();

  /** Answers a run as soon as there are enough objects for a stream. */
  add(object: SmallObject): ObjectRun | undefined {
    const width = rowWidth(object);
    const alike = this.#alike.get(width);
    if (!alike) this.#alike.set(width, [object]);
    else if (alike.push(object) === mostInStream) {
      this.#alike.delete(width);
      return { objects: alike, width };
    }
    return undefined;
  }

  /** The runs of all others. */
  rest(): readonly ObjectRun[] {
    const kinds = [...this.#alike];
    const few = kinds.filter(([, alike]) => alike.length < fewestInRows).flatMap(([, alike]) => alike);
    const portions = Array.from({ length: Math.ceil(few.length / mostInStream) }, (_, index) => ({
      objects: few.slice(index * mostInStream, (index + 1) * mostInStream),
    }));
    const many = kinds.filter(([, alike]) => alike.length >= fewestInRows);
    return [...many.map(([width, objects]) => ({ objects, width })), ...portions];
  }
}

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

/** Where each object is found: by its offset in the file, or by its place in a stream. */
export class ObjectTable {
  #rows = new DataView(new ArrayBuffer(1024 * rowLength));

  setOffset(number: number, offset: number): void {
    this.#write(number, 1, offset, 0);
  }

  setPacked(number: number, stream: number, index: number): void {
    this.#write(number, 2, stream, index);
  }

  /** Nothing for an object that is packed or missing. */
  offset(number: number): number | undefined {
    const at = number * rowLength;
    const isPlain = at < this.#rows.byteLength && this.#rows.getUint8(at) === 1;
    return isPlain ? this.#rows.getUint32(at + 1) : undefined;
  }

  /** The table of all objects with numbers below `size`, as a stream object that is the file's trailer as well. */
  stream(size: number, trailer: string): Uint8Array {
    const data = new Uint8Array(size * rowLength);
    data.set(new Uint8Array(this.#rows.buffer, 0, Math.min(data.length, this.#rows.byteLength)));
    return streamOfRows(`/Type /XRef\n/Size ${size}\n/W [${widths.join(' ')}]\n${trailer}`, data, rowLength);
  }

  #write(number: number, kind: number, place: number, index: number): void {
    const at = number * rowLength;
    if (at + rowLength > this.#rows.byteLength) {
      const larger = new Uint8Array(2 * (at + rowLength));
      larger.set(new Uint8Array(this.#rows.buffer));
      this.#rows = new DataView(larger.buffer);
    }
    this.#rows.setUint8(at, kind);
    this.#rows.setUint32(at + 1, place);
    this.#rows.setUint16(at + 5, index);
  }
}
