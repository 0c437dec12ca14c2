// The footnotes of one page. They stand below its text from margin to margin, or, where the section has columns and asks
// for nothing else, each below the column that refers to it.
import type { PlacedFrame } from '#docx/layout/page.ts';
import type { WordNote } from '#docx/model/notes.ts';
import { type AreaSource, type CarriedNote, NoteArea } from './note-area.ts';
import type { PageNumbers } from './page-labels.ts';

interface Column {
  readonly left: number;
  readonly width: number;
}

export interface PageNotesSource extends Pick<AreaSource, 'stack' | 'separator' | 'notice'> {
  readonly notes: ReadonlyMap<string, WordNote>;
  /** Where numbers begin anew on each page. */
  readonly numbers?: PageNumbers | undefined;
  /** From margin to margin. */
  readonly page: Column;
  /** The most that notes of earlier pages may take. */
  readonly room: number;
  /** The room that notes need as an earlier try at this page has found, which all its columns must leave to them. */
  readonly reserved: number;
}

/** The gap between columns of notes that don't say another one. */
const USUAL_GAP = 36;

/** Text may reach this far into the room of its notes: it is blank room at a line's foot. */
const OVERLAP = 1;

export class PageNotes {
  readonly #source: PageNotesSource;
  /** The columns of the text that is being placed, and the one that it fills. */
  #columns: readonly Column[] = [];
  #column = 0;
  /** The columns that have notes of their own; nothing while notes stand from margin to margin. */
  #owners: readonly Column[] | undefined;
  #areas: readonly NoteArea[] = [];
  /** The numbers of the notes whose marks stand on this page. */
  #labels: ReadonlyMap<string, string> = new Map();
  #carried: readonly CarriedNote[];

  constructor(source: PageNotesSource, carried: readonly CarriedNote[]) {
    this.#source = source;
    this.#carried = carried;
  }

  get labels(): ReadonlyMap<string, string> {
    return this.#labels;
  }

  /** What goes on the next page. */
  get carried(): readonly CarriedNote[] {
    return this.#areas.at(-1)?.carried ?? this.#carried;
  }

  /** Whether the column that is being filled shows the rest of a note from further up: then it needs no text. */
  get isContinued(): boolean {
    return this.#area?.isContinued ?? false;
  }

  /** Text goes on in this column. Notes that the one before it didn't hold go along. */
  enter(columns: readonly Column[], column: number): void {
    this.#columns = columns;
    this.#column = column;
    const waiting = this.carried;
    if (waiting.length > 0 && !this.#area) this.#begin(waiting);
  }

  /** The text is over on this page: notes that go on have the columns that it has left empty. */
  finish(): void {
    for (let next = this.#column + 1; next < this.#columns.length && this.#owners; next++)
      if (this.carried.length > 0) this.enter(this.#columns, next);
  }

  /** The height that an earlier column didn't leave to notes which stand below all of them; 0 where there is room. */
  missing(textEnd: number, bottom: number): number {
    const { reserved } = this.#source;
    const height = this.#owners ? 0 : this.#heightBelow;
    return height > reserved && textEnd > bottom - height + OVERLAP ? height : 0;
  }

  /** The height that notes take below the column that is being filled. */
  get height(): number {
    return this.#owners ? this.#heightBelow : Math.max(this.#source.reserved, this.#heightBelow);
  }

  /** The same once the text refers to these notes too. */
  heightWith(keys: readonly string[]): number {
    const fresh = keys.filter(key => this.#source.notes.has(key) && !this.#holds(key));
    if (fresh.length === 0) return this.height;
    const area = this.#area ?? new NoteArea(this.#areaSource(fresh[0]!), [], this.#source.room);
    return Math.max(this.height, area.heightWith(fresh));
  }

  /** Takes the notes of a line that stands on this page; `room` is what the text leaves to all notes. */
  add(keys: readonly string[], room: number): void {
    for (const key of keys) {
      if (!this.#source.notes.has(key) || this.#holds(key)) continue;
      if (!this.#area) this.#begin([], key);
      this.#area!.add(key, room, this.#newLabel(key));
    }
  }

  /** The areas with notes, from the left; `top` says where one of some height begins. */
  items(top: (height: number) => number): PlacedFrame[] {
    return this.#areas.flatMap((area): PlacedFrame[] => {
      const { height, source } = area;
      const items = area.items();
      const { left: x, width } = source;
      return items.length > 0 ? [{ kind: 'frame', x, y: top(height), width, height, items }] : [];
    });
  }

  /** What was placed so far; the answer brings it back. */
  save(): () => void {
    const before = [this.#columns, this.#column, this.#owners, this.#areas, this.#labels] as const;
    const restoreAreas = this.#areas.map(area => area.save());
    return () => {
      [this.#columns, this.#column, this.#owners, this.#areas, this.#labels] = before;
      for (const restore of restoreAreas) restore();
    };
  }

  /** The area to which the text of this column adds its notes. */
  get #area(): NoteArea | undefined {
    if (!this.#owners) return this.#areas[0];
    const { left } = this.#columns[this.#column]!;
    const isSame = this.#owners.every((column, at) => column.left === this.#columns[at]?.left);
    return isSame ? this.#areas.find(area => area.source.left === left) : this.#areas.at(-1);
  }

  get #heightBelow(): number {
    const { left, width } = this.#columns[this.#column] ?? this.#source.page;
    const below = this.#areas.filter(
      ({ source }) => source.left < left + width && source.left + source.width > left,
    );
    return Math.max(0, ...below.map(area => area.height));
  }

  #holds(key: string): boolean {
    return this.#areas.some(area => area.holds(key));
  }

  #begin(carried: readonly CarriedNote[], key = carried[0]!.key): void {
    const source = this.#areaSource(key);
    if (source.left !== this.#source.page.left || source.width !== this.#source.page.width)
      this.#owners = this.#columns;
    this.#areas = [...this.#areas, new NoteArea(source, carried, this.#source.room)];
  }

  #areaSource(key: string): AreaSource {
    const { stack, separator, notice, notes, page } = this.#source;
    const own = notes.get(key)?.columns;
    const place = own || this.#columns.length < 2 ? page : this.#columns[this.#column]!;
    return { stack, separator, notice, ...place, count: own?.count ?? 1, gap: own?.gap ?? USUAL_GAP };
  }

  /** Marks of a person's own aren't counted. */
  #newLabel(key: string): string | undefined {
    const { numbers, notes } = this.#source;
    if (!numbers || !notes.get(key)?.label) return undefined;
    const label = numbers(this.#labels.size);
    this.#labels = new Map([...this.#labels, [key, label]]);
    return label;
  }
}
