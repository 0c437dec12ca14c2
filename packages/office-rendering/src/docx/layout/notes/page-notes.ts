// The footnotes of one page: how much room they take below the text, and what of them goes on overleaf.

import { moved, type PlacedItem } from '#docx/layout/page.ts';
import type { StoryLayout } from '#docx/layout/stories/story-layout.ts';
import type { StoryStack } from '#docx/layout/stories/story-stack.ts';
import type { WordNote } from '#docx/model/notes.ts';
import { labelledBlocks, type PageNumbers } from './page-labels.ts';
import type { Separator } from './separators.ts';

/** A note that the page before began, and how many pieces of it stand there. */
export interface CarriedNote {
  readonly key: string;
  readonly taken: number;
  /** The number that it has on the page of its mark, where that isn't its own. */
  readonly label?: string;
}

interface PlacedNote {
  readonly key: string;
  readonly stack: StoryStack;
  readonly from: number;
  readonly to: number;
  readonly label?: string;
}

export interface NoteSource {
  readonly notes: ReadonlyMap<string, WordNote>;
  readonly stories: StoryLayout;
  readonly width: number;
  readonly separator: (isContinued: boolean) => Separator;
  /** Stands below notes that go on overleaf. */
  readonly notice?: StoryStack | undefined;
  /** Where numbers begin anew on each page. */
  readonly numbers?: PageNumbers | undefined;
}

export class PageNotes {
  readonly #source: NoteSource;
  readonly #isContinued: boolean;
  /** The numbers of the notes whose marks stand on this page. */
  #labels: ReadonlyMap<string, string> = new Map();
  #placed: PlacedNote[] = [];
  #waiting: CarriedNote[] = [];

  /** `room` is the most that notes of earlier pages may take. */
  constructor(source: NoteSource, carried: readonly CarriedNote[], room: number) {
    this.#source = source;
    this.#isContinued = carried.length > 0;
    for (const { key, taken, label } of carried) this.#place(key, taken, room, label);
  }

  get height(): number {
    if (this.#placed.length === 0) return 0;
    const text = this.#placed.reduce((sum, { stack, from, to }) => sum + partHeight(stack, from, to), 0);
    return this.#source.separator(this.#isContinued).height + text + this.#noticeHeight;
  }

  get labels(): ReadonlyMap<string, string> {
    return this.#labels;
  }

  get #noticeHeight(): number {
    return this.#waiting.length > 0 ? (this.#source.notice?.height ?? 0) : 0;
  }

  /** What goes on the next page. */
  get carried(): readonly CarriedNote[] {
    return this.#waiting;
  }

  /** The height that all notes take once the text refers to these too; of the last one only as much as must be here. */
  heightWith(keys: readonly string[]): number {
    const fresh = [...new Set(keys)].filter(key => !this.#placed.some(note => note.key === key));
    if (fresh.length === 0) return this.height;
    let height = this.height || this.#source.separator(false).height;
    for (const [index, key] of fresh.entries()) {
      const stack = this.#stack(key);
      if (!stack) continue;
      height += partHeight(stack, 0, index === fresh.length - 1 ? firstCut(stack) : stack.pieces.length);
    }
    return height;
  }

  /** Takes the notes of a line that stands on this page; `room` is what the text leaves to all notes. */
  add(keys: readonly string[], room: number): void {
    for (const key of keys) {
      if (this.#placed.some(note => note.key === key) || this.#waiting.some(note => note.key === key))
        continue;
      this.#place(key, 0, room, this.#newLabel(key));
    }
  }

  /** Marks of a person's own aren't counted. */
  #newLabel(key: string): string | undefined {
    const { numbers, notes } = this.#source;
    if (!numbers || !notes.get(key)?.label) return undefined;
    const label = numbers(this.#labels.size);
    this.#labels = new Map([...this.#labels, [key, label]]);
    return label;
  }

  #stack(key: string, label?: string): StoryStack | undefined {
    const note = this.#source.notes.get(key);
    return note && this.#source.stories.stack(labelledBlocks(note, label), this.#source.width);
  }

  #place(key: string, from: number, room: number, label: string | undefined): void {
    const stack = this.#stack(key, label);
    if (!stack) return;
    const named = label === undefined ? {} : { label };
    // Notes stand in order: behind one that goes on, all others do so too.
    if (this.#waiting.length > 0) {
      this.#waiting.push({ key, taken: from, ...named });
      return;
    }
    const used = this.height || this.#source.separator(this.#isContinued).height;
    let to = stack.pieces.length;
    const notice = this.#source.notice?.height ?? 0;
    const needed = (end: number) => partHeight(stack, from, end) + (end < stack.pieces.length ? notice : 0);
    while (to > from && used + needed(to) > room + 0.1) to--;
    while (to > from && to < stack.pieces.length && !stack.pieces[to]!.cutsBefore) to--;
    if (to === from && this.#placed.length === 0) to = Math.min(stack.pieces.length, from + 1);
    if (to > from) this.#placed.push({ key, stack, from, to, ...named });
    if (to < stack.pieces.length) this.#waiting.push({ key, taken: to, ...named });
  }

  /** From the top of the notes' room down. */
  items(): PlacedItem[] {
    if (this.#placed.length === 0) return [];
    const separator = this.#source.separator(this.#isContinued);
    const items: PlacedItem[] = [...separator.items];
    let y = separator.height;
    for (const { key, stack, from, to } of this.#placed) {
      const height = partHeight(stack, from, to);
      const isWhole = from === 0 && to === stack.pieces.length;
      const above = from === 0 ? 0 : stack.pieces[from]!.top;
      const text = isWhole ? stack.items : stack.pieces.slice(from, to).flatMap(piece => piece.items);
      items.push({
        kind: 'frame',
        story: 'note',
        address: key,
        x: 0,
        y,
        width: this.#source.width,
        height,
        items: [{ kind: 'frame', x: 0, y: -above, width: this.#source.width, height, items: text }],
      });
      y += height;
    }
    const { notice } = this.#source;
    if (notice && this.#waiting.length > 0) items.push(...moved(notice.items, 0, y));
    return items;
  }

  /** What was placed so far; `restore` goes back to it. */
  save(): () => void {
    const [placed, waiting] = [[...this.#placed], [...this.#waiting]];
    const labels = this.#labels;
    return () => {
      this.#labels = labels;
      this.#placed = [...placed];
      this.#waiting = [...waiting];
    };
  }
}

function partHeight({ pieces, height }: StoryStack, from: number, to: number): number {
  if (to <= from) return 0;
  const end = to === pieces.length ? height : pieces[to - 1]!.bottom;
  return end - (from === 0 ? 0 : pieces[from]!.top);
}

/** How many pieces the beginning of a note has at least. */
function firstCut({ pieces }: StoryStack): number {
  const cut = pieces.findIndex((piece, index) => index > 0 && piece.cutsBefore);
  return cut < 0 ? pieces.length : cut;
}
