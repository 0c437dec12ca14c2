// Reads how paragraphs are set, with their bullets, and lays one style over another.
import {
  attr,
  attrIfAny,
  booleanAttr,
  child,
  children,
  descendants,
  numberAttr,
  type XmlNode,
} from '#core/xml/node.ts';
import { readColor } from '#drawing/colors/read-color.ts';
import { oneOf } from '#drawing/model/attribute-values.ts';
import type { ColorText } from '#drawing/model/paint.ts';
import type { OwnParagraph, ParagraphLook, TabStop, TextAlign } from '#drawing/model/text.ts';
import { symbolText } from '#drawing/text/symbol-characters.ts';
import { emuPerPoint } from '#types/units.ts';
import type { TextSurroundings } from './text-surroundings.ts';

/**
 * Reads DrawingML paragraph properties into a sparse style, where a missing key means that the
 * element said nothing about it. Such styles are laid over one another, the nearer one winning,
 * and only the merged result is flattened into the fields that records carry. Lengths become
 * points on reading. Symbols and pictures of bullets wait until the end, because a bullet's
 * character and its font may come from different levels.
 */
const alignments: Readonly<Record<string, TextAlign>> = {
  l: 'left',
  ctr: 'center',
  r: 'right',
  just: 'justify',
  justLow: 'justifyLow',
  dist: 'distribute',
  thaiDist: 'thaiDistribute',
};

/**
 * Has exactly one of the two keys, and `paragraphLook` and `bulletLook` tell them apart by asking
 * whether `points` is there.
 */
type Spacing = { readonly points: number } | { readonly percent: number };

/**
 * `none` is a statement of its own that hides an inherited bullet, whereas an undefined bullet
 * lets it through. A picture remembers its part, since a relationship id means something only
 * there and the style may be inherited by text in another part.
 */
type Bullet =
  | { readonly kind: 'none' }
  | { readonly kind: 'char'; readonly char: string }
  | { readonly kind: 'number'; readonly scheme: string; readonly startAt?: number }
  | { readonly kind: 'picture'; readonly relationshipId: string; readonly part: string };

/** A paragraph's style in parts that are inherited each as a whole; `text` stands for "as the text has it". */
export interface ParagraphStyle {
  /**
   * The one part that is merged field by field: a paragraph that states only its indent keeps the
   * inherited margin.
   */
  readonly plain?: Pick<
    ParagraphLook,
    | 'align'
    | 'rtl'
    | 'marginLeftPt'
    | 'marginRightPt'
    | 'indentPt'
    | 'defaultTabSizePt'
    | 'tabStops'
    | 'latinLineBreak'
    | 'eastAsianLineBreak'
    | 'hangingPunctuation'
    | 'fontAlign'
  >;
  readonly lineSpacing?: Spacing;
  readonly spaceBefore?: Spacing;
  readonly spaceAfter?: Spacing;
  readonly bullet?: Bullet;
  readonly bulletFont?: string;
  /**
   * `'text'` has to be a value, not an absence, so that it can displace a color inherited from a
   * lower level; `bulletLook` then leaves the color out.
   */
  readonly bulletColor?: ColorText | 'text';
  readonly bulletSize?: Spacing | 'text';
}

/** What a `pPr` or a level of a list style states, and nothing else. */
export function readParagraph(properties: XmlNode | undefined, context: TextSurroundings): ParagraphStyle {
  if (properties === undefined) return {};
  const style: Record<string, unknown> = {
    plain: readPlain(properties),
    lineSpacing: readSpacing(child(properties, 'lnSpc')),
    spaceBefore: readSpacing(child(properties, 'spcBef')),
    spaceAfter: readSpacing(child(properties, 'spcAft')),
    bullet: readBullet(properties, context),
    bulletFont: child(properties, 'buFontTx') ? 'text' : attrIfAny(child(properties, 'buFont'), 'typeface'),
    bulletColor: child(properties, 'buClrTx')
      ? 'text'
      : readColor(child(properties, 'buClr'), context.colors),
    bulletSize: readBulletSize(properties),
  };
  // A key left with undefined would still overwrite the inherited value when `paragraphOver`
  // spreads this style, so unstated keys must go.
  for (const key of Object.keys(style)) if (style[key] === undefined) delete style[key];
  return style;
}

