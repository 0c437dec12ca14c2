// The message bus of the person's desktop, for what needs an answer from this program; where one call is enough, `gdbus`
// does it.
import { connect, type Socket } from 'node:net';
import { type BusValue, readValues, type Variant, written } from './wire.ts';

/**
 * The signature says how the body is written, one type for each value: 's' goes with [rule], 'su'
 * with [name, 0]. Without both, the message carries no body.
 */
export interface BusMember {
  readonly path: string;
  readonly interface: string;
  readonly member: string;
  readonly signature?: string;
  readonly body?: readonly BusValue[];
}

export interface BusCall extends BusMember {
  readonly destination: string;
}

/** What a method gives back. */
export interface BusAnswer {
  readonly signature: string;
  readonly body: readonly BusValue[];
}

/**
 * A method that gives back undefined is still answered, with an empty body, so the caller doesn't
 * wait in vain.
 */
export type BusMethods = Readonly<Record<string, (...given: readonly BusValue[]) => BusAnswer | undefined>>;

const kinds = { call: 1, answer: 2, error: 3, signal: 4 } as const;
/** The places of a message's head, by number. */
const heads = {
  path: [1, 'o'],
  interface: [2, 's'],
  member: [3, 's'],
  error: [4, 's'],
  answers: [5, 'u'],
  destination: [6, 's'],
  sender: [7, 's'],
  signature: [8, 'g'],
} as const;
type Head = Partial<Record<keyof typeof heads, string | number>>;

/**
 * In bytes, head and body together. A message that announces more ends the connection before it is
 * gathered in memory.
 */
const longestMessage = 1_000_000;
const bus = {
  destination: 'org.freedesktop.DBus',
  path: '/org/freedesktop/DBus',
  interface: 'org.freedesktop.DBus',
};

/**
 * Takes the first unix address of a list: 'unix:path=/run/user/1000/bus,guid=ab' gives
 * '/run/user/1000/bus'. An abstract name gets a zero byte in front, by which Linux tells it from a
 * file, and percent escapes are undone.
 */
function socketPath(address = `unix:path=/run/user/${process.getuid?.()}/bus`): string {
  const [, kind, path = ''] = /unix:(path|abstract)=([^,;]+)/.exec(address) ?? [];
  if (!kind) throw new Error('This desktop has no message bus.');
  return (kind === 'abstract' ? '\0' : '') + decodeURIComponent(path);
}

export class SessionBus {
  readonly #socket: Socket;
  /**
   * Calls still open, by the serial number they were sent with. An entry goes when its answer or
   * error comes, or when the connection ends.
   */
  readonly #asked = new Map<number, PromiseWithResolvers<readonly BusValue[]>>();
  /**
   * By path and interface with a space between, the same key that #answer builds from an incoming
   * call.
   */
  readonly #objects = new Map<string, BusMethods>();
  readonly #heard = new Map<string, (...given: readonly BusValue[]) => void>();
  /**
   * Bytes that have come but don't make a whole message yet.
   */
  #read = Buffer.alloc(0);
  /**
   * Counted up before use, so the first message is number 1: D-Bus doesn't allow a serial of 0.
   */
  #last = 0;
  /** Its name on the bus. */
  name = '';

  /**
   * Made only after the introduction is over, because from here on all that comes is read as
   * binary messages.
   */
  private constructor(socket: Socket) {
    this.#socket = socket;
    socket.on('data', piece => this.#take(piece));
    socket.on('close', () => this.#ended());
  }

  /**
   * D-Bus wants Hello as the first message of a connection; its answer holds the name that the bus
   * gave this one.
   */
  static async open(address = process.env.DBUS_SESSION_BUS_ADDRESS): Promise<SessionBus> {
    const socket = connect(socketPath(address));
    await introduced(socket);
    const opened = new SessionBus(socket);
    const [name] = await opened.call({ ...bus, member: 'Hello' });
    opened.name = String(name);
    return opened;
  }

  /**
   * The number is noted in the same turn in which the message is written, so no answer can be read
   * before its promise is in the map.
   */
  call({ destination, ...called }: BusCall): Promise<readonly BusValue[]> {
    const asked = Promise.withResolvers<readonly BusValue[]>();
    this.#asked.set(this.#send(kinds.call, { ...headOf(called), destination }, called), asked);
    return asked.promise;
  }

  /** What others may call of an object. */
  answer(path: string, from: string, methods: BusMethods): void {
    this.#objects.set(`${path} ${from}`, methods);
  }

  signal(signal: BusMember): void {
    // No destination is set, so the bus hands it to whoever asked for such signals, and no answer
    // is expected.
    this.#send(kinds.signal, headOf(signal), signal);
  }

  /** Hears of it when the program that has this name on the bus comes. */
  async whenThere(name: string, heard: () => void): Promise<void> {
    // The signal carries the name, its old owner and its new one; an empty new owner means that
    // the program left. The listener is set before the bus is asked, so that no signal comes too
    // early for it.
    this.#heard.set(`${bus.interface}.NameOwnerChanged`, (changed, _, owner) => {
      if (changed === name && owner !== '') heard();
    });
    const rule = `type='signal',sender='${bus.destination}',member='NameOwnerChanged',arg0='${name}'`;
    await this.call({ ...bus, member: 'AddMatch', signature: 's', body: [rule] });
  }

  async takeName(name: string): Promise<void> {
    await this.call({ ...bus, member: 'RequestName', signature: 'su', body: [name, 0] });
  }

