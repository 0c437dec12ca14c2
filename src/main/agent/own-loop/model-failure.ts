// What a model service's failure means to the person, in a sentence that says what to do.
import { TurnFailure } from '#main/agent/turns/turn-failure.ts';
import { catalogueModel } from '#shared/models.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

interface ServiceError {
  readonly statusCode?: number;
  readonly responseHeaders?: Readonly<Record<string, string>>;
  readonly message?: string;
  readonly lastError?: unknown;
  readonly cause?: unknown;
}

const openModels = { label: tr('Open Models'), command: 'settings.models' };

/** After several attempts the client hands over the last one's failure. */
const lastOf = (error: unknown): ServiceError =>
  ((error as ServiceError | undefined)?.lastError ?? error ?? {}) as ServiceError;

/** Of the service's answer; nothing where there was none. */
export const statusOf = (error: unknown): number | undefined => lastOf(error).statusCode;

export function modelFailure(error: unknown, model: string): Error {
  if (error instanceof UserFacingError) return error;
  const { statusCode, responseHeaders, message = '' } = lastOf(error);
  const name = catalogueModel(model)?.name ?? model;
  if (statusCode === 401 || statusCode === 403)
    return new TurnFailure(tr('The key for {name} was refused. Check it in Settings ▸ Models.', { name }), {
      notice: openModels,
    });
  if (statusCode === 404)
    return new TurnFailure(tr('{name} isn’t available with your key. Choose another model.', { name }), {
      notice: openModels,
    });
  if (statusCode === 429) return new TurnFailure(limitText(name, responseHeaders), { canRetry: true });
  if (statusCode === 413 || (statusCode === 400 && /too long|too large|context|maximum/i.test(message)))
    return new TurnFailure(tr('This chat has grown too long for {name}. Start a new chat.', { name }));
  if (statusCode === 400)
    return new TurnFailure(tr('{name} refused the request: {reason}', { name, reason: shortened(message) }), {
      canRetry: true,
    });
  if (statusCode !== undefined && statusCode >= 500)
    return new TurnFailure(tr('The service of {name} has a problem. Try again in a moment.', { name }), {
      canRetry: true,
    });
  return new TurnFailure(tr('The connection to {name} was lost. What was done so far is kept.', { name }), {
    canRetry: true,
  });
}

/** Fails for an answer that ended before the model was done, which would else pass for a whole one. */
export function assertWhole(reason: string, model: string): void {
  const name = catalogueModel(model)?.name ?? model;
  if (reason === 'length')
    throw new TurnFailure(tr('The answer of {name} broke off, since it grew too long.', { name }), {
      canRetry: true,
    });
  if (reason === 'tool-calls')
    throw new TurnFailure(tr('The agent stopped after very many steps, before it was done.'), {
      canRetry: true,
    });
  if (reason === 'content-filter')
    throw new TurnFailure(tr('{name} didn’t finish its answer, for reasons of its maker.', { name }));
}

function limitText(name: string, headers: ServiceError['responseHeaders']): string {
  const seconds = Number(headers?.['retry-after']);
  if (!(seconds > 0)) return tr('{name} takes no more requests for now. Try again later.', { name });
  const minutes = Math.ceil(seconds / 60);
  return minutes === 1
    ? tr('{name} takes no more requests for now. Try again in a minute.', { name })
    : tr('{name} takes no more requests for now. Try again in {minutes} minutes.', { name, minutes });
}

const shortened = (text: string) => (text.length > 200 ? `${text.slice(0, 200)}…` : text);
