// Copies a part with all that it leads to, within a document or from another one.
import { joinedBytes } from '#core/bytes/spliced-bytes.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type ResolvedRelationship, relationshipsPart, relativeTarget } from './relationships.ts';
import type { StagedParts } from './staged-parts.ts';

export interface CopyOptions {
  /** The name that the copy of a part gets if it is free. */
  readonly nameOf?: (part: string) => string;
  /**
   * The part that stands for a link's target in the copy; nothing has the target copied. So pictures are shared, and
   * links lead back to what holds the copy.
   */
  readonly standIn?: (link: ResolvedRelationship) => string | undefined;
  /** The names of the parts copied so far, each with that of its copy: these aren't copied again. */
  readonly copied?: Map<string, string>;
}

/**
 * Copies the part out of `source`, which may be the same document, under a free name; gives that name. A link to a part
 * that isn't there stays one.
 */
export function copyPart(
  parts: StagedParts,
  source: StagedParts,
  part: string,
  options: CopyOptions = {},
): string {
  const { copied = new Map(), standIn, nameOf = own => ownName(parts, source, own) } = options;
  const from = source.partName(part);
  const known = copied.get(from);
  if (known !== undefined) return known;
  const version = source.partVersion(from);
  if (version === undefined) return parts.freeName(nameOf(from));
  const name = parts.add(nameOf(from), version, source.contentType(from) ?? 'application/octet-stream');
  copied.set(from, name);
  const links = relationshipsPart(from);
  if (!source.has(links)) return name;
  const tree = cloneTree(source.read(links));
  for (const link of source.relationships(from)) {
    if (link.external) continue;
    const target =
      copied.get(source.partName(link.target)) ??
      standIn?.(link) ??
      copyPart(parts, source, link.target, { ...options, copied });
    const element = elements(first(tree)!).find(each => attribute(each, 'Id') === link.id);
    if (element) setAttribute(element, 'Target', relativeTarget(name, target));
  }
  parts.take(relationshipsPart(name), tree);
  return name;
}

/** A picture of `source`, which may be the same document; one that is there already is shared. Gives its name. */
export const copyPicture = (parts: StagedParts, source: StagedParts, part: string): string =>
  source.has(part)
    ? parts.addOnce(
        ownName(parts, source, source.partName(part)),
        joinedBytes(source.bytes(part)),
        source.contentType(part) ?? 'application/octet-stream',
      )
    : copyPart(parts, source, part);

/** Each kind of document keeps its parts in a folder of its own, such as `word`. */
function ownName(parts: StagedParts, source: StagedParts, part: string): string {
  const folderOf = (each: StagedParts) => /^.*\/|^/.exec(each.related('', 'officeDocument') ?? '')![0];
  const [from, to] = [folderOf(source), folderOf(parts)];
  // What lies on the clipboard has no folder.
  const isInside = from === '' ? !part.startsWith(to) : part.startsWith(from);
  return isInside ? to + part.slice(from.length) : part;
}
