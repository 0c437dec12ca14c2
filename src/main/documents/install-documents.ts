// Puts the rooms of documents together and answers the pages' questions about them.
import { join } from 'node:path';
import { encryptPackageWithPassword } from '#core/encryption/encrypted-package.ts';
import { wholeOf } from '#core/zip/pieced-file.ts';
import { removeStaleTempFiles } from '#main/files/atomic/sweep.ts';
import { fileLocks } from '#main/files/file-locks.ts';
import { answerPickedFiles } from '#main/files/picked/answer-picked-files.ts';
import { FileConsent } from '#main/files/picked/file-consent.ts';
import { FileGrants } from '#main/files/picked/file-grants.ts';
import { RecentDocuments } from '#main/files/recent/recent-documents.ts';
import { answerWordStores } from '#main/files/stores/answer-word-stores.ts';
import { answerUploads, takeSavedContent, type UploadStores } from '#main/pages/messages/upload-stores.ts';
import { createIdleGc } from '#main/threads/idle-collection.ts';
import { Happened } from '#main/windows/happened.ts';
import type { Senders } from '#main/windows/send.ts';
import type { Workbench } from '#main/windows/workbench.ts';
import type { RecentDocument } from '#shared/channels/recent.ts';
import type { DocumentCopy } from '#shared/channels/uploads.ts';
import { IPC } from '#shared/channels.ts';
import type { Messages, Shell, WindowId } from '#shell/shell.ts';
import { answerPages } from './answer-pages.ts';
import { blanksOf } from './blanks/blank-document.ts';
import { Closing } from './closing/closing.ts';
import { WindowDuties } from './closing/window-duties.ts';
import { answerComparisons } from './comparing/answer-comparisons.ts';
import { AgentFiles } from './file-changes/agent-files.ts';
import { FileChanges } from './file-changes/file-changes.ts';
import { FolderWatch } from './file-changes/folder-watch.ts';
import { HeldDocuments } from './held/held-documents.ts';
import { answerLinkedFiles } from './linked/answer-linked-files.ts';
import { PageCopies } from './linked/page-copies.ts';
import type { WindowsForTabs } from './moving/moving.ts';
import { type Admission, unboundedAdmission } from './opening/admission.ts';
import { inTodaysFormat } from './opening/converting/convert-legacy.ts';
import { convertOldOffThread, repairXlsxOffThread } from './opening/converting/office-convert.ts';
import { Opening } from './opening/opening.ts';
import { readContent } from './opening/read-document.ts';
import { StreamedFiles } from './opening/streamed-files.ts';
import { PasswordPrompts } from './passwords/password-prompts.ts';
import { unlockPackage } from './passwords/plain-package.ts';
import { AutoRecover } from './recovery/auto-recover.ts';
import { Recovery } from './recovery/recovery.ts';
import { type Desk, shownIn } from './registry/desk.ts';
import { DiskChecks } from './registry/disk-checks.ts';
import { addressedFrom, type DocumentRecord } from './registry/document-record.ts';
import { DocumentRegistry } from './registry/document-registry.ts';
import { StartupWork } from './registry/startup-work.ts';
import { type FollowMove, followMovedEntry } from './renaming/renaming.ts';
import { SaveAll } from './saving/save-all.ts';
import { type ApplyDeckEdits, Saving } from './saving/saving.ts';
import { keepOwnContent, Versions } from './versions/versions.ts';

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
  /** The application's own folder. */
  readonly dataFolder: string;
  readonly happened?: Happened;
  readonly registry?: DocumentRegistry;
  readonly admission?: Admission;
  readonly applyDeckEdits?: ApplyDeckEdits;
  /** Where a tab that leaves its window goes. */
  readonly tabWindows: WindowsForTabs;
  /** Who works here, as documents tell it. */
  readonly userName?: () => string;
  /** How the person writes dates and numbers, as a BCP 47 tag; as on the desktop where nothing is said. */
  readonly region?: () => string;
}

