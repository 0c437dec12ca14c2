// Pictures of slides of presentations that aren't open. They are kept on disk for as long as the file stays as it is,
// so that a second look draws nothing.
import { createHash } from 'node:crypto';
import { mkdir, open, readFile, stat, utimes, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { contentStampOf } from '#main/documents/registry/file-stamp.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import { Turns } from '#shared/turns.ts';

export const pictureWidth = 1280;

export interface DrawnSlides {
  /** How many slides the presentation has. */
  readonly total: number;
  /** By slide, from 0; those that the presentation hasn't are left out. */
  readonly pictures: readonly { readonly index: number; readonly png: Uint8Array }[];
}

export type DrawSlides = (
  bytes: Uint8Array,
  slides: readonly number[],
  signal?: AbortSignal,
) => Promise<DrawnSlides>;

const digest = (text: string) => createHash('sha256').update(text).digest('hex').slice(0, 32);

export class SlidePictures {
  readonly root: string;
  readonly #draw: DrawSlides;
  /** One presentation is drawn at a time: each may take much memory. */
  readonly #turns = new Turns();

  constructor(root: string, draw: DrawSlides) {
    this.root = root;
    this.#draw = draw;
  }

  /**
   * The slides as pictures. `read` gives the presentation without its password, where the file has one; nothing of
   * such a file is kept. Fails as reading and drawing do.
   */
  async slides(
    path: string,
    wanted: readonly number[],
    read: () => Promise<Uint8Array> = () => readBytes(path),
    signal?: AbortSignal,
  ): Promise<DrawnSlides> {
    const folder = await this.#folderOf(path);
    return this.#turns.run('drawing', async () => {
      const kept = await keptSlides(folder, wanted);
      if (kept) return kept;
      const drawn = await this.#draw(await read(), wanted, signal);
      if (await isPlain(path)) await keep(folder, drawn);
      return drawn;
    });
  }

  /** The file that holds one slide's picture, below `root`; nothing where it can't be drawn or may not be kept. */
  async file(path: string, slide = 0): Promise<string | undefined> {
    try {
      const folder = await this.#folderOf(path);
      const { pictures } = await this.slides(path, [slide]);
      const now = new Date();
      // Presentations that nobody looked at for long go first.
      await utimes(dirname(folder), now, now);
      return pictures.length > 0 ? join(folder, pictureName(slide)) : undefined;
    } catch (error) {
      console.warn(`[previews] ${basename(path)} can’t be drawn:`, error);
      return undefined;
    }
  }

  async #folderOf(path: string): Promise<string> {
    return join(this.root, digest(path), digest(contentStampOf(await stat(path, { bigint: true }))));
  }
}

const pictureName = (slide: number) => `slide-${slide + 1}.png`;
const totalName = 'total';

/** Pictures of a file with a password would tell without it what it holds. */
async function isPlain(path: string): Promise<boolean> {
  const file = await open(path);
  try {
    const { buffer } = await file.read({ buffer: Buffer.alloc(2), position: 0 });
    return buffer.toString('latin1') === 'PK';
  } finally {
    await file.close();
  }
}

/** Nothing unless all of them are there. */
async function keptSlides(folder: string, wanted: readonly number[]): Promise<DrawnSlides | undefined> {
  try {
    const total = Number(await readFile(join(folder, totalName), 'utf8'));
    const pictures = await Promise.all(
      wanted
        .filter(index => index < total)
        .map(async index => ({ index, png: await readBytes(join(folder, pictureName(index))) })),
    );
    return { total, pictures };
  } catch {
    return undefined;
  }
}

async function keep(folder: string, { total, pictures }: DrawnSlides): Promise<void> {
  await mkdir(folder, { recursive: true, mode: 0o700 });
  await Promise.all(pictures.map(({ index, png }) => writeFile(join(folder, pictureName(index)), png)));
  await writeFile(join(folder, totalName), String(total));
}
