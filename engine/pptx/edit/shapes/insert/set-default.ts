// Makes the look of one shape that of all new ones under the same theme.
import { attribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create, renamed } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editPart, editShape } from '#pptx/edit/shapes/edit-shape.ts';
import { copyReferencedRelationships } from '#pptx/stored/copied-parts/copy-related.ts';
import { getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';
import { textDefaults } from './text-defaults.ts';
import { type DefaultKind, themePartOf } from './theme-defaults.ts';

/** Fails for a shape whose part has no theme. */
export function setObjectDefault(scope: EditScope, part: string, id: string, kind: DefaultKind): void {
  const { parts } = scope;
  const theme = themePartOf(parts, part);
  if (!theme) throw new Error(`No theme found for ${part}`);
  // Taken as text while its relationship ids still refer to the shape's own part; they are
  // translated to the theme's further down.
  const definition = definitionOf(scope, part, id, kind);
  const before = scope.text(theme);
  // The old default goes first, in an edit of its own, so that relationships which only it used
  // can be released by comparing the theme before and after.
  editPart(scope, theme, root => removeChildren(first(root, 'objectDefaults') ?? root, kind));
  releaseDeletedShapeRelationships(parts, theme, before, scope.text(theme));
  const route = { parts, destination: theme, sourceParts: parts, source: part, samePresentation: true };
  // Copies what the definition refers to, such as a fill picture, over to the theme and gives the
  // markup with ids that hold there.
  const own = parseElement(copyReferencedRelationships(definition, route));
  editPart(scope, theme, root => {
    const defaults = first(root, 'objectDefaults');
    if (defaults) setChild(defaults, own);
    else setChild(root, create('a:objectDefaults', {}, [own]));
  });
}

/** As it stands in a theme, but still with the relationships of the shape's own part. */
function definitionOf(scope: EditScope, part: string, id: string, kind: DefaultKind): string {
  let found: string | undefined;
  // Used only to read. The callback leaves the shape unchanged and works on clones, so the part's
  // text is written back as it was.
  editShape(scope, part, id, shape => {
    const body = first(shape, 'txBody');
    const [properties, style] = [first(shape, 'spPr'), first(shape, 'style')];
    // The children stand in the order that the format asks of a default: shape properties, body
    // properties, list style, then the optional style.
    const definition = create(`a:${kind}`, {}, [
      lookOf(properties),
      cloneTree(first(body, 'bodyPr') ?? create('a:bodyPr')),
      body ? textDefaults(body, deckAlignments(scope.parts)) : create('a:lstStyle'),
      ...(style ? [inTheme(style)] : []),
    ]);
    dropForeignExtensions(definition);
    found = serialize(definition);
  });
  return found!;
}

/** Extensions that rely on names of their old part mean nothing elsewhere. */
function dropForeignExtensions(definition: LosslessNode): void {
  for (const list of walk(definition, 'extLst'))
    list.children = list.children.filter(
      each => typeof each === 'string' || isSelfContained(serialize(each)),
    );
}

function isSelfContained(extension: string): boolean {
  // Only element prefixes are collected. An extension with `<a14:x>` stays if its own text
  // declares `xmlns:a14=`; one that relies on a declaration further out is dropped. `a` needs
  // none, since the definition's own elements use it.
  const used = [...extension.matchAll(/<([\w.-]+):/g)].map(([, prefix]) => prefix!);
  return used.every(prefix => prefix === 'a' || extension.includes(`xmlns:${prefix}=`));
}

/** A theme names its elements by the namespace of drawings. */
const inTheme = (element: LosslessNode): LosslessNode => {
  // `p:style` becomes `a:style` in both its opening and closing tag. An empty closing tag stays
  // empty, and the children are kept as they are.
  const { name, open, close, children } = renamed(cloneTree(element), element.name.replace(/^.*:/, ''));
  const own = `a:${name.replace(/^.*:/, '')}`;
  return { name: own, open: open.replace(name, own), close: close && `</${own}>`, children };
};

/**
 * Box and outline stay with the shape; a new shape brings its own.
 */
const ofOneShape = ['xfrm', 'prstGeom', 'custGeom'];

function lookOf(properties: LosslessNode | undefined): LosslessNode {
  const kept = properties ? elements(properties) : [];
  const look = kept.filter(each => !ofOneShape.some(name => hasLocalName(each, name)));
  // Attributes of the old `spPr` are not taken over, only child elements. A shape without `spPr`
  // gives an empty `a:spPr`.
  return create('a:spPr', {}, look.map(cloneTree));
}

/** How the deck aligns text that stands in no placeholder. */
function deckAlignments(parts: PartMap): (level: number) => string | undefined {
  const text = getPartXml(parts, '/ppt/presentation.xml');
  const style = text?.includes('defaultTextStyle')
    ? first(parseElement(text), 'defaultTextStyle')
    : undefined;
  // Levels count from 0 but the element names from 1, so level 0 reads `lvl1pPr`. Without a
  // default style each level gives undefined.
  return level => attribute(first(style, `lvl${level + 1}pPr`), 'algn');
}
