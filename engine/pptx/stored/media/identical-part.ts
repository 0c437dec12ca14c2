// Finds a part that holds the same bytes already, so that one picture is stored once.
import { crc32 } from '#core/bytes/codecs.ts';
import { sameBytes } from '#core/bytes/same-bytes.ts';
import { resolveRelationshipTarget, sourcePartPathForRelsPath } from '#pptx/stored/links/part-paths.ts';
import { parseRelationships } from '#pptx/stored/links/relationships.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { canonicalPartPath, getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';

/** The first part that is a candidate by its name, holds the bytes and is accepted. */
export function identicalPart(
  parts: PartMap,
  bytes: Uint8Array,
  isCandidate: (name: string) => boolean,
  accepts: (name: string) => boolean = () => true,
): string | undefined {
  const lazy = parts instanceof LazyPartMap ? parts : undefined;
  let crc: number | undefined;
  for (const name of parts.keys()) {
    if (!isCandidate(name)) continue;
    // What the file says of an unread part rules most of them out without inflating them.
    const entry = lazy?.isUnread(name) ? lazy.sourceEntry(name) : undefined;
    if (entry !== undefined && (entry.size !== bytes.length || entry.crc !== (crc ??= crc32(bytes))))
      continue;
    if (sameBytes(parts.get(name), bytes) && accepts(name)) return name;
  }
  return undefined;
}

const alike: Readonly<Record<string, readonly string[]>> = {
  jpg: ['jpg', 'jpeg', 'jpe', 'jfif'],
  tif: ['tif', 'tiff'],
};
const sameFormat = new Map(Object.values(alike).flatMap(all => all.map(extension => [extension, all])));

/** A media part that holds the same picture; one that a film or a sound uses too is never shared. */
export function identicalMediaPart(parts: PartMap, bytes: Uint8Array, extension: string): string | undefined {
  const wanted = extension.toLowerCase();
  const extensions = sameFormat.get(wanted) ?? [wanted];
  const isCandidate = (name: string) => {
    const lower = name.toLowerCase();
    return lower.startsWith('/ppt/media/') && extensions.some(each => lower.endsWith(`.${each}`));
  };
  return identicalPart(parts, bytes, isCandidate, name => onlyImageRelationshipsTarget(parts, name));
}

/** Whether everything that links to a part takes it for a picture. */
function onlyImageRelationshipsTarget(parts: PartMap, part: string): boolean {
  for (const rels of parts.keys()) {
    const source = sourcePartPathForRelsPath(rels);
    if (source === undefined) continue;
    for (const { type, target, external } of parseRelationships(getPartXml(parts, rels)!)) {
      if (external || type.endsWith('/image')) continue;
      if (canonicalPartPath(resolveRelationshipTarget(source, target)) === part) return false;
    }
  }
  return true;
}
