// Notes and comments that go along with copied cells, also into another workbook.
import { newGuid } from '#core/bytes/new-guid.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, renamedTree } from '#core/lossless/edit.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, withoutPrefix } from '#core/lossless/node.ts';
import { storedRoot } from '#core/package/stored-trees.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { CopiedEntry, CopiedNote } from '#xlsx/edit/clipboard/belongings/belongings.ts';
import { type CopiedCells, sheetRange, sourceSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import { landings, type Placement } from '#xlsx/edit/clipboard/placement.ts';
import { lenientRoot } from '#xlsx/edit/older-shapes/older-drawing.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { cellAddress, type Position, positionIn, type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { noteKey, sheetNotes } from '#xlsx/read/notes.ts';
import { type CommentsDraft, editNotes } from './comments-draft.ts';
import { boxBeside, boxOnSheet, needsNoPart, plainShape, shapesOfNotes } from './note-drawing.ts';
import { notesGeometry } from './write-notes.ts';

/** As many boxes as other programs open without trouble. */
const mostNotes = 20_000;

/** The notes that lie on the copied cells. */
export function notesOf(editor: WorkbookEditor, copied: CopiedCells): readonly CopiedNote[] {
  // Notes that travel in `carried` win. Without them the notes are read from the source sheet,
  // over the range that was copied.
  const { book, carried } = copied;
  return (
    carried?.notes ?? copyNotes({ book, options: editor.options }, sourceSheet(copied), sheetRange(copied))
  );
}

/** The notes and comments whose cells lie in the range. */
export function copyNotes(
  { book, options }: { readonly book: Workbook; readonly options: WorkbookEditor['options'] },
  sheet: Sheet,
  range: Range,
): readonly CopiedNote[] {
  const { package: source, part: workbook } = book;
  // Tells from the sheet's notes whether one lies in the range, so that a copy without notes
  // returns before the comments and drawings are parsed.
  const held = [...sheetNotes(book, sheet).values()].some(({ row, column }) =>
    rangeHolds(range, row, column),
  );
  const part = held ? source.related(sheet.part, 'comments') : undefined;
  if (!part) return [];
  const root = storedRoot(source, part);
  // An author is known by its position here, because a comment's `authorId` is an index into this
  // list. A missing id counts as 0, and an index without an entry gives an empty name.
  const authors = elements(first(root, 'authors'), 'author').map(textContent);
  // A sheet can point to several drawings, and a shape is looked up in them in order, so the first
  // that has one for the cell wins. The lenient parser is needed as some of these drawings aren't
  // well-formed.
  const drawing = source
    .relationships(sheet.part)
    .filter(({ type, target }) => type.endsWith('/vmlDrawing') && source.has(target))
    .map(({ target }) => shapesOfNotes(lenientRoot(new TextDecoder().decode(source.partPeek(target)))));
  const threads = storedThreads(book, sheet, workbook);
  const geometry = notesGeometry({ options }, sheet);
  return elements(first(root, 'commentList'), 'comment').flatMap((comment): readonly CopiedNote[] => {
    const place = positionIn(attribute(comment, 'ref'));
    if (!place || !rangeHolds(range, place.row, place.column)) return [];
    const key = noteKey(place.row, place.column);
    const shape = drawing.map(shapes => shapes.get(key)).find(each => each !== undefined);
    const thread = threads.get(key);
    // The box is kept relative to the cell's top right corner, so it can be placed beside another
    // cell on a sheet with other column widths. The shape itself comes along only if it refers to
    // no other part; otherwise the paste draws a plain one, still with this box.
    return [
      {
        ...place,
        author: authors[Number(attribute(comment, 'authorId') ?? 0)] ?? '',
        text: plain(first(comment, 'text') ?? create('text')),
        box: boxBeside(place, shape, geometry),
        ...(shape && needsNoPart(shape) && { shape: cloneTree(shape) }),
        ...(thread && { thread }),
      },
    ];
  });
}

/** The comments of the sheet by their cells. */
function storedThreads(
  { package: source }: Workbook,
  { part: sheet }: Sheet,
  workbook: string,
): ReadonlyMap<string, readonly CopiedEntry[]> {
  const [part, people] = [source.related(sheet, 'threadedComment'), source.related(workbook, 'person')];
  // A sheet without comments, or a workbook without persons, gives an empty list here, so the
  // loops below need no checks.
  const entriesOf = (name: string | undefined) =>
    name && source.has(name) ? elements(storedRoot(source, name)) : [];
  const persons = new Map(entriesOf(people).map(each => [attribute(each, 'id'), plain(each)]));
  const threads = new Map<string, CopiedEntry[]>();
  // Maps an entry's id to the array of its whole thread, not to the entry alone. With A, B
  // answering A, and C answering B, the ids of A, B and C lead to one array [A, B, C].
  const known = new Map<string | undefined, CopiedEntry[]>();
  for (const entry of entriesOf(part)) {
    const place = positionIn(attribute(entry, 'ref'));
    const person = persons.get(attribute(entry, 'personId'));
    // Whoever is mentioned was told already.
    const element = plain(entry);
    const told = element.children.filter(node => typeof node === 'string' || node.name !== 'mentions');
    const copied = { entry: { ...element, children: told }, ...(person && { person }) };
    // A parent must come before its answers in the part: an entry whose parent isn't known yet
    // begins a thread of its own.
    const answered = known.get(attribute(entry, 'parentId'));
    answered?.push(copied);
    const thread = answered ?? [copied];
    // The cell comes from the entry that begins the thread; answers are pushed into the array that
    // is already stored, whatever their own `ref` says.
    if (place && !answered) threads.set(noteKey(place.row, place.column), thread);
    // The check matters: an entry stored under `undefined` would be found by each later entry
    // without a `parentId`, and separate threads would run into one.
    if (attribute(entry, 'id') !== undefined) known.set(attribute(entry, 'id'), thread);
  }
  return threads;
}

/**
 * Names lose their prefixes, so that a copy doesn't depend on those its source part declares.
 */
const plain = (element: LosslessNode): LosslessNode => renamedTree(element, withoutPrefix);

/**
 * Puts the notes where their cells went; `cleared` are the cells whose own notes go. Call it within the step that pastes.
 */
export function pasteNotes(
  editor: WorkbookEditor,
  ref: SheetRef,
  notes: readonly CopiedNote[],
  placement: Placement,
  cleared: readonly Range[] = [],
): void {
  const sheet = editor.sheet(ref);
  const landed = placedNotes(notes, placement);
  const places = new Set(landed.map(({ row, column }) => noteKey(row, column)));
  // A cell holds one note, so whatever lies where a note lands goes too, besides the notes in
  // `cleared`.
  const gone = [...sheetNotes(editor.book, sheet).values()]
    .filter(
      ({ row, column }) =>
        places.has(noteKey(row, column)) || cleared.some(range => rangeHolds(range, row, column)),
    )
    .map(({ row, column }) => noteKey(row, column));
  if (landed.length === 0 && gone.length === 0) return;
  // Checked before the draft is opened, so a paste that is too large changes no notes.
  if (landed.length > mostNotes) {
    throw new UserFacingError(
      tr('This would make {count} notes. Select fewer cells, or paste the values only.', {
        count: landed.length,
      }),
    );
  }
  const geometry = notesGeometry(editor, sheet);
  editNotes(editor, ref, draft => {
    // Removal comes first, since `gone` may name the very cells that get new notes below.
    draft.remove(new Set(gone));
    for (const note of landed) addNote(draft, note, geometry);
  });
}

/** A comment gets ids of its own, by which its answers and the note for older programs know it. */
function addNote(draft: CommentsDraft, note: CopiedNote, geometry: SheetGeometry): void {
  const { row, column, text, shape, thread } = note;
  // Made anew for each landing: a thread pasted on three cells becomes three threads with
  // different ids.
  const id = thread && newGuid();
  // The author `tc=` plus the id ties the note to the thread's first entry, which gets the same id
  // below. The shape is cloned because adding it to a drawing changes its id and anchor, and one
  // copied note may land on many cells.
  draft.add(
    { row, column, author: id ? `tc=${id}` : note.author, text, ...(id && { thread: id }) },
    shape ? cloneTree(shape) : plainShape(),
    boxOnSheet(note, note.box, geometry),
    geometry,
  );
  if (!id) return;
  const ref = cellAddress(row, column);
  draft.addThread(
    thread.map(({ entry, person }, at) => {
      const made = cloneTree(entry);
      setAttribute(made, 'ref', ref);
      // Answers get fresh ids and point straight at the first entry, so a chain of answers becomes
      // flat, in its old order.
      setAttribute(made, 'id', at === 0 ? id : newGuid());
      if (at > 0) setAttribute(made, 'parentId', id);
      if (person) setAttribute(made, 'personId', draft.person(person));
      return made;
    }),
  );
}

/** The notes as they lie after a move; one for each cell that gets it. */
const placedNotes = (notes: readonly CopiedNote[], placement: Placement): readonly CopiedNote[] =>
  notes.flatMap(note => cellsOf(note, placement).map(cell => ({ ...note, ...cell })));

/** Notes go along with cells that change their places on the sheet. Call it within a step. */
export function moveNotes(editor: WorkbookEditor, ref: SheetRef, placement: Placement): void {
  const sheet = editor.sheet(ref);
  const places = new Map<string, Position>();
  for (const { row, column } of sheetNotes(editor.book, sheet).values()) {
    const [moved] = landings({ top: row, bottom: row, left: column, right: column }, placement);
    // Notes whose cells have no landing or stay in place are left out. Keys are old cells and
    // values new ones, gathered before anything moves, so rows 2 and 3 can change places.
    if (moved && (moved.top !== row || moved.left !== column)) {
      places.set(noteKey(row, column), { row: moved.top, column: moved.left });
    }
  }
  if (places.size > 0) editNotes(editor, ref, draft => draft.move(places, notesGeometry(editor, sheet)));
}

/** Takes the notes off the cells. Call it within a step. */
export function clearNotes(editor: WorkbookEditor, ref: SheetRef, range: Range): void {
  // With no notes and an empty placement nothing lands, so what remains of a paste is the removal
  // within the range.
  pasteNotes(editor, ref, [], { rows: [], columns: [] }, [range]);
}

function cellsOf({ row, column }: CopiedNote, placement: Placement): readonly Position[] {
  const single = { top: row, bottom: row, left: column, right: column };
  return landings(single, placement).flatMap(({ top, bottom, left, right }) => {
    const count = (bottom - top + 1) * (right - left + 1);
    const width = right - left + 1;
    // Counts through the landing row by row: from row 5, column 2 with width 3, index 4 gives row
    // 6, column 3. One entry above the limit is enough for `pasteNotes` to refuse, so filling a
    // whole column doesn't build a million objects first.
    return Array.from({ length: Math.min(count, mostNotes + 1) }, (_, at) => ({
      row: top + Math.floor(at / width),
      column: left + (at % width),
    }));
  });
}
