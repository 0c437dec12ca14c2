/*
 * Checks the parts of this folder that work without a network: the scripted fake model, the
 * cleaning of titles and the options that `resolveModel` builds. The fake model's functions are
 * called directly with hand-made prompts, and its stream is read part by part. For real models the
 * clients are only built, and no question is sent, so made-up keys are enough.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { withDocument } from '#shared/chat/document-line.ts';
import { cleanTitle, titlePrompt } from './chat-title.ts';
import type { ModelPrompt } from './client-types.ts';
import { answerDeltas, fakeDocumentWrite, fakeScriptedCall, toolCallStream } from './fake-model.ts';
import { resolveModel } from './resolve-model.ts';

const user = (text: string): ModelPrompt[number] => ({ role: 'user', content: [{ type: 'text', text }] });

test('the fake model does what stands in the message, a call for each step', () => {
  assert.deepEqual(answerDeltas(1), ['\n\n## Section 1\n\n']);
  // A section has 120 pieces: its heading, six times 19 words, three points and two table pieces.
  // The second heading is therefore piece 121, well within 400.
  assert.ok(answerDeltas(400).includes('\n\n## Section 2\n\n'));
  const asked = user('x [fake-tools][{"tool":"a","input":1},{"tool":"b","input":2}][/fake-tools]');
  const result = {
    role: 'tool',
    content: [{ type: 'tool-result', toolCallId: '', toolName: '', output: { type: 'text', value: '' } }],
  } as ModelPrompt[number];
  // The number of tool results after the user's message picks the call: none gives `a`, one gives
  // `b`, and two are past the end of the script.
  const calls = [[asked], [asked, result], [asked, result, result]].map(fakeScriptedCall);
  assert.deepEqual(
    calls.map(call => call?.tool),
    ['a', 'b', undefined],
  );
  assert.deepEqual(fakeDocumentWrite([user(withDocument('[fake-write]', 'a.md'))]), { path: 'a.md' });
  assert.equal(fakeDocumentWrite([user('[fake-write]')]), undefined);
});

test('a stop ends the wait before a call', async () => {
  const stop = new AbortController();
  const reader = toolCallStream('a', {}, 'id', 60_000, stop.signal).getReader();
  // Takes the `stream-start` part, which is there from the beginning. The next read is the one
  // that waits for the tool call.
  await reader.read();
  setTimeout(() => stop.abort(), 10);
  await assert.rejects(reader.read(), /Stopped\./);
});

test('titles are what is left without marks and labels', () => {
  const cases: Readonly<Record<string, string | undefined>> = {
    '\nTitle: “Quarterly figures.”': 'Quarterly figures',
    '## **Two words**': 'Two words',
    'Is it true?': 'Is it true?',
    'Done!': 'Done',
    ' "" ': undefined,
  };
  for (const [reply, title] of Object.entries(cases)) assert.equal(cleanTitle(reply), title, reply);
  // The last run of x is the quoted request, cut from 5000 to 2000.
  assert.equal(titlePrompt('x'.repeat(5000), '').match(/x+/g)!.at(-1)!.length, 2000);
});

test('each kind of model gets its effort in the form that it takes', async () => {
  const access = {
    // With 0 pieces `resolveModel` passes over the fake model and builds real clients.
    secrets: async () => ({ openaiApiKey: 'o', anthropicApiKey: 'a' }),
    addresses: {},
    fakeModelDeltas: 0,
  };
  // The adaptive model gets 16,000 tokens for the answer plus 32,000 for `max`, so 48,000. The one
  // with a budget stays at 16,000, as its client adds the 2048 itself.
  const cases: readonly [string, string, object, number | undefined][] = [
    ['claude-sonnet-5-5', 'max', { anthropic: { thinking: { type: 'adaptive' }, effort: 'max' } }, 48_000],
    ['claude-haiku-4-5', 'low', { anthropic: { thinking: { type: 'enabled', budgetTokens: 2048 } } }, 16_000],
  ];
  for (const [model, effort, options, most] of cases) {
    const { providerOptions, maxOutputTokens } = await resolveModel(access, model, effort, 'c');
    assert.deepEqual([providerOptions, maxOutputTokens], [options, most], model);
  }
  const none = { ...access, secrets: async () => ({}) };
  await assert.rejects(resolveModel(none, 'gpt-6-luna', 'low', 'c'), /Add your OpenAI API key/);
  // There is still no key, so this passes only because the ChatGPT sign-in is looked at before the
  // keys.
  const signedIn = { ...none, chatgpt: async () => ({ token: 't', resource: 'https://a' }) };
  assert.equal((await resolveModel(signedIn, 'gpt-6-luna', 'low', 'c')).source, 'openai:chatgpt');
});
