// The desktop without a screen: tests press its buttons ahead and speak through its pages. Messages pass the
// same encoding as in the application, so what can't travel fails here too.

import type { EventChannel, MessageChannel, RequestChannel } from '#shared/channels/channel.ts';
import type { MessageBox, OpenBox, SaveBox } from '#shared/dialogs.ts';
import { decodeFrame, encodeFrame, errorFromWire, type Frame } from '#shared/wire.ts';
import { fileAnswer } from '#shell/loopback/file-answer.ts';
import { PageMessages } from '#shell/page-messages.ts';
import type { Dialogs, SystemCalls, WindowId } from '#shell/shell.ts';

/** Answers questions from lists; a question without an answer fails the test that caused it. */
class AnsweredDialogs implements Dialogs {
  /** What was asked, in order. */
  readonly asked: (MessageBox | OpenBox | SaveBox)[] = [];
  /** The labels of the buttons to press. */
  readonly buttons: string[] = [];
  readonly opened: (readonly string[])[] = [];
  readonly saved: (string | undefined)[] = [];

  async message(_window: WindowId | undefined, box: MessageBox): Promise<number> {
    this.asked.push(box);
    const label = this.buttons.shift() ?? 'nothing';
    const place = box.buttons.indexOf(label);
    if (place < 0)
      throw new Error(`No answer for "${box.message}" (${box.buttons.join(', ')}); given: ${label}`);
    return place;
  }

  async open(_window: WindowId | undefined, box: OpenBox): Promise<readonly string[]> {
    this.asked.push(box);
    return this.opened.shift() ?? [];
  }

  async save(_window: WindowId | undefined, box: SaveBox): Promise<string | undefined> {
    this.asked.push(box);
    return this.saved.shift();
  }
}

/** A page as the bridge would speak for it. */
class MemoryPage {
  readonly window: WindowId;
  readonly #events: { readonly channel: string; readonly value: unknown }[] = [];
  readonly #waiting = new Map<number, (frame: Frame) => void>();
  readonly #handlers = new Map<string, (message: unknown) => void>();
  readonly #line: ReturnType<PageMessages['connect']>;
  #requests = 0;

  constructor(messages: PageMessages, window: WindowId) {
    this.window = window;
    const sender = { window, isMainFrame: true, frameAddress: 'kestro-app://app/workbench.html' };
    this.#line = messages.connect(sender, frame => this.#receive(decodeFrame(encodeFrame(frame))));
  }

  ask<Question, Answer>(channel: RequestChannel<Question, Answer>, question: Question): Promise<Answer> {
    const id = ++this.#requests;
    return new Promise((answered, failed) => {
      this.#waiting.set(id, frame => {
        if (frame.kind === 'failure') failed(errorFromWire(frame.value));
        if (frame.kind === 'answer') answered(frame.value as Answer);
      });
      this.#post({ kind: 'request', id, channel: channel.name, value: question });
    });
  }

  tell<Message>(channel: MessageChannel<Message>, message: Message): void {
    this.#post({ kind: 'message', channel: channel.name, value: message });
  }

  /** The messages that came on a channel so far. */
  events<Message>(channel: EventChannel<Message>): readonly Message[] {
    return this.#events.filter(event => event.channel === channel.name).map(event => event.value as Message);
  }

  /** Calls `handler` at each message that comes from now on. */
  on<Message>(channel: EventChannel<Message>, handler: (message: Message) => void): void {
    this.#handlers.set(channel.name, handler as (message: unknown) => void);
  }

  close(): void {
    this.#line.close();
  }

  #post(frame: Frame): void {
    this.#line.receive(decodeFrame(encodeFrame(frame)));
  }

  #receive(frame: Frame): void {
    if (frame.kind === 'event') {
      this.#events.push({ channel: frame.channel, value: frame.value });
      this.#handlers.get(frame.channel)?.(frame.value);
    }
    if (frame.kind !== 'answer' && frame.kind !== 'failure') return;
    this.#waiting.get(frame.id)?.(frame);
    this.#waiting.delete(frame.id);
  }
}

/** Writes down what the desktop was asked for, and does nothing. */
function recordedSystem(): SystemCalls & { readonly calls: readonly (readonly unknown[])[] } {
  const calls: unknown[][] = [];
  const record =
    (name: string) =>
    async (...given: unknown[]) => {
      calls.push([name, ...given]);
    };
  return {
    calls,
    open: record('open'),
    showInFolder: record('showInFolder'),
    moveToTrash: record('moveToTrash'),
    addToRecent: record('addToRecent'),
    mail: record('mail'),
  };
}

/** The facilities that rooms of documents use, with a page for window 1. */
export function memoryShell() {
  const messages = new PageMessages();
  return {
    messages,
    dialogs: new AnsweredDialogs(),
    system: recordedSystem(),
    schemes: { handle() {}, file: fileAnswer, pageAddress: (address: string) => address },
    page: new MemoryPage(messages, 1),
    openPage: (window: WindowId) => new MemoryPage(messages, window),
  };
}
