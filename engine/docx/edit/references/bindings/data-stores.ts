// Where the values of bound content controls are kept: custom XML parts, and the document's properties.
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { storedTree } from '#core/package/stored-trees.ts';

/** Stores that every document has, by the relationship of the package that leads to them. */
const BUILT_IN_STORES: Readonly<Record<string, string>> = {
  '{6668398D-A668-4E3E-A5EB-62B293D839F1}': 'extended-properties',
  '{6C3C8BC8-F283-45AE-878A-BAB7291924A1}': 'core-properties',
};

/** The part that holds a store; nothing where the package has none of that id. */
export function storePart(pkg: OfficePackage, storeItemId: string): string | undefined {
  const id = storeItemId.toUpperCase();
  const builtIn = BUILT_IN_STORES[id];
  const part = builtIn === undefined ? customStorePart(pkg, id) : pkg.related('', builtIn);
  return part !== undefined && pkg.has(part) ? part : undefined;
}

/** The relationships of a custom part name its properties, and these its id; without any, the parts' numbers pair them. */
function customStorePart(pkg: OfficePackage, id: string): string | undefined {
  const names = Object.keys(pkg.partVersions()).filter(name => /^customXml\/[^/]*\.xml$/i.test(name));
  const itemId = (part: string) => attribute(first(storedTree(pkg, part)), 'itemID')?.toUpperCase();
  const properties = (part: string) =>
    pkg
      .relationships(part)
      .find(link => !link.external && link.type.endsWith('/customXmlProps') && pkg.has(link.target));
  const related = names.find(name => {
    const link = properties(name);
    return link && itemId(link.target) === id;
  });
  if (related !== undefined) return related;
  const numbered = names.find(name => /\/itemProps\d+\.xml$/i.test(name) && itemId(name) === id);
  const item = numbered?.replace(/itemProps(\d+\.xml)$/i, 'item$1');
  return item !== undefined && pkg.has(item) && !properties(item) ? item : undefined;
}
