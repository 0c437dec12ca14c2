// What a chat is made of: its items, in the order in which they first appeared. An item is replaced as a whole when it
// changes.

/** Any value that JSON can hold. */
export type Json = string | number | boolean | null | readonly Json[] | { readonly [key: string]: Json };

/** What the person can do at once about something that the chat says: a button that runs a command of the window. */
export interface Notice {
  readonly label: string;
  readonly command: string;
  readonly value?: string;
}

/** A message as it was sent. */
export interface UserItem {
  readonly id: string;
  readonly type: 'user';
  readonly text: string;
  /** The names of the files that came with it. */
  readonly files?: readonly string[];
}

/** A reply. `text` grows while the model writes. */
export interface AssistantItem {
  readonly id: string;
  readonly type: 'assistant';
  readonly text: string;
}

/** One call of a tool. */
export interface ToolItem {
  readonly id: string;
  readonly type: 'tool';
  readonly name: string;
  readonly input: Json;
  readonly result?: string;
  readonly status: 'running' | 'done' | 'error' | 'interrupted';
  readonly notice?: Notice;
  /** The form that pages get: long texts are cut, and the result is asked for when the person opens the step. */
  readonly partial?: true;
}

/** A call that waits for the person's consent. */
export interface ApprovalItem {
  readonly id: string;
  readonly type: 'approval';
  readonly tool: string;
  /** The other program whose tool it is; empty for an own one. */
  readonly server: string;
  /** What is asked, where that isn't just whether the tool may be used. */
  readonly question?: string;
  readonly input?: Json;
  /** The server says that it changes nothing. */
  readonly readOnly?: true;
  readonly status: 'pending' | 'allowed' | 'declined' | 'cancelled';
}

/** A form that the agent put up. */
export interface FormItem {
  readonly id: string;
  readonly type: 'ui';
  readonly block: Json;
  /** What the person answered, set once. */
  readonly submitted?: Json;
  /** The message that went for it. The agent wrote most of it, so it isn't the person's own word. */
  readonly message?: string;
}

/** A page that the agent made. */
export interface ArtifactItem {
  readonly id: string;
  readonly type: 'artifact';
  readonly artifactId: string;
  readonly version: number;
  readonly title: string;
  readonly description?: string;
  /** It was taken back with its turn. */
  readonly undone?: true;
}

/** One file that a turn changed, by its path in the project. */
export interface FileChange {
  readonly path: string;
  readonly kind: 'created' | 'changed' | 'removed';
}

/** Closes a turn. */
export interface ResultItem {
  readonly id: string;
  readonly type: 'result';
  /** How long the agent worked, without its waits for the person. */
  readonly durationMs: number;
  /** The turn's record, by which it can be undone. */
  readonly turn?: string;
  readonly changes: readonly FileChange[];
  /** The state in which the model knows each document, as a digest by its project path. */
  readonly seen?: Readonly<Record<string, string>>;
  readonly stopped?: true;
  /** The application ended while the turn ran. */
  readonly interrupted?: true;
  readonly undone?: true;
}

/** A failure, in a sentence that says what to do. */
export interface ErrorItem {
  readonly id: string;
  readonly type: 'error';
  readonly message: string;
  readonly notice?: Notice;
  /** Sending the same request again may help. */
  readonly canRetry?: true;
}

export type ChatItem =
  UserItem | AssistantItem | ToolItem | ApprovalItem | FormItem | ArtifactItem | ResultItem | ErrorItem;
