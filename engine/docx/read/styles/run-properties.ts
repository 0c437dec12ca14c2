// Run properties (`w:rPr`) applied to a font.
import { attrIfAny, child, type XmlNode } from '#core/xml/node.ts';
import type { WordFont } from '#docx/read/fonts/word-font.ts';
import { hexColor, isOn, lengthIn, twips } from '#docx/read/markup.ts';
import { shadingColor, shadingPattern } from '#docx/read/runs/shading.ts';
import { textEffects } from '#docx/read/runs/text-effects.ts';
import { wordThemeColor } from '#docx/read/runs/theme-colors.ts';
import { runTypography } from '#docx/read/runs/typography.ts';
import { runBorder, runUnderline } from '#docx/read/runs/underline-and-border.ts';
import { scriptOfLanguage } from '#drawing/text/language-script.ts';
import type { WordTheme } from './theme.ts';

/**
 * Lays the `rPr` children of a run or style over a font record and gives back a new record. The
 * children go one by one through a table of setters keyed by element name, which write to a draft
 * copy; typography and text effects are then read from the properties as a whole. Style chains are
 * folded through the same path, the most basic first, and afterwards the toggle switches are
 * settled against the font that lay below the chain. Theme colors and faces are looked up on the
 * way.
 */
type Draft = { -readonly [key in keyof WordFont]: WordFont[key] };
type Setter = (font: Draft, node: XmlNode, theme: WordTheme) => void;

/** Switches that turn back when a paragraph style and a character style both set them. */
const TOGGLES = [
  'bold',
  'italic',
  'caps',
  'smallCaps',
  'hidden',
  'strike',
  'hollow',
  'legacyShadow',
  'complexBold',
  'complexItalic',
] as const satisfies readonly (keyof WordFont)[];

/**
 * Keyed by element name. Children are applied in the order they stand, so where two write the same
 * field, the later one decides.
 */
const SETTERS: Readonly<Record<string, Setter>> = {
  rFonts: setFaces,
  b: (font, node) => void (font.bold = isOn(node)),
  i: (font, node) => void (font.italic = isOn(node)),
  bCs: (font, node) => void (font.complexBold = isOn(node)),
  iCs: (font, node) => void (font.complexItalic = isOn(node)),
  caps: (font, node) => void (font.caps = isOn(node)),
  smallCaps: (font, node) => void (font.smallCaps = isOn(node)),
  strike: (font, node) => void (font.strike = isOn(node)),
  dstrike: (font, node) => void (font.doubleStrike = isOn(node)),
  outline: (font, node) => void (font.hollow = isOn(node)),
  shadow: setShadow,
  // `emboss` and `imprint` share one field, since a font holds one such effect at a time.
  emboss: (font, node) => void (font.legacyEffect = isOn(node) ? 'emboss' : undefined),
  imprint: (font, node) => void (font.legacyEffect = isOn(node) ? 'imprint' : undefined),
  vanish: (font, node) => void (font.hidden = isOn(node)),
  rtl: (font, node) => void (font.rtl = isOn(node)),
  cs: (font, node) => void (font.isComplex = isOn(node)),
  color: setColor,
  spacing: (font, node) => void (font.letterSpacing = twips(node, 'val') ?? font.letterSpacing),
  w: (font, node) => {
    const percent = Number.parseFloat(attrIfAny(node, 'val') ?? '');
    // A `val` of 150 gives 1.5. A missing or unreadable value parses to NaN, which fails both
    // comparisons, so the inherited scale stays.
    if (percent >= 1 && percent <= 600) font.scaleX = percent / 100;
  },
  kern: (font, node) => void (font.kerningThreshold = halfPoints(node) ?? font.kerningThreshold),
  position: (font, node) => void (font.position = halfPoints(node) ?? font.position),
  sz: (font, node) => void (font.size = sizeOf(node) ?? font.size),
  szCs: (font, node) => void (font.complexSize = sizeOf(node) ?? font.complexSize),
  highlight: (font, node) => {
    const name = attrIfAny(node, 'val');
    // Unlike the lengths above, `none` has to clear an inherited highlight and not keep it.
    font.highlight = name === 'none' ? undefined : name;
  },
  u: (font, node, theme) => void Object.assign(font, runUnderline(node, theme)),
  bdr: (font, node) => void (font.border = runBorder(node)),
  shd: (font, node, theme) => {
    font.shading = shadingColor(themedShading(node, theme));
    font.shadingPattern = shadingPattern(themedShading(node, theme));
  },
  vertAlign: (font, node) => {
    const value = attrIfAny(node, 'val');
    // Any other value resets to the baseline, so a run can undo a style's superscript.
    font.verticalAlign = value === 'superscript' || value === 'subscript' ? value : 'baseline';
  },
  noProof: (font, node) => void (font.noProof = isOn(node)),
  lang: (font, node) => {
    // `||` also passes over an empty attribute, and each of the three languages is inherited on
    // its own.
    font.language = attrIfAny(node, 'val') || font.language;
    font.eastAsiaLanguage = attrIfAny(node, 'eastAsia') || font.eastAsiaLanguage;
    font.bidiLanguage = attrIfAny(node, 'bidi') || font.bidiLanguage;
  },
};