function readPlain(properties: XmlNode): ParagraphStyle['plain'] {
  // Keeps "not stated" apart from zero: `marL="0"` gives 0 and overrides an inherited margin,
  // while a missing one is inherited. 342900 EMU, at 12700 to the point, become 27.
  const points = (name: string) => {
    const emu = numberAttr(properties, name);
    return emu === undefined ? undefined : emu / emuPerPoint;
  };
  // A default tab of zero or less counts as not stated, so the inherited size stays in force.
  const tabSize = points('defTabSz');
  // A value that the table doesn't know is still a statement: it reads as left and hides the
  // inherited alignment.
  const align = attrIfAny(properties, 'algn');
  // An empty `tabLst` gives an empty list, which replaces the inherited tab stops instead of
  // keeping them.
  const tabs = child(properties, 'tabLst');
  const plain: Record<string, unknown> = {
    align: align === undefined ? undefined : (alignments[align] ?? 'left'),
    rtl: booleanAttr(properties, 'rtl'),
    marginLeftPt: points('marL'),
    marginRightPt: points('marR'),
    indentPt: points('indent'),
    defaultTabSizePt: tabSize !== undefined && tabSize > 0 ? tabSize : undefined,
    tabStops: tabs && readTabStops(tabs),
    latinLineBreak: booleanAttr(properties, 'latinLnBrk'),
    eastAsianLineBreak: booleanAttr(properties, 'eaLnBrk'),
    hangingPunctuation: booleanAttr(properties, 'hangingPunct'),
    fontAlign: oneOf(attrIfAny(properties, 'fontAlgn'), ['auto', 't', 'ctr', 'base', 'b']),
  };
  for (const key of Object.keys(plain)) if (plain[key] === undefined) delete plain[key];
  return Object.keys(plain).length > 0 ? plain : undefined;
}

/**
 * A stop without a position, or with a negative one, lands at 0; an alignment that isn't known
 * becomes `l`.
 */
function readTabStops(list: XmlNode): TabStop[] {
  return children(list, 'tab').map(tab => ({
    positionPt: Math.max(0, numberAttr(tab, 'pos', 0) / emuPerPoint),
    align: oneOf(attrIfAny(tab, 'algn'), ['l', 'ctr', 'r', 'dec']) ?? 'l',
  }));
}

/**
 * Points are stored in hundredths, so 1200 reads as 12, and they win over a percentage if both
 * stand there. A spacing of 0 is kept as an object, so it can override an inherited one.
 */
function readSpacing(spacing: XmlNode | undefined): Spacing | undefined {
  const points = numberAttr(child(spacing, 'spcPts'), 'val');
  if (points !== undefined) return { points: points / 100 };
  const percent = percentOf(child(spacing, 'spcPct'));
  return percent === undefined ? undefined : { percent };
}

/** Files count in thousandths of a percent, or write the percent sign. */
function percentOf(node: XmlNode | undefined): number | undefined {
  const text = attrIfAny(node, 'val');
  // `parseFloat` stops at the sign, so `90%` and `90000` both come out as 90.
  if (text?.endsWith('%')) return Number.parseFloat(text);
  const value = numberAttr(node, 'val');
  return value === undefined ? undefined : value / 1000;
}

/**
 * The first kind found wins, in the order none, character, number, picture. Undefined means that
 * nothing was stated and the bullet is inherited.
 */
function readBullet(properties: XmlNode, context: TextSurroundings): Bullet | undefined {
  if (child(properties, 'buNone')) return { kind: 'none' };
  const char = attr(child(properties, 'buChar'), 'char');
  if (char !== '') return { kind: 'char', char };
  const number = child(properties, 'buAutoNum');
  if (number !== undefined) {
    // Left out when absent, so that the record doesn't claim a start that the file never gave.
    const startAt = numberAttr(number, 'startAt');
    const scheme = attr(number, 'type', 'arabicPeriod');
    return { kind: 'number', scheme, ...(startAt !== undefined && { startAt }) };
  }
  const blip = child(child(properties, 'buBlip'), 'blip');
  // A drawing may have no picture that stands for it.
  const picture = attrIfAny(blip, 'embed') ?? attrIfAny(descendants(blip, 'svgBlip')[0], 'embed');
  if (picture !== undefined) return { kind: 'picture', relationshipId: picture, part: context.path };
  // A `buChar` without a character shows no bullet, but still hides the inherited one.
  return child(properties, 'buChar') && { kind: 'none' };
}

/**
 * Points win over a percentage, and both over `buSzTx`. The latter yields `'text'`, which
 * displaces an inherited size and is dropped again in `bulletLook`.
 */
