// Asks the program that owns the clipboard of an X display for its content, in a form that browsers don't hand to pages.
import { readFile } from 'node:fs/promises';
import { connect, type Socket } from 'node:net';
import { homedir, hostname } from 'node:os';
import { join } from 'node:path';
import { xauthCookie } from './authority.ts';
import {
  convertSelection,
  createWindow,
  internAtom,
  parseSetupReply,
  setupRequest,
  takeProperty,
} from './messages.ts';

/** A program that doesn't answer holds up a paste no longer. */
const answerWithinMs = 1500;
const mostBytes = 4 * 1024 * 1024;

const selectionNotify = 31;
const propertyNotify = 28;

export interface SelectionProbe {
  /** What the clipboard holds as this type, of long content the beginning; nothing where it has no such form. */
  read(type: string): Promise<Uint8Array | null>;
}

/** Nothing where browsers read the clipboard by other means than the selections of X. */
export async function x11SelectionProbe(
  env: NodeJS.ProcessEnv = process.env,
  platform: NodeJS.Platform = process.platform,
): Promise<SelectionProbe | null> {
  if (platform !== 'linux' || env.WAYLAND_DISPLAY) return null;
  const number = /^(?:unix)?:(\d+)(?:\.\d+)?$/.exec(env.DISPLAY ?? '')?.[1];
  if (number === undefined) return null;
  const authority = env.XAUTHORITY || join(env.HOME ?? homedir(), '.Xauthority');
  const cookie = await readFile(authority).then(
    file => xauthCookie(file, number, hostname()),
    () => null,
  );
  return selectionProbe(`/tmp/.X11-unix/X${number}`, cookie);
}

export const selectionProbe = (socketPath: string, cookie: Uint8Array | null): SelectionProbe => ({
  async read(type) {
    const socket = connect(socketPath);
    const tooLate = setTimeout(() => socket.destroy(), answerWithinMs);
    try {
      return await readSelection(socket, cookie, type);
    } catch {
      return null;
    } finally {
      clearTimeout(tooLate);
      socket.destroy();
    }
  },
});

async function readSelection(
  socket: Socket,
  cookie: Uint8Array | null,
  type: string,
): Promise<Uint8Array | null> {
  const incoming = new Incoming(socket);
  socket.write(setupRequest(cookie));
  const setup = parseSetupReply(await incoming.setup());
  if (!setup) return null;
  const atom = async (name: string) => {
    socket.write(internAtom(name));
    return (await incoming.reply()).readUInt32LE(8);
  };
  const clipboard = await atom('CLIPBOARD');
  const target = await atom(type);
  const property = await atom('KESTRO_CLIPBOARD');
  const inPieces = await atom('INCR');
  const window = setup.base;
  const take = async () => {
    socket.write(takeProperty(window, property, mostBytes));
    const answer = await incoming.reply();
    const length = (answer.readUInt32LE(16) * (answer[1]! || 8)) / 8;
    return { type: answer.readUInt32LE(8), content: answer.subarray(32, 32 + length) };
  };

  socket.write(createWindow(window, setup.root));
  socket.write(convertSelection(window, clipboard, target, property));
  const told = await incoming.event(event => (event[0]! & 0x7f) === selectionNotify);
  if (told.readUInt32LE(20) === 0) return null;
  const first = await take();
  if (first.type !== inPieces) return first.content;
  const pieces: Buffer[] = [];
  for (let length = 0; length <= mostBytes; ) {
    // Zero: the property has a new value.
    await incoming.event(event => (event[0]! & 0x7f) === propertyNotify && event[16] === 0);
    const { content } = await take();
    if (content.length === 0) break;
    pieces.push(content);
    length += content.length;
  }
  return Buffer.concat(pieces);
}

/** Messages of the server in their order: replies to what was asked, and events between them. */
class Incoming {
  readonly #socket: Socket;
  readonly #pieces: AsyncIterator<Buffer>;
  #rest: Buffer = Buffer.alloc(0);
  readonly #events: Buffer[] = [];

  constructor(socket: Socket) {
    this.#socket = socket;
    this.#pieces = this.#socket[Symbol.asyncIterator]();
  }

  async #bytes(count: number): Promise<Buffer> {
    while (this.#rest.length < count) {
      const { value, done } = await this.#pieces.next();
      if (done) throw new Error('The X server ended the connection.');
      this.#rest = Buffer.concat([this.#rest, value]);
    }
    const taken = this.#rest.subarray(0, count);
    this.#rest = this.#rest.subarray(count);
    return taken;
  }

  async setup(): Promise<Buffer> {
    const head = await this.#bytes(8);
    return Buffer.concat([head, await this.#bytes(4 * head.readUInt16LE(6))]);
  }

  async #next(): Promise<Buffer> {
    const head = await this.#bytes(32);
    const isLong = head[0] === 1 || head[0] === 35;
    const message = isLong ? Buffer.concat([head, await this.#bytes(4 * head.readUInt32LE(4))]) : head;
    if (message[0] === 0) throw new Error(`The X server refused a request (${message[1]}).`);
    return message;
  }

  async reply(): Promise<Buffer> {
    for (;;) {
      const message = await this.#next();
      if (message[0] === 1) return message;
      this.#events.push(message);
    }
  }

  async event(isWanted: (event: Buffer) => boolean): Promise<Buffer> {
    for (;;) {
      const event = this.#events.shift() ?? (await this.#next());
      if (isWanted(event)) return event;
    }
  }
}
