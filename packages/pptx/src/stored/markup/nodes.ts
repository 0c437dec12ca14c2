// A light tree of a range of stored text: what stands where, without namespaces.
import { BROKEN, EMPTY, END, START, TEXT, XmlTokens } from '#core/xml/tokens.ts';

/** A piece of markup with its place in the whole text; only elements have children. */
export interface PlacedNode {
  readonly kind: 'element' | 'text' | 'other';
  /** The qualified name of an element; "" for anything else. */
  readonly name: string;
  readonly start: number;
  readonly end: number;
  readonly selfClosing: boolean;
  readonly children: readonly PlacedNode[];
}

type Open = { -readonly [Key in keyof PlacedNode]: PlacedNode[Key] } & { children: PlacedNode[] };

/** The nodes of a range in order. Fails on markup that is not well nested. */
export function parseXmlNodes(source: string, start = 0, end = source.length): PlacedNode[] {
  const range = end === source.length ? source : source.slice(0, end);
  const tokens = new XmlTokens(range, start);
  const top: PlacedNode[] = [];
  const open: Open[] = [];
  for (let kind = tokens.next(); kind; kind = tokens.next()) {
    if (kind === BROKEN) throw new Error(`The tag at ${tokens.start} never ends`);
    if (kind === END) {
      const closed = open.pop();
      const name = range.slice(tokens.start + 2, tokens.nameEnd);
      if (closed?.name !== name) throw new Error(`</${name}> at ${tokens.start} ends no open element`);
      closed.end = tokens.end;
      continue;
    }
    const isElement = kind === START || kind === EMPTY;
    const node: Open = {
      kind: isElement ? 'element' : kind === TEXT ? 'text' : 'other',
      name: isElement ? range.slice(tokens.start + 1, tokens.nameEnd) : '',
      start: tokens.start,
      end: tokens.end,
      selfClosing: kind === EMPTY,
      children: [],
    };
    (open.at(-1)?.children ?? top).push(node);
    if (kind === START) open.push(node);
  }
  if (open.length > 0) throw new Error(`<${open.at(-1)!.name}> is never closed`);
  return top;
}

/** The element that a range holds. Fails when it holds none or several. */
export function parseXmlFragment(source: string, start = 0, end = source.length): PlacedNode {
  const found = elementChildren({ children: parseXmlNodes(source, start, end) });
  if (found.length !== 1) throw new Error('Expected one element');
  return found[0]!;
}

/** The element children of a node, all or those of one qualified name. */
export function elementChildren(node: Pick<PlacedNode, 'children'>, name?: string): PlacedNode[] {
  return node.children.filter(each => each.kind === 'element' && (name === undefined || each.name === name));
}
