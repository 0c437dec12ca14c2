// What is used of Claude's agent SDK, which is installed apart from the application.
import type { Server } from '@modelcontextprotocol/sdk/server/index.js';
import type { Environment } from './claude-env.ts';

export interface RateLimit {
  readonly status?: string;
  /** In seconds since 1970. */
  readonly resetsAt?: number;
}

type StreamEvent =
  | { readonly type: 'content_block_start'; readonly content_block: { readonly type: string } }
  | {
      readonly type: 'content_block_delta';
      readonly delta: { readonly type: string; readonly text?: string };
    }
  | { readonly type: 'content_block_stop' };

export type ClaudeMessage = { readonly session_id?: string; readonly parent_tool_use_id?: string | null } & (
  | { readonly type: 'stream_event'; readonly event: StreamEvent }
  | { readonly type: 'assistant'; readonly error?: string }
  | { readonly type: 'rate_limit_event'; readonly rate_limit_info: RateLimit }
  | {
      readonly type: 'result';
      readonly subtype: string;
      readonly is_error?: boolean;
      readonly result?: string;
      readonly errors?: readonly string[];
    }
  /** `api_retry`: a request failed, and goes again after a while. */
  | {
      readonly type: 'system';
      readonly subtype?: string;
      readonly attempt?: number;
      readonly error?: string;
    }
);

export interface ClaudeOptions {
  readonly model?: string;
  readonly effort?: string;
  readonly cwd?: string;
  readonly systemPrompt?: string;
  readonly resume?: string;
  readonly maxTurns?: number;
  readonly includePartialMessages?: boolean;
  /** Its own tools: none is given. */
  readonly tools: readonly string[];
  readonly allowedTools?: readonly string[];
  readonly mcpServers?: Readonly<
    Record<
      string,
      { readonly type: 'sdk'; readonly name: string; readonly instance: Server; readonly timeout?: number }
    >
  >;
  readonly strictMcpConfig?: boolean;
  /** Nothing of the person's settings for their terminal counts here. */
  readonly settingSources: readonly string[];
  readonly env: Environment;
  readonly abortController: AbortController;
  readonly pathToClaudeCodeExecutable: string;
}

export interface ClaudePart {
  readonly type: string;
  readonly [field: string]: unknown;
}

interface ClaudeUserMessage {
  readonly type: 'user';
  readonly message: { readonly role: 'user'; readonly content: readonly ClaudePart[] };
  readonly parent_tool_use_id: null;
}

export interface ClaudeSdk {
  query(asked: {
    readonly prompt: string | AsyncIterable<ClaudeUserMessage>;
    readonly options: ClaudeOptions;
  }): AsyncIterable<ClaudeMessage>;
}

/** A message with files, as the SDK takes it. */
export async function* oneMessage(content: readonly ClaudePart[]): AsyncGenerator<ClaudeUserMessage> {
  yield { type: 'user', message: { role: 'user', content }, parent_tool_use_id: null };
}