const halfPoints = (node: XmlNode) => lengthIn(attrIfAny(node, 'val'), 2);

function sizeOf(node: XmlNode): number | undefined {
  const size = halfPoints(node);
  // Zero, negative and oversized values count as absent, so the setters keep the inherited size.
  return size !== undefined && size > 0 && size <= 1638 ? size : undefined;
}

/** The font with a run's own properties over it. Absent properties keep the font's. */
export function applyRunProperties(font: WordFont, props: XmlNode | undefined, theme: WordTheme): WordFont {
  // Returns the very same record: applyStyleProperties compares by identity, and StyleResolver
  // keys its caches by font object.
  if (props === undefined || props.children.length === 0) return font;
  const draft: Draft = { ...font };
  for (const node of props.children) {
    // The own-property test keeps an element named like an Object.prototype member, such as
    // `constructor`, from being called as a setter.
    if (Object.hasOwn(SETTERS, node.name)) SETTERS[node.name]!(draft, node, theme);
  }
  const typography = runTypography(props, font.typography ?? {});
  // An empty record is not stored, so a font without typography stays equal to one that never had
  // the field.
  if (typography !== font.typography && Object.keys(typography).length > 0) draft.typography = typography;
  // Comes after the setters, so a field that the effects return wins over what a setter wrote.
  Object.assign(draft, textEffects(props, theme));
  return withoutAbsent(draft);
}

/**
 * The font with the properties of a chain of styles over it, the most basic style first. Where the font already has
 * a switch that the chain turns on too, the text shows neither.
 */
export function applyStyleProperties(
  font: WordFont,
  chain: readonly (XmlNode | undefined)[],
  theme: WordTheme,
  defaults: WordFont = font,
): WordFont {
  const styled = chain.reduce<WordFont>((each, props) => applyRunProperties(each, props, theme), font);
  // No style in the chain had any properties, so there is no switch to settle.
  if (styled === font) return font;
  const draft: Draft = { ...styled };
  for (const name of TOGGLES) {
    // Only switches that the lower font has on beyond the document's defaults can turn back. With
    // `defaults` left out it is the font itself, so every switch is skipped and the folded result
    // stands.
    if (!font[name] || defaults[name]) continue;
    const own = chain.findLast(props => child(props, TOGGLE_ELEMENTS[name]));
    // The last style that names the element decides. Over a bold font, `b` switched on gives
    // false, while `b` switched off, or no `b` at all, gives true: a style's "off" does not remove
    // the bold from below.
    draft[name] = !(own && isOn(child(own, TOGGLE_ELEMENTS[name])));
  }
  return draft;
}

/**
 * Leads from a field back to its element, because the folded font no longer tells whether the
 * chain or the lower font set it. The key type demands an entry for each toggle.
 */
const TOGGLE_ELEMENTS: Readonly<Record<(typeof TOGGLES)[number], string>> = {
  bold: 'b',
  italic: 'i',
  caps: 'caps',
  smallCaps: 'smallCaps',
  hidden: 'vanish',
  strike: 'strike',
  hollow: 'outline',
  legacyShadow: 'shadow',
  complexBold: 'bCs',
  complexItalic: 'iCs',
};

/** Fields that were taken back are left out, so that records with the same look are equal. */
function withoutAbsent(draft: Draft): WordFont {
  // Deletes in place, so the draft must be the caller's own copy and not a shared font.
  for (const name in draft) if (draft[name as keyof Draft] === undefined) delete draft[name as keyof Draft];
  return draft;
}

