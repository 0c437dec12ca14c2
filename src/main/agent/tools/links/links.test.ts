import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pageText } from './fetch-page.ts';
import { boundedBody, followLink, type Hop, type LinkHost } from './follow-link.ts';
import { nameFor, safeName } from './linked-names.ts';
import { isPublicAddress } from './public-address.ts';

test('private, mapped and special addresses are none of the public internet', () => {
  const inside =
    '10.1.2.3 127.0.0.1 169.254.169.254 172.31.0.1 192.168.1.1 0.0.0.0 100.64.0.1 ::1 :: fe80::1 fd00::1 ::ffff:127.0.0.1 ::ffff:0:127.0.0.1 ::ffff:7f00:1 [::1] 64:ff9b::7f00:1 2002:7f00:1:: example.com';
  for (const address of inside.split(' ')) assert.equal(isPublicAddress(address), false, address);
  for (const address of ['93.184.216.34', '172.32.0.1', '2606:2800:220:1::1', '::ffff:93.184.216.34'])
    assert.equal(isPublicAddress(address), true, address);
});

/** Names and answers of a network that isn't there. */
function network(names: Readonly<Record<string, readonly string[]>>, hops: Readonly<Record<string, Hop>>) {
  const asked: string[] = [];
  const host: LinkHost = {
    resolve: async name => names[name] ?? [],
    hop: async url => {
      asked.push(url.href);
      return hops[url.href]!;
    },
  };
  return { host, asked };
}

test('a link leads to public hosts only, whatever it redirects to', async () => {
  const answer = { bytes: new Uint8Array([1]), mimeType: 'text/plain' };
  const names = {
    'a.com': ['93.184.216.34'],
    'mixed.com': ['93.184.216.34', '10.0.0.1'],
    'in.com': ['10.0.0.1'],
  };
  const hops = {
    'https://a.com/ok': { answer },
    'https://a.com/on': { location: '/ok' },
    'https://a.com/in': { location: 'https://in.com/' },
    'https://a.com/down': { location: 'http://a.com/ok' },
    'https://a.com/loop': { location: '/loop' },
    'https://a.com/bad': { location: 'https://' },
  };
  const { host, asked } = network(names, hops);
  const { signal } = new AbortController();
  assert.equal(await followLink('https://a.com/on', signal, host), answer);
  const refused: Readonly<Record<string, RegExp>> = {
    nonsense: /Not a valid link/,
    'http://a.com/ok': /Only https/,
    'https://me:you@a.com/ok': /credentials/,
    'https://none.com/': /could not be resolved/,
    'https://mixed.com/': /private network/,
    'https://127.0.0.1/': /private network/,
    'https://[::1]/': /private network/,
    'https://a.com/in': /in\.com is on a private network/,
    'https://a.com/down': /Only https/,
    'https://a.com/loop': /too often/,
    'https://a.com/bad': /invalid address/,
  };
  for (const [link, message] of Object.entries(refused))
    await assert.rejects(followLink(link, signal, host), message, link);
  assert.ok(asked.every(url => url.startsWith('https://a.com/')));
});

test('a server that the person added may lie on their own network, and leads nowhere else there', async () => {
  const answer = { bytes: new Uint8Array([1]), mimeType: 'text/plain' };
  const hops = {
    'http://tools.lan/ok': { answer },
    'http://tools.lan/in': { location: 'https://in.com/' },
  };
  const { host } = network({ 'tools.lan': ['10.0.0.2'], 'in.com': ['10.0.0.1'] }, hops);
  const { signal } = new AbortController();
  const trusted = new Set(['http://tools.lan']);
  assert.equal(await followLink('http://tools.lan/ok', signal, host, trusted), answer);
  await assert.rejects(followLink('http://tools.lan/in', signal, host, trusted), /private network/);
});

test('a body that is too large ends where that is known', async () => {
  let read = 0;
  const body = async function* () {
    for (;;) {
      read++;
      yield new Uint8Array(10);
    }
  };
  await assert.rejects(boundedBody(body(), 1000, 25), /larger than/);
  assert.equal(read, 0);
  await assert.rejects(boundedBody(body(), 0, 25), /larger than/);
  assert.equal(read, 3);
});

test('names from elsewhere become names that every disk takes', () => {
  const names: Readonly<Record<string, string>> = {
    'Résumé.pdf': 'Re-sume.pdf',
    '../../etc/passwd': 'etc-passwd',
    '***': 'file',
    [`${'a'.repeat(100)}.pdf`]: `${'a'.repeat(76)}.pdf`,
    'x.notanextension': 'x.notanextension',
  };
  for (const [name, safe] of Object.entries(names)) assert.equal(safeName(name), safe);
  const now = new Date('2026-01-05T14:30:00Z');
  const pdf = { mimeType: 'application/PDF; x=1' };
  assert.equal(nameFor({ uri: 'https://a.com/x/Q3%20report.pptx?y=1' }, 'tool'), 'Q3-report.pptx');
  assert.equal(nameFor(pdf, 'make', 1, now), 'make-20260105-143000-2.pdf');
});

test('a page is read as rough text', () => {
  const page = '<style>p{}</style><h1>A</h1><p>b<br>c &amp;lt; d</p><script>alert("</p>")</script> e';
  assert.equal(pageText(page), 'A\n b\nc &lt; d\n e');
});
