// The parsed trees of a package's parts.
import type { SliceOptions } from '#core/bytes/slices.ts';
import type { PartBytes } from '#core/bytes/spliced-bytes.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseXmlWithLexicalAsync } from '#core/lossless/parse-both.ts';
import { type EarlierPart, parseXmlReusing } from '#core/reparse/parse-reusing.ts';
import { MalformedXmlError } from '#core/xml/errors.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { parseXmlAsync, strictPart } from '#core/xml/parse.ts';

export interface XmlReadOptions extends SliceOptions {
  /** Receives the part's lossless tree, built in the same scan. */
  readonly lexical?: (tree: LosslessNode) => void;
}

export class PartTrees {
  readonly #trees = new Map<string, XmlNode>();
  /** For changed parts that nobody has parsed since: what their earlier version held. */
  readonly #earlier = new Map<string, EarlierPart>();

  has(part: string): boolean {
    return this.#trees.has(part);
  }

  held(part: string): XmlNode | undefined {
    return this.#trees.get(part);
  }

  /** The part's tree, parsed when it isn't held; what an earlier version of the part has in common is shared. */
  get(part: string, bytes: () => PartBytes): XmlNode {
    const held = this.#trees.get(part);
    if (held !== undefined) return held;
    const source = bytes();
    try {
      const tree = strictPart(parseXmlReusing(source, this.#earlier.get(part)), part);
      this.hold(part, tree);
      return tree;
    } catch (error) {
      throw partXmlError(error, part);
    }
  }

  /** As `get`, in slices. `isCurrent` tells whether the part still is what was read; only then the tree is held. */
  async read(
    part: string,
    bytes: PartBytes,
    isCurrent: () => boolean,
    options: XmlReadOptions,
  ): Promise<XmlNode> {
    let tree: XmlNode;
    try {
      if (options.lexical === undefined) tree = await parseXmlAsync(bytes, options);
      else {
        const both = await parseXmlWithLexicalAsync(bytes, options);
        tree = both.tree;
        options.lexical(both.lexical);
      }
      strictPart(tree, part);
    } catch (error) {
      throw partXmlError(error, part);
    }
    if (!isCurrent()) return tree;
    const held = this.#trees.get(part);
    if (held === undefined) this.hold(part, tree);
    return held ?? tree;
  }

  hold(part: string, tree: XmlNode): void {
    this.#earlier.delete(part);
    this.#trees.set(part, tree);
  }

  /** Forgets the part's tree, but for what the next parse can share with it; `bytes` are those it was read from. */
  change(part: string, bytes: PartBytes | undefined): void {
    const tree = this.#trees.get(part);
    this.#trees.delete(part);
    if (tree !== undefined && bytes !== undefined) this.#earlier.set(part, { bytes, tree });
  }

  drop(part: string): void {
    this.#trees.delete(part);
    this.#earlier.delete(part);
  }

  /** Takes over the trees of an earlier version of the package: whole where parts are `unchanged`. */
  adopt(
    earlier: PartTrees,
    unchanged: (part: string) => boolean,
    has: (part: string) => boolean,
    bytesThen: (part: string) => PartBytes,
  ): void {
    for (const [part, tree] of earlier.#trees) {
      if (!has(part)) continue;
      if (unchanged(part)) this.#trees.set(part, tree);
      else this.#earlier.set(part, { bytes: bytesThen(part), tree });
    }
    for (const [part, version] of earlier.#earlier) {
      if (has(part) && !this.#trees.has(part)) this.#earlier.set(part, version);
    }
  }
}

/** The error to report for a part whose tree could not be read: damage names the part, all else passes unchanged. */
function partXmlError(error: unknown, part: string): unknown {
  if (error instanceof MalformedXmlError) {
    return error.part === undefined ? new MalformedXmlError(error.reason, part, { cause: error }) : error;
  }
  if (!(error instanceof Error)) return new MalformedXmlError(String(error), part);
  const passes =
    error instanceof RangeError ||
    error.name === 'AbortError' ||
    /out of memory|allocation failed/i.test(error.message);
  return passes ? error : new MalformedXmlError(error.message, part, { cause: error });
}
