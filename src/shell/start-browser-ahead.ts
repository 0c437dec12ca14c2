// The browser takes longest at a start. It begins before the application is loaded, or even built, and its first
// window waits at a door until somebody goes on.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { type BrowserOptions, type BrowserProcess, startBrowser } from './chromium/browser-process.ts';
import { newDoor } from './loopback/addresses.ts';
import { type HeldPort, holdPort } from './loopback/held-port.ts';

export interface BrowserAhead {
  readonly browser: BrowserProcess;
  readonly options: BrowserOptions;
  /** Where the first window waits. */
  readonly door: string;
  readonly port: HeldPort;
}

/** `switches` are more of the web engine's own, as name or name=value. */
export async function startBrowserAhead(
  dataFolder: string,
  how: { readonly unseen: boolean; readonly switches: readonly string[] },
): Promise<BrowserAhead> {
  const profile = join(dataFolder, 'browser');
  mkdirSync(profile, { recursive: true, mode: 0o700 });
  const port = await holdPort();
  const options = { ...how, profile, port: port.number };
  const door = newDoor('window');
  return { browser: startBrowser(options, door), options, door, port };
}
