// Colors, fills, lines and effects of new slides: records in percent and points, handed to the writers of all documents.
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { hexOf } from '#drawing/colors/color-spaces.ts';
import { parseCssColor } from '#drawing/colors/color-text.ts';
import { presetColor } from '#drawing/colors/preset-colors.ts';
import { evenShadow } from '#drawing/effects/even-shadow.ts';
import type { Fill, LineEnd } from '#drawing/model/paint.ts';
import { makeColorElement, normalizeSchemeRef } from '#drawing/write/color.ts';
import { writeEffects } from '#drawing/write/effects.ts';
import { fillElement } from '#drawing/write/fill.ts';
import { outlineElement } from '#drawing/write/outline.ts';
import { named, names } from './element.ts';
import { degreesOf, percentOf, pointsOf } from './lengths.ts';

/**
 * `hex` is six upper-case digits without `#`, ready for a `val` attribute; `colorText` puts the
 * `#` back.
 */
export type ResolvedColor =
  { readonly kind: 'scheme'; readonly value: string } | { readonly kind: 'srgb'; readonly hex: string };

/** In percent, as all shares of these records. */
export interface ColorMods {
  /** 0 is opaque, 100 can't be seen. */
  readonly transparency?: number;
  /**
   * This and the next four are multiplied by 1000 and rounded without being limited, so 75 is
   * written as 75000 and values above 100 pass.
   */
  readonly lumMod?: number;
  readonly lumOff?: number;
  readonly satMod?: number;
  readonly shade?: number;
  readonly tint?: number;
}

/**
 * The match is exact, capitals included. A name that isn't here is still tried as a color's name
 * or digits before it is refused.
 */
const schemeColors = new Set(
  'bg1 tx1 bg2 tx2 dk1 lt1 dk2 lt2 accent1 accent2 accent3 accent4 accent5 accent6 hlink folHlink phClr'.split(
    ' ',
  ),
);

