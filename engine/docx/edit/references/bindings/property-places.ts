// A property that nobody has given often has no element at all, such as the company of a new letter. What is typed into a
// control that is bound to it needs a place.
import { type CoreField, coreField, setCoreField } from '#core/document-properties/core-fields.ts';
import { extendedField, setExtendedField } from '#core/document-properties/extended-properties.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { storedTree, writtenTree } from '#core/package/stored-trees.ts';
import { storePart } from './data-stores.ts';

const CORE: readonly string[] = [
  'title',
  'subject',
  'creator',
  'keywords',
  'description',
  'category',
  'contentStatus',
] satisfies CoreField[];
const EXTENDED: readonly string[] = ['Manager', 'Company', 'HyperlinkBase'];

/** The package with an empty element for each property that these bindings name; the same one where all are there. */
export function withPropertyPlaces(pkg: OfficePackage, bindings: readonly LosslessNode[]): OfficePackage {
  const missing = new Map<string, Set<string>>();
  for (const binding of bindings) {
    const [, root, name = ''] =
      /^\/(?:\w+:)?(coreProperties|Properties)(?:\[1\])?\/(?:\w+:)?(\w+)(?:\[1\])?$/.exec(
        attribute(binding, 'xpath') ?? '',
      ) ?? [];
    const isCore = root === 'coreProperties';
    if (!(isCore ? CORE : EXTENDED).includes(name)) continue;
    const part = storePart(pkg, attribute(binding, 'storeItemID') ?? '');
    const properties = part === undefined ? undefined : first(storedTree(pkg, part));
    if (part === undefined || !properties || !properties.name.endsWith(root!)) continue;
    const field = isCore ? coreField(properties, name as CoreField) : extendedField(properties, name);
    if (!field) missing.set(part, (missing.get(part) ?? new Set()).add(name));
  }
  if (missing.size === 0) return pkg;
  const versions = pkg.partVersions();
  for (const [part, names] of missing) {
    const tree = cloneTree(storedTree(pkg, part));
    const properties = first(tree)!;
    for (const name of names)
      if (CORE.includes(name)) setCoreField(properties, name as CoreField, '');
      else setExtendedField(properties, name, '');
    versions[pkg.partName(part)] = writtenTree(tree, pkg.partData(part));
  }
  return OfficePackage.fromParts(versions, { template: pkg });
}
