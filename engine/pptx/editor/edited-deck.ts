// A presentation with a person's unsaved steps in it. The editor keeps the steps as operations; here they are applied
// as a save would apply them, so that the editor shows what will be in the file.
import { flattenZooms } from '#pptx/building/other-decks/slide-zooms.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { removeSlides } from '#pptx/building/remove-slides.ts';
import type { MediaEntry } from '#pptx/deck-model/deck.ts';
import type { PptxEditOperation } from '#pptx/edit/batch/operation.ts';
import { copyParts, runBatch } from '#pptx/edit/batch/run-batch.ts';
import { type DeckStatistics, deckStatistics } from '#pptx/properties/deck-statistics.ts';
import { DeckReader } from '#pptx/reading/deck/deck-reader.ts';
import type { ReadRecords } from '#pptx/reading/reuse/read-records.ts';
import { repairPackageStructure } from '#pptx/saving/repair-structure.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';
import { isSamePart } from '#pptx/stored/package/same-part.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { pruneUnreferencedParts } from '#pptx/stored/unused-parts/prune.ts';
import { changeBetween, type DeckChange, type RefusedStep, refusal } from './deck-change.ts';

export type Step = readonly PptxEditOperation[];

const reading = { mediaBytes: true, lazyLayouts: true };

/** Once masters or themes differ from those of the file, nobody else can tell what its layouts look like. */
const readingFor = (opened: PartMap, parts: PartMap) => {
  const isDesign = (part: string) => /\/(?:slideMasters|slideLayouts|theme)\/[^/]+\.xml$/.test(part);
  const isSame = [...parts.keys()].every(part => !isDesign(part) || isSamePart(opened, parts, part));
  return { ...reading, lazyLayouts: isSame };
};

/** So many steps can be taken back without applying the earlier ones again. */
const keptStates = 100;

export class EditedDeck {
  /** The parts after so many steps; those of the opened file always stay. */
  readonly #states = new Map<number, PartMap>();
  #last = 0;
  /** The version that was read last, with what the next one can take over from it. */
  #read: { readonly parts: PartMap; readonly left: ReadRecords } | undefined;

  /** From the file's bytes, which are mended as a save mends them. */
  constructor(file: Uint8Array) {
    const parts = new LazyPartMap(file);
    repairPackageStructure(parts);
    this.#states.set(0, parts);
  }

  /** Whether steps can follow the first `count` ones. */
  holds(count: number): boolean {
    return this.#states.has(count);
  }

  /**
   * Forgets all but the first `kept` steps, applies others after them, and tells what the last one changed. Ends at a step
   * that can't be applied or leaves a deck that can't be read, with the deck as it was before that step.
   */
  edit(kept: number, steps: readonly Step[]): DeckChange | RefusedStep {
    const state = this.#states.get(kept);
    if (state === undefined) throw new Error(`The deck doesn't hold its state after ${kept} steps`);
    for (const count of [...this.#states.keys()]) if (count > kept) this.#states.delete(count);
    this.#last = kept;
    let [before, parts] = [state, state];
    try {
      for (const step of steps) {
        before = parts;
        parts = copyParts(before);
        runBatch(new PptxBuilder(parts), step);
        this.#keep(parts);
      }
      return this.#change(before, parts);
    } catch (error) {
      const isUnreadable = parts !== state && this.#states.get(this.#last) === parts;
      if (isUnreadable) this.#states.delete(this.#last--);
      return refusal(this.#last, error);
    }
  }

  #keep(parts: PartMap): void {
    this.#states.set(++this.#last, parts);
    if (this.#last > keptStates) this.#states.delete(this.#last - keptStates);
  }

  #change(before: PartMap, parts: PartMap): DeckChange {
    const earlier = this.#read?.parts === before ? this.#read.left : new DeckReader(before, reading).left();
    const reader = new DeckReader(parts, readingFor(this.#states.get(0)!, parts), earlier);
    const change = changeBetween(before, parts, reader);
    this.#read = { parts, left: reader.left() };
    return change;
  }

  /**
   * The file of a presentation with nothing but some slides, as they are after the first `kept` steps. Of zooms into
   * others the picture stays.
   */
  slidesOnly(kept: number, slides: readonly number[]): Uint8Array {
    const parts = copyParts(this.#states.get(kept)!);
    const builder = new PptxBuilder(parts);
    const all = builder.getSlides();
    const staying = all.filter((_, index) => slides.includes(index));
    const ids = new Set(staying.map(({ id }) => String(id)));
    for (const { path } of staying) flattenZooms(builder, path, ids);
    const leaving = all.filter(slide => !staying.includes(slide));
    removeSlides(
      builder,
      leaving.map(({ path }) => path),
    );
    pruneUnreferencedParts(parts);
    return writePackage(parts);
  }

  /** How many words, notes, films … there are after so many steps, by the names that files have for these counts. */
  counts(kept: number): DeckStatistics['counts'] {
    return deckStatistics(new PptxBuilder(copyParts(this.#states.get(kept)!))).counts;
  }

  /** The bytes of a part, as they stand now. */
  part(path: string): Uint8Array | undefined {
    return this.#states.get(this.#last)!.get(path);
  }

  /** The picture in a part, as it stands now. */
  picture(path: string): MediaEntry | undefined {
    const parts = this.#states.get(this.#last)!;
    return parts.has(path) ? new DeckReader(parts, { mediaBytes: true }).picture(path) : undefined;
  }
}
