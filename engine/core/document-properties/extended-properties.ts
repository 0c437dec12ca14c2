// What a document says about where it comes from: the manager, the company, and the base of its links.
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { bindingsAt, elementNamespace } from '#core/lossless/namespaces.ts';
import { type LosslessNode, localName, serialize, tagPrefix } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { escapeText } from '#core/xml/entities.ts';
import { ownText } from './core-properties.ts';

export interface SummaryProperties {
  readonly manager: string;
  readonly company: string;
  readonly hyperlinkBase: string;
}

const namespaces = [
  'http://schemas.openxmlformats.org/officeDocument/2006/extended-properties',
  'http://purl.oclc.org/ooxml/officeDocument/extendedProperties',
];

/** The order that the schema's own list has and Office keeps. */
const order = [
  'Template',
  'TotalTime',
  'Pages',
  'Words',
  'Characters',
  'Application',
  'DocSecurity',
  'PresentationFormat',
  'Lines',
  'Paragraphs',
  'Slides',
  'Notes',
  'HiddenSlides',
  'MMClips',
  'ScaleCrop',
  'HeadingPairs',
  'TitlesOfParts',
  'Manager',
  'Company',
  'LinksUpToDate',
  'CharactersWithSpaces',
  'SharedDoc',
  'HyperlinkBase',
  'HLinks',
  'HyperlinksChanged',
  'DigSig',
  'AppVersion',
];

const emptyExtended = `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\r\n<Properties xmlns="${namespaces[0]}"></Properties>`;

/** Empty texts where the part is missing, can't be read or doesn't tell. */
export function parseSummaryProperties(xml: string | undefined): SummaryProperties {
  const root = rootOf(xml);
  const textOf = (name: string) => ownText(root && extendedField(root, name));
  return {
    manager: textOf('Manager'),
    company: textOf('Company'),
    hyperlinkBase: textOf('HyperlinkBase'),
  };
}

function rootOf(xml: string | undefined): LosslessNode | undefined {
  try {
    return xml === undefined ? undefined : first(parseLossless(xml));
  } catch {
    return undefined;
  }
}

/** The element of that name, such as "Company". */
export function extendedField(root: LosslessNode, name: string): LosslessNode | undefined {
  const outer = bindingsAt(root);
  return elements(root, name).find(element =>
    namespaces.includes(elementNamespace(element.name, bindingsAt(element, outer)) ?? ''),
  );
}

/** The part with other texts by element name, such as "Company"; everything else stays as it is written. */
export function editExtendedProperties(
  xml: string | undefined,
  changes: Readonly<Record<string, string>>,
): string {
  const tree = parseLossless(xml ?? emptyExtended);
  const root = first(tree);
  if (root === undefined) throw new Error('The extended properties part has no root element');
  for (const [name, text] of Object.entries(changes))
    if (ownText(extendedField(root, name)) !== text) setExtendedField(root, name, text);
  return serialize(tree);
}

/** A new element takes its place in the usual order. */
export function setExtendedField(root: LosslessNode, name: string, text: string): void {
  const old = extendedField(root, name);
  if (old !== undefined) {
    opened(old).children = [escapeText(text)];
    return;
  }
  const rank = order.indexOf(name);
  const next = root.children.findIndex(
    each => typeof each !== 'string' && order.indexOf(localName(each)) > rank,
  );
  const prefix = tagPrefix(root);
  const field = create(`${prefix}${name}`, {}, [escapeText(text)]);
  opened(root).children.splice(next < 0 ? root.children.length : next, 0, field);
}
