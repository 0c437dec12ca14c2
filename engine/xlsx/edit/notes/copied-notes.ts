// Notes and comments that go along with copied cells, also into another workbook.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { CopiedEntry, CopiedNote } from '#xlsx/edit/clipboard/belongings.ts';
import { type CopiedCells, sheetRange, sourceSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import { landings, type Placement } from '#xlsx/edit/clipboard/placement.ts';
import { lenientRoot } from '#xlsx/edit/older-shapes/older-drawing.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { cellAddress, type Position, positionIn, type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import {
  cloneRaw,
  elementChildren,
  isElement,
  localName,
  type RawElement,
  rawChild,
  rawChildren,
  rawElement,
  rawText,
  renamedRaw,
} from '#xlsx/raw-xml/element.ts';
import { parseRawXml } from '#xlsx/raw-xml/parse.ts';
import { noteKey, sheetNotes } from '#xlsx/read/notes.ts';
import { type CommentsDraft, editNotes } from './comments-draft.ts';
import { boxBeside, boxOnSheet, needsNoPart, plainShape, shapesOfNotes } from './note-drawing.ts';
import { notesGeometry } from './write-notes.ts';
import { newId } from './write-threads.ts';

/** As many boxes as other programs open without trouble. */
const mostNotes = 20_000;

/** The notes that lie on the copied cells. */
export function notesOf(editor: WorkbookEditor, copied: CopiedCells): readonly CopiedNote[] {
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
  const held = [...sheetNotes(book, sheet).values()].some(({ row, column }) =>
    rangeHolds(range, row, column),
  );
  const part = held ? source.related(sheet.part, 'comments') : undefined;
  if (!part) return [];
  const { root } = parseRawXml(source.partPeek(part));
  const authors = rawChildren(rawChild(root, 'authors'), 'author').map(rawText);
  const drawing = source
    .relationships(sheet.part)
    .filter(({ type, target }) => type.endsWith('/vmlDrawing') && source.has(target))
    .map(({ target }) => shapesOfNotes(lenientRoot(new TextDecoder().decode(source.partPeek(target)))));
  const threads = storedThreads(book, sheet, workbook);
  const geometry = notesGeometry({ options }, sheet);
  return rawChildren(rawChild(root, 'commentList'), 'comment').flatMap((comment): readonly CopiedNote[] => {
    const place = positionIn(comment.attrs.get('ref'));
    if (!place || !rangeHolds(range, place.row, place.column)) return [];
    const key = noteKey(place.row, place.column);
    const shape = drawing.map(shapes => shapes.get(key)).find(each => each !== undefined);
    const thread = threads.get(key);
    return [
      {
        ...place,
        author: authors[Number(comment.attrs.get('authorId') ?? 0)] ?? '',
        text: plain(rawChild(comment, 'text') ?? rawElement('text')),
        box: boxBeside(place, shape, geometry),
        ...(shape && needsNoPart(shape) && { shape: cloneRaw(shape) }),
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
  const elements = (name: string | undefined) =>
    name && source.has(name) ? elementChildren(parseRawXml(source.partPeek(name)).root) : [];
  const persons = new Map(elements(people).map(each => [each.attrs.get('id'), plain(each)]));
  const threads = new Map<string, CopiedEntry[]>();
  const known = new Map<string | undefined, CopiedEntry[]>();
  for (const entry of elements(part)) {
    const place = positionIn(entry.attrs.get('ref'));
    const person = persons.get(entry.attrs.get('personId'));
    // Whoever is mentioned was told already.
    const { name, attrs, children } = plain(entry);
    const told = children.filter(node => !isElement(node) || node.name !== 'mentions');
    const copied = { entry: { name, attrs, children: told }, ...(person && { person }) };
    const answered = known.get(entry.attrs.get('parentId'));
    answered?.push(copied);
    const thread = answered ?? [copied];
    if (place && !answered) threads.set(noteKey(place.row, place.column), thread);
    if (entry.attrs.has('id')) known.set(entry.attrs.get('id'), thread);
  }
  return threads;
}

const plain = (element: RawElement): RawElement => renamedRaw(element, localName);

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
  const gone = [...sheetNotes(editor.book, sheet).values()]
    .filter(
      ({ row, column }) =>
        places.has(noteKey(row, column)) || cleared.some(range => rangeHolds(range, row, column)),
    )
    .map(({ row, column }) => noteKey(row, column));
  if (landed.length === 0 && gone.length === 0) return;
  if (landed.length > mostNotes) {
    throw new UserFacingError(
      tr('This would make {count} notes. Select fewer cells, or paste the values only.', {
        count: landed.length,
      }),
    );
  }
  const geometry = notesGeometry(editor, sheet);
  editNotes(editor, ref, draft => {
    draft.remove(new Set(gone));
    for (const note of landed) addNote(draft, note, geometry);
  });
}

/** A comment gets ids of its own, by which its answers and the note for older programs know it. */
function addNote(draft: CommentsDraft, note: CopiedNote, geometry: SheetGeometry): void {
  const { row, column, text, shape, thread } = note;
  const id = thread && newId();
  draft.add(
    { row, column, author: id ? `tc=${id}` : note.author, text, ...(id && { thread: id }) },
    shape ? cloneRaw(shape) : plainShape(),
    boxOnSheet(note, note.box, geometry),
    geometry,
  );
  if (!id) return;
  const ref = cellAddress(row, column);
  draft.addThread(
    thread.map(({ entry, person }, at) => {
      const attrs = new Map(entry.attrs).set('ref', ref).set('id', at === 0 ? id : newId());
      if (at > 0) attrs.set('parentId', id);
      if (person) attrs.set('personId', draft.person(person));
      return { ...entry, attrs };
    }),
  );
}

/** The notes as they lie after a move; one for each cell that gets it. */
export const placedNotes = (notes: readonly CopiedNote[], placement: Placement): readonly CopiedNote[] =>
  notes.flatMap(note => cellsOf(note, placement).map(cell => ({ ...note, ...cell })));

/** Notes go along with cells that change their places on the sheet. Call it within a step. */
export function moveNotes(editor: WorkbookEditor, ref: SheetRef, placement: Placement): void {
  const sheet = editor.sheet(ref);
  const places = new Map<string, Position>();
  for (const { row, column } of sheetNotes(editor.book, sheet).values()) {
    const [moved] = landings({ top: row, bottom: row, left: column, right: column }, placement);
    if (moved && (moved.top !== row || moved.left !== column)) {
      places.set(noteKey(row, column), { row: moved.top, column: moved.left });
    }
  }
  if (places.size > 0) editNotes(editor, ref, draft => draft.move(places, notesGeometry(editor, sheet)));
}

/** Takes the notes off the cells. Call it within a step. */
export function clearNotes(editor: WorkbookEditor, ref: SheetRef, range: Range): void {
  pasteNotes(editor, ref, [], { rows: [], columns: [] }, [range]);
}

function cellsOf({ row, column }: CopiedNote, placement: Placement): readonly Position[] {
  const single = { top: row, bottom: row, left: column, right: column };
  return landings(single, placement).flatMap(({ top, bottom, left, right }) => {
    const count = (bottom - top + 1) * (right - left + 1);
    const width = right - left + 1;
    return Array.from({ length: Math.min(count, mostNotes + 1) }, (_, at) => ({
      row: top + Math.floor(at / width),
      column: left + (at % width),
    }));
  });
}
