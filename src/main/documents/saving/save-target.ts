// Chooses the file that a save goes to.
import { basename, dirname, join } from 'node:path';
import { readDocumentProperties } from '#core/document-properties/package-properties.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { type FileContent, wholeOf } from '#core/zip/pieced-file.ts';
import { isUntitled } from '#main/documents/opening/new-document.ts';
import { type Desk, windowFor } from '#main/documents/registry/desk.ts';
import type { DiskOutcome } from '#main/documents/registry/disk-checks.ts';
import { type DocumentRecord, shownPath } from '#main/documents/registry/document-record.ts';
import { contentStampOf } from '#main/documents/registry/file-stamp.ts';
import { chosenTarget } from '#main/files/atomic/chosen-target.ts';
import { statOrNone } from '#main/files/atomic/file-identity.ts';
import { fittingName } from '#main/files/fitting-name.ts';
import { freePath } from '#main/files/free-path.ts';
import type { FileFilter } from '#shared/dialogs.ts';
import type { DocumentKind } from '#shared/documents/documents.ts';
import { extensionOf, fileTypeOf } from '#shared/documents/file-kind.ts';
import { type FileType, fileTypes } from '#shared/documents/file-types.ts';
import { UserFacingError } from '#types/errors.ts';
import { isOffice, type OfficeKind } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import { type ConflictChoice, changedWhileSaving, checkSaveOnDisk } from './check-on-disk.ts';
import { losesMacros } from './package-format.ts';
import { askForOldPlace } from './recovered-place.ts';

export interface SaveTarget {
  readonly path: string;
  /** The path that the person chose, where links led from it to `path`. */
  readonly openedPath?: string;
  /** The other program's version that this save was told to replace. */
  readonly conflictStamp?: string;
  /** Another tab shows the file as it was, and nobody worked on it: it closes. */
  readonly givesWay?: DocumentRecord;
  /** Throws when the file is no longer the one that was there when this target was chosen. */
  readonly assertUnchanged: () => Promise<void>;
}

/** Compares the document with its file and tells its window what it finds. Fails when it can't compare them. */
export type CheckDisk = (doc: DocumentRecord) => Promise<DiskOutcome>;

export interface TargetRequest {
  readonly checkDisk: CheckDisk;
  readonly saveAs: boolean;
  readonly automatic: boolean;
  /** The document is a text file's, and is to become a workbook. */
  readonly asWorkbook?: boolean;
  /** What will be written, where it is known before the name. */
  readonly bytes?: FileContent;
}

/** Nothing when the person cancelled. */
export async function saveTarget(
  desk: Desk,
  doc: DocumentRecord,
  { checkDisk, saveAs, automatic, asWorkbook = false, bytes }: TargetRequest,
): Promise<SaveTarget | undefined> {
  if (doc.filePath !== null && !saveAs && canHold(doc.filePath, doc.kind) && !doc.isOnlyRead) {
    const choice = await checkSaveOnDisk(
      doc.name,
      automatic,
      () => checkDisk(doc),
      () => chooseInConflict(desk, doc),
    );
    if (choice === 'cancel') return undefined;
    if (choice === 'replace') {
      const { filePath: path, acceptedConflictStamp: conflictStamp, checkedStamp = null } = doc;
      return { ...targetAt(path, checkedStamp, doc.name), ...(conflictStamp ? { conflictStamp } : {}) };
    }
  }
  if (doc.filePath === null && !saveAs && doc.settledFolder) {
    const proposed = proposedName(doc);
    const ending = `.${extensionOf(proposed)}`;
    const path = await freePath(doc.settledFolder, basename(proposed, ending), ending);
    return targetAt(path, null, doc.name);
  }
  if (doc.filePath === null && doc.recoveredFrom && !saveAs && !automatic) {
    const { path } = doc.recoveredFrom;
    const stamp = await stampAt(path);
    const choice = await askForOldPlace(desk, doc, doc.recoveredFrom);
    if (choice === 'cancel') return undefined;
    if (choice === 'replace')
      return inPlaceOf(desk.registry.byPath(path), targetAt(path, stamp, basename(path)));
  }
  return automatic ? undefined : askForTarget(desk, doc, asWorkbook, bytes);
}

/** Renamed outside to an ending of other files, an Office document could not be opened again. */
function canHold(path: string, kind: DocumentKind): boolean {
  const type = fileTypeOf(path);
  return !isOffice(kind) || (type?.kind === kind && (type.saved ?? type.text) !== undefined);
}

/** `stamp` tells the file that may be replaced; null, that none may be there. */
function targetAt(path: string, stamp: string | null, name: string): SaveTarget {
  const assertUnchanged = async () => {
    if ((await stampAt(path)) !== stamp) throw changedWhileSaving(name);
  };
  return { path, assertUnchanged };
}

/** `other` must stay as it is until the save is done. */
function inPlaceOf(other: DocumentRecord | undefined, target: SaveTarget): SaveTarget {
  if (!other) return target;
  const assertUnchanged = async () => {
    await target.assertUnchanged();
    if (other.dirty) throw changedWhileSaving(other.name);
  };
  return { ...target, givesWay: other, assertUnchanged };
}

async function stampAt(path: string): Promise<string | null> {
  const file = await statOrNone(path);
  return file ? contentStampOf(file) : null;
}

