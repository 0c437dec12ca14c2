// What can still be read of a damaged workbook becomes a new one; the damaged file is never written over unasked.
import { basename, extname } from 'node:path';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { tr } from '#types/tr.ts';
import { type Blank, newDocument } from './new-document.ts';
import type { DamagedWorkbookError } from './package-checks.ts';

export interface Repaired {
  readonly bytes: Uint8Array;
  /** What had to be left out, a line each. */
  readonly removed: readonly string[];
}

/** Runs beside the main thread; nothing when nothing that opens could be read. */
export type WorkbookRepair = (bytes: Uint8Array) => Promise<Repaired | undefined>;

export async function repairedWorkbook(
  { bytes, filePath }: DamagedWorkbookError,
  repair: WorkbookRepair | undefined,
  blank: Blank,
  openPassword?: string,
): Promise<DocumentRecord | undefined> {
  const repaired = await repair?.(bytes);
  if (!repaired) return undefined;
  const stem = basename(filePath, extname(filePath));
  const doc = await newDocument('xlsx', 0, blank, {
    name: `${tr('{stem} (Repaired)', { stem })}.xlsx`,
    bytes: repaired.bytes,
    sourcePath: filePath,
    ...(openPassword ? { openPassword } : {}),
  });
  return { ...doc, removed: repaired.removed };
}
