// How new shapes, lines and text boxes look in a theme that says so.
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { copyReferencedRelationships } from '#pptx/stored/copied-parts/copy-related.ts';
import { RELATIONSHIP_TYPE } from '#pptx/stored/links/relationship-types.ts';
import { relationshipTargetByType } from '#pptx/stored/links/relationships.ts';
import { getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';
import { applyTextDefaults } from './text-defaults.ts';

export type DefaultKind = 'spDef' | 'lnDef' | 'txDef';

/** The theme behind a slide, layout or master. */
export function themePartOf(parts: PartMap, part: string): string | undefined {
  const layout = relationshipTargetByType(parts, part, RELATIONSHIP_TYPE.slideLayout) ?? part;
  const master = relationshipTargetByType(parts, layout, RELATIONSHIP_TYPE.slideMaster) ?? part;
  return relationshipTargetByType(parts, master, RELATIONSHIP_TYPE.theme) ?? undefined;
}

/** The styles of the theme behind a part, to which shapes refer. */
export function formatSchemeOf(parts: PartMap, part: string): LosslessNode | undefined {
  const theme = themePartOf(parts, part);
  const text = theme && getPartXml(parts, theme);
  return text ? first(first(parseElement(text), 'themeElements'), 'fmtScheme') : undefined;
}

/** The theme's definition of new objects of a kind, with its pictures made those of the part; nothing without one. */
export function slideObjectDefinition(
  parts: PartMap,
  part: string,
  kind: DefaultKind,
): LosslessNode | undefined {
  const theme = themePartOf(parts, part);
  const text = theme && getPartXml(parts, theme);
  if (!text?.includes(`${kind}>`)) return undefined;
  const definition = first(first(parseElement(text), 'objectDefaults'), kind);
  const written = definition && serialize(definition);
  if (!written || !/\sr:\w+=/.test(written)) return definition;
  const route = { parts, destination: part, sourceParts: parts, source: theme!, samePresentation: true };
  return parseElement(copyReferencedRelationships(written, route));
}

/** Has a new shape look as the theme defines: what the definition says comes in the place of the usual look. */
export function applyDefinition(shape: LosslessNode, definition: LosslessNode): void {
  const [properties, defined] = [first(shape, 'spPr'), first(definition, 'spPr')];
  for (const child of elements(defined ?? definition)) {
    const isForm = ['xfrm', 'prstGeom', 'custGeom'].some(name => hasLocalName(child, name));
    if (defined !== undefined && properties !== undefined && !isForm) setChild(properties, cloneTree(child));
  }
  const body = first(shape, 'txBody');
  const [frame, list] = [first(definition, 'bodyPr'), first(definition, 'lstStyle')];
  if (body !== undefined && frame !== undefined) setChild(body, cloneTree(frame));
  if (body !== undefined && list !== undefined) {
    const levels = cloneTree(list);
    removeChildren(levels, 'defPPr');
    setChild(body, levels);
    applyTextDefaults(body, list);
  }
  const style = first(definition, 'style');
  const isPainted = elements(defined ?? definition).some(child =>
    /:(?:solid|grad|blip|patt|no)Fill$/.test(child.name),
  );
  if (style === undefined) {
    // A look that says its own fill relies on no style, and has no line unless it says so.
    if (isPainted) removeChildren(shape, 'style');
    return;
  }
  removeChildren(shape, 'style');
  const own = cloneTree(style);
  const name = 'p:style';
  setChild(shape, {
    ...own,
    name,
    open: own.open.replace(style.name, name),
    close: own.close && `</${name}>`,
  });
}
