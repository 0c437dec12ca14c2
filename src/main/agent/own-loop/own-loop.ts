// The application's own way to run a turn: it asks the model, runs the tools that the model calls, and asks again until
// there is an answer. It needs a key and nothing else.
import type { ModelMessage, TextStreamPart, ToolSet } from 'ai';
import type { ResolvedModel } from '#main/agent/models/resolve-model.ts';
import type { EngineTurn, TurnEngine } from '#main/agent/turns/engine.ts';
import type { ChatFiles } from '#main/projects/chats/chat-files.ts';
import type { ChatPlace } from '#shared/chat/events.ts';
import type { AssistantItem, Json, ToolItem } from '#shared/chat/items.ts';
import { type ContextLimits, fitContext, portable, withCacheMarks } from './fit-context.ts';
import { loopTools, resultText, ToolFailure } from './loop-tools.ts';
import { messageParts } from './message-parts.ts';
import { assertWhole, isTooLong, modelFailure } from './model-failure.ts';

const mostSteps = 200;
/** A long talk is a large file: it isn't written with every step. */
const keepAfterMs = 2000;
/** How much of the talk goes along, one after the other: what a service takes depends on the language, and on files. */
const contextSizes: readonly ContextLimits[] = [
  {},
  { contextChars: 300_000 },
  { contextChars: 150_000, attachedBytes: 0 },
];
/** Services tell at least every few seconds that they are still there, but may think for minutes before they write. */
const silence = { firstChunkMs: 5 * 60_000, chunkMs: 2 * 60_000 };

interface Conversation {
  /** The service that wrote it. */
  readonly source: string;
  readonly messages: readonly ModelMessage[];
}

export interface OwnLoopHost {
  readonly files: ChatFiles;
  resolveModel(model: string, effort: string, chatId: string): Promise<ResolvedModel>;
  /** How long a service may be silent. */
  readonly silence?: typeof silence;
}

export class OwnLoop implements TurnEngine {
  readonly #host: OwnLoopHost;

  constructor(host: OwnLoopHost) {
    this.#host = host;
  }

