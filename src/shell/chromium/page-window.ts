// One window of the browser and the page it shows.
import { asksForFile } from '#shared/dialogs.ts';
import type { Door } from '#shell/loopback/server.ts';
import type { Bounds, WindowId, WindowState } from '#shell/shell.ts';
import type { DevTools, DevToolsEvent, Parameters } from './devtools.ts';
import {
  droppedFiles,
  type TypedKey,
  typedAhead,
  type WindowNews,
  windowCall,
  windowScript,
  windowWorld,
} from './window-script.ts';

/** What a window tells those who own it. */
export interface WindowReports {
  news(news: WindowNews): void;
  /** Someone wants the window closed; it stays until `destroy`. */
  closeAsked(): void;
  /** The page wants to go elsewhere, or to open a window; neither happens. */
  leaveAsked(address: string): void;
  /** The main frame starts another document of the application. */
  navigates(): void;
  gone(cleanly: boolean): void;
}

/** A window that stands, blank and unprepared. */
export interface BareWindow {
  readonly target: string;
  readonly session: string;
  readonly door: Door;
}

export class PageWindow {
  readonly id: WindowId;
  readonly target: string;
  readonly #devTools: DevTools;
  readonly #session: string;
  readonly #door: Door;
  readonly #reports: WindowReports;
  /** The address that the main frame shows, without its fragment. */
  address = '';
  /** Its process ended: no call to the page is answered until it loads again. */
  isCrashed = false;
  #allowed = '';
  #leavingFor: string | undefined;
  #prepared: Promise<unknown> = Promise.resolve();
  #ready = Promise.withResolvers<void>();

  constructor(
    id: WindowId,
    devTools: DevTools,
    { target, session, door }: BareWindow,
    reports: WindowReports,
  ) {
    this.id = id;
    this.target = target;
    this.#devTools = devTools;
    this.#session = session;
    this.#door = door;
    this.#reports = reports;
  }

  call(method: string, params?: Parameters): Promise<Parameters> {
    return this.#devTools.send(method, params, this.#session);
  }

  /** Runs code beside the page, where it sees the page's document but not its variables; answers its value. */
  async evaluate(expression: string, inPage = false): Promise<unknown> {
    const world = inPage ? {} : { contextId: await this.#ownWorld() };
    const { result, exceptionDetails } = await this.call('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
      userGesture: true,
      ...world,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }

  /** Prepares the page; no document of ours loads before that is done. `bridge` runs first in each document. */
  prepare(bridge: string): void {
    this.#prepared = Promise.all([
      this.call('Page.enable'),
      this.call('Runtime.enable'),
      this.call('Inspector.enable'),
      this.call('Runtime.addBinding', { name: windowCall, executionContextName: windowWorld }),
      this.call('Page.addScriptToEvaluateOnNewDocument', { source: windowScript, worldName: windowWorld }),
      this.call('Page.addScriptToEvaluateOnNewDocument', { source: bridge }),
      this.call('Runtime.runIfWaitingForDebugger'),
    ]);
    // Whoever waits for the page hears of it.
    this.#prepared.catch(() => undefined);
  }

  /** Shows the window's first page; answers once its document can be used. */
  enter(address: string): Promise<void> {
    const ready = this.#expect(address);
    this.#door.lead(address, this.#prepared);
    return ready;
  }

  async load(address: string): Promise<void> {
    const ready = this.#expect(address);
    const { errorText } = await this.call('Page.navigate', { url: address });
    if (errorText) throw new Error(`${address} does not load: ${errorText}`);
    await ready;
  }

