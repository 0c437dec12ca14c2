// The notes and comments of one sheet while they are changed. They live in four places: a list of texts, the drawing with
// their boxes, the comments that can be answered, and the people who wrote these.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, keepChildren, named, renamedTree } from '#core/lossless/edit.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { youngerPrefix } from '#core/lossless/younger-prefix.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { Box } from '#types/scene.ts';
import { editOlderDrawing } from '#xlsx/edit/older-shapes/older-drawing.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { cellAddress, type Position, positionIn } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { noteKey } from '#xlsx/read/notes.ts';
import { NoteDrawing, noteType } from './note-drawing.ts';
import { type NotesHome, tidyLists } from './tidy-lists.ts';

const newer = 'http://schemas.microsoft.com/office/2017/10/relationships';
const threadNamespace = 'http://schemas.microsoft.com/office/spreadsheetml/2018/threadedcomments';
const ooxml = 'application/vnd.openxmlformats-officedocument';

const kinds = {
  comments: {
    kind: 'comments',
    name: 'xl/comments1.xml',
    type: `${ooxml}.spreadsheetml.comments+xml`,
    empty:
      '<comments xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"><authors/><commentList/></comments>',
  },
  threads: {
    kind: `${newer}/threadedComment`,
    name: 'xl/threadedComments/threadedComment1.xml',
    type: 'application/vnd.ms-excel.threadedcomments+xml',
    empty: `<ThreadedComments xmlns="${threadNamespace}"/>`,
  },
  persons: {
    kind: `${newer}/person`,
    name: 'xl/persons/person.xml',
    type: 'application/vnd.ms-excel.person+xml',
    empty: `<personList xmlns="${threadNamespace}"/>`,
  },
} as const;

/** Changes the notes of a sheet; call it within a step. */
export function editNotes(
  editor: WorkbookEditor,
  ref: SheetRef,
  change: (draft: CommentsDraft) => void,
): void {
  const { part: sheet } = editor.sheet(ref);
  const { part: workbook } = editor.book;
  editOlderDrawing(editor, ref, (drawing, parts) => {
    const draft = new CommentsDraft(parts, { sheet, workbook, drawing });
    change(draft);
    draft.commit();
  });
}

interface NewNote {
  readonly row: number;
  readonly column: number;
  readonly author: string;
  /** Without a prefix. */
  readonly text: LosslessNode;
  /** The comment that the note only stands for. */
  readonly thread?: string;
}

/** Parts that are missing are made when something is put into them. */
export class CommentsDraft {
  readonly #parts: WorkbookParts;
  readonly #home: NotesHome;
  readonly #added: NewNote[] = [];
  #drawing: NoteDrawing | undefined;
  #removes = false;

  constructor(parts: WorkbookParts, home: NotesHome) {
    this.#parts = parts;
    this.#home = home;
  }

  add(note: NewNote, shape: LosslessNode, box: Box, geometry: SheetGeometry): void {
    this.#added.push(note);
    this.boxes.add(shape, note.row, note.column, box, geometry);
  }

  /** Puts the entries of a comment into the list of the sheet's comments. */
  addThread(entries: readonly LosslessNode[]): void {
    const root = this.#made('threads', this.#home.sheet);
    for (const entry of entries) root.children.push(named(entry, sameNamespace(root, 'threadedComment')));
  }

  /** The id under which the workbook knows the person, who is added where it doesn't. */
  person(record: LosslessNode): string {
    const root = this.#made('persons', this.#home.workbook);
    const name = attribute(record, 'displayName');
    const known = elements(root).find(each => attribute(each, 'displayName') === name);
    if (!known) root.children.push(named(record, sameNamespace(root, 'person')));
    return attribute(known ?? record, 'id') ?? '';
  }

