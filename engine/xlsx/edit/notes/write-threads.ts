// Comments that can be answered. For older programs, a note that says the same stands in each one's cell. Every command is
// called within a step.
import { newGuid } from '#core/bytes/new-guid.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { assertAllowed } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { cellAddress, type Position } from '#xlsx/model/address.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import { noteKey, type SheetNote, sheetNotes } from '#xlsx/read/notes.ts';
import { type CommentsDraft, editNotes } from './comments-draft.ts';
import { boxBeside, boxOnSheet, plainShape } from './note-drawing.ts';
import { textPart } from './note-text.ts';
import { cellOfNote, noteAt, notesGeometry } from './write-notes.ts';

/** Begins a comment on a cell, or answers the one that is there. */
export function addComment(
  editor: WorkbookEditor,
  ref: SheetRef,
  position: Position,
  text: string,
  author: string,
  id = newGuid(),
): void {
  const sheet = editor.sheet(ref);
  assertAllowed(sheet, 'objects');
  const place = cellOfNote(sheet, position);
  const known = noteAt(editor, sheet, place);
  // A plain note can't be answered, so it isn't turned into a comment silently; `convertNotes`
  // does that.
  if (known && !known.threaded)
    throw new UserFacingError(tr('This cell has a note. Delete the note to add a comment.'));
  if (known) {
    // The text becomes an answer to the discussion's first entry. It gets an id of its own there,
    // and the `id` passed in goes unused.
    answerComment(editor, known.entries[0].id!, text, author);
    return;
  }
  // One id ties the two forms together: it is that of the entry, it follows `tc=` in the older
  // note's author, and it is given as the note's `thread`.
  editNotes(editor, ref, draft => {
    draft.addThread([entryOf(draft, place, text, author, { id })]);
    const geometry = notesGeometry(editor, sheet);
    const box = boxOnSheet(place, boxBeside(place, undefined, geometry), geometry);
    const older = create('text', {}, [textPart('t', olderText([text]))]);
    draft.add({ ...place, author: `tc=${id}`, text: older, thread: id }, plainShape(), box, geometry);
  });
}

export function answerComment(editor: WorkbookEditor, id: string, text: string, author: string): void {
  // `id` may be that of any entry. The parent is the first one all the same, so discussions stay
  // one level deep: an answer to an answer stands beside it.
  const { sheet, place, first: firstId } = found(editor, id);
  editNotes(editor, sheet.id, draft => {
    draft.addThread([entryOf(draft, place, text, author, { id: newGuid(), parentId: firstId })]);
    // Must follow `addThread`, since the older text is put together from the entries in the draft.
    writeOlder(draft, place);
  });
}

/** Gives a comment or an answer another text. Who was mentioned in the old one has been told. */
export function changeComment(editor: WorkbookEditor, id: string, text: string): void {
  const { sheet, place, entry } = found(editor, id);
  if (entry.text === text) return;
  editNotes(editor, sheet.id, draft => {
    const stored = storedEntry(draft, id);
    const written = textPart(sameNamespace(stored, 'text'), text);
    // The old text and its mentions are dropped, with or without a namespace prefix on their
    // names. Everything else the entry holds stays behind the new text.
    stored.children = [written, ...elements(stored).filter(each => !/:?(?:text|mentions)$/.test(each.name))];
    writeOlder(draft, place);
  });
}

/** Deletes an answer; the first entry takes the whole discussion along. */
export function deleteComment(editor: WorkbookEditor, id: string): void {
  const { sheet, place, first: firstId } = found(editor, id);
  editNotes(editor, sheet.id, draft => {
    // Removing by cell takes the note and its discussion together, so nothing is left for
    // `writeOlder` to write. For an answer, the older text is written again without it.
    if (id === firstId) draft.remove(new Set([noteKey(place.row, place.column)]));
    else {
      draft.removeEntry(id);
      writeOlder(draft, place);
    }
  });
}

export function resolveComment(editor: WorkbookEditor, id: string, done: boolean): void {
  const { sheet, first: firstId, note } = found(editor, id);
  // A discussion without the mark counts as open, so reopening it changes nothing.
  if ((note.done ?? false) === done) return;
  editNotes(editor, sheet.id, draft => {
    // The mark stands on the first entry, even if `id` names an answer. Reopening passes undefined
    // rather than '0'.
    const element = storedEntry(draft, firstId);
    setAttribute(element, 'done', done ? '1' : undefined);
  });
}

