// How long a person waits for a long list to be sorted, and for the save right behind that.
import { statSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import { PlainWindow } from './plain-window.ts';
import { sheetShown } from './shown-entries.ts';

/** Until nothing is done any longer behind the last step. */
const restMs = 9000;

export interface SortedTimes {
  readonly first: number;
  readonly second: number;
  /** With one more value typed, right behind the second sort, and once more after another value. */
  readonly save: number;
  readonly nextSave: number;
}

/** The file's first column holds numbers in no order. */
export async function sortedInWindow(file: Uint8Array): Promise<SortedTimes> {
  const name = 'Rows.xlsx';
  const window = await PlainWindow.start({ [name]: file });
  const saved = async () => {
    for (const [key, code] of [
      ['7', 55],
      ['Enter', 13],
    ] as const)
      await window.press(key, code);
    const written = () => statSync(window.path(name)).mtimeMs;
    const before = written();
    const since = performance.now();
    await window.command('s');
    while (written() === before) await sleep(2);
    return performance.now() - since;
  };
  try {
    await window.evaluate(sheetShown);
    await sleep(restMs);
    const first = await window.evaluate(sortedRows, 'Sort Z to A');
    await sleep(restMs);
    const second = await window.evaluate(sortedRows, 'Sort A to Z');
    const save = await saved();
    await sleep(restMs);
    return { first, second, save, nextSave: await saved() };
  } finally {
    await window.close();
  }
}

/** Runs in the page: answers the milliseconds until the active cell holds another value. */
async function sortedRows(button: string): Promise<number> {
  const find = (role: string, label: string) =>
    [...document.querySelectorAll<HTMLElement>(role)].find(
      each => (each.ariaLabel ?? each.textContent)?.trim() === label,
    );
  find('[role="tab"]', 'Data')!.click();
  while (!find('button', button)) await new Promise(requestAnimationFrame);
  const value = () => document.querySelector<HTMLTextAreaElement>('.bar-field textarea')!.value;
  const before = value();
  const since = performance.now();
  find('button', button)!.click();
  while (value() === before) await new Promise(later => setTimeout(later, 2));
  return performance.now() - since;
}
