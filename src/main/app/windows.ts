// Opens workbench windows, and does what their comings and goings ask of the other rooms.
import { entryUrl } from '#main/pages/scheme/app-scheme.ts';
import { boundsAtPoint, fitWindow } from '#main/windows/placement.ts';
import { RendererGate } from '#main/windows/renderer-gate.ts';
import type { WindowSlots } from '#main/windows/window-slots.ts';
import type { Workbench } from '#main/windows/workbench.ts';
import { type Bounds, displayMatching, type Shell, type WindowId } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';

/** What other rooms do when a window's page leaves or the window closes. */
export interface WindowDuties {
  /** The page is gone or loads again: what was under way for it ends. */
  pageLeft(window: WindowId): void;
  /** Its process ended unexpectedly; answers what was lost, for the person to read. */
  pageCrashed(window: WindowId): string | undefined;
  /** The window no longer stands; these were its documents. */
  windowClosed(window: WindowId, documents: readonly string[]): void;
  /** Another window came to the front, or none is left. */
  frontChanged(window: WindowId | undefined): void;
}

/** Windows that die again this soon would go on dying. */
const hopelessMs = 10_000;

export class WorkbenchWindows {
  readonly #shell: Shell;
  readonly #workbench: Workbench;
  readonly #slots: WindowSlots;
  readonly #duties: WindowDuties;
  readonly #gates = new Map<WindowId, RendererGate>();
  readonly #fitting = new Map<WindowId, NodeJS.Timeout>();
  #openedAgainAt = Number.NEGATIVE_INFINITY;
  #isOpeningAgain = false;

