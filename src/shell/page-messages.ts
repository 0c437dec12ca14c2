// Hands the frames of each page's line to the handlers of their channels, and answers back on the same line.
import type { EventChannel, MessageChannel, RequestChannel } from '#shared/channels/channel.ts';
import { type Frame, wireError } from '#shared/wire.ts';
import type { Messages, Port, Sender, WindowId } from './shell.ts';
import { Signal } from './signal.ts';

/**
 * Handlers of differently typed channels share one map, so their types are cast away on
 * registering; nothing here checks a value's shape at run time.
 */
type Handler = (value: unknown, sender: Sender) => unknown;

/** One page's end of the line, as the main process holds it. */
export interface PageLine {
  receive(frame: Frame): void;
  close(): void;
}

interface Connection {
  readonly sender: Sender;
  readonly post: (frame: Frame) => void;
}

export class PageMessages implements Messages {
  readonly #answers = new Map<string, Handler>();
  readonly #listeners = new Map<string, Handler>();
  readonly #reads = new Map<string, (sender: Sender) => string | Promise<string>>();
  /**
   * At most one line for each window, the latest; sends look it up anew each time and are dropped
   * when there is none.
   */
  readonly #connections = new Map<WindowId, Connection>();
  /**
   * Keyed by window and name with a space between, so window 1 and `deck` give `1 deck`.
   */
  readonly #ports = new Map<string, PagePort>();
  readonly #connected = new Signal<WindowId>();
  readonly connected = this.#connected.subscribe;

  answer<Question, Answer>(
    channel: RequestChannel<Question, Answer>,
    handler: (question: Question, sender: Sender) => Answer | Promise<Answer>,
  ): void {
    register(this.#answers, channel.name, handler as Handler);
  }

  listen<Message>(
    channel: MessageChannel<Message>,
    handler: (message: Message, sender: Sender) => void,
  ): void {
    register(this.#listeners, channel.name, handler as Handler);
  }

  answerRead(channel: string, handler: (sender: Sender) => string | Promise<string>): void {
    register(this.#reads, channel, handler);
  }

  /** Always a text, so that the waiting page goes on. */
  async read(channel: string, sender: Sender): Promise<string> {
    try {
      // Awaited inside the `try`, so that a rejected promise ends in the `catch` just as a direct
      // throw does.
      const text = await this.#reads.get(channel)?.(sender);
      return typeof text === 'string' ? text : '';
    } catch {
      return '';
    }
  }

  send<Message>(window: WindowId, channel: EventChannel<Message>, message: Message): void {
    this.#connections.get(window)?.post({ kind: 'event', channel: channel.name, value: message });
  }

  openPort(window: WindowId, name: string): Port {
    // Both callbacks look the connection up when they run, so a port opened before a reload, or
    // before any page, speaks to whichever page is connected then.
    const port = new PagePort(
      value => this.#connections.get(window)?.post({ kind: 'port', port: name, value }),
      () => {
        // Frees the name for a new port. The frame that follows carries no `value` key, which is
        // what marks the end of a port.
        this.#ports.delete(`${window} ${name}`);
        this.#connections.get(window)?.post({ kind: 'port', port: name });
      },
    );
    register(this.#ports, `${window} ${name}`, port);
    return port;
  }

  /** A page's line stands; it replaces the line of the page that the window showed before. */
  connect(sender: Sender, post: (frame: Frame) => void): PageLine {
    const connection = { sender, post };
    this.#connections.set(sender.window, connection);
    // Comes after the map is set, because handlers run during the emit and may send to the new
    // page at once.
    this.#connected.emit(sender.window);
    return {
      receive: frame => this.#receive(connection, frame),
      close: () => {
        // After a reload the window already belongs to a newer connection; a late close of the old
        // line must not take that one or its ports down.
        if (this.#connections.get(sender.window) !== connection) return;
        // Gone before the ports close, so that their closing frames aren't posted to a line that
        // has ended.
        this.#connections.delete(sender.window);
        // The space in the prefix keeps window 1 from closing `12 deck`. Each close deletes its
        // own entry, which a Map allows while it is walked.
        for (const [key, port] of this.#ports) if (key.startsWith(`${sender.window} `)) port.close();
      },
    };
  }

  #receive(connection: Connection, frame: Frame): void {
    // Not awaited, so a slow answer holds up no later frame.
    if (frame.kind === 'request') void this.#answerRequest(connection, frame);
    if (frame.kind === 'message') this.#hear(connection.sender, frame.channel, frame.value);
    if (frame.kind === 'port') {
      // The window comes from the connection, not from the frame, so a page reaches only ports of
      // its own window.
      const port = this.#ports.get(`${connection.sender.window} ${frame.port}`);
      if ('value' in frame) port?.receive(frame.value);
      else port?.close();
    }
  }

  async #answerRequest(connection: Connection, { id, channel, value }: Frame & { kind: 'request' }) {
    try {
      const handler = this.#answers.get(channel);
      if (!handler) throw new Error(`Nobody answers on ${channel}.`);
      // Replies on the connection that asked, not on the window's current one: after a reload the
      // new page must not get an answer to its predecessor's question.
      connection.post({ kind: 'answer', id, value: await handler(value, connection.sender) });
    } catch (error) {
      connection.post({ kind: 'failure', id, value: wireError(error) });
    }
  }

  #hear(sender: Sender, channel: string, value: unknown): void {
    try {
      this.#listeners.get(channel)?.(value, sender);
    } catch (error) {
      // A message has no reply to carry the failure, so it is logged and the line goes on.
      console.error(`[shell] ${channel}`, error);
    }
  }
}

class PagePort implements Port {
  readonly #received = new Signal<unknown>();
  readonly #closed = new Signal();
  readonly #post: (value: unknown) => void;
  readonly #ended: () => void;
  #open = true;
  readonly received = this.#received.subscribe;
  readonly closed = this.#closed.subscribe;

  constructor(post: (value: unknown) => void, ended: () => void) {
    this.#post = post;
    this.#ended = ended;
  }

  send(value: unknown): void {
    if (this.#open) this.#post(value);
  }

  receive(value: unknown): void {
    this.#received.emit(value);
  }

  close(): void {
    // Either end may close, and closing may come round again. The flag falls before anything is
    // called, so the end is told once; `#ended` runs before the `closed` handlers, which can
    // therefore open the same name anew.
    if (!this.#open) return;
    this.#open = false;
    this.#ended();
    this.#closed.emit();
  }
}

/**
 * The first holder stays when a name is taken. Only ports ever give theirs back, on closing.
 */
function register<Value>(table: Map<string, Value>, name: string, value: Value): void {
  if (table.has(name)) throw new Error(`${name} is taken.`);
  table.set(name, value);
}
