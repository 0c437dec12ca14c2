/*
 * Exercises the secrets store, the reading of preferences, the request helpers and the ChatGPT
 * sign-in, using real files in a temporary folder and a real HTTP server on the loopback address.
 * The tests share that folder and one key store, whose availability hangs on a variable. The first
 * test switches it off and has to switch it on again, since the sign-in test saves its tokens
 * through the same key store. The folder is removed after the last test.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { after, test } from 'node:test';
import type { KeyStore } from '#shell/shell.ts';
import { Chatgpt, type ChatgptService, chatgptServiceIn } from './providers/chatgpt.ts';
import { prefs } from './providers/preferences.ts';
import { sendTwiceIfNotSent, untilAborted, withDeadline } from './requests/requests.ts';
import { SecretsStore } from './secrets/secrets-store.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-accounts-'));
after(() => rmSync(folder, { recursive: true, force: true }));

/**
 * Looked up at each call, so a change also reaches stores that were created earlier.
 */
let hasKeyStore = true;
const keyStore: KeyStore = {
  isAvailable: async () => hasKeyStore,
  // XOR with a fixed byte undoes itself: 0x6f becomes 0x35 and then 0x6f again. That is enough to
  // show whether clear text reached the file.
  encrypt: async plain => Buffer.from(plain).map(byte => byte ^ 0x5a),
  decrypt: async bytes => {
    if (!hasKeyStore) throw new Error('locked');
    return Buffer.from(bytes.map(byte => byte ^ 0x5a)).toString();
  },
};

test('secrets are encrypted where that is possible, and never written over unread', async () => {
  const file = join(folder, 'secrets.bin');
  const store = new SecretsStore(file, keyStore);
  // Both updates start without waiting for each other, and both keys have to survive. If each read
  // the file before the other had written, the last one would drop the first one's key.
  await Promise.all([
    store.updateSecrets({ openaiApiKey: 'one' }),
    store.updateSecrets({ anthropicApiKey: 'two' }),
  ]);
  assert.equal(readFileSync(file).includes('one'), false);
  // The mask keeps the permission bits alone: the owner may read and write, and nobody else may do
  // either.
  assert.equal(statSync(file).mode & 0o777, 0o600);
  await store.updateSecrets({ openaiApiKey: undefined });
  // A new store has nothing in memory, so this checks what is on disk. The strict comparison would
  // also notice a key left behind with an undefined value.
  assert.deepEqual(await new SecretsStore(file, keyStore).readSecrets(), { anthropicApiKey: 'two' });

  hasKeyStore = false;
  // A fresh store has to decrypt the file and can't. An update must then fail and leave the bytes
  // alone, or the unread key would be lost, while peeking gives an empty object instead of an
  // error.
  const locked = new SecretsStore(file, keyStore);
  const before = readFileSync(file);
  await assert.rejects(locked.updateSecrets({ openaiApiKey: 'new' }), /can’t be read/);
  assert.deepEqual(readFileSync(file), before);
  assert.deepEqual(await locked.peekSecrets(), {});
  hasKeyStore = true;
  // The same store reads again once the key store is back, so it must not hold on to the earlier
  // failure.
  assert.deepEqual(await locked.readSecrets(), { anthropicApiKey: 'two' });

  // A file of plain JSON can still be updated, and the rewrite must leave none of its clear text.
  writeFileSync(file, '{"openaiApiKey":"plain"}');
  const once = new SecretsStore(file, keyStore);
  await once.updateSecrets({ anthropicApiKey: 'two' });
  assert.equal(readFileSync(file).includes('plain'), false);
});

test('preferences are read field by field', () => {
  const read = (agent: Record<string, unknown>) => prefs({ current: { agent } } as never);
  // Numbers are rounded and held between 1 and 8: 0 gives 1, 12 gives 8 and 2.6 gives 3. Text and
  // a missing value fall back to 3.
  const cases: readonly [unknown, number][] = [
    [0, 1],
    [12, 8],
    [2.6, 3],
    ['5', 3],
    [undefined, 3],
  ];
  for (const [maxConcurrent, most] of cases) assert.equal(read({ maxConcurrent }).maxConcurrent, most);
  assert.equal(read({ defaultModel: 'unknown', defaultEffort: 'odd' }).defaultModel, 'claude-sonnet-5-5');
  // One value that doesn't suit its provider is dropped without taking its neighbour along.
  assert.deepEqual(read({ auth: { openai: 'chatgpt', claude: 'chatgpt' } }).auth, { openai: 'chatgpt' });
});

