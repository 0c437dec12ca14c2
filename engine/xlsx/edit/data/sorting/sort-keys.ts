// What a list is sorted by: the values of one of its columns (or rows), or what its cells look like.
import { ConditionalLooks } from '#xlsx/conditional/conditional-looks.ts';
import { shownColor } from '#xlsx/edit/data/filters/row-test.ts';
import type { Position } from '#xlsx/model/address.ts';
import type { CellValue, ValueType } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** Cells that look so come first, or last when the order is descending; the others stay in theirs. */
export type SortedLook =
  /** No color stands for cells without a fill. */
  | { readonly kind: 'fill'; readonly color: string | undefined }
  | { readonly kind: 'font'; readonly color: string }
  /** Without an index: cells without an icon. */
  | { readonly kind: 'icon'; readonly set: string; readonly index: number | undefined };

export interface SortLevel {
  /** The column that decides; the row where columns are sorted. */
  readonly line: number;
  readonly descending: boolean;
  /** Values in an order of their own, such as names of months; others follow behind them. */
  readonly list?: readonly string[];
  readonly look?: SortedLook;
}

export interface SortOptions {
  readonly caseSensitive?: boolean;
  /** The columns change their places, and the levels name rows. */
  readonly columns?: boolean;
}

/** The items of a list by their places in it. */
export interface SortKeys {
  /** Below 0 when the first comes first. */
  compare(one: number, other: number): number;
  /** In the same order, if they are nothing but numbers. */
  readonly numbers?: Float64Array | undefined;
}

export interface KeyGround {
  readonly book: Workbook;
  readonly sheet: Sheet;
  readonly locale?: string;
  readonly caseSensitive: boolean;
}

/** `places` are the cells that decide, one for each item of the list. */
export function sortKeys(ground: KeyGround, places: readonly Position[], level: SortLevel): SortKeys {
  return level.look
    ? lookKeys(ground, places, level.look, level.descending)
    : new ValueKeys(ground, places, level);
}

function lookKeys(
  { book, sheet, locale }: KeyGround,
  places: readonly Position[],
  look: SortedLook,
  descending: boolean,
): SortKeys {
  const looks = new ConditionalLooks(book, sheet, locale);
  const has = ({ row, column }: Position): boolean => {
    if (look.kind === 'icon') {
      const { icon } = looks.marks(row, column);
      return look.index === undefined
        ? icon === undefined
        : icon?.set === look.set && icon.place === look.index;
    }
    const plain = sheet.cells.at(row, column)?.style ?? book.formats.style(0);
    const color = shownColor(looks.look(row, column, plain), look.kind === 'fill');
    return color === look.color?.toUpperCase();
  };
  const ranks = Uint8Array.from(places, place => (has(place) === descending ? 1 : 0));
  return { compare: (one, other) => ranks[one] - ranks[other] };
}

const collators = new Map<string, Intl.Collator>();

/** The order of texts where the person lives; small letters come before capitals where case counts. Muller isn't Müller. */
function textCollator(caseSensitive: boolean, locale = ''): Intl.Collator {
  const key = `${locale} ${caseSensitive}`;
  let collator = collators.get(key);
  if (!collator) {
    const kind = caseSensitive
      ? ({ sensitivity: 'variant', caseFirst: 'lower' } as const)
      : ({ sensitivity: 'accent' } as const);
    const known = locale && Intl.Collator.supportedLocalesOf(locale).length > 0;
    collators.set(key, (collator = new Intl.Collator(known ? locale : undefined, kind)));
  }
  return collator;
}

const ranks = { number: 0, string: 1, boolean: 2, error: 3, empty: 4 } as const;
/** "co-op" stands beside "coop", behind it. */
const skipped = /['’-]/g;

/** Numbers come before texts, these before truth values and errors; empty cells stay last in both directions. */
class ValueKeys implements SortKeys {
  readonly #ranks: Uint8Array;
  readonly #numbers: Float64Array;
  /** Without the signs that are passed over, and how many these are. */
  readonly #texts: string[] = [];
  readonly #signs: Uint16Array;
  readonly #listed: Float64Array | undefined;
  readonly #descending: boolean;
  readonly #collator: Intl.Collator;

  constructor(
    { sheet, caseSensitive, locale }: KeyGround,
    places: readonly Position[],
    { descending, list }: SortLevel,
  ) {
    this.#descending = descending;
    this.#collator = textCollator(caseSensitive, locale);
    this.#ranks = new Uint8Array(places.length);
    this.#numbers = new Float64Array(places.length);
    this.#signs = new Uint16Array(places.length);
    const wanted = list && new Map(list.map((text, at) => [text.toLowerCase(), at]));
    if (wanted) this.#listed = new Float64Array(places.length);
    for (const [index, { row, column }] of places.entries()) {
      const value = sheet.cells.valueAt(row, column);
      const isText = typeof value === 'string';
      const kind = kindOf(
        value,
        isText && value.startsWith('#') ? sheet.cells.at(row, column)?.valueType : undefined,
      );
      this.#ranks[index] = ranks[kind];
      if (kind === 'string') {
        const text = String(value);
        this.#texts[index] = text.replace(skipped, '');
        this.#signs[index] = text.length - this.#texts[index].length;
      } else if (kind === 'number' || kind === 'boolean') this.#numbers[index] = Number(value);
      if (wanted) this.#listed![index] = wanted.get(String(value).toLowerCase()) ?? Number.POSITIVE_INFINITY;
    }
  }

  get numbers(): Float64Array | undefined {
    if (this.#listed || this.#ranks.some(rank => rank !== ranks.number)) return undefined;
    return this.#descending ? this.#numbers.map(number => -number) : this.#numbers;
  }

  compare(one: number, other: number): number {
    const [rank, otherRank] = [this.#ranks[one], this.#ranks[other]];
    if (rank === ranks.empty || otherRank === ranks.empty) return rank - otherRank;
    const listed = this.#compareListed(one, other);
    if (listed !== undefined) return listed;
    const order = rank === otherRank ? this.#compareAlike(one, other) : rank - otherRank;
    return this.#descending ? -order : order;
  }

  /** For values of one kind. */
  #compareAlike(one: number, other: number): number {
    if (this.#ranks[one] !== ranks.string) return this.#numbers[one] - this.#numbers[other];
    const order = this.#collator.compare(this.#texts[one], this.#texts[other]);
    return order || this.#signs[one] - this.#signs[other];
  }

  /** Nothing where neither is in the list. */
  #compareListed(one: number, other: number): number | undefined {
    if (!this.#listed) return undefined;
    const [place, otherPlace] = [this.#listed[one], this.#listed[other]];
    const [isListed, isOtherListed] = [Number.isFinite(place), Number.isFinite(otherPlace)];
    if (!isListed && !isOtherListed) return undefined;
    if (isListed !== isOtherListed) return isListed ? -1 : 1;
    return this.#descending ? otherPlace - place : place - otherPlace;
  }
}

function kindOf(value: CellValue, type: ValueType | undefined): keyof typeof ranks {
  if (type === 'e') return 'error';
  return value === null || value === '' ? 'empty' : (typeof value as 'number' | 'string' | 'boolean');
}
