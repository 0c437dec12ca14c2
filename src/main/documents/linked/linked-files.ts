// Finds and reads the workbooks that documents take content from. No file is looked for on another machine, and none is
// read, before the person agrees.
import { constants } from 'node:fs';
import { open, stat } from 'node:fs/promises';
import { basename, dirname, isAbsolute } from 'node:path';
import {
  type LinkedFile,
  linkedFileAddress,
  linkedFilePath,
  readLinkedFile,
} from '#core/linked-files/linked-file.ts';
import { type FileContent, wholeOf } from '#core/zip/pieced-file.ts';
import { damagedParts } from '#main/documents/opening/damaged-parts.ts';
import type { Desk } from '#main/documents/registry/desk.ts';
import { addressedFrom, type DocumentRecord } from '#main/documents/registry/document-record.ts';
import { isOnShare } from '#main/files/on-share.ts';
import { FileAccessCancelled, type FileConsent } from '#main/files/picked/file-consent.ts';
import { sizeLimits } from '#main/files/picked/file-types.ts';
import type { LinkedContent, LinkedFileState } from '#shared/channels/documents/linked-files.ts';
import { IPC } from '#shared/channels.ts';
import { fileTypeOf } from '#shared/documents/file-kind.ts';
import { endingsOf, type FileType } from '#shared/documents/file-types.ts';
import { inTime } from '#shell/desktop/in-time.ts';
import type { WindowId } from '#shell/shell.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export interface LinkedFilesHost {
  readonly desk: Pick<Desk, 'registry' | 'dialogs' | 'senders' | 'workbench'>;
  readonly consent: FileConsent;
  /** A file of an older format as today's package; any other as it is. */
  readonly convert: (bytes: Uint8Array, name: string) => Promise<Uint8Array>;
  /** What a save of the open document would write now. */
  readonly currentContent: (doc: DocumentRecord) => Promise<FileContent>;
}

/**
 * The chooser's filter and the check in `readWorkbook` share this rule, so what can be picked
 * there is also what can be read. A type with `text` set is left out even when its kind is xlsx.
 */
const isWorkbook = ({ kind, saved, isOlder, text }: FileType) =>
  kind === 'xlsx' && (saved || isOlder) && !text;

export class LinkedFiles {
  readonly #host: LinkedFilesHost;

  constructor(host: LinkedFilesHost) {
    this.#host = host;
  }

