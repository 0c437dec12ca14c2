// Font files for threads that lay out and draw documents without a page: families that their canvases don't find by
// themselves. What the font service sent stays in a folder, so that each file is fetched once.
import { createHash } from 'node:crypto';
import { access, mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { writeAtomically } from '#main/files/atomic/write.ts';
import type { FontFaceFile } from '#render/fonts/brought-fonts.ts';
import { mostFetched, stylesheetFaces } from '#shared/stylesheet-faces.ts';
import { type FontCatalog, inOwnFiles } from './catalog.ts';
import { WebFonts } from './web-fonts.ts';

export class ThreadFonts {
  readonly #catalog: FontCatalog;
  readonly #folder: string;
  readonly #mayFetch: () => boolean;
  readonly #service: WebFonts;
  /** By name: what is on its way or has come. */
  readonly #kept = new Map<string, Promise<string | undefined>>();

  constructor(
    catalog: FontCatalog,
    folder: string,
    mayFetch: () => boolean,
    service = new WebFonts(url => url),
  ) {
    this.#catalog = catalog;
    this.#folder = folder;
    this.#mayFetch = mayFetch;
    this.#service = service;
  }

  /** A family that can't be found or fetched has no files. */
  async filesFor(families: readonly string[]): Promise<readonly FontFaceFile[]> {
    await this.#catalog.load();
    const hidden = families.flatMap(family =>
      inOwnFiles(this.#catalog.hiddenFaces(family)).map(({ path, weight, italic }) => ({
        family,
        path,
        weight,
        italic,
      })),
    );
    if (!this.#mayFetch()) return hidden;
    const fetched: FontFaceFile[] = [];
    // One after the other: a service that can't be reached isn't asked for every family.
    for (const family of this.#catalog.missing(families).slice(0, mostFetched))
      fetched.push(...(await this.#fetched(family)));
    return [...hidden, ...fetched];
  }

  async #fetched(family: string): Promise<readonly FontFaceFile[]> {
    const stylesheet = await this.#file(
      `styles of ${family.toLowerCase()}`,
      this.#service.stylesheetOf(family),
    );
    if (!stylesheet) return [];
    const faces = stylesheetFaces(await readFile(stylesheet, 'utf8'));
    const files = await Promise.all(
      faces.map(async ({ url, weight, style }) => {
        const path = await this.#file(url, url);
        return path ? [{ family, path, weight, italic: style === 'italic' }] : [];
      }),
    );
    return files.flat();
  }

  /** Where the service's answer lies. There is no address while the service is left alone. */
  #file(name: string, address: string | undefined): Promise<string | undefined> {
    const known = this.#kept.get(name) ?? this.#fetchFile(name, address);
    this.#kept.set(name, known);
    return known;
  }

  async #fetchFile(name: string, address: string | undefined): Promise<string | undefined> {
    const path = join(this.#folder, createHash('sha256').update(name).digest('hex').slice(0, 32));
    const isThere = await access(path).then(
      () => true,
      () => false,
    );
    if (isThere) return path;
    const { status, body } = address ? await this.#service.answer(address, undefined) : { status: 503 };
    if (status === 200 && body !== undefined) {
      await mkdir(this.#folder, { recursive: true });
      await writeAtomically(path, body as string | Uint8Array);
      return path;
    }
    // The service says that there is no such family; anything else may pass.
    if (status !== 400 && status !== 404) this.#kept.delete(name);
    return undefined;
  }
}