function setShadow(font: Draft, node: XmlNode): void {
  // The newer text shadow has the same name and says where it falls.
  if (attrIfAny(node, 'blurRad') === undefined) font.legacyShadow = isOn(node);
}

function setColor(font: Draft, node: XmlNode, theme: WordTheme): void {
  const value = attrIfAny(node, 'val');
  const themed = wordThemeColor(node, theme);
  // A theme color wins even when the saved value is `auto`.
  if (value?.toLowerCase() === 'auto' && themed === undefined) {
    font.color = '#000000';
    font.automaticColor = true;
  } else {
    font.color = themed ?? hexColor(value?.toLowerCase(), font.color);
    // Clears an inherited mark, or an explicit color would still pass for automatic.
    font.automaticColor = undefined;
  }
  // A plain color replaces an inherited gradient.
  font.gradientFill = undefined;
}

/** A shading with its theme colors put in place of the ones that were saved for them. */
export function themedShading(node: XmlNode, theme: WordTheme): XmlNode {
  const fill = themedFill(node, theme, 'themeFill', 'themeFillTint', 'themeFillShade');
  const color = themedFill(node, theme, 'themeColor', 'themeTint', 'themeShade');
  // Without theme colors the node itself goes back, uncopied.
  if (fill === undefined && color === undefined) return node;
  return {
    ...node,
    attributes: { ...node.attributes, ...(fill && { fill }), ...(color && { color }) },
  };
}

function themedFill(
  node: XmlNode,
  theme: WordTheme,
  slot: string,
  tint: string,
  shade: string,
): string | undefined {
  const themeColor = attrIfAny(node, slot);
  if (themeColor === undefined) return undefined;
  const themeTint = attrIfAny(node, tint);
  const themeShade = attrIfAny(node, shade);
  // Renames the attributes to the ones wordThemeColor is given for text: `themeFill` accent1 with
  // `themeFillTint` 99 becomes `themeColor` accent1 with `themeTint` 99. Absent ones are left out.
  const attributes = {
    themeColor,
    ...(themeTint !== undefined && { themeTint }),
    ...(themeShade !== undefined && { themeShade }),
  };
  // Drops the leading `#`, as the result stands in for a bare hexadecimal attribute.
  return wordThemeColor({ ...node, attributes }, theme)?.slice(1);
}

function setFaces(font: Draft, node: XmlNode, theme: WordTheme): void {
  const latin = themeFace(attrIfAny(node, 'asciiTheme') ?? attrIfAny(node, 'hAnsiTheme'), theme, font);
  // A theme face goes before a named one, and the ASCII attributes before the `hAnsi` ones.
  const family = latin ?? (attrIfAny(node, 'ascii') || attrIfAny(node, 'hAnsi'));
  if (family) font.family = family;
  const eastAsiaTheme = attrIfAny(node, 'eastAsiaTheme');
  const eastAsia = attrIfAny(node, 'eastAsia');
  if (eastAsiaTheme) font.eastAsiaTheme = eastAsiaTheme;
  else if (eastAsia) {
    // A named face must remove the inherited theme selector, or both would stand in the font.
    font.eastAsiaTheme = undefined;
    font.eastAsiaFamily = eastAsia;
  }
  const complex = themeFace(attrIfAny(node, 'cstheme'), theme, font) ?? attrIfAny(node, 'cs');
  if (complex) font.complexFamily = complex;
  const hint = attrIfAny(node, 'hint');
  if (hint) font.fontHint = hint;
}

/** The face that a theme selector such as `minorHAnsi` or `majorBidi` names. */
function themeFace(selector: string | undefined, theme: WordTheme, font: WordFont): string | undefined {
  if (!selector) return undefined;
  const major = selector.startsWith('major');
  // An empty theme face becomes undefined, so that setFaces can fall back to a named one.
  if (selector.endsWith('EastAsia')) return (major ? theme.majorEastAsia : theme.minorEastAsia) || undefined;
  if (!selector.endsWith('Bidi')) return major ? theme.major : theme.minor;
  const named = major ? theme.majorComplex : theme.minorComplex;
  if (named) return named;
  const script = scriptOfLanguage(font.bidiLanguage ?? 'ar-SA') ?? 'Arab';
  // The usual theme has no complex faces and no script faces, so `minorBidi` ends at Times New
  // Roman there.
  return (major ? theme.majorScripts : theme.minorScripts)[script] ?? 'Times New Roman';
}
