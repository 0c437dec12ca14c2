// All saves: each goes to its target whole or not at all, and only work that is on disk counts as saved.
import { extname } from 'node:path';
import { encryptPackageWithPassword } from '#core/encryption/encrypted-package.ts';
import { type FileContent, memoryBeside, piecesOf, wholeOf } from '#core/zip/pieced-file.ts';
import type { FileChanges } from '#main/documents/file-changes/file-changes.ts';
import type { HeldDocuments } from '#main/documents/held/held-documents.ts';
import type { DocumentRepair } from '#main/documents/opening/repair-document.ts';
import { withModifyVerifier } from '#main/documents/passwords/modify-password.ts';
import type { AutoRecover } from '#main/documents/recovery/auto-recover.ts';
import { closeWithTab, type Desk, shownIn } from '#main/documents/registry/desk.ts';
import {
  addressedFrom,
  asInFile,
  type DocumentRecord,
  isWorkedOnSince,
  openedDocument,
  shownPath,
  type WorkMark,
  workMark,
} from '#main/documents/registry/document-record.ts';
import { noteOwnWrite, recordWrite, type WriteEnd } from '#main/documents/registry/own-writes.ts';
import type { Versions } from '#main/documents/versions/versions.ts';
import { AtomicWriteError } from '#main/files/atomic/atomic-write-error.ts';
import { keepBeside } from '#main/files/atomic/keep-beside.ts';
import { writeStaged } from '#main/files/atomic/write.ts';
import type { RecentDocuments } from '#main/files/recent/recent-documents.ts';
import type { KeptParts } from '#main/pages/messages/kept-parts.ts';
import type { SavedContent } from '#main/pages/messages/upload-stores.ts';
import type { SaveAnswer, SaveOrder } from '#shared/channels/documents/documents.ts';
import { IPC } from '#shared/channels.ts';
import type { OpenedDocument } from '#shared/documents/documents.ts';
import { isDelimitedText } from '#shared/documents/file-kind.ts';
import { textForPerson, unsavableText } from '#shared/text-for-person.ts';
import { Turns } from '#shared/turns.ts';
import type { WindowId } from '#shell/shell.ts';
import { UserFacingError } from '#types/errors.ts';
import { isOffice } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import { changedWhileSaving } from './check-on-disk.ts';
import { asFormat, losesMacros } from './package-format.ts';
import { textOfWorkbook } from './save-as-text.ts';
import { type SaveTarget, saveTarget } from './save-target.ts';
import { type PageAnswer, SaveWaiters } from './save-waiters.ts';
import { type SaveEffort, SlowSaves } from './slow-saves.ts';
import { withSoundParts } from './sound-parts.ts';
import { withUprightPhotos } from './upright-photos.ts';

/** Applies a presentation's edits to its bytes, beside the main thread. */
export type ApplyDeckEdits = (
  doc: DocumentRecord,
  operations: readonly unknown[],
  /** Leaves out what can't be applied instead of failing: only for copies kept against a crash. */
  options?: { readonly partial?: boolean },
) => Promise<FileContent>;

/** The rooms that have a part in a save. */
export interface SavingParts {
  readonly held: Pick<HeldDocuments, 'isHeld' | 'giveBack'>;
  readonly parts: Pick<KeptParts, 'follow'>;
  readonly applyDeckEdits?: ApplyDeckEdits | undefined;
  /** Look at the file before a save; when another program keeps it for itself, the save comes again later. */
  readonly fileChanges: Pick<FileChanges, 'checkBeforeSave' | 'waitForRelease' | 'saved'>;
  /** Get the file that a save replaces. */
  readonly versions: Pick<Versions, 'keep'>;
  /** Know which file is about to get the work that they hold. */
  readonly copies: Pick<AutoRecover, 'saving'>;
  readonly recent: Pick<RecentDocuments, 'add'>;
  readonly repair?: DocumentRepair;
}

export class Saving {
  readonly #desk: Desk;
  readonly #parts: SavingParts;
  readonly waiters = new SaveWaiters();
  /** Saves of one document follow each other: older bytes never land on newer ones. */
  readonly #turns = new Turns();
  readonly #slow: SlowSaves;
  /** Documents whose versions can't be kept: the person heard of it. */
  readonly #unversioned = new Set<string>();

