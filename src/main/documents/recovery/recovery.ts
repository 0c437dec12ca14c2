// Takes the pages' unsaved work into recovery copies, and brings back what a crash left.
import { mkdir } from 'node:fs/promises';
import { basename, dirname, extname } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { encryptPackageWithPassword } from '#core/encryption/encrypted-package.ts';
import { type FileContent, memoryBeside, wholeOf } from '#core/zip/pieced-file.ts';
import { newDocument } from '#main/documents/opening/new-document.ts';
import { openErrorMessage } from '#main/documents/opening/open-error-message.ts';
import type { Opening } from '#main/documents/opening/opening.ts';
import type { PasswordPrompts } from '#main/documents/passwords/password-prompts.ts';
import { unlockPackage } from '#main/documents/passwords/plain-package.ts';
import type { Desk } from '#main/documents/registry/desk.ts';
import { asInFile, type DocumentRecord } from '#main/documents/registry/document-record.ts';
import { quotedNames } from '#main/documents/saving/save-all.ts';
import type { ApplyDeckEdits } from '#main/documents/saving/saving.ts';
import { AtomicWriteError } from '#main/files/atomic/atomic-write-error.ts';
import { statOrNone } from '#main/files/atomic/file-identity.ts';
import { fittingName } from '#main/files/fitting-name.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import type { SavedContent } from '#main/pages/messages/upload-stores.ts';
import { IPC } from '#shared/channels.ts';
import { extensionOf, fileKindOf } from '#shared/documents/file-kind.ts';
import { endingsOf } from '#shared/documents/file-types.ts';
import { inTime } from '#shell/desktop/in-time.ts';
import type { WindowId } from '#shell/shell.ts';
import { UserFacingError } from '#types/errors.ts';
import { isOffice } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import type { AutoRecover } from './auto-recover.ts';
import { DocumentRecovery } from './document-recovery.ts';
import type { HolderNote } from './holder-notes.ts';
import { withPhotos } from './photos-beside.ts';
import { isRecoveryFile, recoveredName } from './recovery-names.ts';

/**
 * 512 MiB, measured before encryption; work of just this size is still kept.
 */
const largestSnapshot = 512 * 1024 * 1024;

export interface RecoveryParts {
  readonly copies: AutoRecover;
  readonly opening: Pick<Opening, 'open' | 'openGiven' | 'openMade' | 'countUntitled'>;
  readonly prompts: PasswordPrompts;
  /**
   * Where it is missing, a page that sends operations instead of bytes gets a copy of the bytes
   * that the document already has.
   */
  readonly applyDeckEdits?: ApplyDeckEdits | undefined;
}

/** After a crash, programs that look for viruses may hold a copy for a moment. */
const mostAttempts = 4;
/**
 * With four attempts there are three pauses, so a copy that stays locked is given up after about
 * 750 ms.
 */
const pauseMs = 250;

/**
 * `keep` writes a page's work down while it is edited; `recoverLeftovers` turns the copies of an
 * earlier run into new, unsaved documents; `pageLeft` joins the two within one run, by giving the
 * copies of a lost page back as leftovers.
 */
export class Recovery {
  readonly #desk: Desk;
  readonly #parts: RecoveryParts;
  /**
   * What was recovered, for the Document Recovery pane. Each change sends every window its own
   * list.
   */
  readonly #panes: DocumentRecovery;
  /** Leftovers that this launch has taken up, until each is open; a crashed page starts anew. */
  #taken = new Map<string, Promise<void>>();

  constructor(desk: Desk, parts: RecoveryParts) {
    this.#desk = desk;
    this.#parts = parts;
    const { workbench, senders } = desk;
    this.#panes = new DocumentRecovery(
      {
        owner: docId => workbench.ownerOf(docId),
        open: window => workbench.has(window),
        front: () => workbench.frontId(),
      },
      () => {
        for (const window of workbench.ids()) {
          senders.sendTo(window, IPC.documentRecovery, this.#panes.list(window));
        }
      },
    );
  }

