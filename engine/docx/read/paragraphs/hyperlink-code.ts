// Links of paragraphs: where they lead, and the instruction that stands for them when field codes are shown.
import type { ResolvedRelationship } from '#core/package/relationships.ts';
import { attrIfAny, type XmlNode } from '#core/xml/node.ts';
import type { WordTextRun } from '#docx/model/run.ts';

const quoted = (text: string) => `"${text.replaceAll('"', '""')}"`;

/** The instruction that a link is shown as; nothing for a link that leads nowhere. */
export function hyperlinkInstruction(
  link: XmlNode,
  relationships: readonly ResolvedRelationship[],
): string | undefined {
  const target = relationships.find(each => each.id === attrIfAny(link, 'id'))?.target;
  const anchor = attrIfAny(link, 'anchor');
  if (!target && !anchor) return undefined;
  const option = (name: string, value: string | undefined) => (value ? [`\\${name}`, quoted(value)] : []);
  return [
    'HYPERLINK',
    ...(target ? [quoted(target)] : []),
    ...option('l', anchor),
    ...option('o', attrIfAny(link, 'tooltip')),
    ...option('t', attrIfAny(link, 'tgtFrame')),
  ].join(' ');
}

/** Where a link's runs lead. */
export function hyperlinkTarget(
  link: XmlNode,
  relationships: readonly ResolvedRelationship[],
): WordTextRun['hyperlink'] {
  const target = relationships.find(each => each.id === attrIfAny(link, 'id'))?.target;
  const anchor = attrIfAny(link, 'anchor');
  const tooltip = attrIfAny(link, 'tooltip');
  if (!target && !anchor) return undefined;
  return {
    ...(target ? { uri: anchor ? `${target}#${anchor}` : target } : { anchor }),
    ...(tooltip && { tooltip }),
  };
}
