// What can still be read of a damaged document becomes a new one; the damaged file is never written over unasked.
import { basename, extname } from 'node:path';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import type { OfficeKind } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import { type Blank, newDocument } from './new-document.ts';
import type { DamagedDocumentError } from './package-checks.ts';

export interface Repaired {
  readonly bytes: Uint8Array;
  /** What had to be left out, a line each. */
  readonly removed: readonly string[];
  /** It needs a name that lets it keep them. */
  readonly hasMacros: boolean;
}

/** Runs beside the main thread; nothing when nothing that opens could be read. */
export type DocumentRepair = (kind: OfficeKind, bytes: Uint8Array) => Promise<Repaired | undefined>;

export async function repairedDocument(
  { kind, bytes, filePath }: DamagedDocumentError,
  repair: DocumentRepair | undefined,
  blank: Blank,
  openPassword?: string,
): Promise<DocumentRecord | undefined> {
  const repaired = await repair?.(kind, bytes);
  if (!repaired) return undefined;
  const stem = basename(filePath, extname(filePath));
  const doc = await newDocument(kind, 0, blank, {
    name: `${tr('{stem} (Repaired)', { stem })}.${kind}`,
    bytes: repaired.bytes,
    ...(repaired.hasMacros ? { extension: kind.replace('x', 'm') } : {}),
    sourcePath: filePath,
    ...(openPassword ? { openPassword } : {}),
  });
  return { ...doc, removed: repaired.removed };
}
