// What the application keeps of each project and chat.

import type { ProjectManifest, TurnOutcome } from '#shared/agent/projects.ts';
import type { ChatPlace, SendMessageRequest } from '#shared/chat/events.ts';

/** A message that waits for the end of a turn. */
export interface HeldRequest extends Omit<SendMessageRequest, keyof ChatPlace> {
  /** Why it couldn't be sent then. */
  readonly problem?: string;
}

export interface ChatRecord {
  readonly id: string;
  readonly title: string;
  readonly createdAt: number;
  readonly updatedAt: number;
  /** Of the next turn. */
  readonly model: string;
  readonly effort: string;
  readonly automationId?: string;
  /** A turn runs, or ran when the application ended. */
  readonly activeTurn?: boolean;
  /** The record of that turn in the project's history. */
  readonly turn?: string;
  readonly interrupted?: boolean;
  readonly unread?: boolean;
  readonly outcome?: TurnOutcome;
  /** Kept here, it outlives the application. */
  readonly next?: HeldRequest | null;
  readonly pin?: number;
  readonly archivedAt?: number;
}

/**
 * Whether the agent may follow what lies in the folder and tells it how to work: from the digest of each such text to what
 * the person said.
 */
export type InstructionAnswers = Readonly<Record<string, boolean>>;

export interface WorkspaceRecord {
  readonly id: string;
  readonly name: string;
  /** The folder's canonical path. */
  readonly path: string;
  /** The application's copy of what the folder says of itself. */
  readonly project: ProjectManifest;
  readonly createdAt: number;
  readonly updatedAt: number;
  /** Those made last first. */
  readonly chats: readonly ChatRecord[];
  readonly filesChangedAt?: number;
  readonly instructionAnswers?: InstructionAnswers;
}

/** Ids become names of files: nothing else may pass. */
export const SAFE_ID = /^[\w-]{1,64}$/;

export const chatKey = (workspaceId: string, chatId: string): string => `${workspaceId}:${chatId}`;
