// Notes: texts in boxes beside cells. Each command is called within a step.
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { sameNamespace } from '#core/lossless/node.ts';
import { UserFacingError } from '#types/errors.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { assertAllowed } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type SheetGeometry, sheetGeometry, usualDigit } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { type Position, type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import { noteShapes } from '#xlsx/read/note-shapes.ts';
import { noteKey, type SheetNote, sheetNotes } from '#xlsx/read/notes.ts';
import { editNotes } from './comments-draft.ts';
import { boxBeside, boxOnSheet, plainShape } from './note-drawing.ts';
import { changedText, newText } from './note-text.ts';

/**
 * Boxes are measured with the digit width from the options, or the usual one where none is given.
 */
export const notesGeometry = (editor: Pick<WorkbookEditor, 'options'>, sheet: Sheet): SheetGeometry =>
  sheetGeometry(sheet, editor.options.digitWidth ?? usualDigit);

/** What a merged cell has, its first cell has. */
export function cellOfNote({ merges }: Sheet, { row, column }: Position): Position {
  // With B2:C3 merged, C3 gives row 2, column 2. A cell outside all merges gives itself.
  const merge = merges.find(range => rangeHolds(range, row, column));
  return merge ? { row: merge.top, column: merge.left } : { row, column };
}

/**
 * Looks at exactly this cell, so pass the place through `cellOfNote` first; a note in a merged
 * range isn't found from its other cells. Comments that can be answered are found as well, marked
 * `threaded`.
 */
export const noteAt = (editor: WorkbookEditor, sheet: Sheet, place: Position): SheetNote | undefined =>
  sheetNotes(editor.book, sheet).get(noteKey(place.row, place.column));

/** Puts a note on a cell that has none. */
export function addNote(
  editor: WorkbookEditor,
  ref: SheetRef,
  position: Position,
  text: string,
  author: string,
): void {
  const sheet = editor.sheet(ref);
  assertAllowed(sheet, 'objects');
  const place = cellOfNote(sheet, position);
  const known = noteAt(editor, sheet, place);
  // Both kinds share the one place a cell has, so either stands in the way of a new note; they
  // differ in what the user can do about it.
  if (known?.threaded) throw new UserFacingError(tr('This cell already has a comment. Reply to it instead.'));
  if (known) throw new UserFacingError(tr('This cell already has a note. Edit it instead.'));
  const geometry = notesGeometry(editor, sheet);
  const box = boxOnSheet(place, boxBeside(place, undefined, geometry), geometry);
  editNotes(editor, ref, draft =>
    draft.add({ ...place, author, text: newText(text, author) }, plainShape(), box, geometry),
  );
}

/** Gives a cell's note another text; the looks of the old one stay. */
export function changeNote(editor: WorkbookEditor, ref: SheetRef, position: Position, text: string): void {
  const sheet = editor.sheet(ref);
  assertAllowed(sheet, 'objects');
  const place = cellOfNote(sheet, position);
  const known = noteAt(editor, sheet, place);
  if (!known || known.threaded) throw new UserFacingError(tr('This cell has no note.'));
  // The same text again ends here, before anything is edited.
  if (known.entries[0].text === text) return;
  editNotes(editor, ref, draft => {
    // The draft must have this note, as it was found in the book just before.
    const note = draft.note(noteKey(place.row, place.column))!;
    const old = first(note, 'text') ?? create(sameNamespace(note, 'text'));
    // The new text goes first and takes the place of the old one, while the note's other children
    // are kept in their order. A note without a text has an empty one made in its own namespace to
    // start from.
    note.children = [changedText(old, text), ...note.children.filter(each => each !== old)];
  });
}

export type NotesMeant = 'notes' | 'comments' | 'all';

/** Takes the notes, the comments or both off cells. */
export function deleteNotes(
  editor: WorkbookEditor,
  ref: SheetRef,
  ranges: readonly Range[],
  what: NotesMeant,
): void {
  const sheet = editor.sheet(ref);
  // For 'notes' the inner comparison asks for `threaded` to be false, for 'comments' to be true. A
  // note on a merged cell is met only by a range that holds its first cell.
  const gone = [...sheetNotes(editor.book, sheet).values()].filter(
    ({ row, column, threaded }) =>
      (what === 'all' || threaded === (what === 'comments')) &&
      ranges.some(range => rangeHolds(range, row, column)),
  );
  // Comes before the check for protection, so that deleting where there is nothing raises no error
  // on a protected sheet.
  if (gone.length === 0) return;
  assertAllowed(sheet, 'objects');
  const keys = new Set(gone.map(({ row, column }) => noteKey(row, column)));
  editNotes(editor, ref, draft => draft.remove(keys));
}

/** Notes on these cells show all the time, or only under the pointer. */
export function showNotes(
  editor: WorkbookEditor,
  ref: SheetRef,
  ranges: readonly Range[],
  shown: boolean,
): void {
  const sheet = editor.sheet(ref);
  const shapes = noteShapes(editor.book.package, sheet);
  // Only notes whose state differs are edited. One without a shape counts as hidden, so hiding it
  // changes nothing. Comments are left out whatever the ranges.
  const meant = [...sheetNotes(editor.book, sheet).values()].filter(
    ({ row, column, threaded }) =>
      !threaded &&
      ranges.some(range => rangeHolds(range, row, column)) &&
      (shapes.get(noteKey(row, column))?.shown ?? false) !== shown,
  );
  if (meant.length === 0) return;
  assertAllowed(sheet, 'objects');
  editNotes(editor, ref, draft => draft.boxes.show(meant, shown));
}

/** Moves or sizes the box of a cell's note: in pixels at 100 %, from the sheet's corner. */
export function placeNote(editor: WorkbookEditor, ref: SheetRef, position: Position, box: Box): void {
  const sheet = editor.sheet(ref);
  assertAllowed(sheet, 'objects');
  const place = cellOfNote(sheet, position);
  // Here `threaded` isn't looked at, unlike in `changeNote`: the box that stands for a comment can
  // be placed, too.
  if (!noteAt(editor, sheet, place)) throw new UserFacingError(tr('This cell has no note.'));
  editNotes(editor, ref, draft => draft.boxes.place(place, box, notesGeometry(editor, sheet)));
}
