// Every installed face, by its family: what pages load, PDFs are drawn with and font menus list.
import { sep } from 'node:path';
import { startThread } from '#main/threads/thread-file.ts';
import type { ScannedFace } from './font-files.ts';
import { type FontFolders, scanFonts } from './scan.ts';

export interface CatalogFace extends ScannedFace {
  /** Names the face while the application runs. */
  readonly id: number;
}

/**
 * The faces of a family as canvases without a page can have them: all, or none where one lies in a collection, since its
 * texts would then show in another one, such as the bold face.
 */
export const inOwnFiles = (faces: readonly CatalogFace[]): readonly CatalogFace[] =>
  faces.every(({ index }) => index === undefined) ? faces : [];

export class FontCatalog {
  readonly #scan: () => Promise<readonly ScannedFace[]>;
  readonly #officeFolders: readonly string[];
  #loading: Promise<void> | undefined;
  #faces: readonly CatalogFace[] = [];
  #families = new Map<string, CatalogFace[]>();

  constructor(scan: () => Promise<readonly ScannedFace[]>, officeFolders: readonly string[] = []) {
    this.#scan = scan;
    this.#officeFolders = officeFolders;
  }

  /** Everybody waits for the one scan. */
  load(): Promise<void> {
    this.#loading ??= this.#scan().then(faces => {
      this.#faces = faces.map((face, id) => ({ ...face, id }));
      for (const face of this.#faces) {
        for (const family of face.families) {
          const key = family.toLowerCase();
          this.#families.set(key, [...(this.#families.get(key) ?? []), face]);
        }
      }
    });
    return this.#loading;
  }

  /** As menus list them: each family once, by its first name. */
  families(): string[] {
    const names = new Set(this.#faces.map(face => face.families[0]!).filter(name => !name.startsWith('.')));
    return [...names].sort((one, other) => one.localeCompare(other));
  }

  face(id: number): CatalogFace | undefined {
    return this.#faces[id];
  }

  /**
   * The faces of a family, one of each weight and slope. Files with a single face come before collections,
   * whose faces would have to be cut out.
   */
  facesFor(family: string): readonly CatalogFace[] {
    const all = this.#families.get(family.trim().toLowerCase()) ?? [];
    const chosen = new Map<string, CatalogFace>();
    for (const face of [...all].sort((one, other) => Number(one.index ?? -1) - Number(other.index ?? -1))) {
      const key = `${face.weight}|${face.italic}`;
      if (!chosen.has(key)) chosen.set(key, face);
    }
    return [...chosen.values()];
  }

  /** The faces of a family that a page can't find by itself: it lies in no folder of the system. */
  hiddenFaces(family: string): readonly CatalogFace[] {
    const faces = this.facesFor(family);
    const isHidden = (face: CatalogFace) =>
      this.#officeFolders.some(folder => face.path.startsWith(folder + sep));
    return faces.every(isHidden) ? faces : [];
  }

  /** The families of the list that this machine lacks. */
  missing(families: readonly string[]): string[] {
    return families.filter(family => !this.#families.has(family.trim().toLowerCase()));
  }

  /** The nearest face in slope, then in weight. */
  sourceForFace(family: string, bold: boolean, italic: boolean): CatalogFace | undefined {
    const wanted = bold ? 700 : 400;
    const distance = (face: CatalogFace) =>
      (face.italic === italic ? 0 : 1000) + Math.abs(face.weight - wanted);
    return [...this.facesFor(family)].sort((one, other) => distance(one) - distance(other))[0];
  }
}

/** Scans on a thread of its own, and here when that fails. */
export async function scanOffMain(
  cacheFile: string,
  { system, office }: FontFolders,
): Promise<readonly ScannedFace[]> {
  const roots = [...system, ...office];
  const thread = startThread(new URL('./font-scan.thread.ts', import.meta.url), {
    workerData: { roots, cacheFile },
  });
  thread.unref();
  try {
    return await new Promise<readonly ScannedFace[]>((done, fail) => {
      thread.once('message', (answer: { faces?: readonly ScannedFace[]; error?: string }) =>
        answer.faces ? done(answer.faces) : fail(new Error(answer.error)),
      );
      thread.once('error', fail);
      thread.once('exit', code => fail(new Error(`exit ${code}`)));
    });
  } catch (error) {
    console.warn('[fonts] font thread failed, scanning on main:', error);
    return scanFonts(roots, cacheFile);
  } finally {
    void thread.terminate();
  }
}
