// Pages that wait on disk to be painted, so that no process holds a whole document. Each picture is kept once,
// however many pages show it.
import { createHash } from 'node:crypto';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type SceneBatch, unpackedScene } from '#painting/scene/scene-batch.ts';
import { mostPdfPages } from '#shared/channels/export.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { PageSource } from './paint-pages.ts';

export const spoolPrefix = 'kestro-pdf-pages-';

const mostBytes = 4 * 1024 * 1024 * 1024;
const picturesKept = 32;

export class PdfSceneSpool {
  readonly #root: string;
  readonly #families = new Set<string>();
  readonly #pictures = new Set<string>();
  #folder: Promise<string> | undefined;
  #count = 0;
  #bytes = 0;

  constructor(root: string) {
    this.#root = root;
  }

  get count(): number {
    return this.#count;
  }

  /** Every family that a text of the pages asks for, also as a fallback. */
  get families(): readonly string[] {
    return [...this.#families];
  }

  /** The folder of the pages, made when first asked for. */
  folder(): Promise<string> {
    this.#folder ??= mkdtemp(join(this.#root, spoolPrefix));
    return this.#folder;
  }

  /** Appends pages in their order. Fails when there are more than one export may have. */
  async add({ families, pages }: SceneBatch): Promise<void> {
    for (const family of families) this.#families.add(family);
    for (const { scene, pictures } of pages) {
      const index = this.#count++;
      if (index >= mostPdfPages) throw new Error('The document has too many pages for one PDF.');
      const ids: string[] = [];
      for (const picture of pictures) ids.push(await this.#storePicture(picture));
      await this.#write(`${index}.scene`, [Buffer.from(`${ids.join(' ')}\n`), scene]);
    }
  }

  async remove(): Promise<void> {
    const folder = await this.#folder?.catch(() => undefined);
    if (folder) await rm(folder, { recursive: true, force: true });
  }

  async #storePicture(picture: Uint8Array): Promise<string> {
    const id = createHash('sha256').update(picture).digest('hex').slice(0, 32);
    if (this.#pictures.has(id)) return id;
    this.#pictures.add(id);
    await this.#write(`${id}.image`, [picture]);
    return id;
  }

  async #write(name: string, pieces: readonly Uint8Array[]): Promise<void> {
    for (const { length } of pieces) this.#bytes += length;
    if (this.#bytes > mostBytes) {
      throw new UserFacingError(
        tr(
          "This PDF exceeds this computer's memory budget. Export it in parts, or export a smaller page range or print area.",
        ),
      );
    }
    await writeFile(join(await this.folder(), name), pieces);
  }
}

/** Reads the pages of a spool's folder back, with their pictures. `pages` picks and orders them, counted from 1. */
export function spooledPages(folder: string, count: number, pages?: readonly number[]): PageSource {
  const kept = new Map<string, string>();
  const picture = async (id: string) => {
    const dataUri = kept.get(id) ?? (await readFile(join(folder, `${id}.image`), 'utf8'));
    kept.delete(id);
    if (kept.size >= picturesKept) kept.delete(kept.keys().next().value!);
    kept.set(id, dataUri);
    return dataUri;
  };
  return {
    count: pages?.length ?? count,
    async page(index) {
      const number = pages ? pages[index]! - 1 : index;
      const stored = await readFile(join(folder, `${number}.scene`));
      const line = stored.indexOf('\n');
      const pictures: string[] = [];
      for (const id of stored.toString('latin1', 0, line).match(/\w+/g) ?? [])
        pictures.push(await picture(id));
      return unpackedScene(stored.subarray(line + 1), pictures);
    },
  };
}
