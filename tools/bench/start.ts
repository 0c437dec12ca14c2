// `npm run bench:start`: how long from a start until the window can be used, beside what Chromium itself needs
// for an empty application window in the same run. Fails when ours takes more than 1.5 times as long.
import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startBrowser } from '#shell/chromium/browser-process.ts';
import { DevTools } from '#shell/chromium/devtools.ts';
import { root } from '#tools/install.mjs';

const runs = 7;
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

/** Until New and Open can be chosen; the application says so itself when it is asked to measure. */
function ours(): Promise<number> {
  const since = performance.now();
  const child = spawn(process.execPath, ['tools/start.mjs'], {
    cwd: root,
    env: { ...process.env, KESTRO_DATA: join(folder, 'data'), KESTRO_MEASURE_START: '1' },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  let needed = Number.NaN;
  child.stdout.on('data', text => {
    if (!Number.isNaN(needed) || !String(text).includes('The window is ready.')) return;
    needed = performance.now() - since;
    child.kill('SIGTERM');
  });
  return new Promise((done, failed) =>
    child.once('exit', code =>
      Number.isNaN(needed) ? failed(new Error(`The application ended (${code}).`)) : done(needed),
    ),
  );
}

const median = (times: readonly number[]) => times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)];

try {
  // The first start of each fills its caches, and builds what changed.
  await emptyWindow();
  await ours();
  const empty: number[] = [];
  const own: number[] = [];
  for (let run = 0; run < runs; run++) {
    empty.push(await emptyWindow());
    own.push(await ours());
  }
  const ratio = median(own) / median(empty);
  console.log(`Empty Chromium window  ${median(empty).toFixed(0)} ms`);
  console.log(`Kestro, ready to use   ${median(own).toFixed(0)} ms   ${ratio.toFixed(2)} times as long`);
  if (ratio > allowedRatio) process.exitCode = 1;
} finally {
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
}
