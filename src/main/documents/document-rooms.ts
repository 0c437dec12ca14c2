// The rooms of documents, each given those above it. What they tell each other goes through `happened`.
import { join } from 'node:path';
import type { FileContent } from '#core/zip/pieced-file.ts';
import { fileLocks } from '#main/files/file-locks.ts';
import { FileConsent } from '#main/files/picked/file-consent.ts';
import { FileGrants } from '#main/files/picked/file-grants.ts';
import { RecentDocuments } from '#main/files/recent/recent-documents.ts';
import { answerUploads, takeSavedContent, type UploadStores } from '#main/pages/messages/upload-stores.ts';
import { collectAllGarbage } from '#main/threads/collect-garbage.ts';
import { createIdleGc } from '#main/threads/idle-collection.ts';
import type { Happened } from '#main/windows/happened.ts';
import type { Senders } from '#main/windows/send.ts';
import type { Workbench } from '#main/windows/workbench.ts';
import { IPC } from '#shared/channels.ts';
import type { Messages, Shell } from '#shell/shell.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { blanksOf } from './blanks/blank-document.ts';
import { Closing } from './closing/closing.ts';
import { WindowDuties } from './closing/window-duties.ts';
import { FileChanges } from './file-changes/file-changes.ts';
import { FolderWatch } from './file-changes/folder-watch.ts';
import { HeldDocuments } from './held/held-documents.ts';
import { PageCopies } from './linked/page-copies.ts';
import type { WindowsForTabs } from './moving/moving.ts';
import { type Admission, unboundedAdmission } from './opening/admission.ts';
import type { LegacyConverter } from './opening/converting/convert-legacy.ts';
import { convertOldOffThread, repairOffThread } from './opening/converting/office-convert.ts';
import { Opening } from './opening/opening.ts';
import { readContent } from './opening/read-document.ts';
import { StreamedFiles } from './opening/streamed-files.ts';
import { PasswordPrompts } from './passwords/password-prompts.ts';
import { AutoRecover } from './recovery/auto-recover.ts';
import { Recovery } from './recovery/recovery.ts';
import type { Desk } from './registry/desk.ts';
import { DiskChecks } from './registry/disk-checks.ts';
import type { DocumentRecord } from './registry/document-record.ts';
import { DocumentRegistry } from './registry/document-registry.ts';
import { StartupWork } from './registry/startup-work.ts';
import { SaveAll } from './saving/save-all.ts';
import { type ApplyDeckEdits, Saving } from './saving/saving.ts';
import { keepOwnContent, keepWork, Versions } from './versions/versions.ts';

/** Smaller ones may wait until the runtime collects by itself. */
const largeFile = 32 * 1024 * 1024;

export interface DocumentsHost {
  readonly shell: {
    readonly application: Pick<Shell['application'], 'languageTag'>;
    readonly dialogs: Shell['dialogs'];
    readonly schemes: Shell['schemes'];
    readonly windows: Pick<Shell['windows'], 'bringToFront'>;
    readonly system: Pick<Shell['system'], 'addToRecent' | 'open'>;
    readonly clipboard: Pick<Shell['clipboard'], 'readFileAddress' | 'holdsManyFiles'>;
  };
  /** With the guard before them. */
  readonly messages: Messages;
  readonly workbench: Workbench;
  readonly senders: Senders;
  readonly happened: Happened;
  /** The application's own folder. */
  readonly dataFolder: string;
  /**
   * Without one, openDesk makes an empty registry. The rooms work on the one that the desk holds.
   */
  readonly registry?: DocumentRegistry;
  /**
   * Left out, unboundedAdmission takes its place. Opening and the desk's disk checks get the same
   * one.
   */
  readonly admission?: Admission;
  /**
   * Handed on as it is to Recovery and Saving, undefined included.
   */
  readonly applyDeckEdits?: ApplyDeckEdits;
  /** Where a tab that leaves its window goes. */
  readonly tabWindows: WindowsForTabs;
  /** Who works here, as documents tell it. */
  readonly userName?: () => string;
  /** How the person writes dates and numbers, as a BCP 47 tag; as on the desktop where nothing is said. */
  readonly region?: () => string;
}

