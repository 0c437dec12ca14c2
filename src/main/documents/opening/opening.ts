// Opens what a page asks for: the file's document, in the one window that shows it.
import { realpath } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import { IncorrectPasswordError } from '#core/encryption/errors.ts';
import { wholeOf } from '#core/zip/pieced-file.ts';
import { ModifyPasswordNeeded, opensOnlyToRead } from '#main/documents/passwords/opens-only-to-read.ts';
import { PasswordRequiredError } from '#main/documents/passwords/plain-package.ts';
import type { Desk } from '#main/documents/registry/desk.ts';
import {
  type DocumentRecord,
  isStreamed,
  openedDocument,
  shownPath,
} from '#main/documents/registry/document-record.ts';
import type { StartupWork } from '#main/documents/registry/startup-work.ts';
import { FileAccessCancelled, type FileConsent } from '#main/files/picked/file-consent.ts';
import type { FileGrants } from '#main/files/picked/file-grants.ts';
import type { RecentDocuments } from '#main/files/recent/recent-documents.ts';
import type { KeptParts } from '#main/pages/messages/kept-parts.ts';
import type { OpenAnswer } from '#shared/channels/documents/documents.ts';
import { IPC } from '#shared/channels.ts';
import type { FileFilter } from '#shared/dialogs.ts';
import { damagedAdvice, damagedText } from '#shared/documents/damaged-file.ts';
import type { DocumentKind, OpenedDocument } from '#shared/documents/documents.ts';
import { fileKindOf, fileTypeOf, templateKindOf } from '#shared/documents/file-kind.ts';
import { endingsOf } from '#shared/documents/file-types.ts';
import { Turns } from '#shared/turns.ts';
import { orTimedOut } from '#shell/desktop/in-time.ts';
import type { WindowId } from '#shell/shell.ts';
import { UserFacingError } from '#types/errors.ts';
import { isOffice, type OfficeKind } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import {
  convertedBefore,
  convertLegacyDocument,
  isLegacyName,
  type LegacyConverter,
} from './converting/convert-legacy.ts';
import { documentFromTemplate } from './from-template.ts';
import { type Blank, newDocument } from './new-document.ts';
import { openErrorMessage } from './open-error-message.ts';
import { DamagedDocumentError, OlderFormatError } from './package-checks.ts';
import { isWritable, type Reading, readDocument } from './read-document.ts';
import { type DocumentRepair, repairedDocument } from './repair-document.ts';
import type { StreamedFiles } from './streamed-files.ts';

export interface OpenAs {
  /** Delimited text and web pages as text. */
  readonly asText?: boolean;
  /** A template itself. */
  readonly original?: boolean;
}

export interface ChooseRequest extends OpenAs {
  /** The document in whose folder the choice starts. */
  readonly beside?: string | undefined;
}

/**
 * A request may come again with more filled in, as the answer before asked for: `password` after
 * `passwordNeeded`, `modifyPassword` after `modifyPasswordNeeded`, `repair` after an error marked
 * `repairable`.
 */
export interface OpenRequest extends OpenAs {
  readonly path: string;
  readonly password?: string;
  readonly modifyPassword?: string | null;
  readonly repair?: boolean;
}

/**
 * Extends `Reading` so that the same object can be passed whole to `readDocument` and spread into
 * the converter.
 */
export interface OpeningParts extends Reading {
  readonly blank: Blank;
  readonly recent: RecentDocuments;
  readonly grants: FileGrants;
  readonly consent: FileConsent;
  readonly startupWork: StartupWork;
  readonly streamed: StreamedFiles;
  readonly parts: Pick<KeptParts, 'withoutPhotos'>;
  /** The author of what is made from a template. */
  readonly userName: () => string;
  readonly legacy: LegacyConverter;
  readonly repair?: DocumentRepair;
}

/**
 * Turns a path into a registered document that belongs to one window. `open` asks for consent,
 * resolves the path and takes its turn; `#openFile` then shows a document that is already open or
 * has `#read` make one by reading, converting, repairing or filling in a template. `#show`
 * registers the result only after its content could be built. Files that a person chose take a
 * detour: `openGiven` tells the page, and the page comes back through `open`.
 */
export class Opening {
  readonly #desk: Desk;
  readonly #parts: OpeningParts;
  /** A file asked for twice at once becomes one document. */
  readonly #turns = new Turns();
  /**
   * The last number given out for each kind. It only counts up: a document that fails after taking
   * its number leaves a gap.
   */
  readonly #untitled = new Map<DocumentKind, number>();

