// The interface that all model clients share, as the installed ones have it.
import type { OpenAIProvider } from '@ai-sdk/openai';

export type ModelClient = ReturnType<OpenAIProvider['responses']>;
export type ModelCall = Parameters<ModelClient['doStream']>[0];
export type ModelPrompt = ModelCall['prompt'];
export type ModelPart =
  Awaited<ReturnType<ModelClient['doStream']>>['stream'] extends ReadableStream<infer Part> ? Part : never;
export type ModelUsage = Extract<ModelPart, { type: 'finish' }>['usage'];
