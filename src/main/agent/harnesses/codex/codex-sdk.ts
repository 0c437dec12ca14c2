// What is used of Codex's SDK, which is installed apart from the application.

type ConfigValue =
  string | number | boolean | readonly ConfigValue[] | { readonly [key: string]: ConfigValue };

export interface CodexOptions {
  readonly codexPathOverride: string;
  readonly baseUrl?: string;
  readonly apiKey?: string;
  /**
   * The harness fills it with `PATH`, `HOME` and the gateway's secret, and sets `CODEX_HOME` last,
   * so no other entry can replace it.
   */
  readonly env: Readonly<Record<string, string>>;
  readonly config?: Readonly<Record<string, ConfigValue>>;
}

/**
 * Several fields are literal types: the compiler refuses a thread that may write, asks for
 * approval or searches the web.
 */
export interface ThreadOptions {
  readonly model: string;
  readonly modelReasoningEffort: string;
  readonly workingDirectory: string;
  readonly skipGitRepoCheck: true;
  readonly sandboxMode: 'read-only';
  readonly approvalPolicy: 'never';
  readonly webSearchMode?: 'disabled';
}

/**
 * `agent_message` and `command_execution` are the kinds that become items of the chat; `showItem`
 * passes over the rest.
 */
export type CodexItem = { readonly id: string } & (
  | { readonly type: 'agent_message'; readonly text: string }
  | {
      readonly type: 'command_execution';
      readonly command: string;
      /**
       * Shown only with `item.completed`, though the field is there from the start.
       */
      readonly aggregated_output: string;
      readonly status: 'in_progress' | 'completed' | 'failed';
    }
  | { readonly type: 'other' }
);

/**
 * `turn.failed` is what ends a turn with an error. An `error` event has no `item`, so the harness
 * lets it go by.
 */
export type CodexEvent =
  | { readonly type: 'thread.started'; readonly thread_id: string }
  | { readonly type: 'item.started' | 'item.updated' | 'item.completed'; readonly item: CodexItem }
  | { readonly type: 'turn.failed'; readonly error: { readonly message: string } }
  /** News of the connection: no failure. */
  | { readonly type: 'error'; readonly message: string }
  | { readonly type: 'turn.started' | 'turn.completed' };

export type CodexInput = readonly (
  | { readonly type: 'text'; readonly text: string }
  | { readonly type: 'local_image'; readonly path: string }
)[];

export interface CodexThread {
  runStreamed(
    input: CodexInput,
    options: { readonly signal: AbortSignal },
  ): Promise<{ readonly events: AsyncIterable<CodexEvent> }>;
}

export interface CodexSdk {
  /**
   * A class rather than an instance, since each turn or question builds its own with its own
   * sign-in.
   */
  readonly Codex: new (
    options: CodexOptions,
  ) => {
    startThread(options: ThreadOptions): CodexThread;
    /**
     * `id` is the `thread_id` that `thread.started` told.
     */
    resumeThread(id: string, options: ThreadOptions): CodexThread;
  };
}
