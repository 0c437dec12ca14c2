// The places at which a caret can stand in an equation: before and behind every item of every argument that shows. They
// are named as layout names its carets.
import { elements } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { MathStop } from '#math/model/math-node.ts';
import { itemsOf, shownArguments } from './items.ts';

export interface MathPlace extends MathStop {
  /** The element of the argument. */
  readonly container: LosslessNode;
}

/** Items of one argument. */
export interface MathRange {
  readonly container: LosslessNode;
  readonly from: number;
  readonly to: number;
}

/** A caret, or what is selected between two places. */
export interface MathSelection {
  readonly focus: MathStop;
  readonly anchor?: MathStop;
}

export const sameStop = (one: MathStop | undefined, other: MathStop | undefined): boolean =>
  one?.argument === other?.argument && one?.index === other?.index;

/** The item of another argument in which an argument stands. */
interface Around {
  readonly container: LosslessNode;
  readonly index: number;
}

/** The places of an equation as it is; an edit makes them anew. */
export class MathPlaces {
  /** In the order in which arrow keys go through them. */
  readonly all: readonly MathPlace[];
  readonly #paths = new Map<LosslessNode, string>();
  readonly #around = new Map<LosslessNode, Around>();

  constructor(zone: LosslessNode) {
    this.#address(zone, '');
    this.all = this.#placesIn(zone);
  }

  #address(element: LosslessNode, path: string): void {
    this.#paths.set(element, path);
    for (const [index, each] of elements(element).entries())
      this.#address(each, path === '' ? String(index) : `${path}.${index}`);
  }

  #placesIn(container: LosslessNode): MathPlace[] {
    const argument = this.#paths.get(container)!;
    const places: MathPlace[] = [{ container, argument, index: 0 }];
    for (const [index, { node, at }] of itemsOf(container).entries()) {
      if (at === undefined) {
        for (const inner of shownArguments(node)) {
          this.#around.set(inner, { container, index });
          for (const place of this.#placesIn(inner)) places.push(place);
        }
      }
      places.push({ container, argument, index: index + 1 });
    }
    return places;
  }

  /** The place itself; for one that is gone, the last of its argument or of the equation. */
  at({ argument, index }: MathStop): MathPlace {
    const own = this.all.filter(place => place.argument === argument);
    return own[Math.min(index, own.length - 1)] ?? this.all.at(-1)!;
  }

  has({ argument, index }: MathStop): boolean {
    return this.all.some(place => place.argument === argument && place.index === index);
  }

  /** Where a place stands in an argument's element now. */
  in(container: LosslessNode, index: number): MathPlace {
    const argument = this.#paths.get(container);
    return argument === undefined ? this.all.at(-1)! : this.at({ argument, index });
  }

  /** The next place in that direction; nothing behind the last. */
  beside(stop: MathStop, by: 1 | -1): MathPlace | undefined {
    return this.all[this.all.findIndex(place => sameStop(place, this.at(stop))) + by];
  }

  /** The item that holds an argument; nothing for the equation itself. */
  around(container: LosslessNode): Around | undefined {
    return this.#around.get(container);
  }

  /** What lies between two places: whole structures where they are in different arguments. */
  between(one: MathStop, other: MathStop): MathRange {
    const ends = [one, other].map(stop => this.#ancestors(this.at(stop)));
    const shared = ends[0]!.find(({ container }) => ends[1]!.some(each => each.container === container))!;
    const spans = ends.map(end => end.find(({ container }) => container === shared.container)!);
    return {
      container: shared.container,
      from: Math.min(...spans.map(({ from }) => from)),
      to: Math.max(...spans.map(({ to }) => to)),
    };
  }

  /** The place in its argument, then the structures around it in theirs. */
  #ancestors({ container, index }: MathPlace): readonly MathRange[] {
    const spans: MathRange[] = [{ container, from: index, to: index }];
    for (let around = this.around(container); around; around = this.around(around.container))
      spans.push({ container: around.container, from: around.index, to: around.index + 1 });
    return spans;
  }
}