  close(): void {
    this.#socket.destroy();
  }

  /**
   * Without this, whoever awaits a call would wait forever once the connection is gone.
   */
  #ended(): void {
    for (const { reject } of this.#asked.values()) reject(new Error('The desktop’s message bus has gone.'));
    this.#asked.clear();
  }

  /** Answers the message's number. */
  #send(kind: number, head: Head, { signature = '', body = [] }: Partial<BusAnswer>): number {
    const content = written(signature, body);
    // Each entry becomes a pair of number and variant: path '/a' becomes [1, { signature: 'o',
    // value: '/a' }]. The signature is listed only when there is one.
    const fields = Object.entries({ ...head, ...(signature && { signature }) }).map(([name, value]) => {
      const [number, type] = heads[name as keyof typeof heads];
      return [number, { signature: type, value: value! }];
    });
    const serial = ++this.#last;
    // In order: 'l' for little-endian, the kind, no flags, protocol version 1, the body's length,
    // the serial number, the fields.
    const start = written('yyyyuua(yv)', ['l'.charCodeAt(0), kind, 0, 1, content.length, serial, fields]);
    // The body has to begin at a multiple of 8, since its own alignment was counted from zero. A
    // head of 61 bytes gets -61 & 7 = 3 zeros and ends at 64.
    this.#socket.write(Buffer.concat([start, Buffer.alloc(-start.length & 7), content]));
    return serial;
  }

  #take(piece: Buffer): void {
    this.#read = Buffer.concat([this.#read, piece]);
    // One piece may hold several messages or part of one. The first 16 bytes are enough to know
    // the whole length: the body's stands at 4, that of the fields at 12.
    while (this.#read.length >= 16) {
      const body = this.#read.readUInt32LE(4);
      // Rounded up over the padding: fields of 45 bytes end at 61, and the body starts at 64.
      const start = Math.ceil((16 + this.#read.readUInt32LE(12)) / 8) * 8;
      if (start + body > longestMessage || this.#read[0] !== 'l'.charCodeAt(0)) this.close();
      // Also true when a listener closed the connection during the previous round. An unfinished
      // message stays in #read until the next piece.
      if (this.#socket.destroyed || this.#read.length < start + body) return;
      const message = this.#read.subarray(0, start + body);
      // Cut off before it is handled, so a message that fails is not met again and the next one
      // starts at the right byte.
      this.#read = this.#read.subarray(start + body);
      try {
        this.#hear(message, start);
      } catch (error) {
        console.warn('[desktop] a message of the bus was not understood:', error);
      }
    }
  }

  #hear(message: Buffer, start: number): void {
    const [, kind, , , , serial, fields] = readValues('yyyyuua(yv)', message);
    const found = new Map(
      (fields as readonly (readonly [number, Variant])[]).map(([at, { value }]) => [at, value]),
    );
    const head = (name: keyof typeof heads) => found.get(heads[name][0]);
    // The body is cut out at a multiple of 8, so places counted from its start align as the sender
    // meant.
    const body = readValues(String(head('signature') ?? ''), message.subarray(start));
    const member = `${head('interface')}.${head('member')}`;
    if (kind === kinds.call) this.#answer(Number(serial), String(head('sender')), head, body);
    else if (kind === kinds.signal) this.#heard.get(member)?.(...body);
    else {
      // The serial number of the call this belongs to. A number that nobody waits for is passed
      // over.
      const number = Number(head('answers'));
      const asked = this.#asked.get(number);
      this.#asked.delete(number);
      if (kind === kinds.answer) asked?.resolve(body);
      else asked?.reject(new Error(String(body[0] ?? head('error'))));
    }
  }

  #answer(
    answers: number,
    destination: string,
    head: (name: 'path' | 'interface' | 'member') => BusValue | undefined,
    body: readonly BusValue[],
  ): void {
    const methods = this.#objects.get(`${head('path')} ${head('interface')}`) ?? {};
    const name = String(head('member'));
    // Looks at own properties only; otherwise a call of 'toString' would reach what each object
    // inherits.
    if (Object.hasOwn(methods, name))
      this.#send(kinds.answer, { answers, destination }, methods[name]!(...body) ?? {});
    else {
      const error = 'org.freedesktop.DBus.Error.UnknownMethod';
      this.#send(
        kinds.error,
        { answers, destination, error },
        { signature: 's', body: [`There is no ${name}.`] },
      );
    }
  }
}

/**
 * Leaves out signature and body: #send adds the signature itself.
 */
const headOf = ({ path, interface: from, member }: BusMember): Head => ({ path, interface: from, member });

/** The bus asks who comes, and believes the system. */
function introduced(socket: Socket): Promise<void> {
  const { promise, resolve, reject } = Promise.withResolvers<void>();
  socket.once('error', reject);
  socket.once('data', answer => {
    if (!answer.toString().startsWith('OK'))
      return reject(new Error('The desktop’s message bus refuses this program.'));
    socket.write('BEGIN\r\n');
    // From now on the end of the connection tells of it.
    socket.off('error', reject).on('error', () => {});
    resolve();
  });
  // The user's number as decimal digits, each in hex: 1000 becomes '31303030'. The zero byte in
  // front of AUTH is part of the protocol.
  const user = Buffer.from(String(process.getuid?.() ?? 0)).toString('hex');
  socket.write(`\0AUTH EXTERNAL ${user}\r\n`);
  return promise;
}
