// Changes the beginning of a part that may be large: the rest is neither read as text nor written anew.
import { joinedBytes, SplicedBytes } from '#core/bytes/spliced-bytes.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';

/** `change` gets about the first `length` bytes; a part that it leaves as it is stays untouched. */
export function changeHead(
  parts: WorkbookParts,
  part: string,
  length: number,
  change: (head: string) => string,
): void {
  // It ends where a tag begins, so that no character is cut.
  const bytes = parts.head(part, length);
  const end = bytes.lastIndexOf(60);
  const head = new TextDecoder().decode(bytes.subarray(0, end));
  const changed = change(head);
  if (changed === head) return;
  const written = new TextEncoder().encode(changed);
  const source = joinedBytes(parts.bytes(part));
  parts.take(
    part,
    new SplicedBytes([
      { source: written, start: 0, end: written.length },
      { source, start: end, end: source.length },
    ]),
  );
}
