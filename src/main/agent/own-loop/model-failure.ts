// What a model service's failure means to the person, in a sentence that says what to do.
import { TurnFailure } from '#main/agent/turns/turn-failure.ts';
import { catalogueModel, modelAccount, type ProviderId, providerNames } from '#shared/agent/models.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

interface ServiceError {
  readonly statusCode?: number;
  readonly responseHeaders?: Readonly<Record<string, string>>;
  readonly message?: string;
  readonly responseBody?: string;
  readonly code?: unknown;
  readonly lastError?: unknown;
  readonly cause?: unknown;
}

const openModels = { label: tr('Open Models'), command: 'settings.models' };

/** After several attempts the client hands over the last one's failure. */
const lastOf = (error: unknown): ServiceError =>
  ((error as ServiceError | undefined)?.lastError ?? error ?? {}) as ServiceError;

/** Of the service's answer; nothing where there was none. */
export const statusOf = (error: unknown): number | undefined => lastOf(error).statusCode;

/** Services say so with several statuses; some refuse who asks too often with nearly the same words. */
export function isOutOfCredit(error: unknown): boolean {
  const { statusCode, message, responseBody } = lastOf(error);
  return (
    statusCode === 402 ||
    /insufficient_quota|exceeded your current quota|credit balance/i.test(`${message} ${responseBody}`)
  );
}

export const outOfCredit = (provider: ProviderId): string =>
  tr('Your account with {maker} has no credit. Add some on its website.', { maker: providerNames[provider] });

const unreachable = /^(?:ENOTFOUND|EAI_AGAIN|ECONNREFUSED|ENETUNREACH|EHOSTUNREACH|UND_ERR_CONNECT_TIMEOUT)$/;

/** No request went out; what breaks off later has other causes. */
function isUnreachable(error: unknown): boolean {
  for (let each = lastOf(error); each; each = each.cause as ServiceError)
    if (unreachable.test(String(each.code))) return true;
  return false;
}

/** The service takes less of the talk at once. */
export function isTooLong(error: unknown): boolean {
  const { statusCode, message = '' } = lastOf(error);
  return statusCode === 413 || (statusCode === 400 && /too long|too large|context|maximum/i.test(message));
}

/** `name` is what the person knows: while connecting, nobody has chosen a model. */
export function modelFailure(
  error: unknown,
  model: string,
  name = catalogueModel(model)?.name ?? model,
): Error {
  if (error instanceof UserFacingError) return error;
  const { statusCode, responseHeaders, message = '' } = lastOf(error);
  if (isOutOfCredit(error))
    return new TurnFailure(outOfCredit(modelAccount(model)), { canRetry: true, notice: openModels });
  if (statusCode === 401 || statusCode === 403)
    return new TurnFailure(tr('The key for {name} was refused. Check it in Settings ▸ Models.', { name }), {
      canRetry: true,
      notice: openModels,
    });
  if (statusCode === 404)
    return new TurnFailure(tr('{name} isn’t available with your key. Choose another model.', { name }), {
      canRetry: true,
      notice: openModels,
    });
  if (statusCode === 429) return new TurnFailure(limitText(name, responseHeaders), { canRetry: true });
  if (isTooLong(error))
    return new TurnFailure(tr('This chat has grown too long for {name}. Start a new chat.', { name }));
  if (statusCode === 400)
    return new TurnFailure(tr('{name} refused the request: {reason}', { name, reason: shortened(message) }), {
      canRetry: true,
    });
  if (statusCode !== undefined && statusCode >= 500)
    return new TurnFailure(tr('The service of {name} has a problem. Try again in a moment.', { name }), {
      canRetry: true,
    });
  if (isUnreachable(error))
    return new TurnFailure(
      tr('Can’t reach the service of {name}. Check your internet connection.', { name }),
      { canRetry: true },
    );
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
