// The types that a package declares for its parts.
import { escapeXml } from '#core/xml/entities.ts';
import { readAttributes } from '#pptx/stored/markup/attributes.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import { type Splice, spliced } from './splice.ts';

const typesPart = '/[Content_Types].xml';

function typesOf(parts: PartMap): { readonly text: string; readonly root: NativeElement } {
  const text = getPartXml(parts, typesPart);
  if (text === undefined) throw new Error('Missing [Content_Types].xml');
  return { text, root: rootElement(text) };
}

const sameName = (one: string | undefined, other: string) => one?.toLowerCase() === other.toLowerCase();

/** The type that a part has by its own entry; nothing when only its extension gives it one. */
export function overriddenType(parts: PartMap, part: string): string | undefined {
  return typesOf(parts)
    .root.children.map(each => readAttributes(each.xml))
    .find(entry => sameName(entry.PartName, part))?.ContentType;
}

/** Declares a part's type, unless it has an entry of its own already. */
export function declareType(parts: PartMap, part: string, contentType: string): void {
  if (overriddenType(parts, part) !== undefined) return;
  const { text, root } = typesOf(parts);
  const prefix = root.name.slice(0, root.name.indexOf(':') + 1);
  const entry = `<${prefix}Override PartName="${escapeXml(part)}" ContentType="${escapeXml(contentType)}"/>`;
  setPartXml(
    parts,
    typesPart,
    spliced(text, [{ start: root.closingStart, end: root.closingStart, text: entry }]),
  );
}

/** Takes the entries of parts away that the package no longer holds. */
export function forgetTypes(parts: PartMap, gone: ReadonlySet<string>): void {
  const { text, root } = typesOf(parts);
  const splices: Splice[] = root.children
    .filter(each => gone.has(readAttributes(each.xml).PartName ?? ''))
    .map(({ start, end }) => ({ start, end, text: '' }));
  if (splices.length > 0) setPartXml(parts, typesPart, spliced(text, splices));
}
