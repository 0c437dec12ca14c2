// What a failure of Claude's program means to the person.
import { TurnFailure } from '#main/agent/turns/turn-failure.ts';
import { tr } from '#types/tr.ts';
import type { RateLimit } from './claude-sdk.ts';

/**
 * `as const` keeps the literal types that the date formatting options demand; plain strings
 * wouldn't compile.
 */
const two = { hour: '2-digit', minute: '2-digit' } as const;

/** Begins with a blank; empty when nobody knows. `resetsAt` is in seconds since 1970. */
function resetText(resetsAt: number | undefined, now = new Date()): string {
  // Zero counts as unknown too.
  if (!resetsAt) return '';
  // Dates count in milliseconds: 90 seconds become 90000.
  const reset = new Date(resetsAt * 1000);
  const time = reset.toLocaleTimeString(undefined, two);
  // Compares local calendar days, not hours: at 23:30, a reset at 00:30 is only an hour away but
  // still gets its date.
  if (reset.toDateString() === now.toDateString()) return ` ${tr('It resets at {time}.', { time })}`;
  const date = reset.toLocaleDateString(undefined, { weekday: 'short', day: 'numeric', month: 'short' });
  return ` ${tr('It resets {date} at {time}.', { date, time })}`;
}

/**
 * Returns the failure and leaves throwing to the caller. Codes that the person can settle in the
 * settings carry a `notice` that opens them, and those where another attempt may help carry
 * `canRetry`. `limit` matters for 'rate_limit' alone.
 */
export function claudeFailure(error: string, limit: RateLimit | undefined): TurnFailure {
  const notice = { label: tr('Open Models'), command: 'settings.models' };
  switch (error) {
    case 'authentication_failed':
    case 'oauth_org_not_allowed':
    case 'account_on_hold':
    case 'verification_required':
    case 'cloud_credential_error':
      return new TurnFailure(tr('Claude doesn’t accept this sign-in. Check it in Settings ▸ Models.'), {
        notice,
      });
    case 'billing_error':
      return new TurnFailure(tr('Your Claude account can’t pay for this request. Check its billing.'), {
        notice,
      });
    case 'rate_limit':
      // Without a known reset time the addition is empty, and the first sentence stands alone.
      return new TurnFailure(tr('Your Claude limit is reached.') + resetText(limit?.resetsAt), {
        canRetry: true,
      });
    case 'model_not_found':
      return new TurnFailure(tr('Your Claude account doesn’t have this model. Choose another one.'), {
        notice,
      });
    case 'max_output_tokens':
      // Neither a setting nor a plain retry is offered, because the request itself has to change.
      return new TurnFailure(tr('The answer was too long for Claude. Ask for it in parts.'));
    case 'invalid_request':
      return new TurnFailure(tr('Claude refused the request. Start a new chat if this goes on.'), {
        canRetry: true,
      });
    // Also takes codes that aren't listed above, so an unknown one still gives a message.
    default:
      return new TurnFailure(tr('Claude has a problem. Try again in a moment.'), { canRetry: true });
  }
}
