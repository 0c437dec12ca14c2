// The drawing of an old sheet: its pieces lie between the records that tell what its objects are and what they say.

import { joinArrays } from '#core/bytes/join-arrays.ts';
import { artRecords } from '#legacy/art/records.ts';
import type { ArtProperties, ArtShape } from '#legacy/art/shape.ts';
import { readDrawing } from '#legacy/art/shapes.ts';
import { tried, u16 } from '#legacy/shared/bytes.ts';
import { MAX_SHAPES } from '#legacy/shared/limits.ts';
import type { SheetRecords } from '#legacy/workbook/read/sheet-records.ts';
import type { BiffRecord } from '#legacy/workbook/records/biff-records.ts';
import { sheetRecord } from '#legacy/workbook/records/record-types.ts';
import { type ObjectText, readObjectText } from './object-text.ts';
import { olderShape } from './older-objects.ts';

/** What an object is, by the numbers that its record has for it. */
export const objectType = {
  group: 0,
  chart: 5,
  text: 6,
  picture: 8,
  dropDown: 0x14,
  note: 0x19,
} as const;

export interface SheetObject {
  readonly type: number;
  readonly id: number;
  /** The window put it there, as it does with the arrows of filters. */
  readonly isWindowPart: boolean;
  readonly record: BiffRecord;
}

export interface SheetShapes {
  readonly shapes: readonly ArtShape[];
  readonly objects: readonly SheetObject[];
  objectOf(shape: ArtShape): SheetObject | undefined;
  textOf(shape: ArtShape): ObjectText | undefined;
}

export function readSheetShapes(sheet: SheetRecords, defaults: ArtProperties | undefined): SheetShapes {
  const pieces: Uint8Array[] = [];
  let length = 0;
  const add = (...more: readonly Uint8Array[]) => {
    pieces.push(...more);
    for (const piece of more) length += piece.length;
  };
  // What belongs to an object stands behind the piece of the drawing that ends with it.
  const objects = new Map<number, SheetObject>();
  const texts = new Map<number, ObjectText>();
  const older: ArtShape[] = [];
  const { drawing, object, objectText } = sheetRecord;
  for (const record of sheet.inOrder(drawing, object, objectText)) {
    if (record.type === drawing) add(record.data, ...record.continues);
    else if (record.type === object) {
      const found = tried(() => readObject(record));
      if (found) objects.set(length, found);
      else {
        const shape = tried(() => olderShape(record.data));
        if (shape && older.length < MAX_SHAPES) older.push(shape);
      }
      add(...record.continues);
    } else {
      const text = tried(() => readObjectText(record));
      if (text) texts.set(length, text);
      add(...(text?.rest ?? []));
    }
  }
  const data = joinArrays(pieces);
  const endOf = (part: Uint8Array | undefined) =>
    part ? part.byteOffset + part.byteLength - data.byteOffset : -1;
  const [whole] = artRecords(data);
  return {
    shapes: [...older, ...(whole ? readDrawing(whole.body, defaults).shapes : [])],
    objects: [...objects.values()],
    objectOf: shape => objects.get(endOf(shape.clientData)),
    textOf: shape => texts.get(endOf(shape.text)),
  };
}

const mainPart = 0x15;
const windowPart = 0x100;

function readObject(record: BiffRecord): SheetObject {
  const { data } = record;
  if (u16(data, 0) !== mainPart) throw new Error('An object doesn’t tell what it is');
  const type = u16(data, 4);
  const isWindowPart = type === objectType.dropDown && (u16(data, 8) & windowPart) !== 0;
  return { type, id: u16(data, 6), isWindowPart, record };
}
