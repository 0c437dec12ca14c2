// A line that looks drawn by hand says so beside its colors, and keeps the outline that it was drawn along.
import { attribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, isBlank } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { type SketchStyle, sketchStyles } from './sketch-outline.ts';

export const sketchExtension = '{C807C97D-BFC1-408E-A445-0C87EB9F89A2}';
const namespace = 'http://schemas.microsoft.com/office/drawing/2018/sketchyshapes';

const names: Readonly<Record<SketchStyle, string>> = {
  curved: 'lineSketchCurved',
  freehand: 'lineSketchFreehand',
  scribble: 'lineSketchScribble',
};

export interface LineSketch {
  readonly style: SketchStyle;
  readonly seed: number;
  /** The `prstGeom` or `custGeom` along which the line was drawn. */
  readonly outline?: LosslessNode;
}

const geometryIn = (node: LosslessNode | undefined) => first(node, 'prstGeom') ?? first(node, 'custGeom');

const extensionsOf = (properties: LosslessNode) => first(first(properties, 'ln'), 'extLst');

const ownExtension = (list: LosslessNode | undefined) =>
  list && elements(list, 'ext').find(each => attribute(each, 'uri')?.toUpperCase() === sketchExtension);

/** Of shape properties; nothing for a line that is drawn straight. */
export function lineSketch(properties: LosslessNode): LineSketch | undefined {
  const stored = first(ownExtension(extensionsOf(properties)));
  const [type] = elements(first(stored, 'type') ?? create('none'));
  const style = sketchStyles.find(each => type?.name.endsWith(names[each]));
  const outline = geometryIn(stored);
  return style && { style, seed: Number(attribute(stored, 'sd') ?? 0) >>> 0, ...(outline && { outline }) };
}

/** Gives a shape the drawn outline, and its line the note of it. */
export function writeLineSketch(
  properties: LosslessNode,
  { style, seed, outline }: LineSketch,
  drawn: LosslessNode,
): void {
  const kept = outline ?? geometryIn(properties);
  const type = create('ask:type', {}, [create(`ask:${names[style]}`)]);
  const stored = create('ask:lineSketchStyleProps', { 'xmlns:ask': namespace, sd: seed }, [
    ...(kept ? [cloneTree(kept)] : []),
    type,
  ]);
  const line = opened(first(properties, 'ln') ?? create('a:ln'));
  setChild(properties, line);
  dropExtension(line);
  const list = opened(ensure(line, 'a:extLst'));
  list.children.unshift(create('a:ext', { uri: sketchExtension }, [stored]));
  setChild(properties, drawn);
}

/** The line is drawn straight again, along the outline that it had. */
export function removeLineSketch(properties: LosslessNode): void {
  const outline = lineSketch(properties)?.outline;
  if (outline) setChild(properties, cloneTree(outline));
  dropLineSketch(properties);
}

/** Only the note goes: the shape has got another outline. */
export function dropLineSketch(properties: LosslessNode): void {
  const line = first(properties, 'ln');
  if (!line || !ownExtension(first(line, 'extLst'))) return;
  dropExtension(line);
  if (isBlank(line)) removeChildren(properties, 'ln');
}

function dropExtension(line: LosslessNode): void {
  const list = first(line, 'extLst');
  const own = ownExtension(list);
  if (!list || !own) return;
  remove(list, own);
  if (elements(list).length === 0) remove(line, list);
}
