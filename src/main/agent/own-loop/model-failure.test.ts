/*
 * Runs a table of failures through modelFailure and errorItem, and checks the sentence that the
 * person reads and the offer of another try. Nothing is sent: the errors are built by hand in the
 * shapes that modelFailure looks into.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { KestroUnreachableError } from '#main/accounts/service/backend.ts';
import { errorItem } from '#main/agent/turns/turn-failure.ts';
import { modelFailure } from './model-failure.ts';

test('a failure names its cause, and offers another try where that can help', () => {
  const noCredit = /^Your account with (?:OpenAI|Anthropic) has no credit/;
  // The code sits two causes deep, and the row below wraps this error in lastError as well, so the
  // search has to go through all of these layers.
  const offline = Object.assign(new Error('Cannot connect'), {
    cause: Object.assign(new Error('fetch failed'), { cause: { code: 'ENOTFOUND' } }),
  });
  // The row with "billing" in its address guards the wording that isOutOfCredit looks for: a mere
  // rate limit must not be told as missing credit.
  const cases: readonly (readonly [unknown, RegExp])[] = [
    [{ statusCode: 429, message: 'You exceeded your current quota, please check your plan' }, noCredit],
    [{ statusCode: 429, message: 'Too many', responseBody: '{"code":"insufficient_quota"}' }, noCredit],
    [{ statusCode: 400, message: 'Your credit balance is too low to access the API.' }, noCredit],
    [{ statusCode: 402, message: 'Payment Required' }, noCredit],
    [
      { statusCode: 429, message: 'Rate limit reached. See https://a.com/account/billing' },
      /no more requests/,
    ],
    [{ lastError: offline }, /^Can’t reach the service of GPT/],
    [new Error('terminated'), /connection to GPT.* was lost/],
    [new KestroUnreachableError(), /^Can’t reach kestro/],
  ];
  for (const [error, text] of cases) {
    const { message, canRetry } = errorItem(modelFailure(error, 'gpt-6-luna'));
    assert.match(message, text);
    assert.equal(canRetry, true, message);
  }
});
