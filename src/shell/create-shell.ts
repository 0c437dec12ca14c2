// The desktop shell on Chromium, put together.
import { readFileSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import { Browser } from './chromium/browser.ts';
import { BrowserWindows, type PageCode } from './chromium/browser-windows.ts';
import { ForeignBrowser } from './chromium/foreign-pages.ts';
import {
  browserClipboard,
  browserDisplays,
  browserGraphics,
  browserMemory,
  browserPictures,
} from './chromium/page-facilities.ts';
import { pdfOf } from './chromium/pdf.ts';
import { runSandboxed } from './chromium/sandbox.ts';
import { folderOf } from './desktop/folders.ts';
import { keyStoreOf } from './desktop/key-store.ts';
import { languageTag } from './desktop/language-tag.ts';
import { loginItem } from './desktop/login-item.ts';
import { desktopNotices } from './desktop/notices.ts';
import { print, printers } from './desktop/printing.ts';
import { systemCalls } from './desktop/system-calls.ts';
import { desktopTray } from './desktop/tray/tray.ts';
import { type AheadAnswer, answeredAhead } from './dialogs/answered-ahead.ts';
import { WindowDialogs } from './dialogs/window-dialogs.ts';
import { cookieDomain } from './loopback/addresses.ts';
import { LoopbackServer, secretCookie } from './loopback/server.ts';
import { Menu } from './menu.ts';
import { PageMessages } from './page-messages.ts';
import type { Application, Shell } from './shell.ts';
import { Hold } from './signal.ts';
import type { Instance } from './single-instance.ts';
import type { BrowserAhead } from './start-browser-ahead.ts';

/**
 * What the caller supplies. `ahead` carries a browser that was started before the shell, with its
 * port, options and door.
 */
export interface ShellOptions {
  readonly version: string;
  readonly dataFolder: string;
  readonly instance: Instance;
  readonly ahead: BrowserAhead;
  /** The bundle that runs before a page's own code. */
  readonly bridgeFile: string;
  readonly uiLocale: PageCode['uiLocale'];
  /** The page that draws questions. */
  readonly dialogAddress: string;
  /** Answers of an automated check. */
  readonly answers: AheadAnswer[];
}

/** `open` the first window after all schemes are served. */
export function createShell({ ahead, ...options }: ShellOptions): Shell {
  const messages = new PageMessages();
  const server = new LoopbackServer(messages);
  server.listen(ahead.port);
  // The browser with windows and the one that prints both get this same cookie.
  const cookie = {
    name: secretCookie,
    value: server.secret,
    domain: cookieDomain,
    path: '/',
    httpOnly: true,
    sameSite: 'Strict',
  };
  const openDoor = (address: string) => server.openDoor(address);
  const browser = new Browser(ahead.options, cookie, openDoor);
  browser.adopt(ahead.browser, ahead.door);
  // The file is read when the bundle is first asked for, not while the shell is put together.
  const bridge = once(() => readFileSync(options.bridgeFile, 'utf8'));
  const windows = new BrowserWindows(browser, server, { bridge, uiLocale: options.uiLocale });
  // It has a profile beside the main one, as Chromium lets only one running instance use a profile
  // folder.
  const foreignPages = new ForeignBrowser(`${ahead.options.profile}-web`);
  return {
    application: applicationOf(options, async () => {
      // The server goes last, after the browser whose pages it serves.
      foreignPages.end();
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
      // A main profile at `/data/p` gives `/data/p-unseen` here, so the printing browser can run
      // beside the open windows.
      toPdf: (address, how) =>
        pdfOf(
          { ...ahead.options, profile: `${ahead.options.profile}-unseen` },
          cookie,
          openDoor,
          address,
          how,
        ),
    },
    pictures: browserPictures(windows),
    memory: browserMemory(browser, windows),
    system: systemCalls(),
    keyStore: keyStoreOf(),
    notices: desktopNotices(),
    tray: desktopTray(),
    loginItem: loginItem(),
    graphics: browserGraphics(browser),
    sandbox: { run: runSandboxed },
    foreignPages,
  };
}

function applicationOf(options: Omit<ShellOptions, 'ahead'>, end: () => Promise<void>): Application {
  const quits = new Hold();
  const duties: (() => void | Promise<void>)[] = [];
  let quitting: Promise<void> | undefined;
  // Asks the holders first; a refusal returns before anything is torn down. Then come `leave`, the
  // duties, the end of browsers and server, and `release`, in that order, so duties run before the
  // shell's browser and server are ended.
  const quit = async () => {
    if (!(await quits.allows())) return;
    options.instance.leave();
    for (const duty of duties) {
      // A duty that fails is logged, and the next one still runs.
      try {
        await duty();
      } catch (error) {
        console.error('[shell] A last duty failed:', error);
      }
    }
    await end();
    options.instance.release();
    await exit();
  };
  return {
    version: options.version,
    languageTag: languageTag(),
    folder: name => (name === 'data' ? options.dataFolder : folderOf(name)),
    quit: () => {
      // Calls made while a quit is under way share its promise. It is cleared once settled, so a
      // refused quit can be asked for again.
      quitting ??= quit().finally(() => {
        quitting = undefined;
      });
      return quitting;
    },
    holdQuit: quits.add,
    // Duties run in the order they were added, each awaited before the next.
    beforeExit: duty => {
      duties.push(duty);
    },
    anotherLaunch: options.instance.anotherLaunch,
  };
}

const lastAnswersMs = 1000;

/** A drive that never answers would hold a plain exit back for good. Everything that matters is written by now. */
async function exit(): Promise<never> {
  // Node names its pending file requests `FSReqCallback` or `FSReqPromise`; the prefix catches
  // both.
  const isReading = () => process.getActiveResourcesInfo().some(resource => resource.startsWith('FSReq'));
  // Looks about every 20 ms and stops waiting after a second, so after some 50 looks at most.
  for (const since = Date.now(); isReading() && Date.now() - since < lastAnswersMs; ) await sleep(20);
  // A plain exit waits for file work still blocked in Node's thread pool; SIGKILL doesn't.
  if (isReading()) process.kill(process.pid, 'SIGKILL');
  process.exit(0);
}

/**
 * The value is wrapped in an object, so that even an undefined result counts as made. If `make`
 * throws, nothing is kept and the next call tries again.
 */
function once<Value>(make: () => Value): () => Value {
  let made: { readonly value: Value } | undefined;
  return () => {
    made ??= { value: make() };
    return made.value;
  };
}
