import assert from 'node:assert/strict';
import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { SecretsStore } from '#main/accounts/secrets/secrets-store.ts';
import { type McpServerStatus, SECRET_MASK, type ServerInput } from '#shared/agent/servers.ts';
import type { KeyStore } from '#shell/shell.ts';
import { startToolService } from '#test-support/agent/tool-server.ts';
import { inTime, listTransportTools, transportFor } from './connections/transports.ts';
import { explainMcpError } from './explain-mcp-error.ts';
import { McpServers } from './mcp-servers.ts';
import { explainSignInError } from './oauth/explain-sign-in-error.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-servers-'));
after(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));

/**
 * Flips bits with a fixed value, so the same step undoes itself: "A" is 0x41, is stored as 0x1b
 * and comes back as 0x41. That is enough for the tests to see that a secret isn't readable in a
 * file.
 */
const keyStore: KeyStore = {
  isAvailable: async () => true,
  encrypt: async plain => Buffer.from(plain).map(byte => byte ^ 0x5a),
  decrypt: async bytes => Buffer.from(bytes.map(byte => byte ^ 0x5a)).toString(),
};

/**
 * Numbers the folders, so that each test starts with empty ones. A caller who passes `place` gets
 * that folder, and the count stays.
 */
let rooms = 0;

/** `answer` is the place of the button that is pressed when a program is to be allowed. */
function serversIn(place = join(folder, String(++rooms)), answer = { pressed: 1, asked: [] as string[] }) {
  const host = {
    secrets: new SecretsStore(join(place, 'secrets.bin'), keyStore),
    keyStore,
    dataFolder: place,
    testing: true,
    confirmExternal: async () => true,
    hasAccount: () => false,
    dropped: () => {},
    changed: () => {},
    dialogs: {
      // Notes the text that was shown and presses the set button. `answer` is read at each call,
      // so a test can change `pressed` between two saves.
      async message(_: unknown, { detail = '' }: { readonly detail?: string }) {
        answer.asked.push(detail);
        return answer.pressed;
      },
    },
  };
  return { servers: new McpServers(host), place, answer };
}

const program = join(import.meta.dirname, '../../../test-support/agent/tool-server.ts');
/**
 * Has no `env`, as each test adds its own.
 */
const local = {
  name: 'Notes',
  type: 'stdio',
  enabled: true,
  command: process.execPath,
  args: [program],
} as const;
/**
 * `more` is spread last, so it can replace a field, such as the empty headers, or add one, such as
 * `oauth`.
 */
const remote = (url: string, more = {}): ServerInput => ({
  name: 'Remote',
  type: 'http',
  enabled: true,
  url,
  headers: {},
  ...more,
});
/**
 * A status without tools gives its state as the only item, so a failed comparison shows what the
 * server was in instead.
 */
const toolsOf = (status: McpServerStatus) =>
  'tools' in status ? status.tools.map(({ name }) => name) : [status.state];

test('secrets rest apart from the list, pages get masks, and a mask stands for the kept value', async () => {
  const { servers, place } = serversIn();
  const saved = await servers.saveMcpServer(remote('http://127.0.0.1:9/', { headers: { Key: 'sesame' } }));
  const file = join(place, 'mcp-servers.json');
  assert.equal(statSync(file).mode & 0o777, 0o600);
  assert.ok(!readFileSync(file, 'utf8').includes('sesame'));
  const [{ server }] = await servers.listed();
  assert.deepEqual(server, { ...saved, headers: { Key: SECRET_MASK } });

  // Saves what a page would send back: the mask in place of the value. A fresh instance over the
  // same folder must then find "sesame" again, and the name turned into "My-new-server".
  await servers.saveMcpServer({ ...server, name: 'My néw server!' });
  const again = (await serversIn(place).servers.listMcpServers())[0]!;
  assert.equal(again.name, 'My-new-server');
  assert.deepEqual('headers' in again && again.headers, { Key: 'sesame' });
  // No value was kept for a header called "Other", so its mask stands for nothing and is refused.
  await assert.rejects(
    servers.saveMcpServer({ ...server, headers: { Other: SECRET_MASK } }),
    /Enter the value of "Other" again\./,
  );

  // Plays the person who types a secret into the file. The text has to match the way the list is
  // written, with an empty value for the header; otherwise nothing is replaced and the last check
  // would hold by itself.
  writeFileSync(file, readFileSync(file, 'utf8').replace('"Key": ""', '"Key": "typed"'));
  const typed = serversIn(place).servers;
  // Reading is what moves the typed secret out of the file.
  assert.ok(await typed.listMcpServers());
  assert.ok(!readFileSync(file, 'utf8').includes('typed'));
});

