// What the agent's tools ask about open documents, and how these hear of what the tools write.
import { readOfficePackage } from '#main/documents/passwords/open-password.ts';
import type { Desk } from '#main/documents/registry/desk.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import type { Saving } from '#main/documents/saving/saving.ts';
import { namesSameFile } from '#main/files/recent/same-file.ts';
import type { FileChanges } from './file-changes.ts';

/** An Office file, decrypted where a window holds its password. */
export type OfficePackageFile = Awaited<ReturnType<typeof readOfficePackage>>;

export class AgentFiles {
  readonly #desk: Desk;
  readonly #changes: FileChanges;
  readonly #saving: Pick<Saving, 'saving' | 'saveDocument'>;

  constructor(desk: Desk, changes: FileChanges, saving: Pick<Saving, 'saving' | 'saveDocument'>) {
    this.#desk = desk;
    this.#changes = changes;
    this.#saving = saving;
  }

  /** Whether a window holds work on the file that isn't in it yet; also where the path leads there by a link. */
  async hasUnsavedEdits(path: string): Promise<boolean> {
    const unsaved = this.#desk.registry
      .all()
      .filter(({ dirty, docId }) => dirty || this.#saving.saving(docId));
    return (await this.#among(unsaved, path)) !== undefined;
  }

  readPackage(path: string): Promise<OfficePackageFile> {
    return readOfficePackage(this.#desk, path);
  }

  /** The file is about to be replaced by one with that digest. */
  willWrite(digest: string): void {
    this.#desk.registry.agentWrites.note(digest);
  }

  /** A file or folder was written or is gone. Settles when the windows that show it were told. */
  async written(path: string): Promise<void> {
    const doc = await this.#among(this.#desk.registry.all(), path);
    await this.#changes.onFilesChanged([doc?.filePath ?? path]);
  }

  /** Has the window save its work on the file. False when it isn't in the file afterwards. */
  async save(path: string): Promise<boolean> {
    const doc = await this.#among(this.#desk.registry.all(), path);
    if (doc?.dirty) await this.#saving.saveDocument(doc);
    return !doc?.dirty;
  }

  async #among(documents: readonly DocumentRecord[], path: string): Promise<DocumentRecord | undefined> {
    for (const doc of documents)
      if (doc.filePath !== null && (await namesSameFile(doc.filePath, path))) return doc;
    return undefined;
  }
}
