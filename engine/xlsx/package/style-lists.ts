// The lists of a stylesheet: fonts, fills, formats of cells and others, whose entries are named by their places.
import {
  elementChildren,
  elementMaker,
  ensureChild,
  localName,
  type RawElement,
  rawChild,
  setChildren,
} from '#xlsx/raw-xml/element.ts';
import { parseFragment } from '#xlsx/raw-xml/parse.ts';
import { stylesheetOrder } from '#xlsx/raw-xml/schema-order.ts';
import { serializeRawElement } from '#xlsx/raw-xml/write.ts';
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
export function entriesOf(list: RawElement): RawElement[] {
  return elementChildren(list).flatMap(entry =>
    localName(entry.name) === 'AlternateContent' ? elementChildren(rawChild(entry, 'Fallback')) : [entry],
  );
}

export class StyleLists {
  readonly root: RawElement;
  /** Makes elements of the stylesheet. */
  readonly made: ReturnType<typeof elementMaker>;
  /** Where new entries may take the place of unused ones. */
  readonly free: FreePlaces | undefined;
  /** The entries of each list by their markup. */
  readonly #places = new Map<RawElement, Map<string, number>>();

  constructor(root: RawElement, free: FreePlaces | undefined) {
    this.root = root;
    this.made = elementMaker(root);
    this.free = free;
  }

  /** The list with the entries that readers take to be there. */
  list(name: string): RawElement {
    const list = ensureChild(this.root, name, stylesheetOrder);
    const usual = usualEntries[name] ?? [];
    const missing = usual.slice(entriesOf(list).length).map(markup => parseFragment(markup));
    for (const entry of missing) list.children.push(this.#renamed(entry));
    if (missing.length > 0) list.attrs.set('count', String(usual.length));
    return list;
  }

  /** Formats of cells refer to the first entries of all other lists. */
  complete(): void {
    for (const name of Object.keys(usualEntries)) this.list(name);
  }

  #renamed(entry: RawElement): RawElement {
    const children = elementChildren(entry).map(each => this.#renamed(each));
    return this.made(entry.name, Object.fromEntries(entry.attrs), children);
  }

  /** The entry's place in its list; an equal one is used again. */
  place(list: RawElement, entry: RawElement): number {
    let places = this.#places.get(list);
    if (!places) {
      this.#places.set(list, (places = new Map()));
      const entries = entriesOf(list);
      for (let at = entries.length - 1; at >= 0; at--) places.set(serializeRawElement(entries[at]), at);
    }
    const text = serializeRawElement(entry);
    const name = localName(list.name);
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
  placeAt(list: RawElement, entry: RawElement, at: number): boolean {
    const name = localName(list.name);
    const text = serializeRawElement(entry);
    const stored = entriesOf(list)[at];
    if (stored && serializeRawElement(stored) === text) {
      this.free?.use(name, at);
      return true;
    }
    const isEnd = at === entriesOf(list).length;
    if (!isEnd && !this.free?.isFree(name, at)) return false;
    this.#put(list, entry, text, at);
    return true;
  }

  /** At the end, or in the place of an entry that nothing names. */
  #put(list: RawElement, entry: RawElement, text: string, at: number): void {
    const places = this.#places.get(list);
    const entries = entriesOf(list);
    const old = entries[at];
    if (old) {
      const before = serializeRawElement(old);
      if (places?.get(before) === at) places.delete(before);
      setChildren(list, entries.with(at, entry));
      this.free?.use(localName(list.name), at);
    } else {
      list.children.push(entry);
      list.attrs.set('count', String(at + 1));
    }
    places?.set(text, at);
  }
}
