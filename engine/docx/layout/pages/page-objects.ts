// What the text of a page keeps clear of while it is placed: floating objects, frames, positioned tables.
import { type AnchorPlace, type Point, placeOnPaper } from '#docx/layout/floats/anchor-origin.ts';
import {
  type Exclusion,
  exclusionOf,
  leavesRoom,
  overlapsBand,
  overlapsSpan,
} from '#docx/layout/floats/exclusions.ts';
import type { ObjectTools } from '#docx/layout/floats/object-index.ts';
import { shownHeight } from '#docx/layout/floats/object-items.ts';
import type { PlacedItem } from '#docx/layout/page.ts';
import type { FloatingObject } from '#docx/model/floating-objects.ts';
import type { PageBox } from './page-box.ts';

export class PageObjects {
  /** Where the objects stand that the text anchors. */
  readonly places = new Map<FloatingObject, Point>();
  readonly #box: PageBox;
  readonly #tools: ObjectTools;
  readonly #seeds: ReadonlyMap<object, Exclusion>;
  #exclusions: readonly Exclusion[];
  #reaching: readonly Exclusion[] = [];
  #met: readonly object[] = [];

  /** `seeds` are those whose anchor stands below text that flows around them, as an earlier try has found. */
  constructor(box: PageBox, seeds: ReadonlyMap<object, Exclusion>, tools: ObjectTools) {
    this.#box = box;
    this.#tools = tools;
    this.#seeds = seeds;
    this.#exclusions = [...seeds.values()];
  }

  get exclusions(): readonly Exclusion[] {
    return this.#exclusions;
  }

  /** Those that reach text above their anchor: the page must be filled again around them. */
  get reaching(): readonly Exclusion[] {
    return this.#reaching;
  }

  /** Whether the text that holds an object stands on the page, too. */
  hasMet(object: object): boolean {
    return this.#met.includes(object);
  }

  /** `text` is what stands on the page already. */
  exclude(exclusion: Exclusion, text: readonly PlacedItem[]): void {
    this.#met = [...this.#met, exclusion.of];
    if (this.#seeds.has(exclusion.of) || !leavesRoom(exclusion, this.#box)) return;
    this.#exclusions = [...this.#exclusions, exclusion];
    const isReached = text.some(
      item =>
        item.kind === 'line' &&
        item.paragraph !== exclusion.of &&
        overlapsBand(exclusion, item.y, item.y + item.line.shown) &&
        overlapsSpan(exclusion, item.x, item.x + item.width),
    );
    if (isReached) this.#reaching = [...this.#reaching, exclusion];
  }

  /** Places the objects of a paragraph, before its lines: these may stand beside them. */
  place(objects: readonly FloatingObject[], anchor: AnchorPlace, text: readonly PlacedItem[]): void {
    for (const object of objects) {
      const { x, y } = placeOnPaper(object, anchor);
      const exclusion = exclusionOf(object, x, y, shownHeight(object, this.#tools));
      const seed = exclusion && this.#seeds.get(object);
      // The text above has made room for it there.
      this.places.set(object, seed ? { x: x + seed.x - exclusion.x, y: y + seed.y - exclusion.y } : { x, y });
      if (exclusion) this.exclude(exclusion, text);
    }
  }

  /** What the text has met so far; the answer brings it back. */
  save(): () => void {
    const [exclusions, reaching, met] = [this.#exclusions, this.#reaching, this.#met];
    return () => {
      this.#met = met;
      this.#exclusions = exclusions;
      this.#reaching = reaching;
    };
  }
}