  constructor(desk: Desk, parts: OpeningParts) {
    this.#desk = desk;
    this.#parts = parts;
  }

  /** Never fails: what is wrong is told in the answer. */
  async open(request: OpenRequest, window: WindowId): Promise<OpenAnswer> {
    const finish = this.#parts.startupWork.beginOpen();
    try {
      await this.#askConsent(request.path, window);
      // Links to one file resolve to the same path, so requests under different names share a turn
      // and find the same document. The time limit keeps a disk that doesn't answer from holding
      // up the request.
      const path = await orTimedOut(realpath(request.path));
      // The lookup in the registry and the adding happen within one turn; otherwise two requests
      // could both find nothing and register the file twice.
      return await this.#turns.run(path, () => this.#openFile(path, request, window));
    } catch (error) {
      return openFailure(error, request);
    } finally {
      finish();
    }
  }

  /** A new blank document in this window. */
  async openNew(kind: DocumentKind, window: WindowId): Promise<OpenAnswer> {
    try {
      const doc = await newDocument(kind, this.countUntitled(kind), this.#parts.blank);
      return { document: await this.#show(doc, window) };
    } catch (error) {
      return { error: error instanceof Error ? error.message : String(error) };
    }
  }

  /** Registers a document made by the main process, and tells its window to show it. */
  async openMade(doc: DocumentRecord, window?: WindowId): Promise<void> {
    // The content is built before the document is registered, so a failure here leaves nothing in
    // the registry.
    const document = await this.content(doc);
    this.#desk.registry.add(doc);
    this.#desk.senders.sendDocumentEvent({ event: 'created', document }, window);
    this.#desk.happened.unsavedChanged.emit();
  }

  /** Asks for files; each is opened by the window's page, as if it had asked. */
  async choose({ beside, ...as }: ChooseRequest, window: WindowId): Promise<void> {
    // A document that is closed by now or has no path to show just leaves the dialog without a
    // starting folder.
    const neighbor = beside === undefined ? undefined : this.#desk.registry.get(beside);
    const path = neighbor && shownPath(neighbor);
    const paths = await this.#desk.dialogs.open(window, {
      filters: openFilters(),
      several: true,
      ...(path ? { folder: dirname(path) } : {}),
    });
    await this.openGiven(paths, window, as);
  }

  /** Opens files that the person gave: chosen, dropped, or named when the application was started. */
  async openGiven(paths: readonly string[], window: WindowId, as: OpenAs = {}): Promise<void> {
    // The grants must be recorded before a page hears of the paths, because its request can come
    // straight back and goes through the consent check.
    await this.#parts.grants.record(paths);
    for (const path of paths) this.#desk.senders.sendTo(window, IPC.openRequest, { path, ...as });
  }

  countUntitled(kind: DocumentKind): number {
    const count = (this.#untitled.get(kind) ?? 0) + 1;
    this.#untitled.set(kind, count);
    return count;
  }

  /** The document as the page's editor needs it. */
  async content(doc: DocumentRecord): Promise<OpenedDocument> {
    const content = isStreamed(doc.kind) ? await this.#parts.streamed.contentOf(doc) : this.#contentFor(doc);
    // An untitled document has no file that could refuse writing, so it isn't checked. The flag is
    // spread last and left out altogether when the file is writable.
    const locked = doc.filePath !== null && !(await isWritable(doc.filePath));
    return { ...openedDocument(doc), ...content, ...(locked ? { readOnly: true } : {}) };
  }

  /** Presentations are read and changed beside the page (`#main/decks`). */
  #contentFor({ docId, kind, bytes }: DocumentRecord): Pick<OpenedDocument, 'bytes' | 'file'> {
    if (kind === 'pptx') return {};
    // Office files go without their photos where that is possible; when `withoutPhotos` gives
    // nothing, and for text, the page gets all the bytes.
    const file = isOffice(kind) ? this.#parts.parts.withoutPhotos(docId, bytes) : undefined;
    return file ? { file } : { bytes: wholeOf(bytes) };
  }

