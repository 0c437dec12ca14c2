// What the browser knows and does beside showing windows: displays, clipboard, pictures, memory, graphics.
import { readFile } from 'node:fs/promises';
import { runProgram } from '#shell/desktop/run-program.ts';
import { offerBeside } from '#shell/desktop/x11/offer.ts';
import { displayOfBrowsers, x11SelectionProbe } from '#shell/desktop/x11/selection.ts';
import type { Clipboard, Display, Displays, Graphics, PageMemory, Pictures } from '#shell/shell.ts';
import type { Browser } from './browser.ts';
import type { BrowserWindows } from './browser-windows.ts';

const pageSizeKb = 4;

export function browserDisplays(windows: BrowserWindows): Displays {
  const screens = `getScreenDetails().then(({ screens }) => screens.map(screen => ({
    bounds: { x: screen.left, y: screen.top, width: screen.width, height: screen.height },
    workArea: { x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight },
    scale: screen.devicePixelRatio })))`;
  return {
    async all() {
      const [window] = windows.ids();
      return window === undefined ? [] : ((await windows.page(window).evaluate(screens)) as Display[]);
    },
  };
}

export function browserClipboard(windows: BrowserWindows): Clipboard {
  return {
    /** The browser reads for the focused page only, so every window is asked until one may. */
    async readText() {
      for (const window of windows.ids()) {
        const text = await windows
          .page(window)
          .evaluate('document.hasFocus() ? navigator.clipboard.readText() : null');
        if (typeof text === 'string') return text;
      }
      return '';
    },
    /** No page may read it: on X the program that copied is asked, elsewhere a tool of the desktop. */
    async readFileAddress() {
      const list =
        (await copiedOnX()) ??
        (await runProgram('wl-paste', ['--no-newline', '--type', fileList]).catch(() => ''));
      return list.split(/\r?\n/).find(line => line.startsWith('file:')) ?? '';
    },
    async holdsManyFiles() {
      return ((await copiedOnX()) ?? '').split('\n', manyFiles).length === manyFiles;
    },
    async addPdf(bytes) {
      const display = await displayOfBrowsers();
      if (display) await offerBeside(display, 'application/pdf', bytes);
    },
  };
}

const fileList = 'text/uri-list';
/** The browser takes about a second to get them ready for a page. */
const manyFiles = 3000;

/** The list of copied files; nothing where X isn't what browsers read the clipboard from. */
async function copiedOnX(): Promise<string | undefined> {
  const probe = await x11SelectionProbe();
  return probe ? Buffer.from((await probe.read(fileList)) ?? []).toString() : undefined;
}

export function browserPictures(windows: BrowserWindows): Pictures {
  return {
    async capture(window) {
      const page = windows.page(window);
      await page.evaluate('new Promise(drawn => requestAnimationFrame(() => requestAnimationFrame(drawn)))');
      const { data } = await page.call('Page.captureScreenshot', { format: 'png' });
      return Buffer.from(data, 'base64');
    },
  };
}

export function browserMemory(browser: Browser, windows: BrowserWindows): PageMemory {
  return {
    async processes() {
      const { processInfo } = await browser.call('SystemInfo.getProcessInfo');
      return Promise.all(
        processInfo.map(async ({ id, type }: { id: number; type: string }) => ({
          id,
          type,
          workingSetKb: await workingSetKb(id),
        })),
      );
    },
    async tellCritical(window) {
      await windows.page(window).call('Memory.simulatePressureNotification', { level: 'critical' });
    },
    async collectGarbage(window) {
      await windows.page(window).call('HeapProfiler.collectGarbage');
    },
  };
}

/** Zero for a process that just ended, and where the system keeps no such files. */
async function workingSetKb(process: number): Promise<number> {
  const pages = await readFile(`/proc/${process}/statm`, 'utf8').catch(() => '0 0');
  return Number(pages.split(' ')[1]) * pageSizeKb;
}

export function browserGraphics(browser: Browser): Graphics {
  return {
    async information() {
      const { gpu } = await browser.call('SystemInfo.getInfo');
      return {
        features: gpu.featureStatus ?? {},
        glRenderer: String(gpu.auxAttributes?.glRenderer ?? ''),
        softwareRendering: gpu.auxAttributes?.softwareRendering === true,
      };
    },
  };
}