/** What the application does with documents beyond what pages ask. */
export interface Documents {
  readonly desk: Desk;
  readonly consent: FileConsent;
  readonly registry: DocumentRegistry;
  readonly startupWork: StartupWork;
  readonly uploads: UploadStores;
  readonly agentFiles: AgentFiles;
  /** A file or folder was renamed or moved in the application: whatever names it follows. */
  followMoved(from: string, to: string): Promise<void>;
  /** Files named at a launch, dropped on a window or chosen elsewhere open in this window. */
  openGiven(paths: readonly string[], window: WindowId): Promise<void>;
  /** The document that the window shows, and its file with this unsaved work in it; both without its password. */
  edited(work: DocumentCopy, window: WindowId): Promise<EditedDocument>;
  /** The file that a save of this unsaved work would give. */
  fileWith(work: DocumentCopy, window: WindowId): Promise<Uint8Array>;
  /** A chosen file without its protection and in today's format; null when the password doesn't come. */
  unlock(bytes: Uint8Array, name: string, window: WindowId): Promise<Uint8Array | null>;
  /** The folder of the project that a file belongs to: there, a file that was moved is looked for. */
  findMovedIn(projectFolder: (path: string) => Promise<string | undefined>): void;
  chooseFiles(window: WindowId): Promise<void>;
  /** Pinned files first, then those that were used last. */
  recent(): Promise<readonly RecentDocument[]>;
  saveAll(): Promise<void>;
  hasUnsaved(): boolean;
  /** Asks about unsaved work; false when the person wants to stay. */
  mayCloseWindow(window: WindowId): Promise<boolean>;
  mayQuit(): Promise<boolean>;
  /** A window came to the front: files may have changed where no watch reaches. */
  windowFocused(): void;
  /** The application ends as the person asked: nothing is left to recover. */
  ended(): void;
  /** Once the first window can be used: sweeps away what interrupted writes left. */
  afterStart(): Promise<void>;
}

export interface EditedDocument {
  readonly document: DocumentRecord;
  readonly bytes: Uint8Array;
}

