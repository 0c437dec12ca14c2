// The application's windows: each shows one page, which gets its own secret for the road to the main process.
import type { PageStart } from '#shared/wire.ts';
import { ownAddress, pageAddress } from '#shell/loopback/addresses.ts';
import type { LoopbackServer } from '#shell/loopback/server.ts';
import type {
  Bounds,
  Sender,
  Subscribe,
  WindowId,
  WindowRequest,
  WindowState,
  Windows,
} from '#shell/shell.ts';
import { Hold, Signal } from '#shell/signal.ts';
import type { Browser } from './browser.ts';
import type { PageWindow, WindowReports } from './page-window.ts';

interface Opened {
  readonly page: PageWindow;
  readonly secret: string;
  readonly parent?: WindowId;
}

/** What every page's start has in common: the bridge's code, and the language of the interface. */
export interface PageCode {
  readonly bridge: () => string;
  readonly uiLocale: () => string;
}

export class BrowserWindows implements Windows {
  readonly #browser: Browser;
  readonly #server: LoopbackServer;
  readonly #code: PageCode;
  readonly #opened = new Map<WindowId, Opened>();
  /**
   * Holds the newest closing of each window; an older one that was replaced finishes without
   * touching the entry.
   */
  readonly #closing = new Map<WindowId, Promise<void>>();
  /** Windows that are closing, and whose question was answered. */
  readonly #answered = new Set<WindowId>();
  readonly #hold = new Hold<WindowId>();
  readonly #closed = new Signal<WindowId>();
  readonly #focused = new Signal<WindowId>();
  readonly #blurred = new Signal<WindowId>();
  readonly #movedOrResized = new Signal<WindowId>();
  readonly #navigates = new Signal<WindowId>();
  readonly #leaveAsked = new Signal<{ window: WindowId; address: string }>();
  readonly #filesDropped = new Signal<{ window: WindowId; paths: readonly string[] }>();
  readonly #pageGone = new Signal<{ window: WindowId; cleanly: boolean }>();
  /**
   * Windows and dialogs draw from one count, so the first id is 1 and none comes twice.
   */
  #last = 0;
  /**
   * Fields are set in the order written, so these must stay below the hold and the signals that
   * they take their functions from.
   */
  readonly holdClose = this.#hold.add;
  readonly closed = this.#closed.subscribe;
  readonly focused = this.#focused.subscribe;
  readonly blurred = this.#blurred.subscribe;
  readonly movedOrResized = this.#movedOrResized.subscribe;
  readonly navigates = this.#navigates.subscribe;
  readonly leaveAsked = this.#leaveAsked.subscribe;
  readonly filesDropped = this.#filesDropped.subscribe;
  readonly pageGone = this.#pageGone.subscribe;
  readonly allCrashed: Subscribe;

