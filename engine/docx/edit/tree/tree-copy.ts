// A tree that an edit may write into, while everything that it leaves alone stays shared with the earlier version.
import { cloneTree, copyOfElement } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';

/** Elements from a part's root down to the one that is meant. */
export type TreePath = readonly LosslessNode[];

export class TreeCopy {
  readonly root: LosslessNode;
  /** Of each element copied so far, the copy that stands in its place. */
  readonly #copies = new Map<LosslessNode, LosslessNode>();

  constructor(tree: LosslessNode) {
    this.root = copyOfElement(tree);
  }

  /** What stands in an element's place now: its copy once it has one, else the element itself. */
  current(node: LosslessNode): LosslessNode {
    return this.#copies.get(node) ?? node;
  }

  /** Whether somebody writes freely below one of the elements. */
  isOwned(path: TreePath): boolean {
    return path.some(node => this.#owned.has(this.current(node)));
  }

  /** The element in the copy: its tag and its list of children may be changed, the children themselves may not. */
  open(path: TreePath): LosslessNode {
    return this.#copy(path, copyOfElement);
  }

  /** The element in the copy, with everything below it free to be changed. */
  own(path: TreePath): LosslessNode {
    return this.#copy(path, cloneTree);
  }

  #copy(path: TreePath, last: (node: LosslessNode) => LosslessNode): LosslessNode {
    let parent = this.root;
    for (const [depth, node] of path.entries()) {
      let copy = this.#copies.get(node);
      const isWhole = depth === path.length - 1 && last === cloneTree;
      if (copy === undefined || (isWhole && !this.#owned.has(copy))) {
        const made = (isWhole ? cloneTree : copyOfElement)(copy ?? node);
        replaceChild(parent, copy ?? node, made);
        this.#copies.set(node, made);
        if (isWhole) this.#owned.add(made);
        copy = made;
      }
      parent = copy;
    }
    return parent;
  }

  readonly #owned = new WeakSet<LosslessNode>();
}

function replaceChild(parent: LosslessNode, child: LosslessNode, by: LosslessNode): void {
  const at = parent.children.indexOf(child);
  // Below an element that is owned, whoever owns it goes on from there: what is written here would be lost.
  if (at < 0) throw new Error(`<${child.name}> is no longer among the children of <${parent.name}>`);
  parent.children[at] = by;
}