function readBulletSize(properties: XmlNode): ParagraphStyle['bulletSize'] {
  const points = numberAttr(child(properties, 'buSzPts'), 'val');
  if (points !== undefined) return { points: points / 100 };
  const percent = percentOf(child(properties, 'buSzPct'));
  if (percent !== undefined) return { percent };
  return child(properties, 'buSzTx') && 'text';
}

/** One style over another: what `own` states wins. */
export function paragraphOver(own: ParagraphStyle, below: ParagraphStyle): ParagraphStyle {
  const plain = own.plain && below.plain ? { ...below.plain, ...own.plain } : (own.plain ?? below.plain);
  // The merged `plain` must come last, as `...own` has just put its own incomplete one there. With
  // a margin of 27 below and an indent of -27 in `own`, the result holds both.
  return { ...below, ...own, ...(plain && { plain }) };
}

/** The style as records carry it, with pictures of bullets looked up and their symbols in Unicode. */
export function paragraphLook(style: ParagraphStyle, context: TextSurroundings): ParagraphLook {
  // Each spacing ends up in one of two fields, for points or for percent. The tests look at the
  // object and not its number, so a spacing of 0 is still written.
  const { lineSpacing, spaceBefore, spaceAfter } = style;
  return {
    ...style.plain,
    ...(lineSpacing &&
      ('points' in lineSpacing
        ? { lineSpacingPt: lineSpacing.points }
        : { lineSpacingPct: lineSpacing.percent })),
    ...(spaceBefore &&
      ('points' in spaceBefore
        ? { spaceBeforePt: spaceBefore.points }
        : { spaceBeforePct: spaceBefore.percent })),
    ...(spaceAfter &&
      ('points' in spaceAfter ? { spaceAfterPt: spaceAfter.points } : { spaceAfterPct: spaceAfter.percent })),
    ...bulletLook(style, context),
  };
}

function bulletLook(style: ParagraphStyle, context: TextSurroundings): ParagraphLook {
  const { bullet, bulletColor, bulletSize } = style;
  // Without a visible bullet, its font, color and size are dropped too, even if they were stated.
  if (bullet === undefined || bullet.kind === 'none') return {};
  const font = style.bulletFont === 'text' ? undefined : style.bulletFont;
  const shared: ParagraphLook = {
    ...(font && { bulletFont: font }),
    ...(bulletColor && bulletColor !== 'text' && { bulletColor }),
    ...(bulletSize &&
      bulletSize !== 'text' &&
      ('points' in bulletSize ? { bulletSizePt: bulletSize.points } : { bulletSizePct: bulletSize.percent })),
  };
  switch (bullet.kind) {
    case 'char': {
      // Undefined if there is no font, and empty if the font's name is; in both cases the
      // character stays as the file has it.
      const plain = font && symbolText(bullet.char, font);
      if (plain === undefined || plain === '') return { ...shared, bulletChar: bullet.char };
      // The character is now Unicode, so the symbol font goes: its name would no longer fit the
      // character.
      const { bulletFont: _, ...withoutFont } = shared;
      return { ...withoutFont, bulletChar: plain };
    }
    case 'number':
      return {
        ...shared,
        bulletNumberingFormat: bullet.scheme,
        ...(bullet.startAt !== undefined && { bulletNumberingStartAt: bullet.startAt }),
      };
    case 'picture': {
      const picture = context.pictures?.embedded(bullet.part, bullet.relationshipId);
      // The size is asked for only when the picture was found, and the height is checked before
      // dividing: 20 by 10 gives an aspect of 2. Without a picture the record still carries the
      // relationship id.
      const size = picture && context.pictures?.shownSize(bullet.part, bullet.relationshipId);
      return {
        ...shared,
        ...(size && size.height > 0 && { bulletImageAspect: size.width / size.height }),
        bulletImageRId: bullet.relationshipId,
        ...(picture && {
          bulletImageData: picture.imageData,
          bulletImageContentType: picture.imageContentType,
        }),
      };
    }
  }
}

/** Which values a paragraph's own properties state. */
export const ownParagraph = ({ plain, bullet, ...own }: ParagraphStyle): OwnParagraph => ({
  ...(plain?.align && { align: true }),
  ...(plain?.marginLeftPt !== undefined && { marginLeft: true }),
  ...(plain?.indentPt !== undefined && { indent: true }),
  ...(bullet && { bullet: true }),
  ...(own.lineSpacing && { lineSpacing: true }),
  ...(own.spaceBefore && { spaceBefore: true }),
  ...(own.spaceAfter && { spaceAfter: true }),
});