  /** Asks nobody, and touches no other machine. */
  states(docId: string, targets: readonly string[]): Promise<readonly LinkedFileState[]> {
    // The answers keep the order of `targets`, which is how the asker matches them up.
    return Promise.all(targets.map(target => this.#stateOf(this.#find(docId, target))));
  }

  /**
   * Null stands for a target that isn't open, whether or not a file lies there. An open workbook
   * counts even before it has a file, since `#find` also looks among the unsaved ones.
   */
  openSources(docId: string, targets: readonly string[]): readonly (string | null)[] {
    return targets.map(target => this.#find(docId, target).source?.docId ?? null);
  }

  savedAddresses(docId: string, targets: readonly string[]): readonly string[] {
    const doc = this.#host.desk.registry.get(docId);
    // Where both bases are the same, the addresses already fit the file. Otherwise each one is
    // resolved from where the document is addressed now and written anew from where its file lies.
    if (!doc || addressedFrom(doc) === doc.filePath) return targets;
    return targets.map(target => {
      const { path } = this.#find(docId, target);
      // An address that leads to no path stays as it was written, so nothing is lost by a save.
      return path === undefined ? target : linkedFileAddress(path, doc.filePath);
    });
  }

  addressOf(docId: string, source: string): string | null {
    const { registry } = this.#host.desk;
    // The default lets a source that isn't in the registry end like one without a file: both give
    // null, as there is no path to write an address from.
    const [doc, { filePath } = { filePath: null }] = [registry.get(docId), registry.get(source)];
    return filePath === null ? null : linkedFileAddress(filePath, doc ? addressedFrom(doc) : null);
  }

  async #stateOf({ path, source }: Found): Promise<LinkedFileState> {
    // Open comes first because a workbook without a file has a source but no path, and would
    // otherwise count as nowhere.
    if (source) return 'open';
    if (path === undefined) return 'nowhere';
    // This has to come before `isFile`, whose `stat` would reach out to the other machine.
    if (isOnShare(path)) return 'unchecked';
    return (await isFile(path)) ? 'there' : 'missing';
  }

  /** The workbook behind an address of the document; null when the person doesn't agree. */
  async read(docId: string, address: string, window: WindowId): Promise<LinkedContent | null> {
    const { path, source, name } = this.#find(docId, address);
    // An open workbook is read from what the app holds, so nobody is asked for consent.
    if (source) return this.#readOpen(source, address);
    if (path === undefined) return { error: nowhere(name) };
    try {
      // A missing local file is reported without a question. For a share the check is skipped, as
      // even looking there has to wait for the person's answer.
      if (!isOnShare(path) && !(await isFile(path))) return missing(path);
      await this.#host.consent.ask(path, window, true);
      // The `await` matters: without it a rejected read would leave this method past the `catch`
      // below.
      return await this.#readFile(path, address);
    } catch (error) {
      if (error instanceof FileAccessCancelled) return null;
      // The file may vanish between the check and the opening, and one on a share wasn't checked
      // at all. Both end in the same message as a file that was missing from the start.
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return missing(path);
      throw error;
    }
  }

  /** The address by which the document's editor names an open workbook of that name, or what lies beside the document now. */
  typedAddress(docId: string, typed: string): string {
    const doc = this.#host.desk.registry.get(docId);
    const from = doc ? addressedFrom(doc) : null;
    const link = readLinkedFile(typed);
    if (!link) return typed;
    const beside = linkedFilePath(link, doc?.filePath ?? null);
    // A workbook that is open under the typed name wins over the path beside the document. That
    // path counts only when the document has a place to be addressed from; otherwise the typed
    // text stays.
    const path = this.#openPath(link, beside) ?? (from === null ? undefined : beside);
    return path === undefined ? typed : linkedFileAddress(path, from);
  }

  /** People name what is open without its folder. Of two by that name, the one beside the document is meant. */
  #openPath({ name, relative }: LinkedFile, beside: string | undefined): string | undefined {
    const { registry } = this.#host.desk;
    // A name typed with a folder is taken at its word. When the file beside the document is itself
    // open, undefined lets the caller fall back to `beside`.
    if (relative !== name || (beside !== undefined && registry.byPath(beside))) return undefined;
    const isIt = ({ kind, filePath }: DocumentRecord) =>
      kind === 'xlsx' && filePath !== null && basename(filePath).toLowerCase() === name.toLowerCase();
    // Of several open workbooks by that name elsewhere, the first in the registry's order is
    // taken.
    return registry.all().find(isIt)?.filePath ?? undefined;
  }

  /** The chooser begins beside the document; null when nothing was chosen. */
  async choose(docId: string, window: WindowId): Promise<LinkedContent | null> {
    const doc = this.#host.desk.registry.get(docId);
    const beside = doc?.filePath;
    const [path] = await this.#host.desk.dialogs.open(window, {
      filters: [{ name: tr('Excel Workbooks'), extensions: endingsOf(isWorkbook) }],
      ...(beside ? { folder: dirname(beside) } : {}),
    });
    if (path === undefined) return null;
    // Choosing the file is the person's agreement, so it is recorded here and `ask` isn't called
    // as in `read`.
    await this.#host.consent.given([path]);
    const source = this.#host.desk.registry.byPath(path);
    const address = linkedFileAddress(path, doc ? addressedFrom(doc) : null);
    return source ? this.#readOpen(source, address) : this.#readFile(path, address);
  }

  /** The file gets a tab; where it isn't open yet, the page asks for it, and so the person is asked. */
  show(docId: string, target: string, window: WindowId): void {
    const { senders, workbench } = this.#host.desk;
    const { path, source, name } = this.#find(docId, target);
    // A source can be known and yet have no window that shows it. It then goes the way of a closed
    // file, by its path.
    const shownIn = source && workbench.ownerOf(source.docId);
    if (source && shownIn !== undefined) senders.sendTo(shownIn, IPC.showDocument, { docId: source.docId });
    else if (path === undefined) throw new UserFacingError(nowhere(name));
    else senders.sendTo(window, IPC.openRequest, { path });
  }

  /**
   * Resolves an address for the other methods. An open document found by path comes before an
   * unsaved one found by name, and a target that can't be read as a link gives just its own text
   * as the name.
   */
  #find(docId: string, target: string): Found {
    const { registry } = this.#host.desk;
    const link = readLinkedFile(target);
    if (!link) return { name: target };
    const { name } = link;
    const doc = registry.get(docId);
    const documentPath = doc ? addressedFrom(doc) : null;
    const found = linkedFilePath(link, documentPath);
    // A path that is still relative would be resolved against the process's working folder, so it
    // is dropped and counts as none.
    const path = found !== undefined && (isAbsolute(found) || isOnShare(found)) ? found : undefined;
    const source = (path && registry.byPath(path)) || this.#unsavedOf(docId, link);
    return { name, ...(path && { path }), ...(source && { source }) };
  }

  /** A workbook without a file yet is named as its tab is, such as "Book1". */
  #unsavedOf(docId: string, { name, relative }: LinkedFile): DocumentRecord | undefined {
    if (relative !== name) return undefined;
    // Takes off the last ending, so "Book1.xlsx" and "Book1" both give "Book1", while "a.b.xlsx"
    // gives "a.b".
    const stem = (each: string) => each.replace(/\.[^.]*$/, '');
    // A document is never its own source, even when the name fits.
    const isIt = (doc: DocumentRecord) => doc.docId !== docId && doc.kind === 'xlsx' && doc.filePath === null;
    return this.#host.desk.registry.all().find(doc => isIt(doc) && stem(doc.name) === stem(name));
  }

  async #readFile(path: string, address: string): Promise<LinkedContent> {
    const read = await readWorkbook(path, address);
    if ('error' in read) return read;
    try {
      const bytes = await this.#host.convert(read.bytes, read.name);
      // Must follow the conversion: workbooks of the older format begin with the same two bytes,
      // and are packages by now. What still begins so is a package behind a password.
      if (isCompoundFile(bytes)) return locked(read.name);
      return (await isSound(bytes)) ? { ...read, bytes } : damaged(read.name);
    } catch (error) {
      // The converter says what it can't read.
      if (error instanceof UserFacingError) return { error: error.message };
      throw error;
    }
  }

  async #readOpen(doc: DocumentRecord, address: string): Promise<LinkedContent> {
    const bytes = wholeOf(await this.#host.currentContent(doc));
    return { address, name: doc.name, bytes };
  }
}

