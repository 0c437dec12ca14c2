// The read-only tree of an XML part, and the small readers that everybody walks it with.

/**
 * An element, or a run of text (`name` is "#text"). Names carry no prefix, neither the element's nor its
 * attributes'; a namespace declaration stands among the attributes under the prefix that it binds. Trees never
 * change, so they are shared between versions of a package and may key caches.
 */
export interface XmlNode {
  readonly name: string;
  readonly attributes: Readonly<Record<string, string>>;
  readonly children: readonly XmlNode[];
  /** Of a text node, its decoded characters; "" for an element. */
  readonly text: string;
}

type Maybe = XmlNode | undefined;

/** The first child element of that name; nothing for no node. */
export function child(node: Maybe, name: string): Maybe {
  if (node === undefined) return undefined;
  for (const each of node.children) if (each.name === name) return each;
  return undefined;
}

/** Every child element of that name, in order; none for no node. */
export function children(node: Maybe, name: string): XmlNode[] {
  return node === undefined ? [] : node.children.filter(each => each.name === name);
}

/** Every child element, whatever its name. */
export function childElements(node: Maybe): XmlNode[] {
  return node === undefined ? [] : node.children.filter(each => each.name !== '#text');
}

/** Every element below the node with that name, in document order. */
export function descendants(node: Maybe, name: string): XmlNode[] {
  const found: XmlNode[] = [];
  if (node !== undefined) collect(node, name, found);
  return found;
}

function collect(node: XmlNode, name: string, found: XmlNode[]): void {
  for (const each of node.children) {
    if (each.name === name) found.push(each);
    if (each.children.length > 0) collect(each, name, found);
  }
}

/** An attribute's text by its name without prefix; the fallback, or the empty text, when it is missing. */
export function attr(node: Maybe, name: string, fallback = ''): string {
  return attrIfAny(node, name) ?? fallback;
}

/** An attribute's text by its name without prefix, or nothing when it is missing. */
export function attrIfAny(node: Maybe, name: string): string | undefined {
  if (node === undefined || !Object.hasOwn(node.attributes, name)) return undefined;
  return node.attributes[name];
}

/** True or false for an XML boolean ("1", "true", "on" and their opposites); nothing when missing or neither. */
export function booleanAttr(node: Maybe, name: string): boolean | undefined {
  return booleanOf(attrIfAny(node, name));
}

/** As `booleanAttr`, for a value that was read already. */
export function booleanOf(value: string | undefined): boolean | undefined {
  switch (value?.trim()) {
    case '1':
    case 'true':
    case 'on':
      return true;
    case '0':
    case 'false':
    case 'off':
      return false;
    default:
      return undefined;
  }
}

/** An attribute as a number; the fallback when it is missing or no finite number. */
export function numberAttr(node: Maybe, name: string): number | undefined;
export function numberAttr(node: Maybe, name: string, fallback: number): number;
export function numberAttr(node: Maybe, name: string, fallback?: number): number | undefined {
  const text = attrIfAny(node, name)?.trim();
  if (!text) return fallback;
  const value = Number(text);
  return Number.isFinite(value) ? value : fallback;
}

/** All text of an element and of what is below it; "" for no node. */
export function textContent(node: Maybe): string {
  if (node === undefined) return '';
  if (node.name === '#text') return node.text;
  let text = '';
  for (const each of node.children) text += textContent(each);
  return text;
}
