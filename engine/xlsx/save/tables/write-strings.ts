// The shared strings of a file that is being written: new texts take the places of those that no cell shows any more, or go
// to the end of the table. What somebody deleted isn't in the file then, and no other cell has to change.
import { serialize } from '#core/lossless/node.ts';
import type { TextRun } from '#xlsx/model/cell.ts';
import type { Texts } from '#xlsx/model/strings.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { textItem } from './text-item.ts';

const type = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sharedStrings+xml';
const emptyTable =
  '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<sst xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" count="0" uniqueCount="0"></sst>';
const startTag = /<((?:[\w.-]+:)?)sst(?=[\s/>])[^<>]*>/;
const items = /<((?:[\w.-]+:)?(?:si|sstItem))(?:\s[^<>]*)?(?:\/>|>[\s\S]*?<\/\1\s*>)/g;
/** The table of a damaged file, whose texts are read all the same. */
const misnamedTable = /<((?:[\w.-]+:)?)\w[\w.-]*((?:\s[^<>]*)?)>([\s\S]*)<\/[^<>]*>\s*$/;
/** Other programs refuse a file with declarations of its own. What they stand for is read as it is written here. */
const declarations = /<!DOCTYPE[^[>]*(?:\[[^\]]*\]\s*)?>\s*/;
const ownReference = /&(?!(?:lt|gt|amp|quot|apos|#\d+|#x[\da-f]+);)/gi;
/** What may follow the last entry. */
const tableEnd = /(?:<((?:[\w.-]+:)?extLst)[\s\S]*<\/\1\s*>\s*)?<\/(?:[\w.-]+:)?sst\s*>\s*$/;

export class StringWriter {
  readonly #texts: Texts;
  readonly #markup: string;
  readonly #hasDeclarations: boolean;
  readonly #prefix: string;
  readonly #part: string | undefined;
  /** Markup of the new entries with their index. */
  readonly #added = new Map<string, number>();
  /** The same by place behind the stored ones; nothing where no cell shows a text any more. */
  readonly #items: (string | undefined)[] = [];
  /** Markup of new entries in the places of stored ones. */
  readonly #placed = new Map<number, string>();
  readonly #findFree: () => ReadonlySet<number>;
  #free: Set<number> | undefined;
  /** Stored entries that new cells show. */
  readonly #reused = new Set<number>();
  readonly #namedEnd: () => number;
  #start: number | undefined;
  #stored: Map<string, number> | undefined;

  /**
   * `part` is the table of the file, if it has one. `namedEnd` tells one past the largest index that cells name: a damaged
   * cell may name a text that isn't there, and must not show a new one. `findFree` tells the stored entries that may give
   * way; it is asked once there is a new text.
   */
  constructor(
    parts: WorkbookParts,
    part: string | undefined,
    texts: Texts,
    namedEnd: () => number,
    findFree: () => ReadonlySet<number> = () => new Set(),
  ) {
    this.#findFree = findFree;
    this.#texts = texts;
    this.#namedEnd = namedEnd;
    this.#part = part;
    const given = part === undefined ? emptyTable : parts.text(part);
    this.#hasDeclarations = declarations.test(given);
    const stored = this.#hasDeclarations
      ? given.replace(declarations, '').replace(ownReference, '&amp;')
      : given;
    // A table without entries may close itself.
    const closed = stored.replace(/<((?:[\w.-]+:)?sst)((?=[\s/>])[^<>]*)\/>/, '<$1$2></$1>');
    this.#markup = startTag.test(closed) ? closed : closed.replace(misnamedTable, '<$1sst$2>$3</$1sst>');
    this.#prefix = startTag.exec(this.#markup)?.[1] ?? '';
  }

  /** The index of the text in the table, with fonts of its own for some parts where there are `runs`. */
  index(text: string, runs?: readonly TextRun[]): number {
    const known = runs ? undefined : this.#plain().get(text);
    if (known !== undefined) {
      this.#reused.add(known);
      return known;
    }
    const markup = serialize(textItem(this.#prefix, text, runs));
    let index = this.#added.get(markup);
    if (index === undefined) {
      index = this.#takeFree() ?? this.#first + this.#items.length;
      this.#added.set(markup, index);
      if (index < this.#first) this.#place(index, markup);
      else this.#items.push(markup);
    }
    return index;
  }

  get #places(): Set<number> {
    this.#free ??= new Set(this.#findFree());
    return this.#free;
  }

  #takeFree(): number | undefined {
    for (const place of this.#places) {
      this.#places.delete(place);
      if (!this.#reused.has(place)) return place;
    }
    return undefined;
  }

  /** The markup of a new entry; nothing for a stored one. */
  added(index: number): string | undefined {
    return this.#placed.get(index) ?? this.#items[index - this.#first];
  }

  /**
   * Has an entry keep the index that an earlier save gave it, with the markup of then; without `isShown` its place stays
   * empty. Whether that can be: call it before any new text is asked for.
   */
  keep(index: number, markup: string | undefined, isShown: boolean): boolean {
    if (markup === undefined) {
      if (isShown) this.#reused.add(index);
      return true;
    }
    if (index < this.#first) return this.#keepPlaced(index, markup, isShown);
    const at = index - this.#first;
    while (this.#items.length <= at) this.#items.push(undefined);
    if (!isShown) return true;
    const held = this.#items[at];
    if (held !== undefined) return held === markup;
    this.#items[at] = markup;
    if (!this.#added.has(markup)) this.#added.set(markup, index);
    return true;
  }

  #keepPlaced(index: number, markup: string, isShown: boolean): boolean {
    const held = this.#placed.get(index);
    if (held !== undefined) return !isShown || held === markup;
    if (!this.#places.delete(index)) return !isShown;
    if (!isShown) return true;
    this.#place(index, markup);
    if (!this.#added.has(markup)) this.#added.set(markup, index);
    return true;
  }

  /** The text that stood there is to be found there no longer. */
  #place(index: number, markup: string): void {
    this.#placed.set(index, markup);
    const plain = this.#plain();
    const before = this.#texts.plain(index);
    if (plain.get(before) === index) plain.delete(before);
  }

  /** The index of the first entry behind the stored ones. */
  get #first(): number {
    this.#start ??= Math.max(this.#texts.storedCount, this.#namedEnd());
    return this.#start;
  }

  /** Writes the table, if anything in it changed. The `unused` entries lose their text. */
  finish(parts: WorkbookParts, workbookPart: string, unused: ReadonlySet<number>): void {
    const kept = unused.size > 0 || this.#placed.size > 0 ? this.#changed(unused) : this.#markup;
    const hasNew = this.#items.length > 0;
    const table = hasNew ? this.#extended(kept) : kept;
    if (this.#part !== undefined) {
      if (table !== this.#markup || this.#hasDeclarations) parts.setText(this.#part, table);
    } else if (hasNew) {
      const wanted = workbookPart.replace(/[^/]*$/, 'sharedStrings.xml');
      const part = parts.add(wanted, new TextEncoder().encode(table), type);
      parts.relate(workbookPart, 'sharedStrings', part);
    }
  }

  get #emptyItem(): string {
    return `<${this.#prefix}si><${this.#prefix}t/></${this.#prefix}si>`;
  }

  #plain(): Map<string, number> {
    if (!this.#stored) {
      this.#stored = new Map();
      for (let index = this.#texts.storedCount - 1; index >= 0; index--) {
        const stored = this.#texts.get(index);
        if (typeof stored === 'string') this.#stored.set(stored, index);
      }
    }
    return this.#stored;
  }

  /** Unused entries at the end go, as long as no new one follows them. */
  #changed(unused: ReadonlySet<number>): string {
    const isUnused = (index: number) =>
      unused.has(index) && !this.#reused.has(index) && !this.#placed.has(index);
    let end = this.#texts.storedCount;
    while (this.#items.length === 0 && end > 0 && isUnused(end - 1)) end--;
    let index = -1;
    const table = this.#markup.replace(items, item => {
      index++;
      if (index >= end) return '';
      return this.#placed.get(index) ?? (isUnused(index) ? this.#emptyItem : item);
    });
    return end < this.#texts.storedCount ? counted(table, end, () => end) : table;
  }

  #extended(table: string): string {
    const end = tableEnd.exec(table);
    if (!end) throw new Error('The shared strings have no end');
    const missing = this.#emptyItem.repeat(this.#first - this.#texts.storedCount);
    const unique = this.#first + this.#items.length;
    const before = counted(table.slice(0, end.index), unique, count => Math.max(count, unique));
    return (
      before + missing + this.#items.map(item => item ?? this.#emptyItem).join('') + table.slice(end.index)
    );
  }
}

/** The start of the table with other numbers of its entries, and of the cells that show them. */
function counted(table: string, unique: number, shown: (count: number) => number): string {
  return table.replace(startTag, tag =>
    tag
      .replace(/(\suniqueCount=["'])\d+/, `$1${unique}`)
      .replace(/(\scount=["'])(\d+)/, (_, open: string, count: string) => open + shown(Number(count))),
  );
}
