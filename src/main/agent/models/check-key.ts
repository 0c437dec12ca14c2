// Finds out whether a key works, with one short question.
import { isOutOfCredit, modelFailure, outOfCredit, statusOf } from '#main/agent/own-loop/model-failure.ts';
import { CHEAP_MODEL, type ProviderId, providerNames } from '#shared/agent/models.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { askProvider } from './chat-title.ts';
import type { ModelAccess } from './resolve-model.ts';

/**
 * Fails with a sentence for the person when the provider refuses it or can't be reached. Answers what a good key still
 * lacks.
 */
export async function checkKey(
  access: ModelAccess,
  provider: ProviderId,
  key: string,
): Promise<string | null> {
  const secrets = async () => ({ openaiApiKey: key, anthropicApiKey: key });
  try {
    await askProvider(
      { ...access, secrets, chatgpt: async () => undefined },
      provider,
      'Answer with "OK".',
      'key-check',
    );
    return null;
  } catch (error) {
    if (isOutOfCredit(error)) return outOfCredit(provider);
    const status = statusOf(error);
    if (status === 401 || status === 403)
      throw new UserFacingError(
        tr('This key was refused. Copy it again, from its first to its last letter.'),
      );
    // Whoever is known but has to wait, or lacks this one model, has a key that works.
    if (status !== 429 && status !== 404)
      throw modelFailure(error, CHEAP_MODEL[provider], providerNames[provider]);
    return null;
  }
}
