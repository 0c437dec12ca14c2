// The texts that the cells of a workbook share.
import type { TextRun } from './cell.ts';

/** A stored text: plain, or with the parts that have fonts of their own. */
export type StoredText = string | { readonly text: string; readonly richText: readonly TextRun[] };

/** By the index that cells name; read from the file and never changed. */
export type StoredTexts = readonly StoredText[];

export function plainText(stored: StoredText | undefined): string {
  if (stored === undefined) return '';
  return typeof stored === 'string' ? stored : stored.text;
}
