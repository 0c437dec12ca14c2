// Whether a document wants to be saved without the names of people, and where such names can stand.
import { attributeEntries } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import {
  attributeNamespace,
  type Bindings,
  bindingsAt,
  elementNamespace,
  isWordNamespace,
} from '#core/lossless/namespaces.ts';
import { type LosslessNode, withoutPrefix } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, childElements } from '#core/xml/node.ts';

/** The parts that a part's internal relationships name, for the types that `accepts`. */
function relatedParts(pkg: OfficePackage, part: string, accepts: (type: string) => boolean): string[] {
  return pkg
    .relationships(part)
    .filter(each => !each.external && accepts(each.type))
    .map(each => pkg.partName(each.target));
}

/** Whether the settings of a Word document, given its main part, ask to remove personal information on saving. */
export function removesPersonalInformation(pkg: OfficePackage, main: string): boolean {
  for (const part of relatedParts(pkg, main, type => type.endsWith('/settings'))) {
    if (!pkg.has(part)) continue;
    const text = new TextDecoder().decode(pkg.partPeek(part));
    const root = text.includes('removePersonalInformation') ? first(parseLossless(text)) : undefined;
    const flag = root && removesPersonalInformationFlag(elements(root), bindingsAt(root));
    if (flag !== undefined) return flag;
  }
  return false;
}

/**
 * What the first such setting among a settings element's children says; nothing when there is none. `scope` holds the
 * namespaces bound around them.
 */
function removesPersonalInformationFlag(
  children: readonly LosslessNode[],
  scope: Bindings,
): boolean | undefined {
  for (const child of children) {
    if (withoutPrefix(child.name) !== 'removePersonalInformation') continue;
    const bindings = bindingsAt(child, scope);
    if (!isWordNamespace(elementNamespace(child.name, bindings))) continue;
    const value = attributeEntries(child).find(
      ([name]) => withoutPrefix(name) === 'val' && isWordNamespace(attributeNamespace(name, bindings)),
    );
    return !/^\s*(?:0|false|off)\s*$/i.test(value?.[1] ?? '');
  }
  return undefined;
}

const relationshipsType = 'application/vnd.openxmlformats-package.relationships+xml';

/** A test of a part name: whether the part holds XML in which a person can be named. */
export function xmlParts(pkg: OfficePackage): (part: string) => boolean {
  const overrides = new Map<string, string>();
  const defaults = new Map<string, string>();
  for (const node of childElements(pkg.xml('[Content_Types].xml'))) {
    const type = attr(node, 'ContentType').toLowerCase();
    if (node.name === 'Override')
      overrides.set(attr(node, 'PartName').replace(/^\//, '').toLowerCase(), type);
    if (node.name === 'Default') defaults.set(attr(node, 'Extension').toLowerCase(), type);
  }
  return part => {
    const name = part.toLowerCase();
    const extension = /\.([^./]*)$/.exec(name)?.[1];
    const type = overrides.get(name) ?? (extension === undefined ? undefined : defaults.get(extension));
    if (type === relationshipsType) return false;
    return /\+xml$|^(?:application|text)\/xml$/.test(type ?? '') || name.endsWith('.xml');
  };
}
