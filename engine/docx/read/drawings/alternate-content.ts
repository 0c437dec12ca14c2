// Which version of a drawing is read where the file holds several.
import { remembered } from '#core/lists/remembered.ts';
import { attr, attrIfAny, child, children, descendants, textContent, type XmlNode } from '#core/xml/node.ts';

const DRAWN = new Set([
  'http://schemas.microsoft.com/office/word/2010/wordprocessingShape',
  'http://schemas.microsoft.com/office/word/2010/wordprocessingGroup',
  'http://schemas.microsoft.com/office/word/2010/wordprocessingCanvas',
  // Charts of the younger kinds; those of maps have another one.
  'http://schemas.microsoft.com/office/drawing/2015/9/8/chartex',
  'http://schemas.microsoft.com/office/drawing/2015/10/21/chartex',
]);

/** The branch to read: a choice of shapes, groups or charts that can be drawn, else the fallback. */
export function alternateContentBranch(node: XmlNode, bindings: NamespaceBindings): XmlNode | undefined {
  const choice = children(node, 'Choice').find(each => {
    const prefixes = attr(each, 'Requires').split(/\s+/).filter(Boolean);
    const bound = bindings.get(each);
    return (
      prefixes.length > 0 && prefixes.every(prefix => DRAWN.has(bound?.get(prefix) ?? '')) && canDraw(each)
    );
  });
  return choice ?? child(node, 'Fallback');
}

/** A sign that newer programs store with its face, such as an emoji; nothing for alternatives of another kind. */
export function storedSign(
  node: XmlNode,
): { readonly text: string; readonly family: string | undefined } | undefined {
  const parts = child(node, 'Fallback')?.children.filter(({ name }) => name === 't' || name === 'delText');
  if (!parts?.length || children(node, 'Choice').some(canDraw)) return undefined;
  const newer = child(child(node, 'Choice'), 'symEx');
  return { text: parts.map(textContent).join(''), family: attrIfAny(newer, 'font') };
}

const canDraw = (choice: XmlNode): boolean =>
  ['wsp', 'chart'].some(name => descendants(choice, name).length > 0) ||
  descendants(choice, 'wgp').some(group => descendants(group, 'pic').length > 0);

export interface NamespaceBindings {
  /** What prefixes stand for at an element; nothing for one that isn't below the root. */
  readonly get: (element: XmlNode) => { readonly get: (prefix: string) => string | undefined } | undefined;
}

/** The namespaces of a part, worked out for the elements that are asked about. */
export const namespaceBindingsByElement = remembered(bindingsOf);

function bindingsOf(root: XmlNode): NamespaceBindings {
  let chains: Map<XmlNode, readonly XmlNode[]> | undefined;
  const resolver = (chain: readonly XmlNode[]) => ({
    get: (prefix: string) => chain.find(each => Object.hasOwn(each.attributes, prefix))?.attributes[prefix],
  });
  return {
    get: element => {
      chains ??= new Map(choiceChains(root).map(chain => [chain[0]!, [...chain, root]]));
      const chain = chains.get(element) ?? ancestors(root, element);
      return chain && resolver(chain);
    },
  };
}

const CHOICE_KEPT = new Set(['p', 'tbl', 'sdt', 'body']);
const keptChains = new WeakMap<XmlNode, readonly (readonly XmlNode[])[]>();
const none: readonly (readonly XmlNode[])[] = Object.freeze([]);

/** Every choice below an element with its ancestors, the nearest first, without the element itself. */
function choiceChains(element: XmlNode): readonly (readonly XmlNode[])[] {
  const held = keptChains.get(element);
  if (held) return held;
  let found = none;
  for (const each of element.children) {
    const below = each.children.length > 0 ? choiceChains(each).map(chain => [...chain, each]) : none;
    if (each.name === 'Choice') found = [...found, [each]];
    if (below.length > 0) found = [...found, ...below];
  }
  if (CHOICE_KEPT.has(element.name)) keptChains.set(element, found);
  return found;
}

/** An element with its ancestors up to the root; nothing when it isn't below it. */
function ancestors(root: XmlNode, element: XmlNode): readonly XmlNode[] | undefined {
  if (root === element) return [root];
  for (const each of root.children) {
    const chain = ancestors(each, element);
    if (chain) return [...chain, root];
  }
  return undefined;
}
