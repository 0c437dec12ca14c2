// Where the children of an element lie in its text, kept for the elements through which a changed text is read again.
import type { XmlNode } from './node.ts';

/**
 * The places of an element's children. Every offset counts from the element's span: from where the node before it
 * ended (or its parent's content began), so that a change elsewhere leaves it true. Each child's span runs from the
 * end of the one before it to its own end; together they cover the content up to `contentEnd`.
 */
export interface Outline {
  readonly contentStart: number;
  readonly contentEnd: number;
  readonly ends: Int32Array;
  /** Whether the offsets count bytes of UTF-8 rather than units of the decoded text. */
  readonly inBytes: boolean;
}

const outlines = new WeakMap<XmlNode, Outline>();

export function outlineOf(node: XmlNode): Outline | undefined {
  return outlines.get(node);
}

export function setOutline(node: XmlNode, outline: Outline): void {
  outlines.set(node, outline);
}
