// Notes which window showed each recovered document, so that it comes back where it was.
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { mkdir, readdir, rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { readJsonState } from '#main/files/stores/json-state.ts';
import { Turns } from '#shared/turns.ts';

type Slots = Readonly<Record<string, number>>;

const isSlots = (value: unknown): value is Slots =>
  typeof value === 'object' &&
  value !== null &&
  !Array.isArray(value) &&
  Object.values(value).every(slot => Number.isSafeInteger(slot) && slot >= 1);

export class WindowNotes {
  readonly #folder: string;
  readonly #path: string;
  readonly #turns = new Turns();

  constructor(folder: string) {
    this.#folder = folder;
    this.#path = join(folder, 'windows.json');
  }

  async read(): Promise<Slots> {
    await this.#turns.idle(this.#path);
    return (await readJsonState(this.#path, isSlots)) ?? {};
  }

  /** Without a slot the file's note goes. A note that can't be written only costs the right window. */
  note(path: string, slot?: number): Promise<void> {
    return this.#turns.run(this.#path, async () => {
      try {
        const there = new Set(await readdir(this.#folder).catch((): string[] => []));
        const name = basename(path);
        const others = Object.entries((await readJsonState(this.#path, isSlots)) ?? {}).filter(
          ([other]) => other !== name && there.has(other),
        );
        const notes = Object.fromEntries(slot === undefined ? others : [...others, [name, slot]]);
        if (Object.keys(notes).length === 0) return await rm(this.#path, { force: true });
        await mkdir(this.#folder, { recursive: true });
        await writeAtomically(this.#path, JSON.stringify(notes));
      } catch (error) {
        console.warn('Could not note the AutoRecover windows', path, slot, error);
      }
    });
  }

  /** For the end of the application, when nothing can wait. */
  forgetGoneSync(): void {
    try {
      const there = new Set(readdirSync(this.#folder));
      const notes = Object.entries(JSON.parse(readFileSync(this.#path, 'utf8'))).filter(([name]) =>
        there.has(name),
      );
      if (notes.length === 0) rmSync(this.#path, { force: true });
      else writeFileSync(this.#path, JSON.stringify(Object.fromEntries(notes)));
    } catch {
      // No notes, or a folder that can't be written: the next launch passes over what is gone.
    }
  }
}