  constructor(browser: Browser, server: LoopbackServer, code: PageCode) {
    this.#browser = browser;
    this.#server = server;
    this.#code = code;
    this.allCrashed = browser.crashed;
    browser.closed(window => this.#forget(window));
  }

  open(request: WindowRequest): Promise<WindowId> {
    const id = ++this.#last;
    return this.#openAs(id, 'window', request, this.#reportsOf(id));
  }

  /** A window that asks something: closing it is an answer, and nobody is told of its comings and goings. */
  openDialog(request: WindowRequest): Promise<WindowId> {
    const id = ++this.#last;
    // With a new question on the parent, an earlier answer no longer counts, and close requests
    // join again.
    if (request.parent !== undefined) this.#answered.delete(request.parent);
    const close = () => {
      this.destroy(id).catch(() => undefined);
    };
    const ignore = () => undefined;
    return this.#openAs(id, 'question', request, {
      news: ignore,
      closeAsked: close,
      leaveAsked: ignore,
      navigates: ignore,
      gone: close,
    });
  }

  async #openAs(id: WindowId, kind: string, request: WindowRequest, reports: WindowReports) {
    const address = pageAddress(request.address);
    // The sender is looked up when the server calls, not now: the window enters #opened only
    // further down, and until then there is none.
    const roads = this.#server.admit(request.address, () => this.#senderOf(id));
    const start: PageStart = {
      ...roads,
      window: id,
      arguments: request.arguments ?? [],
      uiLocale: this.#code.uiLocale(),
    };
    const bridge = bridgeFor(address, start, this.#code.bridge());
    const page = await this.#browser.open(id, new URL(address).origin, { reports, bridge, kind });
    // Entered before made is called and the page goes to its address, so both find the window in
    // place.
    this.#opened.set(id, { page, secret: roads.secret, parent: request.parent });
    request.made?.(id);
    await Promise.all([page.enter(address), request.bounds && page.place({ bounds: request.bounds })]);
    return id;
  }

  exists(window: WindowId): boolean {
    return this.#opened.has(window);
  }

  /** The window's page, for facilities that work on pages. */
  page(window: WindowId): PageWindow {
    const opened = this.#opened.get(window);
    if (!opened) throw new Error(`Window ${window} is closed.`);
    return opened.page;
  }

  ids(): readonly WindowId[] {
    return [...this.#opened.keys()];
  }

  /** A second request joins the first while its question is open; after the answer, it asks anew. */
  close(window: WindowId): Promise<void> {
    const first = this.#closing.get(window);
    // The delete both tests the mark and uses it up. Say A is asking: request B returns A's
    // promise. Once A's question is gone, request C finds the mark, takes it and starts a closing
    // that waits for A; request D finds no mark and joins C.
    if (first && !this.#answered.delete(window)) return first;
    const closing: Promise<void> = this.#askAndClose(window, first).finally(() => {
      // A closing that was replaced stops here, or it would remove its successor's entry and mark.
      if (this.#closing.get(window) !== closing) return;
      this.#closing.delete(window);
      this.#answered.delete(window);
    });
    this.#closing.set(window, closing);
    return closing;
  }

  async #askAndClose(window: WindowId, before: Promise<void> | undefined): Promise<void> {
    // Awaits even without a predecessor, so close has put its entry into #closing before a holder
    // is asked; #forget needs that entry to mark the answer. A predecessor's failure doesn't stop
    // this attempt.
    await before?.catch(() => undefined);
    if (!this.exists(window)) return;
    // The window may go while its question stands, by destroy or with the browser, and page would
    // then throw.
    if ((await this.#hold.allows(window)) && this.exists(window)) await this.destroy(window);
  }

  async destroy(window: WindowId): Promise<void> {
    // Listens before the page is destroyed, since the report may come before that call returns.
    const gone = new Promise<void>(closed => {
      const stop = this.closed(id => {
        if (id !== window) return;
        stop();
        closed();
      });
    });
    await this.page(window).destroy();
    // #forget reports last, so once this is through, exists is false for the window.
    await gone;
  }

  async bringToFront(window: WindowId): Promise<void> {
    const page = this.page(window);
    if ((await page.bounds()).state === 'minimized') await page.place({ state: 'normal' });
    await page.call('Page.bringToFront');
  }

  bounds(window: WindowId) {
    return this.page(window).bounds();
  }

  place(window: WindowId, to: { bounds?: Bounds; state?: WindowState }): Promise<void> {
    return this.page(window).place(to);
  }

  run(window: WindowId, code: string): Promise<unknown> {
    return this.page(window).evaluate(code);
  }

  load(window: WindowId, address: string): Promise<void> {
    return this.page(window).load(pageAddress(address));
  }

  /**
   * Turns the page's address back into the application's own, the reverse of pageAddress in
   * #openAs; a closed window has no sender.
   */
  #senderOf(window: WindowId): Sender | undefined {
    const page = this.#opened.get(window)?.page;
    return page && { window, isMainFrame: true, frameAddress: ownAddress(page.address) };
  }

  #reportsOf(window: WindowId): WindowReports {
    const signals = { focus: this.#focused, blur: this.#blurred, moved: this.#movedOrResized };
    return {
      // Dropped files need a call to the page for their paths first; other news goes straight to
      // its signal.
      news: news => (news === 'dropped' ? void this.#dropped(window) : signals[news]?.emit(window)),
      closeAsked: () => {
        this.close(window).catch(error => console.error('[shell] A window did not close:', error));
      },
      leaveAsked: (address: string) => this.#leaveAsked.emit({ window, address: ownAddress(address) }),
      navigates: () => this.#navigates.emit(window),
      gone: (cleanly: boolean) => this.#pageGone.emit({ window, cleanly }),
    };
  }

  /**
   * Catches failures itself, as its caller drops the promise and a rejection would go unhandled; a
   * window closed in the meantime ends up here too.
   */
  async #dropped(window: WindowId): Promise<void> {
    try {
      this.#filesDropped.emit({ window, paths: await this.page(window).droppedPaths() });
    } catch (error) {
      console.error('[shell] Dropped files were not found:', error);
    }
  }

  #forget(window: WindowId): void {
    const opened = this.#opened.get(window);
    if (!opened) return;
    this.#opened.delete(window);
    // A child's end counts as the answer whatever was chosen, but only while its parent is
    // closing; otherwise a stale mark would keep a later request from joining.
    if (opened.parent !== undefined && this.#closing.has(opened.parent)) this.#answered.add(opened.parent);
    this.#server.dismiss(opened.secret);
    // Children go with their parent. Each comes back here through the browser's report, so their
    // own children follow.
    for (const [id, { parent, page }] of this.#opened)
      if (parent === window) page.destroy().catch(() => console.error(`[shell] Window ${id} stayed open.`));
    this.#closed.emit(window);
  }
}

/** The bridge for the main frame of the entry page alone; its start lies in a scope that no other code sees. */
function bridgeFor(address: string, start: PageStart, bridge: string): string {
  // The fragment is cut from both sides, so an entry address ending in #a still matches a document
  // that stands at #b.
  const isEntry = `window.top === window && location.href.split('#')[0] === ${JSON.stringify(address.split('#')[0])}`;
  return `if (${isEntry}) { const pageStart = ${JSON.stringify(start)};\n${bridge}\n}`;
}
