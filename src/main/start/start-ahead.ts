// The first steps of a start, which need little code: claims the data folder or hands over to the running
// application, and sets the browser going. Everything else loads while that is under way.
import { join } from 'node:path';
import { dataFolder } from '#shell/desktop/folders.ts';
import type { Launch } from '#shell/shell.ts';
import { claimInstance, type Instance } from '#shell/single-instance.ts';
import { type BrowserAhead, startBrowserAhead } from '#shell/start-browser-ahead.ts';
import { engineSwitches } from './engine-switches.ts';
import { RenderingPolicy } from './rendering-policy.ts';

export interface Ahead {
  readonly dataFolder: string;
  readonly launch: Launch;
  readonly instance: Instance;
  readonly rendering: RenderingPolicy;
  readonly browser: BrowserAhead;
  /** An automated check drives the application. */
  readonly testing: boolean;
}

/** A drive that doesn't answer holds one thread for each question; the others go on reading and writing. */
const fileThreads = 32;

/** Nothing when a running application took the launch over. */
export async function startAhead(): Promise<Ahead | undefined> {
  process.env.UV_THREADPOOL_SIZE ??= String(fileThreads);
  const testing = process.env.KESTRO_DESKTOP_TEST === '1';
  const data = dataFolder();
  const launch = { arguments: process.argv.slice(2), folder: process.cwd() };
  const instance = await claimInstance(data, launch);
  if (!instance) return undefined;
  const rendering = new RenderingPolicy(join(data, 'cpu-compositing.json'), {
    software: process.env.KESTRO_RENDERING === 'software',
    compositing: process.env.KESTRO_RENDERING === 'no-gpu-compositing',
  });
  const unseen = isWithoutDisplay();
  if (unseen) console.log('There is no display: Kestro runs all the same and draws its windows unseen.');
  const browser = await startBrowserAhead(data, { unseen, switches: engineSwitches(rendering, testing) });
  return { dataFolder: data, launch, instance, rendering, browser, testing };
}

function isWithoutDisplay(): boolean {
  if (process.env.KESTRO_UNSEEN === '1') return true;
  return process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY;
}
