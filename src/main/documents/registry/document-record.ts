// What the main process knows of one open document.
import { filedDocument, movedDocument } from '#core/linked-files/moved-document.ts';
import type { FileContent } from '#core/zip/pieced-file.ts';
import type { DocumentKind, HeldObject, OpenedDocument } from '#shared/documents/documents.ts';
import { isOffice } from '#types/office-kind.ts';

/** The memory reserved for a document's bytes. */
export interface MemoryLease {
  release(): void;
  /** The editor stands: memory that only opening needed goes back. */
  modelReady(fullyResident: boolean): void;
}

export interface CarriedStep {
  readonly name: string;
  /** The agent's turn that made it, and the revision with which it began. */
  readonly agent?: { readonly turn: string | undefined; readonly revision: number };
  /** The document on the step's other side. */
  readonly content: FileContent;
}

/** The nearest ones come first. */
export interface CarriedSteps {
  readonly revision: number;
  readonly undo: readonly CarriedStep[];
  readonly redo: readonly CarriedStep[];
}

export interface DocumentRecord {
  /** A random id that never changes. */
  readonly docId: string;
  readonly kind: DocumentKind;
  /** As on the tab, with its extension. */
  name: string;
  /** Absolute; null for a document that was never saved. */
  filePath: string | null;
  /**
   * The package as last opened, reloaded or saved, without its password. It is replaced, never changed in place:
   * another object means other content.
   */
  bytes: FileContent;
  /** Rises with each reload: what a page made of an older one is refused. */
  revision: number;
  dirty: boolean;
  /** What the editor began with isn't in the file either: undoing every edit leaves unsaved work all the same. */
  beganUnsaved?: boolean;

  /** The file's own bytes where it holds another form of `bytes`: the encrypted package. */
  fileBytes?: Uint8Array | undefined;
  openPassword?: string | undefined;
  /** Rises when the password is set or removed. */
  passwordGeneration?: number;
  /** What every save writes of a new password to modify; null takes the old one away. */
  newModifyVerifier?: Readonly<Record<string, string>> | null | undefined;
  /** It was opened without its password to modify: until it has another file, nobody changes it. */
  isOnlyRead?: boolean | undefined;
  /** Where the first Save dialog of a document without a file starts. */
  saveFolder?: string;
  /** The file that this work came from before a crash, with the digest of what it held then, where that is known. */
  readonly recoveredFrom?: { readonly path: string; readonly digest?: string };
  /** The folder into which the first save goes without a question. */
  settledFolder?: string | undefined;
  /** The object of another document that this one is; its saves go there. */
  heldBy?: HeldObject | undefined;
  /** A presentation's count of saves and reloads: edits made for older bytes are refused. */
  generation?: number;
  /** The page's count of edits. */
  editGeneration?: number;
  /** The count that the last save covered, until the page counts on. */
  savedGeneration?: number | undefined;
  /** The path that the person opened, where it is a link to `filePath`. */
  openedAs?: { readonly path: string; readonly filePath: string } | undefined;
  /** Where this revision's editor opened it: relative addresses in what the editor hands over count from there. */
  openedAt?: { readonly path: string; readonly revision: number } | undefined;
  /** The content of this revision began without a file: it names others by their whole paths. */
  unfiledRevision?: number;
  /** The 97-2003 file that this document was made from. */
  convertedFrom?: string;
  conversionNotice?: string;
  /** As pages are told it. */
  readonly ribbonTab?: string;
  /** Steps from another window or of the agent, which led to this revision; its own editor knows nothing of them. */
  carried?: CarriedSteps | undefined;
  /** What a repair had to leave out of this document. */
  removed?: readonly string[];
  /** What the last save mended. */
  repairs?: readonly string[];
  /** A workbook whose cells are read a stage at a time, because it is large. */
  boundedRows?: boolean;
  memoryLease?: MemoryLease | undefined;

  /** For kinds that are shown from their file: its stamp and size when it was last read. */
  stamp?: string;
  size?: number;
  /** The file's identity on its disk, by which a renamed file is found again. */
  fileId?: string | undefined;
  /** The device that holds its folder: while that is disconnected, another one may stand in its place. */
  drive?: bigint | undefined;
  /** The stamp of the file on disk, where it is known to hold this document. */
  writtenStamp?: string | undefined;
  /** The file that the last check found to be this document's own, or null for none: a save may replace just that. */
  checkedStamp?: string | null;
  /** Another program wrote its content, and nobody saved it here since: it needs no version. */
  isOthersContent?: boolean;
  /** The name of the version that holds what the person had until the reload that gave `revision`. */
  ownVersion?: { readonly name: string; readonly revision: number } | undefined;
  /** What saves are writing at this moment. */
  ownWrites?: readonly FileContent[] | undefined;
  /** What a save wrote without being able to finish. */
  keptOwnWrite?: FileContent | undefined;
  /** Another program left something in the file that doesn't open: this may be the last good copy. */
  isUnreadable?: boolean | undefined;
  /** Some of what its editor opened isn't what was once saved, and is handed over with each save; unknown at first. */
  hasDamagedParts?: boolean | undefined;
  /** Another program's content that awaits a choice. */
  conflictStamp?: string | undefined;
  conflictDigest?: string | undefined;
  /** Another program's content that the person chose to write over. */
  acceptedConflictStamp?: string | undefined;
  acceptedConflictDigest?: string | undefined;
}

