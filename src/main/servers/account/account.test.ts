/*
 * Checks two things: which hosts count as private, and which servers may move to the account, with
 * the connector made of them. Host names go through URL parsing first, as isPrivateHost expects
 * the canonical form that mcpServerScope hands it. The server tests start from one valid entry and
 * change a field at a time, so that a result can be traced to that change.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { McpServerEntry } from '#shared/agent/servers.ts';
import { draftFromLocalServer, mcpServerScope } from './connector-draft.ts';
import { isPrivateHost } from './private-hosts.ts';

test('hosts are private that only this machine or its network reaches', () => {
  const host = (name: string) => new URL(`https://${name}/`).hostname;
  const isPrivate =
    '127.0.0.1 10.1.2.3 100.64.0.1 169.254.1.1 172.31.0.1 192.168.1.1 224.0.0.1 0.0.0.0 [::1] [::] [fd12::1] [fe80::1] [::ffff:127.0.0.1] [::ffff:7f00:1] localhost a.localhost printer nas.local a.internal a.lan a.home.arpa localhost.';
  const isPublic =
    '8.8.8.8 100.63.0.1 172.32.0.1 192.169.0.1 [2001:db8::1] [::ffff:808:808] example.com local.example.com';
  for (const name of isPrivate.split(' ')) assert.equal(isPrivateHost(host(name)), true, name);
  for (const name of isPublic.split(' ')) assert.equal(isPrivateHost(host(name)), false, name);
});

/**
 * Unchanged, this entry passes each check of the scope, so a reason comes from the change alone.
 */
const server = (change: object): McpServerEntry =>
  ({
    id: '1',
    name: 'A',
    enabled: true,
    type: 'http',
    url: 'https://a.example.com/mcp',
    headers: {},
    ...change,
  }) as never;

test('only a public server with one key at most can move to the account, and takes it along', () => {
  const cases: readonly [object, string][] = [
    [{ type: 'stdio' }, 'command'],
    [{ type: 'sse' }, 'sse'],
    [{ url: 'here' }, 'invalid_url'],
    [{ url: 'http://a.example.com' }, 'not_https'],
    [{ url: 'https://me@a.example.com' }, 'credentials'],
    [{ url: 'https://a.local' }, 'private_host'],
    [{ headers: { a: '1', b: '2' } }, 'headers'],
  ];
  for (const [change, reason] of cases)
    assert.deepEqual(mcpServerScope(server(change)), { scope: 'local', reason });
  assert.deepEqual(mcpServerScope(server({ headers: { a: '1' } })), { scope: 'account' });

  const auth = (change: object) => {
    const { authMethod, headerName, apiKey, clientId } = draftFromLocalServer(server(change), 'personal');
    return [authMethod, headerName, apiKey, clientId];
  };
  assert.deepEqual(auth({}), ['none', null, null, null]);
  assert.deepEqual(auth({ headers: { 'X-API-Key': 'key' } }), ['api_key', 'X-API-Key', 'key', null]);
  const bearer = auth({ headers: { Authorization: 'Bearer key' } });
  assert.deepEqual(bearer, ['api_key', 'Authorization: Bearer', 'key', null]);
  assert.deepEqual(auth({ oauth: { clientId: ' me ' } }), ['oauth', null, null, 'me']);
});
