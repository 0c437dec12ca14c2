// The tree through which workbook parts are edited: names, attributes and children as they are stored, so that what
// the program doesn't know is written back as it was.

/** A comment or a processing instruction, as it stands. */
export interface Verbatim {
  readonly verbatim: string;
}

export type RawNode = RawElement | Verbatim | string;

export interface RawElement {
  /** With its prefix, as stored. */
  name: string;
  /** Decoded values by stored name, in stored order. */
  readonly attrs: Map<string, string>;
  /** Elements, and texts with their references decoded. */
  readonly children: RawNode[];
}

export interface RawDocument {
  /** The XML declaration as it stands, or "" when there is none. */
  readonly declaration: string;
  readonly root: RawElement;
}

/** A new element. Attributes without a value are left out. */
export function rawElement(
  name: string,
  attrs: Readonly<Record<string, string | number | undefined>> = {},
  children: readonly RawNode[] = [],
): RawElement {
  const held = new Map<string, string>();
  for (const [key, value] of Object.entries(attrs)) if (value !== undefined) held.set(key, String(value));
  return { name, attrs: held, children: [...children] };
}

export function isElement(node: RawNode): node is RawElement {
  return typeof node === 'object' && 'name' in node;
}

/** A name without its prefix. */
export function localName(name: string): string {
  return name.slice(name.indexOf(':') + 1);
}

/** The name with the prefix of the given element, so that both are in one namespace. */
export function sameNamespace(element: RawElement, local: string): string {
  const colon = element.name.indexOf(':');
  return element.name.slice(0, colon + 1) + local;
}

/** Makes elements of one namespace with the given one. Children that are nothing are left out. */
export const elementMaker =
  (beside: RawElement) =>
  (
    local: string,
    attrs?: Readonly<Record<string, string | number | undefined>>,
    children: readonly (RawNode | undefined | false)[] = [],
  ): RawElement =>
    rawElement(
      sameNamespace(beside, local),
      attrs,
      children.filter((each): each is RawNode => Boolean(each)),
    );

export function elementChildren(parent: RawElement | undefined): RawElement[] {
  return parent?.children.filter(isElement) ?? [];
}

/** The first child element of that name, whatever its prefix. */
export function rawChild(parent: RawElement | undefined, local: string): RawElement | undefined {
  return parent?.children.find(
    (node): node is RawElement => isElement(node) && localName(node.name) === local,
  );
}

/** All child elements of that name, whatever their prefix. */
export function rawChildren(parent: RawElement | undefined, local: string): RawElement[] {
  return elementChildren(parent).filter(each => localName(each.name) === local);
}

/** Every element of that name below the given one, in document order. */
export function findDescendants(parent: RawElement | undefined, local: string): RawElement[] {
  return elementChildren(parent).flatMap(each => [
    ...(localName(each.name) === local ? [each] : []),
    ...findDescendants(each, local),
  ]);
}

/** All text in the element and in what is below it. */
export function rawText(element: RawElement | undefined): string {
  if (!element) return '';
  return element.children
    .map(node => (typeof node === 'string' ? node : isElement(node) ? rawText(node) : ''))
    .join('');
}

export function cloneRaw(element: RawElement): RawElement {
  return {
    name: element.name,
    attrs: new Map(element.attrs),
    children: element.children.map(node => (isElement(node) ? cloneRaw(node) : node)),
  };
}

/** A copy whose elements have other names, without declarations of prefixes: it fits where those names mean something. */
export function renamedRaw(element: RawElement, name: (name: string) => string): RawElement {
  return {
    name: name(element.name),
    attrs: new Map([...element.attrs].filter(([attribute]) => !attribute.startsWith('xmlns'))),
    children: element.children.map(node => (isElement(node) ? renamedRaw(node, name) : node)),
  };
}

/** Puts others in the place of all that the element holds. */
export function setChildren({ children }: RawElement, next: readonly RawNode[]): void {
  // One by one: a call takes fewer arguments than a long list has entries.
  children.length = 0;
  for (const node of next) children.push(node);
}

/** Takes those child elements away for which the test fails; whether there were any. */
export function keepChildren(parent: RawElement, isKept: (child: RawElement) => boolean): boolean {
  const kept = parent.children.filter(node => !isElement(node) || isKept(node));
  if (kept.length === parent.children.length) return false;
  setChildren(parent, kept);
  return true;
}

/**
 * Puts `child` in the place of the parent's child of that local name, or, where there is none, before the first child
 * that comes later in `order` (the schema's order of children). Without a `child` it takes the present one away.
 */
export function setRawChild(
  parent: RawElement,
  child: RawElement | undefined,
  local: string,
  order: readonly string[],
): void {
  const { children } = parent;
  const present = children.findIndex(node => isElement(node) && localName(node.name) === local);
  if (present >= 0) {
    children.splice(present, 1, ...(child ? [child] : []));
    return;
  }
  if (!child) return;
  const rank = order.indexOf(local);
  const later = children.findIndex(node => isElement(node) && order.indexOf(localName(node.name)) > rank);
  children.splice(later < 0 ? children.length : later, 0, child);
}

/** Call it once entries came or went: a list tells how many it has, and an empty one may not stand. */
export function settleList(parent: RawElement, list: string): void {
  const { length } = elementChildren(rawChild(parent, list));
  if (length === 0) setRawChild(parent, undefined, list, []);
  else rawChild(parent, list)!.attrs.set('count', String(length));
}

/** The parent's child of that name, made at its place in `order` when there is none. */
export function ensureChild(parent: RawElement, local: string, order: readonly string[]): RawElement {
  const present = rawChild(parent, local);
  if (present) return present;
  const made = rawElement(sameNamespace(parent, local));
  setRawChild(parent, made, local, order);
  return made;
}

/** True for "1" and "true", false for "0" and "false", else the fallback. */
export function xsdBoolean(text: string | undefined, fallback: boolean): boolean {
  if (text === '1' || text === 'true') return true;
  if (text === '0' || text === 'false') return false;
  return fallback;
}
