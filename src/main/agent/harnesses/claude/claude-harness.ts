// Runs turns with Claude's own agent, which a Claude Code login needs. It gets the application's tools and no others.
import { untilAborted } from '#main/accounts/requests/requests.ts';
import { SessionEngine } from '#main/agent/harnesses/session-engine.ts';
import { GATEWAY, toolServer } from '#main/agent/harnesses/tool-gateway.ts';
import { messageParts } from '#main/agent/own-loop/message-parts.ts';
import type { EngineTurn } from '#main/agent/turns/engine.ts';
import type { ChatFiles } from '#main/projects/chats/chat-files.ts';
import type { AssistantItem } from '#shared/chat/items.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { Environment } from './claude-env.ts';
import { claudeFailure } from './claude-errors.ts';
import {
  type ClaudeMessage,
  type ClaudeOptions,
  type ClaudePart,
  type ClaudeSdk,
  oneMessage,
  type RateLimit,
} from './claude-sdk.ts';

/** A person may take long to answer what a tool asks. */
const longestCallMs = 24 * 60 * 60_000;
/**
 * The clock of `askClaude` starts before the sign-in and the loading of the SDK, so their time
 * counts as well.
 */
const askMs = 90_000;
/**
 * Compared with the attempt that `api_retry` tells: 1 and 2 pass, 3 ends the question.
 */
const mostAttempts = 3;
const cheapModel = 'claude-haiku-5-5';

export interface ClaudeHost {
  readonly files: ChatFiles;
  readonly load: () => Promise<ClaudeSdk>;
  readonly binary: () => string | undefined;
  /** Fails with what to do when there is no sign-in. */
  readonly signIn: (model: string) => Promise<{ readonly env: Environment; readonly model: string }>;
}

export class ClaudeHarness extends SessionEngine {
  readonly #host: ClaudeHost;

  constructor(host: ClaudeHost) {
    super(host.files, 'claude-code');
    this.#host = host;
  }

  /**
   * `String(error)` puts the error's name before its message, so the pattern must match anywhere
   * in the text.
   */
  protected isSessionGone(error: unknown): boolean {
    return /No conversation found/i.test(String(error));
  }

  /**
   * `signIn` may answer with another model than the turn names, and the model it answers with is
   * the one asked. The turn's signal isn't handed to the SDK: `stop` follows it, because `Ending`
   * must also be able to stop the program when the person has not.
   */
  protected async runIn(resume: string | undefined, turn: EngineTurn, text: string): Promise<void> {
    const { env, model } = await this.#host.signIn(turn.model);
    const stop = new AbortController();
    const follow = () => stop.abort();
    // A signal that was aborted during the sign-in fires no event any more, so the listener alone
    // would miss it.
    if (turn.signal.aborted) follow();
    turn.signal.addEventListener('abort', follow, { once: true });
    // `tools` is empty by `#options`, so what the gateway serves is all that is left, and
    // `allowedTools` lets each of its tools run. An undefined `resume` adds no field, which begins
    // a new session.
    const options = {
      ...(await this.#options(env, stop)),
      model,
      effort: turn.effort,
      cwd: turn.context.root,
      systemPrompt: turn.instructions,
      includePartialMessages: true,
      allowedTools: [`mcp__${GATEWAY}__*`],
      mcpServers: {
        [GATEWAY]: { type: 'sdk', name: GATEWAY, instance: toolServer(turn), timeout: longestCallMs },
      },
      strictMcpConfig: true,
      ...(resume && { resume }),
    } satisfies ClaudeOptions;
    const { query } = await this.#host.load();
    // Files can't travel in a plain string, so with attachments the prompt becomes a stream of one
    // message.
    const prompt = turn.attachments.length > 0 ? oneMessage(await contentOf(turn, text)) : text;
    try {
      // Its program may take seconds to end; nobody waits for that.
      await untilAborted(this.#read(turn, query({ prompt, options }), stop), turn.signal);
    } finally {
      // `once` drops the listener only when it fires. After a turn that nobody stopped, it has to
      // be taken off here.
      turn.signal.removeEventListener('abort', follow);
    }
  }

  /**
   * Shared by turns and single questions, so both run without the agent's own tools and without
   * settings from disk. A missing program fails here, before any query begins.
   */
  async #options(env: Environment, abortController: AbortController) {
    const program = this.#host.binary();
    if (!program) throw new UserFacingError(tr('Install Claude’s agent in Settings ▸ Models first.'));
    return { env, abortController, pathToClaudeCodeExecutable: program, tools: [], settingSources: [] };
  }

  /**
   * Each message goes to both readers: `Reply` shows text as it grows, `Ending` decides whether
   * the turn failed. Neither throws, so a failure surfaces only once the stream has ended or
   * failed.
   */
  async #read(
    turn: EngineTurn,
    messages: AsyncIterable<ClaudeMessage>,
    stop: AbortController,
  ): Promise<void> {
    const reply = new Reply(turn);
    const end = new Ending(stop);
    let known: string | undefined;
    try {
      for await (const message of messages) {
        const { session_id: session } = message;
        // Many messages carry the same id, so it is kept only when it changes. The wait comes
        // before the message is used: text is not shown until its session is kept.
        if (session && session !== known) {
          known = session;
          await this.keepSession(turn, session);
        }
        reply.take(message);
        end.take(message);
      }
    } catch (error) {
      // After a failure that it has told, the SDK fails as well.
      throw end.failure ?? error;
    }
    // The stream may also end quietly after a failure, for example with a `result` that has
    // `is_error`. Without this line such a turn would pass as done.
    if (end.failure) throw end.failure;
  }

