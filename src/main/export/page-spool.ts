// Pages that wait on disk to be painted, so that no process holds a whole document. Each picture is kept once,
// however many pages show it.
import { createHash } from 'node:crypto';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { deserialize, serialize } from 'node:v8';
import { mostPdfPages } from '#shared/channels/export.ts';
import { UserFacingError } from '#types/errors.ts';
import type { ImagePrimitive, Scene, SceneFont } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import type { PageSource } from './paint-pages.ts';

export const spoolPrefix = 'kestro-pdf-pages-';

const mostBytes = 4 * 1024 * 1024 * 1024;
const picturesKept = 32;

interface StoredPage {
  readonly scene: Scene;
  /** Which primitive shows which picture. */
  readonly images: readonly (readonly [primitive: number, picture: string])[];
}

export class PdfSceneSpool {
  readonly #root: string;
  readonly #families = new Set<string>();
  readonly #pictures = new Map<string, string>();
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
  async add(scenes: readonly Scene[]): Promise<void> {
    for (const scene of scenes) {
      const index = this.#count++;
      if (index >= mostPdfPages) throw new Error('The document has too many pages for one PDF.');
      const images: [number, string][] = [];
      const primitives = [...scene.primitives];
      for (const [place, primitive] of scene.primitives.entries()) {
        if (primitive.kind === 'text') noteFamilies(primitive.font, this.#families);
        if (primitive.kind !== 'image') continue;
        images.push([place, await this.#storePicture(primitive)]);
        primitives[place] = { ...primitive, dataUri: '' };
      }
      const page: StoredPage = { scene: { ...scene, primitives }, images };
      await this.#write(`${index}.scene`, serialize(page));
    }
  }

  async remove(): Promise<void> {
    const folder = await this.#folder?.catch(() => undefined);
    if (folder) await rm(folder, { recursive: true, force: true });
  }

  async #storePicture({ dataUri }: ImagePrimitive): Promise<string> {
    const known = this.#pictures.get(dataUri);
    if (known) return known;
    const id = createHash('sha256').update(dataUri).digest('hex').slice(0, 32);
    const isNew = ![...this.#pictures.values()].includes(id);
    // The texts themselves aren't kept for long: a page's pictures mostly repeat on the next one.
    if (this.#pictures.size >= picturesKept) this.#pictures.delete(this.#pictures.keys().next().value!);
    this.#pictures.set(dataUri, id);
    if (isNew) await this.#write(`${id}.image`, Buffer.from(dataUri, 'latin1'));
    return id;
  }

  async #write(name: string, bytes: Uint8Array): Promise<void> {
    this.#bytes += bytes.length;
    if (this.#bytes > mostBytes) {
      throw new UserFacingError(
        tr(
          "This PDF exceeds this computer's memory budget. Export it in parts, or export a smaller page range or print area.",
        ),
      );
    }
    await writeFile(join(await this.folder(), name), bytes);
  }
}

function noteFamilies(font: SceneFont, families: Set<string>): void {
  for (const family of [font.family, font.alternativeFamily, ...(font.fallbackFamilies ?? [])]) {
    if (family) families.add(family);
  }
}

/** Every family that a text of these scenes asks for. */
export function familiesOf(scenes: readonly Scene[]): string[] {
  const families = new Set<string>();
  for (const { primitives } of scenes) {
    for (const item of primitives) if (item.kind === 'text') noteFamilies(item.font, families);
  }
  return [...families];
}

/** Reads the pages of a spool's folder back, with their pictures. `pages` picks and orders them, counted from 1. */
export function spooledPages(folder: string, count: number, pages?: readonly number[]): PageSource {
  const kept = new Map<string, string>();
  const picture = async (id: string) => {
    const dataUri = kept.get(id) ?? (await readFile(join(folder, `${id}.image`), 'latin1'));
    kept.delete(id);
    if (kept.size >= picturesKept) kept.delete(kept.keys().next().value!);
    kept.set(id, dataUri);
    return dataUri;
  };
  return {
    count: pages?.length ?? count,
    async page(index) {
      const number = pages ? pages[index]! - 1 : index;
      const stored: StoredPage = deserialize(await readFile(join(folder, `${number}.scene`)));
      const primitives = [...stored.scene.primitives];
      for (const [place, id] of stored.images) {
        primitives[place] = { ...(primitives[place] as ImagePrimitive), dataUri: await picture(id) };
      }
      return { ...stored.scene, primitives };
    },
  };
}
