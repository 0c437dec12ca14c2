// What pages hear of a chat while it goes on, and what they know of it when they open it.
import type { ChatItem } from './items.ts';

/** One chat of one project. */
export interface ChatPlace {
  readonly workspaceId: string;
  readonly chatId: string;
}

export type ChatEvent = ChatPlace &
  (
    | { readonly op: 'upsert'; readonly item: ChatItem }
    /** A reply grew: `text` stands at the place `at`, counted in 16-bit units. */
    | { readonly op: 'append'; readonly itemId: string; readonly at: number; readonly text: string }
    | { readonly op: 'remove'; readonly itemId: string }
    | {
        readonly op: 'running';
        readonly running: boolean;
        /** It waits until another turn ends. */
        readonly queued?: true;
        readonly startedAt?: number;
      }
    /** The message that is sent when the turn has ended; null when it was. */
    | { readonly op: 'next-message'; readonly text: string | null }
  );

/** A message that waited for the end of a turn, on its way back into the box. */
export interface HeldMessage {
  readonly text: string;
  /** Absolute paths of the copies that go along. */
  readonly files: readonly string[];
  /** Why it couldn't be sent. */
  readonly problem?: string;
}

export interface ChatSnapshot {
  readonly id: string;
  readonly workspaceId: string;
  readonly title: string;
  readonly archived?: true;
  readonly items: readonly ChatItem[];
  readonly running: boolean;
  readonly queued: boolean;
  readonly nextMessage?: string;
  /** It waited for a turn that is over without it. */
  readonly returned?: HeldMessage;
  readonly startedAt?: number;
  readonly model: string;
  readonly effort: string;
}

/** With what the person was writing in it. */
export interface OpenedChat extends ChatSnapshot {
  readonly draft?: HeldMessage;
}

export interface SendMessageRequest extends ChatPlace {
  readonly text: string;
  readonly model: string;
  readonly effort: string;
  /** Absolute paths that `attachFiles` answered. */
  readonly attachmentPaths?: readonly string[];
}
