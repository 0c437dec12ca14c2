// The running browser and its windows. It starts with the first window and ends with the last one; the next
// window starts it again.
import { newDoor } from '#shell/loopback/addresses.ts';
import type { Door } from '#shell/loopback/server.ts';
import type { WindowId } from '#shell/shell.ts';
import { Signal } from '#shell/signal.ts';
import {
  type BrowserOptions,
  type BrowserProcess,
  startAnotherWindow,
  startBrowser,
} from './browser-process.ts';
import { DevTools, type DevToolsEvent, type Parameters } from './devtools.ts';
import { type BareWindow, PageWindow, type WindowReports } from './page-window.ts';

const attachWithinMs = 60_000;

interface Running {
  readonly process: BrowserProcess;
  readonly devTools: DevTools;
}

export interface WindowMaking {
  readonly reports: WindowReports;
  /** Runs first in each document. */
  readonly bridge: string;
  /** Windows of one kind share their place on the screen. */
  readonly kind: string;
}

export class Browser {
  readonly #options: BrowserOptions;
  readonly #cookie: Parameters;
  readonly #windows = new Map<string, PageWindow>();
  /** Windows on their way, by their first address. */
  readonly #awaited = new Map<string, (window: Omit<BareWindow, 'door'>) => void>();
  readonly #openDoor: (address: string) => Door;
  readonly #closed = new Signal<WindowId>();
  readonly #crashed = new Signal();
  #running: Running | undefined;
  #ending = false;
  /** The window that every start of the browser brings along. */
  #first: Promise<BareWindow> | undefined;
  #isFirstFree = false;
  /** The running browser has its cookie, and lets pages do no more than they should. */
  #settings: Promise<unknown> | undefined;
  readonly closed = this.#closed.subscribe;
  /** The browser died with windows open; each of them is told as closed afterwards. */
  readonly crashed = this.#crashed.subscribe;

  /** `cookie` is what the browser shows to the loopback server, where new windows wait behind a door. */
  constructor(options: BrowserOptions, cookie: Parameters, openDoor: (address: string) => Door) {
    this.#options = options;
    this.#cookie = cookie;
    this.#openDoor = openDoor;
  }

  /** Takes over a browser that runs already; its first window waits at `door`. */
  adopt(browser: BrowserProcess, door: string): void {
    this.#first = this.#follow(browser, door);
    this.#isFirstFree = true;
    // Whoever opens the window hears of the failure.
    this.#first.catch(() => undefined);
  }

  /** A blank window, made ready for pages of `origin`; it waits for `enter`. */
  async open(id: WindowId, origin: string, { reports, bridge, kind }: WindowMaking): Promise<PageWindow> {
    if (!this.#running) {
      const door = newDoor(kind);
      this.adopt(startBrowser(this.#options, door), door);
    }
    const isFirst = this.#isFirstFree;
    this.#isFirstFree = false;
    // A second start on a browser that doesn't stand yet would become a browser of its own.
    const first = await this.#first;
    const bare = isFirst && first ? first : await this.#another(kind);
    const window = new PageWindow(id, this.#devTools(), bare, reports);
    this.#windows.set(bare.session, window);
    window.prepare(bridge);
    await Promise.all([this.#allow(origin), this.#settings]);
    return window;
  }

  /** Pages of this origin may do what the application does, without a question of the browser. */
  async #allow(origin: string): Promise<void> {
    const permissions = ['clipboardReadWrite', 'clipboardSanitizedWrite', 'localFonts', 'windowManagement'];
    await this.call('Browser.grantPermissions', { origin, permissions });
  }

  /** A call to the browser itself. */
  call(method: string, params?: Parameters): Promise<Parameters> {
    return this.#devTools().send(method, params);
  }

  /** Ends the browser with all its windows, unasked. */
  async end(): Promise<void> {
    const running = this.#running;
    if (!running) return;
    this.#ending = true;
    await running.devTools.send('Browser.close').catch(() => undefined);
    const tooLong = setTimeout(() => running.process.kill(), 5000);
    await running.process.ended;
    clearTimeout(tooLong);
  }

  #devTools(): DevTools {
    if (!this.#running) throw new Error('The browser does not run.');
    return this.#running.devTools;
  }

  async #follow(browser: BrowserProcess, door: string): Promise<BareWindow> {
    const bare = this.#expect(door);
    const devTools = new DevTools(browser.toBrowser, browser.fromBrowser);
    this.#running = { process: browser, devTools };
    const failed = browser.ended.then(reason => {
      this.#ended(browser);
      throw reason;
    });
    failed.catch(() => undefined);
    devTools.events(event => this.#receive(event));
    this.#settings = Promise.all([
      devTools.send('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
      }),
      devTools.send('Storage.setCookies', { cookies: [this.#cookie] }),
      devTools.send('Browser.setDownloadBehavior', { behavior: 'deny' }),
    ]);
    this.#settings.catch(() => undefined);
    return Promise.race([bare, failed]);
  }

  async #another(kind: string): Promise<BareWindow> {
    const address = newDoor(kind);
    const bare = this.#expect(address);
    if (this.#options.unseen) await this.call('Target.createTarget', { url: address, newWindow: true });
    else startAnotherWindow(this.#options, address).unref();
    return bare;
  }

  /** A new window can be known by the door that it comes to. */
  #expect(address: string): Promise<BareWindow> {
    const door = this.#openDoor(address);
    return new Promise<BareWindow>((found, failed) => {
      const tooLate = setTimeout(() => {
        // Should it come after all, nobody waits for it, and it is closed.
        this.#awaited.delete(door.address);
        failed(new Error('Chromium opened no window.'));
      }, attachWithinMs).unref();
      this.#awaited.set(door.address, ({ target, session }) => {
        clearTimeout(tooLate);
        found({ target, session, door });
      });
    });
  }

  #receive(event: DevToolsEvent): void {
    if (event.sessionId) this.#windows.get(event.sessionId)?.receive(event);
    else if (event.method === 'Target.attachedToTarget') this.#attached(event.params);
    else if (event.method === 'Target.detachedFromTarget') this.#detached(event.params.sessionId);
  }

  #attached({ sessionId: session, targetInfo }: Parameters): void {
    const target: string = targetInfo.targetId;
    const awaited = this.#awaited.get(targetInfo.url);
    if (awaited) {
      this.#awaited.delete(targetInfo.url);
      awaited({ target, session });
      return;
    }
    // Nobody asked for this window: a page opened it, or a key of the browser.
    if (targetInfo.type === 'page')
      this.call('Target.closeTarget', { targetId: target }).catch(() => undefined);
    else
      this.#devTools()
        .send('Runtime.runIfWaitingForDebugger', {}, session)
        .catch(() => undefined);
  }

  #detached(session: string): void {
    const window = this.#windows.get(session);
    this.#windows.delete(session);
    if (window) this.#closed.emit(window.id);
  }

  #ended(browser: BrowserProcess): void {
    if (this.#running?.process !== browser) return;
    this.#running.devTools.end();
    this.#running = undefined;
    if (this.#windows.size > 0 && !this.#ending) this.#crashed.emit();
    for (const session of [...this.#windows.keys()]) this.#detached(session);
  }
}
