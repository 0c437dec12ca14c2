// Opens workbench windows, and tells the other rooms of their comings and goings.
import { entryUrl } from '#main/pages/scheme/app-scheme.ts';
import { type Bounds, displayMatching, type Shell, type WindowId } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import type { Happened } from './happened.ts';
import { boundsAtPoint, fitWindow } from './placement.ts';
import { RendererGate } from './renderer-gate.ts';
import type { WindowPlaces } from './window-places.ts';
import type { WindowSlots } from './window-slots.ts';
import type { Workbench } from './workbench.ts';

/** Windows that die again this soon would go on dying. */
const hopelessMs = 10_000;

export class WorkbenchWindows {
  readonly #shell: Shell;
  readonly #workbench: Workbench;
  readonly #slots: WindowSlots;
  readonly #places: WindowPlaces;
  readonly #happened: Happened;
  readonly #gates = new Map<WindowId, RendererGate>();
  readonly #fitting = new Map<WindowId, NodeJS.Timeout>();
  #openedAgainAt = Number.NEGATIVE_INFINITY;
  #isOpeningAgain = false;
  #isWatched = false;

  constructor(
    shell: Shell,
    workbench: Workbench,
    slots: WindowSlots,
    places: WindowPlaces,
    happened: Happened,
  ) {
    this.#shell = shell;
    this.#workbench = workbench;
    this.#slots = slots;
    this.#places = places;
    this.#happened = happened;
    const { windows } = shell;
    windows.focused(window => {
      this.#isWatched = true;
      this.#cameToFront(window);
    });
    windows.blurred(() => {
      this.#isWatched = false;
    });
    windows.navigates(window => this.#pageLeft(window));
    windows.closed(window => this.#closed(window));
    windows.pageGone(({ window, cleanly }) => void this.#pageGone(window, cleanly));
    windows.allCrashed(() => void this.#afterCrash());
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

  /** Windows that stood before, each where it was. The browser itself puts a single one there, and sooner. */
  async openAgain(slots: readonly number[]): Promise<void> {
    const places = slots.length > 1 ? await this.#places.read() : {};
    for (const slot of slots) {
      const { bounds, state = 'normal' } = places[slot] ?? {};
      const window = await this.open(slot, bounds);
      if (state !== 'normal') await this.#shell.windows.place(window, { state });
    }
  }

  /** No window is open, and none is on its way. */
  get areAllClosed(): boolean {
    return this.#workbench.ids().length === 0 && !this.#isOpeningAgain;
  }

  /** The person looks at one of them. */
  get isWatched(): boolean {
    return this.#isWatched;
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

  /** The same, also where the new window opened behind those of others. */
  async bringUp(): Promise<WindowId> {
    const window = await this.ensure();
    await this.#shell.windows.bringToFront(window);
    return window;
  }

  /** For a tab that leaves its window: another window under the point, else a new one there. Its page listens. */
  async windowFor(from: WindowId, point?: Pick<Bounds, 'x' | 'y'>): Promise<WindowId> {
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
    this.#happened.frontChanged.emit(window);
  }

  #pageLeft(window: WindowId): void {
    if (!this.#workbench.has(window)) return;
    this.#gates.get(window)?.close();
    this.#happened.pageLeft.emit(window);
  }

  async #pageGone(window: WindowId, cleanly: boolean): Promise<void> {
    this.#pageLeft(window);
    if (cleanly || !this.#workbench.has(window)) return;
    const pressed = await this.#shell.dialogs.message(window, {
      kind: 'error',
      message: tr("kestro's window stopped unexpectedly."),
      detail: this.#lostWith(window),
      buttons: [tr('Reload'), tr('Close Window')],
      default: 0,
      cancel: 1,
    });
    if (!this.#shell.windows.exists(window)) return;
    if (pressed === 0) await this.#shell.windows.load(window, entryUrl);
    else await this.#shell.windows.destroy(window);
  }

  #lostWith(window: WindowId): string {
    const lost: string[] = [];
    this.#happened.pageCrashed.emit({ window, lost });
    return lost.join('\n');
  }

  /** With the same windows, whose pages then find what was kept of their unsaved work. */
  async #afterCrash(): Promise<void> {
    const slots = this.#workbench.slots();
    const isHopeless = Date.now() - this.#openedAgainAt < hopelessMs;
    const details = this.#workbench.ids().map(window => {
      this.#pageLeft(window);
      return this.#lostWith(window);
    });
    if (isHopeless) return;
    this.#openedAgainAt = Date.now();
    this.#isOpeningAgain = true;
    // All of them are told as closed first.
    await new Promise(told => setImmediate(told));
    try {
      await this.openAgain(slots);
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
    if (wasInFront) this.#happened.frontChanged.emit(this.#workbench.frontId());
    this.#happened.windowClosed.emit({ window, documents });
  }

  /** Once the window has come to rest: it is still in the person's hand. */
  #fitSoon(window: WindowId): void {
    if (!this.#workbench.has(window)) return;
    clearTimeout(this.#fitting.get(window));
    const fit = () => {
      this.#fit(window).catch(error => {
        // A window that closes meanwhile needs no place.
        if (this.#shell.windows.exists(window)) console.error('[kestro] could not place a window', error);
      });
    };
    this.#fitting.set(window, setTimeout(fit, 400).unref());
  }

  async #fit(window: WindowId): Promise<void> {
    await fitWindow(this.#shell.windows, this.#shell.displays, window);
    const slot = this.#workbench.slotOf(window);
    if (slot !== undefined) await this.#places.keep(slot, await this.#shell.windows.bounds(window));
  }
}
