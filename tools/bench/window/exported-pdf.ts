// How long a document takes in the window from the click on Export until its PDF is a file.
import { existsSync, readFileSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import { automationChannels } from '#main/automation/install-automation.ts';
import { PlainWindow } from './plain-window.ts';

const rounds = 5;
/** Until what shows of the document, and of the dialog's pages, is painted. */
const restMs = 2500;

export interface ExportedPdf {
  /** Of each export, in milliseconds. */
  readonly times: readonly number[];
  readonly file: Uint8Array;
}

/** The first export fills caches, and doesn't count. */
export async function exportedInWindow(name: string, bytes: Uint8Array): Promise<ExportedPdf> {
  const window = await PlainWindow.start({ [name]: bytes });
  try {
    const times: number[] = [];
    let path = '';
    await window.evaluate(documentShown);
    for (let round = 0; round <= rounds; round++) {
      await sleep(restMs);
      path = window.path(`${round}.pdf`);
      await window.ask(automationChannels.answerAhead, { paths: [path] });
      await window.ask(automationChannels.clickMenu, { path: ['File', 'Export…'] });
      await window.evaluate(exportOffered, exportButton);
      await sleep(restMs);
      const since = performance.now();
      await window.evaluate(clickOn, exportButton);
      while (!existsSync(path)) await sleep(2);
      if (round > 0) times.push(performance.now() - since);
    }
    return { times, file: readFileSync(path) };
  } finally {
    await window.close();
  }
}

const exportButton = '[role="dialog"] button[type="submit"]';

/** Runs in the page: waits until something of the document shows, and all of it is read. */
async function documentShown(): Promise<void> {
  const isReading = () =>
    [...document.querySelectorAll<HTMLElement>('.work-bar')].some(bar => bar.offsetParent);
  while (!document.querySelector('canvas') || isReading()) await new Promise(later => setTimeout(later, 100));
}

/** Runs in the page: waits until the dialog's button can be pressed. */
async function exportOffered(button: string): Promise<void> {
  while (!document.querySelector(`${button}:not([aria-disabled="true"])`)) {
    await new Promise(requestAnimationFrame);
  }
}

/** Runs in the page. */
const clickOn = (button: string): void => document.querySelector<HTMLElement>(button)!.click();
