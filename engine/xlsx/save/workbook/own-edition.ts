// A workbook of the strict edition stays one: parts and elements that came with edits take its addresses for the standard's
// vocabularies, since no reader expects both side by side.
import { isStrictEdition, markupInStrictEdition } from '#core/package/edition.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { changeHead } from './change-head.ts';

/** Parts that may be large name all of their vocabularies at the beginning. */
const large = /^xl\/(?:worksheets|pivotCache)\/[^/]+$|^xl\/sharedStrings\.xml$/i;
const headBytes = 16 * 1024;

export function writeOwnEdition(parts: WorkbookParts): void {
  if (!isStrictEdition(parts.relationships(''))) return;
  for (const part of parts.partNames()) {
    if (!/\.xml$/i.test(part) || part === '[Content_Types].xml') continue;
    if (large.test(part)) changeHead(parts, part, headBytes, markupInStrictEdition);
    else {
      const text = parts.text(part);
      const written = markupInStrictEdition(text);
      if (written !== text) parts.setText(part, written);
    }
  }
}