  /** One question, for a title or to check the sign-in. */
  async askClaude(prompt: string): Promise<string> {
    const stop = new AbortController();
    const timer = setTimeout(() => stop.abort(), askMs);
    const end = new Ending(stop);
    try {
      const { env, model } = await this.#host.signIn(cheapModel);
      const options = { ...(await this.#options(env, stop)), model, maxTurns: 1 };
      const { query } = await this.#host.load();
      // Only `Ending` listens: no item is shown and no session is kept.
      for await (const message of query({ prompt, options })) end.take(message);
    } catch (error) {
      // When `Ending` has aborted the query, the error caught here only says so. The failure it
      // noted before gives the reason.
      throw end.failure ?? error;
    } finally {
      clearTimeout(timer);
    }
    if (end.failure) throw end.failure;
    // Stays an empty string when the messages end without a successful `result`.
    return end.answer;
  }
}

/** How the messages end: a failure comes in several forms, also as a success. */
class Ending {
  readonly #stop: AbortController;
  /**
   * The newest news of limits. It arrives in a message of its own, before or between errors, so it
   * is held for `claudeFailure`.
   */
  #limit: RateLimit | undefined;
  /**
   * Read after the stream is over. Until then a later success can still take it back.
   */
  failure: Error | undefined;
  answer = '';

  constructor(stop: AbortController) {
    this.#stop = stop;
  }

  take(message: ClaudeMessage): void {
    if (message.type === 'system' && message.subtype === 'api_retry') this.#tryAgain(message);
    if (message.type === 'rate_limit_event') this.#limit = message.rate_limit_info;
    else if (message.type === 'assistant' && message.error)
      this.failure = claudeFailure(message.error, this.#limit);
    else if (message.type === 'result') {
      // A `success` with `is_error` set counts as a failure too. An unsuccessful result keeps a
      // failure noted earlier, since that one was made from a known error; only without one is the
      // text built from `subtype` and `errors`.
      const { subtype, is_error: isError, result = '', errors = [] } = message;
      if (subtype === 'success' && !isError) {
        this.answer = result;
        // An error told on the way was overcome if the result is good after all.
        this.failure = undefined;
      } else this.failure ??= new Error([`Claude did not answer (${subtype}).`, ...errors].join(' '));
    }
  }

  /** It would go on for minutes, also with a sign-in that is refused. */
  #tryAgain({ attempt = 1, error = 'unknown' }: Extract<ClaudeMessage, { readonly type: 'system' }>): void {
    // With `server_error`, attempts 1 and 2 return here and attempt 3 goes on to fail.
    // `authentication_failed` goes on at attempt 1, as waiting doesn't mend a sign-in.
    if (attempt < mostAttempts && error !== 'authentication_failed') return;
    // Must be set before the abort, so that it is there when the stream breaks off and its error
    // is caught.
    this.failure = claudeFailure(error, this.#limit);
    this.#stop.abort();
  }
}

/** What Claude writes, as items of the chat. Its calls of tools are shown by who answers them. */
class Reply {
  readonly #turn: EngineTurn;
  /**
   * The text block being written; undefined before the first one and during blocks of other kinds,
   * whose deltas are then dropped.
   */
  #item: AssistantItem | undefined;

  constructor(turn: EngineTurn) {
    this.#turn = turn;
  }

  take(message: ClaudeMessage): void {
    // A message with a parent belongs to work inside a tool call, not to the reply.
    if (message.type !== 'stream_event' || message.parent_tool_use_id) return;
    const { event } = message;
    if (event.type === 'content_block_start')
      this.#item =
        event.content_block.type === 'text'
          ? { id: `reply-${crypto.randomUUID()}`, type: 'assistant', text: '' }
          : undefined;
    if (event.type !== 'content_block_delta' || !event.delta.text || !this.#item) return;
    // Each delta sends the whole text so far under the same id: "Hel" and "lo" give "Hel", then
    // "Hello". A block that gets no text never becomes an item.
    this.#item = { ...this.#item, text: this.#item.text + event.delta.text };
    this.#turn.upsert(this.#item);
  }
}

async function contentOf({ attachments }: EngineTurn, text: string): Promise<readonly ClaudePart[]> {
  const parts = await messageParts(attachments);
  // Text parts pass as they are. The others carry base64 data, where a PDF must be called
  // `document` and everything else goes as `image`.
  const files = parts.map((part): ClaudePart => {
    if (part.type === 'text') return { ...part };
    const source = { type: 'base64', media_type: part.mediaType, data: part.data };
    return { type: part.mediaType === 'application/pdf' ? 'document' : 'image', source };
  });
  return [{ type: 'text', text }, ...files];
}
