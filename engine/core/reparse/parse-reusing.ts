// Reads a changed part again, sharing with its earlier tree all that stayed: a typed letter costs one paragraph.
import { commonEnds } from '#core/bytes/same-bytes.ts';
import { type PartBytes, rangeView } from '#core/bytes/spliced-bytes.ts';
import { nextVersion } from '#core/lists/changed-items.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { ChildEnds, type Outline, outlineOf, setOutline } from '#core/xml/outline.ts';
import { isMalformed, parseXml } from '#core/xml/parse.ts';
import { byteOffsets, isUtf8 } from './byte-offsets.ts';

/** An earlier version of a part: its bytes and the tree that was read from them. */
export interface EarlierPart {
  readonly bytes: PartBytes;
  readonly tree: XmlNode;
}

/** The tree of a part's bytes, exactly as `parseXml` reads it; untouched nodes are those of the earlier tree. */
export function parseXmlReusing(bytes: PartBytes, earlier: EarlierPart | undefined): XmlNode {
  if (earlier === undefined || isMalformed(earlier.tree)) return parseXml(bytes);
  if (earlier.bytes === bytes) return earlier.tree;
  const { prefix, suffix } = commonEnds(earlier.bytes, bytes);
  const change: Change = {
    bytes,
    before: earlier.bytes,
    from: prefix,
    to: earlier.bytes.length - suffix,
    growth: bytes.length - earlier.bytes.length,
  };
  if (change.from === change.to && change.growth === 0) return earlier.tree;
  return patched(earlier.tree, 0, change) ?? parseXml(bytes);
}

/** The bytes before and now: those of [from, to) have become `growth` more. */
interface Change {
  readonly bytes: PartBytes;
  readonly before: PartBytes;
  readonly from: number;
  readonly to: number;
  readonly growth: number;
}

/** An element whose span began at `start` with the change made; nothing when only a whole read can tell it. */
function patched(node: XmlNode, start: number, change: Change): XmlNode | undefined {
  const outline = outlineInBytes(node, start, change.before);
  if (outline === undefined) return undefined;
  const { contentStart, contentEnd, ends } = outline;
  const [from, to] = [change.from - start, change.to - start];
  if (from < contentStart || to > contentEnd) return undefined;

  // A child that only touches the change is read again too: text may have grown at its side.
  const first = ends.firstFrom(from);
  const last = ends.firstFrom(to + 1);
  const childStart = first === 0 ? contentStart : ends.at(first - 1)!;
  if (first === last && childStart < from && to < ends.at(first)!) {
    const child = patched(node.children[first]!, start + childStart, change);
    if (child !== undefined) {
      const children = nextVersion(node.children, first, first + 1, [child]);
      return withChildren(node, outline, change.growth, children, ends.movedFrom(first, change.growth));
    }
  }
  const readEnd = (ends.at(last) ?? contentEnd) + change.growth;
  const run = readRun(rangeView(change.bytes, start + childStart, start + readEnd));
  if (run === undefined) return undefined;
  // The next child's span begins where the last one ends: a comment between them would shift its offsets.
  const endsTight = childStart + (run.ends.at(-1) ?? 0) === readEnd;
  if (last + 1 < ends.count && !endsTight) return undefined;
  const children = [...node.children.slice(0, first), ...run.children, ...node.children.slice(last + 1)];
  const own = run.ends.map(end => end + childStart);
  const moved = ends.replaced(first, Math.min(last + 1, ends.count), own, change.growth);
  return withChildren(node, outline, change.growth, children, moved);
}

/** The element's outline in bytes; one that counts text units is counted anew, once. */
function outlineInBytes(node: XmlNode, start: number, bytes: PartBytes): Outline | undefined {
  const outline = outlineOf(node);
  if (outline === undefined || outline.inBytes) return outline;
  const span = rangeView(bytes, start, bytes.length);
  if (!isUtf8(span)) return undefined;
  const units = [outline.contentStart, ...outline.ends.listed(), outline.contentEnd];
  const counted = byteOffsets(span, units);
  const made = {
    contentStart: counted[0]!,
    contentEnd: counted.at(-1)!,
    ends: new ChildEnds(counted.slice(1, -1)),
    inBytes: true,
  };
  setOutline(node, made);
  return made;
}

function withChildren(
  node: XmlNode,
  outline: Outline,
  growth: number,
  children: readonly XmlNode[],
  ends: ChildEnds,
) {
  const made: XmlNode = { name: node.name, attributes: node.attributes, children, text: '' };
  setOutline(made, { ...outline, contentEnd: outline.contentEnd + growth, ends });
  return made;
}

const opening = new TextEncoder().encode('<x>');
const closing = new TextEncoder().encode('</x>');

/** The nodes of a run of content and where each ends in it; nothing when it doesn't read by itself. */
function readRun(bytes: Uint8Array): { children: readonly XmlNode[]; ends: Int32Array } | undefined {
  const wrapped = new Uint8Array(opening.length + bytes.length + closing.length);
  wrapped.set(opening);
  wrapped.set(bytes, opening.length);
  wrapped.set(closing, opening.length + bytes.length);
  try {
    const tree = parseXml(wrapped);
    const outline = outlineInBytes(tree, 0, wrapped);
    if (isMalformed(tree) || outline === undefined) return undefined;
    return { children: tree.children, ends: outline.ends.listed().map(end => end - opening.length) };
  } catch {
    return undefined;
  }
}
