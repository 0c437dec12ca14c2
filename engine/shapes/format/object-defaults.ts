// How new shapes, lines and text boxes look where a person made one of them the model for all others: the theme says it.
import { attribute, attributeEntries } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { connectorTypeOf } from '#drawing/geometry/connector-types.ts';
import { bodyProperties, identityHolder } from './object-parts.ts';

const kinds = { shape: 'spDef', line: 'lnDef', textBox: 'txDef' } as const;
export type DefaultKind = keyof typeof kinds;

/** What an object can be the model for; nothing for pictures, groups and frames. */
export function defaultKindOf(object: LosslessNode): DefaultKind | undefined {
  const name = localName(object);
  if (name === 'cxnSp') return 'line';
  if (name !== 'sp' && name !== 'wsp') return undefined;
  if (connectorTypeOf(attribute(first(first(object, 'spPr'), 'prstGeom'), 'prst'))) return 'line';
  return attribute(first(identityHolder(object), 'cNvSpPr'), 'txBox') === '1' ? 'textBox' : 'shape';
}

/** New objects of this kind look like the given one from now on; `theme` is the root of its part. */
export function setObjectDefault(theme: LosslessNode, object: LosslessNode, kind: DefaultKind): void {
  const [body, style] = [bodyProperties(object), first(object, 'style')];
  const definition = create(`a:${kinds[kind]}`, {}, [
    create('a:spPr', {}, lookOf(first(object, 'spPr')).map(withoutExtensions)),
    body ? named('a:bodyPr', withoutExtensions(body)) : create('a:bodyPr'),
    create('a:lstStyle'),
    ...(style ? [create('a:style', {}, elements(style).map(withoutExtensions))] : []),
  ]);
  const defaults = first(theme, 'objectDefaults');
  if (defaults) setChild(defaults, definition);
  else setChild(theme, create('a:objectDefaults', {}, [definition]));
}

/** Gives a new object the look that the theme has for its kind, if any. The arrows of a line stay. */
export function applyObjectDefault(theme: LosslessNode | undefined, object: LosslessNode): void {
  const kind = defaultKindOf(object);
  const definition = kind && first(first(theme, 'objectDefaults'), kinds[kind]);
  const [look, properties] = [first(definition, 'spPr'), first(object, 'spPr')];
  if (!look || !properties) return;
  const arrows = elements(first(properties, 'ln') ?? look).filter(each => /End$/.test(localName(each)));
  const usual = lookOf(properties);
  properties.children = properties.children.filter(each => typeof each === 'string' || !usual.includes(each));
  for (const each of lookOf(look)) setChild(properties, cloneTree(each));
  if (kind === 'line') setArrows(properties, arrows);
  const style = first(definition, 'style');
  removeChildren(object, 'style');
  if (style) setChild(object, create(sameNamespace(object, 'style'), {}, elements(style).map(cloneTree)));
  applyBody(object, first(definition, 'bodyPr'));
}

function setArrows(properties: LosslessNode, arrows: readonly LosslessNode[]): void {
  const line = first(properties, 'ln') ?? (arrows.length > 0 ? create('a:ln') : undefined);
  if (!line) return;
  removeChildren(line, 'headEnd', 'tailEnd');
  for (const arrow of arrows) setChild(line, cloneTree(arrow));
  setChild(properties, line);
}

function applyBody(object: LosslessNode, definition: LosslessNode | undefined): void {
  const body = bodyProperties(object);
  const says = definition && (definition.children.length > 0 || attributeEntries(definition).length > 0);
  if (body && says) setChild(first(object, 'txBody') ?? object, named(body.name, cloneTree(definition)));
}

/** What isn't the form and the place of one shape alone, nor a picture, whose part the theme doesn't know. */
const lookOf = (properties: LosslessNode | undefined): readonly LosslessNode[] =>
  properties
    ? elements(properties).filter(each => !/^(?:xfrm|prstGeom|custGeom|blipFill)$/.test(localName(each)))
    : [];

const named = (name: string, node: LosslessNode): LosslessNode => ({
  ...node,
  name,
  open: `<${name}${node.open.slice(1 + node.name.length)}`,
  close: node.close && `</${name}>`,
});

/** Extensions rely on names that a theme doesn't declare. */
function withoutExtensions(node: LosslessNode): LosslessNode {
  const copy = cloneTree(node);
  const clean = (each: LosslessNode) => {
    each.children = elements(each).filter(child => localName(child) !== 'extLst');
    for (const child of elements(each)) clean(child);
  };
  if (elements(copy).length > 0) clean(copy);
  return copy;
}
