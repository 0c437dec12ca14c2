// From the id of a model to the client that reaches it, with the options of its provider.
import type { AnthropicLanguageModelOptions } from '@ai-sdk/anthropic';
import type { Secrets } from '#main/accounts/secrets/secrets-store.ts';
import { type Effort, isEffort, modelAccount, tierOf } from '#shared/agent/models.ts';
import type { SignIn } from '#shared/channels/agent/models.ts';
import { ActionableError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type AccountAccess, kestroModel } from './account-model.ts';
import type { ModelClient } from './client-types.ts';
import { fakeModel } from './fake-model.ts';

type Options = Readonly<Record<string, Readonly<Record<string, never>>>>;

export interface ResolvedModel {
  readonly model: ModelClient;
  readonly providerOptions?: Options;
  readonly maxOutputTokens?: number;
  /** Tells conversations apart that only their own service can read in full. */
  readonly source: string;
}

/** Where the services are; tests put a stand-in of their own there. */
export interface ModelAddresses {
  readonly openai?: string;
  readonly anthropic?: string;
}

export interface ModelAccess {
  readonly secrets: () => Promise<Secrets>;
  readonly addresses: ModelAddresses;
  /** There when OpenAI's models run on a ChatGPT sign-in: its access token, and where its models are. */
  readonly chatgpt?: () => Promise<{ readonly token: string; readonly resource: string } | undefined>;
  /** Of the account; fails with what to do when nobody is signed in. */
  readonly account?: () => Promise<AccountAccess>;
  /** How many pieces an answer of the fake model has; 0 without it. */
  readonly fakeModelDeltas: number;
}

/** Of models that think within a budget, in tokens. */
const ANTHROPIC_THINKING: Readonly<Record<Effort, number>> = {
  low: 2048,
  medium: 6000,
  high: 12_000,
  xhigh: 24_000,
  max: 32_000,
};
/** The client adds a thinking budget by itself. */
const answerTokens = 16_000;

/** Fails with what to do when the key is missing that the model needs. `chatId` lets the service find its cache. */
export async function resolveModel(
  access: ModelAccess,
  modelId: string,
  effort: string,
  chatId: string,
): Promise<ResolvedModel> {
  const { secrets, addresses, fakeModelDeltas } = access;
  if (fakeModelDeltas > 0) return { model: fakeModel(fakeModelDeltas), source: 'fake' };
  const provider = modelAccount(modelId);
  if (provider === 'kestro') {
    const { account = () => Promise.reject(new Error('There is no account.')) } = access;
    return {
      model: kestroModel({ tier: tierOf(modelId), effort, chatId, access: account }),
      source: 'kestro',
    };
  }
  if (provider !== 'openai')
    return anthropicModel(modelId, effort, (await secrets()).anthropicApiKey, addresses.anthropic);
  const signIn = await access.chatgpt?.();
  return signIn
    ? openaiModel(modelId, effort, chatId, signIn.token, signIn.resource, 'chatgpt')
    : openaiModel(modelId, effort, chatId, (await secrets()).openaiApiKey, addresses.openai, 'api-key');
}

const openModels = () => ({ label: tr('Open Models'), command: 'settings.models' });

async function openaiModel(
  modelId: string,
  effort: string,
  chatId: string,
  apiKey: string | undefined,
  baseURL: string | undefined,
  signIn: SignIn,
): Promise<ResolvedModel> {
  if (!apiKey) throw new ActionableError(tr('Add your OpenAI API key in Settings ▸ Models.'), openModels());
  const { createOpenAI } = await import('@ai-sdk/openai');
  const options = {
    reasoningEffort: effort,
    reasoningSummary: 'auto',
    store: false,
    promptCacheKey: `kestro-desktop:${chatId}`,
  };
  return {
    model: createOpenAI({ apiKey, ...(baseURL && { baseURL }) }).responses(modelId),
    providerOptions: { openai: options } as unknown as Options,
    source: `openai:${signIn}`,
  };
}

async function anthropicModel(
  modelId: string,
  wanted: string,
  apiKey: string | undefined,
  baseURL: string | undefined,
): Promise<ResolvedModel> {
  if (!apiKey)
    throw new ActionableError(tr('Add your Anthropic API key in Settings ▸ Models.'), openModels());
  const { anthropicModelCapabilities, createAnthropic } = await import('@ai-sdk/anthropic');
  const effort = isEffort(wanted) ? wanted : 'medium';
  const capabilities = anthropicModelCapabilities(modelId)?.endpoints.messages.capabilities;
  const isAdaptive = !capabilities || (capabilities.reasoning as { adaptive?: boolean }).adaptive === true;
  const options: AnthropicLanguageModelOptions = isAdaptive
    ? { thinking: { type: 'adaptive' }, effort }
    : { thinking: { type: 'enabled', budgetTokens: ANTHROPIC_THINKING[effort] } };
  return {
    model: createAnthropic({ apiKey, ...(baseURL && { baseURL }) })(modelId),
    providerOptions: { anthropic: options } as unknown as Options,
    maxOutputTokens: isAdaptive ? answerTokens + ANTHROPIC_THINKING[effort] : answerTokens,
    source: 'anthropic',
  };
}