  /** The page goes there next, and nothing holds it back. */
  #expect(address: string): Promise<void> {
    this.#allowed = address;
    this.#ready = Promise.withResolvers<void>();
    return this.#ready.promise;
  }

  async bounds(): Promise<{ readonly bounds: Bounds; readonly state: WindowState }> {
    const { bounds } = await this.call('Browser.getWindowForTarget');
    const { left, top, width, height, windowState } = bounds;
    return { bounds: { x: left, y: top, width, height }, state: windowState };
  }

  async place({ bounds, state }: { bounds?: Bounds; state?: WindowState }): Promise<void> {
    const { windowId, bounds: now } = await this.call('Browser.getWindowForTarget');
    const set = (to: Parameters) => this.call('Browser.setWindowBounds', { windowId, bounds: to });
    // The browser refuses a size and a state in one call, and a size for any but a normal window.
    if (bounds) {
      if (now.windowState !== 'normal') await set({ windowState: 'normal' });
      await set({ left: bounds.x, top: bounds.y, width: bounds.width, height: bounds.height });
    }
    if (state && state !== (bounds ? 'normal' : now.windowState)) await set({ windowState: state });
  }

  async destroy(): Promise<void> {
    await this.#devTools.send('Target.closeTarget', { targetId: this.target });
  }

  receive({ method, params }: DevToolsEvent): void {
    if (method === 'Runtime.bindingCalled' && params.name === windowCall) this.#reports.news(params.payload);
    if (method === 'Runtime.exceptionThrown') logFailure(this.id, params);
    if (method === 'Page.frameNavigated' && !params.frame.parentId) this.address = params.frame.url;
    if (method === 'Page.domContentEventFired') this.#documentReady();
    if (method === 'Page.windowOpen') this.#reports.leaveAsked(params.url);
    if (method === 'Inspector.targetCrashed') this.#crashed();
    if (method === 'Page.javascriptDialogOpening') this.#dialog(params);
    if (method === 'Page.frameRequestedNavigation' || method === 'Page.frameStartedNavigating')
      if (params.frameId === this.target) this.#leavingFor = params.url;
  }

  #crashed(): void {
    this.isCrashed = true;
    this.#reports.gone(false);
  }

  #documentReady(): void {
    this.isCrashed = false;
    if (this.address !== this.#allowed) return;
    this.#door.close();
    this.#leavingFor = undefined;
    // Without a gesture the browser would close the window unasked.
    this.call('Runtime.evaluate', { expression: '0', userGesture: true }).catch(() => undefined);
    this.#ready.resolve();
  }

  /** The browser asks before it unloads the page: for another document, or else because the window closes. */
  #dialog({ type }: Parameters): void {
    const to = this.#leavingFor;
    this.#leavingFor = undefined;
    const accept = type !== 'beforeunload' || to === this.#allowed;
    this.call('Page.handleJavaScriptDialog', { accept }).catch(() => undefined);
    if (type !== 'beforeunload') return;
    if (to === undefined) this.#reports.closeAsked();
    else if (accept) this.#reports.navigates();
    else this.#reports.leaveAsked(to);
  }

  /** While it is inert, the page takes no input. */
  async setInert(inert: boolean): Promise<void> {
    const [page, mark] = ['document.documentElement', JSON.stringify(asksForFile)];
    await this.evaluate(`${page}.inert = ${inert}; void ${page}.removeAttribute(${mark})`);
  }

  /** Hands the keys that were typed since the page is inert, or asked for a file, on to another page. */
  async handKeysTo(other: PageWindow): Promise<void> {
    const keys = (await this.evaluate(`${typedAhead}.splice(0)`)) as readonly TypedKey[];
    for (const { key, code, keyCode, shiftKey } of keys) {
      const text = key === 'Enter' ? '\r' : key.length === 1 ? key : undefined;
      const press = { key, code, windowsVirtualKeyCode: keyCode, modifiers: shiftKey ? 8 : 0 };
      await other.call('Input.dispatchKeyEvent', { type: text ? 'keyDown' : 'rawKeyDown', ...press, text });
      await other.call('Input.dispatchKeyEvent', { type: 'keyUp', ...press });
    }
  }

  /** Where the files lie that a person dropped on the page last. */
  async droppedPaths(): Promise<readonly string[]> {
    const contextId = await this.#ownWorld();
    const { result: list } = await this.call('Runtime.evaluate', { expression: droppedFiles, contextId });
    const members = await this.call('Runtime.getProperties', {
      objectId: list.objectId,
      ownProperties: true,
    });
    const files = members.result.filter(({ name }: Parameters) => /^\d+$/.test(name));
    const found = await Promise.all(
      files.map(({ value }: Parameters) => this.call('DOM.getFileInfo', { objectId: value.objectId })),
    );
    return found.map(({ path }) => path).filter(path => path !== '');
  }

  async #ownWorld(): Promise<number> {
    const { executionContextId } = await this.call('Page.createIsolatedWorld', {
      frameId: this.target,
      worldName: windowWorld,
    });
    return executionContextId;
  }
}

function logFailure(window: WindowId, { exceptionDetails }: Parameters): void {
  console.error(`[page ${window}]`, exceptionDetails.exception?.description ?? exceptionDetails.text);
}
