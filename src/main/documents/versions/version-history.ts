// Lets the person go back to what a document's file held before.
import { mkdir } from 'node:fs/promises';
import { basename, extname, join } from 'node:path';
import type { FileChanges } from '#main/documents/file-changes/file-changes.ts';
import { newDocument } from '#main/documents/opening/new-document.ts';
import { openErrorMessage } from '#main/documents/opening/open-error-message.ts';
import type { Opening } from '#main/documents/opening/opening.ts';
import type { PasswordPrompts } from '#main/documents/passwords/password-prompts.ts';
import { type PlainPackage, unlockPackage } from '#main/documents/passwords/plain-package.ts';
import { type Desk, windowFor } from '#main/documents/registry/desk.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { copyAtomically } from '#main/files/atomic/write.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import { extensionOf, fileKindOf } from '#shared/documents/file-kind.ts';
import type { WindowId } from '#shell/shell.ts';
import { isOffice } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import type { Versions } from './versions.ts';

/**
 * Most functions here take only a part of these. `fileChanges` is needed just for restoring, since
 * opening a version leaves the document and its file alone.
 */
export interface HistoryParts {
  readonly versions: Versions;
  readonly opening: Pick<Opening, 'openMade'>;
  readonly fileChanges: Pick<FileChanges, 'takeTheirs'>;
  readonly prompts: PasswordPrompts;
}

/**
 * Goes from the choice of a version through the question and the unlocking to opening or restoring
 * it. Each step may end the whole quietly: another kind of document, no window, no file yet, or a
 * dialog that was cancelled. Errors from any step after that end up in one message.
 */
export async function browseVersionHistory(
  desk: Desk,
  doc: DocumentRecord,
  parts: HistoryParts,
): Promise<void> {
  if (!isOffice(doc.kind)) return;
  const window = windowFor(desk, doc);
  if (window === undefined) return;
  // Stands outside the `try` so that the error message can tell which of the two failed. It is
  // still false when choosing or asking fails.
  const restoring = { now: false };
  try {
    const version =
      doc.filePath === null ? undefined : await chooseVersion(desk, doc.filePath, window, parts);
    if (!version) return;
    const answer = await desk.dialogs.message(window, {
      kind: 'question',
      message: tr('Open this version, or restore it?'),
      detail: doc.dirty
        ? tr('Restoring turns it back into the saved file. Your unsaved changes are kept as a version.')
        : tr('Restoring turns it back into the saved file. The current file is kept as a version.'),
      buttons: [tr('Open'), tr('Restore'), tr('Cancel')],
      default: 0,
      cancel: 2,
    });
    // Answers are positions in `buttons`: 0 opens, 1 restores and 2 cancels.
    restoring.now = answer === 1;
    if (answer > 1) return;
    // Unlocking comes before either way, so a version that can't be read, or whose password isn't
    // given, ends here while the current file is still untouched.
    const plain = await unlocked(version, doc, window, parts);
    if (!plain) return;
    await (restoring.now ? restore(doc, version, plain, parts) : open(doc, version, plain, window, parts));
  } catch (error) {
    await desk.dialogs.message(window, {
      kind: 'error',
      message: restoring.now
        ? tr('"{name}" can\'t be restored.', { name: doc.name })
        : tr('The version of "{name}" can\'t be opened.', { name: doc.name }),
      detail: openErrorMessage(error, (error as NodeJS.ErrnoException).path ?? doc.filePath ?? doc.name),
      buttons: [tr('OK')],
    });
  }
}

/** The same for a file that is gone or doesn't open any longer: the version becomes a new document. */
export async function openVersionOf(
  desk: Desk,
  filePath: string,
  window: WindowId,
  parts: Pick<HistoryParts, 'versions' | 'opening' | 'prompts'>,
): Promise<void> {
  // There is no record of an open document here, so the kind comes from the path alone.
  const kind = fileKindOf(filePath, { original: true });
  const version = isOffice(kind) ? await chooseVersion(desk, filePath, window, parts) : undefined;
  // The empty object stands for a document without a known password; a locked version has to ask
  // for one.
  const plain = version && (await unlocked(version, {}, window, parts));
  if (plain) await open({ kind, filePath }, version, plain, window, parts);
}

/** Opens what the document held until another program replaced its file, beside it. */
export async function showOwnVersion(
  doc: DocumentRecord,
  window: WindowId,
  parts: Pick<HistoryParts, 'versions' | 'opening' | 'prompts'>,
): Promise<void> {
  // Nothing to show for a document that has no file, or for which no version of its own was noted.
  if (doc.filePath === null || !doc.ownVersion) return;
  const version = join(parts.versions.folderOf(doc.filePath), doc.ownVersion.name);
  const plain = await unlocked(version, doc, window, parts);
  if (plain) await open(doc, version, plain, window, parts);
}

/**
 * Reads the version and hands on the document's password, if it has one, to be tried on it;
 * further passwords come from the prompt. Callers take an empty result as a sign to stop.
 */
const unlocked = async (
  version: string,
  { openPassword }: Pick<DocumentRecord, 'openPassword'>,
  window: WindowId,
  { prompts }: Pick<HistoryParts, 'prompts'>,
) =>
  unlockPackage(await readBytes(version), basename(version), openPassword, incorrect =>
    prompts.ask(basename(version), incorrect, window),
  );

/**
 * Answers the path of the chosen version, or undefined when the dialog comes back with none.
 */
async function chooseVersion(
  desk: Desk,
  filePath: string,
  window: WindowId,
  { versions }: Pick<HistoryParts, 'versions'>,
): Promise<string | undefined> {
  const folder = versions.folderOf(filePath);
  // The dialog starts in this folder, which needn't exist before the first version is kept. With
  // `recursive`, a folder that is already there is no error.
  await mkdir(folder, { recursive: true, mode: 0o700 });
  const [version] = await desk.dialogs.open(window, {
    title: tr('Versions of {name}', { name: basename(filePath) }),
    button: tr('Choose'),
    folder,
    newestFirst: true,
    filters: [{ name: tr('Versions'), extensions: [extensionOf(filePath)] }],
  });
  return version;
}

/** Shows the version beside the document, as a new one. */
async function open(
  doc: Pick<DocumentRecord, 'kind' | 'filePath'>,
  version: string,
  { bytes, openPassword }: PlainPackage,
  window: WindowId,
  { opening }: Pick<HistoryParts, 'opening'>,
): Promise<void> {
  // Kind and source path come from the document, but name and extension from the version's file:
  // "Plan (2).docx" gives "docx". Password and source path are left out altogether when there are
  // none.
  const made = await newDocument(doc.kind, 0, () => bytes, {
    name: basename(version),
    extension: extname(version).slice(1),
    bytes,
    ...(openPassword ? { openPassword } : {}),
    ...(doc.filePath ? { sourcePath: doc.filePath } : {}),
  });
  await opening.openMade(made, window);
}

/**
 * The order guards the current file: it is kept as a version first, and only then replaced. If
 * keeping fails, the error leaves before anything is written over. The open document takes up the
 * new content last, once it is on disk.
 */
async function restore(
  doc: DocumentRecord,
  version: string,
  { openPassword }: PlainPackage,
  { versions, fileChanges }: HistoryParts,
): Promise<void> {
  const path = doc.filePath;
  if (path === null) return;
  await versions.keep(path, path, false);
  // Copies the version's own file and not the unlocked bytes, so a version with a password stays
  // locked on disk. That is why the password goes along to the next step.
  await copyAtomically(version, path);
  await fileChanges.takeTheirs(doc, { openPassword }, true);
}
