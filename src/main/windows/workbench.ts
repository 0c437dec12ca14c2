// The open workbench windows: which one is in front, and which documents each of them shows.
import type { WindowId } from '#shell/shell.ts';

interface WorkbenchWindow {
  /** Names the window's place across launches. */
  readonly slot: number;
  readonly documents: Set<string>;
}

export class Workbench {
  readonly #windows = new Map<WindowId, WorkbenchWindow>();
  #front: WindowId | undefined;

  add(window: WindowId, slot: number): void {
    this.#windows.set(window, { slot, documents: new Set() });
    this.#front = window;
  }

  /** The next front window is the one that was opened last. */
  remove(window: WindowId): void {
    this.#windows.delete(window);
    if (this.#front === window) this.#front = this.ids().at(-1);
  }

  has(window: WindowId): boolean {
    return this.#windows.has(window);
  }

  ids(): readonly WindowId[] {
    return [...this.#windows.keys()];
  }

  frontId(): WindowId | undefined {
    return this.#front;
  }

  bringToFront(window: WindowId): void {
    if (this.#windows.has(window)) this.#front = window;
  }

  slots(): readonly number[] {
    return [...this.#windows.values()].map(({ slot }) => slot);
  }

  slotOf(window: WindowId): number | undefined {
    return this.#windows.get(window)?.slot;
  }

  /** The lowest number that no open window has. */
  freeSlot(): number {
    const taken = new Set(this.slots());
    let slot = 1;
    while (taken.has(slot)) slot++;
    return slot;
  }

  ownerOf(docId: string): WindowId | undefined {
    return this.ids().find(window => this.#windows.get(window)?.documents.has(docId));
  }

  documentsOf(window: WindowId): readonly string[] {
    return [...(this.#windows.get(window)?.documents ?? [])];
  }

  /** The document is shown there from now on, and nowhere else. */
  claimDocument(docId: string, window: WindowId): void {
    this.release(docId);
    this.#windows.get(window)?.documents.add(docId);
  }

  release(docId: string): void {
    for (const { documents } of this.#windows.values()) documents.delete(docId);
  }
}
