// Makes the markup of new shapes, as they look before anything is said about them.
import { create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { presetShape } from '#drawing/geometry/preset-shapes.ts';
import { blipElement } from '#drawing/write/fill.ts';
import { type ShapeStyleRefs, styleElement } from '#shapes/format/style-refs.ts';

/** The placeholder of the layout that a shape fills. */
export interface PlaceholderSlot {
  /** As files name it: `title`, `body`, `pic` … */
  readonly type?: string;
  readonly index?: number;
}

const lightText: ShapeStyleRefs = {
  line: { idx: 2, color: { scheme: 'accent1', transforms: [{ name: 'shade', val: 15_000 }] } },
  fill: { idx: 1, color: { scheme: 'accent1' } },
  effect: { idx: 0, color: { scheme: 'accent1' } },
  font: { idx: 'minor', color: { scheme: 'lt1' } },
};
const plainLine: ShapeStyleRefs = {
  line: { idx: 1, color: { scheme: 'accent1' } },
  fill: { idx: 0, color: { scheme: 'accent1' } },
  effect: { idx: 0, color: { scheme: 'accent1' } },
  font: { idx: 'minor', color: { scheme: 'tx1' } },
};

/** The non-visual part of a shape. */
export function nonVisual(
  kind: 'Sp' | 'Pic' | 'CxnSp' | 'GrpSp' | 'GraphicFrame',
  id: string,
  name: string,
  own: LosslessNode = create(`p:cNv${kind}Pr`),
  slot?: PlaceholderSlot,
): LosslessNode {
  const placeholder =
    slot &&
    create('p:ph', {
      ...(slot.type && slot.type !== 'obj' && { type: slot.type }),
      ...(slot.index && { idx: slot.index }),
    });
  return create(`p:nv${kind}Pr`, {}, [
    create('p:cNvPr', { id, name }),
    own,
    create('p:nvPr', {}, placeholder ? [placeholder] : []),
  ]);
}

const presetGeometry = (preset: string) =>
  create('a:prstGeom', { prst: presetShape(preset) ? preset : 'rect' }, [create('a:avLst')]);

/** A text body with one empty paragraph. */
export function emptyTextBody(
  lang: string,
  bodyAttributes: Readonly<Record<string, string | number>> = {},
  fit?: string,
  alignment?: string,
): LosslessNode {
  return create('p:txBody', {}, [
    create('a:bodyPr', bodyAttributes, fit ? [create(fit)] : []),
    create('a:lstStyle'),
    create('a:p', {}, [
      ...(alignment ? [create('a:pPr', { algn: alignment })] : []),
      create('a:endParaRPr', { lang }),
    ]),
  ]);
}

/** A drawn shape: filled and framed as the theme has it, with its text in the middle. */
export function newAutoShape(id: string, name: string, preset: string, lang: string): LosslessNode {
  return create('p:sp', {}, [
    nonVisual('Sp', id, name),
    create('p:spPr', {}, [presetGeometry(preset)]),
    styleElement(lightText),
    emptyTextBody(lang, { rtlCol: 0, anchor: 'ctr' }, undefined, 'ctr'),
  ]);
}

/** A text box: nothing but its text, and as high as that. */
export function newTextBox(id: string, name: string, lang: string, wraps: boolean): LosslessNode {
  return create('p:sp', {}, [
    nonVisual('Sp', id, name, create('p:cNvSpPr', { txBox: 1 })),
    create('p:spPr', {}, [presetGeometry('rect'), create('a:noFill')]),
    emptyTextBody(lang, { wrap: wraps ? 'square' : 'none', rtlCol: 0 }, 'a:spAutoFit'),
  ]);
}

/** A line that can be attached to shapes. */
export function newConnector(id: string, name: string, preset: string): LosslessNode {
  return create('p:cxnSp', {}, [
    nonVisual('CxnSp', id, name),
    create('p:spPr', {}, [presetGeometry(preset)]),
    styleElement(plainLine),
  ]);
}

/** A picture that the part names by relationships. */
export function newPicture(
  id: string,
  name: string,
  picture: { readonly relationshipId?: string; readonly svgRelationshipId?: string },
  slot?: PlaceholderSlot,
): LosslessNode {
  const locks = create('p:cNvPicPr', {}, [
    create('a:picLocks', { ...(slot && { noGrp: 1 }), noChangeAspect: 1 }),
  ]);
  return create('p:pic', {}, [
    nonVisual('Pic', id, name, locks, slot),
    create('p:blipFill', {}, [
      blipElement(picture.relationshipId, picture.svgRelationshipId),
      create('a:stretch', {}, [create('a:fillRect')]),
    ]),
    create('p:spPr', {}, [presetGeometry('rect')]),
  ]);
}

/** A placeholder that takes everything from its layout. */
export function newPlaceholder(id: string, name: string, slot: PlaceholderSlot, lang: string): LosslessNode {
  const own = create('p:cNvSpPr', {}, [create('a:spLocks', { noGrp: 1 })]);
  return create('p:sp', {}, [nonVisual('Sp', id, name, own, slot), create('p:spPr'), emptyTextBody(lang)]);
}

/** A group around shapes; its place and its members' coordinates come with `writeBox`. */
export function newGroup(id: string, name: string, members: readonly LosslessNode[]): LosslessNode {
  return create('p:grpSp', {}, [nonVisual('GrpSp', id, name), create('p:grpSpPr'), ...members]);
}