test('requests end with their deadline or a stop, and go twice only when that is safe', async () => {
  const late = withDeadline(undefined, 20);
  await new Promise(ended => late.signal.addEventListener('abort', ended));
  assert.match(late.signal.reason.message, /No answer within 20 ms\./);
  assert.equal(late.timedOut(), true);
  // A signal that has already ended counts as a stop, not as a timeout, though a deadline was set
  // too.
  const stopped = withDeadline(AbortSignal.abort(new Error('Stop')), 1000);
  assert.equal(stopped.signal.aborted, true);
  assert.equal(stopped.timedOut(), false);
  stopped.release();
  await assert.rejects(untilAborted(new Promise(() => {}), AbortSignal.timeout(10)));

  // Fails each time in the shape of a failed fetch, with the code in the cause, and tells how
  // often it was sent.
  const attempts = async (code: string, idempotent: boolean) => {
    let count = 0;
    const send = async () => {
      count += 1;
      throw Object.assign(new TypeError('fetch failed'), { cause: { code } });
    };
    await assert.rejects(sendTwiceIfNotSent(send, undefined, { idempotent, delayMs: 1 }));
    return count;
  };
  // A refused connection never reached the server, so even a request that must not be repeated
  // goes twice. After a reset the server may have acted already, so only the idempotent one does.
  assert.deepEqual(
    await Promise.all([
      attempts('ECONNREFUSED', false),
      attempts('ECONNRESET', false),
      attempts('ECONNRESET', true),
    ]),
    [2, 1, 2],
  );
});

test('a ChatGPT sign-in takes one answer with its own state, and refreshes once for all who ask', async () => {
  const asked: URLSearchParams[] = [];
  const claims = Buffer.from('{"email":"ann@example.com"}').toString('base64url');
  // The first token runs out in ten seconds, soon enough to be refreshed at its first use. The
  // second answer brings no refresh token, so r1 has to be kept.
  const answers = [
    { access_token: 'short', refresh_token: 'r1', expires_in: 10, id_token: `x.${claims}.x`, scope: 'a b' },
    { access_token: 'long' },
  ];
  const server = createServer(async (request, response) => {
    // Recorded before the answer is picked, so the first request gets answers[0].
    asked.push(new URLSearchParams(await text(request)));
    response.end(JSON.stringify(answers[asked.length - 1]));
  });
  await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening));
  after(() => server.close());
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const service: ChatgptService = {
    authorizeUrl: `${address}/authorize`,
    tokenUrl: `${address}/token`,
    resource: `${address}/v1`,
    clientId: 'kestro',
    scope: 'openid',
  };
  const pages: number[] = [];
  /** As a browser does once the person agreed; somebody else comes first. */
  const openPage = async (page: string) => {
    const { searchParams } = new URL(page);
    const back = searchParams.get('redirect_uri')!;
    // An answer with a foreign state gets 404 and must not use up the sign-in, since the right one
    // follows.
    const forged = await fetch(`${back}?code=evil&state=other`);
    const answer = await fetch(`${back}?code=good&state=${searchParams.get('state')}`);
    pages.push(forged.status, answer.status);
  };
  const store = new SecretsStore(join(folder, 'chatgpt.bin'), keyStore);
  const chatgpt = new Chatgpt(store, () => service, openPage);
  await assert.rejects(chatgpt.accessToken(), /Sign in with ChatGPT/);
  await chatgpt.signIn();
  assert.deepEqual(pages, [404, 200]);
  assert.equal(asked[0]!.get('code'), 'good');
  // Two callers at once share one refresh: with the exchange of the code that makes two requests
  // in all.
  assert.deepEqual(await Promise.all([chatgpt.accessToken(), chatgpt.accessToken()]), ['long', 'long']);
  assert.equal(asked.length, 2);
  const { chatgpt: kept } = await store.readSecrets();
  assert.deepEqual([kept?.refreshToken, kept?.email, kept?.scopes], ['r1', 'ann@example.com', ['a', 'b']]);
  await chatgpt.signOut();
  assert.deepEqual(await store.readSecrets(), {});
});

test('a sign-in service is known only by safe addresses', () => {
  const service = {
    authorizeUrl: 'https://a/x',
    tokenUrl: 'https://a/y',
    resource: 'https://a/z',
    clientId: 'k',
  };
  assert.ok(chatgptServiceIn(service));
  // One plain http address is enough to refuse the whole service.
  assert.equal(chatgptServiceIn({ ...service, tokenUrl: 'http://a/y' }), undefined);
  assert.equal(chatgptServiceIn(undefined), undefined);
});
