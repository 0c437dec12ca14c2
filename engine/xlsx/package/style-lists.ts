// The lists of a stylesheet: fonts, fills, formats of cells and others, whose entries are named by their places.
import { attributes, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { contentKey } from '#core/lossless/content-key.ts';
import { elementMaker } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { FreePlaces } from './free-places.ts';

/**
 * The first entries of the lists, as readers take them to be where a list is missing or too short. The second fill is
 * always this pattern, whatever stands there.
 */
export const usualEntries: Readonly<Record<string, readonly string[]>> = {
  fonts: ['<font><sz val="11"/><name val="Calibri"/><family val="2"/><scheme val="minor"/></font>'],
  fills: ['none', 'gray125'].map(kind => `<fill><patternFill patternType="${kind}"/></fill>`),
  borders: ['<border><left/><right/><top/><bottom/><diagonal/></border>'],
  cellStyleXfs: ['<xf numFmtId="0" fontId="0" fillId="0" borderId="0"/>'],
  cellXfs: ['<xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/>'],
};

/** The entries of a list as readers count them: of alternatives, the one for everybody. */
export function entriesOf(list: LosslessNode): LosslessNode[] {
  return elements(list).flatMap(entry =>
    localName(entry) === 'AlternateContent' ? elements(first(entry, 'Fallback')) : [entry],
  );
}

export class StyleLists {
  readonly root: LosslessNode;
  /** Makes elements of the stylesheet. */
  readonly made: ReturnType<typeof elementMaker>;
  /** Where new entries may take the place of unused ones. */
  readonly free: FreePlaces | undefined;
  /** The entries of each list by what they hold. */
  readonly #places = new Map<LosslessNode, Map<string, number>>();

  constructor(root: LosslessNode, free: FreePlaces | undefined) {
    this.root = root;
    this.made = elementMaker(root);
    this.free = free;
  }

  /** The list with the entries that readers take to be there. */
  list(name: string): LosslessNode {
    const list = ensureChild(this.root, name);
    const usual = usualEntries[name] ?? [];
    const missing = usual.slice(entriesOf(list).length).map(markup => parseElement(markup));
    for (const entry of missing) list.children.push(this.#renamed(entry));
    if (missing.length > 0) setAttribute(list, 'count', usual.length);
    return list;
  }

  /** Formats of cells refer to the first entries of all other lists. */
  complete(): void {
    for (const name of Object.keys(usualEntries)) this.list(name);
  }

  #renamed(entry: LosslessNode): LosslessNode {
    const children = elements(entry).map(each => this.#renamed(each));
    return this.made(entry.name, attributes(entry), children);
  }

  /** The entry's place in its list; an equal one is used again. */
  place(list: LosslessNode, entry: LosslessNode): number {
    let places = this.#places.get(list);
    if (!places) {
      this.#places.set(list, (places = new Map()));
      const entries = entriesOf(list);
      for (let at = entries.length - 1; at >= 0; at--) places.set(contentKey(entries[at]), at);
    }
    const text = contentKey(entry);
    const name = localName(list);
    const known = places.get(text);
    if (known !== undefined) {
      this.free?.use(name, known);
      return known;
    }
    const at = this.free?.take(name) ?? entriesOf(list).length;
    this.#put(list, entry, text, at);
    return at;
  }

  /** Whether the entry can have that very place. */
  placeAt(list: LosslessNode, entry: LosslessNode, at: number): boolean {
    const name = localName(list);
    const text = contentKey(entry);
    const stored = entriesOf(list)[at];
    if (stored && contentKey(stored) === text) {
      this.free?.use(name, at);
      return true;
    }
    const isEnd = at === entriesOf(list).length;
    if (!isEnd && !this.free?.isFree(name, at)) return false;
    this.#put(list, entry, text, at);
    return true;
  }

  /** At the end, or in the place of an entry that nothing names. */
  #put(list: LosslessNode, entry: LosslessNode, text: string, at: number): void {
    const places = this.#places.get(list);
    const entries = entriesOf(list);
    const old = entries[at];
    if (old) {
      const before = contentKey(old);
      if (places?.get(before) === at) places.delete(before);
      list.children = entries.with(at, entry);
      this.free?.use(localName(list), at);
    } else {
      list.children.push(entry);
      setAttribute(list, 'count', at + 1);
    }
    places?.set(text, at);
  }
}
