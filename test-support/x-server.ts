// As much of an X server as a client needs that asks for the clipboard, with a program that owns it.
import { createServer, type Server, type Socket } from 'node:net';

/**
 * Speaks just enough of the X protocol over a socket to pass clipboard contents both ways. Each
 * Connection gathers bytes, cuts them into requests and answers the few kinds it knows; others are
 * read past without a reply. When the client asks for the clipboard, the content is put on a
 * property, which the client then reads, whole or piece by piece. When the client takes the
 * clipboard itself, the test gets an OtherProgram that can ask for its content or take the
 * clipboard back. Atoms, the property and waiting pieces belong to one connection, so clients
 * share only `copied`.
 */
const codes = {
  createWindow: 1,
  internAtom: 16,
  changeProperty: 18,
  getProperty: 20,
  setSelectionOwner: 22,
  convertSelection: 24,
  sendEvent: 25,
};
/** The window of another program, which asks the client for what it offers. */
const otherWindow = 77;
/**
 * Rounds up to a multiple of four, as the protocol lays out its data: 5 becomes 8, and 8 stays 8.
 */
const padded = (length: number) => (length + 3) & ~3;

/** Another program, which uses what the client offers. */
export interface OtherProgram {
  /**
   * Gives null where the client refuses the type. Wait for one answer before asking again, since a
   * new request drops the bytes gathered for the last and replaces its resolver.
   */
  paste(type: string): Promise<Uint8Array | null>;
  /** The clipboard is its own from now on. */
  copy(): void;
}

/**
 * `copied` is what the clipboard holds by type; longer than `pieceBytes`, it is handed over piece by piece. `taken` hears
 * when the client takes the clipboard over.
 */
export function startXServer(
  path: string,
  copied: Readonly<Record<string, Uint8Array>>,
  pieceBytes: number,
  taken: (other: OtherProgram) => void = () => {},
): Promise<Server> {
  const server = createServer(socket => new Connection(socket, copied, pieceBytes, taken));
  return new Promise(listening => server.listen(path, () => listening(server)));
}

class Connection {
  readonly #socket: Socket;
  readonly #copied: Readonly<Record<string, Uint8Array>>;
  readonly #pieceBytes: number;
  readonly #taken: (other: OtherProgram) => void;
  #answered: ((content: Uint8Array | null) => void) | undefined;
  /** Of what the client hands over. */
  #offered: Uint8Array[] = [];
  #comesInPieces = false;
  /**
   * Index 0 is taken from the start, so the first name gets 1 and 0 stays free to mean no atom.
   */
  readonly #atoms: string[] = [''];
  #received = Buffer.alloc(0);
  #isSetUp = false;
  /** What stands on the client's window, and what is to follow once it was taken off. */
  #property: { readonly type: number; readonly content: Uint8Array } | undefined;
  #pieces: Uint8Array[] = [];

  constructor(
    socket: Socket,
    copied: Readonly<Record<string, Uint8Array>>,
    pieceBytes: number,
    taken: (other: OtherProgram) => void,
  ) {
    this.#taken = taken;
    this.#socket = socket;
    this.#copied = copied;
    this.#pieceBytes = pieceBytes;
    socket.on('data', data => this.#receive(data));
    // Without a listener, Node throws a socket's error, and a client that breaks off would end the
    // whole test process.
    socket.on('error', () => {});
  }

  #receive(data: Buffer): void {
    this.#received = Buffer.concat([this.#received, data]);
    for (;;) {
      // A request tells its length in units of four bytes. The greeting before it has 12 fixed
      // bytes and two fields of given lengths, each padded: 18 and 16 bytes make 12 + 20 + 16 =
      // 48.
      const length = this.#isSetUp
        ? 4 * this.#given(2)
        : 12 + padded(this.#given(6)) + padded(this.#given(8));
      // Until the length has arrived it reads as 0, and the floor of 4 keeps an empty buffer from
      // passing as a whole request and looping forever. The greeting needs at least 12 bytes, by
      // which time both of its lengths can be read.
      if (this.#received.length < Math.max(length, 4)) return;
      const request = this.#received.subarray(0, length);
      this.#received = this.#received.subarray(length);
      if (this.#isSetUp) this.#answer(request);
      else this.#setUp();
    }
  }

  #given(offset: number): number {
    return this.#received.length >= offset + 2 ? this.#received.readUInt16LE(offset) : 0;
  }

  #setUp(): void {
    const reply = Buffer.alloc(80);
    reply[0] = 1;
    // Counts what follows the first 8 bytes in units of four: 8 + 18 × 4 = 80, the size of the
    // buffer. The two have to change together.
    reply.writeUInt16LE(18, 6);
    reply.writeUInt32LE(0x200000, 12);
    reply.writeUInt32LE(99, 40);
    this.#isSetUp = true;
    this.#socket.write(reply);
  }

  #answer(request: Buffer): void {
    if (request[0] === codes.internAtom) {
      this.#reply(0, [this.#atom(request.toString('latin1', 8, 8 + request.readUInt16LE(4)))]);
    } else if (request[0] === codes.convertSelection) this.#convert(request);
    else if (request[0] === codes.changeProperty) this.#changed(request);
    else if (request[0] === codes.setSelectionOwner) {
      const copy = () => this.#event(29, [0, 0, 0]);
      this.#taken({ paste: type => this.#paste(type), copy });
    } else if (request[0] === codes.sendEvent) {
      // The event the client sends begins at byte 12 of the request, and its property field lies
      // 20 bytes into that. Zero there means a refusal. Otherwise the content was put on the
      // property before, unless it comes in pieces, when #changed gives the answer after the last
      // one.
      const hasAnswer = request.readUInt32LE(12 + 20) !== 0;
      if (!hasAnswer) this.#answered?.(null);
      else if (!this.#comesInPieces) this.#answered?.(Buffer.concat(this.#offered));
    } else if (request[0] === codes.getProperty) {
      const { type = 0, content = new Uint8Array() } = this.#property ?? {};
      this.#reply(8, [type, 0, content.length], content);
      // Reading takes the property off, whether or not the client asked for that, and makes room
      // for the next piece. The empty piece at the end is still an object, so it passes the test
      // below and is put up like the others.
      this.#property = undefined;
      const next = this.#pieces.shift();
      if (next) this.#put(request.readUInt32LE(4), this.#atoms.length, next);
    }
  }

  #atom(name: string): number {
    if (!this.#atoms.includes(name)) this.#atoms.push(name);
    return this.#atoms.indexOf(name);
  }

  /** One form after the other. */
  #paste(type: string): Promise<Uint8Array | null> {
    this.#offered = [];
    this.#comesInPieces = false;
    this.#event(30, [0, 0, otherWindow, this.#atom('CLIPBOARD'), this.#atom(type), this.#atom('ANSWER')]);
    return new Promise(answered => {
      this.#answered = answered;
    });
  }

