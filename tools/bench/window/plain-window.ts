// The real window, asked over the browser's plain protocol: a test's connection would copy all that the page's socket
// carries, and hold each new worker for a moment.
import type { ChildProcess } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { RequestChannel } from '#shared/channels/channel.ts';
import { debuggingPort, endBrowser, launch } from '#test-support/running-application.ts';

// biome-ignore lint/suspicious/noExplicitAny: the protocol's records are described by the browser, not by us
type Parameters = Record<string, any>;

export interface TraceEvent {
  readonly name: string;
  readonly ts: number;
  readonly dur?: number;
  /** The thread's own time. */
  readonly tdur?: number;
  readonly tid: number;
  readonly pid: number;
}

export class PlainWindow {
  readonly #folder: string;
  readonly #application: ChildProcess;
  readonly #socket: WebSocket;
  readonly #waiting = new Map<number, (answer: Parameters) => void>();
  #events: (event: Parameters) => void = () => {};
  #calls = 0;

  private constructor(folder: string, application: ChildProcess, socket: WebSocket) {
    this.#folder = folder;
    this.#application = application;
    this.#socket = socket;
    socket.addEventListener('message', ({ data }) => {
      const message = JSON.parse(data) as Parameters;
      if (message.id === undefined) return this.#events(message);
      this.#waiting.get(message.id)?.(message);
      this.#waiting.delete(message.id);
    });
  }

  /** Starts the application with these files open. */
  static async start(files: Readonly<Record<string, Uint8Array>>): Promise<PlainWindow> {
    const folder = mkdtempSync(join(tmpdir(), 'kestro-window-'));
    mkdirSync(join(folder, 'files'));
    for (const [name, bytes] of Object.entries(files)) writeFileSync(join(folder, 'files', name), bytes);
    const paths = Object.keys(files).map(name => join(folder, 'files', name));
    const { child } = launch(join(folder, 'data'), paths);
    const port = await debuggingPort(join(folder, 'data', 'browser'), child);
    const targets = (await (await fetch(`http://127.0.0.1:${port}/json/list`)).json()) as Parameters[];
    const address = targets.find(({ url }) => url.endsWith('/workbench.html'))!.webSocketDebuggerUrl;
    const socket = new WebSocket(address);
    await new Promise(opened => socket.addEventListener('open', opened));
    return new PlainWindow(folder, child, socket);
  }

  /** The main process, which started all others. */
  get processId(): number {
    return this.#application.pid!;
  }

  /** Where a file lies that the application was started with. */
  path(name: string): string {
    return join(this.#folder, 'files', name);
  }

  /** Runs a function in the page, which sees nothing but its arguments, and answers what it answers. */
  async evaluate<Given extends readonly unknown[], Answer>(
    run: (...given: Given) => Answer | Promise<Answer>,
    ...given: Given
  ): Promise<Answer> {
    const expression = `(${run})(${given.map(each => JSON.stringify(each)).join()})`;
    const evaluated = await this.#send('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
    });
    if (evaluated.exceptionDetails) throw new Error(evaluated.exceptionDetails.exception.description);
    return evaluated.result.value;
  }

  /** Asks the main process as the page would. */
  ask<Question, Answer>({ name }: RequestChannel<Question, Answer>, question: Question): Promise<Answer> {
    return this.evaluate(
      // biome-ignore lint/suspicious/noExplicitAny: the page's own object, typed on the other side
      (name, question) => (globalThis as any).kestro.request({ kind: 'request', name }, question),
      name,
      question,
    );
  }

  /** A key by its name, such as `PageDown`, or a letter. */
  async press(key: string, code = 0): Promise<void> {
    const text = key.length === 1 ? key : key === 'Enter' ? '\r' : undefined;
    await this.#pressed({ key, windowsVirtualKeyCode: code, ...(text && { text }) });
  }

  /** A letter with Ctrl. */
  async command(letter: string): Promise<void> {
    const windowsVirtualKeyCode = letter.toUpperCase().charCodeAt(0);
    await this.#pressed({ key: letter, windowsVirtualKeyCode, modifiers: 2 });
  }

  async #pressed(event: Parameters): Promise<void> {
    await this.#send('Input.dispatchKeyEvent', { type: event.text ? 'keyDown' : 'rawKeyDown', ...event });
    await this.#send('Input.dispatchKeyEvent', { type: 'keyUp', ...event });
  }

  /** All that the browser did meanwhile. */
  async trace(work: () => Promise<void>): Promise<readonly TraceEvent[]> {
    const events: TraceEvent[] = [];
    const complete = new Promise<void>(done => {
      this.#events = ({ method, params }) => {
        if (method === 'Tracing.dataCollected') for (const event of params.value) events.push(event);
        if (method === 'Tracing.tracingComplete') done();
      };
    });
    await this.#send('Tracing.start', {
      traceConfig: { includedCategories: ['toplevel', 'blink.user_timing'] },
      transferMode: 'ReportEvents',
    });
    await work();
    await this.#send('Tracing.end');
    await complete;
    return events.sort((one, other) => one.ts - other.ts);
  }

  async close(): Promise<void> {
    const ended = new Promise(done => this.#application.once('exit', done));
    this.#socket.close();
    this.#application.kill('SIGKILL');
    await ended;
    endBrowser(join(this.#folder, 'data', 'browser'));
    rmSync(this.#folder, { recursive: true, force: true, maxRetries: 9, retryDelay: 200 });
  }

  #send(method: string, params: Parameters = {}): Promise<Parameters> {
    const id = ++this.#calls;
    return new Promise((done, failed) => {
      this.#waiting.set(id, ({ result, error }) =>
        error ? failed(new Error(`${method}: ${error.message}`)) : done(result),
      );
      this.#socket.send(JSON.stringify({ id, method, params }));
    });
  }
}