async function chooseInConflict(desk: Desk, doc: DocumentRecord): Promise<ConflictChoice> {
  const { conflictStamp, conflictDigest } = doc;
  const answer = await desk.dialogs.message(windowFor(desk, doc), {
    kind: 'warning',
    message: desk.registry.agentWrites.isSource(doc)
      ? tr('“{name}” was changed by the agent.', { name: doc.name })
      : tr('“{name}” was changed by another app.', { name: doc.name }),
    detail: tr('Saving replaces that version with yours.'),
    buttons: [tr('Replace'), tr('Save As…'), tr('Cancel')],
    default: 1,
    cancel: 2,
  });
  if (answer === 0) {
    doc.acceptedConflictStamp = conflictStamp;
    doc.acceptedConflictDigest = conflictDigest;
  }
  return (['replace', 'elsewhere', 'cancel'] as const)[answer] ?? 'cancel';
}

async function askForTarget(
  desk: Desk,
  doc: DocumentRecord,
  asWorkbook: boolean,
  bytes: FileContent | undefined,
): Promise<SaveTarget | undefined> {
  const shown = shownPath(doc);
  // Without a folder of its own, a document goes where the last file was chosen.
  const folder = shown ? dirname(shown) : (doc.saveFolder ?? '');
  const proposed = asWorkbook
    ? `${basename(doc.name, `.${extensionOf(doc.name)}`)}.xlsx`
    : proposedName(doc, bytes);
  const chosen = await desk.dialogs.save(windowFor(desk, doc), {
    path: join(folder, proposed),
    filters: filtersFor(doc, extensionOf(proposed)),
    // Who types ".pdf" hears how to make one.
    ...(isOffice(doc.kind) && {
      endings: [...extensionsOf(doc.kind), ...(doc.kind === 'docx' ? ['pdf'] : [])],
    }),
  });
  if (chosen === undefined) return undefined;
  if (doc.kind === 'docx' && extensionOf(chosen) === 'pdf') {
    throw new UserFacingError(
      tr('A Word document cannot be saved over a PDF file. Use Export to create a PDF.'),
    );
  }
  const path = await chosenTarget(chosen);
  if (doc.isOnlyRead && path === doc.filePath) {
    throw new UserFacingError(
      tr('“{name}” can only be replaced by somebody who knows its password to modify. Choose another name.', {
        name: doc.name,
      }),
    );
  }
  const found = desk.registry.byPath(path);
  const other = found === doc ? undefined : found;
  const mayGo = path === doc.recoveredFrom?.path && !other?.dirty;
  if (other && !mayGo) return refuseOpenFile(desk, doc, other);
  const isPoorer = bytes !== undefined && losesMacros(bytes, extensionOf(path));
  if (isPoorer && !(await agreesToLoseMacros(desk, doc))) return undefined;
  const target = inPlaceOf(other, targetAt(path, await stampAt(path), basename(path)));
  return { ...target, ...(path === chosen ? {} : { openedPath: chosen }) };
}

/** The document's own name, or its title while it has none, with an extension that a save can write. */
function proposedName(doc: DocumentRecord, bytes?: FileContent): string {
  const title = bytes && isOffice(doc.kind) && isUntitled(doc) ? titleIn(bytes) : '';
  if (title) return `${title}.${doc.kind}`;
  const own = extensionOf(doc.name);
  const fits = !isOffice(doc.kind) || extensionsOf(doc.kind).includes(own);
  return fits ? doc.name : `${basename(doc.name, `.${own}`)}.${doc.kind}`;
}

function titleIn(bytes: FileContent): string {
  const { title } = readDocumentProperties(new OfficePackage(wholeOf(bytes))).core;
  // Signs that no file's name may hold, on any system.
  return fittingName(title.replace(/[\\/:*?"<>|\p{Cc}\s]+/gu, ' '), 150).replace(/^[\s.]+|[\s.]+$/g, '');
}

const formatsOf = (kind: DocumentKind): readonly FileType[] =>
  fileTypes.filter(type => type.kind === kind && type.saved);

const extensionsOf = (kind: DocumentKind): readonly string[] => formatsOf(kind).map(({ ending }) => ending);

/** The document's own format comes first. */
function filtersFor(doc: DocumentRecord, own: string): readonly FileFilter[] {
  if (!isOffice(doc.kind)) return [{ name: tr('All Files'), extensions: ['*'] }];
  return formatsOf(doc.kind)
    .toSorted((a, b) => Number(b.ending === own) - Number(a.ending === own))
    .map(({ ending, saved }) => ({ name: saved!, extensions: [ending] }));
}

/** Two tabs of one file would write over each other's work. */
async function refuseOpenFile(desk: Desk, doc: DocumentRecord, other: DocumentRecord): Promise<undefined> {
  await desk.dialogs.message(windowFor(desk, doc), {
    kind: 'warning',
    message: tr('"{name}" is open in another tab.', { name: other.name }),
    detail: tr('Close that tab first, or save under a different name.'),
    buttons: [tr('OK')],
  });
  return undefined;
}

async function agreesToLoseMacros(desk: Desk, doc: DocumentRecord): Promise<boolean> {
  const message = {
    docx: tr('A macro-free Word document can’t hold this document’s macros. Save it without them?'),
    xlsx: tr('A macro-free workbook can’t hold this workbook’s macros. Save it without them?'),
    pptx: tr(
      'A macro-free PowerPoint presentation can’t hold this presentation’s macros. Save it without them?',
    ),
  }[doc.kind as OfficeKind];
  const answer = await desk.dialogs.message(windowFor(desk, doc), {
    kind: 'warning',
    message,
    buttons: [tr('Yes'), tr('No')],
    default: 0,
    cancel: 1,
  });
  return answer === 0;
}
