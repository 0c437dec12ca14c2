// What the tools of one turn know of it, and what the runner of turns asks of those who look after files.
import type { Research } from '#main/accounts/service/research.ts';
import type { SeenFiles } from '#main/agent/history/seen-files.ts';
import type { WebTabs } from '#main/agent/web-tabs/browser-tabs.ts';
import type { InstructionAnswers } from '#main/projects/list/records.ts';
import type { SourceHits } from '#main/projects/sources/source-index.ts';
import type { ExternalTools } from '#main/servers/connections/external-tool.ts';
import type { FileChange, Json } from '#shared/chat/items.ts';
import type { ToolDefinition } from './tool.ts';

/** The project in which an agent works, as the list of projects knows it. */
export interface AgentProject {
  readonly id: string;
  /** The absolute path of its folder, as the project records it. */
  readonly root: string;
  /** The application's own folder for the project, where the history of its turns lies. */
  readonly dataFolder: string;
  /** From project path to role; `source` files are never written. */
  readonly roleOverrides: Readonly<Record<string, string>>;
  /** Which instructions in its folder the person lets the agent follow. */
  readonly instructionAnswers?: InstructionAnswers | undefined;
}

export interface WriteGuard {
  /**
   * Settles when the write may go ahead, fails otherwise. Unless `claim` is false, the path is then locked for this
   * turn, and its first state recorded for Undo.
   */
  check(
    absolute: string,
    options?: { readonly recursive?: boolean; readonly claim?: boolean },
  ): Promise<void>;
  /** Fails for what lies in the folder, but isn't one of the project's files: hidden ones, and the application's own. */
  checkRead(absolute: string): Promise<void>;
}

export interface SourceSearch {
  readonly limit?: number;
  readonly within?: string;
}

/** What every tool of a turn is bound to. It lives as long as the turn. */
export interface AgentToolContext {
  readonly root: string;
  readonly workspaceId?: string;
  /** Whether a window holds work on the file that isn't saved yet. */
  readonly hasUnsavedEdits: (absolute: string) => Promise<boolean>;
  readonly guard: WriteGuard;
  /** The documents as the model knows them. */
  readonly seen?: SeenFiles | undefined;
  /** Aborted when the person stops the turn. */
  readonly signal: AbortSignal;
  /**
   * Asks the person to allow one call: of another program's tool, `mcp__SERVER__TOOL`, or of an own one, in the words of
   * `question`.
   */
  approve?(name: string, input: unknown, question?: string): Promise<boolean>;
  /** Whether the person, a search or, where asked for, a server gave this address, and not the model. */
  isGivenAddress?(address: string, fromServers: boolean): boolean;
  /** What other programs offer in this turn. */
  readonly external?: ExternalTools;
  /** Where a skill's file lies that a script names. */
  skillFile?(path: string): Promise<string>;
  /** Where an attached file lies that a path names. */
  attachedFile?(path: string): Promise<string>;
  /** Puts a form into the chat. */
  showForm?(block: Json): void;
  searchSources?(query: string, options: SourceSearch): Promise<SourceHits>;
  /** Looks things up on the web, where there is a service for it. */
  readonly research?: Research | undefined;
  /** The web pages that are open beside the chat. */
  readonly webTabs?: WebTabs | undefined;
}

/** What the runner adds to a turn's context. */
export interface TurnTalk
  extends Pick<
    AgentToolContext,
    | 'signal'
    | 'seen'
    | 'approve'
    | 'isGivenAddress'
    | 'external'
    | 'searchSources'
    | 'research'
    | 'webTabs'
    | 'showForm'
    | 'skillFile'
    | 'attachedFile'
  > {
  /** Asks before the project's brief becomes this text: later chats follow it. */
  mayChangeBrief?(text: string): Promise<boolean>;
}

/** One turn, as far as files go. */
export interface TurnOnFiles {
  /** Its record in the project's history. */
  readonly id: string;
  readonly context: AgentToolContext;
  /** The application's own tools, bound to the turn. */
  readonly tools: readonly ToolDefinition[];
  /** However the turn ended: its locks are free again, and what it changed is known. */
  end(): Promise<readonly FileChange[]>;
}

export interface TurnUndone {
  /** Project paths that are again as they were before the turn. */
  readonly restored: readonly string[];
  /** Files that stayed as they are, each with the reason as a sentence. `later`: that may have passed soon. */
  readonly kept: readonly { readonly path: string; readonly reason: string; readonly later?: true }[];
}

/** Guard, history and tools, as the runner of turns needs them. Loads nothing large before the first turn. */
export interface AgentDesk {
  beginTurn(project: AgentProject, talk: TurnTalk): Promise<TurnOnFiles>;
  undoTurn(project: AgentProject, turn: string): Promise<TurnUndone>;
  /** What a turn wrote that was cut off when the application ended. */
  changesOf(project: AgentProject, turn: string): Promise<readonly FileChange[]>;
}
