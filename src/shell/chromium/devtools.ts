// The browser's own debugging protocol over two pipes of its process. Nobody else can reach them.
import type { Readable, Writable } from 'node:stream';
import { Signal } from '#shell/signal.ts';

/** Records of the protocol; each caller knows the few members that it reads. */
// biome-ignore lint/suspicious/noExplicitAny: the protocol's records are described by the browser, not by us
export type Parameters = Record<string, any>;

export interface DevToolsEvent {
  readonly method: string;
  readonly params: Parameters;
  /** The page that it concerns; none for the browser's own events. */
  readonly sessionId?: string;
}

interface Waiting {
  readonly answered: (result: Parameters) => void;
  readonly failed: (error: Error) => void;
  readonly method: string;
}

export class DevTools {
  readonly #toBrowser: Writable;
  readonly #waiting = new Map<number, Waiting>();
  readonly #events = new Signal<DevToolsEvent>();
  #calls = 0;
  #ended = false;
  readonly events = this.#events.subscribe;

  constructor(toBrowser: Writable, fromBrowser: Readable) {
    this.#toBrowser = toBrowser;
    // A browser that ends breaks the pipe; those who wait hear of it by `end`.
    toBrowser.on('error', () => this.end());
    fromBrowser.on('error', () => this.end());
    fromBrowser.on('close', () => this.end());
    splitAtNull(fromBrowser, message => this.#receive(JSON.parse(message)));
  }

  /** Answers the call's result; fails with the browser's reason, or when the browser ends first. */
  send(method: string, params: Parameters = {}, sessionId?: string): Promise<Parameters> {
    return new Promise((answered, failed) => {
      if (this.#ended) return failed(new BrowserEnded(method));
      const id = ++this.#calls;
      this.#waiting.set(id, { answered, failed, method });
      this.#toBrowser.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  }

  end(): void {
    if (this.#ended) return;
    this.#ended = true;
    for (const { failed, method } of this.#waiting.values()) failed(new BrowserEnded(method));
    this.#waiting.clear();
  }

  #receive(message: Parameters): void {
    if (message.id === undefined) {
      this.#events.emit(message as DevToolsEvent);
      return;
    }
    const waiting = this.#waiting.get(message.id);
    this.#waiting.delete(message.id);
    if (message.error) waiting?.failed(new Error(`${waiting.method}: ${message.error.message}`));
    else waiting?.answered(message.result);
  }
}

/** The browser, or the page that was meant, is gone. */
class BrowserEnded extends Error {
  override name = 'BrowserEnded';

  constructor(method: string) {
    super(`The browser ended before it answered ${method}.`);
  }
}

function splitAtNull(stream: Readable, take: (message: string) => void): void {
  let pieces: Buffer[] = [];
  stream.on('data', (data: Buffer) => {
    let from = 0;
    for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, from)) {
      pieces.push(data.subarray(from, end));
      take(Buffer.concat(pieces).toString());
      pieces = [];
      from = end + 1;
    }
    if (from < data.length) pieces.push(data.subarray(from));
  });
}