/** `scheme:accent1` or `accent1`, a color's name, or six hexadecimal digits with or without `#`. Fails on any other. */
export function resolveColor(text: string): ResolvedColor {
  // Records may come from callers that no compiler has checked; without this a missing color would
  // fail in `trim` with a message that doesn't help them.
  if (typeof text !== 'string') throw new Error('A color is missing: give one such as accent1 or 1F4E79.');
  const color = text.trim();
  // Only a slot with a prefix goes through `normalizeSchemeRef`; a bare `accent1` is looked up as
  // it stands. An unknown slot such as `scheme:blurple` falls through to the color parser and is
  // refused there, with the text as it was given.
  const said = /^(?:scheme|theme):([\w-]+)$/.exec(color)?.[1];
  const slot = said === undefined ? color : normalizeSchemeRef(said);
  // Other programs refuse a file with a slot that there isn't.
  if (schemeColors.has(slot)) return { kind: 'scheme', value: slot };
  // Three digits are doubled, so `#abc` and `abc` both become `#aabbcc`; any other text stays as
  // it is. These digits count only when `presetColor` doesn't know the text.
  const digits = color.replace(/^#?([\da-f])([\da-f])([\da-f])$/i, '#$1$1$2$2$3$3');
  const plain = parseCssColor(presetColor(color) ?? digits);
  if (plain === undefined)
    throw new Error(
      `“${text}” is no color: use one of the theme such as accent1, or six digits such as 1F4E79.`,
    );
  return { kind: 'srgb', hex: hexOf(plain.rgb).slice(1).toUpperCase() };
}

/** The opacity that belongs to a transparency, in the thousandths of a percent that files count in. */
export const transparencyToAlpha = (transparency: number): number =>
  Math.round((100 - Math.min(100, Math.max(0, percentOf(transparency)))) * 1000);

/** A color as the writers of all documents take it. */
function colorText(color: string, { transparency, ...mods }: ColorMods = {}): string {
  // Gives texts such as `theme:accent2|alpha=75000` for a transparency of 25. Resolving comes
  // first, so a wrong color fails here and never reaches the writers.
  const resolved = resolveColor(color);
  const base = resolved.kind === 'scheme' ? `theme:${resolved.value}` : `#${resolved.hex}`;
  // Callers pass whole fill, stop and line records as `mods`, so this list also keeps fields such
  // as `type` or `pos` out of the text. It fixes the order as well, which matters because color
  // changes are applied one after another.
  const order = ['lumMod', 'lumOff', 'satMod', 'shade', 'tint'] as const;
  const steps = order.flatMap(name =>
    mods[name] === undefined ? [] : `|${name}=${Math.round(mods[name] * 1000)}`,
  );
  // A transparency of 0 still writes `alpha=100000`; only a missing one writes nothing.
  const alpha = transparency === undefined ? '' : `|alpha=${transparencyToAlpha(transparency)}`;
  return base + alpha + steps.join('');
}

export const colorXml = (color: string, mods?: ColorMods): string =>
  serialize(makeColorElement(colorText(color, mods)));

/**
 * `type` picks the branch in `asFill`, so a new kind of fill needs a case there too.
 */
export type DrawingFillSpec =
  | { readonly type: 'none' }
  | { readonly type: 'solid'; readonly color: string; readonly transparency?: number }
  | {
      readonly type: 'gradient';
      /** `pos` in percent. */
      readonly stops: readonly {
        /**
         * Stops may come in any order, since `asFill` sorts them.
         */
        readonly pos: number;
        readonly color: string;
        readonly transparency?: number;
      }[];
      /**
       * Anything but `radial` is linear, and only a linear gradient reads `angle`.
       */
      readonly variant?: 'linear' | 'radial';
      /** Degrees; from top to bottom when there is none. */
      readonly angle?: number;
    }
  | {
      readonly type: 'image';
      /**
       * The id is written as given; the relationship itself has to be made elsewhere.
       */
      readonly blipRid: string;
      readonly transparency?: number;
      readonly mode?: 'stretch' | 'tile';
    }
  | {
      readonly type: 'pattern';
      readonly preset: string;
      readonly fgColor: string;
      readonly bgColor: string;
    };

const patterns = names(
  ...'pct5 pct10 pct20 pct25 pct30 pct40 pct50 pct60 pct70 pct75 pct80 pct90 horz vert ltHorz ltVert dkHorz dkVert narHorz narVert dashHorz dashVert cross dnDiag upDiag ltDnDiag ltUpDiag dkDnDiag dkUpDiag wdDnDiag wdUpDiag dashDnDiag dashUpDiag diagCross smCheck lgCheck smGrid lgGrid dotGrid smConfetti lgConfetti horzBrick diagBrick solidDmnd openDmnd dotDmnd plaid sphere weave divot shingle wave trellis zigZag'.split(
    ' ',
  ),
);

/** A fill's element; nothing without a record. */
export function fillXml(spec: DrawingFillSpec | undefined): string {
  // No record gives no markup, which leaves the fill to the shape's style, while `none` writes an
  // element that says there is no fill.
  const fill = spec && asFill(spec);
  return fill ? serialize(fillElement(fill)) : '';
}

function asFill(spec: DrawingFillSpec): Fill | undefined {
  switch (spec.type) {
    case 'none':
      return { type: 'none' };
    case 'solid':
      return { type: 'solid', color: colorText(spec.color, spec) };
    case 'gradient':
      // Stops at 120, 20 and 50 end up in the file as 20000, 50000 and 100000. Sorting makes a new
      // array, so the caller's record stays as it was, and stops at the same position keep their
      // order. Without an angle 90 degrees are written, as 5400000 sixty-thousandths.
      return {
        type: 'gradient',
        gradientStops: spec.stops
          .map(stop => ({ ...stop, pos: percentOf(stop.pos) }))
          .toSorted((one, other) => one.pos - other.pos)
          .map(stop => ({ position: stop.pos / 100, color: colorText(stop.color, stop) })),
        ...(spec.variant === 'radial'
          ? { gradientPath: 'circle' }
          : { gradientAngle: degreesOf(spec.angle ?? 90) }),
      };
    case 'image':
      // The writer wants opacity as a share, so a transparency of 25 becomes 0.75 and a missing
      // one becomes 1.
      return {
        type: 'picture',
        imageRelationshipId: spec.blipRid,
        imageOpacity: 1 - percentOf(spec.transparency ?? 0) / 100,
        ...(spec.mode === 'tile' && { imageTileMode: 'tile' }),
      };
    case 'pattern':
      return {
        type: 'pattern',
        patternPreset: named(patterns, spec.preset, 'pattern')!,
        patternForeground: colorText(spec.fgColor),
        patternBackground: colorText(spec.bgColor),
      };
    default:
      return undefined;
  }
}

export interface ArrowSpec {
  readonly type: string;
  /**
   * `sm`, `med` or `lg`, for width and length alike; `med` when missing.
   */
  readonly size?: string;
}

/**
 * An empty record still writes a line element, which takes the rest from its style. `none`
 * outweighs all other fields.
 */
export interface LineSpec {
  readonly none?: boolean;
  readonly widthPt?: number;
  readonly cap?: string;
  readonly compound?: string;
  readonly dash?: string;
  readonly color?: string;
  readonly transparency?: number;
  readonly beginArrow?: ArrowSpec;
  readonly endArrow?: ArrowSpec;
}

/**
 * Takes both plain words and the values of the file format, so records may use either.
 */
const caps = { round: 'rnd', square: 'sq', flat: 'flat', rnd: 'rnd', sq: 'sq' } as const;
const compounds = names('sng', 'dbl', 'thickThin', 'thinThick', 'tri');
const dashes = {
  ...names('solid', 'dot', 'dash', 'lgDash', 'dashDot', 'lgDashDot', 'lgDashDotDot'),
  ...names('sysDash', 'sysDot', 'sysDashDot', 'sysDashDotDot'),
};
const arrows = names('none', 'triangle', 'stealth', 'diamond', 'oval', 'arrow');
const sizes = names('sm', 'med', 'lg');

/** A line's element under the name that it has where it stands; a line without a color takes its style's. */
export function lineXml(spec: LineSpec | undefined, name = 'a:ln'): string {
  if (spec === undefined) return '';
  // Returns before other fields are read, so an unknown dash beside `none` isn't reported.
  if (spec.none) return serialize(create(name, {}, [create('a:noFill')]));
  const end = (arrow: ArrowSpec | undefined): LineEnd | undefined => {
    if (!arrow) return undefined;
    const size = named(sizes, arrow.size ?? 'med', 'size of arrows')!;
    return { type: named(arrows, arrow.type, 'arrow')!, w: size, len: size };
  };
  // Fields that are missing stay undefined and write nothing, but the alignment is always set, so
  // `{}` gives `<a:ln algn="ctr"/>`. A transparency without a color has no effect, because it is
  // part of the color's text.
  const line = outlineElement(
    {
      widthPt: spec.widthPt === undefined ? undefined : pointsOf(spec.widthPt),
      lineCap: named(caps, spec.cap, 'line cap'),
      compound: named(compounds, spec.compound, 'compound line'),
      alignment: 'ctr',
      color: spec.color === undefined ? undefined : colorText(spec.color, spec),
      dashStyle: named(dashes, spec.dash, 'dash'),
      headEnd: end(spec.beginArrow),
      tailEnd: end(spec.endArrow),
    },
    undefined,
    name,
  );
  return serialize(line);
}

export interface ShadowSpec {
  /**
   * A missing type counts as outer.
   */
  readonly type?: 'outer' | 'inner';
  /** Points, as the offset. */
  readonly blur?: number;
  readonly offset?: number;
  readonly angle?: number;
  readonly color?: string;
  /** From 0 to 1. */
  readonly opacity?: number;
}

export interface EffectSpec {
  readonly glow?: { readonly radius: number; readonly color: string };
  readonly shadow?: ShadowSpec;
  /** Points. */
  readonly softEdge?: number;
}

/** An effect list; nothing when no effect is set. */
export function effectListXml(spec: EffectSpec | undefined): string {
  const { glow, shadow, softEdge } = spec ?? {};
  // The effect writer works on shape properties, so it gets an empty element to fill, of which
  // only the effect list is kept.
  const properties = create('p:spPr');
  // One record holds one shadow, inner or outer, never both. Only the outer one gets `cast`, and
  // what `thrown` returns goes over it.
  writeEffects(properties, {
    ...(glow && { glow: { radiusPt: pointsOf(glow.radius), color: colorText(glow.color), opacity: 1 } }),
    ...(shadow?.type === 'inner' && { innerShadow: { kind: 'innerShadow', ...thrown(shadow) } }),
    ...(shadow && shadow.type !== 'inner' && { shadow: { ...cast, ...thrown(shadow) } }),
    ...(softEdge !== undefined && { softEdgeRadiusPt: pointsOf(softEdge) }),
  });
  const list = first(properties, 'effectLst');
  return list ? serialize(list) : '';
}

/** How an outer shadow falls. */
const cast = { ...evenShadow, alignment: 'b' } as const;

/**
 * The defaults give an outer shadow with a blur of 50800 EMU, a distance of 38100, a direction of
 * 2700000 and an alpha of 40000. An opacity that arrives as text is read as percent, a number as a
 * share of 1.
 */
const thrown = ({ blur = 4, offset = 3, angle = 45, color = '000000', opacity = 0.4 }: ShadowSpec) => ({
  blurPt: pointsOf(blur),
  distPt: pointsOf(offset),
  dirDeg: degreesOf(angle),
  color: colorText(color),
  opacity: typeof opacity === 'string' ? percentOf(opacity) / 100 : opacity,
});
