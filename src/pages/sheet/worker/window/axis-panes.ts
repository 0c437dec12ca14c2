// Lines that follow each other through the window: frozen ones first, then those that scroll.
import type { LineOffsets } from '#xlsx/grid/geometry/line-offsets.ts';
import type { Axis, PaneSpan } from './axis.ts';

export interface FrozenLines {
  readonly first: number;
  readonly count: number;
}

/** A place in the lines that no zoom moves: the number of a line, and as a fraction the part of it that lies before. */
function linePlace(lines: LineOffsets, position: number): number {
  const line = lines.at(position);
  const size = lines.size(line);
  return size > 0 ? line + Math.min(Math.max((position - lines.start(line)) / size, 0), 0.999) : line;
}

function positionOf(lines: LineOffsets, place: number): number {
  const line = Math.floor(place);
  return lines.start(line) + Math.round((place - line) * lines.size(line));
}

export class AxisPanes implements Axis {
  readonly lines: LineOffsets;
  readonly frozenSize: number;
  readonly scroll: number;
  /** The sheet's position at which scrolling begins. */
  readonly #start: number;
  readonly #frozenOffset: number;
  readonly #length: number;

  /** `first` is the corner at which the scrolling part begins (see `cornerAt`); `length` is that of the window. */
  constructor(lines: LineOffsets, frozen: FrozenLines | undefined, first: number, length: number) {
    this.lines = lines;
    this.#frozenOffset = frozen ? lines.start(frozen.first) : 0;
    this.#start = frozen ? lines.start(frozen.first + frozen.count) : 0;
    this.frozenSize = this.#start - this.#frozenOffset;
    this.#length = length;
    this.scroll = Math.max(positionOf(lines, first) - this.#start, 0);
  }

  spans(): readonly PaneSpan[] {
    const { frozenSize } = this;
    const scrolling = this.#span(
      frozenSize,
      Math.max(this.#length - frozenSize, 0),
      this.#start + this.scroll,
    );
    if (frozenSize === 0) return [scrolling];
    return [this.#span(0, Math.min(frozenSize, this.#length), this.#frozenOffset), scrolling];
  }

  lineAt(place: number): number {
    const at = Math.max(place, 0);
    const from = at < this.frozenSize ? this.#frozenOffset : this.#start + this.scroll - this.frozenSize;
    return this.lines.at(from + at);
  }

  placeOf(line: number): number {
    const position = this.lines.start(line);
    if (this.frozenSize > 0 && position < this.#start) return position - this.#frozenOffset;
    return position - this.#start - this.scroll + this.frozenSize;
  }

  endOf(line: number): number {
    return this.placeOf(line) + this.lines.size(line);
  }

  distanceOf(line: number): number {
    return this.lines.start(line) - this.#start;
  }

  cornerAt(distance: number): number {
    const most = this.distanceOf(this.lines.last + 1) - 100;
    return linePlace(this.lines, this.#start + Math.round(Math.min(Math.max(distance, 0), most)));
  }

  scrollFor(line: number): number {
    if (this.frozenSize > 0 && this.lines.start(line) < this.#start) return this.scroll;
    const room = this.#length - this.frozenSize;
    const from = this.lines.start(line) - this.#start;
    const to = this.lines.start(line + 1) - this.#start;
    // A line that is longer than the window stays where it is as long as some of it is seen.
    const [first, last] = [Math.min(from, to - room), Math.max(from, to - room)];
    return Math.min(Math.max(this.scroll, first), last);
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