/** Every note of the workbook becomes a comment that can be answered. */
export function convertNotes(editor: WorkbookEditor): void {
  const plain = (sheet: Sheet) =>
    [...sheetNotes(editor.book, sheet).values()].filter(({ threaded }) => !threaded);
  const meant = editor.book.sheets.filter(sheet => plain(sheet).length > 0);
  // Sheets are checked before any is edited: a single protected one with notes stops the
  // conversion for the whole workbook. Protected sheets without plain notes don't matter.
  const closed = meant.filter(({ protection }) => protection && !protection.allow.objects);
  if (closed.length > 0) throw new UserFacingError(blockedText(closed.map(({ name }) => `"${name}"`)));
  for (const sheet of meant) {
    const notes = plain(sheet);
    editNotes(editor, sheet.id, draft => {
      const geometry = notesGeometry(editor, sheet);
      // The old notes go first, since each cell gets a new one below. Their texts and places are
      // still at hand in `notes`, which was read before the draft was changed.
      draft.remove(new Set(notes.map(({ row, column }) => noteKey(row, column))));
      for (const place of notes) {
        const [{ text, author }] = place.entries;
        const id = newGuid();
        // Passed as not new, so the entry carries no time: when the note was written isn't known.
        draft.addThread([entryOf(draft, place, text, author, { id }, false)]);
        const older = create('text', {}, [textPart('t', olderText([text]))]);
        const box = boxOnSheet(place, boxBeside(place, undefined, geometry), geometry);
        const { row, column } = place;
        // Only row and column are passed on from `place`, which is a whole note with fields of its
        // own.
        draft.add({ row, column, author: `tc=${id}`, text: older, thread: id }, plainShape(), box, geometry);
      }
    });
  }
}

function blockedText(names: readonly string[]): string {
  // Three names give "A", "B" and "C", with commas between all but the last two; a single one
  // stands alone.
  const list = names.length > 1 ? `${names.slice(0, -1).join(', ')} and ${names.at(-1)}` : names[0]!;
  return names.length > 1
    ? tr(
        'The notes can’t be converted to comments because sheets {list} are protected. To convert them, unprotect the sheets. You might be requested to enter a password.',
        { list },
      )
    : tr(
        'The notes can’t be converted to comments because sheet {list} is protected. To convert them, unprotect the sheet. You might be requested to enter a password.',
        { list },
      );
}

interface FoundEntry {
  readonly sheet: Sheet;
  readonly place: Position;
  readonly note: SheetNote;
  /** The id of the comment that began the discussion. */
  readonly first: string;
  readonly entry: SheetNote['entries'][0];
}

/** Entries are known by their ids throughout the workbook. */
function found({ book }: WorkbookEditor, id: string): FoundEntry {
  // Goes through the sheets in order and stops at the first match. Plain notes are passed over.
  // Protection is checked here, on the sheet where the entry lies, so the commands that start from
  // an id don't check it themselves.
  for (const sheet of book.sheets) {
    for (const note of sheetNotes(book, sheet).values()) {
      const entry = note.threaded ? note.entries.find(each => each.id === id) : undefined;
      if (!entry) continue;
      assertAllowed(sheet, 'objects');
      const { row, column, entries } = note;
      return { sheet, place: { row, column }, note, first: entries[0].id!, entry };
    }
  }
  throw new UserFacingError(tr('The comment no longer exists'));
}

/**
 * Expects an id that `found` has just returned; for one that isn't in the draft, the result would
 * be undefined in spite of its type.
 */
const storedEntry = (draft: CommentsDraft, id: string): LosslessNode =>
  elements(draft.entries).find(each => attribute(each, 'id') === id)!;

/** An entry as the list of comments takes it. `isNew` for one that is written now. */
function entryOf(
  draft: CommentsDraft,
  { row, column }: Position,
  text: string,
  author: string,
  ids: { readonly id: string; readonly parentId?: string },
  isNew = true,
): LosslessNode {
  // A proposal only: the entry gets the id that `draft.person` returns, which needn't be the new
  // one made here.
  const person = create('person', {
    displayName: author,
    id: newGuid(),
    userId: author,
    providerId: 'None',
  });
  // The time is in UTC and cut to 22 characters, which leaves hundredths and drops the Z: seconds
  // of 05.678Z become 05.67.
  return create(
    'threadedComment',
    {
      ref: cellAddress(row, column),
      ...(isNew && { dT: new Date().toISOString().slice(0, 22) }),
      personId: draft.person(person),
      ...ids,
    },
    [textPart('text', text)],
  );
}

/** Writes anew what older programs show of a comment. */
function writeOlder(draft: CommentsDraft, { row, column }: Position): void {
  const note = draft.note(noteKey(row, column));
  if (!note) return;
  const ref = cellAddress(row, column);
  // Entries are matched by their cell, and their order in the list decides: the first is shown as
  // the comment, the others as replies.
  const texts = elements(draft.entries)
    .filter(entry => attribute(entry, 'ref') === ref)
    .map(each => textContent(first(each, 'text')));
  const text = create(sameNamespace(note, 'text'), {}, [
    textPart(sameNamespace(note, 't'), olderText(texts)),
  ]);
  // Replaces all the note held, so formatting in the older text doesn't outlast an answer, a
  // change or a deletion.
  note.children = [text];
}

/**
 * For 'x' and 'y' the notice is followed by "Comment:" with x and "Reply:" with y, each text
 * indented on its own line. Without any texts, an empty comment is shown.
 */
const olderText = ([firstId = '', ...answers]: readonly string[]): string =>
  [
    '[Threaded comment]\n\nThis comment can be answered in newer programs. What is changed here is lost when one of them opens the file.\n',
    `Comment:\n    ${firstId}`,
    ...answers.map(answer => `Reply:\n    ${answer}`),
  ].join('\n');
