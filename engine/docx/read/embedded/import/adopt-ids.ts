// Brings elements of an embedded document into the host's ids, and leaves out what can't stand there.
import type { XmlNode } from '#core/xml/node.ts';

export interface NodeAdoption {
  readonly styleIds: ReadonlyMap<string, string>;
  readonly numId: (id: string) => string;
  readonly storyId?: (id: string) => string;
  /** Collects the names of what was left out. */
  readonly dropped: Set<string>;
}

/** Elements that are left out, and what the reader is told of them. */
export const DOCX_DROPPED: Readonly<Record<string, string>> = {
  sectPr: 'section breaks',
  altChunk: 'embedded content',
};

const STYLE_REFERENCES = new Set(['pStyle', 'rStyle', 'tblStyle', 'basedOn', 'link', 'next']);
const STORY_REFERENCES = new Set([
  'footnoteReference',
  'endnoteReference',
  'commentReference',
  'commentRangeStart',
  'commentRangeEnd',
]);

/** The element in the host's ids; the same object when nothing in it had to change. */
export function adoptedNode(node: XmlNode, adoption: NodeAdoption): XmlNode {
  if (node.name === '#text') return node;
  let changed = false;
  const children: XmlNode[] = [];
  for (const child of node.children) {
    const reason = Object.hasOwn(DOCX_DROPPED, child.name) ? DOCX_DROPPED[child.name] : undefined;
    if (reason !== undefined) {
      adoption.dropped.add(reason);
      changed = true;
      continue;
    }
    const adopted = adoptedNode(child, adoption);
    changed ||= adopted !== child;
    children.push(adopted);
  }
  const attributes = adoptedAttributes(node, adoption);
  if (!changed && attributes === node.attributes) return node;
  return { ...node, attributes, children: changed ? children : node.children };
}

function adoptedAttributes(node: XmlNode, adoption: NodeAdoption): XmlNode['attributes'] {
  const { name, attributes } = node;
  const { val, id } = attributes;
  const replaced = (key: string, old: string, now: string | undefined) =>
    now === undefined || now === old ? attributes : { ...attributes, [key]: now };
  if (val !== undefined && STYLE_REFERENCES.has(name))
    return replaced('val', val, adoption.styleIds.get(val));
  // 0 takes a paragraph out of all lists.
  if (val !== undefined && name === 'numId' && val !== '0') return replaced('val', val, adoption.numId(val));
  if (id !== undefined && STORY_REFERENCES.has(name)) return replaced('id', id, adoption.storyId?.(id));
  return attributes;
}