  constructor(shell: Shell, workbench: Workbench, slots: WindowSlots, duties: WindowDuties) {
    this.#shell = shell;
    this.#workbench = workbench;
    this.#slots = slots;
    this.#duties = duties;
    const { windows } = shell;
    windows.focused(window => this.#cameToFront(window));
    windows.navigates(window => this.#pageLeft(window));
    windows.closed(window => this.#closed(window));
    windows.pageGone(({ window, cleanly }) => void this.#pageGone(window, cleanly));
    windows.allCrashed(() => void this.#openAgain());
    windows.movedOrResized(window => this.#fitSoon(window));
  }

  /** A window of the given slot, or of the next free one, ready to be used. */
  async open(slot = this.#workbench.freeSlot(), bounds?: Bounds): Promise<WindowId> {
    const args = [`--kestro-slot=${slot}`];
    const window = await this.#shell.windows.open({
      address: entryUrl,
      arguments: args,
      bounds: bounds ?? (await this.#cascaded()),
      // The page asks for its start before the document is ready, so the window must be known by then.
      made: made => {
        this.#gates.set(made, new RendererGate());
        this.#workbench.add(made, slot);
      },
    });
    void this.#slots.save();
    this.#fitSoon(window);
    return window;
  }

  /** No window is open, and none is on its way. */
  get areAllClosed(): boolean {
    return this.#workbench.ids().length === 0 && !this.#isOpeningAgain;
  }

  gate(window: WindowId): RendererGate {
    return this.#gates.get(window) ?? new RendererGate();
  }

  /** The window in front comes forward; where there is none, one opens. */
  async ensure(): Promise<WindowId> {
    const front = this.#workbench.frontId();
    if (front === undefined) return this.open();
    await this.#shell.windows.bringToFront(front);
    return front;
  }

  /** For a tab that leaves its window: another window under the point, else a new one there. Its page listens. */
  async forTab(from: WindowId, point?: Pick<Bounds, 'x' | 'y'>): Promise<WindowId> {
    const under = point && (await this.#under(point, from));
    const target = under ?? (await this.open(undefined, point && (await this.#boundsAt(point, from))));
    await new Promise<void>(ready => this.gate(target).whenReady(ready));
    await this.#shell.windows.bringToFront(target);
    return target;
  }

  async #under({ x, y }: Pick<Bounds, 'x' | 'y'>, from: WindowId): Promise<WindowId | undefined> {
    const others = this.#workbench.ids().filter(window => window !== from);
    const placed = await Promise.all(others.map(window => this.#shell.windows.bounds(window)));
    return others.find((_, at) => {
      const { bounds, state } = placed[at];
      const isInside =
        x >= bounds.x && x < bounds.x + bounds.width && y >= bounds.y && y < bounds.y + bounds.height;
      return state !== 'minimized' && isInside;
    });
  }

  async #boundsAt(point: Pick<Bounds, 'x' | 'y'>, from: WindowId): Promise<Bounds> {
    const { bounds } = await this.#shell.windows.bounds(from);
    const display = displayMatching(await this.#shell.displays.all(), { ...point, width: 1, height: 1 });
    return display ? boundsAtPoint(point, bounds, display.workArea) : { ...bounds, ...point };
  }

  /** Beside the window in front, so that both can be seen. */
  async #cascaded(): Promise<Bounds | undefined> {
    const front = this.#workbench.frontId();
    if (front === undefined || !this.#shell.windows.exists(front)) return undefined;
    const { bounds } = await this.#shell.windows.bounds(front);
    return { ...bounds, x: bounds.x + 32, y: bounds.y + 32 };
  }

  #cameToFront(window: WindowId): void {
    if (!this.#workbench.has(window) || this.#workbench.frontId() === window) return;
    this.#workbench.bringToFront(window);
    this.#duties.frontChanged(window);
  }

  #pageLeft(window: WindowId): void {
    if (!this.#workbench.has(window)) return;
    this.#gates.get(window)?.close();
    this.#duties.pageLeft(window);
  }

  async #pageGone(window: WindowId, cleanly: boolean): Promise<void> {
    this.#pageLeft(window);
    if (cleanly || !this.#workbench.has(window)) return;
    const pressed = await this.#shell.dialogs.message(window, {
      kind: 'error',
      message: tr("kestro's window stopped unexpectedly."),
      detail: this.#duties.pageCrashed(window),
      buttons: [tr('Reload'), tr('Close Window')],
      default: 0,
      cancel: 1,
    });
    if (!this.#shell.windows.exists(window)) return;
    if (pressed === 0) await this.#shell.windows.load(window, entryUrl);
    else await this.#shell.windows.destroy(window);
  }

  /** With the same windows, whose pages then find what was kept of their unsaved work. */
  async #openAgain(): Promise<void> {
    const slots = this.#workbench.slots();
    const isHopeless = Date.now() - this.#openedAgainAt < hopelessMs;
    const details = this.#workbench.ids().map(window => {
      this.#pageLeft(window);
      return this.#duties.pageCrashed(window);
    });
    if (isHopeless) return;
    this.#openedAgainAt = Date.now();
    this.#isOpeningAgain = true;
    // All of them are told as closed first.
    await new Promise(told => setImmediate(told));
    try {
      for (const slot of slots) await this.open(slot);
    } finally {
      this.#isOpeningAgain = false;
    }
    await this.#shell.dialogs.message(this.#workbench.frontId(), {
      kind: 'error',
      message: tr("kestro's window stopped unexpectedly."),
      detail: [...new Set(details)].join('\n'),
      buttons: [tr('OK')],
    });
  }

  #closed(window: WindowId): void {
    if (!this.#workbench.has(window)) return;
    const documents = this.#workbench.documentsOf(window);
    const wasInFront = this.#workbench.frontId() === window;
    this.#gates.get(window)?.close();
    this.#gates.delete(window);
    clearTimeout(this.#fitting.get(window));
    this.#fitting.delete(window);
    this.#workbench.remove(window);
    void this.#slots.save();
    if (wasInFront) this.#duties.frontChanged(this.#workbench.frontId());
    this.#duties.windowClosed(window, documents);
  }

  /** Once the window has come to rest: it is still in the person's hand. */
  #fitSoon(window: WindowId): void {
    if (!this.#workbench.has(window)) return;
    clearTimeout(this.#fitting.get(window));
    const fit = () => {
      fitWindow(this.#shell.windows, this.#shell.displays, window).catch(error => {
        // A window that closes meanwhile needs no place.
        if (this.#shell.windows.exists(window)) console.error('[kestro] could not place a window', error);
      });
    };
    this.#fitting.set(window, setTimeout(fit, 400).unref());
  }
}