/** Kinds that are shown from their file; the others are held as bytes. */
export const isStreamed = (kind: DocumentKind): boolean =>
  kind === 'image' || kind === 'media' || kind === 'pdf' || kind === 'binary';

/** What tells whether somebody worked on the document between two moments. */
export interface WorkMark {
  readonly editGeneration: number;
  readonly passwordGeneration: number;
}

export const workMark = (doc: DocumentRecord): WorkMark => ({
  editGeneration: doc.editGeneration ?? 0,
  passwordGeneration: doc.passwordGeneration ?? 0,
});

export function isWorkedOnSince(doc: DocumentRecord, mark: WorkMark): boolean {
  const now = workMark(doc);
  return now.editGeneration !== mark.editGeneration || now.passwordGeneration !== mark.passwordGeneration;
}

/** What lies in other documents comes before them: its saves change those. */
export const heldFirst = (documents: readonly DocumentRecord[]): readonly DocumentRecord[] =>
  documents.toSorted((one, other) => Number(Boolean(other.heldBy)) - Number(Boolean(one.heldBy)));

/** The page counted another edit, or none is left. A late word of edits that the last save holds changes nothing. */
export function noteEdit(doc: DocumentRecord, editGeneration: number, unsaved = true): void {
  doc.editGeneration = editGeneration;
  if (unsaved && editGeneration === doc.savedGeneration) return;
  doc.savedGeneration = undefined;
  doc.dirty = unsaved || doc.beganUnsaved === true;
}

/** The path that the person knows the document by. */
export const shownPath = (doc: DocumentRecord): string | null => doc.openedAs?.path ?? doc.filePath;

/** The file from whose folder relative addresses in the editor's content count. */
export const addressedFrom = ({ openedAt, revision, filePath }: DocumentRecord): string | null =>
  openedAt?.revision === revision ? openedAt.path : filePath;

/** What the document's editor handed over, with the addresses that the file has to hold: its own, or another. */
export function asInFile(doc: DocumentRecord, edited: FileContent, path = doc.filePath): FileContent {
  if (!isOffice(doc.kind) || !path) return edited;
  const from = addressedFrom(doc);
  const moved = from ? movedDocument(edited, from, path) : edited;
  return !doc.filePath || doc.unfiledRevision === doc.revision ? filedDocument(moved, path) : moved;
}

const stepNames = ({ carried, revision }: DocumentRecord): OpenedDocument['steps'] =>
  carried?.revision === revision
    ? {
        ...(carried.undo[0] && { undo: carried.undo[0].name }),
        ...(carried.redo[0] && { redo: carried.redo[0].name }),
      }
    : undefined;

/** The document as pages take it, without its content. */
export function openedDocument(doc: DocumentRecord): OpenedDocument {
  const from = addressedFrom(doc);
  const steps = stepNames(doc);
  return {
    docId: doc.docId,
    kind: doc.kind,
    name: doc.name,
    filePath: doc.filePath,
    revision: doc.revision,
    generation: doc.generation ?? 0,
    dirty: doc.dirty,
    ...(doc.openedAs ? { openedAs: doc.openedAs.path } : {}),
    ...(from && from !== doc.filePath ? { addressedFrom: from } : {}),
    ...(doc.conversionNotice ? { conversionNotice: doc.conversionNotice } : {}),
    ...(doc.ribbonTab ? { ribbonTab: doc.ribbonTab } : {}),
    ...(doc.removed ? { removed: doc.removed } : {}),
    ...(doc.repairs?.length ? { repairs: doc.repairs } : {}),
    ...(doc.boundedRows ? { boundedRows: true } : {}),
    ...(doc.openPassword ? { hasOpenPassword: true } : {}),
    ...(doc.isOnlyRead ? { readOnly: true } : {}),
    ...(doc.heldBy ? { heldBy: doc.heldBy } : {}),
    ...(steps ? { steps } : {}),
  };
}
