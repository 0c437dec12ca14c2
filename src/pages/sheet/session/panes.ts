// How the lines of a sheet lie in the window: frozen ones first, then those that scroll. One of these serves the
// columns, one the rows; all lengths are device pixels.
import type { LineOffsets } from '#xlsx/grid/geometry/line-offsets.ts';

export interface FrozenLines {
  readonly first: number;
  readonly count: number;
}

/** A stretch of the window that shows lines without a break. */
export interface PaneSpan {
  /** Where it begins in the window, behind the headings, and how long it is. */
  readonly at: number;
  readonly size: number;
  /** The sheet's position that stands at its beginning. */
  readonly offset: number;
  readonly first: number;
  readonly last: number;
}

/** A place in the lines that no zoom moves: the number of a line, and as a fraction the part of it that lies before. */
export function linePlace(lines: LineOffsets, position: number): number {
  const line = lines.at(position);
  const size = lines.size(line);
  return size > 0 ? line + Math.min(Math.max((position - lines.start(line)) / size, 0), 0.999) : line;
}

export function positionOf(lines: LineOffsets, place: number): number {
  const line = Math.floor(place);
  return lines.start(line) + Math.round((place - line) * lines.size(line));
}

export class AxisPanes {
  readonly lines: LineOffsets;
  readonly frozenSize: number;
  /** The sheet's position at which scrolling begins. */
  readonly start: number;
  /** How far it is scrolled from there. */
  readonly scroll: number;
  readonly #frozenOffset: number;
  readonly #length: number;

  /** `first` is the `linePlace` at which the scrolling part begins; `length` is that of the window. */
  constructor(lines: LineOffsets, frozen: FrozenLines | undefined, first: number, length: number) {
    this.lines = lines;
    this.#frozenOffset = frozen ? lines.start(frozen.first) : 0;
    this.start = frozen ? lines.start(frozen.first + frozen.count) : 0;
    this.frozenSize = this.start - this.#frozenOffset;
    this.#length = length;
    this.scroll = Math.max(positionOf(lines, first) - this.start, 0);
  }

  /** One or two, in the order in which they stand. */
  spans(): readonly PaneSpan[] {
    const { frozenSize } = this;
    const scrolling = this.#span(
      frozenSize,
      Math.max(this.#length - frozenSize, 0),
      this.start + this.scroll,
    );
    if (frozenSize === 0) return [scrolling];
    return [this.#span(0, Math.min(frozenSize, this.#length), this.#frozenOffset), scrolling];
  }

  /** The sheet's position under a place of the window. */
  positionAt(place: number): number {
    if (place < this.frozenSize) return Math.max(this.#frozenOffset + place, 0);
    return this.start + this.scroll + place - this.frozenSize;
  }

  lineAt(place: number): number {
    return this.lines.at(this.positionAt(Math.max(place, 0)));
  }

  isFrozen(line: number): boolean {
    return this.frozenSize > 0 && this.lines.start(line) < this.start;
  }

  /** Where the edge before a line stands in the window; outside of it for a line that isn't in view. */
  placeOf(line: number): number {
    const position = this.lines.start(line);
    if (this.frozenSize > 0 && position < this.start) return position - this.#frozenOffset;
    return position - this.start - this.scroll + this.frozenSize;
  }

  /** How far to scroll so that the line is in view; the present value when it is. */
  scrollFor(line: number): number {
    if (this.isFrozen(line)) return this.scroll;
    const room = this.#length - this.frozenSize;
    const from = this.lines.start(line) - this.start;
    const to = this.lines.start(line + 1) - this.start;
    if (from < this.scroll || to - from > room) return from;
    return to > this.scroll + room ? to - room : this.scroll;
  }

  #span(at: number, size: number, offset: number): PaneSpan {
    return {
      at,
      size,
      offset,
      first: this.lines.at(offset),
      last: this.lines.at(offset + Math.max(size - 1, 0)),
    };
  }
}
