// The person's own dictionary: one word a line, so that anybody can read and mend the file.
import { readFile } from 'node:fs/promises';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { ownForms } from '#shared/channels/spelling.ts';
import { Turns } from '#shared/turns.ts';

export class OwnWords {
  readonly #file: string;
  readonly #turns = new Turns();
  #words: Promise<Set<string>> | undefined;

  constructor(file: string) {
    this.#file = file;
  }

  async has(word: string): Promise<boolean> {
    const words = await this.#read();
    return ownForms(word).some(form => words.has(form));
  }

  async add(word: string): Promise<void> {
    await this.#turns.run('words', async () => {
      const words = await this.#read();
      const all = new Set([...words, word]);
      await writeAtomically(this.#file, `${[...all].join('\n')}\n`);
      this.#words = Promise.resolve(all);
    });
  }

  #read(): Promise<Set<string>> {
    this.#words ??= readWords(this.#file).catch(error => {
      this.#words = undefined;
      throw error;
    });
    return this.#words;
  }
}

/** Only a missing file is an empty one: all others would be written over. */
async function readWords(file: string): Promise<Set<string>> {
  const text = await readFile(file, 'utf8').catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return '';
    throw error;
  });
  return new Set(text.split(/\r?\n/).filter(word => word !== ''));
}
