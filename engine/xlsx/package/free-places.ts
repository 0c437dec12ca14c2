// Places in the lists of a stylesheet that nothing names any more. New entries take them, so that a file doesn't grow with
// each save.
import { elementChildren, localName, type RawElement, rawChild, setChildren } from '#xlsx/raw-xml/element.ts';

export interface FormatUsage {
  /** Stored cell formats that cells, rows and columns have, or that new formats are made of. */
  readonly formats: ReadonlySet<number>;
  /** Fonts that something beside the formats names. */
  readonly fonts: ReadonlySet<number>;
  /** Something beside the formats names number formats. */
  readonly namesNumbers: boolean;
}

/** The lists to which cell formats refer. */
const references = { fonts: 'fontId', fills: 'fillId', borders: 'borderId' } as const;
/** These mean something wherever they stand. */
const fixedEntries: Readonly<Record<string, number>> = { cellXfs: 1, fonts: 1, fills: 2, borders: 1 };

export class FreePlaces {
  readonly #root: RawElement;
  readonly #usage: FormatUsage;
  readonly #free: ReadonlyMap<string, Set<number>>;

  /** Before anything new is in the lists. */
  constructor(root: RawElement, usage: FormatUsage) {
    this.#root = root;
    this.#usage = usage;
    const lists = ['cellXfs', 'numFmts', ...Object.keys(references)];
    this.#free = new Map(lists.map(list => [list, new Set(this.#unused(list))]));
  }

  /** The first one of the list, of number formats its id; nothing when all entries are used. */
  take(list: string): number | undefined {
    const free = this.#of(list);
    const [first] = free;
    if (first !== undefined) free.delete(first);
    return first;
  }

  /** Something names the entry from now on. */
  use(list: string, place: number): void {
    this.#of(list).delete(place);
  }

  isFree(list: string, place: number): boolean {
    return this.#of(list).has(place);
  }

  /** Cuts what is free at the ends. What a free format refers to stays as long as the format does. */
  cut(): void {
    const free = this.#of('cellXfs');
    let length = this.#entries('cellXfs').length;
    while (free.has(length - 1)) length--;
    this.#shorten('cellXfs', length);
    const formats = ['cellXfs', 'cellStyleXfs'].flatMap(name => elementChildren(rawChild(this.#root, name)));
    for (const [name, attribute] of Object.entries(references)) {
      const last = Math.max(...formats.map(({ attrs }) => Number(attrs.get(attribute) ?? 0)));
      const unused = this.#of(name);
      let end = this.#entries(name).length;
      while (end - 1 > last && unused.has(end - 1)) end--;
      this.#shorten(name, end);
    }
  }

  #shorten(name: string, length: number): void {
    const list = rawChild(this.#root, name);
    const entries = this.#entries(name);
    if (!list || length >= entries.length) return;
    setChildren(list, entries.slice(0, length));
    list.attrs.set('count', String(length));
  }

  #of(list: string): Set<number> {
    return this.#free.get(list) ?? new Set();
  }

  #unused(name: string): readonly number[] {
    if (this.#hasAlternatives()) return [];
    const entries = this.#entries(name);
    if (name === 'cellXfs') return entries.flatMap((_, at) => this.#unnamed(name, at, this.#usage.formats));
    const formats = [
      ...this.#entries('cellXfs').filter((_, at) => at === 0 || this.#usage.formats.has(at)),
      ...elementChildren(rawChild(this.#root, 'cellStyleXfs')),
    ];
    const named = (attribute: string) =>
      new Set(formats.map(({ attrs }) => Number(attrs.get(attribute) ?? 0)));
    if (name === 'numFmts') {
      const used = named('numFmtId');
      const ids = entries.map(({ attrs }) => Number(attrs.get('numFmtId')));
      return this.#usage.namesNumbers ? [] : ids.filter(id => id >= 164 && !used.has(id));
    }
    const used = named(references[name as keyof typeof references]);
    if (name === 'fonts') for (const font of this.#usage.fonts) used.add(font);
    return entries.flatMap((_, at) => this.#unnamed(name, at, used));
  }

  #unnamed(list: string, place: number, used: ReadonlySet<number>): readonly number[] {
    return place >= (fixedEntries[list] ?? 0) && !used.has(place) ? [place] : [];
  }

  /** Some entries are alternatives of others: places are counted otherwise then. */
  #hasAlternatives(): boolean {
    const lists = ['cellXfs', 'cellStyleXfs', 'numFmts', ...Object.keys(references)];
    return lists.some(list => this.#entries(list).some(({ name }) => localName(name) === 'AlternateContent'));
  }

  #entries(name: string): readonly RawElement[] {
    return elementChildren(rawChild(this.#root, name));
  }
}
