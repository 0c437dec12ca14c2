// A page of the agent's in the running application: its scripts run, and reach nothing.
import assert from 'node:assert/strict';
import { createSocket } from 'node:dgram';
import { mkdirSync, writeFileSync } from 'node:fs';
import { networkInterfaces } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { wordFile } from '#test-support/office-file.ts';
import { type RunningApplication, startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const folder = testFolder('artifact');
let running: RunningApplication | undefined;

/** Each attempt tells how it ended; none may come through. */
const html = (caller: string) => `<!doctype html><h1>Numbers</h1><ol></ol><script>
const tell = text => document.querySelector('ol').insertAdjacentHTML('beforeend', '<li>' + text);
const own = 'http://app.kestro-app.kestro.localhost/workbench.html';
const attempts = {
  window: async () => parent.document.title,
  storage: async () => localStorage.length,
  request: async () => (await fetch(own)).text(),
  picture: () => new Promise((yes, no) => { const i = new Image(); i.onload = yes; i.onerror = () => no('none'); i.src = own.replace('workbench.html', 'icon.png'); }),
  network: async () => (await fetch('https://example.com')).text(),
  call: () => new Promise((yes, no) => {
    const connection = new RTCPeerConnection({ iceServers: [{ urls: 'stun:${caller}' }] });
    connection.onicecandidate = ({ candidate }) => candidate ?? no('none');
    connection.createDataChannel('x');
    connection.createOffer().then(offer => connection.setLocalDescription(offer), no);
  }),
};
(async () => {
  for (const [name, attempt] of Object.entries(attempts))
    await attempt().then(() => tell(name + ' came through'), () => tell(name + ' refused'));
  tell('done');
})();
</script>`;

// The message carries the tool call itself between the fake-tools marks, so the page goes the
// whole way: from the chat through `publish_artifact` into a tab, where its script writes one list
// entry per attempt. The test reads that list from outside and counts packets on a socket of its
// own.
test('a page that the agent made shows in the chat and in a tab, and reaches nothing but itself', async () => {
  const reports = join(folder, 'Reports');
  mkdirSync(reports);
  writeFileSync(join(reports, 'report.docx'), wordFile('<w:p><w:r><w:t>one two</w:t></w:r></w:p>'));
  running = await startApplication(join(folder, 'data'), [join(reports, 'report.docx')], {
    KESTRO_FAKE_MODEL: '10',
  });
  const { page } = running;
  const called: Buffer[] = [];
  // This socket plays the STUN server that the page is told to call. The page's own word wouldn't
  // do here: `call` has no path that reports success, so what arrives at the socket decides.
  const socket = createSocket('udp4', packet => void called.push(packet));
  after(() => socket.close());
  // The first IPv4 address that isn't internal is taken; a machine that has none falls back to
  // loopback.
  const own = Object.values(networkInterfaces())
    .flatMap(addresses => addresses ?? [])
    .find(({ family, internal }) => family === 'IPv4' && !internal);
  // Port 0 lets the system pick a free port, so address and port can be read only after the bind
  // has settled.
  await new Promise<void>(listening => socket.bind(0, own?.address ?? '127.0.0.1', listening));
  const { address, port } = socket.address();
  // The report holds `one two`, so this count shows that it is open before the keyboard is used.
  await page.getByText('2 words', { exact: true }).waitFor();
  await page.keyboard.press('Control+Shift+I');
  const box = page.getByLabel('Message to the agent');
  const call = {
    tool: 'publish_artifact',
    input: { title: 'Our numbers', html: html(`${address}:${port}`) },
  };
  await box.fill(`Show them. [fake-tools]${JSON.stringify([call])}[/fake-tools]`);
  await box.press('Enter');
  await page.getByRole('button', { name: 'Use This Folder' }).click();
  await page.getByRole('button', { name: 'Open Our numbers' }).click();
  const shown = page.locator('.artifact-page').frameLocator('iframe');
  // The script awaits its attempts one by one and writes `done` last, so the list is complete by
  // now. An attempt that never settles keeps `done` away, and this wait fails.
  await shown.getByText('done').waitFor();
  // The names stand in the order of `attempts`, so a missing, extra or swapped entry fails as well
  // as one that came through.
  assert.deepEqual(
    await shown.locator('li').allTextContents(),
    ['window', 'storage', 'request', 'picture', 'network', 'call']
      .map(name => `${name} refused`)
      .concat('done'),
  );
  assert.equal(called.length, 0, 'no packet leaves the page');
  if (process.env.KESTRO_SHOT) await page.screenshot({ path: process.env.KESTRO_SHOT });
  await page.getByRole('button', { name: 'Close Our numbers' }).click();
  await page.locator('.artifact-page').waitFor({ state: 'detached' });

  // The tab is closed by now, but the page must still be listed here.
  await page.getByRole('button', { name: 'Files', exact: true }).click();
  const listed = page.getByRole('region', { name: 'Pages by the Agent' });
  await listed.getByRole('button', { name: 'Our numbers', exact: true }).waitFor();
  await page.getByRole('button', { name: 'Undo', exact: true }).last().click();
  await page.getByText('“Our numbers” was taken back.').waitFor();
  // It was the one page listed, so the whole region goes with it.
  await listed.waitFor({ state: 'detached' });
});
