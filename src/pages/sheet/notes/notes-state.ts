// What the page knows of notes and comments: all comments of the workbook, and what the active cell has.
import { boxOfObject } from '#pages/sheet/objects/object-actions.ts';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { GridWindow } from '#pages/sheet/worker/window/grid-window.ts';
import type { Box } from '#types/scene.ts';
import { boxOfNote } from '#xlsx/drawings/note-boxes.ts';
import { cellOfNote } from '#xlsx/edit/notes/write-notes.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { noteShapes } from '#xlsx/read/note-shapes.ts';
import { noteKey, type SheetNote, type SheetNotes, sheetNotes } from '#xlsx/read/notes.ts';

/** A comment that can be answered, with the sheet on which it is. */
export interface PlacedComment extends SheetNote {
  readonly sheet: string;
}

export interface NotesState {
  /** Sheet by sheet, row by row; the same list until one changes. */
  readonly comments: readonly PlacedComment[];
  /** The active cell's. */
  readonly here?: SheetNote;
  /** The note there shows all the time. */
  readonly shown: boolean;
  /** Where its box belongs in the window, in device pixels. */
  readonly box: Box;
  /** The sheet has notes or comments. */
  readonly any: boolean;
  /** The workbook has plain notes. */
  readonly plain: boolean;
}

export function notesState(session: SheetSession, window: GridWindow): NotesState {
  const { book, sheet, selection } = session;
  const notes = sheetNotes(book, sheet);
  const place = cellOfNote(sheet, selection.active);
  const here = notes.get(noteKey(place.row, place.column));
  const shape = noteShapes(book.package, sheet).get(noteKey(place.row, place.column));
  const box = boxOfNote(place, shape, { geometry: session.geometry(sheet), pointsPerUnit: 0.75 });
  const { comments, plain } = commentsOf(book);
  return {
    comments,
    ...(here && { here }),
    shown: shape?.shown === true,
    box: boxOfObject(window, box),
    any: notes.size > 0,
    plain,
  };
}

interface KnownComments {
  readonly of: readonly SheetNotes[];
  readonly comments: readonly PlacedComment[];
  readonly plain: boolean;
}

let known: KnownComments = { of: [], comments: [], plain: false };

/** A worker has one workbook, whose notes are the same record until one changes. */
function commentsOf(book: Workbook): KnownComments {
  const of = book.sheets.map(sheet => sheetNotes(book, sheet));
  if (of.length === known.of.length && of.every((notes, at) => notes === known.of[at])) return known;
  const inOrder = (notes: SheetNotes) =>
    [...notes.values()].sort((one, other) => one.row - other.row || one.column - other.column);
  const comments = of.flatMap((notes, at) =>
    inOrder(notes).flatMap(note => (note.threaded ? { ...note, sheet: book.sheets[at]!.name } : [])),
  );
  const plain = of.some(notes => [...notes.values()].some(({ threaded }) => !threaded));
  known = { of, comments, plain };
  return known;
}

/** Selects the next cell of the sheet that has a note, or the one before it, around its ends. */
export function goToNote(session: SheetSession, by: 1 | -1): void {
  const { row, column } = session.selection.active;
  const notes = [...sheetNotes(session.book, session.sheet).values()].filter(({ threaded }) => !threaded);
  const order = (note: SheetNote) => note.row - row || note.column - column;
  const sorted = notes.sort((one, other) => one.row - other.row || one.column - other.column);
  const ahead = by > 0 ? sorted.filter(note => order(note) > 0) : sorted.filter(note => order(note) < 0);
  const next = (ahead.length > 0 ? ahead : sorted).at(by > 0 ? 0 : -1);
  if (!next) return;
  session.select(
    selectedRange({ top: next.row, bottom: next.row, left: next.column, right: next.column }),
    true,
  );
  session.reveal(next);
}