  /** The stored note of a cell, to be written; nothing where there is none. */
  note(key: string): LosslessNode | undefined {
    const part = this.#parts.related(this.#home.sheet, 'comments');
    const list = part ? first(this.#parts.root(part), 'commentList') : undefined;
    return elements(list, 'comment').find(each => placeKey(attribute(each, 'ref')) === key);
  }

  /** Comments with their answers, one after the other, to be written; nothing on a sheet without any. */
  get entries(): LosslessNode | undefined {
    const part = this.#parts.related(this.#home.sheet, 'threadedComment');
    return part ? this.#parts.root(part) : undefined;
  }

  /** The boxes of the sheet's notes, to be written. */
  get boxes(): NoteDrawing {
    if (!this.#drawing) {
      const { drawing } = this.#home;
      drawing.ensureShapeType(noteType.id, noteType.markup);
      this.#drawing = new NoteDrawing(drawing.root, drawing.numbers);
    }
    return this.#drawing;
  }

  /** Takes notes and comments away, by their cells as `noteKey` names these. */
  remove(keys: ReadonlySet<string>): void {
    const { sheet } = this.#home;
    const comments = this.#parts.related(sheet, 'comments');
    const clean = (list: LosslessNode) => {
      this.#removes = true;
      keepChildren(list, each => !keys.has(placeKey(attribute(each, 'ref'))));
    };
    const hasAny = (list: LosslessNode | undefined) =>
      list !== undefined && elements(list).some(each => keys.has(placeKey(attribute(each, 'ref'))));
    const rootOf = (part: string) => first(this.#parts.read(part));
    if (comments && hasAny(first(rootOf(comments), 'commentList'))) {
      clean(first(this.#parts.root(comments), 'commentList')!);
      if (this.#home.drawing.exists) this.boxes.remove(keys);
    }
    const threads = this.#parts.related(sheet, 'threadedComment');
    if (threads && hasAny(rootOf(threads))) clean(this.#parts.root(threads));
  }

  /** Takes out one entry of a discussion, by its id. */
  removeEntry(id: string): void {
    this.#removes = true;
    const root = this.entries;
    if (root) keepChildren(root, each => attribute(each, 'id') !== id);
  }

  /** Gives notes and comments to other cells; `places` has the new cell by that of the old one. */
  move(places: ReadonlyMap<string, Position>, geometry: SheetGeometry): void {
    const { sheet } = this.#home;
    const rename = (list: LosslessNode | undefined) => {
      for (const each of elements(list)) {
        const place = places.get(placeKey(attribute(each, 'ref')));
        if (place) setAttribute(each, 'ref', cellAddress(place.row, place.column));
      }
    };
    const comments = this.#parts.related(sheet, 'comments');
    const list = comments && first(this.#parts.root(comments), 'commentList');
    if (list) {
      rename(list);
      const inOrder = elements(list)
        .map(element => ({ element, place: positionIn(attribute(element, 'ref')) }))
        .sort((one, other) => comparePlaces(one.place, other.place));
      list.children = inOrder.map(({ element }) => element);
    }
    const threads = this.#parts.related(sheet, 'threadedComment');
    if (threads) rename(this.#parts.root(threads));
    if (this.#home.drawing.exists) this.boxes.move(places, geometry);
  }

  /** Writes what was changed beside the boxes. */
  commit(): void {
    if (this.#added.length > 0) this.#writeNotes();
    if (this.#removes) tidyLists(this.#parts, this.#home);
  }

  /** Each goes before the first note whose cell comes after its own. */
  #writeNotes(): void {
    const root = this.#made('comments', this.#home.sheet);
    const authors = first(root, 'authors') ?? create(sameNamespace(root, 'authors'));
    if (!root.children.includes(authors)) root.children.unshift(authors);
    const ids = new Map(elements(authors, 'author').map((each, at) => [textContent(each), at]));
    const authorId = (name: string): number => {
      const known = ids.get(name);
      if (known !== undefined) return known;
      authors.children.push(create(sameNamespace(root, 'author'), {}, name ? [escapeText(name)] : []));
      ids.set(name, ids.size);
      return elements(authors, 'author').length - 1;
    };
    const waiting = this.#added.toSorted((one, other) => one.row - other.row || one.column - other.column);
    const made = ({ row, column, author, text, thread }: NewNote): LosslessNode =>
      create(
        sameNamespace(root, 'comment'),
        { ref: cellAddress(row, column), authorId: authorId(author), shapeId: 0, ...identity(root, thread) },
        [renamedTree(text, local => sameNamespace(root, local))],
      );
    const list = first(root, 'commentList')!;
    const ordered: (LosslessNode | string)[] = [];
    let next = 0;
    for (const node of list.children) {
      const place = typeof node !== 'string' ? positionIn(attribute(node, 'ref')) : undefined;
      const isBefore = ({ row, column }: NewNote) =>
        place !== undefined && (row < place.row || (row === place.row && column < place.column));
      while (next < waiting.length && isBefore(waiting[next])) ordered.push(made(waiting[next++]));
      ordered.push(node);
    }
    list.children = [...ordered, ...waiting.slice(next).map(made)];
  }

  /** The root of the part, which is linked to `owner` where it is missing. */
  #made(name: keyof typeof kinds, owner: string): LosslessNode {
    const { kind, name: wanted, type, empty } = kinds[name];
    let part = this.#parts.related(owner, kind.slice(kind.lastIndexOf('/') + 1));
    if (!part) {
      part = this.#parts.add(wanted, empty, type);
      this.#parts.relate(owner, kind, part);
    }
    return this.#parts.root(part);
  }
}

/** Only a note that stands for a comment has to be known by an id. */
function identity(root: LosslessNode, thread: string | undefined): Readonly<Record<string, string>> {
  if (thread === undefined) return {};
  const revision = 'http://schemas.microsoft.com/office/spreadsheetml/2014/revision';
  return { [`${youngerPrefix(root, 'xr', revision)}:uid`]: thread };
}

function placeKey(ref: string | undefined): string {
  const place = positionIn(ref);
  return place ? noteKey(place.row, place.column) : '';
}

/** Row by row; what names no cell stays last. */
const comparePlaces = (one: Position | undefined, other: Position | undefined): number =>
  one && other ? one.row - other.row || one.column - other.column : Number(!one) - Number(!other);
