// What the agent's tools ask about open documents, and how these hear of what the tools write.
import { existsSync } from 'node:fs';
import { realpath } from 'node:fs/promises';
import { basename, sep } from 'node:path';
import { inTodaysFormat, type LegacyConverter } from '#main/documents/opening/converting/convert-legacy.ts';
import { assertModifiable, readOfficePackage } from '#main/documents/passwords/open-password.ts';
import type { Desk } from '#main/documents/registry/desk.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { followMovedEntry } from '#main/documents/renaming/renaming.ts';
import type { Saving } from '#main/documents/saving/saving.ts';
import { namesSameFile } from '#main/files/recent/same-file.ts';
import type { FileChanges } from './file-changes.ts';

/** An Office file, decrypted where a window holds its password. */
export type OfficePackageFile = Awaited<ReturnType<typeof readOfficePackage>>;

export class AgentFiles {
  readonly #desk: Desk;
  readonly #changes: FileChanges;
  readonly #saving: Pick<Saving, 'saving' | 'saveDocument'>;
  readonly #legacy: LegacyConverter;
  /** Where files lay that the agent moved, by their paths of now. */
  readonly #moved = new Map<string, string>();
  /** Of locked files that the agent made, so that it can go on with them. */
  readonly #passwords = new Map<string, string>();

  constructor(
    desk: Desk,
    changes: FileChanges,
    saving: Pick<Saving, 'saving' | 'saveDocument'>,
    legacy: LegacyConverter,
  ) {
    this.#desk = desk;
    this.#changes = changes;
    this.#saving = saving;
    this.#legacy = legacy;
  }

  /**
   * Whether a window holds work that isn't saved yet on the file, or on one in the folder; also where the path leads
   * there by a link.
   */
  async hasUnsavedEdits(path: string): Promise<boolean> {
    const unsaved = this.#desk.registry
      .all()
      .filter(({ dirty, docId }) => dirty || this.#saving.saving(docId));
    return (await documentsAt(path, unsaved)).length > 0;
  }

  /** A file of an older format gives the package that it becomes. */
  async readPackage(path: string): Promise<OfficePackageFile> {
    const read = await readOfficePackage(this.#desk, path, this.#passwords.get(path));
    return { ...read, bytes: await inTodaysFormat(this.#legacy, read.bytes, basename(path)) };
  }

  /** The agent writes the file with this password. */
  keepPassword(path: string, password: string): void {
    this.#passwords.set(path, password);
  }

  /** Fails where a password to modify keeps the agent out; `bytes` are those that `readPackage` gave. */
  assertModifiable(path: string, bytes: Uint8Array): void {
    assertModifiable(this.#desk, path, bytes);
  }

  /** The file is about to be replaced by one with that digest. What one `turn` writes is undone together. */
  willWrite(digest: string, turn?: string): void {
    this.#desk.registry.agentWrites.note(digest, turn);
  }

  /** A copy of the file lies at `to`, and the file itself is about to go: windows that show it follow. */
  async moved(from: string, to: string): Promise<void> {
    this.#moved.delete(from);
    this.#moved.set(to, from);
    await this.#follow(from, to);
  }

  async #follow(from: string, to: string): Promise<void> {
    const [shown] = await documentsAt(from, this.#desk.registry.all());
    await followMovedEntry(this.#desk, shown?.filePath ?? from, to, true);
    await this.#changes.onFilesChanged([to]);
  }

  /** The turn that moved a file was taken back: it lies where it was. */
  async #followBack(path: string): Promise<void> {
    for (const [to, from] of this.#moved) {
      if ((path !== to && path !== from) || existsSync(to) || !existsSync(from)) continue;
      this.#moved.delete(to);
      await this.#follow(to, from);
    }
  }

  /** A file or folder was written or is gone. Settles when the windows that show it were told. */
  async written(path: string): Promise<void> {
    await this.#followBack(path);
    const shown = await documentsAt(path, this.#desk.registry.all());
    await this.#changes.onFilesChanged([path, ...shown.flatMap(({ filePath }) => filePath ?? [])]);
  }

  /** Has windows save their work on the file, or on those in the folder. False when some isn't saved afterwards. */
  async save(path: string): Promise<boolean> {
    const documents = await documentsAt(path, this.#desk.registry.all());
    for (const doc of documents) if (doc.dirty) await this.#saving.saveDocument(doc);
    return documents.every(({ dirty }) => !dirty);
  }
}

async function documentsAt(
  path: string,
  documents: readonly DocumentRecord[],
): Promise<readonly DocumentRecord[]> {
  const real = async (given: string) => realpath(given).catch(() => given);
  const within = documents.length > 0 ? `${await real(path)}${sep}` : '';
  const isThere = await Promise.all(
    documents.map(
      async ({ filePath }) =>
        filePath !== null &&
        ((await namesSameFile(filePath, path)) || (await real(filePath)).startsWith(within)),
    ),
  );
  return documents.filter((_, at) => isThere[at]);
}
