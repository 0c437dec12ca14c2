// Places in the lists of a stylesheet that nothing names any more. New entries take them, so that a file doesn't grow with
// each save.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, withoutPrefix } from '#core/lossless/node.ts';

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
  readonly #root: LosslessNode;
  readonly #usage: FormatUsage;
  readonly #free: ReadonlyMap<string, Set<number>>;

  /** Before anything new is in the lists. */
  constructor(root: LosslessNode, usage: FormatUsage) {
    this.#root = root;
    this.#usage = usage;
    const lists = ['cellXfs', 'numFmts', ...Object.keys(references)];
    this.#free = new Map(lists.map(list => [list, new Set(this.#unused(list))]));
  }

  /** The first one of the list, of number formats its id; nothing when all entries are used. */
  take(list: string): number | undefined {
    const free = this.#of(list);
    const [place] = free;
    if (place !== undefined) free.delete(place);
    return place;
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
    const formats = ['cellXfs', 'cellStyleXfs'].flatMap(name => elements(first(this.#root, name)));
    for (const [name, attributeName] of Object.entries(references)) {
      const last = Math.max(...formats.map(each => Number(attribute(each, attributeName) ?? 0)));
      const unused = this.#of(name);
      let end = this.#entries(name).length;
      while (end - 1 > last && unused.has(end - 1)) end--;
      this.#shorten(name, end);
    }
  }

  #shorten(name: string, length: number): void {
    const list = first(this.#root, name);
    const entries = this.#entries(name);
    if (!list || length >= entries.length) return;
    list.children = entries.slice(0, length);
    setAttribute(list, 'count', length);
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
      ...elements(first(this.#root, 'cellStyleXfs')),
    ];
    const named = (attributeName: string) =>
      new Set(formats.map(each => Number(attribute(each, attributeName) ?? 0)));
    if (name === 'numFmts') {
      const used = named('numFmtId');
      const ids = entries.map(each => Number(attribute(each, 'numFmtId')));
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
    return lists.some(list =>
      this.#entries(list).some(({ name }) => withoutPrefix(name) === 'AlternateContent'),
    );
  }

  #entries(name: string): readonly LosslessNode[] {
    return elements(first(this.#root, name));
  }
}