test('what can’t be kept says why', async () => {
  const { servers } = serversIn();
  await servers.saveMcpServer(remote('http://127.0.0.1:9/'));
  // Most of the bad inputs that are complete carry another name than the saved "Remote", because
  // the name is checked before the connection and would hide the problem meant here. The inputs
  // are `unknown`, since the last two aren't servers at all.
  const cases: readonly [unknown, RegExp][] = [
    [remote('http://127.0.0.1:9/'), /There is a server of this name/],
    [{ ...remote('here'), name: 'a' }, /^Enter a full URL, like https:/],
    [{ ...remote('ftp://a.b/'), name: 'a' }, /Use an http\(s\) URL/],
    [{ ...local, env: {}, command: ' ' }, /Enter the command to run/],
    [{ ...local, env: {}, name: '??' }, /name with letters/],
    [
      { ...remote('https://a.b/', { oauth: { clientSecret: SECRET_MASK } }), name: 'a' },
      /client secret again/,
    ],
    [{ type: 'pipe' }, /Invalid MCP transport/],
    [null, /Invalid MCP configuration/],
  ];
  for (const [input, message] of cases) await assert.rejects(servers.saveMcpServer(input), { message });
  // Just the server saved at the start is there: no refused input got into the list.
  assert.equal((await servers.listMcpServers()).length, 1);
});

test('a program is allowed by the person, and asked about again when a variable changes', async () => {
  const { servers, answer } = serversIn();
  // Button 0 declines, so the save fails and the list stays empty.
  answer.pressed = 0;
  const input = { ...local, env: { TOKEN: 'sesame' } };
  await assert.rejects(servers.saveMcpServer(input), /cancelled/);
  assert.deepEqual(await servers.listMcpServers(), []);
  answer.pressed = 1;
  const { id } = await servers.saveMcpServer(input);
  // The first question is the one that was declined. It names the variable but doesn't show its
  // value.
  assert.ok(answer.asked[0]!.includes('TOKEN') && !answer.asked[0]!.includes('sesame'));
  // The count stays at 2, one for the declined save and one for the allowed: a new name and a
  // masked, unchanged value ask nothing. The added variable below makes it 3.
  await servers.saveMcpServer({ ...input, id, name: 'Other', env: { TOKEN: SECRET_MASK } });
  assert.equal(answer.asked.length, 2);
  await servers.saveMcpServer({ ...input, id, env: { TOKEN: SECRET_MASK, NODE_OPTIONS: '--require x' } });
  assert.equal(answer.asked.length, 3);
});

