// The boxes of notes that show all the time, as objects of the sheet: they lie in front of all others.
import { tr } from '#types/tr.ts';
import { cellAddress, type Position } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { noteShapes } from '#xlsx/read/note-shapes.ts';
import { noteKey, sheetNotes } from '#xlsx/read/notes.ts';
import { boxOfNote, hasBox } from './note-boxes.ts';
import type { SheetObject } from './object-list.ts';
import type { ObjectsOptions } from './shown-object.ts';

const prefix = 'note ';

/** The cell of the note whose box has that id; nothing for other objects. */
export function cellOfNoteObject(id: string): Position | undefined {
  if (!id.startsWith(prefix)) return undefined;
  const [row, column] = id.slice(prefix.length).split(',').map(Number);
  return { row: row!, column: column! };
}

export const noteObjects = (
  book: Workbook,
  sheet: Sheet,
  places: Pick<ObjectsOptions, 'geometry' | 'pointsPerUnit'>,
): readonly SheetObject[] =>
  [...sheetNotes(book, sheet).values()]
    .filter(note => hasBox(book, sheet, note, false))
    .map(({ row, column }) => ({
      id: prefix + noteKey(row, column),
      name: tr('Note {cell}', { cell: cellAddress(row, column) }),
      kind: 'textBox',
      box: boxOfNote({ row, column }, noteShapes(book.package, sheet).get(noteKey(row, column)), places),
      rotation: 0,
      flipH: false,
      flipV: false,
      description: '',
      isHollow: false,
      keepsRatio: false,
      printed: true,
      follows: 'moveAndSize',
      locked: true,
      format: {},
    }));
