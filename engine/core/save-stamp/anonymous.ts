// Takes the names of people out of a Word document, for those whose settings ask for that on saving.
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { OfficePackage, partIncludesAny } from '#core/package/office-package.ts';
import { type PendingParts, pendingTree, setPendingTree } from './pending-parts.ts';
import { xmlParts } from './personal-information.ts';

/** Who made a change or a comment then, as Word writes it. */
const nobody = 'Author';

const startTag = /<[\w.-]+:[\w.-]+(?:[^>"']|"[^"]*"|'[^']*')*>/g;
const authorAttribute = /(\s[\w.-]+:author\s*=\s*)(?:"[^"]*"|'[^']*')/;
/** They stand beside an author, and lead back to the person. */
const besideAuthor = /\s[\w.-]+:(?:initials|date|dateUtc)\s*=\s*(?:"[^"]*"|'[^']*')/g;
/** The list of people with their accounts. */
const person = /<((?:[\w.-]+:)?person)\b[^>]*(?:\/>|>[\s\S]*?<\/\1>)/g;

/** Their parts have other names in packages of other programs. */
const properties = /\/(?:core|extended)-properties$/i;
const personalProperty = /^(?:creator|lastModifiedBy|Manager|Company)$/;

/** A package that names nobody: not in its properties, its comments or its tracked changes. */
export function withoutNames(pkg: OfficePackage): OfficePackage {
  const parts: PendingParts = {};
  const isXml = xmlParts(pkg);
  for (const part of pkg.partNames()) {
    if (!isXml(part) || !partIncludesAny(pkg, part, [':author'])) continue;
    const text = new TextDecoder().decode(pkg.partPeek(part));
    parts[part] = new TextEncoder().encode(text.replace(person, '').replace(startTag, anonymousTag));
  }
  for (const { target: part } of pkg.relationships('').filter(({ type }) => properties.test(type))) {
    const tree = readableTree(pkg, parts, part);
    const root = tree && first(tree);
    if (root === undefined) continue;
    for (const field of elements(root)) if (personalProperty.test(localName(field))) field.children = [];
    setPendingTree(pkg, parts, part, tree!);
  }
  return OfficePackage.fromParts({ ...pkg.partVersions(), ...parts }, { template: pkg });
}

/** Nothing for a damaged part, in which nobody reads a name. */
function readableTree(pkg: OfficePackage, parts: PendingParts, part: string): LosslessNode | undefined {
  try {
    return pendingTree(pkg, parts, part);
  } catch {
    return undefined;
  }
}

const anonymousTag = (tag: string) =>
  authorAttribute.test(tag) ? tag.replace(authorAttribute, `$1"${nobody}"`).replace(besideAuthor, '') : tag;
