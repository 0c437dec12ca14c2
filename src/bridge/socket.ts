// The page's end of its WebSocket: questions find their answers, events and ports their listeners.
import { decodeFrame, encodeFrame, errorFromWire, type Frame } from '#shared/wire.ts';
import type { PagePort } from './kestro.ts';

interface Waiting {
  resolve(value: unknown): void;
  reject(error: Error): void;
}

/** What the rest of the bridge asks of a connection; channels are named by their text. */
export interface Connection {
  request(channel: string, value: unknown): Promise<unknown>;
  message(channel: string, value: unknown): void;
  on(channel: string, listener: (value: unknown) => void): () => void;
  port(name: string): PagePort;
}

/** Opens the connection at once; what is sent before it stands goes out in order when it does. */
export function connect(address: string, secret: string): Connection {
  const socket = new WebSocket(address);
  socket.binaryType = 'arraybuffer';
  const waiting = new Map<number, Waiting>();
  const listeners = new Map<string, Set<(value: unknown) => void>>();
  const ports = new Map<string, QueuedPort>();
  // The hello frame is put in first, so it leaves ahead of any request or message made while the
  // socket is still connecting.
  const early: Uint8Array<ArrayBuffer>[] = [encodeFrame({ kind: 'hello', secret })];
  let lastId = 0;
  let ended = false;

  const send = (frame: Frame) => {
    const bytes = encodeFrame(frame);
    // Queues only while connecting, because a WebSocket throws on a send in that state; once
    // closing or closed it drops the bytes silently.
    if (socket.readyState === WebSocket.CONNECTING) early.push(bytes);
    else socket.send(bytes);
  };
  const portOf = (name: string) => {
    // The spread keeps a missing `value` missing: `{ value }` becomes a frame with data, while
    // `{}` becomes one without, which `onmessage` takes as the end of a port.
    const port = ports.get(name) ?? new QueuedPort(value => send({ kind: 'port', port: name, ...value }));
    ports.set(name, port);
    return port;
  };

  socket.onopen = () => {
    for (const bytes of early.splice(0)) socket.send(bytes);
  };
  socket.onclose = () => {
    // Set before the ports end, because their `closed` callbacks run at once and may make a
    // request, which must be rejected rather than wait forever.
    ended = true;
    for (const { reject } of waiting.values()) reject(connectionLost());
    waiting.clear();
    for (const port of ports.values()) port.end();
  };
  socket.onmessage = ({ data }: MessageEvent<ArrayBuffer>) => {
    const frame = decodeFrame(new Uint8Array(data));
    if (frame.kind === 'answer') settle(frame.id)?.resolve(frame.value);
    else if (frame.kind === 'failure') settle(frame.id)?.reject(errorFromWire(frame.value));
    else if (frame.kind === 'event')
      for (const listener of listeners.get(frame.channel) ?? []) listener(frame.value);
    else if (frame.kind === 'port' && 'value' in frame) portOf(frame.port).receive(frame.value);
    else if (frame.kind === 'port') portOf(frame.port).end();
  };
  // Removes the question as it hands it over, so a second answer with the same id, or one with an
  // unknown id, finds nothing and is ignored.
  const settle = (id: number) => {
    const question = waiting.get(id);
    waiting.delete(id);
    return question;
  };

  return {
    request(channel, value) {
      if (ended) return Promise.reject(connectionLost());
      const id = ++lastId;
      return new Promise((resolve, reject) => {
        // Registered before sending, so that `onclose` can reject it even when the socket is
        // already closing and drops the frame.
        waiting.set(id, { resolve, reject });
        try {
          send({ kind: 'request', id, channel, value });
        } catch (error) {
          // A value that can't be encoded throws before anything is sent, so no answer would ever
          // clear this entry.
          settle(id);
          reject(error);
        }
      });
    },
    message: (channel, value) => send({ kind: 'message', channel, value }),
    on(channel, listener) {
      // A set holds a listener once however often it is added, and the first removal takes it out.
      const all = listeners.get(channel) ?? new Set();
      listeners.set(channel, all.add(listener));
      return () => all.delete(listener);
    },
    port: portOf,
  };
}

const connectionLost = () => new Error('The connection to the main process has ended.');

/** Keeps what arrives before anybody listens. */
class QueuedPort implements PagePort {
  readonly #send: (value: { value?: unknown }) => void;
  readonly #early: unknown[] = [];
  #received?: (value: unknown) => void;
  #closed?: () => void;
  #ended = false;

  constructor(send: (value: { value?: unknown }) => void) {
    this.#send = send;
  }

  post(value: unknown): void {
    if (!this.#ended) this.#send({ value });
  }

  listen(received: (value: unknown) => void, closed?: () => void): void {
    this.#received = received;
    this.#closed = closed;
    // What waited is delivered in order of arrival before `closed` is called, so a port that ended
    // before anybody listened still hands over its values first.
    for (const value of this.#early.splice(0)) received(value);
    if (this.#ended) closed?.();
  }

  close(): void {
    if (this.#ended) return;
    this.#ended = true;
    // Tells the other end by a frame without a value. The page's own `closed` callback isn't
    // called, and a later `end` returns early.
    this.#send({});
  }

  receive(value: unknown): void {
    if (this.#received) this.#received(value);
    else this.#early.push(value);
  }

  end(): void {
    if (this.#ended) return;
    this.#ended = true;
    this.#closed?.();
  }
}
