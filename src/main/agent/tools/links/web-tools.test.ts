import assert from 'node:assert/strict';
import { test } from 'node:test';
import { researchOf } from '#main/accounts/service/research.ts';
import { startAccountService } from '#test-support/agent/account-service.ts';
import { webTools } from './web-tools.ts';

test('an address that the model made up is opened when the person agrees, and asked about once for each host', async () => {
  const asked: string[] = [];
  const approve = async (_: string, input: unknown, question?: string) => {
    asked.push(`${question} ${JSON.stringify(input)}`);
    return false;
  };
  const isGivenAddress = (address: string) => address === 'ftp://given.invalid/';
  const [read] = webTools({ signal: new AbortController().signal, approve, isGivenAddress });
  const urls = [
    'https://example.invalid/?q=secret',
    'https://example.invalid/?q=more',
    'ftp://given.invalid/',
  ];
  const { content } = await read!.handler({ urls }, {});
  const text = content[0]?.type === 'text' ? content[0].text : '';
  assert.equal(text.match(/did not allow/g)?.length, 2);
  assert.match(text, /ftp:\/\/given\.invalid\/: only http/);
  assert.equal(asked.length, 1);
  assert.match(asked[0]!, /on example\.invalid .*\?q=secret/);
});

test('the account’s service searches the web, and says why when it doesn’t', async t => {
  const service = await startAccountService();
  t.after(() => service.close());
  const target = { kind: 'custom', apiUrl: service.address, webUrl: service.address };
  let token: string | undefined = 'access';
  const research = researchOf({ target, backendAccessToken: async () => token });
  const { signal } = new AbortController();
  const [search] = webTools({ signal, research });
  const ask = async (input: Record<string, unknown>) => {
    const { content, isError = false } = await search!.handler(input, {});
    return [content[0]?.type === 'text' && content[0].text, isError];
  };
  const what = 'POST /desktop/web/search';
  service.answers[what] = { status: 200, body: { results: [{ title: 'One' }] } };
  assert.deepEqual(await ask({ query: 'x' }), ['{"results":[{"title":"One"}]}', false]);
  assert.deepEqual(service.asked.at(-1), { what, body: { query: 'x', maxResults: 5 } });
  service.answers[what] = { status: 429, body: { error: 'Too many questions.' } };
  assert.deepEqual(await ask({ query: 'x' }), ['Too many questions.', true]);
  token = undefined;
  assert.deepEqual(await ask({ query: 'x' }), ['Sign in to kestro for web research.', true]);
  assert.deepEqual(
    webTools({ signal }).map(({ name }) => name),
    ['web_fetch'],
  );
});
