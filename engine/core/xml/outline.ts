// Where the children of an element lie in its text, kept for the elements through which a changed text is read again.
import type { XmlNode } from './node.ts';

/**
 * The places of an element's children. Every offset counts from the element's span: from where the node before it
 * ended (or its parent's content began), so that a change elsewhere leaves it true. Each child's span runs from the
 * end of the one before it to its own end; together they cover the content up to `contentEnd`.
 */
export interface Outline {
  readonly contentStart: number;
  readonly contentEnd: number;
  readonly ends: ChildEnds;
  /** Whether the offsets count bytes of UTF-8 rather than units of the decoded text. */
  readonly inBytes: boolean;
}

/** Rising offsets that never change. Moving those behind a letter costs nothing as long as it stays in one child. */
export class ChildEnds {
  readonly #offsets: Int32Array;
  /** The offsets from one on are so much larger than they are listed. */
  readonly #movedFrom: number;
  readonly #moved: number;

  constructor(offsets: Int32Array, movedFrom = 0, moved = 0) {
    this.#offsets = offsets;
    this.#movedFrom = movedFrom;
    this.#moved = moved;
  }

  get count(): number {
    return this.#offsets.length;
  }

  /** Nothing behind the last one. */
  at(index: number): number | undefined {
    const offset = this.#offsets[index];
    return offset !== undefined && index >= this.#movedFrom ? offset + this.#moved : offset;
  }

  /** The index of the first offset that is not below a place; their number when all are. */
  firstFrom(place: number): number {
    let low = 0;
    let high = this.count;
    while (low < high) {
      const middle = (low + high) >>> 1;
      if (this.at(middle)! < place) low = middle + 1;
      else high = middle;
    }
    return low;
  }

  /** With all offsets from one on moved. */
  movedFrom(index: number, by: number): ChildEnds {
    if (index === this.#movedFrom) return new ChildEnds(this.#offsets, index, this.#moved + by);
    return new ChildEnds(this.listed(), index, by);
  }

  /** With others between two of them, and all that follow moved. */
  replaced(from: number, to: number, others: Int32Array, moved: number): ChildEnds {
    const offsets = this.listed();
    const next = new Int32Array(offsets.length - (to - from) + others.length);
    next.set(offsets.subarray(0, from));
    next.set(others, from);
    next.set(offsets.subarray(to), from + others.length);
    return new ChildEnds(next, from + others.length, moved);
  }

  listed(): Int32Array {
    const offsets = this.#offsets.slice();
    const { length } = offsets;
    if (this.#moved !== 0) for (let at = this.#movedFrom; at < length; at++) offsets[at]! += this.#moved;
    return offsets;
  }
}

const outlines = new WeakMap<XmlNode, Outline>();

export function outlineOf(node: XmlNode): Outline | undefined {
  return outlines.get(node);
}

export function setOutline(node: XmlNode, outline: Outline): void {
  outlines.set(node, outline);
}