  /**
   * Keeps a page's unsaved work. False when the document moved on meanwhile: the page's next copy is then right. What is
   * being typed counts as unsaved, though no edit tells of it.
   */
  async keep(
    docId: string,
    editGeneration: number,
    unsaved: SavedContent,
    isTyping = false,
  ): Promise<boolean> {
    const doc = this.#desk.registry.get(docId);
    if (!doc || !(isOffice(doc.kind) || doc.kind === 'text')) {
      throw new UserFacingError(tr('No document is open.'));
    }
    // Has to come before the check below, which would pass over a document whose first letters are
    // just being typed.
    if (isTyping && !doc.dirty) {
      doc.dirty = true;
      this.#desk.happened.unsavedChanged.emit();
    }
    // Nothing to keep counts as kept, so the page needn't try again.
    if (!doc.dirty) return true;
    // Remembered before the first wait. Applying edits and encrypting take time, in which the
    // document may be closed, saved or given another password; work on top of the old bytes would
    // then be a wrong copy. `isCurrent` is asked after each of the two.
    const { bytes: baseline, passwordGeneration } = doc;
    const isCurrent = () =>
      this.#desk.registry.holds(doc) &&
      doc.dirty &&
      doc.bytes === baseline &&
      doc.passwordGeneration === passwordGeneration;
    const work = await this.#workIn(doc, unsaved);
    if (!isCurrent()) return false;
    if (work.length > largestSnapshot) {
      throw new UserFacingError(tr('The document is too large to keep for AutoRecover.'));
    }
    const { openPassword } = doc;
    // The copy gets the document's own password, so that it is no easier to read than the file.
    // Encryption needs the bytes in one piece.
    const content = openPassword ? await encryptPackageWithPassword(wholeOf(work), openPassword) : work;
    if (!isCurrent()) return false;
    const owner = this.#desk.workbench.ownerOf(docId);
    // The window's slot goes with the copy, so that the next launch can bring it back in the same
    // window. A document without a window has none, and any window may open its copy.
    const slot = owner === undefined ? undefined : this.#desk.workbench.slotOf(owner);
    // What the file held when this work began, to see later whether somebody changed it. For a
    // document with a password the plain bytes wouldn't match the file, so without `fileBytes`
    // there is no base.
    const base = doc.fileBytes ?? (openPassword ? undefined : baseline);
    // A worksheet whose holder was closed meanwhile is kept as a document of its own.
    const holder = doc.heldBy && this.#desk.registry.get(doc.heldBy.docId);
    const snapshot = {
      docId,
      name: doc.name,
      content,
      editGeneration,
      source: doc.filePath,
      base,
      ...(holder && { holder: { ...doc.heldBy!, name: holder.name, file: holder.filePath } }),
    };
    await this.#parts.copies
      .write({ ...snapshot, ...(slot === undefined ? {} : { slot }) })
      .catch((error: unknown) => {
        // Nobody knows the copy's own file, nor could save it elsewhere.
        throw error instanceof AtomicWriteError ? new UserFacingError(error.reason, { cause: error }) : error;
      });
    // Reached only when the copy is written; a failed write throws.
    return true;
  }