/**
 * A path without a source is a closed file, a source without a path an unsaved workbook. With
 * neither, the address leads nowhere.
 */
interface Found {
  readonly name: string;
  readonly path?: string;
  /** The document, where it is open. */
  readonly source?: DocumentRecord;
}

const nowhere = (name: string) =>
  tr('“{name}” names no file on this computer. Choose another source.', { name });
const missing = (path: string) => ({
  error: tr(
    '{path} isn’t there any more. If it has moved, choose it with “Change Source…” under “Edit Links”.',
    { path },
  ),
});

/**
 * A folder counts as no file, and so does a path whose `stat` fails for whatever reason, such as a
 * lack of rights.
 */
const isFile = (path: string) =>
  inTime(
    path,
    each =>
      stat(each).then(
        file => file.isFile(),
        () => false,
      ),
    false,
  );

/** Today's packages lie in one where they have a password. */
const isCompoundFile = (bytes: Uint8Array) => bytes[0] === 0xd0 && bytes[1] === 0xcf;

/** Reads no further than the limit, however the file grows meanwhile. */
async function readWorkbook(path: string, address: string): Promise<LinkedContent> {
  const name = basename(path);
  const type = fileTypeOf(path);
  if (!type || !isWorkbook(type)) return { error: tr('“{name}” is no Excel workbook.', { name }) };
  // Without `O_NONBLOCK`, opening a named pipe that nobody writes to would wait. Type and size are
  // then asked of the open handle, so they belong to the very file that is read.
  const file = await open(path, constants.O_RDONLY | constants.O_NONBLOCK);
  try {
    const known = await file.stat();
    if (!known.isFile()) return missing(path);
    const limit = sizeLimits.insertFile;
    if (known.size > limit) return { error: tooLarge(name) };
    // The spare byte shows growth: for a file of 1000 bytes there is room for 1001, and filling it
    // means that more was written since `stat`.
    const room = new Uint8Array(known.size + 1);
    let length = 0;
    // One read may bring fewer bytes than asked for, so it goes on until a read brings none or the
    // room is full. The -1 just starts the loop and is never added to `length`.
    for (let read = -1; read !== 0 && length < room.length; length += read)
      read = (await file.read(room, length, room.length - length, length)).bytesRead;
    if (length > known.size) return { error: tr('“{name}” is being written. Try again.', { name }) };
    // Cuts off the spare byte, and more where the file has shrunk meanwhile.
    const bytes = room.subarray(0, length);
    return { address, name, bytes };
  } finally {
    await file.close();
  }
}

const locked = (name: string) => ({
  error: tr('“{name}” has a password, so its cells can’t be read from here.', { name }),
});
const damaged = (name: string) => ({
  error: tr('“{name}” is damaged, so its cells can’t be read from here.', { name }),
});
/**
 * A package that can't even be examined counts as damaged, so the rejection doesn't reach the
 * caller.
 */
const isSound = (bytes: Uint8Array): Promise<boolean> =>
  damagedParts(bytes).then(
    parts => parts.length === 0,
    () => false,
  );
const tooLarge = (name: string) =>
  tr('“{name}” is too large to read its cells from here (the limit is {limit} MB).', {
    name,
    limit: sizeLimits.insertFile >> 20,
  });
