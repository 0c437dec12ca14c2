// Rewrites a copy of a stored shape.
import { namespaceOf } from '#pptx/stored/markup/vocabularies.ts';
import { patchNativeAlternateContent, type ShapeWriter } from '#pptx/stored/shape-index/patch-shape.ts';
import { nativeShapes } from '#pptx/stored/shape-index/shape-index.ts';

/** Rewrites the object of a cloned shape's text; in alternate content its copy changes along. */
export function patchCloneObject(xml: string, writer: ShapeWriter): string {
  const next = /^<(?:[^\s:>]+:)?AlternateContent\b/.test(xml) ? patchAlternate(xml, writer) : writer(xml);
  if (next === null) throw new Error('A clone update cannot remove the cloned object');
  return next;
}

function patchAlternate(xml: string, writer: ShapeWriter): string | null {
  const bound = (['mc', 'a', 'r', 'p'] as const).map(prefix => ` xmlns:${prefix}="${namespaceOf(prefix)}"`);
  const slide = `<p:sld${bound.join('')}><p:cSld><p:spTree>${xml}</p:spTree></p:cSld></p:sld>`;
  const [owner] = nativeShapes(slide);
  if (owner?.alternate === undefined) throw new Error('Unsupported mc:AlternateContent clone');
  return patchNativeAlternateContent(owner, writer);
}