test('tools are listed over all three ways, and who can’t be reached says so', async () => {
  const service = await startToolService();
  after(() => service.close());
  const { servers } = serversIn();
  const inputs: readonly ServerInput[] = [
    { ...local, env: {} },
    remote(`${service.address}/mcp`),
    { ...remote(`${service.address}/sse`), name: 'Events', type: 'sse' } as ServerInput,
  ];
  for (const input of inputs) {
    const { id } = await servers.saveMcpServer(input);
    // Compares names and their order, so a tool added to the test service has to be added here
    // too.
    assert.deepEqual(toolsOf(await servers.testMcpServer(id)), ['echo', 'picture', 'flood', 'refuse']);
  }

  // Each case fails at another point: a program that isn't there, one that exits straight away, an
  // address without an MCP server, and a port where nothing is expected to listen.
  const failures: readonly [ServerInput, RegExp][] = [
    [{ ...local, name: 'A', env: {}, command: 'no-such-program' }, /“no-such-program” can’t be started/],
    [{ ...local, name: 'B', env: {}, args: ['-e', '0'] }, /ended at once/],
    [{ ...remote(`${service.address}/nothing`), name: 'C' }, /No MCP server answers/],
    [{ ...remote('http://127.0.0.1:9/'), name: 'D' }, /couldn’t be reached/],
  ];
  for (const [input, message] of failures) {
    const status = await servers.testMcpServer((await servers.saveMcpServer(input)).id);
    // A status other than 'error' becomes an empty text, which none of the patterns match.
    assert.match(status.state === 'error' ? status.message : '', message);
  }
  // Calls the transport functions directly to pass short limits, 200 and 10 milliseconds, instead
  // of waiting out the usual one.
  const slow = transportFor({ ...remote(`${service.address}/slow`), id: 'slow' } as never, fetch);
  await assert.rejects(listTransportTools(slow, 200), /did not answer in time/);
  await assert.rejects(inTime(new Promise(() => {}), 10), /did not answer in time/);
});

test('a sign-in is made in the browser, renewed, and taken back', async () => {
  const service = await startToolService({ signsIn: true });
  after(() => service.close());
  const { servers, place } = serversIn();
  const { id } = await servers.saveMcpServer(remote(`${service.address}/mcp`));
  // The entry was saved without `oauth`, so it's the server's own refusal that leads to this
  // message.
  const asked = await servers.testMcpServer(id);
  assert.match('message' in asked ? asked.message : '', /asks you to sign in/);
  await servers.signIn(id);
  // `signIn` has already left a status with the tools. The count tells success from failure, as
  // `toolsOf` gives one item for a status without tools.
  assert.equal(toolsOf(servers.checks.mcpServerStatus(id)).length, 4);
  assert.ok(!readFileSync(join(place, 'server-sign-ins.bin')).includes('access_token'));

  // After this the tools still come, through a renewed token. After `expire(false)` renewal no
  // longer helps, and the message says that the sign-in expired.
  service.expire();
  assert.equal(toolsOf(await servers.testMcpServer(id)).length, 4);
  service.expire(false);
  const expired = await servers.testMcpServer(id);
  assert.match('message' in expired ? expired.message : '', /expired\. Sign in again/);

  assert.equal((await servers.signOutMcpServer(id)).state, 'needs-auth');
  await servers.signIn(id);
  await servers.deleteMcpServer(id);
  const revoked = ['revoke refresh_token', 'revoke access_token'];
  // Renewals are left out, so the comparison doesn't depend on how many there were.
  const renewed = service.signIns.filter(step => step !== 'renew');
  // There is one 'register' for two sign-ins, because signing out keeps the client. Signing out
  // and deleting each take back the refresh token first, then the access token.
  assert.deepEqual(renewed, ['register', 'authorize', ...revoked, 'authorize', ...revoked]);
});

test('a failed sign-in is told in a sentence', () => {
  // Builds an error with the `errorCode` property that the explanation looks at. The first case
  // needs its text too, as that tells of the missing registration.
  const oauth = (errorCode: string, text = '') => Object.assign(new Error(text), { errorCode });
  const cases: readonly [Error, RegExp][] = [
    [oauth('server_error', 'does not support dynamic client registration'), /doesn’t let apps register/],
    [oauth('invalid_client'), /client ID or secret/],
    [oauth('invalid_scope'), /requested scopes/],
    [oauth('access_denied'), /refused the sign-in/],
    [new TypeError('fetch failed'), /couldn’t be reached/],
    [Object.assign(new Error('x'), { code: 404 }), /doesn’t offer an OAuth sign-in/],
    [new Error('x'), /didn’t complete/],
  ];
  for (const [error, message] of cases) assert.match(explainSignInError(error).message, message);
  // An error that fits no known kind still gets a sentence.
  assert.match(explainMcpError(new Error('odd')).message, /doesn’t answer as an MCP server/);
});
