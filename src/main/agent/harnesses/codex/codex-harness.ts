// Runs turns with Codex, which a Codex login needs. All reading and writing goes through the application's tools.
import { mkdir } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { untilAborted } from '#main/accounts/requests/requests.ts';
import { SessionEngine } from '#main/agent/harnesses/session-engine.ts';
import { GATEWAY, openGateway } from '#main/agent/harnesses/tool-gateway.ts';
import { messageParts } from '#main/agent/own-loop/message-parts.ts';
import type { EngineTurn } from '#main/agent/turns/engine.ts';
import type { ChatFiles } from '#main/projects/chats/chat-files.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { codexFailure } from './codex-errors.ts';
import type { CodexEvent, CodexInput, CodexOptions, CodexSdk, ThreadOptions } from './codex-sdk.ts';

/** A person may take long to answer what a tool asks. */
const longestCallS = 24 * 60 * 60;
/** On a busy machine, the first answer of the tools' gateway takes many seconds. */
const toolsReadyS = 120;
const askMs = 90_000;
const secretName = 'KESTRO_GATEWAY_SECRET';

/** Its own commands and pictures could read any file of the person, not those of the project alone. */
const withoutOwnTools = { shell_tool: false, unified_exec: false, view_image: false };

/** How Codex reaches its models. */
export interface CodexSignIn {
  readonly home: string;
  readonly apiKey?: string;
  readonly baseUrl?: string;
  readonly model: string;
}

export interface CodexHost {
  readonly files: ChatFiles;
  readonly load: () => Promise<CodexSdk>;
  readonly binary: () => string | undefined;
  /** Fails with what to do when there is no sign-in. */
  readonly signIn: (model: string) => Promise<CodexSignIn>;
}

export class CodexHarness extends SessionEngine {
  readonly #host: CodexHost;

  constructor(host: CodexHost) {
    super(host.files, 'codex');
    this.#host = host;
  }

  protected isSessionGone(error: unknown): boolean {
    return /no rollout found|not found.*(?:thread|session)|(?:thread|session).*not found/i.test(
      String(error),
    );
  }

  protected async runIn(session: string | undefined, turn: EngineTurn, text: string): Promise<void> {
    const signIn = await this.#host.signIn(turn.model);
    const gateway = await openGateway(turn);
    try {
      const codex = await this.#codex(signIn, {
        env: { [secretName]: gateway.secret },
        config: {
          developer_instructions: turn.instructions,
          mcp_servers: {
            [GATEWAY]: {
              url: gateway.url,
              bearer_token_env_var: secretName,
              default_tools_approval_mode: 'approve',
              // Without this it asks the model before it knows the tools.
              required: true,
              startup_timeout_sec: toolsReadyS,
              tool_timeout_sec: longestCallS,
            },
          },
        },
      });
      const options = threadOptions(signIn.model, turn.effort, turn.context.root);
      const thread = session ? codex.resumeThread(session, options) : codex.startThread(options);
      const input = await inputOf(turn, text);
      const work = async () => {
        const { events } = await thread.runStreamed(input, { signal: turn.signal });
        for await (const event of events) await this.#take(turn, event);
      };
      // Its program may take seconds to end; nobody waits for that.
      await untilAborted(work(), turn.signal);
    } finally {
      gateway.close();
    }
  }

  async #codex(
    { home, apiKey, baseUrl }: CodexSignIn,
    { env, config }: Pick<CodexOptions, 'env' | 'config'>,
  ): Promise<InstanceType<CodexSdk['Codex']>> {
    const program = this.#host.binary();
    if (!program) throw new UserFacingError(tr('Install Codex in Settings ▸ Models first.'));
    const { Codex } = await this.#host.load();
    const { PATH = '', HOME = '' } = process.env;
    return new Codex({
      codexPathOverride: program,
      ...(apiKey && { apiKey }),
      ...(baseUrl && { baseUrl }),
      env: { PATH, HOME, ...env, CODEX_HOME: home },
      // What a folder's files say is no instruction of the person.
      config: { ...config, features: withoutOwnTools, project_doc_max_bytes: 0 },
    });
  }

  async #take(turn: EngineTurn, event: CodexEvent): Promise<void> {
    if (event.type === 'thread.started') await this.keepSession(turn, event.thread_id);
    else if (event.type === 'turn.failed') throw codexFailure(event.error.message);
    else if ('item' in event) showItem(turn, event);
  }

  /** One question, for a title or to check the sign-in. */
  async askCodex(model: string, prompt: string): Promise<string> {
    const scratch = join(tmpdir(), 'kestro-codex-check');
    await mkdir(scratch, { recursive: true });
    const signIn = await this.#host.signIn(model);
    const codex = await this.#codex(signIn, { env: {} });
    const thread = codex.startThread(threadOptions(signIn.model, 'low', scratch));
    const input = [{ type: 'text', text: prompt }] as const;
    const { events } = await thread.runStreamed(input, { signal: AbortSignal.timeout(askMs) });
    let answer = '';
    for await (const event of events) {
      if (event.type === 'turn.failed') throw codexFailure(event.error.message);
      if (event.type === 'item.completed' && event.item.type === 'agent_message') answer = event.item.text;
    }
    return answer;
  }
}

const threadOptions = (model: string, effort: string, folder: string): ThreadOptions => ({
  model,
  modelReasoningEffort: effort,
  workingDirectory: folder,
  skipGitRepoCheck: true,
  sandboxMode: 'read-only',
  approvalPolicy: 'never',
  webSearchMode: 'disabled',
});

/** Replies come whole. Calls of the application's tools are shown by who answers them. */
function showItem(turn: EngineTurn, { type, item }: Extract<CodexEvent, { readonly item: unknown }>): void {
  if (item.type === 'agent_message' && type === 'item.completed')
    turn.upsert({ id: `reply-${crypto.randomUUID()}`, type: 'assistant', text: item.text });
  if (item.type !== 'command_execution') return;
  const statuses = { in_progress: 'running', completed: 'done', failed: 'error' } as const;
  turn.upsert({
    id: `codex-${item.id}`,
    type: 'tool',
    name: 'run_command',
    input: { command: item.command },
    status: statuses[item.status],
    ...(type === 'item.completed' && { result: item.aggregated_output }),
  });
}

/** It reads pictures by itself; all other files go as text. */
async function inputOf({ attachments }: EngineTurn, text: string): Promise<CodexInput> {
  const isPicture = ({ file }: { readonly file: string }) => /\.(?:png|jpe?g|gif|webp)$/i.test(file);
  const others = attachments.filter(file => !isPicture(file));
  const texts = (await messageParts(others, { takesPdf: false })).map(part =>
    part.type === 'text'
      ? part.text
      : `(${part.filename} can’t be shown here, but tools read it by its path.)`,
  );
  return [
    { type: 'text', text: [text, ...texts].join('\n\n') },
    ...attachments.filter(isPicture).map(({ file }) => ({ type: 'local_image' as const, path: file })),
  ];
}
