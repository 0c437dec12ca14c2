// Finds out whether a key works, with one short question.
import { modelFailure } from '#main/agent/own-loop/model-failure.ts';
import { CHEAP_MODEL, type ProviderId } from '#shared/models.ts';
import { askProvider } from './chat-title.ts';
import type { ModelAccess } from './resolve-model.ts';

/** Fails with a sentence for the person when the provider refuses it or can't be reached. */
export async function checkKey(access: ModelAccess, provider: ProviderId, key: string): Promise<void> {
  const secrets = async () => ({ openaiApiKey: key, anthropicApiKey: key });
  try {
    await askProvider(
      { ...access, secrets, chatgpt: async () => undefined },
      provider,
      'Answer with "OK".',
      'key-check',
    );
  } catch (error) {
    throw modelFailure(error, CHEAP_MODEL[provider]);
  }
}
