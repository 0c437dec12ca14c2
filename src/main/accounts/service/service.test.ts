/*
 * Runs the parts that talk to the account's service against a small service of the tests' own,
 * over real requests. All tests share that service, its list of requests in `asked`, and one
 * sign-in file in a temporary folder. A test puts an entry into `service.answers` to change what
 * the service says and deletes it afterwards, since it would otherwise meet the tests that follow.
 * Requests are counted as a difference from an earlier count for the same reason. Sessions made by
 * `newSession` over the same file stand for the application started again.
 */
import assert from 'node:assert/strict';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { SecretsStore } from '#main/accounts/secrets/secrets-store.ts';
import { partStream } from '#main/agent/models/account-model.ts';
import { resolveModel } from '#main/agent/models/resolve-model.ts';
import type { Loadout } from '#shared/agent/models.ts';
import { startAccountService } from '#test-support/agent/account-service.ts';
import { AccountModels } from './account-models.ts';
import { AccountSession } from './account-session.ts';
import { knownServers, serverTargetIn } from './backend.ts';
import { LoadoutSync } from './loadout-sync.ts';
import { MAX_PENDING_UPLOADS, Support, stampDesktopContext } from './support.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-account-'));
const service = await startAccountService();
after(() => {
  service.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * XOR with the same byte undoes itself, so `decrypt` gives back what `encrypt` was given. The
 * bytes on disk still differ from the plain text, which the first test relies on when it looks for
 * the token in the file.
 */
const keyStore = {
  isAvailable: async () => true,
  encrypt: async (plain: string) => Buffer.from(plain).map(byte => byte ^ 0x5a),
  decrypt: async (bytes: Uint8Array) => Buffer.from(bytes.map(byte => byte ^ 0x5a)).toString(),
};
const file = join(folder, 'account.bin');
const target = { kind: 'custom', apiUrl: service.address, webUrl: service.address };
/**
 * `chosen` is laid over `setting` once a server was chosen. The target is worked out anew at each
 * call, so the session sees the new server right after `chooseTarget`.
 */
const newSession = (setting: object = target) => {
  let chosen = {};
  return new AccountSession({
    file: new SecretsStore(file, keyStore),
    target: () => serverTargetIn({ ...setting, ...chosen }),
    servers: () => knownServers(setting).map(({ kind }) => kind),
    chooseTarget: async kind => {
      chosen = { chosen: kind };
    },
    openPage: async address => void fetch(address),
  });
};

test('a sign-in lasts over the end of the application, until the service refuses it', async () => {
  const session = newSession();
  await session.signIn();
  assert.equal(session.authState.bootstrap?.user?.email, 'eve@example.com');
  assert.equal(session.owner, 'u1 o1');
  assert.ok(!readFileSync(file).includes('session-secret'));

  // The stored sign-in belongs to the first web address. A session for another one gets no token
  // from it but leaves the file alone, so that the next session can still load it.
  const elsewhere = newSession({ ...target, webUrl: 'https://other.example.com' });
  await elsewhere.loadSession();
  assert.equal(elsewhere.sessionToken(), undefined);
  assert.ok(existsSync(file));

  const next = newSession();
  await next.loadSession();
  assert.equal(next.sessionToken(), 'session-secret');
  // A 500 says nothing about the sign-in: it only sets `bootstrapFailed`. A 401 is a refusal,
  // which signs out and removes the file.
  service.answers['GET /api/desktop/bootstrap'] = { status: 500 };
  await next.refreshBootstrap();
  assert.deepEqual([next.bootstrapFailed, next.authState.status], [true, 'signed-in']);
  service.answers['GET /api/desktop/bootstrap'] = { status: 401 };
  await next.refreshBootstrap();
  assert.deepEqual([next.authState.status, existsSync(file)], ['signed-out', false]);
  delete service.answers['GET /api/desktop/bootstrap'];
});

test('whoever goes to another server is signed out at the first one', async () => {
  const { apiUrl, webUrl } = target;
  // Both servers have the same API address and differ only in the web address. The first is the
  // target until another is chosen.
  const session = newSession({
    known: { main: { apiUrl, webUrl }, trial: { apiUrl, webUrl: `${webUrl}/trial/` } },
  });
  assert.deepEqual([session.servers, session.target?.kind], [['main', 'trial'], 'main']);
  await session.signIn();
  assert.equal((await session.switchServer('main')).status, 'signed-in');
  assert.equal((await session.switchServer('trial')).status, 'signed-out');
  assert.deepEqual([session.target?.kind, existsSync(file)], ['trial', false]);
  // `switchServer` can settle before the former server has heard of it, so the request is looked
  // for every 20 ms, for about 5 seconds at most.
  const revoked = () => service.asked.some(({ what }) => what === 'POST /api/auth/sign-out');
  for (let waited = 0; !revoked() && waited < 5000; waited += 20) await sleep(20);
  assert.ok(revoked());

  const custom = newSession();
  await custom.signIn();
  assert.equal((await custom.switchServer('trial')).status, 'signed-in');
});

test('an access token serves many requests, and a bad answer doesn’t take it away', async () => {
  const session = newSession();
  await session.signIn();
  const asked = () => service.asked.filter(({ what }) => what === 'GET /auth/me').length;
  const before = asked();
  // With one minute left the token still works but is due for renewal, so the next call asks
  // again. The 403 it meets doesn't cost the token in hand: 'short' is given once more.
  const soon = new Date(Date.now() + 60_000).toISOString();
  service.answers['GET /auth/me'] = {
    status: 200,
    body: { accessToken: 'short', accessTokenExpiresAt: soon },
  };
  assert.equal(await session.backendAccessToken(), 'short');
  service.answers['GET /auth/me'] = { status: 403 };
  assert.equal(await session.backendAccessToken(), 'short');
  delete service.answers['GET /auth/me'];
  assert.equal(await session.backendAccessToken(), 'access-secret');
  await session.backendAccessToken();
  // Four calls made three requests: for 'short', the 403 and 'access-secret'. The fourth call got
  // the token in hand.
  assert.equal(asked() - before, 3);
  // Switching drops the token even when the organization stays the same, so the next call makes
  // the fourth request.
  await session.switchOrganization('o1');
  await session.backendAccessToken();
  assert.equal(asked() - before, 4);

  // One that was asked for as the former organization comes late.
  await session.switchOrganization('o1');
  const late = Promise.withResolvers<void>();
  service.answers['GET /auth/me'] = { status: 200, body: { accessToken: 'former' }, after: late.promise };
  const token = session.backendAccessToken();
  // The held answer may be deleted only once the fifth request has come in. Before that, the
  // request would get the service's ordinary answer.
  while (asked() - before < 5) await sleep(5);
  delete service.answers['GET /auth/me'];
  await session.switchOrganization('o1');
  late.resolve();
  // 'former' was asked for before the switch and is thrown away when it comes; the waiting call
  // gets a current token instead.
  assert.deepEqual([await token, await session.backendAccessToken()], ['access-secret', 'access-secret']);

  await session.signOut();
  assert.equal(await session.backendAccessToken(), undefined);
  await session.signIn();
  // After a fresh sign-in there is no older token to fall back on, so the failure reaches the
  // caller.
  service.answers['GET /auth/me'] = { status: 500 };
  await assert.rejects(session.backendAccessToken(), /Can’t reach kestro/);
  delete service.answers['GET /auth/me'];
});

test('the offered models follow the account, and what was changed here goes there', async () => {
  const session = newSession();
  let agent: Record<string, unknown> = {};
  const settings = {
    get current() {
      return { agent };
    },
    change: async ({ agent: next }: { agent: typeof agent }) => void (agent = next),
  } as never;
  let heard = () => {};
  const own: Loadout = {
    models: [{ id: 'gpt-6-luna', effort: 'low' }],
    defaultModel: 'gpt-6-luna',
    updatedAt: 3,
  };
  const sync = new LoadoutSync({
    session,
    settings,
    providers: {
      get loadout() {
        return (agent.loadout as Loadout | undefined) ?? own;
      },
      onLoadoutEdited(listener) {
        heard = listener;
        return () => {};
      },
      tell: async () => {},
    },
    loginsLookedUp: async () => {},
  });
  after(sync.startLoadoutSync());
  await session.signIn();
  // The sync sets out by itself on signing in and gives the test nothing to wait for, hence the
  // pause.
  await new Promise(soon => setTimeout(soon, 50));
  const offered = () => (agent.loadout as Loadout).defaultModel;
  assert.deepEqual([offered(), agent.loadoutAccount, agent.loadoutDirty], ['kestro-fast', 'u1 o1', false]);

  // An edit made here stays marked as dirty until the service has taken it. The 400 leaves the
  // mark, so the edit can be sent later.
  agent = { ...agent, loadout: own, loadoutDirty: true };
  service.answers['PUT /api/new/model-loadout'] = { status: 400 };
  heard();
  await sync.sendOnce();
  assert.equal(agent.loadoutDirty, true);
  delete service.answers['PUT /api/new/model-loadout'];
  // The account's loadout is newer, 9 against 3, but the unsent edit goes first: it stays in place
  // and loses its mark.
  await sync.syncLoadout({ ...own, defaultModel: 'kestro-fast', updatedAt: 9 });
  assert.deepEqual([offered(), agent.loadoutDirty], ['gpt-6-luna', false]);

  // This unsent edit belongs to another account and must not go to this one, so the account's
  // loadout wins. It names no default, and its single model becomes the default.
  agent = { ...agent, loadoutDirty: true, loadoutAccount: 'somebody else' };
  await sync.syncLoadout({ models: [{ id: 'kestro-smart' }], updatedAt: 1 });
  assert.equal(offered(), 'kestro-smart');
});

test('the models of an account answer in records a line, in whatever pieces they come', async () => {
  const session = newSession();
  await session.signIn();
  const models = new AccountModels(session);
  assert.equal((await models.refreshKestroModels())?.smart.model, 'smart-1');
  const text = service.steps.map(step => JSON.stringify(step)).join('\n\n');
  const bytes = new TextEncoder().encode(text);
  const parts: unknown[] = [];
  // Pieces of seven bytes cut through records and can part the two bytes of “ü” or “ß”, so the
  // reader has to join bytes across pieces before it decodes them.
  const pieces = (async function* () {
    for (let at = 0; at < bytes.length; at += 7) yield bytes.subarray(at, at + 7);
  })();
  for await (const part of partStream(pieces)) parts.push(part);
  assert.deepEqual(parts[2], { type: 'text-delta', id: '1', delta: 'Grüße.' });
  assert.equal(parts.length, 5);

  const { model, source } = await resolveModel(
    {
      secrets: async () => ({}),
      addresses: {},
      fakeModelDeltas: 0,
      account: async () => ({ apiUrl: service.address, token: (await session.backendAccessToken())! }),
    },
    'kestro-fast',
    'low',
    'chat',
  );
  assert.equal(source, 'kestro');
  const { streamText } = await import('ai');
  assert.equal(await streamText({ model, prompt: 'Hello' }).text, 'Grüße.');
  const { body } = service.asked.findLast(({ what }) => what === 'POST /desktop/llm/stream')!;
  assert.equal((body as { tier: string }).tier, 'fast');
});

test('a message whose files didn’t all arrive isn’t written twice', async () => {
  const session = newSession();
  await session.signIn();
  const support = new Support(session, '1');
  const sent: string[] = [];
  let isBroken = true;
  const { fetch } = globalThis;
  // Only the addresses of files are caught. Everything else goes to the real `fetch`, because the
  // session and the ticket need the service.
  globalThis.fetch = async (address, options) => {
    if (!String(address).startsWith('https://files/')) return fetch(address, options);
    if (isBroken && String(address).endsWith('2')) throw new Error('No network');
    sent.push(String(address));
    return new Response();
  };
  const attachments = ['1', '2'].map(attachmentId => ({
    attachmentId,
    uploadUrl: `https://files/${attachmentId}`,
  }));
  service.answers['POST /desktop/support/tickets'] = { status: 200, body: { attachments } };
  const files = ['a.txt', 'b.txt'].map(name => ({ name, bytes: new Uint8Array(3) }));
  const send = () => support.send({ subject: 'Help', message: 'It stopped.', files });
  const tickets = () => service.asked.filter(({ what }) => what === 'POST /desktop/support/tickets').length;
  const before = tickets();
  try {
    await assert.rejects(send(), /not these files: b\.txt/);
    isBroken = false;
    await send();
    // The second `send` brought only b.txt, for the ticket that was there already. With all files
    // arrived that ticket is done with, so the third `send` of the same message writes a new one.
    assert.deepEqual([sent, tickets() - before], [['https://files/1', 'https://files/2'], 1]);
    await send();
    assert.equal(tickets() - before, 2);
  } finally {
    // This has to run after a failure too, or the next test would work with the replaced `fetch`.
    globalThis.fetch = fetch;
    delete service.answers['POST /desktop/support/tickets'];
  }
});

test('what a page says of the application doesn’t count, and bytes go only where the service said', async () => {
  const facts = { appVersion: '1', os: 'x' };
  assert.deepEqual(stampDesktopContext({ a: 1, context: { surface: 'web', page: 'p' } }, facts), {
    a: 1,
    context: { surface: 'desktop', page: 'p', ...facts },
  });
  assert.deepEqual(stampDesktopContext({ context: [] }, facts), {
    context: { surface: 'desktop', ...facts },
  });
  const session = newSession();
  await session.signIn();
  const support = new Support(session, '1');
  const put = async (id: string) => {
    const result = await support.supportPutAttachment(id, new Uint8Array(1));
    return result.ok || result.code;
  };
  support.rememberUpload({ attachmentId: 'plain', uploadUrl: 'http://127.0.0.1:9/' });
  assert.equal(await put('plain'), 'invalid_attachment');
  // Ids 0 to 20 are 21 addresses, one above the limit of 20, so id 0 has to go.
  for (let at = 0; at <= MAX_PENDING_UPLOADS; at++)
    support.rememberUpload({ attachmentId: `${at}`, uploadUrl: 'https://127.0.0.1:9/' });
  // Id 1 is still registered and fails on the network. A failed upload keeps its place, so the
  // second try ends the same way and not as an unknown id.
  assert.deepEqual(
    [await put('0'), await put('1'), await put('1')],
    ['invalid_attachment', 'upload_network', 'upload_network'],
  );
  await support.send({ subject: 's', message: 'm', files: [] });
  const { body } = service.asked.findLast(({ what }) => what === 'POST /desktop/support/tickets')!;
  assert.equal((body as { context: { surface: string } }).context.surface, 'desktop');
});
