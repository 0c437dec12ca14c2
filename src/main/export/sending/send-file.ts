// Hands a copy of a document to the person's mail program, as an attachment.
import { mkdir, mkdtemp, readdir, rm, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type FileContent, PiecedFile, piecesOf } from '#core/zip/pieced-file.ts';
import { fittingName } from '#main/files/fitting-name.ts';
import { confinedPath } from '#main/guards/path-security.ts';
import type { SendAnswer } from '#shared/channels/sending.ts';
import { extensionOf, fileKindOf } from '#shared/documents/file-kind.ts';
import type { SystemCalls } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';

/**
 * These values can come straight from a page's message, so sendFile checks them at run time in
 * spite of the types.
 */
export interface SentFile {
  readonly name: string;
  readonly bytes: FileContent;
  readonly via: 'mail' | 'share';
}

export interface SendingDesktop {
  readonly system: Pick<SystemCalls, 'mail' | 'showInFolder' | 'open'>;
  /** Copies lie here for a day: the mail program reads them when it likes. */
  readonly folder: string;
}

/**
 * 104,857,600 bytes; a file of exactly that size still passes.
 */
const mostBytes = 100 * 1024 * 1024;
const longestName = 1024;
const copyMs = 24 * 60 * 60 * 1000;

const refused = (error: string): SendAnswer => ({ ok: false, error });

/** Never fails: what went wrong is told in the answer. */
export async function sendFile(desktop: SendingDesktop, { name, bytes, via }: SentFile): Promise<SendAnswer> {
  // Has to come before the name is used: the cleaning below stands outside the try, and a name
  // that isn't a string would make it throw.
  const isRequest =
    typeof name === 'string' &&
    name.length <= longestName &&
    (bytes instanceof Uint8Array || bytes instanceof PiecedFile);
  if (!isRequest || (via !== 'mail' && via !== 'share')) return refused(tr('The file can’t be sent.'));
  // The kind is judged by the cleaned name, the one that the copy will bear.
  const fileName = safeFileName(name);
  if (!['docx', 'xlsx', 'pptx', 'pdf'].includes(fileKindOf(fileName, { original: true })))
    return refused(tr('Only Office documents and PDFs can be sent.'));
  if (bytes.length > mostBytes) return refused(tr('The file is too large to send.'));
  // A known way that is always refused, but after the other checks, so a wrong kind or size is
  // told first.
  if (via === 'share') return refused(tr('Sharing isn’t available on this computer.'));
  try {
    const path = await writeCopy(desktop.folder, fileName, bytes);
    // If the mail call rejects, the person gets the file and an empty mail instead, and that still
    // counts as ok. Only when this fails too does the outer catch refuse.
    await desktop.system
      .mail({ subject: fileName, attachments: [path] })
      .catch(() => attachByHand(desktop.system, path, fileName));
    return { ok: true };
  } catch (error) {
    console.error('[send-file]', error);
    return refused(tr('The file couldn’t be handed to your mail app.'));
  }
}

/** Without folders, and without what no file system takes. */
function safeFileName(name: string): string {
  // Splits at both kinds of slash on every platform: `a\b/Re:port.pdf` leaves `Re:port.pdf`, which
  // the next line turns into `Re_port.pdf`. Leading dots go too, so `..` becomes empty.
  const last = name.split(/[\\/]/).at(-1) ?? '';
  const clean = last.replace(/[\x00-\x1f<>:"|?*]/g, '_').replace(/^\.+/, '');
  const extension = extensionOf(clean);
  const stem = fittingName(clean, 200);
  // A changed name gets its extension put on again, an unchanged one still has it.
  return stem === clean ? clean : `${stem}.${extension}`;
}

async function writeCopy(folder: string, name: string, bytes: FileContent): Promise<string> {
  await mkdir(folder, { recursive: true, mode: 0o700 });
  await removeOldCopies(folder);
  // Each copy gets a new folder with a random ending, so two files of one name don't collide and
  // the attachment keeps its plain name.
  const path = confinedPath(await mkdtemp(join(folder, 'copy-')), name);
  await writeFile(path, piecesOf(bytes), { mode: 0o600 });
  return path;
}

async function removeOldCopies(folder: string): Promise<void> {
  const copies = (await readdir(folder)).map(name => join(folder, name));
  // Settled one by one, so a copy that can't be read or removed doesn't stop the sending. Clearing
  // happens only on the next sending, so a copy may lie longer than a day.
  await Promise.allSettled(
    copies.map(async copy => {
      const { mtimeMs } = await stat(copy);
      if (Date.now() - mtimeMs > copyMs) await rm(copy, { recursive: true, force: true });
    }),
  );
}

/** No program takes an attachment: an empty mail and the file beside it are the next best. */
async function attachByHand(system: SendingDesktop['system'], path: string, subject: string): Promise<void> {
  await system.showInFolder(path);
  // Encoded because the name may hold signs with a meaning in an address: `A & B.pdf` becomes
  // `A%20%26%20B.pdf`.
  await system.open(`mailto:?subject=${encodeURIComponent(subject)}`);
}
