// Reads how text lies in its shape: insets, anchor, wrapping, columns, direction.
import { attrIfAny, booleanAttr, child, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { percentAttr } from '#drawing/attribute-values.ts';
import { readThreeD } from '#drawing/effects/read-three-d.ts';
import { readAdjustments } from '#drawing/geometry/custom-geometry.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { PartContext } from '#pptx/reading/part-context.ts';
import { emuPerPoint } from '#types/units.ts';

/**
 * Insets in EMU for text whose bodies state none: 0.1 inch (7.2 points) at the sides, 0.05 inch
 * (3.6 points) above and below.
 */
const insets = { lIns: 91_440, tIns: 45_720, rIns: 91_440, bIns: 45_720 } as const;

export type BodyLook = Pick<
  SlideShape,
  | 'verticalAlign'
  | 'anchorCtr'
  | 'autoSize'
  | 'autoFitFontScale'
  | 'autoFitLineSpacingReduction'
  | 'wordWrap'
  | 'marginLeft'
  | 'marginTop'
  | 'marginRight'
  | 'marginBottom'
  | 'marginLeftPt'
  | 'marginTopPt'
  | 'marginRightPt'
  | 'marginBottomPt'
  | 'textDirection'
  | 'textRotation'
  | 'textUpright'
  | 'textVerticalOverflow'
  | 'textHorizontalOverflow'
  | 'textColumnCount'
  | 'textColumnGap'
  | 'textColumnsRtl'
  | 'prstTxWarp'
  | 'flatText'
  | 'textThreeD'
  | 'useParagraphSpacing'
>;

/** `bodies` are the `bodyPr` elements of the shape and of the placeholders it inherits from, nearest first. */
export function readBody(bodies: readonly XmlNode[], context: PartContext): BodyLook {
  // Inheritance works attribute by attribute: a shape may state its anchor while the wrapping
  // comes from its placeholder. The order of `bodies` decides who wins.
  const stated = (name: string) =>
    bodies.map(body => attrIfAny(body, name)).find(value => value !== undefined);
  // Searches for a value other than undefined, not for a true one, so a false on the shape beats a
  // true on its placeholder.
  const flag = (name: string) =>
    bodies.map(body => booleanAttr(body, name)).find(value => value !== undefined);
  // An inset of 0 is a stated value and ends the search; the default applies only when none of the
  // bodies has the attribute.
  const inset = (name: keyof typeof insets) =>
    bodies.map(body => numberAttr(body, name)).find(value => value !== undefined) ?? insets[name];
  // A missing count becomes 0. Only counts above 1 are reported, and the gap is given only along
  // with them.
  const columns = Number(stated('numCol') ?? 0);
  // Angles are stored in 60,000ths of a degree: 5,400,000 gives 90. A rotation of 0 is left out
  // below.
  const rotation = Number(stated('rot') ?? 0) / 60_000;
  // Falls back to `top` twice: for a missing anchor by way of `t`, and for an anchor that the
  // table doesn't list.
  const look: Record<string, unknown> = {
    verticalAlign: anchors[stated('anchor') ?? 't'] ?? 'top',
    anchorCtr: flag('anchorCtr') || undefined,
    ...readAutofit(bodies),
    wordWrap: stated('wrap') !== 'none',
    ...marginsOf(inset, context.emuPerUnit),
    textDirection: stated('vert'),
    textRotation: rotation || undefined,
    textUpright: flag('upright') || undefined,
    textVerticalOverflow: stated('vertOverflow'),
    textHorizontalOverflow: stated('horzOverflow'),
    textColumnCount: columns > 1 ? columns : undefined,
    textColumnGap: columns > 1 ? Number(stated('spcCol') ?? 0) / context.emuPerUnit : undefined,
    textColumnsRtl: flag('rtlCol') || undefined,
    prstTxWarp: readWarp(firstChild(bodies, 'prstTxWarp')),
    flatText: firstChild(bodies, 'flatTx') && true,
    textThreeD: bodies.map(body => readThreeD(body, context.colors)).find(each => each !== undefined),
    useParagraphSpacing: flag('spcFirstLastPara') || undefined,
  };
  // Drops only undefined, so a `wordWrap` of false and margins of 0 remain.
  for (const key of Object.keys(look)) if (look[key] === undefined) delete look[key];
  // The cast bypasses the compiler, so the keys above have to be kept in step with `BodyLook` by
  // hand.
  return look as unknown as BodyLook;
}

const anchors: Readonly<Record<string, 'top' | 'middle' | 'bottom'>> = {
  t: 'top',
  ctr: 'middle',
  b: 'bottom',
};

/**
 * Gives each margin twice, in the context's own unit and in points. The default left inset of
 * 91,440 EMU is 7.2 points whatever that unit is.
 */
function marginsOf(inset: (name: keyof typeof insets) => number, emuPerUnit: number) {
  const [left, top, right, bottom] = [inset('lIns'), inset('tIns'), inset('rIns'), inset('bIns')];
  return {
    marginLeft: left / emuPerUnit,
    marginTop: top / emuPerUnit,
    marginRight: right / emuPerUnit,
    marginBottom: bottom / emuPerUnit,
    marginLeftPt: left / emuPerPoint,
    marginTopPt: top / emuPerPoint,
    marginRightPt: right / emuPerPoint,
    marginBottomPt: bottom / emuPerPoint,
  };
}

function firstChild(bodies: readonly XmlNode[], name: string): XmlNode | undefined {
  return bodies.map(body => child(body, name)).find(each => each !== undefined);
}

/**
 * Unlike single attributes, autofit is inherited as a whole: the nearest body with one of the
 * three elements decides. A shape with `noAutofit` thus hides its placeholder's `normAutofit`, and
 * font scale and line spacing come from the same element as the mode.
 */
function readAutofit(bodies: readonly XmlNode[]) {
  for (const body of bodies) {
    if (child(body, 'noAutofit')) return { autoSize: 'NONE' };
    if (child(body, 'spAutoFit')) return { autoSize: 'SHAPE_TO_FIT_TEXT' };
    const shrinks = child(body, 'normAutofit');
    if (shrinks) {
      return {
        autoSize: 'TEXT_TO_FIT_SHAPE',
        autoFitFontScale: percentAttr(shrinks, 'fontScale'),
        autoFitLineSpacingReduction: percentAttr(shrinks, 'lnSpcReduction'),
      };
    }
  }
  return {};
}

function readWarp(warp: XmlNode | undefined): SlideShape['prstTxWarp'] {
  const preset = attrIfAny(warp, 'prst');
  // The preset `textNoShape` means no warp. The caller passes only the nearest `prstTxWarp`, so a
  // shape can use this preset to cancel the warp of its placeholder.
  if (preset === undefined || preset === 'textNoShape') return undefined;
  return { preset, adjustments: readAdjustments(warp) ?? {} };
}
