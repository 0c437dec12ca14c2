// The parts of a workbook that is being changed: the one writer of stored parts, which can read a part's first bytes alone.
import { joinedBytes, rangeView } from '#core/bytes/spliced-bytes.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { LazyPart } from '#core/part/lazy-part.ts';

const encoder = new TextEncoder();

export class WorkbookParts extends StagedParts {
  /** The first bytes of the part, inflating no more than needed. */
  head(part: string, length: number): Uint8Array {
    const version = this.partVersion(part);
    if (version instanceof LazyPart) return version.head(length);
    const bytes = this.bytes(part);
    return rangeView(bytes, 0, Math.min(length, bytes.length));
  }

  text(part: string): string {
    return new TextDecoder().decode(joinedBytes(this.bytes(part)));
  }

  setText(part: string, text: string): void {
    this.take(part, encoder.encode(text));
  }
}
