// Runs a program that somebody else wrote, in a browser of its own: an empty page that reaches neither the disk nor any
// network, and asks for everything through one door.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Sandboxed } from '#shell/shell.ts';
import { startBrowser } from './browser-process.ts';
import { DevTools, type Parameters } from './devtools.ts';

/** Nothing listens there: the browser's one known name leads nowhere. */
const noPort = 9;
const emptyPage = `data:text/html,${encodeURIComponent(
  `<meta http-equiv="Content-Security-Policy" content="default-src 'none'; form-action 'none'; base-uri 'none'">`,
)}`;

const switches = ['disable-file-system', 'disable-speech-api', 'block-new-web-contents'];

/** Answers the text that the program answers. Fails with its error, or when `signal` ends it. */
export async function runSandboxed({ program, answer, signal }: Sandboxed): Promise<string> {
  signal.throwIfAborted();
  const profile = await mkdtemp(join(tmpdir(), 'kestro-script-'));
  const browser = startBrowser({ profile, port: noPort, unseen: true, switches }, emptyPage);
  const devTools = new DevTools(browser.toBrowser, browser.fromBrowser);
  const stop = () => browser.kill();
  signal.addEventListener('abort', stop);
  const ended = browser.ended.then(reason => {
    devTools.end();
    throw signal.aborted ? signal.reason : reason;
  });
  ended.catch(() => undefined);
  try {
    return await Promise.race([run(devTools, program, answer), ended]);
  } finally {
    signal.removeEventListener('abort', stop);
    browser.kill();
    await browser.ended;
    await rm(profile, { recursive: true, force: true, maxRetries: 5 }).catch(() => undefined);
  }
}

async function run(
  devTools: DevTools,
  program: readonly string[],
  answer: Sandboxed['answer'],
): Promise<string> {
  const session = await pageOf(devTools);
  const call = (method: string, params?: Parameters) => devTools.send(method, params, session);
  devTools.events(({ method, params, sessionId }) => {
    if (sessionId !== session) return;
    // The page never needs anything of a network: each request is one that shouldn't be.
    if (method === 'Fetch.requestPaused')
      call('Fetch.failRequest', { requestId: params.requestId, errorReason: 'Aborted' }).catch(() => {});
    if (method !== 'Runtime.bindingCalled' || params.name !== 'kestroAsk') return;
    void answer(params.payload)
      .then(expression => call('Runtime.evaluate', { expression }))
      .catch(() => {});
  });
  await call('Fetch.enable', { patterns: [{ urlPattern: '*' }] });
  await call('Network.enable');
  await call('Network.emulateNetworkConditions', {
    offline: true,
    latency: 0,
    downloadThroughput: 0,
    uploadThroughput: 0,
  });
  await call('Runtime.enable');
  await call('Runtime.addBinding', { name: 'kestroAsk' });
  let last: Parameters = {};
  for (const expression of program) {
    last = await call('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true });
    if (last.exceptionDetails) throw new Error(messageOf(last.exceptionDetails));
  }
  return String(last.result?.value ?? '');
}

async function pageOf(devTools: DevTools): Promise<string> {
  for (;;) {
    const { targetInfos } = await devTools.send('Target.getTargets');
    const page = targetInfos.find((target: Parameters) => target.type === 'page');
    if (!page) continue;
    const { sessionId } = await devTools.send('Target.attachToTarget', {
      targetId: page.targetId,
      flatten: true,
    });
    return sessionId;
  }
}

function messageOf({ exception, text, url, lineNumber = 0, columnNumber = 0 }: Parameters): string {
  const message = String(exception?.description ?? exception?.value ?? text);
  // A program that can't even be read has no places of its own.
  return exception?.className === 'SyntaxError' && !/^\s+at /m.test(message)
    ? `${message}\n    at ${url}:${lineNumber + 1}:${columnNumber + 1}`
    : message;
}
