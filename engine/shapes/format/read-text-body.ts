// Reads how text lies in its shape: insets, anchor, wrapping, columns, direction.
import { attrIfAny, booleanAttr, child, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { ColorContext } from '#drawing/colors/read-color.ts';
import { readThreeD } from '#drawing/effects/read-three-d.ts';
import { readAdjustments } from '#drawing/geometry/custom-geometry.ts';
import { percentAttr } from '#drawing/model/attribute-values.ts';
import type { ThreeD } from '#drawing/model/effects.ts';
import { emuPerPoint } from '#types/units.ts';
import type { TextBodyFormat } from './object-format.ts';

/**
 * In EMU, of which a point has 12,700: 91,440 comes to 7.2 points at the left and right, 45,720 to
 * 3.6 points at the top and bottom. Each side falls back to its value here on its own, when no
 * body states it.
 */
export const usualInsets = { lIns: 91_440, tIns: 45_720, rIns: 91_440, bIns: 45_720 } as const;

/** How text lies in its shape, with what the file leaves out as it is then meant. */
export interface TextBodyLook
  extends Omit<TextBodyFormat, 'autoSize' | 'textColumnGapPt' | 'prstTxWarp' | MarginInPoints>,
    Readonly<Record<MarginInPoints, number>> {
  readonly autoSize?: 'NONE' | 'SHAPE_TO_FIT_TEXT' | 'TEXT_TO_FIT_SHAPE';
  readonly textColumnGapPt?: number;
  readonly prstTxWarp?: { readonly preset: string; readonly adjustments: Readonly<Record<string, number>> };
  /** 3-D settings of the text body. */
  readonly textThreeD?: ThreeD;
  readonly useParagraphSpacing?: boolean;
}

type MarginInPoints = 'marginLeftPt' | 'marginTopPt' | 'marginRightPt' | 'marginBottomPt';

export interface TextBodyReading {
  readonly colors: ColorContext;
}

/** `bodies` are the `bodyPr` elements of the shape and of the placeholders it inherits from, nearest first. */
export function readTextBody(bodies: readonly XmlNode[], context: TextBodyReading): TextBodyLook {
  // Each attribute is looked up by itself, so a shape can state its anchor and still inherit its
  // wrapping from a placeholder. The first body that has the attribute wins, which is why the
  // order of `bodies` matters.
  const stated = (name: string) =>
    bodies.map(body => attrIfAny(body, name)).find(value => value !== undefined);
  // A stated false ends the search too, so a shape's own "0" overrules a "1" of its placeholder.
  // The `|| undefined` below then leaves it out of the look, just like a flag that nobody states.
  const flag = (name: string) =>
    bodies.map(body => booleanAttr(body, name)).find(value => value !== undefined);
  const inset = (name: keyof typeof usualInsets) =>
    bodies.map(body => numberAttr(body, name)).find(value => value !== undefined) ?? usualInsets[name];
  // A missing count becomes 0, and 0 or 1 leaves out both column fields. With 2 columns and no
  // `spcCol`, the gap is 0 rather than absent.
  const columns = Number(stated('numCol') ?? 0);
  const wrap = stated('wrap');
  // Angles are stored in 60,000ths of a degree: 5,400,000 gives 90.
  const rotation = Number(stated('rot') ?? 0) / 60_000;
  const look: Record<string, unknown> = {
    verticalAlign: anchors[stated('anchor') ?? 't'] ?? 'top',
    anchorCtr: flag('anchorCtr') || undefined,
    ...readAutofit(bodies),
    wordWrap: wrap && wrap !== 'none',
    marginLeftPt: inset('lIns') / emuPerPoint,
    marginTopPt: inset('tIns') / emuPerPoint,
    marginRightPt: inset('rIns') / emuPerPoint,
    marginBottomPt: inset('bIns') / emuPerPoint,
    textDirection: stated('vert'),
    textRotation: rotation || undefined,
    textUpright: flag('upright') || undefined,
    textVerticalOverflow: stated('vertOverflow'),
    textHorizontalOverflow: stated('horzOverflow'),
    textColumnCount: columns > 1 ? columns : undefined,
    textColumnGapPt: columns > 1 ? Number(stated('spcCol') ?? 0) / emuPerPoint : undefined,
    textColumnsRtl: flag('rtlCol') || undefined,
    prstTxWarp: readTextBend(firstChild(bodies, 'prstTxWarp')),
    flatText: firstChild(bodies, 'flatTx') && true,
    textThreeD: bodies.map(body => readThreeD(body, context.colors)).find(each => each !== undefined),
    useParagraphSpacing: flag('spcFirstLastPara') || undefined,
  };
  // Absent fields must have no key at all, also those that the autofit spread in as undefined. A
  // `wordWrap` of false stays, since it differs from unstated wrapping.
  for (const key of Object.keys(look)) if (look[key] === undefined) delete look[key];
  return look as unknown as TextBodyLook;
}

const anchors: Readonly<Record<string, 'top' | 'middle' | 'bottom'>> = {
  t: 'top',
  ctr: 'middle',
  b: 'bottom',
};

function firstChild(bodies: readonly XmlNode[], name: string): XmlNode | undefined {
  return bodies.map(body => child(body, name)).find(each => each !== undefined);
}

/**
 * The nearest body with one of the three elements decides alone. The scale and the line reduction
 * are read from that same element, so they are never mixed with those of a body further away.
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
  // No `autoSize` means that no body says anything, which callers can tell from a stated 'NONE'.
  return {};
}

/** Nothing where it is straight. */
export function readTextBend(warp: XmlNode | undefined): TextBodyLook['prstTxWarp'] {
  const preset = attrIfAny(warp, 'prst');
  // `textNoShape` stands for unbent text. As the nearest `prstTxWarp` is the one passed in, a
  // shape can use it to stop a bend it would inherit.
  if (preset === undefined || preset === 'textNoShape') return undefined;
  return { preset, adjustments: readAdjustments(warp) ?? {} };
}