  constructor(desk: Desk, parts: SavingParts) {
    this.#desk = desk;
    this.#parts = parts;
    this.#slow = new SlowSaves((docId, waits) => {
      desk.senders.sendDocumentEvent({ event: waits ? 'save-waits' : 'save-goes-on', docId });
    });
  }

  /** The person would rather save elsewhere than wait for the file's drive. */
  giveUp(docId: string): void {
    this.#slow.giveUp(docId);
  }

  /** Whether a save of the document is under way. */
  saving(docId: string): boolean {
    return this.#turns.isBusy(docId);
  }

  /** A page's save. Never fails: what went wrong is told in the answer. `take` puts its content together. */
  async save(request: SaveOrder, take: () => SavedContent, window: WindowId): Promise<SaveAnswer> {
    const { docId, editGeneration } = request;
    const answer = await this.#answer(async () => {
      const doc = shownIn(this.#desk, window, docId);
      const content = take();
      // Typing may have gone on while the page made these bytes: the higher count is the later one.
      doc.editGeneration = Math.max(doc.editGeneration ?? 0, editGeneration);
      return this.#turns.run(docId, () =>
        this.#slow.run(docId, effort => this.#save(doc, request, content, effort)),
      );
    });
    if ('document' in answer) this.waiters.settle(docId, 'saved');
    else this.waiters.answer(docId, 'not-saved', window);
    return answer;
  }

  /** Asks the window that shows the document to save it, once for all who ask meanwhile. */
  saveDocument(doc: DocumentRecord): Promise<PageAnswer> {
    const window = this.#desk.workbench.ownerOf(doc.docId);
    return this.waiters.join(doc.docId, window, () => {
      if (window === undefined) this.waiters.settle(doc.docId, 'no-editor');
      else this.#desk.senders.send(IPC.menuSave, { docId: doc.docId });
    });
  }

  async #answer(save: () => Promise<OpenedDocument | undefined>): Promise<SaveAnswer> {
    try {
      const document = await save();
      return document ? { document } : { cancelled: true };
    } catch (error) {
      const detail = error instanceof AtomicWriteError ? error.detail : undefined;
      return { error: detail ?? textForPerson(error, unsavableText()) };
    }
  }

  async #save(
    doc: DocumentRecord,
    request: SaveOrder,
    content: SavedContent,
    effort: SaveEffort,
    asWorkbook = false,
  ): Promise<OpenedDocument | undefined> {
    const { givenUp, onDrive } = effort;
    const { automatic = false, saveAs = false } = request;
    this.#assertCurrent(doc, request);
    const covered: WorkMark = { ...workMark(doc), editGeneration: request.editGeneration };
    const edited = await this.#edited(doc, content);
    if (!saveAs && this.#parts.held.isHeld(doc))
      return this.#saveIntoHolder(doc, asInFile(doc, edited), covered);
    const target = await saveTarget(this.#desk, doc, {
      checkDisk: async asked => {
        const outcome = await onDrive(() => this.#parts.fileChanges.checkBeforeSave(asked));
        givenUp.throwIfAborted();
        return outcome;
      },
      saveAs,
      automatic,
      asWorkbook,
      bytes: edited,
    });
    if (!target) return undefined;
    this.#assertCurrent(doc, request);

    const sound = await withSoundParts(doc, asInFile(doc, edited, target.path), this.#parts.repair);
    const bytes = await packageFor(doc, sound, target.path, saveAs);
    const password = isOffice(doc.kind) ? doc.openPassword : undefined;
    const isText = doc.kind === 'xlsx' && isDelimitedText(target.path);
    const text = isText
      ? await textOfWorkbook(this.#desk, doc, { bytes: wholeOf(bytes), target, automatic })
      : undefined;
    if (text === 'workbook') return this.#save(doc, { ...request, saveAs: true }, content, effort, true);
    if (isText && !text) return undefined;
    const fileBytes =
      text ?? (password ? await encryptPackageWithPassword(wholeOf(bytes), password) : undefined);
    const beforeCommit = async () => {
      await target.assertUnchanged();
      const { copies } = this.#parts;
      await copies.saving(doc.docId, covered.editGeneration ?? 0, target.path, fileBytes ?? bytes);
      this.#assertCurrent(doc, request);
      givenUp.throwIfAborted();
    };
    const endWrite = await onDrive(() =>
      this.#write(doc, target, fileBytes ?? bytes, { automatic, beforeCommit }),
    );
    if (givenUp.aborted) {
      endWrite('kept');
      return undefined;
    }
    if (target.givesWay) closeWithTab(this.#desk, target.givesWay.docId);
    const saved = this.savedAs(doc, target, { bytes, fileBytes, covered });
    endWrite('adopted');
    return saved;
  }

  /** Into the document that holds this one. */
  async #saveIntoHolder(doc: DocumentRecord, bytes: FileContent, covered: WorkMark): Promise<OpenedDocument> {
    await this.#parts.held.giveBack(doc, wholeOf(bytes));
    doc.bytes = bytes;
    this.#noteSaved(doc, covered);
    return openedDocument(doc);
  }

  /** What an editor made of an older revision must not replace what came since. */
  #assertCurrent(doc: DocumentRecord, { revision, generation }: SaveOrder): void {
    if (!this.#desk.registry.holds(doc)) throw new UserFacingError(tr('The document is no longer open.'));
    const isOlder = revision !== undefined && revision !== doc.revision;
    const isOlderDeck =
      doc.kind === 'pptx' && generation !== undefined && generation !== (doc.generation ?? 0);
    if (isOlder || isOlderDeck) throw changedWhileSaving(doc.name);
  }

  /** The document's content with what its editor handed over. */
  async editedBytes(doc: DocumentRecord, content: SavedContent): Promise<FileContent> {
    return asInFile(doc, await this.#edited(doc, content));
  }

  /** With addresses as the editor has them. */
  async #edited(doc: DocumentRecord, content: SavedContent): Promise<FileContent> {
    const bytes = content.bytes ?? content.workbook;
    if (bytes) return bytes;
    if (!content.operations) return doc.bytes;
    if (!this.#parts.applyDeckEdits) throw new UserFacingError(tr('No presentation is open.'));
    return this.#parts.applyDeckEdits(doc, content.operations);
  }

  /** Answers the call that ends the announcement of this write: `adopted` once the document holds these bytes. */
  async #write(
    doc: DocumentRecord,
    { path }: SaveTarget,
    data: FileContent,
    { automatic, beforeCommit }: { readonly automatic: boolean; readonly beforeCommit: () => Promise<void> },
  ): Promise<(end: WriteEnd) => void> {
    // What another program wrote is nowhere else: it is kept, however soon it comes after the last version.
    const isOwn = path === doc.filePath && doc.acceptedConflictStamp === undefined;
    const replaced = async (backup: string) => {
      try {
        await this.#parts.versions.keep(path, backup, automatic && isOwn);
        this.#unversioned.delete(doc.docId);
      } catch (error) {
        if (!this.#unversioned.has(doc.docId)) {
          this.#unversioned.add(doc.docId);
          this.#desk.senders.sendDocumentEvent({ event: 'version-lost', docId: doc.docId });
        }
        // Such as a full disk, which needn't be the file's own.
        if (!isOwn) await keepBeside(backup, path);
        throw error;
      }
    };
    if (path !== doc.filePath) {
      await writeStaged(path, piecesOf(data), { beforeCommit, replaced });
      return () => {};
    }
    const endWrite = noteOwnWrite(doc, data);
    try {
      await writeStaged(path, piecesOf(data), { beforeCommit, replaced });
      return endWrite;
    } catch (error) {
      const written = error instanceof AtomicWriteError && error.committed;
      endWrite(written ? 'kept' : 'not-written');
      if (error instanceof AtomicWriteError && error.inUse) this.#parts.fileChanges.waitForRelease(doc, path);
      throw error;
    }
  }

  /** Records a completed write. It never fails: the file is on disk. Work done since `covered` stays unsaved. */
  async savedAs(
    doc: DocumentRecord,
    { path, openedPath, conflictStamp }: Pick<SaveTarget, 'path' | 'openedPath' | 'conflictStamp'>,
    saved: {
      readonly bytes: FileContent;
      readonly fileBytes?: Uint8Array | undefined;
      readonly covered: WorkMark;
    },
  ): Promise<OpenedDocument> {
    const { registry, senders } = this.#desk;
    const shown = openedPath ?? (path === doc.filePath ? doc.openedAs?.path : undefined);
    this.#desk.happened.bytesFreed.emit(memoryBeside(doc.bytes, saved.bytes));
    doc.bytes = saved.bytes;
    doc.fileBytes = saved.fileBytes;
    doc.heldBy = undefined;
    doc.isOthersContent = false;
    const from = addressedFrom(doc);
    if (from && from !== path) doc.openedAt = { path: from, revision: doc.revision };
    if (!from) doc.unfiledRevision = doc.revision;
    registry.setPath(doc, path, shown);
    this.#noteSaved(doc, saved.covered);
    this.#parts.fileChanges.saved(doc.docId);
    // Another file settles it as well: whoever changed the old one may keep that.
    if (conflictStamp ?? doc.conflictStamp)
      senders.sendDocumentEvent({ event: 'conflict-resolved', docId: doc.docId });
    await recordWrite(doc, path);
    if (doc.kind !== 'text') void this.#parts.recent.add(shownPath(doc) ?? path);
    return openedDocument(doc);
  }

  /** Work done since `covered` stays unsaved. */
  #noteSaved(doc: DocumentRecord, covered: WorkMark): void {
    this.#parts.parts.follow(doc.docId, doc.bytes);
    doc.generation = (doc.generation ?? 0) + 1;
    doc.savedGeneration = covered.editGeneration;
    doc.dirty = isWorkedOnSince(doc, covered);
    doc.beganUnsaved = (doc.passwordGeneration ?? 0) !== covered.passwordGeneration;
    const { editGeneration } = covered;
    this.#desk.happened.workSettled.emit({
      docId: doc.docId,
      ...(editGeneration !== undefined && { editGeneration }),
    });
    this.#desk.happened.unsavedChanged.emit();
  }
}

/** Fits an Office document to the file that it is saved in. */
async function packageFor(
  doc: DocumentRecord,
  edited: FileContent,
  path: string,
  saveAs: boolean,
): Promise<FileContent> {
  const { kind, newModifyVerifier, bytes, filePath } = doc;
  if (!isOffice(kind)) return edited;
  const extension = extname(path).slice(1).toLowerCase();
  // A file may hold macros under a name that isn't meant for them: who just saves it was never asked to give them up.
  const keepsItsOwn =
    !saveAs && path === filePath && losesMacros(edited, extension) && losesMacros(bytes, extension);
  const fitting = keepsItsOwn ? edited : await asFormat(edited, extension);
  const upright = await withUprightPhotos(doc, fitting);
  return newModifyVerifier === undefined
    ? upright
    : withModifyVerifier(upright, kind, newModifyVerifier ?? undefined);
}
