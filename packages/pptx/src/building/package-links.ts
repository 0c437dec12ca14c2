// How the parts of a presentation name each other, and how such links are made and taken away.
import { escapeXml } from '#core/xml/entities.ts';
import { relativeTarget, relsPathFor, resolveRelationshipTarget } from '#pptx/stored/links/part-paths.ts';
import { partRelationships, relationshipsNamespace } from '#pptx/stored/links/relationships.ts';
import { patchXmlAttribute } from '#pptx/stored/markup/attributes.ts';
import { rootElement } from '#pptx/stored/markup/element.ts';
import { canonicalPartPath, getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import { spliced } from './splice.ts';

/** A relationship with its target looked up. */
export interface Link {
  readonly id: string;
  /** The last segment of the type, such as `slideLayout`. */
  readonly kind: string;
  /** The whole type. */
  readonly type: string;
  readonly external: boolean;
  /** A part's path, or the address as written when external. */
  readonly target: string;
}

const officeTypes = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';

/** The relationships of a part in their order; "/" stands for the package itself. */
export function linksOf(parts: PartMap, part: string): Link[] {
  return partRelationships(parts, part).map(({ id, type, target, targetMode }) => {
    const external = targetMode === 'External';
    return {
      id,
      type,
      kind: type.slice(type.lastIndexOf('/') + 1),
      external,
      target: external ? target : canonicalPartPath(resolveRelationshipTarget(part, target)),
    };
  });
}

/** The part that the first relationship of that kind leads to; nothing when there is none in the package. */
export function linkedPart(parts: PartMap, part: string, kind: string): string | undefined {
  const link = linksOf(parts, part).find(each => each.kind === kind && !each.external);
  return link && parts.has(link.target) ? link.target : undefined;
}

/** Links a part to another, and gives the relationship's id. */
export function addLink(parts: PartMap, part: string, kind: string, target: string): string {
  const rels = relsPathFor(part);
  const text =
    getPartXml(parts, rels) ??
    `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<Relationships xmlns="${relationshipsNamespace}"></Relationships>`;
  const used = new Set(partRelationships(parts, part).map(each => each.id));
  let number = used.size + 1;
  while (used.has(`rId${number}`)) number++;
  const id = `rId${number}`;
  const root = rootElement(text);
  const prefix = root.name.slice(0, root.name.indexOf(':') + 1);
  const type = kind.includes('/') ? kind : `${officeTypes}/${kind}`;
  const element = `<${prefix}Relationship Id="${id}" Type="${escapeXml(type)}" Target="${escapeXml(relativeTarget(part, target))}"/>`;
  const isEmpty = root.closingStart === root.end;
  const splice = isEmpty
    ? { start: root.end - 2, end: root.end, text: `>${element}</${root.name}>` }
    : { start: root.closingStart, end: root.closingStart, text: element };
  setPartXml(parts, rels, spliced(text, [splice]));
  return id;
}

/** Takes relationships of a part away. What names them in the part itself is the caller's to change. */
export function removeLinks(parts: PartMap, part: string, ids: ReadonlySet<string>): void {
  const rels = relsPathFor(part);
  const text = getPartXml(parts, rels);
  if (text === undefined) return;
  const gone = partRelationships(parts, part).filter(each => ids.has(each.id));
  if (gone.length === 0) return;
  setPartXml(
    parts,
    rels,
    gone.reduce((rest, each) => rest.replace(each.xml, ''), text),
  );
}

/**
 * Gives a copy of a part the relationships of its original, with their ids. Targets that were copied too lead to the
 * copies; both parts must lie in one folder.
 */
export function copyLinks(
  parts: PartMap,
  part: string,
  copy: string,
  copies: ReadonlyMap<string, string>,
): void {
  const text = getPartXml(parts, relsPathFor(part));
  if (text === undefined) return;
  const changed = partRelationships(parts, part).reduce((rest, record) => {
    const target = copies.get(canonicalPartPath(resolveRelationshipTarget(part, record.target)));
    if (target === undefined || record.targetMode === 'External') return rest;
    return rest.replace(record.xml, patchXmlAttribute(record.xml, 'Target', relativeTarget(copy, target)));
  }, text);
  setPartXml(parts, relsPathFor(copy), changed);
}
