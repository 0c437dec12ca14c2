// Knows the system's own saves again, so that they are never taken for another program's change.
import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { remembered } from '#core/lists/remembered.ts';
import { type FileContent, piecesOf } from '#core/zip/pieced-file.ts';
import { isCommittedFile, statOrNone } from '#main/files/atomic/file-identity.ts';
import type { DocumentRecord } from './document-record.ts';
import { driveOf, fileIdOf, stampOf } from './file-stamp.ts';

/** How a save ended: `adopted` took the bytes as the document's, `kept` wrote them and then failed. */
export type WriteEnd = 'adopted' | 'kept' | 'not-written';

/** Announces what a save is writing; the answer ends that, once. */
export function noteOwnWrite(doc: DocumentRecord, bytes: FileContent): (end: WriteEnd) => void {
  doc.ownWrites = [...(doc.ownWrites ?? []), bytes];
  let ended = false;
  return end => {
    if (ended) return;
    ended = true;
    const others = (doc.ownWrites ?? []).filter(other => other !== bytes);
    doc.ownWrites = others.length > 0 ? others : undefined;
    if (end === 'kept') doc.keptOwnWrite = bytes;
    if (end === 'adopted') doc.keptOwnWrite = undefined;
  };
}

/** Remembers the file that a save has just installed. A file that somebody put there since is left to the next check. */
export async function recordWrite(doc: DocumentRecord, filePath: string): Promise<void> {
  doc.keptOwnWrite = undefined;
  const file = await statOrNone(filePath).catch(() => undefined);
  if (file) {
    doc.fileId = fileIdOf(file);
    doc.drive = await driveOf(filePath);
  }
  const length = (doc.fileBytes ?? doc.bytes).length;
  const own = file && file.size === BigInt(length) && isCommittedFile(file);
  doc.writtenStamp = own ? stampOf(file) : undefined;
  doc.conflictStamp = doc.conflictDigest = doc.isUnreadable = undefined;
  doc.acceptedConflictStamp = doc.acceptedConflictDigest = undefined;
}

/**
 * What a file holds: the document as it is (`same`), something that the system wrote or was told to write over
 * (`own`), or another program's content with its digest. Nothing when it can't be read; `changed` when it
 * moved on meanwhile.
 */
export type DiskContent = 'same' | 'own' | 'changed' | { readonly digest: string };

export async function ownContentOnDisk(
  doc: DocumentRecord,
  path: string,
  stamp: string,
): Promise<DiskContent | undefined> {
  let onDisk: FileDigest;
  try {
    onDisk = await digestOfFile(path);
    const now = await statOrNone(path);
    if (!now) return undefined;
    if (stampOf(now) !== stamp) return 'changed';
  } catch {
    return undefined;
  }
  const { length, digest } = onDisk;
  const holds = (bytes: FileContent | undefined) => bytes?.length === length && digestOf(bytes) === digest;
  if (holds(doc.fileBytes ?? doc.bytes)) return 'same';
  if (digest === doc.acceptedConflictDigest) return 'own';
  if ([...(doc.ownWrites ?? []), doc.keptOwnWrite].some(holds)) return 'own';
  return { digest };
}

interface FileDigest {
  readonly length: number;
  readonly digest: string;
}

export async function digestOfFile(path: string): Promise<FileDigest> {
  let length = 0;
  const hash = createHash('sha256');
  for await (const piece of createReadStream(path, { highWaterMark: 1 << 20 })) {
    length += piece.length;
    hash.update(piece);
  }
  return { length, digest: hash.digest('hex') };
}

/** Worked out once for each content: a document's bytes never change in place. */
export const digestOf = remembered((bytes: FileContent): string => {
  const hash = createHash('sha256');
  for (const piece of piecesOf(bytes)) hash.update(piece);
  return hash.digest('hex');
});
