// What other programs made for a sheet, such as documents: the sheet has a picture of it, and a storage beside the workbook
// its file.
import { stretch, tried, u16, u32 } from '#legacy/shared/bytes.ts';
import type { OldObject } from '#legacy/shared/embedded-files.ts';
import type { Streams } from '#legacy/shared/streams.ts';
import { objectType, type SheetObject } from './sheet-objects.ts';

const flagsPart = 8;
const sourcePart = 9;
const iconFlag = 8;
const tableToken = 2;

/** A byte for each letter. */
export const shortLetters = (bytes: Uint8Array): string =>
  Array.from(bytes, code => String.fromCharCode(code)).join('');

interface Embedded {
  /** Tells what the object is called, among other things. */
  readonly source: string;
  /** Where the record goes on behind it. */
  readonly end: number;
}

/** Where the data of one of the record's parts begins; fails without such a part. */
function partOf({ record: { data } }: SheetObject, type: number): number {
  let at = 0;
  while (u16(data, at) !== type) at += 4 + u16(data, at + 2);
  return at + 4;
}

/** Nothing for objects that no other program made, and for pictures of cells. */
export function embeddedObject(object: SheetObject): Embedded | undefined {
  if (object.type !== objectType.picture) return undefined;
  return tried(() => {
    const { data } = object.record;
    const at = partOf(object, sourcePart);
    const start = at + 2;
    const end = start + u16(data, at);
    const bytes = stretch(data, start, end - start);
    return bytes[6] === tableToken ? { source: shortLetters(bytes), end } : undefined;
  });
}

/** The object with its file; nothing where it has none. */
export function storedObject(object: SheetObject, streams: Streams): OldObject | undefined {
  const embedded = embeddedObject(object);
  return tried(() => {
    const { data } = object.record;
    const number = embedded && u32(data, embedded.end).toString(16).toUpperCase().padStart(8, '0');
    const storage = `MBD${number}`;
    const description = streams.read(`${storage}/\x01CompObj`);
    if (!description) return undefined;
    return {
      program: programIn(description),
      isIcon: (u16(data, partOf(object, flagsPart)) & iconFlag) !== 0,
      file() {
        const file = streams.fileOf(storage);
        if (!file) throw new Error('The object is gone');
        return file;
      },
    };
  });
}

/** The name of the program stands behind those of the object and of its format, of which some have a number. */
function programIn(description: Uint8Array): string {
  const name = 28 + 4 + u32(description, 28);
  const format = u32(description, name);
  const at = name + 4 + (format >= 0xfffffffe ? 4 : format);
  return shortLetters(stretch(description, at + 4, u32(description, at))).replace(/\0.*$/s, '');
}
