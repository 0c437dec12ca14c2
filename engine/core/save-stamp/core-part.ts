// Where a package keeps its core properties: title, author, who saved it and when.
import { attribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { linksIn } from '#core/package/stored-links.ts';
import { type PendingParts, pendingTree, setPendingTree } from './pending-parts.ts';

const packageRelationships = '_rels/.rels';
const contentTypes = '[Content_Types].xml';

/** The relationship types that name the core properties, the one that is written first. */
const coreRelationships = [
  'http://schemas.openxmlformats.org/package/2006/relationships/metadata/core-properties',
  'http://purl.oclc.org/ooxml/package/relationships/metadata/core-properties',
  'http://schemas.openxmlformats.org/officedocument/2006/relationships/metadata/core-properties',
];
const coreContentType = 'application/vnd.openxmlformats-package.core-properties+xml';

export interface CorePart {
  readonly part: string;
  /** Whether the package's relationships name it. */
  readonly rel: boolean;
}

/** The part of the core properties; its usual name when the package has none. */
export function corePart(pkg: OfficePackage, parts: PendingParts): CorePart {
  const tree = pendingTree(pkg, parts, packageRelationships);
  const links = tree ? linksIn(tree, '') : [];
  const found = coreRelationships.flatMap(type => links.find(each => each.type === type) ?? [])[0];
  return found ? { part: found.target, rel: true } : { part: 'docProps/core.xml', rel: false };
}

/** Makes sure that the package's relationships and content types name its core properties. */
export function registerCorePart(pkg: OfficePackage, parts: PendingParts, part: string): void {
  register(pkg, parts, part, coreRelationships[0]!, coreContentType);
}

/** Makes sure that the package's relationships name a part with that type, and its content types know the part. */
function register(
  pkg: OfficePackage,
  parts: PendingParts,
  part: string,
  relationshipType: string,
  contentType: string,
): void {
  const accepted = coreRelationships.includes(relationshipType) ? coreRelationships : [relationshipType];
  change(pkg, parts, packageRelationships, root => {
    const links = elements(root, 'Relationship');
    if (links.some(link => accepted.includes(attribute(link, 'Type') ?? ''))) return undefined;
    const ids = new Set(links.map(link => attribute(link, 'Id')));
    let free = 1;
    while (ids.has(`rId${free}`)) free++;
    return child(root, 'Relationship', { Id: `rId${free}`, Type: relationshipType, Target: part });
  });
  change(pkg, parts, contentTypes, root => {
    const known = elements(root, 'Override').some(each => attribute(each, 'PartName') === `/${part}`);
    return known ? undefined : child(root, 'Override', { PartName: `/${part}`, ContentType: contentType });
  });
}

/** A new element under the prefix that its parent has. */
function child(parent: LosslessNode, name: string, attributes: Record<string, string>): LosslessNode {
  return create(sameNamespace(parent, name), attributes);
}

function change(
  pkg: OfficePackage,
  parts: PendingParts,
  name: string,
  added: (root: LosslessNode) => LosslessNode | undefined,
): void {
  const tree = pendingTree(pkg, parts, name);
  const root = first(tree);
  const element = root && added(root);
  if (tree === undefined || root === undefined || element === undefined) return;
  opened(root).children.push(element);
  setPendingTree(pkg, parts, name, tree);
}
