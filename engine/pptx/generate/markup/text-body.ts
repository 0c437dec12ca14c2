// The text of a shape or cell, and how it lies in its box.
import { elementXml, flag, named, names } from './element.ts';
import { pointsToEmu } from './lengths.ts';
import { type Paragraph, paragraphXml } from './paragraphs.ts';

/** Points. */
export type Margin =
  | number
  | { readonly left?: number; readonly top?: number; readonly right?: number; readonly bottom?: number };

export interface BodyStyle {
  /** A placeholder takes everything from its layout. */
  readonly inherit?: boolean;
  readonly margin?: Margin;
  readonly wrap?: boolean;
  readonly vertical?: string;
  readonly anchor?: string;
  readonly anchorCtr?: boolean;
  readonly columns?: number;
  readonly autoFit?: string;
}

export interface TextSpec {
  readonly paragraphs: readonly Paragraph[];
  readonly body?: BodyStyle;
}

/**
 * 7.2 points at the left and right, 3.6 at the top and bottom.
 */
const usualInsets = { l: 91_440, t: 45_720, r: 91_440, b: 45_720 };

/** The distances between a box and its text, in EMU. */
function resolveInsets(margin?: Margin): Readonly<Record<'l' | 't' | 'r' | 'b', number>> {
  if (margin === undefined) return usualInsets;
  const sides =
    typeof margin === 'object' ? margin : { left: margin, top: margin, right: margin, bottom: margin };
  // Only a missing side falls back to the usual inset; 0 is kept as a real distance. A margin of {
  // left: 0 } thus gives 0 at the left and the usual insets elsewhere.
  const side = (points: number | undefined, usual: number) =>
    points === undefined ? usual : pointsToEmu(points);
  return {
    l: side(sides.left, usualInsets.l),
    t: side(sides.top, usualInsets.t),
    r: side(sides.right, usualInsets.r),
    b: side(sides.bottom, usualInsets.b),
  };
}

/**
 * `middle` and `center` mean the same. Table cells look their own `anchor` up here too.
 */
export const anchors = { top: 't', middle: 'ctr', center: 'ctr', bottom: 'b' };
const directions = names('horz', 'vert', 'vert270', 'wordArtVert', 'eaVert', 'mongolianVert');
const fits = { none: 'a:noAutofit', shrink: 'a:normAutofit', resize: 'a:spAutoFit' };

export function bodyPrXml(style: BodyStyle = {}): string {
  // The empty element comes before all else, so the other fields of the style have no effect
  // together with `inherit`.
  if (style.inherit) return elementXml('a:bodyPr');
  const { l, t, r, b } = resolveInsets(style.margin);
  const vertical = named(directions, style.vertical, 'text direction');
  // Wrapping is on unless `wrap` is exactly false. Horizontal text and a column count of 1 or less
  // are the defaults of the format, so they become undefined instead of being spelled out. Without
  // `autoFit` the body says `a:noAutofit`.
  return elementXml(
    'a:bodyPr',
    {
      wrap: style.wrap === false ? 'none' : 'square',
      lIns: l,
      tIns: t,
      rIns: r,
      bIns: b,
      vert: vertical === 'horz' ? undefined : vertical,
      anchor: named(anchors, style.anchor, 'place of text'),
      anchorCtr: flag(style.anchorCtr ?? false),
      numCol: (style.columns ?? 1) > 1 ? style.columns : undefined,
    },
    elementXml(named(fits, style.autoFit ?? 'none', 'fit of text')!),
  );
}

/** `tag` is `a:txBody` in cells. A body holds one paragraph at least. */
export function buildTextBody(
  paragraphs: readonly Paragraph[],
  body?: BodyStyle,
  tag: 'p:txBody' | 'a:txBody' = 'p:txBody',
): string {
  // The schema demands an `a:p` in every text body, so an empty list, as from a merged table cell,
  // becomes one paragraph without runs.
  const written = paragraphs.length > 0 ? paragraphs : [{ runs: [] }];
  return elementXml(tag, {}, bodyPrXml(body), elementXml('a:lstStyle'), ...written.map(paragraphXml));
}
