// Keeps the unsaved state of documents on disk, so that a crash costs no more than what was typed since the last copy.
import { renameSync, rmSync } from 'node:fs';
import { mkdir, readdir, readFile, rename, rm } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { type FileContent, piecesOf } from '#core/zip/pieced-file.ts';
import { removeStaleTempFiles } from '#main/files/atomic/sweep.ts';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { exists } from '#main/files/recent/same-file.ts';
import { Turns } from '#shared/turns.ts';
import { digestOf, digestOfFile, isCovered, noteSave, saveNotePath } from './covered-copies.ts';
import {
  type Holder,
  type HolderNote,
  holderNotePath,
  readHolderNote,
  writeHolderNote,
} from './holder-notes.ts';
import { isPhotosFile, PhotosBeside, photosPath } from './photos-beside.ts';
import { autoRecoverName, baseNotePath, isRecoveryFile, sourceNotePath } from './recovery-names.ts';
import { WindowNotes } from './window-notes.ts';

/** The unsaved state of one document. */
export interface Snapshot {
  readonly docId: string;
  readonly name: string;
  /** Encrypted where the document has a password to open. */
  readonly content: FileContent;
  /** The page's count of edits that it holds. */
  readonly editGeneration: number;
  /** The saved file that the document came from; null for one that has none. */
  readonly source: string | null;
  /** What that file held when the work began, where it is known. */
  readonly base?: FileContent | undefined;
  /** The open document in which this one lies. */
  readonly holder?: Holder | undefined;
  /** The place of the window that shows it. */
  readonly slot?: number;
}

interface Kept {
  readonly path: string;
  readonly photos: PhotosBeside;
  /** Whose digest is noted. */
  base?: FileContent;
  /** Of the copy on disk. */
  digest?: string;
  editGeneration: number;
  slot?: number | undefined;
  holderNote?: HolderNote | undefined;
  /** No editor has shown it yet: it may be all that is left of a damaged document. */
  isUnread?: boolean;
}

const newlyKept = (path: string, editGeneration: number): Kept => ({
  path,
  photos: new PhotosBeside(path),
  editGeneration,
});

/** The copy itself, and what lies beside it. */
const filesOf = (path: string) => [
  path,
  sourceNotePath(path),
  baseNotePath(path),
  saveNotePath(path),
  holderNotePath(path),
  photosPath(path),
];

const asideOf = (path: string) => `${path}.failed`;

/** As `setAside`, while the application ends. */
function setAsideSync(path: string): void {
  for (const [from, to] of [
    [path, asideOf(path)],
    [photosPath(path), photosPath(asideOf(path))],
  ] as const) {
    try {
      renameSync(from, to);
    } catch {
      // Most copies have no photos beside them.
    }
  }
}

export class AutoRecover {
  readonly folder: string;
  readonly #notes: WindowNotes;
  readonly #kept = new Map<string, Kept>();
  /** Snapshots asked for so far: one that comes while another is being discarded is wanted. */
  readonly #asked = new Map<string, number>();
  /** The steps for one document follow each other, so that a late one never brings an old path back. */
  readonly #turns = new Turns();

  constructor(folder: string) {
    this.folder = folder;
    this.#notes = new WindowNotes(folder);
  }