export interface DocumentRooms {
  readonly desk: Desk;
  readonly uploads: UploadStores;
  readonly recent: RecentDocuments;
  readonly consent: FileConsent;
  readonly startupWork: StartupWork;
  readonly opening: Opening;
  /**
   * The same converter that opening uses, not a second one.
   */
  readonly legacy: LegacyConverter;
  readonly held: HeldDocuments;
  readonly versions: Versions;
  /** Of unsaved work, against a crash. */
  readonly copies: AutoRecover;
  readonly recovery: Recovery;
  readonly fileChanges: FileChanges;
  readonly folders: FolderWatch;
  readonly saving: Saving;
  readonly saveAll: SaveAll;
  readonly closing: Closing;
  readonly prompts: PasswordPrompts;
  readonly pageCopies: PageCopies;
  /** The document's content with what its window hasn't saved; nothing where no page has it ready. */
  readonly unsavedWork: (doc: DocumentRecord, withTyped?: boolean) => Promise<FileContent | undefined>;
}

/**
 * Builds the rooms in the order of their needs and connects them through happened. The order
 * matters: a room takes those made before it as arguments, while callbacks may name a later one,
 * provided that they run only after it exists. Left out, userName gives an empty string and region
 * gives the desktop's language tag; only blanksOf receives the host's own userName, which may be
 * undefined.
 */
