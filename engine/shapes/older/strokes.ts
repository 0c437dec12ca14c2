// Lines of older shapes as DrawingML lines.
import { attr, type XmlNode } from '#core/xml/node.ts';
import { element } from './elements.ts';

export interface VmlStroke {
  /**
   * Only the compound kind and the cap; vmlLine puts the width beside them.
   */
  readonly attributes: Readonly<Record<string, string>>;
  /** Dash, join and line ends, in their order behind the fill. */
  readonly children: readonly XmlNode[];
}

/**
 * Keys are in lower case because values are lowered before the lookup. Of dashes given as numbers
 * only these two patterns are known; any other style writes no dash element.
 */
const dashBy: Readonly<Record<string, string>> = {
  solid: 'solid',
  shortdash: 'sysDash',
  shortdot: 'sysDot',
  shortdashdot: 'sysDashDot',
  shortdashdotdot: 'sysDashDotDot',
  dot: 'dot',
  dash: 'dash',
  longdash: 'lgDash',
  dashdot: 'dashDot',
  longdashdot: 'lgDashDot',
  longdashdotdot: 'lgDashDotDot',
  '1 1': 'sysDot',
  '3 1': 'sysDash',
};
const compoundBy: Readonly<Record<string, string>> = {
  single: 'sng',
  thinthin: 'dbl',
  thinthick: 'thinThick',
  thickthin: 'thickThin',
  thickbetweenthin: 'tri',
};
/**
 * A kind that isn't listed, "none" among them, gives no line end.
 */
const arrowBy: Readonly<Record<string, string>> = {
  block: 'triangle',
  classic: 'stealth',
  diamond: 'diamond',
  oval: 'oval',
  open: 'arrow',
};
/**
 * One table serves width and length, as their words don't clash.
 */
const arrowSize: Readonly<Record<string, string>> = {
  narrow: 'sm',
  short: 'sm',
  medium: 'med',
  wide: 'lg',
  long: 'lg',
};
const capBy: Readonly<Record<string, string>> = { flat: 'flat', square: 'sq', round: 'rnd' };

export function vmlStrokeDetails(stroke: XmlNode | undefined): VmlStroke {
  const value = (name: string) => attr(stroke, name).trim().toLowerCase();
  const dash = dashBy[value('dashstyle')];
  const compound = compoundBy[value('linestyle')];
  const cap = capBy[value('endcap')];
  const join = value('joinstyle');
  // A startarrow of "block" with a startarrowwidth of "wide" gives a headEnd with type triangle
  // and w lg. Without a known length, len is left out, and sizes without a known arrow count for
  // nothing.
  const lineEnd = (side: 'start' | 'end', name: string) => {
    const type = arrowBy[value(`${side}arrow`)];
    if (type === undefined) return [];
    const width = arrowSize[value(`${side}arrowwidth`)];
    const length = arrowSize[value(`${side}arrowlength`)];
    return [element(name, { type, ...(width && { w: width }), ...(length && { len: length }) })];
  };
  // The order of the children is the one DrawingML asks for, so new ones can't just be added at
  // the end.
  return {
    attributes: { ...(compound && { cmpd: compound }), ...(cap && { cap }) },
    children: [
      ...(dash ? [element('prstDash', { val: dash })] : []),
      ...(['round', 'bevel', 'miter'].includes(join) ? [element(join)] : []),
      ...lineEnd('start', 'headEnd'),
      ...lineEnd('end', 'tailEnd'),
    ],
  };
}
