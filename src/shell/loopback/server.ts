// Serves the application's pages on the loopback address. Every program of this machine can connect there, so
// nothing is answered, not even an error, before the secret, the host and the origin are right.
import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import { decodeFrame, type Frame, framePieces, type PageStart } from '#shared/wire.ts';
import type { PageMessages } from '#shell/page-messages.ts';
import type { SchemeAnswer, SchemeRequest, Schemes, Sender } from '#shell/shell.ts';
import { ownHost, pageAddress } from './addresses.ts';
import { fileAnswer } from './file-answer.ts';
import type { HeldPort } from './held-port.ts';
import { writeAnswer } from './write-answer.ts';

// An import would load all that `fetch` needs along with it, and no window opens before that.
const { createServer } = process.getBuiltinModule('node:http');

type SchemeHandler = (request: SchemeRequest) => SchemeAnswer | Promise<SchemeAnswer>;

const linePath = '/.line';
const readPath = '/.read';
const helloWithinMs = 10_000;

/** What a page is told of the roads back, apart from what its window adds. */
export type PageRoads = Pick<PageStart, 'socket' | 'reads' | 'secret'>;

/**
 * Where a new window waits until it is prepared. Its address is seen by every program of the machine, so all that
 * it ever gives is the way to a page, which only the application's browser can go.
 */
export interface Door {
  readonly address: string;
  /** The window asks for the page at once, and gets it when `prepared` settles. */
  lead(to: string, prepared?: Promise<unknown>): void;
  /** The window is in. Until then the door answers whoever asks: a stranger who comes first keeps nobody out. */
  close(): void;
}

export class LoopbackServer implements Schemes {
  /** Sent as a cookie by the application's own browser. */
  readonly secret = randomBytes(32).toString('base64url');
  readonly #messages: PageMessages;
  readonly #schemes = new Map<string, SchemeHandler>();
  /** Whose page a secret belongs to, asked when its line opens. */
  readonly #pages = new Map<string, () => Sender | undefined>();
  readonly #doors = new Map<string, Promise<string>>();
  /** Pages that a window has asked for before it is prepared. */
  readonly #held = new Map<string, Promise<unknown>>();
  readonly #sockets = new WebSocketServer({ noServer: true, maxPayload: 128 * 1024 * 1024 });
  readonly #server = createServer((request, response) => void this.#serve(request, response));

  constructor(messages: PageMessages) {
    this.#messages = messages;
    this.#server.on('upgrade', (request, socket, head) => this.#upgrade(request, socket, head));
  }