export function installDocuments(host: DocumentsHost): Documents {
  const { shell, messages, workbench, senders, dataFolder } = host;
  const admission = host.admission ?? unboundedAdmission;
  const { happened = new Happened(), registry = new DocumentRegistry() } = host;
  const { region = () => shell.application.languageTag } = host;
  const versions = new Versions(join(dataFolder, 'versions'));
  const checks = new DiskChecks(
    registry,
    (doc, path, password) => readContent({ admission, region }, doc.kind, path, password),
    doc => keepOwnContent(versions, doc),
  );
  const desk: Desk = {
    registry,
    checks,
    workbench,
    senders,
    windows: shell.windows,
    dialogs: shell.dialogs,
    region,
    unsavedChanged: () => happened.unsavedChanged.emit(),
  };
  const uploads = answerUploads(
    messages,
    shell.schemes,
    docId => workbench.ownerOf(docId),
    docId => registry.get(docId)?.bytes,
  );
  const recent = new RecentDocuments(dataFolder, path => shell.system.addToRecent(path));
  const grants = new FileGrants(join(dataFolder, 'file-grants.json'));
  const consent = new FileConsent(grants, recent, shell.dialogs);
  const startupWork = new StartupWork();

  const legacy = convertOldOffThread(shell.application.languageTag, region);
  const opening = new Opening(desk, {
    admission,
    region,
    recent,
    grants,
    consent,
    startupWork,
    streamed: new StreamedFiles(shell.schemes, registry),
    parts: uploads.parts,
    userName: host.userName ?? (() => ''),
    blank: blanksOf(shell.application.languageTag, dataFolder, host.userName),
    legacy,
    repair: repairXlsxOffThread,
  });
  const garbage = createIdleGc();
  // The runtime waits for work before it gives memory back, and there may be none for hours.
  const letGo = (bytes: number) => {
    if (bytes >= largeFile) garbage.note(bytes);
  };
  const copies = new AutoRecover(join(dataFolder, 'AutoRecover'));
  const prompts = new PasswordPrompts(senders);
  const { applyDeckEdits } = host;
  const recovery = new Recovery(desk, { copies, opening, prompts, applyDeckEdits, letGo });
  const discardRecovery = (docId: string, upTo?: number) => void copies.discard(docId, upTo);
  const followMove: FollowMove = async (from, to, moved) => {
    fileLocks.moved(from, to);
    const each = moved.flatMap(({ docId, filePath }) => {
      const path = filePath ?? to;
      return [copies.moved(docId, path), versions.moved(from + path.slice(to.length), path)];
    });
    const isOpen = moved.some(({ filePath }) => filePath === to);
    await Promise.all([
      happened.fileMoved.settled({ from, to }),
      recent.moved(from, to),
      ...each,
      isOpen ? undefined : versions.moved(from, to),
    ]);
  };
  const fileChanges = new FileChanges(desk, {
    content: doc => opening.content(doc),
    followMove: (doc, from, to) => followMove(from, to, [doc]),
    discardRecovery,
  });
  const held = new HeldDocuments(desk);
  const pageCopies = new PageCopies(desk);
  const saving = new Saving(desk, {
    held,
    parts: uploads.parts,
    checkDisk: doc => fileChanges.checkBeforeSave(doc),
    keepVersion: (doc, backup, automatic) => versions.keep(doc, backup, automatic),
    noteSave: (...save) => copies.saving(...save),
    discardRecovery,
    addRecent: path => void recent.add(path),
    letGo,
    waitForRelease: (doc, path) => fileChanges.waitForRelease(doc, path),
    stopWaiting: docId => fileChanges.releases.stop(docId),
    ...(applyDeckEdits ? { applyDeckEdits } : {}),
  });
  const saveAll = new SaveAll(desk, saving);
  const closing = new Closing(desk, saving, saveAll);

  const folders = new FolderWatch(paths => void fileChanges.onFilesChanged(paths));
  const followFolders = () =>
    folders.follow(registry.all().flatMap(({ filePath }) => (filePath === null ? [] : [filePath])));
  registry.pathsChanged = followFolders;
  recent.changed = () => {
    senders.send(IPC.recentChanged, undefined);
    happened.recentChanged.emit();
  };

  const close = (docId: string) => {
    letGo(registry.get(docId)?.bytes?.length ?? 0);
    registry.close(docId);
    checks.forgetReload(docId);
    uploads.drop(docId);
    fileChanges.releases.stop(docId);
    workbench.release(docId);
    desk.unsavedChanged();
  };

  const duties = new WindowDuties({ desk, recovery, saving, held, prompts, uploads, discardRecovery, close });
  happened.pageLeft.subscribe(window => {
    pageCopies.pageLeft(window);
    duties.pageLeft(window);
  });
  happened.pageCrashed.subscribe(({ window, lost }) => void lost.push(duties.pageCrashed(window)));
  happened.windowClosed.subscribe(({ window, documents }) => duties.windowClosed(window, documents));

  answerWordStores(messages, shell.dialogs, dataFolder);
  const unlock = async (bytes: Uint8Array, name: string, window: WindowId) => {
    const ask = (incorrect: boolean) => prompts.ask(name, incorrect, window);
    const plain = await unlockPackage(bytes, name, undefined, ask);
    return plain && inTodaysFormat(legacy, plain.bytes, name);
  };
  answerPickedFiles({
    messages,
    dialogs: shell.dialogs,
    clipboard: shell.clipboard,
    consent,
    unlock,
    addressedFrom: docId => {
      const doc = registry.get(docId);
      return doc ? addressedFrom(doc) : null;
    },
  });
  answerLinkedFiles(messages, pageCopies, {
    desk,
    consent,
    convert: (bytes, name) => inTodaysFormat(legacy, bytes, name),
    async currentContent(doc) {
      const copy = doc.dirty ? await pageCopies.of(doc.docId) : undefined;
      return copy ? saving.editedBytes(doc, takeSavedContent(uploads, copy)) : doc.bytes;
    },
  });
  answerComparisons({ messages, senders, dialogs: shell.dialogs, unlock, opening, uploads });
  answerPages(messages, {
    desk,
    uploads,
    recent,
    opening,
    held,
    saving,
    saveAll,
    closing,
    recovery,
    fileChanges,
    prompts,
    versions,
    followMove,
    discardRecovery,
    dataFolder,
    close,
    moving: {
      windows: host.tabWindows,
      uploads,
      saving,
      content: doc => opening.content(doc),
      placed: (docId, window) => void copies.placed(docId, workbench.slotOf(window) ?? 1),
      ...(applyDeckEdits ? { applyDeckEdits } : {}),
    },
  });

  const edited = async (work: DocumentCopy, window: WindowId): Promise<EditedDocument> => {
    const document = shownIn(desk, window, work.docId);
    return { document, bytes: wholeOf(await saving.editedBytes(document, takeSavedContent(uploads, work))) };
  };

  return {
    desk,
    consent,
    registry,
    startupWork,
    uploads,
    agentFiles: new AgentFiles(desk, fileChanges, saving, legacy),
    followMoved: (from, to) => followMovedEntry(desk, from, to, followMove),
    openGiven: (paths, window) => opening.openGiven(paths, window),
    edited,
    async fileWith(work, window) {
      const { document, bytes } = await edited(work, window);
      return document.openPassword ? encryptPackageWithPassword(bytes, document.openPassword) : bytes;
    },
    unlock,
    findMovedIn(projectFolder) {
      checks.projectFolder = projectFolder;
    },
    chooseFiles: window => opening.choose({}, window),
    recent: () => recent.shown(),
    saveAll: () => saveAll.run(),
    hasUnsaved: () => registry.all().some(({ dirty }) => dirty),
    mayCloseWindow: window => closing.mayCloseWindow(window),
    mayQuit: () => closing.mayQuit(),
    windowFocused: () => void fileChanges.onFilesChanged([]),
    ended() {
      folders.stop();
      copies.discardAllSync();
    },
    async afterStart() {
      await copies.removeDeadWrites();
      await removeStaleTempFiles(dataFolder);
      await removeStaleTempFiles(join(dataFolder, 'workspaces'), { depth: 4 });
    },
  };
}
