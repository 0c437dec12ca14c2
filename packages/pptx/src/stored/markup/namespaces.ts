// Namespace declarations and relationship ids in stored elements.
import { EMPTY, END, START, XmlTokens } from '#core/xml/tokens.ts';
import { chartObjectAttribute } from './attributes.ts';
import type { NativeElement } from './element.ts';

/**
 * The text without the declarations of a prefix that repeat the same binding around them. Those of outermost elements
 * always stay; `inherited` is what the prefix is bound to around the text.
 */
export function dropRedundantNamespaceDeclarations(
  xml: string,
  prefix: string,
  namespace: string,
  inherited?: string,
): string {
  const name = `xmlns:${prefix}`;
  if (!xml.includes(name)) return xml;
  const tokens = new XmlTokens(xml);
  const open: (string | undefined)[] = [];
  let kept = '';
  let from = 0;
  for (let kind = tokens.next(); kind; kind = tokens.next()) {
    if (kind === END) open.pop();
    if (kind !== START && kind !== EMPTY) continue;
    const outer = open.length === 0 ? inherited : open.at(-1);
    const declared = declarationIn(tokens, name);
    if (open.length > 0 && declared?.value === namespace && outer === namespace) {
      kept += xml.slice(from, declared.start);
      from = declared.end;
    }
    if (kind === START) open.push(declared?.value ?? outer);
  }
  return kept + xml.slice(from);
}

/** An attribute of the scanned tag, from the blanks before it to its end. */
function declarationIn({ text, attributes, attributesLength, nameEnd }: XmlTokens, name: string) {
  for (let at = 0; at < attributesLength; at += 4) {
    const [start, end, valueStart, valueEnd] = attributes.slice(at, at + 4) as [
      number,
      number,
      number,
      number,
    ];
    if (text.slice(start, end) !== name) continue;
    const before = at === 0 ? nameEnd : attributes[at - 1]! + 1;
    return { value: text.slice(valueStart, valueEnd), start: before, end: valueEnd + 1 };
  }
  return undefined;
}

const relationships = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';

/** The relationship id of an element as written, under whichever prefix it stands. Fails when two prefixes give one. */
export function workbookRelationshipId(element: NativeElement): string | undefined {
  const xml = element.xml;
  const ids = Object.entries(element.namespaces)
    .filter(([prefix, namespace]) => prefix !== '' && namespace === relationships)
    .map(([prefix]) => chartObjectAttribute(xml, `${prefix}:id`))
    .filter(id => id !== undefined);
  if (ids.length > 1) throw new Error('Ambiguous chart workbook relationship identity');
  return ids[0] ?? ('r' in element.namespaces ? undefined : chartObjectAttribute(xml, 'r:id'));
}
