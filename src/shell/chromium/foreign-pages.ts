// Pages of other people's: a browser of its own draws them, unseen and on a profile of its own, and gives pictures. It
// knows none of the application's names and has nothing of its windows.
import type { PageInput } from '#shared/agent/web-input.ts';
import type { ForeignPage, ForeignPages, Subscribe } from '#shell/shell.ts';
import { Signal } from '#shell/signal.ts';
import { startBrowser } from './browser-process.ts';
import { DevTools, type DevToolsEvent, type Parameters } from './devtools.ts';

/** Scripts of ours run beside the page's own: they share the document and nothing else. */
const worldName = 'kestro';

/**
 * Starts one browser process when the first page is asked for and ends it when the last page is
 * gone. Pages are kept by session id, since that is what their events carry; #heard passes those
 * on and attaches to pages that others open.
 */
export class ForeignBrowser implements ForeignPages {
  readonly #profile: string;
  readonly #pages = new Map<string, Page>();
  readonly #opened = new Signal<{ page: ForeignPage; opener: ForeignPage }>();
  /**
   * The promise is kept, not its result, so two open calls at once share one launch.
   */
  #running: Promise<{ devTools: DevTools; kill: () => void }> | undefined;
  /** A page opened another one, as a click on a link may. */
  readonly opened = this.#opened.subscribe;

  constructor(profile: string) {
    this.#profile = profile;
  }

  async open(address: string): Promise<ForeignPage> {
    const { devTools } = await this.#start();
    // Opens blank, so that the session, its events and the pictures are set up before the address
    // loads.
    const { targetId } = await devTools.send('Target.createTarget', { url: 'about:blank' });
    const page = await this.#attach(devTools, targetId);
    await page.go(address);
    return page;
  }

  end(): void {
    // A launch still under way is waited for, then killed.
    void this.#running?.then(({ kill }) => kill()).catch(() => undefined);
    this.#running = undefined;
  }

