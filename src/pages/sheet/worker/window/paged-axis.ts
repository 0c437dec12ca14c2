// Lines that lie on pages, one behind the other with room between them, as they will be printed.
import type { LineOffsets } from '#xlsx/grid/geometry/line-offsets.ts';
import type { Segment } from '#xlsx/print/plan-pages.ts';
import type { Axis, PaneSpan } from './axis.ts';

/** Lengths are device pixels. */
export interface PageLengths {
  /** The lines of each page; together they cover all lines from the first one on. */
  readonly segments: readonly Segment[];
  readonly paper: number;
  /** The margin before the lines. */
  readonly before: number;
  /** More of it, for pages whose lines stand in their middle. */
  readonly indents: readonly number[];
  /** Between two pages. */
  readonly gap: number;
  /** Lines that are shown again on every later page. */
  readonly titles?: { readonly first: number; readonly last: number };
}

export class PagedAxis implements Axis {
  readonly lines: LineOffsets;
  readonly frozenSize = 0;
  readonly scroll: number;
  readonly #pages: PageLengths;
  readonly #length: number;
  /** From one page to the next. */
  readonly #step: number;

  /** `corner` is what `cornerAt` gave; `length` is that of the window. */
  constructor(lines: LineOffsets, pages: PageLengths, corner: number, length: number) {
    this.lines = lines;
    this.#pages = pages;
    this.#length = length;
    this.#step = pages.paper + pages.gap;
    const page = this.pageOf(Math.floor(corner));
    const [first, last] = pages.segments[page];
    const share = Math.min(Math.max((corner - first) / (last - first + 1), 0), 1);
    this.scroll = Math.round((page + share) * this.#step);
  }

  /** The page that holds a line, counted from 0. */
  pageOf(line: number): number {
    const { segments } = this.#pages;
    let [low, high] = [0, segments.length - 1];
    while (low < high) {
      const middle = (low + high + 1) >> 1;
      if (segments[middle][0] <= line) low = middle;
      else high = middle - 1;
    }
    return low;
  }

  /** The page at a place of the window, or the one behind the gap there. */
  pageAt(place: number): number {
    const page = Math.floor((place + this.scroll) / this.#step);
    return Math.min(Math.max(page, 0), this.#pages.segments.length - 1);
  }

  /** Where a page's paper begins in the window. */
  startOf(page: number): number {
    return page * this.#step + this.#pages.gap - this.scroll;
  }

  /** The pages in the window. */
  shownPages(): readonly number[] {
    const [first, last] = [this.pageAt(0), this.pageAt(this.#length)];
    return Array.from({ length: last - first + 1 }, (_, at) => first + at);
  }

  spans(): readonly PaneSpan[] {
    return this.shownPages().flatMap(page => this.#stretches(page).map(each => this.#seen(each)));
  }

  /** Whether lines stand at a place, not the paper around them. */
  hasLineAt(place: number): boolean {
    return this.#stretches(this.pageAt(place)).some(({ at, size }) => place >= at && place < at + size);
  }

  lineAt(place: number): number {
    const stretches = this.#stretches(this.pageAt(place));
    const { at, size, offset, first, last } =
      stretches.find(each => place < each.at + each.size) ?? stretches.at(-1)!;
    const line = this.lines.at(offset + Math.min(Math.max(place - at, 0), size - 1));
    return Math.min(Math.max(line, first), last);
  }

  placeOf(line: number): number {
    const { at, offset } = this.#stretches(this.pageOf(line)).at(-1)!;
    return at + this.lines.start(line) - offset;
  }

  endOf(line: number): number {
    return this.placeOf(line) + this.lines.size(line);
  }

  scrollFor(line: number): number {
    const [start, end] = [this.placeOf(line), this.endOf(line)];
    if (start < 0 || end - start > this.#length) {
      const page = this.pageOf(line);
      return this.#pages.segments[page][0] === line ? page * this.#step : this.scroll + start;
    }
    return end > this.#length ? this.scroll + end - this.#length : this.scroll;
  }

  distanceOf(line: number): number {
    return this.scroll + this.startOf(this.pageOf(line)) + this.#pages.paper;
  }

  cornerAt(distance: number): number {
    const { segments } = this.#pages;
    const page = Math.min(Math.max(distance / this.#step, 0), segments.length - 0.01);
    const [first, last] = segments[Math.floor(page)];
    return first + (page % 1) * (last - first + 1);
  }

  /** The title lines that the page repeats, and its own; not cut by the window. */
  #stretches(page: number): readonly PaneSpan[] {
    const { segments, before, indents, titles, paper } = this.#pages;
    const { lines } = this;
    const [first, last] = segments[page];
    const at = this.startOf(page) + before + (indents[page] ?? 0);
    const stretch = (from: number, to: number, place: number): PaneSpan => {
      const offset = lines.start(from);
      // What is longer than the page ends with the paper.
      const size = Math.min(lines.start(to + 1) - offset, Math.max(this.startOf(page) + paper - place, 0));
      return { at: place, size, offset, first: from, last: to };
    };
    if (!titles || first <= titles.last) return [stretch(first, last, at)];
    const repeated = stretch(titles.first, titles.last, at);
    return [repeated, stretch(first, last, at + repeated.size)];
  }

  #seen({ at, size, offset, first, last }: PaneSpan): PaneSpan {
    const from = Math.min(Math.max(-at, 0), size);
    const to = Math.max(Math.min(this.#length - at, size), from);
    if (from === 0 && to === size) return { at, size, offset, first, last };
    return {
      at: at + from,
      size: to - from,
      offset: offset + from,
      first: Math.min(this.lines.at(offset + from), last),
      last: Math.min(this.lines.at(offset + Math.max(to - 1, from)), last),
    };
  }
}
