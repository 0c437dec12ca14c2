// Turns what other programs did to the files of open documents into events for the windows that show them.
import { dirname, resolve, sep } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { canKeepSteps } from '#main/documents/registry/agent-steps.ts';
import type { Desk } from '#main/documents/registry/desk.ts';
import type { DiskOutcome, ReloadWith } from '#main/documents/registry/disk-checks.ts';
import {
  type DocumentRecord,
  isWorkedOnSince,
  openedDocument,
  workMark,
} from '#main/documents/registry/document-record.ts';
import type { OpenedDocument } from '#shared/documents/documents.ts';
import { GoneOnDisk } from './gone-files.ts';
import { FileReleaseWatch } from './release-watch.ts';

export interface FileChangesParts {
  /** The document with its content, as the page takes it. */
  readonly content: (doc: DocumentRecord) => Promise<OpenedDocument>;
  /** Keeps the window's unsaved work as a version; answers its name, and fails when that can't be done. */
  readonly keepUnsaved: (doc: DocumentRecord) => Promise<string | undefined>;
  readonly releaseWatch?: FileReleaseWatch;
}

/** So long a document's check holds up that of the next. */
const longestLookMs = 2000;

export class FileChanges {
  readonly #desk: Desk;
  readonly #parts: FileChangesParts;
  readonly #gone = new GoneOnDisk();
  readonly releases: FileReleaseWatch;

  constructor(desk: Desk, parts: FileChangesParts) {
    this.#desk = desk;
    this.#parts = parts;
    this.releases = parts.releaseWatch ?? new FileReleaseWatch();
  }

  /** Files changed on disk; no paths mean that any may have. */
  async onFilesChanged(paths: readonly string[]): Promise<void> {
    const touched = new Set(paths.map(pathKey));
    const { registry } = this.#desk;
    this.#gone.retain(docId => registry.get(docId) !== undefined);
    for (const doc of registry.all()) {
      if (doc.filePath === null || (touched.size > 0 && !touchesPath(touched, doc.filePath))) continue;
      // A drive that doesn't answer keeps only its own documents from being looked at.
      await Promise.race([this.#look(doc), sleep(longestLookMs, undefined, { ref: false })]);
    }
  }

  /** Never fails: a document that can't be looked at says nothing about the others. */
  async #look(doc: DocumentRecord): Promise<void> {
    try {
      // The new place of a moved file may have changed as well.
      if ((await this.onFileChanged(doc)) === 'moved') await this.onFileChanged(doc);
    } catch (error) {
      console.error(`[file-changes] ${doc.docId}: the file could not be looked at`, error);
    }
  }

  /** Compares one document with its file and tells its window. Answers what was told. */
  async onFileChanged(doc: DocumentRecord, onCheckFailed?: (error: unknown) => void): Promise<DiskOutcome> {
    const from = doc.filePath;
    const check = this.#desk.checks.externalChange(doc);
    const outcome = await check.catch((error: unknown): DiskOutcome => {
      const known = failedCheckOutcome(error);
      if (!known) onCheckFailed?.(error);
      return known;
    });
    return this.#tell(doc, from, outcome);
  }

  /** The same for a save that is about to go over the file; a check that can't be made fails. */
  async checkBeforeSave(doc: DocumentRecord): Promise<DiskOutcome> {
    const from = doc.filePath;
    return this.#tell(doc, from, await this.#desk.checks.externalChangeBeforeSave(doc));
  }

  async #tell(doc: DocumentRecord, from: string | null, outcome: DiskOutcome): Promise<DiskOutcome> {
    const { registry, senders } = this.#desk;
    if (!registry.holds(doc)) return undefined;
    const { docId } = doc;
    if (this.#gone.settle(docId, outcome)) senders.sendDocumentEvent({ event: 'found', docId });
    if (outcome === 'moved') {
      if (from === null || doc.filePath === null) return undefined;
      await this.#desk.happened.fileMoved.settled({ from, to: doc.filePath, documents: [doc] });
      senders.sendDocumentEvent({ event: 'moved', document: openedDocument(doc) });
    } else if (outcome === 'reloaded') {
      return this.tellReloaded(doc);
    } else if (outcome === 'conflict') {
      this.#tellConflict(doc);
    } else if (outcome) {
      senders.sendDocumentEvent({ event: outcome, docId });
    }
    return outcome;
  }

  /** Also for a page whose editor was made from older content. */
  async tellReloaded(doc: DocumentRecord, discarded?: number, isRestored = false): Promise<DiskOutcome> {
    const { registry, senders, happened } = this.#desk;
    const document = await this.#parts.content(doc);
    // Another reload meanwhile tells its own content; work that crossed this one keeps the old.
    if (!registry.holds(doc) || doc.revision !== document.revision) return undefined;
    // The document shows what is on disk.
    happened.workSettled.emit({ docId: doc.docId });
    senders.sendDocumentEvent({
      event: 'reloaded',
      document,
      byAgent: registry.agentWrites.isSource(doc),
      asksForSteps: canKeepSteps(doc),
      hasOwnVersion: doc.ownVersion?.revision === doc.revision,
      ...(isRestored && { isRestored }),
      ...(discarded === undefined ? {} : { discarded }),
    });
    happened.unsavedChanged.emit();
    return 'reloaded';
  }

  /**
   * The file's content takes the place of the unsaved work, such as a version that the person brought back. That work
   * becomes a version first; what is done since then is a conflict again.
   */
  async takeTheirs(doc: DocumentRecord, reloadWith: ReloadWith = {}, isRestored = false): Promise<void> {
    const discarded = doc.editGeneration ?? 0;
    const mark = workMark(doc);
    const ownVersion = doc.dirty ? await this.#parts.keepUnsaved(doc) : undefined;
    if (isWorkedOnSince(doc, mark)) return void (await this.onFileChanged(doc));
    const outcome = await this.#desk.checks.reload(doc, { ...reloadWith, ownVersion });
    if (outcome === 'reloaded') await this.tellReloaded(doc, discarded, isRestored);
    else if (outcome === 'conflict') this.#tellConflict(doc);
    else if (outcome === 'deleted') {
      this.#desk.senders.sendDocumentEvent({ event: outcome, docId: doc.docId });
    }
  }

  #tellConflict(doc: DocumentRecord): void {
    const { registry, senders } = this.#desk;
    const byAgent = registry.agentWrites.isSource(doc);
    senders.sendDocumentEvent({ event: 'conflict', docId: doc.docId, byAgent });
  }