  #start() {
    this.#running ??= this.#launch().catch(error => {
      // A failed launch is forgotten, so the next open tries again.
      this.#running = undefined;
      throw error;
    });
    return this.#running;
  }

  async #launch() {
    const browser = startBrowser({ profile: this.#profile, unseen: true, isForeign: true }, 'about:blank');
    const devTools = new DevTools(browser.toBrowser, browser.fromBrowser);
    browser.ended.then(() => {
      // Calls still waiting fail first. #running is cleared before the pages are told, since the
      // last of them to go calls end, which then finds nothing to kill.
      devTools.end();
      this.#running = undefined;
      for (const page of this.#pages.values()) page.ended();
      this.#pages.clear();
    });
    // Subscribed before discovery is switched on, or the first targets could be missed.
    devTools.events(event => this.#heard(devTools, event));
    await devTools.send('Browser.setDownloadBehavior', { behavior: 'deny' });
    await devTools.send('Target.setDiscoverTargets', { discover: true });
    return { devTools, kill: browser.kill };
  }

  #heard(devTools: DevTools, { method, params, sessionId }: DevToolsEvent): void {
    if (sessionId) this.#pages.get(sessionId)?.heard(method, params);
    const { type, openerId, targetId } = params.targetInfo ?? {};
    if (method !== 'Target.targetCreated' || type !== 'page' || !openerId) return;
    // The opener is named by target, while the map goes by session, so the pages are searched.
    const opener = [...this.#pages.values()].find(page => page.targetId === openerId);
    if (!opener) return;
    void this.#attach(devTools, targetId)
      .then(page => this.#opened.emit({ page, opener }))
      .catch(() => undefined);
  }

  async #attach(devTools: DevTools, targetId: string): Promise<Page> {
    const { sessionId } = await devTools.send('Target.attachToTarget', { targetId, flatten: true });
    const page = new Page(targetId, (method, params) => devTools.send(method, params, sessionId));
    // In the map before begin, as the first picture may arrive while begin still runs.
    this.#pages.set(sessionId, page);
    page.gone(() => {
      this.#pages.delete(sessionId);
      if (this.#pages.size === 0) this.end();
    });
    await page.begin();
    return page;
  }
}

type Call = (method: string, params?: Parameters) => Promise<Parameters>;

/**
 * Keeps title, url and isLoading in step with one browser tab: heard takes the tab's events, #look
 * reads the address and title, and changed tells listeners. Its calls go through a function bound
 * to its session.
 */
class Page implements ForeignPage {
  readonly targetId: string;
  readonly #call: Call;
  readonly #changed = new Signal();
  readonly #drawn = new Signal<string>();
  readonly #gone = new Signal();
  readonly changed = this.#changed.subscribe;
  readonly gone = this.#gone.subscribe;
  title = '';
  url = 'about:blank';
  isLoading = false;
  /** A page in which nothing moves is drawn once, maybe before anybody asks. */
  #last: string | undefined;
  #hasEnded = false;

  constructor(targetId: string, call: Call) {
    this.targetId = targetId;
    this.#call = call;
  }

  readonly drawn: Subscribe<string> = handler => {
    // Called at once with the last picture, before drawn returns.
    if (this.#last) handler(this.#last);
    return this.#drawn.subscribe(handler);
  };

  async begin(): Promise<void> {
    await Promise.all(['Page.enable', 'Runtime.enable'].map(method => this.#call(method)));
    // Also starts the pictures; the size holds until a caller sets another.
    await this.resize(1280, 800);
  }

  heard(method: string, params: Parameters): void {
    if (method === 'Page.screencastFrame') {
      this.#last = params.data as string;
      this.#drawn.emit(this.#last);
      // The browser holds back further frames until earlier ones are acknowledged. This sessionId
      // is the frame's number, not the id that #pages goes by.
      void this.#call('Page.screencastFrameAck', { sessionId: params.sessionId }).catch(() => undefined);
    } else if (method === 'Page.javascriptDialogOpening')
      void this.#call('Page.handleJavaScriptDialog', { accept: false }).catch(() => undefined);
    else if (method === 'Page.frameStartedLoading' || method === 'Page.frameStoppedLoading') {
      this.isLoading = method === 'Page.frameStartedLoading';
      void this.#look();
    } else if (method === 'Page.navigatedWithinDocument') void this.#look();
  }

  async #look(): Promise<void> {
    // Without an answer the history counts as empty: url keeps its value, title becomes empty, and
    // changed is told all the same.
    const { currentIndex, entries } = await this.#call('Page.getNavigationHistory').catch(() => ({
      currentIndex: 0,
      entries: [],
    }));
    this.url = entries[currentIndex]?.url ?? this.url;
    this.title = entries[currentIndex]?.title ?? '';
    this.#changed.emit();
  }

  async go(address: string): Promise<void> {
    // A failed load comes back as errorText, not as a rejection; #look runs before the throw, so
    // listeners hear of the state either way.
    const { errorText } = await this.#call('Page.navigate', { url: address });
    await this.#look();
    if (errorText) throw new Error(`${address}: ${errorText}`);
  }

  async step(by: -1 | 0 | 1): Promise<void> {
    if (by === 0) return void (await this.#call('Page.reload'));
    const { currentIndex, entries } = await this.#call('Page.getNavigationHistory');
    // At index 2 of three entries, -1 gives entry 1, while 1 asks for entries[3], which is
    // undefined, so nothing happens.
    const entry = entries[currentIndex + by];
    if (entry) await this.#call('Page.navigateToHistoryEntry', { entryId: entry.id });
  }

  async resize(width: number, height: number): Promise<void> {
    const size = {
      width: Math.round(width),
      height: Math.round(height),
      deviceScaleFactor: 1,
      mobile: false,
    };
    await this.#call('Emulation.setDeviceMetricsOverride', size);
    // The browser gives no picture of some new sizes by itself, and a page in which nothing moves none later.
    await this.#call('Page.stopScreencast');
    await this.#call('Page.startScreencast', { format: 'jpeg', quality: 80 });
  }

  async input({ kind, ...event }: PageInput): Promise<void> {
    await this.#call(kind === 'mouse' ? 'Input.dispatchMouseEvent' : 'Input.dispatchKeyEvent', event);
  }

  async insertText(text: string): Promise<void> {
    await this.#call('Input.insertText', { text });
  }

  /** A new document has a new world, so each script finds the one of the document that is there now. */
  async run(script: string): Promise<unknown> {
    const { frameTree } = await this.#call('Page.getFrameTree');
    const { executionContextId } = await this.#call('Page.createIsolatedWorld', {
      frameId: frameTree.frame.id,
      worldName,
    });
    // A promise is awaited and the value comes as a JSON copy, so a script can't hand out
    // functions or elements.
    const { result, exceptionDetails } = await this.#call('Runtime.evaluate', {
      expression: script,
      contextId: executionContextId,
      returnByValue: true,
      awaitPromise: true,
    });
    // The call itself succeeds even if the script throws; only exceptionDetails tells.
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }

  async picture(): Promise<Uint8Array> {
    const { data } = await this.#call('Page.captureScreenshot', { format: 'png' });
    return Buffer.from(data, 'base64');
  }

  async close(): Promise<void> {
    // The page may be gone already; ended follows either way, so gone is told and #pages lets go
    // of it.
    await this.#call('Page.close').catch(() => undefined);
    this.ended();
  }

  /** Once: whoever hears of it may close the page again. */
  ended(): void {
    if (this.#hasEnded) return;
    this.#hasEnded = true;
    this.#gone.emit();
  }
}