  #changed(request: Buffer): void {
    const [window, property, type, format, count] = [4, 8, 12, 16, 20].map(at => request.readUInt32LE(at));
    // With the time at which it happened.
    if (window !== otherWindow) {
      this.#event(28, [window!, property!, 4711, 0]);
      return;
    }
    // The count is in units of the format's bits: 3 units of 32 are 12 bytes. Padding behind them
    // stays out.
    const content = request.subarray(24, 24 + (count! * format!) / 8);
    if (type === this.#atoms.indexOf('INCR')) this.#comesInPieces = true;
    else this.#offered.push(content);
    const isLast = content.length === 0;
    // An empty change ends the pieces. After the announcement and each filled piece, the event
    // tells the client that the property was removed, which is its sign to send the next one;
    // without it the client would wait forever.
    if (this.#comesInPieces && isLast) this.#answered?.(Buffer.concat(this.#offered));
    else if (this.#comesInPieces) this.#event(28, [window, property!, 0, 1]);
  }

  #convert(request: Buffer): void {
    const [window, selection, target, property] = [4, 8, 12, 16].map(offset => request.readUInt32LE(offset));
    const type = this.#atoms[target!]!;
    const forms = Object.keys(this.#copied).map(name => this.#atom(name));
    // Asked for TARGETS, it lists the atoms of all types it holds, four bytes each. A type it
    // doesn't hold leaves this undefined, and the event at the end then names property 0 as a
    // refusal.
    const content = type === 'TARGETS' ? Buffer.from(new Uint32Array(forms).buffer) : this.#copied[type];
    if (content && content.length > this.#pieceBytes) {
      // With pieces of 10 bytes, 25 bytes become 10, 10, 5 and an empty one, by which the client
      // knows the end. Only the INCR announcement goes up now; each reading of the property brings
      // the next.
      for (let at = 0; at < content.length; at += this.#pieceBytes)
        this.#pieces.push(content.subarray(at, at + this.#pieceBytes));
      this.#pieces.push(new Uint8Array());
      this.#put(window!, this.#atoms.indexOf('INCR'), new Uint8Array(4));
    } else if (content) this.#put(window!, target!, content);
    this.#event(31, [0, window!, selection!, target!, content ? property! : 0]);
  }

  #put(window: number, type: number, content: Uint8Array): void {
    this.#property = { type, content };
    this.#event(28, [window, 0, 0, 0]);
  }

  #event(code: number, numbers: readonly number[]): void {
    const event = Buffer.alloc(32);
    event[0] = code;
    for (const [at, number] of numbers.entries()) event.writeUInt32LE(number, 4 + 4 * at);
    this.#socket.write(event);
  }

  /**
   * The length field counts only what goes beyond the fixed 32 bytes, in units of four: 5 bytes of
   * content are padded to 8, so it holds 2 and the reply is 40 bytes long.
   */
  #reply(format: number, numbers: readonly number[], content: Uint8Array = new Uint8Array()): void {
    const reply = Buffer.alloc(32 + padded(content.length));
    reply[0] = 1;
    reply[1] = format;
    reply.writeUInt32LE(padded(content.length) / 4, 4);
    for (const [at, number] of numbers.entries()) reply.writeUInt32LE(number, 8 + 4 * at);
    reply.set(content, 32);
    this.#socket.write(reply);
  }
}
