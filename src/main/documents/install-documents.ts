// Opens the rooms of documents, answers the pages' questions about them, and says what others may ask.
import { join } from 'node:path';
import { encryptPackageWithPassword } from '#core/encryption/encrypted-package.ts';
import { wholeOf } from '#core/zip/pieced-file.ts';
import { removeStaleTempFiles } from '#main/files/atomic/sweep.ts';
import { answerPickedFiles } from '#main/files/picked/answer-picked-files.ts';
import type { FileConsent } from '#main/files/picked/file-consent.ts';
import { answerWordStores } from '#main/files/stores/answer-word-stores.ts';
import { takeSavedContent, type UploadStores } from '#main/pages/messages/upload-stores.ts';
import type { RecentDocument } from '#shared/channels/documents/recent.ts';
import type { DocumentCopy } from '#shared/channels/media/uploads.ts';
import type { WindowId } from '#shell/shell.ts';
import { answerPages } from './answer-pages.ts';
import { answerComparisons } from './comparing/answer-comparisons.ts';
import { type DocumentRooms, type DocumentsHost, openRooms } from './document-rooms.ts';
import { AgentFiles } from './file-changes/agent-files.ts';
import { answerLinkedFiles } from './linked/answer-linked-files.ts';
import { inTodaysFormat } from './opening/converting/convert-legacy.ts';
import { type HeldPassword, unlockPackage } from './passwords/plain-package.ts';
import { type Desk, shownIn } from './registry/desk.ts';
import { addressedFrom, type DocumentRecord } from './registry/document-record.ts';
import type { DocumentRegistry } from './registry/document-registry.ts';
import type { StartupWork } from './registry/startup-work.ts';
import { followMovedEntry } from './renaming/renaming.ts';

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
  unlock(
    bytes: Uint8Array,
    name: string,
    window: WindowId,
    /** A password to try first; it gets the one that opened the file. */
    held?: HeldPassword,
  ): Promise<Uint8Array | null>;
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
  /** The application ends as the person asked: nothing is left to recover. */
  ended(): void;
  /** Once the first window can be used: sweeps away what interrupted writes left. */
  afterStart(): Promise<void>;
}

export interface EditedDocument {
  readonly document: DocumentRecord;
  readonly bytes: Uint8Array;
}

type Unlock = Documents['unlock'];

export function installDocuments(host: DocumentsHost): Documents {
  const rooms = openRooms(host);
  const { desk, consent, startupWork, uploads, recent, opening, legacy, prompts } = rooms;
  const { fileChanges, folders, copies, saving, saveAll, closing } = rooms;
  const { registry } = desk;
  const unlock: Unlock = async (bytes, name, window, held) => {
    const ask = (incorrect: boolean) => prompts.ask(name, incorrect, window);
    const plain = await unlockPackage(bytes, name, held?.password, ask);
    if (held && plain?.openPassword) held.password = plain.openPassword;
    return plain && inTodaysFormat(legacy, plain.bytes, name);
  };
  answerPages(host, rooms);
  answerOtherFiles(host, rooms, unlock);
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
    followMoved: (from, to) => followMovedEntry(desk, from, to),
    openGiven: (paths, window) => opening.openGiven(paths, window),
    edited,
    async fileWith(work, window) {
      const { document, bytes } = await edited(work, window);
      return document.openPassword ? encryptPackageWithPassword(bytes, document.openPassword) : bytes;
    },
    unlock,
    findMovedIn(projectFolder) {
      desk.checks.projectFolder = projectFolder;
    },
    chooseFiles: window => opening.choose({}, window),
    recent: () => recent.shown(),
    saveAll: () => saveAll.run(),
    hasUnsaved: () => registry.all().some(({ dirty }) => dirty),
    mayCloseWindow: window => closing.mayCloseWindow(window),
    mayQuit: () => closing.mayQuit(),
    ended() {
      folders.stop();
      copies.discardAllSync();
    },
    async afterStart() {
      await copies.removeDeadWrites();
      await removeStaleTempFiles(host.dataFolder);
      await removeStaleTempFiles(join(host.dataFolder, 'workspaces'), { depth: 4 });
    },
  };
}

/** What documents take from files that aren't open: pictures, texts, linked content, files to compare with. */
function answerOtherFiles(
  { messages, shell, senders, dataFolder, happened }: DocumentsHost,
  { desk, consent, legacy, uploads, opening, pageCopies, unsavedWork }: DocumentRooms,
  unlock: Unlock,
): void {
  const { dialogs, clipboard } = shell;
  answerWordStores(messages, dialogs, dataFolder);
  const currentContent = async (doc: DocumentRecord) =>
    (doc.dirty ? await unsavedWork(doc) : undefined) ?? doc.bytes;
  answerPickedFiles({
    messages,
    dialogs,
    clipboard,
    consent,
    unlock,
    documentClosed: happened.documentClosed,
    unsavedAt: async path => {
      const doc = desk.registry.byPath(path);
      return doc?.dirty ? wholeOf(await currentContent(doc)) : undefined;
    },
    addressedFrom: docId => {
      const doc = desk.registry.get(docId);
      return doc ? addressedFrom(doc) : null;
    },
  });
  answerLinkedFiles(messages, pageCopies, {
    desk,
    consent,
    convert: (bytes, name) => inTodaysFormat(legacy, bytes, name),
    currentContent,
  });
  answerComparisons({ messages, senders, dialogs, unlock, opening, uploads });
}
