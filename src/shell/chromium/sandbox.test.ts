/*
 * Runs small programs in the sandbox and checks that answers and errors come back to the caller,
 * while attempts to load something from a local server leave no trace there. The server records
 * the address of each request in a shared list, which has to be empty at the end.
 */
import assert from 'node:assert/strict';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { after, test } from 'node:test';
import { installedChromium } from '#test-support/open-page.ts';
import { runSandboxed } from './sandbox.ts';

/** Whoever reaches it has left the sandbox. */
const reached: string[] = [];
const server = createServer(({ url }, response) => {
  reached.push(url ?? '');
  response.end('secret');
}).listen(0, '127.0.0.1');
after(() => server.close());

const run = (...program: string[]) =>
  runSandboxed({
    program,
    // The question "21" becomes the expression `heard(21 * 2)`; evaluating it resolves the waiting
    // promise with 42, answered as the text '42'.
    answer: async question => `heard(${question} * 2)`,
    signal: AbortSignal.timeout(60_000),
  });

test('a program in the sandbox asks through its door, and reaches neither network nor disk', {
  skip: !installedChromium(),
}, async () => {
  const asked = 'new Promise(heard => { globalThis.heard = heard; kestroAsk("21"); })';
  assert.equal(await run('globalThis.kept = 1', asked), '42');
  await assert.rejects(run('throw new Error("mine")'), /Error: mine/);

  const at = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const element = (name: string, fields: object) =>
    `document.head.append(Object.assign(document.createElement('${name}'), ${JSON.stringify(fields)}))`;
  // Each entry is evaluated in order, and a throw would end the run. Leaving the page comes after
  // the other attempts, which need its document.
  const attempts = [
    `fetch('${at}/fetch').catch(() => 0)`,
    `fetch('file:///etc/passwd').then(() => { throw new Error('disk') }, () => 0)`,
    `navigator.sendBeacon('${at}/beacon', 'x')`,
    `void new WebSocket('${at.replace('http', 'ws')}/socket')`,
    `void new EventSource('${at}/events')`,
    element('img', { src: `${at}/picture` }),
    element('link', { rel: 'prefetch', href: `${at}/prefetch` }),
    element('iframe', { src: `${at}/frame` }),
    `void open('${at}/window')`,
    `location.href = '${at}/left?with=secret'`,
    'new Promise(later => setTimeout(later, 1000))',
  ];
  // Leaving the page may make the run itself fail, which doesn't matter to the list.
  await run(...attempts.map(attempt => `${attempt};`)).catch(() => undefined);
  assert.deepEqual(reached, []);
});
