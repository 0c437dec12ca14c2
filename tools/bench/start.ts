// `npm run bench:start`: how long from a start until the window can be used, beside what Chromium itself needs
// for an empty application window in the same run. Fails when ours takes more than 1.5 times as long.
//
// From the second start on, the window opens with a picture of its Start screen. It can be used as soon as a frame
// has shown that picture: what is chosen in it is remembered, and carried out once the workbench's code is loaded. The
// last start proves it by choosing New there and waiting for the document. When the workbench itself stands is
// printed beside it.
import { execFileSync, spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startBrowser } from '#shell/chromium/browser-process.ts';
import { DevTools } from '#shell/chromium/devtools.ts';
import { root } from '#tools/install.mjs';

const runs = Number(process.argv[2] ?? 7);
const allowedRatio = 1.5;
const folder = mkdtempSync(join(tmpdir(), 'kestro-bench-'));
const unseen = process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY;

/** Until the empty page has drawn its first frame. */
async function emptyWindow(): Promise<number> {
  const since = performance.now();
  const options = { profile: join(folder, 'empty'), port: 9, unseen };
  const browser = startBrowser(options, 'data:text/html,<title>Empty</title>');
  const devTools = new DevTools(browser.toBrowser, browser.fromBrowser);
  const attached = new Promise<string>(found =>
    devTools.events(({ method, params }) => {
      if (method === 'Target.attachedToTarget' && params.targetInfo.type === 'page') found(params.sessionId);
    }),
  );
  await devTools.send('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: false,
    flatten: true,
  });
  const session = await attached;
  const drawn = () =>
    devTools.send('Runtime.evaluate', { expression: firstFrame, awaitPromise: true }, session);
  // The page's own document may replace the first one while we wait.
  await drawn().catch(drawn);
  const needed = performance.now() - since;
  await devTools.send('Browser.close').catch(() => undefined);
  await browser.ended;
  return needed;
}

const firstFrame = `new Promise(drawn => {
  const next = () => requestAnimationFrame(() => setTimeout(drawn));
  if (document.title === 'Empty' && document.readyState === 'complete') next();
  else addEventListener('load', next);
})`;

interface Start {
  /** Until New and Open can be seen and chosen. */
  readonly ready: number;
  /** Until the workbench itself stands, and has carried out what was chosen. */
  readonly standing: number;
}

/** The application says itself when it was ready; with `choose` it chooses New in the picture, and must open it. */
function ours(measure: 'time' | 'choose' = 'time'): Promise<Start> {
  const since = performance.now();
  const child = spawn(process.execPath, ['tools/start.mjs'], {
    cwd: root,
    env: { ...process.env, KESTRO_DATA: join(folder, 'data'), KESTRO_MEASURE_START: measure },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  let printed = '';
  let start: Start | undefined;
  child.stdout.on('data', text => {
    printed += text;
    const at = /The window was ready at ([\d.]+)\./.exec(printed)?.[1];
    if (!at || start) return;
    start = { ready: Number(at) - performance.timeOrigin - since, standing: performance.now() - since };
    // The page needs a moment of rest to keep its picture for the next start.
    if (measure === 'time') setTimeout(() => child.kill('SIGTERM'), restMs);
  });
  const tooLate = setTimeout(() => child.kill('SIGTERM'), 30_000);
  child.stdout.on('data', () => {
    if (/its document is open\.|The picture was gone/.test(printed)) child.kill('SIGTERM');
  });
  return new Promise((done, failed) =>
    child.once('exit', code => {
      clearTimeout(tooLate);
      const isProven = measure === 'time' || printed.includes('its document is open.');
      if (start && isProven) done(start);
      else failed(new Error(`The application ended (${code}) after it printed:\n${printed}`));
    }),
  );
}

/** The workbench may stand before anybody can choose in its picture; then another start has to prove it. */
async function provePicture(tries = 5): Promise<void> {
  try {
    await ours('choose');
  } catch (error) {
    if (tries === 1) throw error;
    await provePicture(tries - 1);
  }
}

const restMs = 2000;
const median = (times: readonly number[]) => times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)];

try {
  const building = { cwd: root, env: { ...process.env, KESTRO_DATA: join(folder, 'data') } };
  execFileSync(process.execPath, ['tools/build.ts'], building);
  // The first start of each fills its caches.
  await emptyWindow();
  await ours();
  const empty: number[] = [];
  const own: Start[] = [];
  for (let run = 0; run < runs; run++) {
    empty.push(await emptyWindow());
    own.push(await ours());
  }
  await provePicture();
  const ready = median(own.map(start => start.ready));
  const ratio = ready / median(empty);
  console.log(`Empty Chromium window  ${median(empty).toFixed(0)} ms`);
  console.log(`Kestro, ready to use   ${ready.toFixed(0)} ms   ${ratio.toFixed(2)} times as long`);
  console.log(`Its workbench stands   ${median(own.map(start => start.standing)).toFixed(0)} ms`);
  if (ratio > allowedRatio) process.exitCode = 1;
} finally {
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
}
