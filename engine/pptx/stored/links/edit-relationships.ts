// Adds, redirects and removes relationships in their stored text, and names new parts.
import { tagPrefix } from '#core/lossless/node.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { patchXmlAttribute } from '#pptx/stored/markup/attributes.ts';
import { appendElement } from '#pptx/stored/markup/children.ts';
import { elementNamed } from '#pptx/stored/markup/element.ts';
import { getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import { relativeTarget, relsPathFor } from './part-paths.ts';
import { parseRelationshipsXml, relationshipsNamespace } from './relationships.ts';

/** A relationships part without any. */
export const emptyRelationships = `<?xml version="1.0" encoding="UTF-8" standalone="yes"?><Relationships xmlns="${relationshipsNamespace}"></Relationships>`;

/** An id that no relationship of the text has. */
export function nextRelationshipId(text: string): string {
  const ids = Array.from(text.matchAll(/["']rId(\d{1,9})["']/g), match => Number(match[1]));
  return `rId${Math.max(0, ...ids) + 1}`;
}

/**
 * Adds a relationship from a part to another, or with `external` to an address outside the package, and gives its id.
 * The relationships part is made when there is none.
 */
export function addRelationship(
  parts: PartMap,
  source: string,
  type: string,
  target: string,
  { external = false }: { readonly external?: boolean } = {},
): string {
  const part = relsPathFor(source);
  const text = getPartXml(parts, part) ?? emptyRelationships;
  const id = nextRelationshipId(text);
  const written = escapeXml(external ? target : relativeTarget(source, target));
  const mode = external ? ' TargetMode="External"' : '';
  const element = `<Relationship Id="${id}" Type="${escapeXml(type)}" Target="${written}"${mode}/>`;
  setPartXml(parts, part, insertRelationshipXml(text, element));
  return id;
}

/** Inserts a `Relationship` element, last or first, under the prefix that the root has. */
export function insertRelationshipXml(text: string, element: string, first = false): string {
  const root = elementNamed(text, 'Relationships', undefined, relationshipsNamespace, false);
  const prefix = tagPrefix(root);
  const child = element.replace(/^<Relationship\b/, `<${prefix}Relationship`);
  if (!first || root.closingStart === root.end) return appendElement(text, root, child);
  return text.slice(0, root.openingEnd) + child + text.slice(root.openingEnd);
}

/** Gives relationships new targets by id; null removes one. */
export function patchRelationshipTargets(text: string, targets: ReadonlyMap<string, string | null>): string {
  if (targets.size === 0) return text;
  let patched = text;
  for (const { id, xml } of parseRelationshipsXml(text)) {
    const target = targets.get(id);
    if (target === undefined) continue;
    patched = patched.replace(xml, () => (target === null ? '' : setRelationshipTarget(xml, target)));
  }
  return patched;
}

/** A `Relationship` element's text with another target. */
export function setRelationshipTarget(element: string, target: string): string {
  return patchXmlAttribute(element, 'Target', target);
}

interface PartNames {
  keys(): Iterable<string>;
  has(name: string): boolean;
}

/** The next free name of a part's family: for chart2.xml among charts 1 to 5 it is chart6.xml. */
export function nextRelatedPartPath(parts: PartNames, like: string): string {
  const [, prefix = like, , extension = ''] = /^(.*?)(\d*)(\.[^./]*)?$/s.exec(like) ?? [];
  const [begins, ends] = [prefix.toLowerCase(), extension.toLowerCase()];
  const numberOf = (written: string) => {
    // Two parts can't differ in their capitals alone.
    const name = written.toLowerCase();
    const digits =
      name.startsWith(begins) && name.endsWith(ends)
        ? name.slice(begins.length, name.length - ends.length)
        : '';
    return /^\d+$/.test(digits) ? Number(digits) : 0;
  };
  let number = Math.max(numberOf(like), ...Array.from(parts.keys(), numberOf)) + 1;
  while (parts.has(`${prefix}${number}${extension}`)) number++;
  return `${prefix}${number}${extension}`;
}