  listen(port: HeldPort): void {
    port.serve(this.#server);
  }

  close(): void {
    for (const socket of this.#sockets.clients) socket.terminate();
    this.#server.close();
    this.#server.closeAllConnections();
  }

  handle(scheme: string, handler: SchemeHandler): void {
    if (this.#schemes.has(scheme)) throw new Error(`${scheme} is served already.`);
    this.#schemes.set(scheme, handler);
  }

  readonly file = fileAnswer;
  readonly pageAddress = pageAddress;

  /** A secret of its own for a window's pages, which proves who speaks on a line. */
  admit(address: string, sender: () => Sender | undefined): PageRoads {
    const secret = randomBytes(32).toString('base64url');
    this.#pages.set(secret, sender);
    const origin = new URL(pageAddress(address)).origin;
    return {
      secret,
      socket: `${origin.replace('http', 'ws')}${linePath}`,
      reads: `${origin}${readPath}?${secret}`,
    };
  }

  /** `address` is a new door's. */
  openDoor(address: string): Door {
    const { promise, resolve } = Promise.withResolvers<string>();
    this.#doors.set(placeOf(address), promise);
    return {
      address,
      lead: (to, prepared) => {
        if (prepared) this.#held.set(placeOf(to), prepared);
        resolve(to);
      },
      close: () => void this.#doors.delete(placeOf(address)),
    };
  }

  dismiss(secret: string): void {
    this.#pages.delete(secret);
  }

  /** The own address that is asked for, when everything shows that the application's browser asks. */
  #trusted(request: IncomingMessage): { readonly scheme: string; readonly url: string } | undefined {
    const own = ownHost(request.headers.host);
    if (!own || !this.#schemes.has(own.scheme)) return undefined;
    const { origin } = request.headers;
    if (origin !== undefined && !(origin.startsWith('http://') && ownHost(origin.slice(7)))) return undefined;
    const cookies = (request.headers.cookie ?? '').split(/;\s*/);
    if (!cookies.some(cookie => sameText(cookie, `${secretCookie}=${this.secret}`))) return undefined;
    return { scheme: own.scheme, url: `${own.scheme}://${own.host}${request.url ?? '/'}` };
  }

  async #serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const door = this.#doors.get(request.url ?? '');
    if (door) {
      response.writeHead(303, { Location: await door, 'Cache-Control': 'no-store' }).end();
      return;
    }
    const asked = this.#trusted(request);
    if (!asked) return void request.socket.destroy();
    try {
      await this.#held.get(request.url ?? '');
      this.#held.delete(request.url ?? '');
      if (request.url?.startsWith(`${readPath}?`)) return await this.#answerRead(request, response);
      const headers = request.headers as Record<string, string>;
      const handler = this.#schemes.get(asked.scheme);
      const answer = await handler?.({ url: asked.url, method: request.method ?? 'GET', headers });
      if (answer) await writeAnswer(answer, response);
    } catch (error) {
      // What follows the path may be a page's secret.
      if (!response.destroyed) console.error(`[shell] ${asked.url.split('?', 1)[0]}`, error);
      response.destroy();
    }
  }

  async #answerRead(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const sender = this.#pages.get(request.url?.slice(readPath.length + 1) ?? '')?.();
    if (!sender || request.method !== 'POST') return void request.socket.destroy();
    const channel = Buffer.concat(await request.toArray()).toString();
    response.writeHead(200, { 'Content-Type': 'text/plain; charset=utf-8', 'Cache-Control': 'no-store' });
    response.end(await this.#messages.read(channel, sender));
  }

  #upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void {
    if (!this.#trusted(request) || !request.headers.origin || request.url !== linePath)
      return void socket.destroy();
    this.#sockets.handleUpgrade(request, socket, head, line => this.#open(line));
  }

  /** The first frame says whose page this is; until then nothing is sent, and nothing else is read. */
  #open(line: WebSocket): void {
    const tooLate = setTimeout(() => line.terminate(), helloWithinMs);
    line.on('error', () => line.terminate());
    line.once('close', () => clearTimeout(tooLate));
    line.once('message', data => {
      clearTimeout(tooLate);
      const sender = this.#senderOf(data as Buffer);
      if (!sender) return line.terminate();
      const page = this.#messages.connect(sender, frame => send(line, frame));
      line.on('message', message => {
        try {
          page.receive(decodeFrame(message as Buffer));
        } catch (error) {
          console.error('[shell] A page sent what no bridge sends:', error);
          line.terminate();
        }
      });
      line.on('close', () => page.close());
    });
  }

  #senderOf(data: Buffer): Sender | undefined {
    try {
      const frame = decodeFrame(data);
      return frame.kind === 'hello' ? this.#pages.get(frame.secret)?.() : undefined;
    } catch {
      return undefined;
    }
  }
}

/** Few and short pieces go as one: each has a head of its own. */
const mostJoined = 1024 * 1024;

function send(line: WebSocket, frame: Frame): void {
  const pieces = framePieces(frame);
  const length = pieces.reduce((sum, piece) => sum + piece.length, 0);
  if (length <= mostJoined) line.send(Buffer.concat(pieces));
  else for (const [at, piece] of pieces.entries()) line.send(piece, { fin: at === pieces.length - 1 });
}

/** An address as its request names it. */
function placeOf(address: string): string {
  const { pathname, search } = new URL(address);
  return `${pathname}${search}`;
}

export const secretCookie = 'kestro';

function sameText(given: string, expected: string): boolean {
  const [a, b] = [Buffer.from(given), Buffer.from(expected)];
  return a.length === b.length && timingSafeEqual(a, b);
}