  async hasSession({ workspaceId, chatId }: ChatPlace): Promise<boolean> {
    return isConversation(await this.#host.files.readHistory(workspaceId, chatId));
  }

  async run(turn: EngineTurn): Promise<void> {
    const [client, resolved] = await Promise.all([
      import('ai'),
      this.#host.resolveModel(turn.model, turn.effort, turn.chatId),
    ]);
    // What a service makes of a schema is nothing that a person could act on.
    Object.assign(globalThis, { AI_SDK_LOG_WARNINGS: false });
    const asked = [...(await this.#conversation(turn, resolved.source)), await userMessage(turn)];
    const done: ModelMessage[] = [];
    const keep = () => this.#keep(turn, { source: resolved.source, messages: [...asked, ...done] });
    await keep();
    let keptAt = performance.now();
    const tools = await toolsOf(turn);
    const answer = (limits: ContextLimits) =>
      client.streamText({
        model: resolved.model,
        instructions: turn.instructions,
        messages: [...asked, ...done],
        tools,
        stopWhen: client.isStepCount(mostSteps),
        abortSignal: turn.signal,
        timeout: this.#host.silence ?? silence,
        ...(resolved.providerOptions && { providerOptions: resolved.providerOptions }),
        ...(resolved.maxOutputTokens && { maxOutputTokens: resolved.maxOutputTokens }),
        // Made anew for each step: marks of earlier steps must not pile up.
        prepareStep: ({ initialMessages, responseMessages }) => ({
          messages: withCacheMarks(fitContext([...initialMessages, ...responseMessages], limits)),
        }),
        onStepEnd: async ({ response }) => {
          done.push(...response.messages);
          if (performance.now() - keptAt < keepAfterMs) return;
          keptAt = performance.now();
          await keep();
        },
        // Failures come with the stream; by itself the client would print them, with all that was sent.
        onError: () => {},
      });
    const transcript = new StreamedItems(turn);
    try {
      await inSizes(async limits => {
        for await (const part of answer(limits).stream) {
          if (part.type === 'error') throw part.error;
          if (part.type === 'abort' && !turn.signal.aborted) throw new Error('The service was silent.');
          if (part.type === 'finish') assertWhole(part.finishReason, turn.model);
          transcript.take(part);
        }
      });
    } catch (error) {
      throw modelFailure(error, turn.model);
    } finally {
      await keep();
    }
  }

  async #conversation({ workspaceId, chatId }: ChatPlace, source: string): Promise<readonly ModelMessage[]> {
    const kept = await this.#host.files.readHistory(workspaceId, chatId);
    if (!isConversation(kept)) return [];
    return kept.source === source ? kept.messages : portable(kept.messages);
  }

  async #keep({ workspaceId, chatId }: ChatPlace, conversation: Conversation): Promise<void> {
    await this.#host.files
      .writeHistory(workspaceId, chatId, conversation)
      .catch(error => console.warn('[agent] the conversation was not kept:', error.message));
  }
}

/** A service that finds the talk too long gets less of it, and the turn goes on. */
async function inSizes(answer: (limits: ContextLimits) => Promise<void>): Promise<void> {
  for (const size of contextSizes)
    try {
      return await answer(size);
    } catch (error) {
      if (!isTooLong(error) || size === contextSizes.at(-1)) throw error;
    }
}

async function toolsOf({ context, tools }: EngineTurn): Promise<ToolSet> {
  const [{ fileTools }, { externalTools }] = await Promise.all([
    import('./files/file-tools.ts'),
    import('./external-tools.ts'),
  ]);
  return {
    ...(await loopTools([...fileTools(context), ...tools])),
    ...(await externalTools(context)),
  };
}

const isConversation = (value: unknown): value is Conversation =>
  Array.isArray((value as Conversation | undefined)?.messages) &&
  typeof (value as Conversation).source === 'string';

async function userMessage({ text, attachments }: EngineTurn): Promise<ModelMessage> {
  if (attachments.length === 0) return { role: 'user', content: text };
  return { role: 'user', content: [{ type: 'text', text }, ...(await messageParts(attachments))] };
}

/** Turns what the model streams into items of the chat. */
class StreamedItems {
  readonly #turn: EngineTurn;
  #reply: AssistantItem | undefined;

  constructor(turn: EngineTurn) {
    this.#turn = turn;
  }

  take(part: TextStreamPart<ToolSet>): void {
    switch (part.type) {
      case 'text-start':
        this.#reply = { id: `reply-${crypto.randomUUID()}`, type: 'assistant', text: '' };
        break;
      case 'text-delta':
        this.#write(part.text);
        break;
      case 'tool-call':
        this.#tool(part, { status: 'running' });
        break;
      case 'tool-result':
        this.#tool(part, { status: 'done', result: resultText(part.output) });
        break;
      case 'tool-error':
        this.#tool(part, failed(part.error));
        break;
    }
  }

  #write(text: string): void {
    if (!this.#reply || !text) return;
    this.#reply = { ...this.#reply, text: this.#reply.text + text };
    this.#turn.upsert(this.#reply);
  }

  #tool(
    call: { readonly toolCallId: string; readonly toolName: string; readonly input: unknown },
    state: Pick<ToolItem, 'status' | 'result' | 'notice'>,
  ): void {
    const { toolCallId: id, toolName: name } = call;
    this.#turn.upsert({ id, type: 'tool', name, input: (call.input ?? null) as Json, ...state }, true);
  }
}

function failed(error: unknown): Pick<ToolItem, 'status' | 'result' | 'notice'> {
  const notice = error instanceof ToolFailure ? error.notice : undefined;
  const result = error instanceof Error ? error.message : String(error);
  return { status: 'error', result, ...(notice && { notice }) };
}
