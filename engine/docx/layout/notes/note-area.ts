// Notes that stand together below a page's text: how much room they take, and what of them goes on elsewhere.
import { moved, type PlacedFrame, type PlacedItem } from '#docx/layout/page.ts';
import { placeIn, type StoryStack } from '#docx/layout/stories/story-pieces.ts';
import type { TextPlace } from '#lines/fill-line.ts';
import { type NotePart, noteColumns, partHeight } from './note-columns.ts';
import type { Separator } from './separators.ts';

/** A note that was begun further up, and how many pieces of it stand there. */
export interface CarriedNote {
  readonly key: string;
  readonly taken: number;
  /** The column's width in which they were counted, from the note's beginning or from another place of it. */
  readonly width: number;
  readonly rest?: NoteRest;
  /** The number that it has on the page of its mark, where that isn't its own. */
  readonly label?: string;
}

/** A note's text from a place on, which a column of another width has begun. */
export interface NoteRest {
  readonly block: number;
  readonly from?: TextPlace;
}

export interface AreaSource {
  readonly left: number;
  readonly width: number;
  /** Columns of its own, and the room between them. */
  readonly count: number;
  readonly gap: number;
  /** A note's text in a column of this width; nothing for marks without a note. */
  readonly stack: (
    key: string,
    label: string | undefined,
    width: number,
    rest?: NoteRest,
  ) => StoryStack | undefined;
  readonly separator: (isContinued: boolean, width: number) => Separator;
  /** Stands below notes that go on elsewhere. */
  readonly notice: (width: number) => StoryStack | undefined;
}

export class NoteArea {
  readonly source: AreaSource;
  /** It begins with the rest of a note. */
  readonly isContinued: boolean;
  #placed: readonly NotePart[] = [];
  #waiting: readonly CarriedNote[] = [];

  /** `room` is the most that notes from further up may take. */
  constructor(source: AreaSource, carried: readonly CarriedNote[], room: number) {
    this.source = source;
    this.isContinued = carried.length > 0;
    for (const note of carried) this.#take(this.#inColumn(note), room);
  }

  get height(): number {
    return this.#placed.length === 0 ? 0 : this.#heightOf(this.#placed, this.#waiting.length > 0);
  }

  /** What goes on elsewhere. */
  get carried(): readonly CarriedNote[] {
    return this.#waiting;
  }

  holds(key: string): boolean {
    return [...this.#placed, ...this.#waiting].some(note => note.key === key);
  }

  /** The height of all notes once these are among them; of the last one only as much as must be here. */
  heightWith(keys: readonly string[]): number {
    const fresh = [...new Set(keys)].filter(key => !this.holds(key));
    if (fresh.length === 0) return this.height;
    const parts = fresh.flatMap((key, index): NotePart[] => {
      const stack = this.source.stack(key, undefined, this.#columnWidth);
      if (!stack) return [];
      return [{ key, stack, from: 0, to: index < fresh.length - 1 ? stack.pieces.length : firstCut(stack) }];
    });
    return this.#heightOf([...this.#placed, ...parts], false);
  }

  /** Takes as much of a note as `room` leaves to it beside the others; notes stand in order, so all behind it wait. */
  add(key: string, room: number, label?: string): void {
    this.#take({ key, taken: 0, width: this.#columnWidth, ...(label !== undefined && { label }) }, room);
  }

  #take(note: CarriedNote, room: number): void {
    const { key, taken: from, label, rest } = note;
    const stack = this.source.stack(key, label, this.#columnWidth, rest);
    if (!stack) return;
    if (this.#waiting.length > 0) {
      this.#waiting = [...this.#waiting, note];
      return;
    }
    const end = stack.pieces.length;
    const fits = (to: number) =>
      this.#heightOf([...this.#placed, { key, stack, from, to }], to < end) <= room + TOLERANCE;
    let to = end;
    while (to > from && !fits(to)) to--;
    while (to > from && to < end && !stack.pieces[to]!.cutsBefore) to--;
    if (to === from && this.#placed.length === 0) to = Math.min(end, from + 1);
    if (to > from) this.#placed = [...this.#placed, { key, stack, from, to }];
    if (to < end) this.#waiting = [...this.#waiting, { ...note, taken: to }];
  }

  /** What was placed so far; the answer brings it back. */
  save(): () => void {
    const [placed, waiting] = [this.#placed, this.#waiting];
    return () => {
      this.#placed = placed;
      this.#waiting = waiting;
    };
  }

  /** From the area's top left corner. */
  items(): readonly PlacedItem[] {
    if (this.#placed.length === 0) return [];
    const { separator, width, gap, count, notice } = this.source;
    const above = separator(this.isContinued, width);
    const { columns, height } = noteColumns(this.#placed, count);
    const items: PlacedItem[] = [...above.items];
    for (const [index, parts] of columns.entries()) {
      let y = above.height;
      for (const part of parts) {
        const frame = noteFrame(part, this.#columnWidth);
        items.push({ ...frame, x: index * (this.#columnWidth + gap), y });
        y += frame.height;
      }
    }
    const below = this.#waiting.length > 0 ? notice(this.#columnWidth) : undefined;
    return below ? [...items, ...moved(below.items, 0, above.height + height)] : items;
  }

  get #columnWidth(): number {
    const { width, count, gap } = this.source;
    return Math.max(1, (width - (count - 1) * gap) / count);
  }

  /** The note as this area counts it: its lines are others in a column of another width. */
  #inColumn(note: CarriedNote): CarriedNote {
    const width = this.#columnWidth;
    const { key, label, taken, rest } = note;
    const piece =
      note.width === width ? undefined : this.source.stack(key, label, note.width, rest)?.pieces[taken];
    if (!piece) return note;
    const place = placeIn(piece) ?? (piece.block === 0 ? rest?.from : undefined);
    const own: NoteRest = { block: (rest?.block ?? 0) + piece.block, ...(place && { from: place }) };
    return { ...note, width, taken: 0, rest: own };
  }

  #heightOf(parts: readonly NotePart[], goesOn: boolean): number {
    const { separator, width, notice, count } = this.source;
    const below = goesOn ? (notice(this.#columnWidth)?.height ?? 0) : 0;
    return separator(this.isContinued, width).height + noteColumns(parts, count).height + below;
  }
}

const TOLERANCE = 0.1;

function noteFrame(part: NotePart, width: number): PlacedFrame {
  const { key, stack, from, to } = part;
  const height = partHeight(part);
  const isWhole = from === 0 && to === stack.pieces.length;
  const above = from === 0 ? 0 : stack.pieces[from]!.top;
  const items = isWhole ? stack.items : stack.pieces.slice(from, to).flatMap(piece => piece.items);
  const text: PlacedFrame = { kind: 'frame', x: 0, y: -above, width, height, items };
  return { kind: 'frame', story: 'note', address: key, x: 0, y: 0, width, height, items: [text] };
}

/** How many pieces the beginning of a note has at least. */
function firstCut({ pieces }: StoryStack): number {
  const cut = pieces.findIndex((piece, index) => index > 0 && piece.cutsBefore);
  return cut < 0 ? pieces.length : cut;
}
