// The parts of a workbook that is being changed: the one writer of stored parts, with the tree through which the sheets' own
// markup is edited.
import { joinedBytes, rangeView } from '#core/bytes/spliced-bytes.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { LazyPart } from '#core/part/lazy-part.ts';
import type { PartVersion } from '#core/part/write-archive.ts';
import type { RawDocument } from '#xlsx/raw-xml/element.ts';
import { parseRawXml } from '#xlsx/raw-xml/parse.ts';
import { serializeRawXml } from '#xlsx/raw-xml/write.ts';

const encoder = new TextEncoder();

/** A part is changed through one of its two trees: `write` gives the lossless one, `tree` that of the sheets' markup. */
export class WorkbookParts extends StagedParts {
  readonly #trees = new Map<string, RawDocument>();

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

  /** The part's tree, to be changed: it is written at the end. */
  tree(part: string): RawDocument {
    const name = this.partName(part);
    let tree = this.#trees.get(name);
    if (!tree) this.#trees.set(name, (tree = parseRawXml(joinedBytes(this.bytes(name)))));
    return tree;
  }

  override partVersion(part: string): PartVersion | undefined {
    const tree = this.#trees.get(this.partName(part));
    return tree ? encoder.encode(serializeRawXml(tree)) : super.partVersion(part);
  }

  override take(part: string, content: LosslessNode | PartVersion): void {
    this.#trees.delete(this.partName(part));
    super.take(part, content);
  }

  override changes(): ReadonlyMap<string, PartVersion | undefined> {
    for (const [name, tree] of [...this.#trees]) {
      if (this.has(name)) this.setText(name, serializeRawXml(tree));
    }
    return super.changes();
  }
}