  /** A page can name any path, also one that a document's link put there: only a person's own files open unasked. */
  async #askConsent(path: string, window: WindowId): Promise<void> {
    // Both names of an open document count. If `/a/link.docx` leads to `/b/real.docx`, the
    // document has the second as `filePath` and the first in `openedAs`, and neither is asked
    // about again. A converted document without a path doesn't match here.
    const isOpen = this.#desk.registry
      .all()
      .some(doc => doc.filePath === path || doc.openedAs?.path === path);
    if (!isOpen) await this.#parts.consent.ask(path, window);
  }

  async #openFile(path: string, request: OpenRequest, window: WindowId): Promise<OpenAnswer> {
    const open = this.#desk.registry.byPath(path);
    if (open) return this.#showAgain(open, window);
    const doc = await this.#read(path, request);
    // The same old file became an untitled document before.
    if (this.#desk.registry.holds(doc)) return this.#showAgain(doc, window);
    // Remembers the name asked for when it was a link, for the comparison in `#askConsent`.
    // Untitled documents are left out, as they don't belong to the file.
    if (doc.filePath !== null && request.path !== path) doc.openedAs = { path: request.path, filePath: path };
    try {
      // Comes before `#show`, because it can fail by asking for the password to modify, and the
      // document must not be registered by then. An untitled document isn't saved over its source,
      // so it needs no such check.
      if (doc.filePath !== null) doc.isOnlyRead = await opensOnlyToRead(doc, request.modifyPassword);
      const document = await this.#show(doc, window);
      const { grants, recent } = this.#parts;
      // Neither the grant nor the recent list is waited for. The grant is for the resolved path,
      // while the list gets the name that was asked for; texts and the templates behind new
      // documents stay out of it.
      void grants.record([path]);
      const isTemplate = !request.original && templateKindOf(path) !== undefined;
      if (doc.kind !== 'text' && !isTemplate) void recent.add(request.path);
      return { document };
    } catch (error) {
      // The lease belongs to the document once it is shown. Until then a failure has to give it
      // back here, or the memory would stay reserved for a document that nobody holds.
      doc.memoryLease?.release();
      throw error;
    }
  }

  async #read(path: string, request: OpenRequest): Promise<DocumentRecord> {
    const { blank, repair } = this.#parts;
    const templateKind = request.original ? undefined : templateKindOf(path);
    // A web page is tried as a workbook first. If it has no tables, `page` is undefined and the
    // next lines read it as text.
    const page = isWebPage(path) && !request.asText ? await this.#tablesOf(path, request) : undefined;
    if (page) return page;
    const asText = request.asText || isWebPage(path);
    const kind = templateKind ?? fileKindOf(path, { ...request, asText });
    // A name such as Plan.xls goes to the converter unread. An old file under a current name, such
    // as Wrong.xlsx, gets there through the `OlderFormatError` caught below.
    if (isOffice(kind) && isLegacyName(path)) return this.#convert(path, kind, request);
    try {
      const doc = await readDocument(this.#parts, kind, path, request.password);
      // A repair was asked for, yet the package reads without complaint, so the damage lies in the
      // document inside. The error is thrown within the `try` on purpose: the `catch` below picks
      // it up and starts the repair.
      if (request.repair && isOffice(kind)) throw damagedInside(kind, doc, path);
      // The `await` keeps a failure in the template within this `try`, so that it is handled like
      // one in reading.
      return templateKind ? await this.#fromTemplate(doc) : doc;
    } catch (error) {
      if (error instanceof OlderFormatError && isOffice(kind)) return this.#convert(path, kind, request);
      if (!request.repair || !(error instanceof DamagedDocumentError)) throw error;
      const made = await repairedDocument(error, repair, blank, request.password);
      // This is a plain `UserFacingError`, so the answer doesn't offer a repair that has just
      // failed.
      if (!made) throw new UserFacingError(`${error.message} ${damagedAdvice()}`);
      return made;
    }
  }

  /** The workbook of a web page; nothing for a page without tables, which is shown as text. */
  async #tablesOf(path: string, request: OpenRequest): Promise<DocumentRecord | undefined> {
    try {
      return await this.#convert(path, 'xlsx', request);
    } catch (error) {
      // Errors meant for the person are taken to say that there is nothing to convert; any other
      // kind goes on to the caller.
      if (error instanceof UserFacingError) return undefined;
      throw error;
    }
  }

  /** A template makes a new document each time; another file is the same one until that is saved. */
  async #convert(path: string, kind: OfficeKind, request: OpenRequest): Promise<DocumentRecord> {
    const isTemplate = !request.original && templateKindOf(path) !== undefined;
    // Opening Plan.xls twice gives back the record from the first time, which `#openFile`
    // recognizes as registered. Templates skip this, since each opening has to make another
    // document.
    const before = isTemplate ? undefined : convertedBefore(this.#desk.registry, path);
    if (before) return before;
    const countUntitled = (of: OfficeKind) => this.countUntitled(of);
    const doc = await convertLegacyDocument({ ...this.#parts, countUntitled }, path, kind, request.password);
    if (!isTemplate) return doc;
    const { conversionNotice } = doc;
    // The converted document has no path, so the template's own is put into the copy passed on.
    // What comes back is another record, and the conversion notice has to be carried over by hand.
    const made = await this.#fromTemplate({ ...doc, filePath: path });
    return { ...made, ...(conversionNotice ? { conversionNotice } : {}) };
  }

  async #fromTemplate(template: DocumentRecord): Promise<DocumentRecord> {
    try {
      // Passed as a function, so that a number is used up only when the name needs one.
      const count = () => this.countUntitled(template.kind);
      return await documentFromTemplate(template, count, this.#parts.userName());
    } catch (error) {
      template.memoryLease?.release();
      throw error;
    }
  }

  async #show(doc: DocumentRecord, window: WindowId): Promise<OpenedDocument> {
    // Read first: a file that can't be shown leaves no document behind.
    const document = await this.content(doc);
    this.#desk.registry.add(doc);
    this.#desk.workbench.claimDocument(doc.docId, window);
    if (doc.dirty) this.#desk.happened.unsavedChanged.emit();
    return document;
  }

  async #showAgain(doc: DocumentRecord, window: WindowId): Promise<OpenAnswer> {
    const owner = this.#desk.workbench.ownerOf(doc.docId);
    if (owner === undefined) doc.openedAt = undefined;
    // The window that already shows the document, or the first to ask after none did, gets the
    // content afresh.
    if (owner === undefined || owner === window) {
      this.#desk.workbench.claimDocument(doc.docId, window);
      return { document: await this.content(doc) };
    }
    await this.#desk.windows.bringToFront(owner);
    // The other window's page is asked to open the path. Its request comes back through `open`
    // with that window as the owner and so receives the content. An untitled document has no path
    // to send, and its window is just brought to the front.
    if (doc.filePath) this.#desk.senders.sendTo(owner, IPC.openRequest, { path: doc.filePath });
    return { elsewhere: true };
  }
}