  /** The next save goes over the other program's version, without asking again. */
  keepMine(doc: DocumentRecord): void {
    doc.acceptedConflictStamp = doc.conflictStamp;
    doc.acceptedConflictDigest = doc.conflictDigest;
    doc.conflictStamp = doc.conflictDigest = undefined;
    // Even with no edit left, the file holds something else.
    doc.dirty = doc.beganUnsaved = true;
    this.#desk.senders.sendDocumentEvent({ event: 'conflict-resolved', docId: doc.docId });
  }

  /** The document's file holds it: nobody waits for the file or misses it any longer. */
  saved(docId: string): void {
    this.releases.stop(docId);
    if (this.#gone.settle(docId, undefined)) this.#desk.senders.sendDocumentEvent({ event: 'found', docId });
  }

  /** A save found the file held by another program: its window saves again when the program lets go. */
  waitForRelease(doc: DocumentRecord, path: string): void {
    this.releases.watch(doc.docId, path, () => {
      this.#released(doc, path).catch(error =>
        console.error(`[file-release] ${doc.docId}: check after release failed`, error),
      );
    });
  }

  /** That program may have saved the file: the window hears of its changes before it saves over them. */
  async #released(doc: DocumentRecord, path: string): Promise<void> {
    const isCurrent = () => this.#desk.registry.holds(doc) && doc.filePath === path;
    if (!isCurrent()) return;
    let failed = false;
    const onFailure = () => {
      failed = true;
    };
    for (let checks = 0; checks < 3; checks++) {
      if ((await this.onFileChanged(doc, onFailure)) !== 'moved') break;
    }
    if (failed) {
      if (isCurrent()) this.waitForRelease(doc, path);
    } else if (this.#desk.registry.holds(doc)) {
      this.#desk.senders.sendDocumentEvent({ event: 'released', docId: doc.docId });
    }
  }
}

const pathKey = (path: string) => resolve(path).normalize('NFC').toLowerCase();

/** A changed folder reaches the documents inside it. */
function touchesPath(touched: ReadonlySet<string>, path: string): boolean {
  for (let key = pathKey(path); ; key = dirname(key)) {
    if (touched.has(key)) return true;
    if (dirname(key) === key || !key.includes(sep)) return false;
  }
}

/** A file that vanished while it was compared is gone; other failures say nothing about it. */
function failedCheckOutcome(error: unknown): DiskOutcome {
  const { code } = (error ?? {}) as NodeJS.ErrnoException;
  return code === 'ENOENT' || code === 'ENOTDIR' ? 'deleted' : undefined;
}
