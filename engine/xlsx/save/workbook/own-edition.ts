// A workbook of the strict edition stays one: parts and elements that came with edits take its addresses for the standard's
// vocabularies, since no reader expects both side by side.
import { joinedBytes, SplicedBytes } from '#core/bytes/spliced-bytes.ts';
import { isStrictEdition, markupInStrictEdition } from '#core/package/edition.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';

/** Parts that may be large name all of their vocabularies at the beginning. */
const large = /^xl\/(?:worksheets|pivotCache)\/[^/]+$|^xl\/sharedStrings\.xml$/i;
const headBytes = 16 * 1024;

export function writeOwnEdition(parts: WorkbookParts): void {
  if (!isStrictEdition(parts.relationships(''))) return;
  for (const part of parts.partNames()) {
    if (!/\.xml$/i.test(part) || part === '[Content_Types].xml') continue;
    if (large.test(part)) writeHead(parts, part);
    else {
      const text = parts.text(part);
      const written = markupInStrictEdition(text);
      if (written !== text) parts.setText(part, written);
    }
  }
}

function writeHead(parts: WorkbookParts, part: string): void {
  // It ends where a tag begins, so that no character is cut.
  const bytes = parts.head(part, headBytes);
  const length = bytes.lastIndexOf(60);
  const head = new TextDecoder().decode(bytes.subarray(0, length));
  const changed = markupInStrictEdition(head);
  if (changed === head) return;
  const written = new TextEncoder().encode(changed);
  const source = joinedBytes(parts.bytes(part));
  parts.take(
    part,
    new SplicedBytes([
      { source: written, start: 0, end: written.length },
      { source, start: length, end: source.length },
    ]),
  );
}
