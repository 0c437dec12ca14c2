// What is found in the elements below others. Among many children only those that an edit changed are gone through again.
import { JoinedLists } from '#core/lists/joined-lists.ts';
import { isLongList, RecentLists } from '#core/lists/recent-lists.ts';
import { frozenTree } from './edit.ts';
import type { LosslessNode } from './node.ts';

type Children = LosslessNode['children'];

export class FoundBelow<T> {
  readonly #take: (element: LosslessNode, found: T[]) => void;
  readonly #long = new RecentLists<Children[number], JoinedLists<T>>();

  /** `take` adds what a single element gives, which may depend on nothing else. */
  constructor(take: (element: LosslessNode, found: T[]) => void) {
    this.#take = take;
  }

  /** In document order, without what the element itself gives. */
  in(element: LosslessNode): readonly T[] {
    if (frozenTree(element) && isLongList(element.children)) return this.#listed(element.children);
    const found: T[] = [];
    for (const each of element.children) if (typeof each !== 'string') this.#collect(each, found);
    return found;
  }

  #collect(element: LosslessNode, found: T[]): void {
    this.#take(element, found);
    if (element.children.length > 0) for (const each of this.in(element)) found.push(each);
  }

  #listed(children: Children): readonly T[] {
    const {
      value: old = new JoinedLists<T>(),
      from,
      oldTo,
      to,
    } = this.#long.earlier(children) ?? {
      from: 0,
      oldTo: 0,
      to: children.length,
    };
    const lists = old.replaced(
      from,
      oldTo,
      children.slice(from, to).map(each => this.#ofChild(each)),
    );
    this.#long.keep(children, lists);
    return lists.joined;
  }

  #ofChild(child: Children[number]): readonly T[] {
    const found: T[] = [];
    if (typeof child !== 'string') this.#collect(child, found);
    return found.length > 0 ? found : none;
  }
}

const none: readonly never[] = [];