export function openRooms(host: DocumentsHost): DocumentRooms {
  const { shell, messages, senders, dataFolder, happened, applyDeckEdits, userName = () => '' } = host;
  const { languageTag } = shell.application;
  const { region = () => languageTag, admission = unboundedAdmission } = host;
  // The locks belong to the whole process and aren't made here, so they have to be told of moves
  // separately.
  happened.fileMoved.subscribe(({ from, to }) => fileLocks.moved(from, to));
  // The names versions, file-grants.json and AutoRecover are places on the person's disk. Under
  // another name, what earlier runs have kept there would no longer be found.
  const versions = keepVersions(join(dataFolder, 'versions'), happened);
  const desk = openDesk(host, { admission, region }, versions);
  const { registry, workbench } = desk;
  // The owner and the bytes are passed as lookups, because documents come, go and change windows
  // long after this call.
  const uploads = answerUploads(
    messages,
    shell.schemes,
    docId => workbench.ownerOf(docId),
    docId => registry.get(docId)?.bytes,
  );
  // Uploaded content is kept by docId, so without this it would outlive its document.
  happened.documentClosed.subscribe(docId => uploads.drop(docId));
  const recent = listRecent(host);
  const grants = new FileGrants(join(dataFolder, 'file-grants.json'));
  happened.fileMoved.subscribe(({ from, to }) => grants.moved(from, to));
  const consent = new FileConsent(grants, recent, shell.dialogs);
  const startupWork = new StartupWork();
  // At rest means that no document is open and no startup work is under way; an empty registry
  // alone could just be a start whose first file is still to come.
  tellRest(happened, () => registry.all().length === 0 && startupWork.isIdle());
  giveMemoryBack(happened);
  const legacy = convertOldOffThread(languageTag, region);
  const opening = new Opening(desk, {
    admission,
    region,
    recent,
    grants,
    consent,
    startupWork,
    streamed: new StreamedFiles(shell.schemes, registry),
    parts: uploads.parts,
    userName,
    blank: blanksOf(languageTag, dataFolder, host.userName),
    legacy,
    repair: repairOffThread,
  });
  const copies = keepCopies(join(dataFolder, 'AutoRecover'), happened);
  const prompts = new PasswordPrompts(senders);
  const recovery = new Recovery(desk, { copies, opening, prompts, applyDeckEdits });
  happened.documentClosed.subscribe(docId => recovery.documentClosed(docId));
  const pageCopies = new PageCopies(desk);
  happened.pageLeft.subscribe(window => pageCopies.pageLeft(window));
  // Names saving, which is declared further down. That works only because nobody calls this before
  // openRooms has got there; an earlier call that finds a copy would throw. Without a copy from
  // the page the result is undefined, and the callers decide whether that is a failure.
  const unsavedWork = async (doc: DocumentRecord, withTyped = false) => {
    const copy = await pageCopies.of(doc.docId, withTyped);
    return copy && saving.editedBytes(doc, takeSavedContent(uploads, copy));
  };
  const fileChanges = new FileChanges(desk, {
    content: doc => opening.content(doc),
    async keepUnsaved(doc) {
      // One message for both failures: no page had the work ready, which has no cause, or writing
      // it failed, which keeps the error as its cause.
      const unkept = (cause?: unknown) =>
        new UserFacingError(tr('Your own work couldn’t be kept. Save a copy of it first.'), { cause });
      // Asks with withTyped set, unlike the default of unsavedWork.
      const work = await unsavedWork(doc, true);
      if (!work) throw unkept();
      // The promise is returned, so whoever asked to keep the work learns of a failure before
      // going on.
      return keepWork(versions, doc, work).catch(error => {
        // Such as a full disk.
        console.error('[versions] unsaved work could not be kept', error);
        throw unkept(error);
      });
    },
  });
  // Ends what fileChanges.releases still has going for a document that is no longer open.
  happened.documentClosed.subscribe(docId => fileChanges.releases.stop(docId));
  const folders = watchFolders(registry, fileChanges);
  // A watch doesn't reach every folder.
  happened.windowFocused.subscribe(() => void fileChanges.onFilesChanged([]));
  const held = new HeldDocuments(desk);
  const { parts } = uploads;
  const saving = new Saving(desk, {
    held,
    parts,
    fileChanges,
    versions,
    copies,
    recent,
    applyDeckEdits,
    repair: repairOffThread,
  });
  // Closing needs both: it saves single documents through saving, and waits for a running saveAll
  // before it asks or saves.
  const saveAll = new SaveAll(desk, saving);
  const closing = new Closing(desk, saving, saveAll);
  // A page that is gone can't answer editsAsked. Without this, a close that waits for it would sit
  // out the full 3 seconds of LastEdits.
  happened.pageLeft.subscribe(window => closing.lastEdits.pageLeft(window));
  // Comes last, since the duties reach into six of the things made above.
  followWindows(happened, new WindowDuties({ desk, recovery, saving, held, prompts, uploads }));
  return {
    desk,
    uploads,
    recent,
    consent,
    startupWork,
    opening,
    legacy,
    held,
    versions,
    copies,
    recovery,
    fileChanges,
    folders,
    saving,
    saveAll,
    closing,
    prompts,
    pageCopies,
    unsavedWork,
  };
}

/**
 * The registry, whether given or new, goes both into the checks and into the desk; two different
 * ones would let the checks look at documents that nobody has open.
 */
function openDesk(
  { shell, workbench, senders, happened, registry = new DocumentRegistry() }: DocumentsHost,
  { admission, region }: { readonly admission: Admission; readonly region: () => string },
  versions: Versions,
): Desk {
  // Reads a file again with the admission, region and repair that opening has too, and can put a
  // document's own content among the versions.
  const checks = new DiskChecks(
    registry,
    (doc, path, password) =>
      readContent({ admission, region, repair: repairOffThread }, doc.kind, path, password),
    doc => keepOwnContent(versions, doc),
  );
  const { windows, dialogs } = shell;
  return { registry, checks, workbench, senders, windows, dialogs, region, happened };
}

/**
 * Counted from the last close, not from the first.
 */
const restMs = 3000;

/** Rooms keep what opens the next document sooner, but not for somebody who has stopped working. */
function tellRest({ documentClosed, cameToRest }: Happened, isAtRest: () => boolean): void {
  let waiting: NodeJS.Timeout | undefined;
  // Each close starts the wait anew: closes at 0 and 2 seconds give one check, at 5 seconds.
  documentClosed.subscribe(() => {
    clearTimeout(waiting);
    // Whether all is at rest is asked when the time is up, so a document opened meanwhile prevents
    // the event. There is no second try; the next close starts another wait. The timer is unref'd,
    // so it doesn't keep the process running.
    waiting = setTimeout(() => isAtRest() && cameToRest.emit(), restMs).unref();
  });
}