/** The file's zip is sound, but the editor couldn't read the document in it. */
function damagedInside(
  kind: OfficeKind,
  { name, bytes, memoryLease }: DocumentRecord,
  path: string,
): DamagedDocumentError {
  // The record is given up for the error, which carries the bytes on to the repair, so its lease
  // ends here.
  memoryLease?.release();
  return new DamagedDocumentError(kind, damagedText(name), wholeOf(bytes), path);
}

const isWebPage = (path: string) => fileTypeOf(path)?.text === 'web page';

/**
 * Questions for a password are answers of their own, so they are picked out before the rest is put
 * into words by `openErrorMessage`.
 */
function openFailure(error: unknown, request: OpenRequest): OpenAnswer {
  if (error instanceof FileAccessCancelled) return { error: '' };
  if (error instanceof PasswordRequiredError) return { passwordNeeded: error.message };
  if (error instanceof ModifyPasswordNeeded) return { modifyPasswordNeeded: error.message };
  if (error instanceof IncorrectPasswordError) {
    return {
      passwordNeeded: tr('The password is incorrect. Check that Caps Lock is off, then try again.'),
      incorrect: true,
    };
  }
  const reason = openErrorMessage(error, request.path);
  const message =
    templateKindOf(request.path) && !request.original
      ? `${tr("A new document can't be made from {name}.", { name: basename(request.path) })} ${reason}`
      : reason;
  // Repair is offered on the first failure only; when the request was already a repair, the same
  // offer would lead in a circle.
  return error instanceof DamagedDocumentError && !request.repair
    ? { error: message, repairable: true }
    : { error: message };
}

function openFilters(): readonly FileFilter[] {
  // Web pages are left out of the named filters, though they can open as workbooks; they can still
  // be chosen under All Files.
  const offered = (kind: DocumentKind) => endingsOf(type => type.kind === kind && type.text !== 'web page');
  const kinds = [
    { name: tr('Word Documents'), extensions: offered('docx') },
    { name: tr('Excel Workbooks'), extensions: offered('xlsx') },
    { name: tr('PowerPoint Presentations'), extensions: offered('pptx') },
  ];
  return [
    { name: tr('Office Documents'), extensions: kinds.flatMap(kind => kind.extensions) },
    ...kinds,
    { name: tr('All Files'), extensions: ['*'] },
  ];
}
