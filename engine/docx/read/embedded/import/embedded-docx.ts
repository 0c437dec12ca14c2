// A Word document that stands embedded in another one.
import { OfficePackage } from '#core/package/office-package.ts';
import type { InflationBudget } from '#core/part/inflation-budget.ts';
import { attr, child, type XmlNode } from '#core/xml/node.ts';
import { adoptedNode, DOCX_DROPPED, type NodeAdoption } from './adopt-ids.ts';
import { altChunkNumId, altChunkStoryId } from './chunk-ids.ts';

export interface EmbeddedDocument {
  readonly pkg: OfficePackage;
  readonly part: string;
  /** Its styles beside the host's. */
  readonly styles: XmlNode | undefined;
  /** Any element of it in the host's ids. */
  readonly adopt: (node: XmlNode) => XmlNode;
}

export interface EmbeddedBlocks {
  readonly blocks: readonly XmlNode[];
  readonly dropped: readonly string[];
  readonly document: EmbeddedDocument;
}

/** The blocks of an embedded package. Fails when it can't be read. */
export function docxBlocks(
  bytes: Uint8Array,
  hostStyles: XmlNode | undefined,
  name = '',
  inflationBudget?: InflationBudget,
): EmbeddedBlocks {
  const pkg = new OfficePackage(bytes, undefined, inflationBudget ? { inflationBudget } : {});
  const part = pkg.related('', 'officeDocument') ?? 'word/document.xml';
  const body = pkg.has(part) ? child(pkg.xml(part), 'body') : undefined;
  const stylesPart = pkg.has(part) ? pkg.related(part, 'styles') : undefined;
  const own = stylesPart !== undefined && pkg.has(stylesPart) ? pkg.xml(stylesPart) : undefined;
  const ids = {
    styleIds: new Map<string, string>(),
    numId: (id: string) => altChunkNumId(name, id),
    storyId: (id: string) => altChunkStoryId(name, id),
  };
  const styles = mergedStyleSheet(hostStyles, own, { ...ids, dropped: new Set() });
  const dropped = new Set<string>();
  const blocks: XmlNode[] = [];
  for (const node of body?.children ?? []) {
    // The last section's properties are the host's business.
    if (node.name === '#text' || node.name === 'sectPr') continue;
    const reason = Object.hasOwn(DOCX_DROPPED, node.name) ? DOCX_DROPPED[node.name] : undefined;
    if (reason === undefined) blocks.push(adoptedNode(node, { ...ids, dropped }));
    else dropped.add(reason);
  }
  const adopt = (node: XmlNode) => adoptedNode(node, { ...ids, dropped: new Set() });
  return { blocks, dropped: [...dropped], document: { pkg, part, styles, adopt } };
}

/** The host's styles and those that only the embedded document has; of one name the host's holds. */
function mergedStyleSheet(
  host: XmlNode | undefined,
  own: XmlNode | undefined,
  adoption: NodeAdoption,
): XmlNode | undefined {
  if (host === undefined || own === undefined) return host ?? own;
  const known = new Set(host.children.map(style => attr(style, 'styleId')));
  const added = own.children
    .filter(each => each.name === 'style' && !known.has(attr(each, 'styleId')))
    .map(style => {
      const { default: _, ...attributes } = style.attributes;
      return adoptedNode({ ...style, attributes }, adoption);
    });
  return added.length === 0 ? host : { ...host, children: [...host.children, ...added] };
}
