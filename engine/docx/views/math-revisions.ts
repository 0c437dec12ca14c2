// Tracked changes within equations, as a review view shows them: carried out, taken back, or in a color.
import { attr, attrIfAny, child, type XmlNode } from '#core/xml/node.ts';
import type { RevisionMark } from '#docx/model/run.ts';

const types: Readonly<Record<string, RevisionMark['type']>> = {
  ins: 'insertion',
  del: 'deletion',
  moveFrom: 'moveFrom',
  moveTo: 'moveTo',
};

/** How a view shows a change: not at all, in a color, or like anything else. */
export type ShownChange = { readonly isHidden: true } | { readonly color?: string };

const shown = new WeakMap<object, WeakMap<XmlNode, XmlNode>>();

/** The equation without records of changes; itself where it holds none. `show` is the same function for one view. */
export function mapMath(equation: XmlNode, show: (revision: RevisionMark) => ShownChange): XmlNode {
  let own = shown.get(show);
  if (!own) shown.set(show, (own = new WeakMap()));
  let found = own.get(equation);
  if (!found) own.set(equation, (found = mapped(equation, show)));
  return found;
}

function mapped(node: XmlNode, show: (revision: RevisionMark) => ShownChange, color?: string): XmlNode {
  const children = node.children.flatMap((each): readonly XmlNode[] => {
    const type = types[each.name];
    // The record of a structure that came or went stands in its properties.
    if (!type || node.name === 'rPr') return [mapped(each, show, color)];
    const change = show({ type, id: attr(each, 'id'), author: attr(each, 'author') });
    return 'isHidden' in change ? [] : mapped(each, show, change.color ?? color).children;
  });
  const isSame =
    children.length === node.children.length && children.every((each, at) => each === node.children[at]);
  const own = isSame ? node : { ...node, children };
  return color && node.name === 'r' ? colored(own, color) : own;
}

const element = (name: string, attributes: XmlNode['attributes'], children: readonly XmlNode[]): XmlNode => ({
  name,
  attributes,
  children,
  text: '',
});

/** A run's own look stands beside the one that makes it a formula. */
function colored(run: XmlNode, color: string): XmlNode {
  const isLook = (each: XmlNode) =>
    each.name === 'rPr' && !['sty', 'nor', 'scr'].some(name => child(each, name) !== undefined);
  const look = run.children.find(isLook);
  const kept = (look?.children ?? []).filter(({ name }) => name !== 'color');
  const painted = element('rPr', look?.attributes ?? {}, [
    ...kept,
    element('color', { val: color.slice(1) }, []),
  ]);
  const rest = run.children.filter(each => each !== look);
  const at = rest.findIndex(({ name }) => name === 't');
  return { ...run, children: [...rest.slice(0, at), painted, ...rest.slice(at)] };
}

/** Whether an equation holds a change: text that reads as nothing special is the rule. */
export const isChangedMath = (node: XmlNode): boolean =>
  node.children.some(
    each => (types[each.name] && attrIfAny(each, 'author') !== undefined) || isChangedMath(each),
  );
