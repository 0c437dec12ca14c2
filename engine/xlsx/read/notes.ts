// The notes and comments of a worksheet, by their cells.
import { remembered } from '#core/lists/remembered.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import {
  attr,
  booleanAttr,
  child,
  childElements,
  children,
  descendants,
  numberAttr,
  textContent,
  type XmlNode,
} from '#core/xml/node.ts';
import { positionIn } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

export interface NoteEntry {
  /** Of a comment and its answers. */
  readonly id?: string;
  readonly author: string;
  /** As it is stored, with the blanks around it. */
  readonly text: string;
  readonly date?: string;
  /** Of a note: its text in pieces of one look each, where the file tells any. */
  readonly runs?: readonly NoteRun[];
}

export interface NoteRun {
  readonly text: string;
  readonly family?: string;
  /** Points. */
  readonly size?: number;
  readonly bold?: boolean;
  readonly italic?: boolean;
  readonly underline?: 'single';
  readonly color?: string;
}

export interface SheetNote {
  readonly row: number;
  readonly column: number;
  /** A comment is followed by its answers. */
  readonly entries: readonly [NoteEntry, ...NoteEntry[]];
  /** A comment that can be answered, in place of a plain note. */
  readonly threaded: boolean;
  /** The discussion is marked as done. */
  readonly done?: boolean;
}

export type SheetNotes = ReadonlyMap<string, SheetNote>;

export const noteKey = (row: number, column: number): string => `${row},${column}`;

const none: SheetNotes = new Map();

interface KnownNotes {
  /** Those of the parts that were read, by which an edit is noticed. */
  readonly versions: readonly unknown[];
  readonly notes: SheetNotes;
}

/** Of a package, by the parts of its sheets. */
const lastNotes = remembered((_: OfficePackage) => new Map<string, KnownNotes>());

/** The same record as long as nobody changes a note. */
export function sheetNotes({ package: source, part: workbook }: Workbook, { part }: Sheet): SheetNotes {
  if (!source.has(part)) return none;
  const parts = (kind: string) =>
    source
      .relationships(part)
      .filter(each => !each.external && each.type.endsWith(`/${kind}`) && source.has(each.target))
      .map(each => each.target);
  const [comments, threads] = [parts('comments'), parts('threadedComment')];
  if (comments.length + threads.length === 0) return none;
  const versions = [...comments, ...threads].map(name => source.partVersion(name));
  const sheets = lastNotes(source);
  const before = sheets.get(part);
  const isSame = before?.versions.length === versions.length;
  if (isSame && versions.every((version, at) => version === before.versions[at])) return before.notes;
  const notes = new Map<string, SheetNote>();
  for (const name of comments) {
    for (const note of readNotes(source.xml(name))) notes.set(noteKey(note.row, note.column), note);
  }
  const people = readPeople(source, workbook);
  // What stands in the old list for a comment only tells older programs of it.
  for (const name of threads) {
    for (const thread of readThreads(source.xml(name), people)) {
      notes.set(noteKey(thread.row, thread.column), thread);
    }
  }
  sheets.set(part, { versions, notes });
  return notes;
}

function readNotes(root: XmlNode): SheetNote[] {
  const authors = children(child(root, 'authors'), 'author').map(each => textContent(each));
  return children(child(root, 'commentList'), 'comment').flatMap((node): SheetNote[] => {
    const place = positionIn(attr(node, 'ref'));
    const text = descendants(child(node, 'text') ?? node, 't')
      .map(each => textContent(each))
      .join('');
    const author = authors[numberAttr(node, 'authorId', -1)] ?? '';
    return place
      ? [{ ...place, entries: [{ author, text, ...runsOf(child(node, 'text')) }], threaded: false }]
      : [];
  });
}

function runsOf(text: XmlNode | undefined): { readonly runs?: readonly NoteRun[] } {
  const runs = children(text, 'r').map((node): NoteRun => {
    const look = child(node, 'rPr');
    const family = attr(child(look, 'rFont'), 'val');
    const size = numberAttr(child(look, 'sz'), 'val');
    const isOn = (name: string) => {
      const element = child(look, name);
      return element !== undefined && (booleanAttr(element, 'val') ?? attr(element, 'val') !== 'none');
    };
    const [, color] = /^[0-9a-f]{2}([0-9a-f]{6})$/i.exec(attr(child(look, 'color'), 'rgb')) ?? [];
    return {
      text: textContent(child(node, 't')),
      ...(family && { family }),
      ...(size && { size }),
      ...(isOn('b') && { bold: true }),
      ...(isOn('i') && { italic: true }),
      ...(isOn('u') && { underline: 'single' as const }),
      ...(color && { color: `#${color}` }),
    };
  });
  return runs.length > 0 ? { runs } : {};
}

function readPeople(source: OfficePackage, workbook: string): ReadonlyMap<string, string> {
  const part = source.related(workbook, 'person');
  const people = part && source.has(part) ? childElements(source.xml(part)) : [];
  return new Map(people.map(each => [attr(each, 'id'), attr(each, 'displayName')]));
}

/** An answer belongs to the discussion of the entry that it names, which may be an answer, too. */
function readThreads(root: XmlNode, people: ReadonlyMap<string, string>): SheetNote[] {
  const entryOf = (node: XmlNode): NoteEntry => ({
    id: attr(node, 'id'),
    author: people.get(attr(node, 'personId')) ?? '',
    text: textContent(child(node, 'text')),
    // No zone is stored with it, and it is the one of Greenwich.
    ...(attr(node, 'dT') && { date: `${attr(node, 'dT').replace(/Z$/, '')}Z` }),
  });
  const threads: SheetNote[] = [];
  const discussions = new Map<string, NoteEntry[]>();
  for (const node of children(root, 'threadedComment')) {
    const entry = entryOf(node);
    const answered = discussions.get(attr(node, 'parentId'));
    answered?.push(entry);
    const place = answered ? undefined : positionIn(attr(node, 'ref'));
    const entries: [NoteEntry, ...NoteEntry[]] = [entry];
    if (place) {
      const done = booleanAttr(node, 'done') === true;
      threads.push({ ...place, entries, threaded: true, ...(done && { done }) });
    }
    if (entry.id) discussions.set(entry.id, answered ?? entries);
  }
  return threads;
}
