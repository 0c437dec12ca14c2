// What the application asks of the desktop: the one interface between the main process and whatever shows
// windows on this machine. Each facility is a small interface, so that a test hands in just what is used.
import type { EventChannel, MessageChannel, RequestChannel } from '#shared/channels/channel.ts';

/** The window's page; the window's menu, uploads, prompts and documents are keyed by it. */
export type WindowId = number;

export interface Bounds {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

export interface FileFilter {
  readonly name: string;
  /** Without dots. */
  readonly extensions: readonly string[];
}

export interface Dialogs {
  /** Answers the place of the pressed button; dismissing gives `cancel`. No window means the whole application. */
  message(
    window: WindowId | undefined,
    box: {
      readonly kind: 'info' | 'warning' | 'error' | 'question';
      readonly message: string;
      readonly detail?: string;
      readonly buttons: readonly string[];
      readonly default?: number;
      readonly cancel?: number;
    },
  ): Promise<number>;
  /** No paths when dismissed. */
  open(
    window: WindowId | undefined,
    box: {
      readonly title?: string;
      readonly button?: string;
      readonly folder?: string;
      readonly filters?: readonly FileFilter[];
      readonly several?: boolean;
      readonly folders?: boolean;
    },
  ): Promise<readonly string[]>;
  /** The person has already agreed to overwrite the very path that comes back, and no other. */
  save(
    window: WindowId | undefined,
    box: { readonly title?: string; readonly path?: string; readonly filters?: readonly FileFilter[] },
  ): Promise<string | undefined>;
}

/** Who sent a message: compared by the guards before anything is read of it. */
export interface Sender {
  readonly window: WindowId;
  readonly isMainFrame: boolean;
  /** The frame's address, without its fragment. */
  readonly frameAddress: string;
}

export interface Messages {
  answer<Question, Answer>(
    channel: RequestChannel<Question, Answer>,
    handler: (question: Question, sender: Sender) => Answer | Promise<Answer>,
  ): void;
  listen<Message>(
    channel: MessageChannel<Message>,
    handler: (message: Message, sender: Sender) => void,
  ): void;
  send<Message>(window: WindowId, channel: EventChannel<Message>, message: Message): void;
}
