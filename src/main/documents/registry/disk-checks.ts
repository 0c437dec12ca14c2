// Compares open documents with their files and takes over what other programs wrote.
import type { BigIntStats } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { dirname, extname, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { statOrNone } from '#main/files/atomic/file-identity.ts';
import { findInTree } from '#main/files/find-in-tree.ts';
import { Turns } from '#shared/turns.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { withAgentStep } from './agent-steps.ts';
import {
  type CarriedSteps,
  type DocumentRecord,
  isStreamed,
  isWorkedOnSince,
  type MemoryLease,
  workMark,
} from './document-record.ts';
import type { DocumentRegistry } from './document-registry.ts';
import { contentStampOf, driveOf, fileIdOf, stampOf } from './file-stamp.ts';
import { digestOf, ownContentOnDisk } from './own-writes.ts';

/**
 * Nothing when the file holds the document's own content, or when nothing can be said yet; `unreadable` when another
 * program left something there that doesn't open.
 */
export type DiskOutcome = 'moved' | 'reloaded' | 'conflict' | 'deleted' | 'unreadable' | undefined;

/** An encrypted file opens with this password instead of the document's own. */
export interface ReloadWith {
  readonly openPassword?: string | undefined;
  /** The name of the version that holds the unsaved work, which goes. */
  readonly ownVersion?: string | undefined;
}

/** A file's content as a document holds it. */
export interface ReadContent {
  readonly bytes: Uint8Array;
  readonly fileBytes?: Uint8Array;
  readonly openPassword?: string;
  readonly lease?: MemoryLease;
}

/** Reads, unlocks and checks a document's file as opening does. */
export type ReadAgain = (
  doc: DocumentRecord,
  path: string,
  password: string | undefined,
) => Promise<ReadContent>;

/** Keeps what the document's file held as a version; answers its name. */
export type KeepOwn = (doc: DocumentRecord) => Promise<string | undefined>;

const mostSearched = 20_000;
/** A page that shows none of them, such as one without an editor, never edits either. */
const mostReloadsKept = 8;

/** The folder with those beside it, unless that is a whole disk. */
function aroundFolderOf(path: string): string {
  const folder = dirname(path);
  const around = dirname(folder);
  return dirname(around) === around ? folder : around;
}

export class DiskChecks {
  readonly #registry: DocumentRegistry;
  readonly #readAgain: ReadAgain;
  readonly #keepOwn: KeepOwn;
  /** The folder of the project that a file belongs to: there, one that was moved is looked for, else near its old place. */
  projectFolder: (path: string) => Promise<string | undefined> = async () => undefined;
  /** Shared by all documents that are missed at the same moment, as when a folder was moved. */
  readonly #searching = { count: 0, left: mostSearched };
  readonly #turns = new Turns();
  /** What documents were before the reloads that their pages may not show yet: an edit made there crosses them. */
  readonly #before = new Map<string, readonly ReloadedFrom[]>();

  constructor(registry: DocumentRegistry, readAgain: ReadAgain, keepOwn: KeepOwn) {
    this.#registry = registry;
    this.#readAgain = readAgain;
    this.#keepOwn = keepOwn;
  }

  /** One comparison at a time for each document, in the order asked. Fails when the file can't be compared. */
  async externalChange(doc: DocumentRecord): Promise<DiskOutcome> {
    const outcome = await this.#turns.run(turnOf(doc), () => this.#compareWithDisk(doc));
    return outcome === 'unsettled' ? undefined : outcome;
  }

  /**
   * The same for a save: it never leaves open whose content the file holds. Fails while the file's drive is
   * disconnected: what went into the empty folder in its place would be hidden once it is back.
   */
  externalChangeBeforeSave(doc: DocumentRecord): Promise<DiskOutcome> {
    return this.#turns.run(turnOf(doc), async () => {
      for (let attempt = 1; attempt <= 6; attempt++) {
        const outcome = await this.#compareWithDisk(doc);
        if (outcome === 'deleted') await assertConnected(doc);
        if (outcome !== 'unsettled') return outcome;
        await sleep(10 * 2 ** attempt);
      }
      throw new UserFacingError(
        tr('Another program is changing “{name}”. Save again when it is done.', { name: doc.name }),
      );
    });
  }

  async #compareWithDisk(doc: DocumentRecord): Promise<DiskOutcome | 'unsettled'> {
    const outcome = await this.#compare(doc);
    doc.isUnreadable = outcome === 'unreadable';
    return outcome;
  }

  async #compare(doc: DocumentRecord): Promise<DiskOutcome | 'unsettled'> {
    const path = doc.filePath;
    if (path === null || !this.#registry.holds(doc)) return undefined;
    const file = await statOrNone(path);
    if (doc.filePath !== path) return undefined;
    if (!file) return this.#findMoved(doc, path);

    const stamp = stampOf(file);
    const isOwn = () => {
      doc.checkedStamp = contentStampOf(file);
      return undefined;
    };
    if (stamp === doc.writtenStamp || stamp === doc.acceptedConflictStamp) return isOwn();
    if (isStreamed(doc.kind)) return stamp === doc.stamp ? undefined : this.reload(doc);
    if (stamp === doc.conflictStamp && doc.dirty) return 'conflict';

    const content = await ownContentOnDisk(doc, path, stamp);
    if (!this.#registry.holds(doc) || doc.filePath !== path) return undefined;
    if (content === undefined || content === 'changed') return 'unsettled';
    if (content === 'same') {
      doc.writtenStamp = stamp;
      doc.fileId = fileIdOf(file);
      doc.drive = await driveOf(path);
    }
    if (typeof content === 'string') return isOwn();
    if (doc.dirty) return noteConflict(doc, stamp, content.digest);
    try {
      return await this.reload(doc);
    } catch (error) {
      // A drive that fails says nothing about what the file holds.
      if ((error as NodeJS.ErrnoException).code || !this.#registry.holds(doc)) throw error;
      noteConflict(doc, stamp, content.digest);
      return doc.dirty ? 'conflict' : 'unreadable';
    }
  }

  /** A file that was renamed stays in its folder more often than not. */
  async #findMoved(doc: DocumentRecord, path: string): Promise<DiskOutcome | 'unsettled'> {
    const folder = dirname(path);
    const names = doc.fileId ? await readdir(folder).catch((): string[] => []) : [];
    for (const name of names) {
      if (name.startsWith('.kestro-')) continue;
      const found = await statOrNone(join(folder, name)).catch(() => undefined);
      if (!found?.isFile() || fileIdOf(found) !== doc.fileId) continue;
      if (!this.#registry.holds(doc) || doc.filePath !== path) return undefined;
      // Two documents never share one file.
      if (this.#registry.byPath(join(folder, name))) continue;
      // Other programs put their old file aside for the moment in which they save the new one.
      if (await statOrNone(path)) return 'unsettled';
      this.#registry.moved(path, join(folder, name));
      return 'moved';
    }
    const elsewhere = await this.#findElsewhere(doc, path);
    if (!this.#registry.holds(doc) || doc.filePath !== path) return undefined;
    if (elsewhere !== undefined && !(await statOrNone(path))) {
      this.#registry.moved(path, elsewhere);
      return 'moved';
    }
    if (await statOrNone(path)) return 'unsettled';
    doc.checkedStamp = null;
    return 'deleted';
  }

  async #findElsewhere({ fileId }: DocumentRecord, path: string): Promise<string | undefined> {
    if (!fileId) return undefined;
    const root = (await this.projectFolder(path).catch(() => undefined)) ?? aroundFolderOf(path);
    const budget = this.#searching;
    if (budget.count++ === 0) budget.left = mostSearched;
    try {
      const matches = (file: BigIntStats, found: string) =>
        fileIdOf(file) === fileId && !this.#registry.byPath(found);
      const wanted = { extension: extname(path).toLowerCase(), skip: dirname(path), matches };
      return await findInTree(root, wanted, budget);
    } finally {
      budget.count--;
    }
  }

  /**
   * Takes the file's content as the document's. What was unsaved when this was called goes; work done since then
   * is never lost: the document keeps its content and the file is a conflict.
   */
  async reload(doc: DocumentRecord, reloadWith: ReloadWith = {}): Promise<DiskOutcome> {
    const path = doc.filePath;
    if (path === null) return undefined;
    const mark = workMark(doc);
    const { bytes, revision } = doc;
    const file = await statOrNone(path);
    if (!file) return 'deleted';
    const content = await this.#readAgain(doc, path, reloadWith.openPassword ?? doc.openPassword);
    // What other programs write every minute must not push the person's own versions out.
    const saved = doc.isOthersContent ? undefined : await this.#keepOwn(doc);
    const kept = reloadWith.ownVersion ?? saved;

    const current =
      this.#registry.holds(doc) && doc.filePath === path && doc.bytes === bytes && doc.revision === revision;
    if (!current || isWorkedOnSince(doc, mark)) {
      content.lease?.release();
      return current
        ? noteConflict(doc, stampOf(file), digestOf(content.fileBytes ?? content.bytes))
        : undefined;
    }
    const carried = this.#agentSteps(doc, content);
    const earlier = this.#before.get(doc.docId) ?? [];
    this.#before.set(doc.docId, [...earlier, reloadedFrom(doc)].slice(-mostReloadsKept));
    doc.memoryLease?.release();
    Object.assign(doc, {
      bytes: content.bytes,
      hasDamagedParts: undefined,
      fileBytes: content.fileBytes,
      openPassword: content.openPassword,
      newModifyVerifier: undefined,
      memoryLease: content.lease,
      revision: revision + 1,
      generation: (doc.generation ?? 0) + 1,
      editGeneration: 0,
      savedGeneration: undefined,
      dirty: false,
      beganUnsaved: false,
      stamp: stampOf(file),
      size: Number(file.size),
      fileId: fileIdOf(file),
      // Read before the content: a file that changed in between is compared again.
      writtenStamp: stampOf(file),
      keptOwnWrite: undefined,
      conflictStamp: undefined,
      conflictDigest: undefined,
      isOthersContent: true,
      carried,
      ownVersion: kept === undefined ? doc.ownVersion : { name: kept, revision: revision + 1 },
    } satisfies Partial<DocumentRecord>);
    return 'reloaded';
  }

  /** Unsaved work that the person gave up is no state to go back to. */
  #agentSteps(doc: DocumentRecord, content: ReadContent): CarriedSteps | undefined {
    const write = doc.dirty || isStreamed(doc.kind) ? undefined : this.#registry.agentWrites.writeOf(content);
    return write && withAgentStep(doc, write.turn);
  }

  /**
   * The page edited `revision`. When reloads came since, they are taken back and the file becomes a conflict, since the page
   * still shows the old content with new work in it. True when that happened.
   */
  crossedReload(doc: DocumentRecord, revision: number): boolean {
    const before = this.#before.get(doc.docId)?.find(each => each.revision === revision);
    this.#before.delete(doc.docId);
    if (!before || revision === doc.revision) return false;
    const stamp = doc.writtenStamp;
    const digest = digestOf(doc.fileBytes ?? doc.bytes);
    Object.assign(doc, before);
    if (stamp) noteConflict(doc, stamp, digest);
    return true;
  }

  /** The page shows the reloaded content, or the document closed. */
  forgetReload(docId: string): void {
    this.#before.delete(docId);
  }
}

async function assertConnected({ filePath, drive }: DocumentRecord): Promise<void> {
  const now = filePath === null ? undefined : await driveOf(filePath);
  if (drive === undefined || now === undefined || now === drive) return;
  throw new UserFacingError(
    tr(
      'The drive that holds “{folder}” was disconnected. Connect it and save again, or save the document in another place.',
      { folder: dirname(filePath!) },
    ),
  );
}

/** Saved elsewhere, a document no longer waits for the drive that it came from. */
const turnOf = ({ docId, filePath }: DocumentRecord): string => `${docId} ${filePath}`;

function noteConflict(doc: DocumentRecord, stamp: string, digest: string): 'conflict' {
  doc.conflictStamp = stamp;
  doc.conflictDigest = digest;
  return 'conflict';
}

type ReloadedFrom = Partial<DocumentRecord> & Pick<DocumentRecord, 'revision'>;

function reloadedFrom(doc: DocumentRecord): ReloadedFrom {
  const { bytes, fileBytes, openPassword, newModifyVerifier, revision, generation, editGeneration } = doc;
  const { isOthersContent = false, carried } = doc;
  return {
    bytes,
    fileBytes,
    openPassword,
    newModifyVerifier,
    revision,
    generation,
    editGeneration,
    isOthersContent,
    carried,
    writtenStamp: undefined,
  };
}
