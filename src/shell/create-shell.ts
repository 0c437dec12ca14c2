// The desktop shell on Chromium, put together.
import { readFileSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { Browser } from './chromium/browser.ts';
import { BrowserWindows, type PageCode } from './chromium/browser-windows.ts';
import {
  browserClipboard,
  browserDisplays,
  browserGraphics,
  browserMemory,
  browserPictures,
} from './chromium/page-facilities.ts';
import { pdfOf } from './chromium/pdf.ts';
import { folderOf } from './desktop/folders.ts';
import { linuxKeyStore } from './desktop/key-store.ts';
import { print, printers } from './desktop/printing.ts';
import { systemCalls } from './desktop/system-calls.ts';
import { type AheadAnswer, answeredAhead } from './dialogs/answered-ahead.ts';
import { WindowDialogs } from './dialogs/window-dialogs.ts';
import { cookieDomain } from './loopback/addresses.ts';
import { LoopbackServer, secretCookie } from './loopback/server.ts';
import { Menu } from './menu.ts';
import { PageMessages } from './page-messages.ts';
import type { Application, Shell } from './shell.ts';
import { Hold } from './signal.ts';
import type { Instance } from './single-instance.ts';

export interface ShellOptions {
  readonly version: string;
  readonly dataFolder: string;
  readonly instance: Instance;
  /** Draws windows without showing them: there is no display. */
  readonly unseen: boolean;
  /** More switches of the web engine, as name or name=value. */
  readonly switches: readonly string[];
  /** The bundle that runs before a page's own code. */
  readonly bridgeFile: string;
  readonly uiLocale: PageCode['uiLocale'];
  /** The page that draws questions. */
  readonly dialogAddress: string;
  /** Answers of an automated check. */
  readonly answers: AheadAnswer[];
}

/** The browser starts at once, so that the first window is there soon; `open` its window after all schemes are served. */
export async function createShell(options: ShellOptions): Promise<Shell> {
  const messages = new PageMessages();
  const server = new LoopbackServer(messages);
  const profile = join(options.dataFolder, 'browser');
  const [port] = await Promise.all([server.listen(), mkdir(profile, { recursive: true, mode: 0o700 })]);
  const cookie = {
    name: secretCookie,
    value: server.secret,
    domain: cookieDomain,
    path: '/',
    httpOnly: true,
    sameSite: 'Strict',
  };
  const browserOptions = { profile, port, unseen: options.unseen, switches: options.switches };
  const openDoor = (kind: string) => server.openDoor(kind);
  const browser = new Browser(browserOptions, cookie, openDoor);
  browser.warmUp();
  const bridge = once(() => readFileSync(options.bridgeFile, 'utf8'));
  const windows = new BrowserWindows(browser, server, { bridge, uiLocale: options.uiLocale });
  return {
    application: applicationOf(options, async () => {
      await browser.end();
      server.close();
    }),
    windows,
    displays: browserDisplays(windows),
    messages,
    schemes: server,
    menus: new Menu(),
    dialogs: answeredAhead(new WindowDialogs(windows, options.dialogAddress), options.answers),
    clipboard: browserClipboard(windows),
    printing: {
      printers,
      print,
      toPdf: (address, how) =>
        pdfOf({ ...browserOptions, profile: `${profile}-unseen` }, cookie, openDoor, address, how),
    },
    pictures: browserPictures(windows),
    memory: browserMemory(browser, windows),
    system: systemCalls(),
    keyStore: linuxKeyStore,
    graphics: browserGraphics(browser),
  };
}

function applicationOf(options: ShellOptions, end: () => Promise<void>): Application {
  const quits = new Hold();
  const duties: (() => void | Promise<void>)[] = [];
  let quitting: Promise<void> | undefined;
  const quit = async () => {
    if (!(await quits.allows())) return;
    for (const duty of duties) {
      try {
        await duty();
      } catch (error) {
        console.error('[shell] A last duty failed:', error);
      }
    }
    await end();
    options.instance.release();
    process.exit(0);
  };
  return {
    version: options.version,
    languageTag: languageTag(),
    folder: name => (name === 'data' ? options.dataFolder : folderOf(name)),
    quit: () => {
      quitting ??= quit().finally(() => {
        quitting = undefined;
      });
      return quitting;
    },
    holdQuit: quits.add,
    beforeExit: duty => {
      duties.push(duty);
    },
    anotherLaunch: options.instance.anotherLaunch,
  };
}

function languageTag(): string {
  const { LC_ALL, LC_MESSAGES, LANG } = process.env;
  const named = (LC_ALL || LC_MESSAGES || LANG || '').split('.')[0].replace('_', '-');
  return /^[a-z]{2,3}(-\w+)?$/i.test(named) ? named : new Intl.DateTimeFormat().resolvedOptions().locale;
}

function once<Value>(make: () => Value): () => Value {
  let made: { readonly value: Value } | undefined;
  return () => {
    made ??= { value: make() };
    return made.value;
  };
}
