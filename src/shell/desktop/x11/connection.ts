// A program's own connection to an X display, as far as selections take one.
import type { Socket } from 'node:net';
import {
  convertSelection,
  createWindow,
  internAtom,
  parseSetupReply,
  setupRequest,
  takeProperty,
} from './messages.ts';

export const events = {
  propertyNotify: 28,
  selectionClear: 29,
  selectionRequest: 30,
  selectionNotify: 31,
} as const;

/** What a property holds: its type, the bits of each of its items, and their bytes. */
export interface Content {
  readonly type: number;
  readonly format: number;
  readonly bytes: Uint8Array;
}

export const codeOf = (event: Uint8Array): number => event[0]! & 0x7f;

export class XConnection {
  readonly #socket: Socket;
  readonly #pieces: AsyncIterator<Buffer>;
  #rest: Buffer = Buffer.alloc(0);
  readonly #events: Buffer[] = [];
  readonly #atoms = new Map<string, number>();
  /** Nobody sees it; answers are put down on it. */
  window = 0;

  constructor(socket: Socket) {
    this.#socket = socket;
    this.#pieces = socket[Symbol.asyncIterator]();
  }

  /** False when the display refuses. */
  async begin(cookie: Uint8Array | null): Promise<boolean> {
    this.send(setupRequest(cookie));
    const head = await this.#bytes(8);
    const setup = parseSetupReply(Buffer.concat([head, await this.#bytes(4 * head.readUInt16LE(6))]));
    if (!setup) return false;
    this.window = setup.base;
    this.send(createWindow(setup.base, setup.root));
    return true;
  }

  send(message: Uint8Array): void {
    this.#socket.write(message);
  }

  async atom(name: string): Promise<number> {
    const known = this.#atoms.get(name);
    if (known !== undefined) return known;
    this.send(internAtom(name));
    const atom = (await this.#reply()).readUInt32LE(8);
    this.#atoms.set(name, atom);
    return atom;
  }

  /** The clipboard's content in this form, of long content the beginning; nothing where it has no such form. */
  async clipboardAs(target: number, mostBytes: number): Promise<Content | null> {
    const [clipboard, property, inPieces] = [
      await this.atom('CLIPBOARD'),
      await this.atom('KESTRO_CLIPBOARD'),
      await this.atom('INCR'),
    ];
    this.send(convertSelection(this.window, clipboard, target, property));
    const told = await this.event(event => codeOf(event) === events.selectionNotify);
    if (told.readUInt32LE(20) === 0) return null;
    const first = await this.#take(property, mostBytes);
    if (first.type !== inPieces) return first;
    const pieces: Uint8Array[] = [];
    let { type, format } = first;
    for (let length = 0; length <= mostBytes; ) {
      // Zero: the property has a new value.
      await this.event(event => codeOf(event) === events.propertyNotify && event[16] === 0);
      const piece = await this.#take(property, mostBytes);
      if (piece.bytes.length === 0) break;
      ({ type, format } = piece);
      pieces.push(piece.bytes);
      length += piece.bytes.length;
    }
    return { type, format, bytes: Buffer.concat(pieces) };
  }

  async #take(property: number, mostBytes: number): Promise<Content> {
    this.send(takeProperty(this.window, property, mostBytes));
    const answer = await this.#reply();
    const format = answer[1]!;
    const length = (answer.readUInt32LE(16) * (format || 8)) / 8;
    return { type: answer.readUInt32LE(8), format, bytes: answer.subarray(32, 32 + length) };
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

  async #next(): Promise<Buffer> {
    const head = await this.#bytes(32);
    const isLong = head[0] === 1 || head[0] === 35;
    return isLong ? Buffer.concat([head, await this.#bytes(4 * head.readUInt32LE(4))]) : head;
  }

  async #reply(): Promise<Buffer> {
    for (;;) {
      const message = await this.#next();
      if (message[0] === 0) throw new Error(`The X server refused a request (${message[1]}).`);
      if (message[0] === 1) return message;
      this.#events.push(message);
    }
  }

  /** The next one of these, also among those that came while a reply was awaited. A refusal counts as none. */
  async event(isWanted: (event: Buffer) => boolean): Promise<Buffer> {
    for (;;) {
      const event = this.#events.shift() ?? (await this.#next());
      if (event[0] !== 0 && isWanted(event)) return event;
    }
  }
}
