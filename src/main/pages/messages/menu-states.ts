// What each window's page last reported for the menu. Only the front window's reports reach the menu; the others
// wait until their window comes to the front.
import { IPC } from '#shared/channels.ts';
import type { WindowId } from '#shell/shell.ts';

const menuStateChannels: ReadonlySet<string> = new Set(
  [IPC.menuSaveEnabled, IPC.menuFront, IPC.menuGridAndGuides, IPC.menuReadOnlyRecommended].map(
    ({ name }) => name,
  ),
);

export class MenuStates {
  readonly #front: () => WindowId | undefined;
  readonly #states = new Map<WindowId, Map<string, () => void>>();

  constructor(front: () => WindowId | undefined) {
    this.#front = front;
  }

  holds(channel: string): boolean {
    return menuStateChannels.has(channel);
  }

  /** Keeps the report in place of the channel's earlier one, and applies it when its window is in front. */
  report(window: WindowId, channel: string, apply: () => void): void {
    const states = this.#states.get(window) ?? new Map<string, () => void>();
    this.#states.set(window, states.set(channel, apply));
    if (this.#front() === window) apply();
  }

  /** Call when a window comes to the front. */
  applyOf(window: WindowId): void {
    for (const apply of this.#states.get(window)?.values() ?? []) apply();
  }

  /** The page is gone, or its window; `channel` forgets just that report. */
  forget(window: WindowId, channel?: string): void {
    if (channel === undefined) this.#states.delete(window);
    else this.#states.get(window)?.delete(channel);
  }
}
