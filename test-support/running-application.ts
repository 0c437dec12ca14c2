// Starts the real application without a display, on a data folder of its own, for tests that drive it as a
// person would.
import { type ChildProcess, spawn } from 'node:child_process';
import { readlinkSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { type Browser, chromium, type Page } from 'playwright-core';
import type { RequestChannel } from '#shared/channels/channel.ts';
import { waitFor } from './eventually.ts';

const startWithinMs = 90_000;
/** Nothing answers there: a test doesn't depend on what lies beyond this machine. */
const noService = 'http://127.0.0.1:9';
const root = join(import.meta.dirname, '..');

export interface RunningApplication {
  readonly process: ChildProcess;
  readonly browser: Browser;
  /** The workbench window's page. */
  readonly page: Page;
  /** Its data folder. */
  readonly data: string;
  /** What it printed so far. */
  readonly output: () => string;
  ask<Question, Answer>(channel: RequestChannel<Question, Answer>, question: Question): Promise<Answer>;
  /** Settles when the application has ended, and its browser: their folder can go then. */
  readonly ended: Promise<number | null>;
}

/**
 * `data` is the application's folder; the second start on one folder finds what the first one left. `environment` holds
 * further variables, such as `KESTRO_FAKE_MODEL`.
 */
export async function startApplication(
  data: string,
  files: readonly string[] = [],
  environment: Readonly<Record<string, string>> = {},
): Promise<RunningApplication> {
  const { child, output } = launch(data, files, environment);
  const ended = new Promise<number | null>(exited =>
    child.once('exit', code => {
      endBrowser(join(data, 'browser'));
      exited(code);
    }),
  );
  started.push({ process: child, ended });
  try {
    return await connectApplication({ process: child, output, ended, data });
  } catch (error) {
    child.kill('SIGKILL');
    throw error;
  }
}

const started: Pick<RunningApplication, 'process' | 'ended'>[] = [];

/** All that this process has started. */
export async function stopApplications(): Promise<void> {
  for (const { process } of started) process.kill('SIGKILL');
  await Promise.all(started.map(({ ended }) => ended));
}

/** A browser whose application was killed ends by itself, and would write into a folder that is removed by then. */
export function endBrowser(profile: string): void {
  try {
    // Such as `machine-1234`.
    const id = Number(readlinkSync(join(profile, 'SingletonLock')).split('-').at(-1));
    process.kill(id, 'SIGKILL');
  } catch {
    // It is gone already.
  }
}

/** Looks at the running application's window, also after its browser started anew. */
export async function connectApplication(
  running: Pick<RunningApplication, 'process' | 'output' | 'ended' | 'data'>,
): Promise<RunningApplication> {
  const { process, output, ended, data } = running;
  const failed = ended.then(code => {
    throw new Error(`The application ended (${code}):\n${output()}`);
  });
  failed.catch(() => undefined);
  const port = await Promise.race([debuggingPort(join(data, 'browser'), process), failed]);
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`, { timeout: startWithinMs });
  const page = await Promise.race([workbenchPage(browser), failed]);
  return {
    process,
    browser,
    page,
    output,
    ended,
    data,
    ask: (channel, question) =>
      page.evaluate(
        // biome-ignore lint/suspicious/noExplicitAny: the page's own object, typed on the other side
        ([name, value]) => (globalThis as any).kestro.request({ kind: 'request', name }, value),
        [channel.name, question] as const,
      ) as Promise<never>,
  };
}

/** The window of the desktop that asks something, once it has this button. */
export async function questionWith({ browser }: RunningApplication, button: string): Promise<Page> {
  let asking: Page | undefined;
  await waitFor(async () => {
    const pages = browser.contexts().flatMap(context => context.pages());
    for (const page of pages.filter(each => each.url().endsWith('dialog.html')))
      if (await page.getByRole('button', { name: button, exact: true }).isVisible()) asking = page;
    return asking !== undefined;
  }, `a window asks with “${button}”`);
  return asking!;
}

/** Answers a question in a window of its own, which mostly closes before the click has ended. */
export async function answerWith(question: Page, name: string): Promise<void> {
  const button = question.getByRole('button', { name, exact: true });
  await button.waitFor();
  await Promise.all([question.waitForEvent('close'), button.click().catch(() => undefined)]);
}

/** Just starts the process: for a second start, which hands over and ends. */
export function launch(
  data: string,
  files: readonly string[],
  environment: Readonly<Record<string, string>> = {},
) {
  const { DISPLAY: _, WAYLAND_DISPLAY: __, ...env } = process.env;
  const child = spawn(process.execPath, ['tools/launch.ts', ...files], {
    cwd: root,
    env: {
      KESTRO_FONT_SERVICE: noService,
      ...env,
      ...environment,
      KESTRO_DATA: data,
      KESTRO_DESKTOP_TEST: '1',
    },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  const printed: string[] = [];
  for (const stream of [child.stdout, child.stderr]) stream.on('data', text => printed.push(String(text)));
  return { child, output: () => printed.join('') };
}

/**
 * The browser writes it into its profile; a file of the last run may still be there. It is of use once the
 * workbench is loaded: a slow browser that is asked about its windows while they open may never answer.
 */
export async function debuggingPort(profile: string, application: ChildProcess): Promise<number> {
  const since = Date.now();
  while (Date.now() - since < startWithinMs && application.exitCode === null) {
    const text = await readFile(join(profile, 'DevToolsActivePort'), 'utf8').catch(() => '');
    const port = Number(text.split('\n')[0]);
    if (port && (await showsWorkbench(port))) return port;
    await sleep(50);
  }
  throw new Error('No workbench window opened.');
}

async function showsWorkbench(port: number): Promise<boolean> {
  try {
    const answer = await fetch(`http://127.0.0.1:${port}/json/list`);
    const pages = (await answer.json()) as readonly { readonly url: string }[];
    return pages.some(isWorkbench);
  } catch {
    return false;
  }
}

const isWorkbench = ({ url }: { readonly url: string }) => url.endsWith('/workbench.html');

async function workbenchPage(browser: Browser): Promise<Page> {
  const since = Date.now();
  while (Date.now() - since < startWithinMs) {
    const pages = browser.contexts().flatMap(context => context.pages());
    const found = pages.find(page => isWorkbench({ url: page.url() }));
    if (found) {
      // The page may begin with a picture of the last start.
      await found.waitForSelector('body:not([aria-busy]) .workbench', { timeout: startWithinMs });
      return found;
    }
    await sleep(50);
  }
  throw new Error('No workbench window opened.');
}
