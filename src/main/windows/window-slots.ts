// Which windows the next launch opens again.
import { readFile } from 'node:fs/promises';
import { writeAtomically } from '#main/files/atomic/write.ts';
import type { Workbench } from './workbench.ts';

export class WindowSlots {
  readonly #file: string;
  readonly #workbench: Workbench;
  readonly #quitConfirmed: () => boolean;
  #last: Promise<void> = Promise.resolve();

  constructor(file: string, workbench: Workbench, quitConfirmed: () => boolean) {
    this.#file = file;
    this.#workbench = workbench;
    this.#quitConfirmed = quitConfirmed;
  }

  /** One window where nothing was kept. */
  async read(): Promise<readonly number[]> {
    try {
      const { slots } = JSON.parse(await readFile(this.#file, 'utf8'));
      const valid = [...new Set<number>(slots)].filter(slot => Number.isSafeInteger(slot) && slot > 0);
      return valid.length ? valid : [1];
    } catch {
      return [1];
    }
  }

  /** Quitting, and closing the last window, leave the list as it was. */
  save(): Promise<void> {
    const slots = this.#workbench.slots();
    if (this.#quitConfirmed() || slots.length === 0) return this.#last;
    this.#last = this.#last
      .then(() => writeAtomically(this.#file, JSON.stringify({ slots })))
      .catch(error => console.error('[kestro] could not keep the open windows', error));
    return this.#last;
  }
}
