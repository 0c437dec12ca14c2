// What runs a turn: the application's own loop today, programs of model makers beside it.

import type { ToolDefinition } from '#main/agent/tools/contract/tool.ts';
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import type { ChatPlace } from '#shared/chat/events.ts';
import type { ChatItem } from '#shared/chat/items.ts';

export interface AttachedFile {
  /** How the message names it. */
  readonly mention: string;
  /** Where it is read. */
  readonly file: string;
}

export interface EngineTurn extends ChatPlace {
  readonly text: string;
  /** The same with what was said before, for who has lost it. */
  readonly textAnew: string;
  readonly attachments: readonly AttachedFile[];
  readonly model: string;
  readonly effort: string;
  /** What the model is told of its place, ahead of everything. */
  readonly instructions: string;
  readonly tools: readonly ToolDefinition[];
  readonly context: AgentToolContext;
  /** Aborted when the person stops the turn. */
  readonly signal: AbortSignal;
  upsert(item: ChatItem, immediate?: boolean): void;
}

export interface TurnEngine {
  /** Settles when the turn is over; fails with a sentence for the person. */
  run(turn: EngineTurn): Promise<void>;
  /** Whether the engine still knows what was said in the chat. */
  hasSession(place: ChatPlace): Promise<boolean>;
}