  async #workIn(doc: DocumentRecord, { bytes, operations }: SavedContent): Promise<FileContent> {
    if (bytes) return asInFile(doc, bytes);
    const { applyDeckEdits } = this.#parts;
    if (!operations || !applyDeckEdits) return doc.bytes;
    // Applied to a copy of the work only: `doc.bytes` stays as it is, so the edits are still there
    // for the real save.
    const edited = await applyDeckEdits(doc, operations, { partial: true });
    // Nobody holds it for longer than it takes to write it down.
    this.#desk.happened.bytesFreed.emit(memoryBeside(edited, doc.bytes));
    return asInFile(doc, edited);
  }

  /** Opens what belongs to this window, or to a window that no longer stands. */
  async recoverLeftovers(window: WindowId): Promise<void> {
    const { workbench } = this.#desk;
    const own = workbench.slotOf(window);
    for (const { path, slot } of await this.#parts.copies.leftovers()) {
      // A copy from slot 2 is left alone by the window in slot 1 while slot 2 has a window, which
      // will ask for itself. Once no window has slot 2, the one that asks takes it.
      const isElsewhere = slot !== undefined && slot !== own && workbench.slots().includes(slot);
      if (!isElsewhere) await this.#recoverOnce(path, window);
    }
  }

  #recoverOnce(path: string, window: WindowId): Promise<void> {
    const taken = this.#taken.get(path) ?? this.#recoverLeftover(path, window);
    // The promise is stored before anything was awaited, so a second request for the same copy,
    // from another window or from a worksheet looking for its holder, waits for the first one. It
    // stays after the work is done: a copy is opened once.
    this.#taken.set(path, taken);
    return taken;
  }

  async #recoverLeftover(path: string, window: WindowId, attempt = 1): Promise<void> {
    try {
      if (!(await this.#open(path, window))) await this.#offerSetAside(path, window);
    } catch (error) {
      console.error('[recovery] a recovery copy could not be opened', path, error);
      // Errors of the system carry `syscall`: the file couldn't be reached, and may be whole. Any
      // other error comes from what the file holds, and another attempt would end the same way.
      const isCopysFault = (error as NodeJS.ErrnoException).syscall === undefined;
      if (!isCopysFault && attempt < mostAttempts) {
        await sleep(pauseMs);
        // Not by way of `#recoverOnce`, which would hand back the very promise that is waiting
        // here.
        return this.#recoverLeftover(path, window, attempt + 1);
      }
      // A damaged copy is set aside, so that it doesn't fail anew at each launch. One that can't
      // be read stays under its name and is found again.
      await this.#desk.dialogs.message(window, {
        kind: 'warning',
        message: tr('"{name}" wasn\'t recovered.', { name: recoveredName(path) }),
        detail: isCopysFault
          ? tr('The damaged file is kept: {path}', { path: await this.#parts.copies.setAside(path) })
          : tr(
              'Its recovered file can’t be read at the moment. It is kept, and opened the next time the app starts.',
            ),
        buttons: [tr('OK')],
      });
    }
  }

  /** False when the person didn't give its password. */
  async #open(path: string, window: WindowId): Promise<boolean> {
    const { copies, opening, prompts } = this.#parts;
    // Kept to see at the end whether `pageLeft` put a new map there in the meantime.
    const taken = this.#taken;
    // The person may also pick a file from elsewhere. That one keeps its name, has no holder
    // looked up, and isn't adopted.
    const isOwn = dirname(path) === copies.folder && isRecoveryFile(path);
    const name = isOwn ? recoveredName(path) : basename(path);
    const source = await copies.sourceOf(path);
    const [keptAt, savedAt] = [await changedAt(path), source && (await changedAt(source))];
    const kind = fileKindOf(path);
    const file = await readBytes(path);
    // Unlocking comes before the photos: the entries that name them can only be read in the plain
    // package.
    const plain = await unlockPackage(file, name, undefined, incorrect =>
      prompts.ask(name, incorrect, window),
    );
    if (!plain) return false;

    const note = isOwn ? await copies.holderOf(path) : undefined;
    // The holder must be open before the document is made, which needs its id to point to. Without
    // one, the worksheet comes back as a document of its own.
    const holder = note && (await this.#openHolder(note, window));
    // Photos that the file beside the copy no longer has are looked for in the saved file.
    const { bytes, lost } = isOffice(kind)
      ? await withPhotos(path, plain.bytes, source)
      : { bytes: plain.bytes, lost: 0 };
    const extension = extensionOf(path);
    // A new document's name is cut where it is very long: the word behind it is to stay whole.
    const stem = fittingName(basename(name, extname(name)).slice(0, 95), 150);
    const digest = await copies.baseOf(path);
    // With its holder a worksheet goes by its old name, as it returns to its place. Anything else
    // is marked "(Recovered)", to tell it from the saved file that may be open next to it.
    const made = await newDocument(kind, opening.countUntitled(kind), () => bytes, {
      name: holder ? name : `${tr('{name} (Recovered)', { name: stem })}.${extension}`,
      extension,
      bytes,
      ...(plain.openPassword ? { openPassword: plain.openPassword } : {}),
      ...(source ? { sourcePath: source } : {}),
    });
    // The digest goes along so that a save back into the source can notice that the file changed
    // since.
    const doc = source ? { ...made, recoveredFrom: { path: source, ...(digest && { digest }) } } : made;
    if (lost > 0) doc.removed = [lostPhotosText(source)];
    // Its saves go back there, as before.
    if (note && holder) doc.heldBy = { docId: holder.docId, object: note.object };
    // Ties the copy to the new id. `#openHolder` relies on this when it asks which document a copy
    // became.
    if (isOwn) copies.adopt(doc.docId, path, note);
    await opening.openMade(doc, window);
    // The page left while this was under way and the pane was cleared, so an entry from before has
    // no place in it.
    if (taken !== this.#taken) return true;
    // A worksheet has no saved file itself; the pane then names the one of its holder.
    const from = source ?? note?.file;
    this.#panes.add({
      docId: doc.docId,
      name: doc.name,
      ...(from ? { source: from } : {}),
      ...(keptAt && { keptAt }),
      ...(savedAt && { savedAt }),
    });
    return true;
  }

  /** The document in which the copy's own one lay: with its recovered work where there is any, else from its file. */
  async #openHolder({ copy, file }: HolderNote, window: WindowId): Promise<DocumentRecord | undefined> {
    const { copies, opening } = this.#parts;
    const { registry } = this.#desk;
    // Going through `#recoverOnce` gives one report even when two worksheets in it were recovered,
    // or when its own turn in the list comes later.
    if ((await copies.leftovers()).some(({ path }) => path === copy)) await this.#recoverOnce(copy, window);
    const recovered = registry.get(copies.documentOf(copy) ?? '');
    // A holder that was never saved and left no copy can't be brought back.
    if (recovered || !file) return recovered;
    const answer = await opening.open({ path: file }, window);
    // Its tab may be asleep; in another window it comes to the front by itself.
    if ('document' in answer) await opening.openGiven([file], window);
    // Looked up by its path, since `open` may have failed; there is no record then, and the
    // worksheet stands alone.
    return registry.byPath(file);
  }

  async #offerSetAside(path: string, window: WindowId): Promise<void> {
    // Closing the question counts as "Ask Next Time", which leaves the file as it is. Only the
    // second button, index 1, moves it.
    const answer = await this.#desk.dialogs.message(window, {
      kind: 'question',
      message: tr('"{name}" wasn\'t recovered.', { name: recoveredName(path) }),
      detail: tr(
        "Ask for its password again the next time the app opens, or set the recovered file aside so it isn't opened again.",
      ),
      buttons: [tr('Ask Next Time'), tr('Set Aside')],
      default: 0,
      cancel: 0,
    });
    if (answer === 1) await this.#parts.copies.setAside(path);
  }

  /** File ▸ Recover Unsaved Documents…: the person picks among all copies there are. */
  async recoverUnsavedDocuments(window: WindowId): Promise<void> {
    const { folder } = this.#parts.copies;
    // The dialog is to start in this folder, which may not exist before the first copy. Only its
    // owner may look into it.
    await mkdir(folder, { recursive: true, mode: 0o700 });
    const paths = await this.#desk.dialogs.open(window, {
      title: tr('Recover Unsaved Documents'),
      button: tr('Open'),
      folder,
      filters: [
        {
          name: tr('Office Documents'),
          extensions: endingsOf(type => type.saved && !type.isTemplate && !type.text),
        },
      ],
      several: true,
    });
    // One after the other, so that questions for passwords don't overlap, and a file that fails
    // doesn't keep the rest from opening. This calls `#open` directly: a copy picked by hand opens
    // even if this launch took it up before.
    for (const path of paths) {
      await this.#open(path, window).catch(error =>
        this.#desk.dialogs.message(window, {
          kind: 'error',
          message: tr('"{name}" can\'t be opened.', { name: basename(path) }),
          detail: openErrorMessage(error, path),
          buttons: [tr('OK')],
        }),
      );
    }
  }

  dismiss(window: WindowId): void {
    this.#panes.dismiss(window);
  }

  documentClosed(docId: string): void {
    this.#panes.documentClosed(docId);
  }

  /**
   * A window's page loads again or is gone, and its unsaved work with it: the copies wait for the reloaded page.
   * Answers the documents whose work was lost.
   */
  pageLeft(window: WindowId): readonly DocumentRecord[] {
    const { registry, workbench } = this.#desk;
    const lost = workbench.documentsOf(window).flatMap(docId => {
      const doc = registry.get(docId);
      return doc?.dirty ? [doc] : [];
    });
    // From here on these copies belong to no open document, and `leftovers` offers them to the
    // page that loads next.
    for (const { docId } of lost) this.#parts.copies.release(docId);
    if (lost.length > 0) {
      this.#panes.dismiss();
      // A new map, not an emptied one: a recovery still under way notices the change by comparing
      // the two. Where nothing was lost the old one stays, so the reloaded page doesn't open its
      // copies twice.
      this.#taken = new Map();
    }
    return lost;
  }
}

/** A drive that doesn't answer holds nobody up. */
const changedAt = (path: string): Promise<number | undefined> =>
  inTime(path, statOrNone, undefined).then(
    found => found && Number(found.mtimeMs),
    () => undefined,
  );

/**
 * Only a document that came from a saved file has a place to send the person to.
 */
const lostPhotosText = (source: string | undefined) =>
  source
    ? tr('Some pictures could not be recovered. The last saved file may still hold them: {path}', {
        path: source,
      })
    : tr('Some pictures could not be recovered. Insert them again.');

/**
 * An empty list means that nothing unsaved was open, so recovery copies aren't mentioned at all.
 */
export function pageGoneDetail(lost: readonly string[]): string {
  if (lost.length === 0) return tr('Reload to continue; your open files are reopened.');
  return tr(
    'Unsaved changes to {list} may be available in AutoRecover. Reload to open available recovery copies. Your last saved files are listed in the Document Recovery pane. Changes since the last recovery snapshot may be lost.',
    { list: quotedNames(lost) },
  );
}
