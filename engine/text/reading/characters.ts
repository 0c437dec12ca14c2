// Reads how characters look from run properties, and lays one look over another.
import { attr, attrIfAny, booleanAttr, child, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { themeSlot } from '#drawing/colors/color-text.ts';
import { readColor, readSchemeName } from '#drawing/colors/read-color.ts';
import { readEffects } from '#drawing/effects/read-effects.ts';
import { fillElementOf, readFill } from '#drawing/fills/read-fill.ts';
import { readOutline } from '#drawing/fills/read-outline.ts';
import type { Fill, Outline } from '#drawing/model/paint.ts';
import type { CharacterLook, OwnCharacters, TextGradientFill } from '#drawing/model/text.ts';
import { themeTypeface } from '#drawing/theme/theme-scheme.ts';
import type { TextSurroundings } from './text-surroundings.ts';

/** What an `rPr`, `defRPr` or `endParaRPr` states, and nothing else. */
export function readCharacters(properties: XmlNode | undefined, context: TextSurroundings): CharacterLook {
  // No element states nothing, so whatever lies below shows through unchanged.
  if (properties === undefined) return {};
  const look: Record<string, unknown> = {
    ...readAttributes(properties),
    ...readTypefaces(properties, context),
    ...readTextFill(properties, context),
    ...readTextOutline(child(properties, 'ln'), context),
    ...readTextEffects(properties, context),
    highlightColor: readColor(child(properties, 'highlight'), context.colors),
    underlineColor: readColor(child(child(properties, 'uFill'), 'solidFill'), context.colors),
  };
  // A key that holds undefined would still overwrite the inherited value when `charactersOver`
  // spreads this look, so such keys are removed and "not stated" means "absent".
  for (const key of Object.keys(look)) if (look[key] === undefined) delete look[key];
  return look;
}

function readAttributes(properties: XmlNode): CharacterLook {
  // Sizes, spacing and kerning are stored in hundredths of a point, so `sz="1800"` gives 18. The
  // baseline is in thousandths of a percent: 30000 gives 30, and negative values stay negative.
  const size = numberAttr(properties, 'sz');
  const spacing = numberAttr(properties, 'spc');
  const kerning = numberAttr(properties, 'kern');
  const baseline = numberAttr(properties, 'baseline');
  return {
    ...(size !== undefined && { fontSize: size / 100 }),
    ...defined('bold', booleanAttr(properties, 'b')),
    ...defined('italic', booleanAttr(properties, 'i')),
    ...readUnderline(attrIfAny(properties, 'u')),
    ...readStrike(attrIfAny(properties, 'strike')),
    ...readCaps(attrIfAny(properties, 'cap')),
    ...(baseline !== undefined && { baseline: baseline / 1000 }),
    ...(spacing !== undefined && { letterSpacing: spacing / 100 }),
    ...(kerning !== undefined && { kerningMinPt: kerning / 100, effectiveKerningMinPt: kerning / 100 }),
    ...defined('normalizeHeight', booleanAttr(properties, 'normalizeH')),
    ...defined('lang', attrIfAny(properties, 'lang') || undefined),
    ...defined('altLang', attrIfAny(properties, 'altLang') || undefined),
    ...defined('noProof', booleanAttr(properties, 'noProof')),
  };
}

/**
 * The style is kept only where it says more than on or off: "dbl" gives `underline: true` with
 * style "dbl", "sng" gives `underline: true` alone, and "none" gives false. `charactersOver`
 * relies on the missing style to drop an inherited one.
 */
function readUnderline(underline: string | undefined): CharacterLook {
  if (underline === undefined) return {};
  const plain = underline === 'none' || underline === 'sng';
  return { underline: underline !== 'none', ...(!plain && { underlineStyle: underline }) };
}

/**
 * Both flags are set together, so that any stated value replaces an inherited strike of either
 * sort. "dblStrike" gives false and true, "noStrike" gives false twice.
 */
function readStrike(strike: string | undefined): CharacterLook {
  if (strike === undefined) return {};
  return { strikethrough: strike === 'sngStrike', doubleStrikethrough: strike === 'dblStrike' };
}

/**
 * As with strikes, one value settles both flags: "none" turns off inherited capitals of either
 * sort.
 */
function readCaps(caps: string | undefined): CharacterLook {
  return caps === undefined ? {} : { allCaps: caps === 'all', smallCaps: caps === 'small' };
}

function readTypefaces(properties: XmlNode, { theme }: TextSurroundings): CharacterLook {
  const typeface = (name: string) => attr(child(properties, name), 'typeface');
  const latin = typeface('latin');
  // Names that begin with "+mj" or "+mn" refer to the theme's major or minor font. The kind is
  // kept beside the resolved name, so the link to the theme isn't lost; for a plain name it stays
  // undefined, and `readCharacters` strips it.
  const kind = latin.startsWith('+mj') ? 'major' : latin.startsWith('+mn') ? 'minor' : undefined;
  const resolve = (name: string) => (name === '' ? undefined : themeTypeface(name, theme.fonts));
  const fontName = resolve(latin);
  return {
    ...(fontName && { fontName, themeFontKind: kind, themeFontResolved: kind && fontName }),
    ...defined('eastAsianFontName', resolve(typeface('ea'))),
    ...defined('complexScriptFontName', resolve(typeface('cs'))),
    ...defined('symbolFont', resolve(typeface('sym'))),
  };
}

/**
 * Spread over a lower look, these keys blot out every sort of paint at once; `charactersOver` then
 * deletes those that `own` has not filled again.
 */
const noPaint = {
  color: undefined,
  themeColor: undefined,
  textNoFill: undefined,
  textGradientFill: undefined,
  textPatternFill: undefined,
  textPictureFill: undefined,
};

/**
 * Each painted case but the picture also sets `color`, by which `charactersOver` notices that the
 * look has a paint of its own.
 */
function readTextFill(properties: XmlNode, context: TextSurroundings): CharacterLook {
  const element = fillElementOf(properties);
  const fill = readFill(element, context.colors);
  switch (fill?.type) {
    case 'none':
      return { textNoFill: true };
    case 'solid': {
      const name = readSchemeName(element);
      // The resolved colour and the theme slot are kept side by side; a colour that names no
      // scheme entry gets no `themeColor`.
      return { color: fill.color, ...(name && { themeColor: themeSlot(name) }) };
    }
    case 'gradient':
      // The first stop stands in as the plain colour beside the full gradient.
      return { color: fill.gradientStops![0]!.color, textGradientFill: gradientOf(fill) };
    case 'pattern':
      return {
        color: fill.patternForeground,
        textPatternFill: {
          preset: fill.patternPreset!,
          foreground: fill.patternForeground!,
          background: fill.patternBackground!,
        },
      };
    case 'picture': {
      const { imageRelationshipId, svgRelationshipId } = fill;
      const { imageTileMode, imageTile, imageOpacity, imageRotateWithShape } = fill;
      const { path, pictures } = context;
      // The vector picture is looked up only when the first relationship yields nothing. What is
      // found is spread last, so its fields win over those read from the fill.
      const picture =
        pictures?.embedded(path, imageRelationshipId) ?? pictures?.embedded(path, svgRelationshipId);
      return {
        textPictureFill: {
          rId: imageRelationshipId,
          ...(svgRelationshipId && { svgRelationshipId }),
          imageTileMode,
          imageTile,
          imageOpacity,
          imageRotateWithShape,
          ...picture,
        },
      };
    }
    // Without a fill that is known here nothing is stated, and the paint below stays.
    default:
      return {};
  }
}

/**
 * Fills and outlines both come here; only their gradient fields are read, which is what the cast
 * relies on.
 */
function gradientOf(paint: Fill | Outline): TextGradientFill {
  const fill = paint as Fill;
  return {
    gradientStops: fill.gradientStops ?? [],
    ...defined('gradientAngle', fill.gradientAngle),
    ...defined('gradientPath', fill.gradientPath),
    ...defined('gradientFillToRect', fill.gradientFillToRect),
  };
}

/** How wide a painted line is that has no width: the thinnest that screens show. */
const hairline = 0.75;

function readTextOutline(line: XmlNode | undefined, context: TextSurroundings): CharacterLook {
  if (line === undefined) return {};
  const outline = readOutline(line, context.colors);
  // A line that is explicitly none becomes width 0 rather than an absent key, since an absent one
  // would let an inherited width through.
  if (outline.none) return { textOutlineWidthPt: 0 };
  const isPainted = outline.color !== undefined || outline.gradientStops !== undefined;
  // With a colour or gradient, a width of 0 counts like a missing one and becomes 0.75. Without
  // paint the width stays as read, so a missing one can still be inherited.
  return {
    ...defined('textOutlineColor', outline.color),
    ...defined('textOutlineWidthPt', isPainted ? outline.widthPt || hairline : outline.widthPt),
    ...defined('textOutlineDash', outline.dashStyle),
    ...(outline.gradientStops && { textOutlineGradient: gradientOf(outline) }),
  };
}

function readTextEffects(properties: XmlNode, context: TextSurroundings): CharacterLook {
  const effects = readEffects(properties, context.colors);
  if (effects === undefined) return {};
  const { glow, reflection, softEdgeRadiusPt, innerShadow } = effects;
  // The effects other than the shadow travel as one object, and looks merge only key by key: an
  // own glow over an inherited reflection leaves just the glow. A soft edge radius of 0 is kept.
  const others = {
    ...(glow && { glow }),
    ...(reflection && { reflection }),
    ...(softEdgeRadiusPt !== undefined && { softEdgeRadiusPt }),
    ...(innerShadow && { innerShadow }),
  };
  return {
    textShadow: effects.shadow,
    ...(Object.keys(others).length > 0 && { textEffects: others }),
  };
}

/** One look over another: what `own` states wins, and its paint replaces the other's paint as a whole. */
export function charactersOver<Look extends CharacterLook>(own: Look, below: CharacterLook): Look {
  // A pattern has no test of its own here: it counts through the `color` that `readTextFill` takes
  // from its foreground.
  const painted =
    own.color !== undefined ||
    own.textNoFill !== undefined ||
    own.textGradientFill !== undefined ||
    own.textPictureFill !== undefined;
  // The order matters: `noPaint` must come after `below` to clear its paint, and before `own` so
  // as not to clear the new one. An own `textNoFill` over an inherited colour and gradient thus
  // leaves only `textNoFill`.
  const merged = { ...below, ...(painted && noPaint), ...own } as Record<string, unknown>;
  // A single underline over an inherited "dbl" states no style, so the spread alone would leave it
  // double.
  if (own.underline !== undefined && own.underlineStyle === undefined) delete merged.underlineStyle;
  // A typeface named directly would otherwise keep the theme kind of the font that it replaces.
  if (own.fontName !== undefined && own.themeFontKind === undefined) {
    delete merged.themeFontKind;
    delete merged.themeFontResolved;
  }
  // Besides the leftovers of `noPaint`, this drops keys that `own` holds as undefined; the lower
  // value is gone by then, so they don't inherit.
  for (const key of Object.keys(merged)) if (merged[key] === undefined) delete merged[key];
  return merged as Look;
}

/** Which values a run's own properties state, if any; later inheritance and the writers leave those alone. */
export function ownCharacters(properties: XmlNode | undefined): OwnCharacters | undefined {
  if (properties === undefined) return undefined;
  // Presence counts, not the value: `b="0"` states bold just as `b="1"` does.
  const has = (name: string) => attrIfAny(properties, name) !== undefined;
  const fill = fillElementOf(properties);
  // `color` is flagged for solid and gradient fills only, while `fill` below is flagged for
  // whichever fill element is there, so an explicit absence of fill also counts as stated.
  const paint = fill?.name === 'solidFill' || fill?.name === 'gradFill';
  const own: OwnCharacters = {
    ...(has('sz') && { fontSize: true }),
    ...(child(properties, 'latin') && { fontName: true }),
    ...(has('b') && { bold: true }),
    ...(has('i') && { italic: true }),
    ...(has('u') && { underline: true }),
    ...(has('cap') && { caps: true }),
    ...(has('kern') && { kerning: true }),
    ...(paint && { color: true }),
    ...(fill && { fill: true }),
    ...(child(properties, 'ln') && { outline: true }),
  };
  // Properties that state none of these give the same answer as no properties at all.
  return Object.keys(own).length > 0 ? own : undefined;
}

function defined<Key extends string, Value>(
  key: Key,
  value: Value | undefined,
): { readonly [K in Key]?: Value } {
  // Only undefined yields an empty object, which adds no key when spread; false, 0 and an empty
  // string are kept. This is why the languages are passed with `|| undefined`.
  return (value === undefined ? {} : { [key]: value }) as { readonly [K in Key]?: Value };
}
