// Tells which slides, layouts and masters read the same in two versions of a presentation: those that have the same
// parts behind them.
import { child } from '#core/xml/node.ts';
import type { DeckOutline } from '#pptx/reading/package/deck-outline.ts';
import type { DeckPackage, PartLink } from '#pptx/reading/package/deck-package.ts';
import { isSamePart } from '#pptx/stored/package/same-part.ts';

/** Layers are compared one by one, and records only name films and sounds, which may be long. */
const notFollowed = new Set(['slide', 'slideLayout', 'slideMaster', 'video', 'audio', 'media']);

/** What the presentation part leads to and any slide may use. */
const usedByAll = ['tableStyles', 'image'];
const authorLists = ['authors', 'commentAuthors'];

/** Neither version may change while it is compared. */
export class SameInputs {
  readonly #before: DeckOutline;
  readonly #after: DeckOutline;
  readonly #known = new Map<string, boolean>();
  #common: boolean | undefined;
  #order: boolean | undefined;
  #authors: boolean | undefined;

  constructor(before: DeckOutline, after: DeckOutline) {
    this.#before = before;
    this.#after = after;
  }

  /** Whether the slide, layout or master with that path reads the same in both versions, but for its position. */
  has(path: string): boolean {
    this.#common ??= isSameForAll(this.#before.package, this.#after.package);
    if (!this.#common) return false;
    const layers = this.#after.layers(path);
    const isAlike = JSON.stringify(layers) === JSON.stringify(this.#before.layers(path));
    return isAlike && layers.every(layer => this.#isSameLayer(layer.path));
  }

  #isSameLayer(path: string): boolean {
    let known = this.#known.get(path);
    if (known === undefined) this.#known.set(path, (known = this.#compare(path)));
    return known;
  }

  /** Compares a part and all that it leads to. */
  #compare(path: string): boolean {
    const [before, after] = [this.#before.package, this.#after.package];
    const met = new Set([path]);
    for (const part of met) {
      if (before.contentType(part) !== after.contentType(part)) return false;
      if (!isSamePart(before.parts, after.parts, part)) return false;
      const links = after.links(part);
      if (!areSameLinks(before.links(part), links)) return false;
      // Links inside the deck lead to positions. A page of notes only names the slide that it belongs to.
      const leadsToSlide = links.some(({ kind }) => kind === 'slide');
      if (leadsToSlide && !isNotesPage(links) && !this.#isSameOrder()) return false;
      if (links.some(({ kind }) => kind === 'comments') && !this.#areSameAuthors()) return false;
      for (const { kind, external, target } of links)
        if (!external && !notFollowed.has(kind)) met.add(target);
    }
    return true;
  }

  #areSameAuthors(): boolean {
    this.#authors ??= areSameLists(this.#before.package, this.#after.package, authorLists);
    return this.#authors;
  }

  #isSameOrder(): boolean {
    const paths = ({ slides }: DeckOutline) => slides.map(slide => slide.path).join('\n');
    this.#order ??= paths(this.#before) === paths(this.#after);
    return this.#order;
  }
}

const isNotesPage = (links: readonly PartLink[]) => links.some(({ kind }) => kind === 'notesMaster');

const areSameLinks = (one: readonly PartLink[], other: readonly PartLink[]): boolean =>
  one === other || JSON.stringify(one) === JSON.stringify(other);

/** Of the presentation part itself, slides only read the looks of text that has no others. */
function isSameForAll(before: DeckPackage, after: DeckPackage): boolean {
  const defaults = (source: DeckPackage) => JSON.stringify(child(source.presentation, 'defaultTextStyle'));
  return areSameLists(before, after, usedByAll) && defaults(before) === defaults(after);
}

/** Compares the parts of some kinds that the presentation part leads to. */
function areSameLists(before: DeckPackage, after: DeckPackage, kinds: readonly string[]): boolean {
  const pathsIn = (source: DeckPackage) =>
    source.links(source.mainPath).flatMap(({ kind, target }) => (kinds.includes(kind) ? [target] : []));
  const paths = pathsIn(after);
  return (
    paths.join('\n') === pathsIn(before).join('\n') &&
    paths.every(path => isSamePart(before.parts, after.parts, path))
  );
}
