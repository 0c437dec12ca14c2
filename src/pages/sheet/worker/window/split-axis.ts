// Lines that show twice, before and behind a split bar; each part scrolls by itself.
import type { LineOffsets } from '#xlsx/grid/geometry/line-offsets.ts';
import type { Axis, PaneSpan } from './axis.ts';
import { AxisPanes } from './axis-panes.ts';

export class SplitAxis implements Axis {
  readonly lines: LineOffsets;
  /** Where the bar stands. */
  readonly frozenSize: number;
  readonly #head: AxisPanes;
  readonly #tail: AxisPanes;

  /** `head` and `tail` are the corners at which the two parts begin; see `cornerAt`. */
  constructor(lines: LineOffsets, bar: number, head: number, tail: number, length: number) {
    this.lines = lines;
    this.frozenSize = bar;
    this.#head = new AxisPanes(lines, undefined, head, bar);
    this.#tail = new AxisPanes(lines, undefined, tail, length - bar);
  }

  get scroll(): number {
    return this.#tail.scroll;
  }

  /** The corner of the part before the bar once it was scrolled on. */
  headAfter(by: number): number {
    return this.#head.cornerAt(this.#head.scroll + by);
  }

  spans(): readonly PaneSpan[] {
    const behind = this.#tail.spans().map(span => ({ ...span, at: span.at + this.frozenSize }));
    return [...this.#head.spans(), ...behind];
  }

  lineAt(place: number): number {
    return place < this.frozenSize ? this.#head.lineAt(place) : this.#tail.lineAt(place - this.frozenSize);
  }

  placeOf(line: number, beside?: number): number {
    return this.#isBefore(line, beside)
      ? this.#head.placeOf(line)
      : this.frozenSize + this.#tail.placeOf(line);
  }

  endOf(line: number, beside?: number): number {
    return this.placeOf(line, beside) + this.lines.size(line);
  }

  distanceOf(line: number): number {
    return this.#tail.distanceOf(line);
  }

  cornerAt(distance: number): number {
    return this.#tail.cornerAt(distance);
  }

  scrollFor(line: number): number {
    return this.#isBefore(line) ? this.scroll : this.#tail.scrollFor(line);
  }

  #isBefore(line: number, beside?: number): boolean {
    if (beside !== undefined) return beside < this.frozenSize;
    const shows = ([{ first, last }]: readonly PaneSpan[]) => line >= first && line <= last;
    return !shows(this.#tail.spans()) && shows(this.#head.spans());
  }
}
