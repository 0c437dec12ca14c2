/*
 * Prints a small two-page document to PDF and checks the resulting bytes. A loopback server serves
 * the document under the application's own scheme, and `pdfOf` reaches it with that server's
 * secret cookie and a door it opens.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { cookieDomain } from '#shell/loopback/addresses.ts';
import { holdPort } from '#shell/loopback/held-port.ts';
import { LoopbackServer, secretCookie } from '#shell/loopback/server.ts';
import { PageMessages } from '#shell/page-messages.ts';
import { pdfOf } from './pdf.ts';

test('a page of the application is printed without a window', async () => {
  const profile = mkdtempSync(join(tmpdir(), 'kestro-pdf-'));
  const server = new LoopbackServer(new PageMessages());
  const html = '<style>@page { size: 300pt 200pt }</style><p>One</p><p style="break-before: page">Two</p>';
  server.handle('kestro-app', () => ({ status: 200, headers: { 'Content-Type': 'text/html' }, body: html }));
  const cookie = { name: secretCookie, value: server.secret, domain: cookieDomain, path: '/' };
  try {
    const port = await holdPort();
    server.listen(port);
    const options = { profile, port: port.number, unseen: true };
    const openDoor = (address: string) => server.openDoor(address);
    // Latin-1 turns each byte into one character, so the patterns below can search binary data as
    // text.
    const pdf = Buffer.from(await pdfOf(options, cookie, openDoor, 'kestro-app://app/a.html')).toString(
      'latin1',
    );
    assert.match(pdf, /^%PDF-/);
    // The forced break before the second paragraph makes two pages.
    assert.match(pdf, /\/Count 2\b/);
    assert.match(pdf, /\/MediaBox \[0 0 300 (?:200|199\.9)/);
  } finally {
    server.close();
    rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
  }
});
