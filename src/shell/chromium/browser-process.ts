// Finds Chromium and starts it as the application's window maker, on a profile of its own.
import { type ChildProcess, spawn } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { languageTag } from '#shell/desktop/language-tag.ts';

export interface BrowserOptions {
  /** The browser's profile: page storage, caches. */
  readonly profile: string;
  /** Where the loopback server answers. */
  readonly port?: number;
  /** Shows pages of the internet, and knows none of the application's names. */
  readonly isForeign?: boolean;
  /** Draws its windows without showing them. */
  readonly unseen: boolean;
  /** More switches, as name or name=value. */
  readonly switches?: readonly string[];
}

const browserNames = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
const macBrowsers = ['Chromium', 'Google Chrome'].map(
  name => `/Applications/${name}.app/Contents/MacOS/${name}`,
);

/** The browser that `KESTRO_CHROMIUM` names, or the first one that is installed. */
function findBrowser(): string {
  if (process.env.KESTRO_CHROMIUM) return process.env.KESTRO_CHROMIUM;
  const folders = (process.env.PATH ?? '').split(delimiter);
  const places = browserNames.flatMap(name => folders.map(folder => join(folder, name)));
  const found = [...places, ...macBrowsers].find(isProgram);
  if (!found) throw new Error('Chromium is missing. Install it, or name it in KESTRO_CHROMIUM.');
  return found;
}

function isProgram(file: string): boolean {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** What every start on one profile has in common; a second start opens a window in the running browser. */
function commonSwitches({ profile, unseen }: BrowserOptions): string[] {
  const asRoot = process.getuid?.() === 0 ? ['no-sandbox', 'test-type'] : [];
  return [`user-data-dir=${profile}`, ...(unseen ? ['headless=new'] : []), ...asRoot];
}

export interface BrowserProcess {
  readonly toBrowser: Writable;
  readonly fromBrowser: Readable;
  /** Settles with the reason when the browser has ended or never started. */
  readonly ended: Promise<Error>;
  kill(): void;
}

const unwantedFeatures = [
  'Translate',
  'MediaRouter',
  'OptimizationHints',
  'AutofillServerCommunication',
  'DialMediaRouteProvider',
  // A process kept ready for the next page, which starts while the first page waits for its own.
  'SpareRendererForSitePerProcess',
  // With it, the browser compiles preloaded modules anew at each start, though it kept their compiled code.
  'BackgroundResourceFetch',
];

/** Starts the browser with one bare window that shows `address`. It ends with its last window. */
export function startBrowser(options: BrowserOptions, address: string): BrowserProcess {
  const switches = [
    ...commonSwitches(options),
    'remote-debugging-pipe',
    ...(options.isForeign
      ? // Somebody may work on a page of this machine. The application's own server stays out of reach.
        ['host-resolver-rules=MAP *.kestro.localhost ~NOTFOUND']
      : // Own names lead to the loopback server. No other name, port or proxy leads anywhere.
        [
          `host-resolver-rules=MAP *.kestro.localhost:80 127.0.0.1:${options.port}, MAP * ~NOTFOUND`,
          'no-proxy-server',
          // Calls between browsers would go past every other bar.
          'force-webrtc-ip-handling-policy=disable_non_proxied_udp',
          'webrtc-ip-handling-policy=disable_non_proxied_udp',
          // Its own texts may be there in English only; what pages write follows the desktop all the same.
          `accept-lang=${languageTag()}`,
        ]),
    // The network is this machine alone: a process of its own for it would only make the start longer.
    'enable-features=NetworkServiceInProcess2',
    'no-first-run',
    'no-default-browser-check',
    'no-service-autorun',
    'disable-background-networking',
    'disable-component-update',
    'disable-default-apps',
    'disable-domain-reliability',
    'disable-extensions',
    'disable-sync',
    `disable-features=${unwantedFeatures.join()}`,
    // Pages may play sound and keep their timers running without a click or while covered.
    'autoplay-policy=no-user-gesture-required',
    'disable-backgrounding-occluded-windows',
    'hide-crash-restore-bubble',
    'noerrdialogs',
    'password-store=basic',
    // Tests may ask for more displays, as the browser writes them.
    ...(options.unseen
      ? [`screen-info=${process.env.KESTRO_DISPLAYS ?? '{1920x1080}'}`, 'window-size=1400,900']
      : []),
    ...(options.switches ?? []),
    `app=${address}`,
  ];
  const browser = spawn(
    findBrowser(),
    switches.map(name => `--${name}`),
    {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    },
  );
  const [, , , toBrowser, fromBrowser] = browser.stdio;
  return {
    toBrowser: toBrowser as Writable,
    fromBrowser: fromBrowser as Readable,
    ended: new Promise(told => {
      browser.once('error', told);
      browser.once('exit', code => told(new Error(`Chromium ended (${code}).`)));
    }),
    kill: () => browser.kill('SIGKILL'),
  };
}

/** Asks the running browser for one more bare window. */
export function startAnotherWindow(options: BrowserOptions, address: string): ChildProcess {
  const switches = [...commonSwitches(options), `app=${address}`];
  return spawn(
    findBrowser(),
    switches.map(name => `--${name}`),
    { stdio: 'ignore' },
  );
}
