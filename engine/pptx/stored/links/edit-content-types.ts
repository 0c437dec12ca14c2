// Adds and removes content types in their stored text.
import { tagPrefix } from '#core/lossless/node.ts';
import { foldedName } from '#core/package/folded-name.ts';
import { escapeXml } from '#core/xml/entities.ts';

import { appendElement } from '#pptx/stored/markup/children.ts';
import { elementNamed } from '#pptx/stored/markup/element.ts';
import { getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import { type ContentTypeElement, contentTypeElements, contentTypesPart } from './content-types.ts';

/** Whether an override tells the type of this part; some writers spell names otherwise there. */
const isFor = ({ name, key }: ContentTypeElement, part: string): boolean =>
  name === 'Override' && (key === part || foldedName(key) === foldedName(part));

const namespace = 'http://schemas.openxmlformats.org/package/2006/content-types';

/** Makes sure that an extension has a content type; one that it has already stays. */
export function ensureContentTypeDefault(parts: PartMap, extension: string, contentType: string): void {
  const xml = getPartXml(parts, contentTypesPart);
  if (xml === undefined) throw new Error('Missing [Content_Types].xml');
  const key = extension.toLowerCase();
  const defaults = contentTypeElements(xml).filter(each => each.name === 'Default');
  if (defaults.some(each => each.key === key)) return;
  const at = defaults.find(each => each.key > key)?.start ?? defaults.at(-1)?.end ?? contentStart(xml);
  insert(parts, xml, at, `Default Extension="${escapeXml(key)}" ContentType="${escapeXml(contentType)}"/>`);
}

/** Where a new override goes: at the end, before those of the document's properties, or after others of a folder. */
export type OverridePlacement = 'end' | 'beforeDocProps' | { readonly after: string };

/** Makes sure that a part has a content type of its own; one that it has already stays. */
export function ensureContentTypeOverride(
  parts: PartMap,
  partName: string,
  contentType: string,
  placement: OverridePlacement = 'end',
): void {
  const xml = getPartXml(parts, contentTypesPart);
  if (xml === undefined) throw new Error('[Content_Types].xml was not found');
  const overrides = contentTypeElements(xml).filter(each => each.name === 'Override');
  if (overrides.some(each => isFor(each, partName))) return;
  const place =
    placement === 'end'
      ? undefined
      : placement === 'beforeDocProps'
        ? overrides.find(each => each.key.startsWith('/docProps/'))?.start
        : overrides.findLast(each => each.key.startsWith(placement.after))?.end;
  const text = `Override PartName="${escapeXml(partName)}" ContentType="${escapeXml(contentType)}"/>`;
  insert(parts, xml, place ?? xml.lastIndexOf('</'), text);
}

/** Where the content of the root begins. */
function contentStart(xml: string): number {
  return elementNamed(xml, 'Types', undefined, namespace, false).openingEnd;
}

/** Inserts an element under the prefix that the root has. */
function insert(parts: PartMap, xml: string, at: number, element: string): void {
  const root = elementNamed(xml, 'Types', undefined, namespace, false);
  const prefix = tagPrefix(root);
  if (root.closingStart === root.end) {
    setPartXml(parts, contentTypesPart, appendElement(xml, root, `<${prefix}${element}`));
    return;
  }
  setPartXml(parts, contentTypesPart, `${xml.slice(0, at)}<${prefix}${element}${xml.slice(at)}`);
}

/** Gives a copied part the content type that its original has by its own name. Fails when it has two. */
export function copyContentTypeOverride(
  parts: PartMap,
  source: string,
  destination: string,
  sourceParts: PartMap = parts,
): void {
  const [xml, from] = [getPartXml(parts, contentTypesPart), getPartXml(sourceParts, contentTypesPart)];
  if (xml === undefined || from === undefined) return;
  const overrideOf = (text: string, part: string) =>
    contentTypeElements(text).filter(each => isFor(each, part));
  if (overrideOf(xml, destination).length > 0) return;
  const originals = overrideOf(from, source);
  if (originals.length > 1) throw new Error('Content type identity is ambiguous');
  if (originals[0] === undefined) return;
  ensureContentTypeOverride(parts, destination, originals[0].contentType);
}

/** Removes the content type that a part has by its own name. */
export function removeContentTypeOverride(parts: PartMap, partName: string): void {
  removeElement(parts, each => isFor(each, partName));
}

/** Removes the content type of a removed part's extension, once no part needs it any more. */
export function removeContentTypeDefaultLeftUnused(parts: PartMap, removed: string): void {
  const extension = /\.([^./]+)$/.exec(removed)?.[1]?.toLowerCase();
  const xml = getPartXml(parts, contentTypesPart);
  if (extension === undefined || extension === 'xml' || extension === 'rels' || xml === undefined) return;
  const named = new Set(contentTypeElements(xml).map(each => each.key.toLowerCase()));
  const needed = [...parts.keys()].some(part => {
    const name = part.toLowerCase();
    return name.endsWith(`.${extension}`) && !named.has(name);
  });
  if (!needed) removeElement(parts, each => each.name === 'Default' && each.key === extension);
}

function removeElement(
  parts: PartMap,
  isIt: (each: ReturnType<typeof contentTypeElements>[number]) => boolean,
): void {
  const xml = getPartXml(parts, contentTypesPart);
  const element = xml === undefined ? undefined : contentTypeElements(xml).find(isIt);
  if (xml === undefined || element === undefined) return;
  setPartXml(parts, contentTypesPart, xml.slice(0, element.start) + xml.slice(element.end));
}
