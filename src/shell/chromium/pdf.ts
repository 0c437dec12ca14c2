// Prints a page of the application to PDF. A browser with windows can't, so a second one without any does it.
import { pageAddress } from '#shell/loopback/addresses.ts';
import type { Door } from '#shell/loopback/server.ts';
import { Browser } from './browser.ts';
import type { BrowserOptions } from './browser-process.ts';
import type { Parameters } from './devtools.ts';

const noReports = { news() {}, closeAsked() {}, leaveAsked() {}, navigates() {}, gone() {} };

export async function pdfOf(
  options: BrowserOptions,
  cookie: Parameters,
  openDoor: (address: string) => Door,
  address: string,
  { landscape = false, background = true } = {},
): Promise<Uint8Array> {
  // Set last, so `unseen` wins over whatever the caller's options say.
  const browser = new Browser({ ...options, unseen: true }, cookie, openDoor);
  try {
    const making = { reports: noReports, bridge: '', kind: 'print' };
    const to = pageAddress(address);
    const page = await browser.open(0, new URL(to).origin, making);
    await page.enter(to);
    // `enter` answers once the document is parsed, when web fonts may still be loading. Mapping
    // the result to undefined leaves no font set to serialise.
    await page.evaluate('document.fonts.ready.then(() => undefined)');
    const { data } = await page.call('Page.printToPDF', {
      landscape,
      printBackground: background,
      preferCSSPageSize: true,
    });
    return Buffer.from(data, 'base64');
  } finally {
    // Also runs when opening or printing fails, so the second browser doesn't outlive the call.
    await browser.end();
  }
}
