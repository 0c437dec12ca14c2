// Keeps pictures that had to be converted on disk, so that a presentation that is opened again shows them at once.
import { createHash } from 'node:crypto';
import { mkdir, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { DeckPicture } from './deck-messages.ts';

/** The first line of each file; the next ones are its key, the picture's type and the length of what follows. */
const magic = 'kestro converted image 1';

/** What converted pictures may take on disk; at the next start the oldest go. */
const mostBytes = 256 * 1024 * 1024;

export class ConvertedImageStore {
  readonly #root: string;
  readonly #codeFolder: string;
  #folder: Promise<string> | undefined;

  /** `codeFolder` holds the built code that converts: what other code made isn't used. */
  constructor(root: string, codeFolder: string) {
    this.#root = root;
    this.#codeFolder = codeFolder;
  }

  /** The picture as it was converted earlier, else as `convert` makes it now. Fails only as `convert` does. */
  async converted(
    picture: DeckPicture,
    convert: (picture: DeckPicture) => Promise<DeckPicture | undefined>,
  ): Promise<DeckPicture | undefined> {
    const key = createHash('sha256').update(`${picture.mime}\0`).update(picture.bytes).digest('hex');
    this.#folder ??= this.#prepare();
    const file = await this.#folder.then(folder => join(folder, key)).catch(unavailable);
    const known = file && parseEntry(await readFile(file, 'latin1').catch(() => ''), key);
    if (known) return known;
    const made = await convert(picture);
    // What can't be converted now, perhaps for lack of memory, may be another time.
    if (file && made) await writeFile(file, entryText(made, key), 'latin1').catch(unavailable);
    return made;
  }

  async #prepare(): Promise<string> {
    const name = await buildFingerprint(this.#codeFolder);
    const folder = join(this.#root, name);
    await mkdir(folder, { recursive: true });
    const others = (await readdir(this.#root)).filter(each => each !== name);
    await Promise.all(others.map(each => rm(join(this.#root, each), { recursive: true, force: true })));
    await dropOldest(folder);
    return folder;
  }
}

function unavailable(error: Error): undefined {
  console.warn('[decks] converted pictures are not kept:', error.message);
}

const entryText = ({ mime, bytes }: DeckPicture, key: string): string => {
  const data = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length).toString('base64');
  return [magic, key, mime, data.length, data].join('\n');
};

/** The picture in a stored file; nothing for one of another key, and for one that wasn't written to its end. */
function parseEntry(text: string, key: string): DeckPicture | undefined {
  const [, found, storedKey, mime, length, data] =
    /^([^\n]*)\n([^\n]*)\n([^\n]+)\n(\d+)\n([A-Za-z0-9+/=]*)$/.exec(text) ?? [];
  const isWhole = found === magic && storedKey === key && Number(length) === data?.length;
  return isWhole ? { mime: mime!, bytes: new Uint8Array(Buffer.from(data, 'base64')) } : undefined;
}

/** Another text for each build of the code in a folder. */
async function buildFingerprint(folder: string): Promise<string> {
  const names = (await readdir(folder, { recursive: true })).filter(name => /\.[cm]?js$/.test(name)).sort();
  const hash = createHash('sha256');
  for (const name of names) {
    const { size, mtimeMs } = await stat(join(folder, name));
    hash.update(`${name}\n${size}\n${mtimeMs}\n`);
  }
  return hash.digest('hex');
}

async function dropOldest(folder: string): Promise<void> {
  const files = await Promise.all(
    (await readdir(folder)).map(async name => ({ name, ...(await sizeAndTime(join(folder, name))) })),
  );
  let total = 0;
  for (const { name, size } of files.sort((a, b) => b.time - a.time)) {
    total += size;
    if (total > mostBytes) await rm(join(folder, name), { force: true });
  }
}

async function sizeAndTime(file: string): Promise<{ readonly size: number; readonly time: number }> {
  const { size, mtimeMs } = await stat(file);
  return { size, time: mtimeMs };
}
