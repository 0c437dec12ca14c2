// The edits of notes and comments.
import { listOf } from '#core/checks/list-checks.ts';
import { must, oneOf, optionalString, requireBoolean, requireString } from '#core/checks/value-checks.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { always, kind } from '#xlsx/edit/records/edit-kind.ts';
import { addNote, changeNote, deleteNotes, type NotesMeant, placeNote, showNotes } from './write-notes.ts';
import {
  addComment,
  answerComment,
  changeComment,
  convertNotes,
  deleteComment,
  resolveComment,
} from './write-threads.ts';

/**
 * Blanks alone are refused too, but the text is passed on untrimmed.
 */
const someText = must(
  value => typeof value === 'string' && value.trim() !== '',
  'must be a text that isn’t empty',
);

/**
 * `Number.isFinite` doesn't convert, so "12", NaN and Infinity fail, as does a missing side. The
 * `?.` lets null fail with this message instead of throwing a TypeError.
 */
const box = must(
  value =>
    ['x', 'y', 'width', 'height'].every(name =>
      Number.isFinite((value as Partial<Record<string, unknown>>)?.[name]),
    ),
  'must have x, y, width and height',
);

interface Written {
  readonly text: string;
  /** Who wrote it, where that isn't the person at the window. */
  readonly author?: string;
}

/**
 * Each entry pairs the checks of an edit's fields with the name of its step and the function that
 * does the work. Edits of notes, and `add_comment`, work on the cells of the target that `run`
 * gets as its second argument. Those that name a comment by id ignore that target, and so does the
 * conversion of the whole workbook; these are marked `anywhere`.
 */
export const noteKinds = {
  add_note: kind<Written>({
    fields: { text: requireString, author: optionalString },
    step: () => tr('New Note'),
    // The default applies when the field is left out: an empty string given as author stays empty.
    // Without an author in the options the name is empty as well.
    run: (editor, { sheet, active }, { text, author = editor.options.author ?? '' }) =>
      addNote(editor, sheet.id, active, text, author),
    help: 'Puts a note on a cell: a text in a box that shows under the pointer.',
  }),
  change_note: kind<{ readonly text: string }>({
    fields: { text: requireString },
    step: () => tr('Edit Note'),
    run: (editor, { sheet, active }, { text }) => changeNote(editor, sheet.id, active, text),
    help: 'Gives a cell’s note another text.',
  }),
  delete_notes: kind<{ readonly what: NotesMeant }>({
    fields: { what: oneOf('notes', 'comments', 'all') },
    // The name follows `what`, not what the cells turn out to hold: 'all' reads as clearing
    // comments even where there are just notes.
    step: ({ what }) =>
      what === 'notes'
        ? tr('Delete Note')
        : what === 'comments'
          ? tr('Delete Comment')
          : tr('Clear Comments'),
    // Takes `shown` from the target, where adding a note takes the one active cell and showing
    // notes takes `ranges`. These aren't interchangeable.
    run: (editor, { sheet, shown }, { what }) => deleteNotes(editor, sheet.id, shown, what),
    repeats: true,
    help: 'Takes the notes, the comments or both off cells.',
  }),
  show_notes: kind<{ readonly shown: boolean }>({
    fields: { shown: requireBoolean },
    step: ({ shown }) => (shown ? tr('Show Note') : tr('Hide Note')),
    run: (editor, { sheet, ranges }, { shown }) => showNotes(editor, sheet.id, ranges, shown),
    repeats: true,
    help: 'Has the notes of the cells stay on the sheet, or show only under the pointer.',
  }),
  /** In pixels at 100 %, from the sheet's corner. */
  place_note: kind<{ readonly box: Box }>({
    fields: { box },
    step: () => tr('Move Note'),
    // The box counts from the sheet's corner, unlike the box of a copied note, which counts from
    // its cell.
    run: (editor, { sheet, active }, fields) => placeNote(editor, sheet.id, active, fields.box),
    // Somebody drags it.
    help: false,
  }),
  add_comment: kind<Written & { /** By which the new comment is known. */ readonly id?: string }>({
    fields: { text: someText, author: optionalString, id: optionalString },
    step: () => tr('New Comment'),
    // A caller that has to refer to the comment afterwards can choose its `id` here; left out, it
    // reaches `addComment` as undefined.
    run: (editor, { sheet, active }, { text, author = editor.options.author ?? '', id }) =>
      addComment(editor, sheet.id, active, text, author, id),
    help: 'Writes a comment about a cell, or answers the one that it has.',
  }),
  answer_comment: kind<Written & { /** The id of an entry. */ readonly comment: string }>({
    fields: { comment: requireString, text: someText, author: optionalString },
    step: () => tr('Reply'),
    // The comment's id alone says where the answer goes, so the active cell plays no part.
    run: (editor, _, { comment, text, author = editor.options.author ?? '' }) =>
      answerComment(editor, comment, text, author),
    anywhere: always,
    help: 'Answers a comment, by its id.',
  }),
  change_comment: kind<{ readonly comment: string; readonly text: string }>({
    fields: { comment: requireString, text: someText },
    step: () => tr('Edit Comment'),
    run: (editor, _, { comment, text }) => changeComment(editor, comment, text),
    anywhere: always,
    help: 'Gives a comment another text.',
  }),
  delete_comments: kind<{ readonly comments: readonly string[] }>({
    fields: { comments: listOf(requireString) },
    step: () => tr('Delete Comment'),
    run(editor, _, { comments }) {
      // The ids are handled one by one in the order given, within a single run of the edit, so
      // that several discussions go under one step name.
      for (const id of comments) deleteComment(editor, id);
    },
    anywhere: always,
    help: 'Deletes comments with their answers, by their ids.',
  }),
  resolve_comment: kind<{ readonly comment: string; readonly done: boolean }>({
    fields: { comment: requireString, done: requireBoolean },
    step: ({ done }) => (done ? tr('Resolve Thread') : tr('Reopen Thread')),
    // One edit serves both directions: `done` true resolves and false reopens, and the step's name
    // follows the same flag.
    run: (editor, _, { comment, done }) => resolveComment(editor, comment, done),
    anywhere: always,
    help: 'Marks a discussion as done, or opens it again; `comment` is its id.',
  }),
  notes_to_comments: kind({
    fields: {},
    step: () => tr('Convert to Comments'),
    // Takes no fields and passes nothing but the editor, so the selection can't narrow it down.
    run: editor => convertNotes(editor),
    anywhere: always,
    help: 'Makes all notes of the workbook comments, which can be answered.',
  }),
};
