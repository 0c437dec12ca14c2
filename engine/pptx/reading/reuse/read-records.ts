// What one reading of a presentation leaves for the next: most of a deck stays as it is from one edit, save or reload
// to the next, and is taken over instead of being read again.
import type { Slide, SlideLayout, SlideMaster } from '#pptx/deck-model/slide.ts';
import type { DeckOutline } from '#pptx/reading/package/deck-outline.ts';
import { SameInputs } from './same-inputs.ts';

type Kinds = { readonly slide: Slide; readonly layout: SlideLayout; readonly master: SlideMaster };

/** Records by the paths of their parts. */
type Records = { readonly [Kind in keyof Kinds]: Map<string, Kinds[Kind]> };

/** The records of one reading, with the presentation that they were read from. */
export interface ReadRecords {
  readonly outline: DeckOutline;
  /** How they were read; records that were read in another way are of no use. */
  readonly manner: string;
  readonly records: Records;
}

/** Keeps the records of one reading, and finds those of the reading before that still hold. */
export class RecordKeeper {
  readonly #outline: DeckOutline;
  readonly #manner: string;
  readonly #records: Records = { slide: new Map(), layout: new Map(), master: new Map() };
  #before: ReadRecords | undefined;
  #same: SameInputs | undefined;

  constructor(outline: DeckOutline, manner: string, before?: ReadRecords) {
    this.#outline = outline;
    this.#manner = manner;
    // What was wrong with a part is told by reading it.
    const isUsable = before?.manner === manner && before.outline.package.damagedParts().length === 0;
    this.#before = isUsable ? before : undefined;
    this.#same = before && new SameInputs(before.outline, outline);
  }

  /** Whether the slide, layout or master reads as it did the time before. */
  isSame(path: string): boolean {
    return this.#same?.has(path) ?? false;
  }

  /** The record of the reading before; nothing when it has to be read. */
  earlier<Kind extends keyof Kinds>(kind: Kind, path: string): Kinds[Kind] | undefined {
    const record = this.#before?.records[kind].get(path);
    return record && this.isSame(path) ? record : undefined;
  }

  keep<Kind extends keyof Kinds>(kind: Kind, path: string, record: Kinds[Kind]): void {
    this.#records[kind].set(path, record);
  }

  /**
   * For the next reading: all records of this one, and those of the one before that nobody asked for but still hold.
   * The version before is let go, and nothing more is found in it.
   */
  left(): ReadRecords {
    const { slide, layout, master } = this.#records;
    this.#carry('slide', slide);
    this.#carry('layout', layout);
    this.#carry('master', master);
    this.#before = this.#same = undefined;
    return { outline: this.#outline, manner: this.#manner, records: this.#records };
  }

  #carry<Kind extends keyof Kinds>(kind: Kind, records: Map<string, Kinds[Kind]>): void {
    for (const path of this.#before?.records[kind].keys() ?? []) {
      const record = records.has(path) ? undefined : this.earlier(kind, path);
      if (record) records.set(path, record);
    }
  }
}