/** The runtime waits for work before it gives memory back, and there may be none for hours. */
function giveMemoryBack({ bytesFreed, cameToRest }: Happened): void {
  const garbage = createIdleGc();
  bytesFreed.subscribe(bytes => {
    // Judged for each event by itself: 33,554,432 bytes count, one byte less doesn't, and many
    // small ones don't add up.
    if (bytes >= largeFile) garbage.note(bytes);
  });
  // Here the size doesn't matter: coming to rest collects even after small files only.
  cameToRest.subscribe(collectAllGarbage);
}

/** Of files that moved, those of open documents and of the file itself are found at the new path. */
function keepVersions(folder: string, { fileMoved }: Happened): Versions {
  const versions = new Versions(folder);
  fileMoved.subscribe(async ({ from, to, documents }) => {
    // Documents must already carry their new paths here. One without a file falls back to the
    // moved path, and the set keeps a moved file that is itself open from being handled twice.
    const paths = new Set([to, ...documents.map(({ filePath }) => filePath ?? to)]);
    // The old path is the new one with its beginning exchanged. If /a/old became /a/new, an open
    // /a/new/x.docx leaves /x.docx after the slice and gives /a/old/x.docx; for the moved path
    // itself nothing is left, which gives from.
    await Promise.all([...paths].map(path => versions.moved(from + path.slice(to.length), path)));
  });
  return versions;
}

function keepCopies(folder: string, { workSettled, fileMoved }: Happened): AutoRecover {
  const copies = new AutoRecover(folder);
  // The generation may be missing: WindowDuties reports a closed window's documents by docId
  // alone.
  workSettled.subscribe(({ docId, editGeneration }) => copies.discard(docId, editGeneration));
  fileMoved.subscribe(async ({ to, documents }) => {
    // Copies are found by docId, so the old path isn't needed, and a move that touches no open
    // document changes nothing here.
    await Promise.all(documents.map(({ docId, filePath }) => copies.moved(docId, filePath ?? to)));
  });
  return copies;
}

function listRecent({ shell, dataFolder, senders, happened }: DocumentsHost): RecentDocuments {
  const recent = new RecentDocuments(dataFolder, path => shell.system.addToRecent(path));
  // A plain property with room for one listener. Assigning it elsewhere would silence both the
  // pages and the subscribers of happened.recentChanged.
  recent.changed = () => {
    senders.send(IPC.recentChanged, undefined);
    happened.recentChanged.emit();
  };
  happened.fileMoved.subscribe(({ from, to }) => recent.moved(from, to));
  return recent;
}

/** Those of open documents. */
function watchFolders(registry: DocumentRegistry, fileChanges: FileChanges): FolderWatch {
  const folders = new FolderWatch(paths => void fileChanges.onFilesChanged(paths));
  // Also a single slot on the registry. Each call hands over the whole list of paths and not the
  // difference, so folders of closed documents drop out; documents without a file have no folder
  // to watch.
  registry.pathsChanged = () =>
    folders.follow(registry.all().flatMap(({ filePath }) => (filePath === null ? [] : [filePath])));
  return folders;
}

function followWindows({ pageLeft, pageCrashed, windowClosed }: Happened, duties: WindowDuties): void {
  pageLeft.subscribe(window => duties.pageLeft(window));
  // The event brings a list that its subscribers fill, so the text has to be pushed at once and
  // not after an await. The names come from what pageLeft stored for the window, so pageLeft has
  // to run before this.
  pageCrashed.subscribe(({ window, lost }) => void lost.push(duties.pageCrashed(window)));
  // The ids come with the event, as a closed window can't be counted on to have its documents in
  // the workbench still.
  windowClosed.subscribe(({ window, documents }) => duties.windowClosed(window, documents));
}