  /** Fails when the copy can't be written; the page tries again with its next one. */
  async write(snapshot: Snapshot): Promise<void> {
    const { docId, name, content, editGeneration, source, base, holder, slot } = snapshot;
    const isFirst = !this.#kept.has(docId);
    const kept = this.#keptOf(docId, name, editGeneration);
    this.#asked.set(docId, (this.#asked.get(docId) ?? 0) + 1);
    await this.#turns.run(docId, async () => {
      await mkdir(this.folder, { recursive: true, mode: 0o700 });
      const note = sourceNotePath(kept.path);
      if (source !== null && (isFirst || !(await exists(note)))) await writeAtomically(note, source);
      if (source !== null && base && kept.base !== base) {
        await writeAtomically(baseNotePath(kept.path), await digestOf(piecesOf(base)));
        kept.base = base;
      }
      await this.#noteHolder(kept, holder);
      const copied = await kept.photos.leaveOut(content);
      const pieces = piecesOf(copied);
      const digest = await digestOf(pieces);
      // The copy of a run before tells when its work was done, until there is more of it.
      const isAdopted = !isFirst && kept.digest === undefined;
      if (!isAdopted || digest !== (await digestOfFile(kept.path).catch(() => undefined)))
        await writeAtomically(kept.path, pieces, { mode: 0o600 });
      if (copied === content) await kept.photos.forget();
      kept.editGeneration = editGeneration;
      kept.digest = digest;
      if (slot !== undefined && slot !== kept.slot) await this.#noteWindow(kept, slot);
    });
  }

  /** Its copy has a path from now on, also when there is none yet. */
  #keptOf(docId: string, name: string, editGeneration = 0): Kept {
    const known = this.#kept.get(docId);
    if (known) return known;
    const kept = newlyKept(join(this.folder, autoRecoverName(name, extname(name))), editGeneration);
    this.#kept.set(docId, kept);
    return kept;
  }

  async #noteHolder(kept: Kept, holder: Holder | undefined): Promise<void> {
    const note = holder && {
      object: holder.object,
      copy: this.#keptOf(holder.docId, holder.name).path,
      file: holder.file,
    };
    if (isDeepStrictEqual(note, kept.holderNote)) return;
    await writeHolderNote(kept.path, note);
    kept.holderNote = note;
  }

  /**
   * `file` is about to get `content`, with all work up to this count of edits. After a crash right behind that, the
   * copy isn't taken for unsaved work.
   */
  async saving(docId: string, upTo: number, file: string, content: FileContent): Promise<void> {
    const kept = this.#kept.get(docId);
    if (!kept || kept.editGeneration > upTo) return;
    // That of a copy from the run before isn't known yet.
    const digest = kept.digest ?? (await digestOfFile(kept.path).catch(() => undefined));
    if (!digest) return;
    await noteSave(kept.path, digest, file, content).catch(error =>
      console.warn('Could not note a save beside its AutoRecover copy', docId, error),
    );
  }

  /** The document's saved file has another path now. */
  async moved(docId: string, source: string): Promise<void> {
    const kept = this.#kept.get(docId);
    if (!kept) return;
    await this.#turns
      .run(docId, () => writeAtomically(sourceNotePath(kept.path), source))
      .catch(error => console.warn('Could not update AutoRecover source after move', docId, source, error));
  }

  /** The document's tab stands in another window now. */
  async placed(docId: string, slot: number): Promise<void> {
    const kept = this.#kept.get(docId);
    if (!kept) return;
    // The editor there counts its edits from the beginning, so each of its saves covers this copy.
    kept.editGeneration = 0;
    if (kept.slot === slot) return;
    await this.#turns.run(docId, async () => {
      if (this.#kept.get(docId) === kept && (await exists(kept.path))) await this.#noteWindow(kept, slot);
    });
  }

  async #noteWindow(kept: Kept, slot: number): Promise<void> {
    await this.#notes.note(kept.path, slot);
    kept.slot = slot;
  }

  /** The work up to this count of edits is saved or given up. A copy that holds later work stays. */
  async discard(docId: string, upTo = Number.POSITIVE_INFINITY): Promise<void> {
    const asked = this.#asked.get(docId);
    await this.#turns.idle(docId);
    const kept = this.#kept.get(docId);
    if (!kept || this.#asked.get(docId) !== asked || kept.editGeneration > upTo) return;
    this.#kept.delete(docId);
    this.#asked.delete(docId);
    await this.#remove(kept.path);
  }

  async #remove(path: string): Promise<void> {
    try {
      await rm(path, { force: true });
    } catch (error) {
      // While it is in use, the notes beside it tell the next launch that its work is saved.
      console.warn('Could not remove an AutoRecover copy', path, error);
      return;
    }
    for (const file of filesOf(path)) await rm(file, { force: true }).catch(() => {});
    await this.#notes.note(path);
  }

  /** The application ends as the person asked: nothing of this run is left to recover. */
  discardAllSync(): void {
    for (const { path, isUnread } of this.#kept.values()) {
      if (isUnread) {
        setAsideSync(path);
        continue;
      }
      for (const file of filesOf(path)) {
        try {
          rmSync(file, { force: true });
        } catch {
          // It is offered at the next launch instead.
        }
      }
    }
    this.#kept.clear();
    this.#notes.forgetGoneSync();
  }

  /** What a run before left, with the window that showed it. */
  async leftovers(): Promise<readonly { readonly path: string; readonly slot?: number }[]> {
    await this.#turns.allIdle();
    const own = new Set([...this.#kept.values()].map(({ path }) => path));
    const listed = () => readdir(this.folder).catch((): string[] => []);
    for (const name of (await listed()).filter(isRecoveryFile)) {
      const path = join(this.folder, name);
      if (!own.has(path) && (await isCovered(path))) await this.#remove(path);
    }
    const [names, slots] = [await listed(), await this.#notes.read()];
    // The application was killed before their copy was written, or after it was removed.
    const alone = names.filter(name => isPhotosFile(name) && !names.some(copy => photosPath(copy) === name));
    for (const path of alone.map(name => join(this.folder, name)))
      if (!Array.from(own, photosPath).includes(path)) await rm(path, { force: true }).catch(() => {});
    return names
      .filter(isRecoveryFile)
      .map(name => ({ path: join(this.folder, name), ...(slots[name] ? { slot: slots[name] } : {}) }))
      .filter(({ path }) => !own.has(path))
      .sort((one, other) => (one.path < other.path ? -1 : 1));
  }

  /** The saved file that a leftover's document came from. */
  sourceOf(path: string): Promise<string | undefined> {
    return readFile(sourceNotePath(path), 'utf8').catch(() => undefined);
  }

  /** The digest of what that file held when the work began. */
  baseOf(path: string): Promise<string | undefined> {
    return readFile(baseNotePath(path), 'utf8').catch(() => undefined);
  }

  /** Where a leftover goes back to that lay in another document. */
  holderOf(path: string): Promise<HolderNote | undefined> {
    return readHolderNote(path);
  }

  /** The open document that goes on with this copy. */
  documentOf(path: string): string | undefined {
    return Array.from(this.#kept).find(([, kept]) => kept.path === path)?.[0];
  }

  /**
   * A recovered document goes on with the file that it came from, until it is saved. Another document that is open may
   * have that file: its copies stay its own.
   */
  adopt(docId: string, path: string, holderNote?: HolderNote): void {
    if (Array.from(this.#kept.values()).some(kept => kept.path === path)) return;
    this.#kept.set(docId, { ...newlyKept(path, 0), holderNote, isUnread: true });
  }

  /** The document's editor stands. */
  read(docId: string): void {
    const kept = this.#kept.get(docId);
    if (kept) kept.isUnread = false;
  }

  /** The document's page crashed: its copy waits for the reloaded page as if a run before had left it. */
  release(docId: string): void {
    this.#kept.delete(docId);
  }

  /** A leftover that can't be opened is not offered again, but stays. Answers where. */
  async setAside(path: string): Promise<string> {
    await rename(path, asideOf(path)).catch(() => {});
    await rename(photosPath(path), photosPath(asideOf(path))).catch(() => {});
    await this.#notes.note(path);
    return asideOf(path);
  }

  /** Removes what interrupted copies left. */
  removeDeadWrites(): Promise<number> {
    return removeStaleTempFiles(this.folder);
  }
}
