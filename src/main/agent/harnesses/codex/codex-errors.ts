// What a failure of Codex means to the person. It tells them in words only.
import { TurnFailure } from '#main/agent/turns/turn-failure.ts';
import { tr } from '#types/tr.ts';

/**
 * The tests run from top to bottom and the first match decides, so their order is part of the
 * result. Only failures with `canRetry` are marked as worth another try.
 */
export function codexFailure(message: string): TurnFailure {
  const notice = { label: tr('Open Models'), command: 'settings.models' };
  if (/\b40[13]\b|unauthorized|log ?in|sign(?:ed)? in/i.test(message))
    return new TurnFailure(tr('OpenAI doesn’t accept this sign-in. Check it in Settings ▸ Models.'), {
      notice,
    });
  if (/usage limit|rate limit|quota|\b429\b|too many requests/i.test(message))
    return new TurnFailure(tr('Your Codex limit is reached. Try again later.'), { canRetry: true });
  // Stands before the test for 400: "400: context window exceeded" should tell of the long chat,
  // not of a refused request.
  if (/context (?:window|length)|too long/i.test(message))
    return new TurnFailure(tr('This chat has grown too long for Codex. Start a new chat.'));
  // Either a 404 or words about the model are enough.
  if (/model.*(?:not (?:found|supported|exist)|does not exist)|\b404\b/i.test(message))
    return new TurnFailure(tr('Your OpenAI account doesn’t have this model. Choose another one.'), {
      notice,
    });
  if (/\b400\b|invalid_request/i.test(message))
    return new TurnFailure(tr('Codex refused the request. Start a new chat if this goes on.'), {
      canRetry: true,
    });
  // Whatever no pattern knows is taken as passing trouble.
  return new TurnFailure(tr('Codex has a problem. Try again in a moment.'), { canRetry: true });
}
