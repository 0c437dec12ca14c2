// Notes that stand together below a page's text: how much room they take, and what of them goes on elsewhere.
import { moved, type PlacedFrame, type PlacedItem } from '#docx/layout/page.ts';
import type { StackPiece, StoryStack } from '#docx/layout/stories/story-stack.ts';
import { type NotePart, noteColumns, partHeight } from './note-columns.ts';
import type { Separator } from './separators.ts';

/** A note that was begun further up, and how many pieces of it stand there. */
export interface CarriedNote {
  readonly key: string;
  readonly taken: number;
  /** The column's width in which they were counted. */
  readonly width: number;
  /** The number that it has on the page of its mark, where that isn't its own. */
  readonly label?: string;
}

interface PlacedNote extends NotePart {
  readonly label?: string;
}

export interface AreaSource {
  readonly left: number;
  readonly width: number;
  /** Columns of its own, and the room between them. */
  readonly count: number;
  readonly gap: number;
  /** A note's text in a column of this width; nothing for marks without a note. */
  readonly stack: (key: string, label: string | undefined, width: number) => StoryStack | undefined;
  readonly separator: (isContinued: boolean, width: number) => Separator;
  /** Stands below notes that go on elsewhere. */
  readonly notice: (width: number) => StoryStack | undefined;
}

export class NoteArea {
  readonly source: AreaSource;
  /** It begins with the rest of a note. */
  readonly isContinued: boolean;
  #placed: readonly PlacedNote[] = [];
  #waiting: readonly CarriedNote[] = [];

  /** `room` is the most that notes from further up may take. */
  constructor(source: AreaSource, carried: readonly CarriedNote[], room: number) {
    this.source = source;
    this.isContinued = carried.length > 0;
    for (const note of carried) this.add(note.key, room, note.label, this.#begin(note));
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
      const stack = this.#stack(key);
      if (!stack) return [];
      return [{ key, stack, from: 0, to: index < fresh.length - 1 ? stack.pieces.length : firstCut(stack) }];
    });
    return this.#heightOf([...this.#placed, ...parts], false);
  }

  /** Takes as much of a note as `room` leaves to it beside the others; notes stand in order, so all behind it wait. */
  add(key: string, room: number, label?: string, from = 0): void {
    const stack = this.#stack(key, label);
    if (!stack) return;
    const named = label === undefined ? {} : { label };
    if (this.#waiting.length > 0) {
      this.#waiting = [...this.#waiting, { key, taken: from, width: this.#columnWidth, ...named }];
      return;
    }
    const end = stack.pieces.length;
    const fits = (to: number) =>
      this.#heightOf([...this.#placed, { key, stack, from, to }], to < end) <= room + TOLERANCE;
    let to = end;
    while (to > from && !fits(to)) to--;
    while (to > from && to < end && !stack.pieces[to]!.cutsBefore) to--;
    if (to === from && this.#placed.length === 0) to = Math.min(end, from + 1);
    if (to > from) this.#placed = [...this.#placed, { key, stack, from, to, ...named }];
    if (to < end) this.#waiting = [...this.#waiting, { key, taken: to, width: this.#columnWidth, ...named }];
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

  /** Where a note goes on: its lines are others in a column of another width. */
  #begin({ key, taken, width, label }: CarriedNote): number {
    if (width === this.#columnWidth) return taken;
    const piece = this.source.stack(key, label, width)?.pieces[taken];
    const stack = this.#stack(key, label);
    return piece && stack ? samePiece(piece, stack) : 0;
  }

  #stack(key: string, label?: string): StoryStack | undefined {
    return this.source.stack(key, label, this.#columnWidth);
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

/** The piece that holds the text with which another one begins. */
function samePiece({ items: [first] }: StackPiece, { pieces }: StoryStack): number {
  if (first?.kind !== 'line') return pieces.length - 1;
  const { from } = first.line;
  const holds = ({ items: [item] }: StackPiece) =>
    item?.kind === 'line' &&
    item.paragraph === first.paragraph &&
    (item.line.from.atom < from.atom ||
      (item.line.from.atom === from.atom && item.line.from.taken <= from.taken));
  return Math.max(0, pieces.findLastIndex(holds));
}

/** How many pieces the beginning of a note has at least. */
function firstCut({ pieces }: StoryStack): number {
  const cut = pieces.findIndex((piece, index) => index > 0 && piece.cutsBefore);
  return cut < 0 ? pieces.length : cut;
}
