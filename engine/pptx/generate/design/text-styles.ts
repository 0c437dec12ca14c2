// How titles and body text of given slides really look, and how far each value can be trusted.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { SlideTheme } from '#pptx/deck-model/theme.ts';
import { findShape } from '#pptx/edit/shapes/edit-shape.ts';

/**
 * `observedFields` and `inheritedFields` of a slide's style are filtered from this list, so its
 * order is the order in which they are reported.
 */
const allFields = [
  'fontFamily',
  'fontSizePt',
  'color',
  'bold',
  'italic',
  'alignment',
  'bulleted',
  'lineSpacingPct',
] as const;
export type StyleField = (typeof allFields)[number];

/**
 * The ids of `shapes` must be those used in `xml`, because `buildStyle` looks a chosen shape up
 * there by its id.
 */
export interface ReferenceSlide {
  readonly id: number | string;
  readonly slideNumber: number;
  readonly shapes: readonly SlideShape[];
  /** The slide's own markup. */
  readonly xml: string;
}

export interface StyleEvidence {
  /** Found as a placeholder, by its size or length, or only by the theme's font. */
  readonly match: 'placeholder' | 'geometry' | 'theme-only';
  readonly source: 'slide' | 'theme';
  /**
   * This and the other details of slide and shape are null when `source` is `theme`, as no shape
   * stands behind such a style.
   */
  readonly slideId: number | string | null;
  readonly slideNumber: number | null;
  readonly shapeId: number | null;
  readonly shapeName: string | null;
  readonly placeholderType: string | null;
  /** What the shape says itself; everything else it takes from its layout, master or theme. */
  readonly observedFields: readonly StyleField[];
  /**
   * For a style from a slide these are the rest of the fields, so each field is in exactly one of
   * the two lists. A style from the theme lists `fontFamily` alone.
   */
  readonly inheritedFields: readonly StyleField[];
  readonly sampleText: string | null;
}

/**
 * Null means that no value was found, which differs from a found `false` or 0.
 */
export interface EffectiveTextStyle {
  readonly fontFamily: string | null;
  readonly fontSizePt: number | null;
  readonly color: string | null;
  readonly bold: boolean | null;
  readonly italic: boolean | null;
  readonly alignment: string | null;
  readonly bulleted: boolean | null;
  readonly lineSpacingPct: number | null;
  readonly paragraphCount: number;
  readonly evidence: StyleEvidence;
}

export interface EffectiveTextStyles {
  readonly available: boolean;
  /** Why something is missing; null when it isn't. */
  readonly reason: string | null;
  readonly title: EffectiveTextStyle | null;
  readonly body: EffectiveTextStyle | null;
}

/**
 * The slide travels with its shape because the evidence needs its id and number, and the shape's
 * own markup has to be looked up in its `xml`.
 */
interface Found {
  readonly slide: ReferenceSlide;
  readonly shape: SlideShape;
}

const titlePlaceholders = new Set(['TITLE', 'CENTER_TITLE', 'VERTICAL_TITLE']);
const bodyPlaceholders = new Set(['BODY', 'OBJECT', 'VERTICAL_BODY', 'VERTICAL_OBJECT', 'SUBTITLE']);
/**
 * A shape without a placeholder type falls back to an empty string, which is in neither set, so it
 * is left to the choice by size or length.
 */
const isTitle = ({ placeholderType = '' }: SlideShape) => titlePlaceholders.has(placeholderType);
const isBody = ({ placeholderType = '' }: SlideShape) => bodyPlaceholders.has(placeholderType);

/**
 * Tables are left out even when they have text, so a long table can't pass for the body.
 */
const hasText = ({ textContent, tableData }: SlideShape) => textContent.trim() !== '' && !tableData;
/** Running text, not a label. */
const isBlockText = ({ textContent }: SlideShape) =>
  textContent.includes('\n') || textContent.trim().length > 40;

const noSlides = 'No parsed reference slides were available; only theme fonts could be resolved.';
const nothing = 'Text-style evidence was unavailable for this presentation.';
const noText = 'No text shapes were found on the reference slides.';
const noBody =
  'No body text block was found on the reference slides, so only the theme body font is reported. Pick a reference slide with body content to resolve the body style.';

export interface StyleQuestion {
  readonly slides?: readonly ReferenceSlide[];
  readonly theme?: Pick<SlideTheme, 'fonts'>;
  /** In the unit of the shapes. */
  readonly slideHeight?: number;
}

/**
 * Slides come first and theme fonts fill the gaps, for title and body separately. A deck with a
 * title but no running text thus gets a full title style, a body with just the theme's font, and
 * `noBody` as the reason. A missing title alone gives no reason as long as a body was found.
 */
export function resolveEffectiveTextStyles(input: StyleQuestion): EffectiveTextStyles {
  const { slides = [], theme, slideHeight } = input;
  const titleFont = themeOnlyStyle(theme?.fonts.heading.name);
  const bodyFont = themeOnlyStyle(theme?.fonts.body.name);
  if (slides.length === 0) {
    const available = titleFont !== null || bodyFont !== null;
    return { available, reason: available ? noSlides : nothing, title: titleFont, body: bodyFont };
  }
  const foundTitle = findTitle(slides, slideHeight);
  // The title has to be known first, so that its shape can be kept out of the search for the body.
  const foundBody = findBody(slides, foundTitle);
  // The finders don't tell how they chose, so the shape is tested again here. A body placeholder
  // that became the title for its large text is reported as `geometry`, since it isn't a title
  // placeholder.
  const style = (found: Found | undefined, isExpected: (shape: SlideShape) => boolean) =>
    found && buildStyle(found, isExpected(found.shape) ? 'placeholder' : 'geometry');
  const title = style(foundTitle, isTitle) ?? titleFont;
  const body = style(foundBody, isBody) ?? bodyFont;
  const available = title !== null || body !== null;
  return { available, reason: !available ? noText : foundBody ? null : noBody, title, body };
}

/**
 * The result keeps the order of the slides and of the shapes on them. The first placeholder found
 * and the winner of a tie both depend on that order.
 */
const withText = (slides: readonly ReferenceSlide[]): Found[] =>
  slides.flatMap(slide =>
    slide.shapes.filter(shape => !shape.sourceLayer && hasText(shape)).map(shape => ({ slide, shape })),
  );

/**
 * With `>=` the earlier shape wins a tie: of two texts at 28 pt, the first stays. An empty list
 * gives undefined, which lets callers go on to their next choice with `??`.
 */
const highest = (all: readonly Found[], measure: (shape: SlideShape) => number): Found | undefined =>
  all.reduce<Found | undefined>(
    (best, each) => (best && measure(best.shape) >= measure(each.shape) ? best : each),
    undefined,
  );

/** A title placeholder; else the largest text, in the upper half where there is some. */
function findTitle(slides: readonly ReferenceSlide[], slideHeight = 0): Found | undefined {
  // Title placeholders are sought among all shapes, hidden ones included; only the choice by size
  // is limited to visible ones.
  const all = withText(slides);
  const visible = all.filter(({ shape }) => !shape.hidden);
  // Only the top edge counts: at a slide height of 540, a shape at 269 is in the upper half and
  // one at 270 is not. Without a height the limit is 0, so the choice normally falls to all
  // visible shapes.
  const upper = visible.filter(({ shape }) => shape.top < slideHeight / 2);
  const size = (shape: SlideShape) => shape.fontSizePt ?? firstRun(shape)?.fontSize ?? 0;
  return all.find(({ shape }) => isTitle(shape)) ?? highest(upper, size) ?? highest(visible, size);
}

/** A body placeholder; else the longest running text. */
function findBody(slides: readonly ReferenceSlide[], title: Found | undefined): Found | undefined {
  // Shapes are compared by identity, so another shape with the same text as the title stays a
  // candidate, and the body may come from a different slide.
  const others = withText(slides).filter(({ shape }) => shape !== title?.shape);
  return (
    others.find(({ shape }) => isBody(shape)) ??
    highest(
      others.filter(({ shape }) => !shape.hidden && isBlockText(shape)),
      shape => shape.textContent.trim().length,
    )
  );
}

/**
 * Lines without runs add nothing when flattened, so a blank first line doesn't hide the look of
 * the text after it.
 */
const firstRun = ({ textLines = [] }: SlideShape) => textLines.flatMap(({ runs }) => runs)[0];

/**
 * Values come from the parsed shape first, then from its first run, with `??` so that a `false`
 * for bold or italic is kept. The markup is consulted only to tell which fields the shape sets
 * itself. Text of mixed looks is therefore told by one look.
 */
function buildStyle({ slide, shape }: Found, match: StyleEvidence['match']): EffectiveTextStyle {
  const run = firstRun(shape);
  const paragraph = shape.textLines?.find(({ runs }) => runs.length > 0);
  // A shape that can't be found in the slide's markup yields no observed fields, so all of them
  // are listed as inherited.
  const observed = directlySpecifiedFields(findShape(slide.xml, String(shape.id))?.frame.xml);
  const sample = shape.textContent.replace(/\s+/g, ' ').trim();
  return {
    fontFamily: shape.fontName ?? run?.fontName ?? null,
    fontSizePt: shape.fontSizePt ?? run?.fontSize ?? null,
    color: shape.fontColor ?? run?.color ?? null,
    bold: shape.fontBold ?? run?.bold ?? null,
    italic: shape.fontItalic ?? run?.italic ?? null,
    alignment: paragraph?.align ?? null,
    bulleted: paragraph ? Boolean(paragraph.bulletChar || paragraph.bulletNumberingFormat) : null,
    lineSpacingPct: paragraph?.lineSpacingPct ?? null,
    paragraphCount: shape.textContent.split('\n').length,
    evidence: {
      match,
      source: 'slide',
      slideId: slide.id,
      slideNumber: slide.slideNumber,
      shapeId: shape.id,
      shapeName: shape.name || null,
      placeholderType: shape.placeholderType ?? null,
      observedFields: allFields.filter(field => observed.has(field)),
      inheritedFields: allFields.filter(field => !observed.has(field)),
      sampleText: sample.slice(0, 80) || null,
    },
  };
}

/**
 * Gives null for a missing or empty font name, which lets the caller report that nothing is
 * available.
 */
function themeOnlyStyle(fontFamily: string | undefined): EffectiveTextStyle | null {
  if (!fontFamily) return null;
  return {
    fontFamily,
    fontSizePt: null,
    color: null,
    bold: null,
    italic: null,
    alignment: null,
    bulleted: null,
    lineSpacingPct: null,
    paragraphCount: 0,
    evidence: {
      match: 'theme-only',
      source: 'theme',
      slideId: null,
      slideNumber: null,
      shapeId: null,
      shapeName: null,
      placeholderType: null,
      observedFields: [],
      inheritedFields: ['fontFamily'],
      sampleText: null,
    },
  };
}

/** What a shape's own markup says of its text. */
function directlySpecifiedFields(shapeXml: string | undefined): ReadonlySet<StyleField> {
  if (shapeXml === undefined) return new Set();
  const shape = parseElement(shapeXml);
  // Properties are collected from the whole shape, so one run with its own size is enough to mark
  // `fontSizePt` as observed, even if other runs inherit theirs.
  const looks = ['rPr', 'defRPr'].flatMap(name => walk(shape, name));
  // Presence counts, not the value: `b="0"` is a statement of the shape's own, too.
  const says = (nodes: readonly LosslessNode[], name: string) =>
    nodes.some(node => attribute(node, name) !== undefined);
  // A typeface beginning with `+`, such as `+mj-lt`, refers to the theme's fonts and so doesn't
  // count as the shape's own choice.
  const ownFace = walk(shape, 'latin').some(face => !attribute(face, 'typeface')?.startsWith('+'));
  // An outline (`ln`) may stand before the fill and have a color of its own, so it is skipped. The
  // second test for `solidFill` is needed because without any fill both sides of the comparison
  // can be undefined, and so equal.
  const ownColor = looks.some(
    look =>
      elements(look).find(each => localName(each) !== 'ln') === first(look, 'solidFill') &&
      first(look, 'solidFill'),
  );
  const found: readonly (readonly [StyleField, boolean])[] = [
    ['fontSizePt', says(looks, 'sz')],
    ['bold', says(looks, 'b')],
    ['italic', says(looks, 'i')],
    ['fontFamily', ownFace],
    ['color', ownColor],
    ['alignment', says(walk(shape, 'pPr'), 'algn')],
  ];
  return new Set(found.flatMap(([field, isSaid]) => (isSaid ? [field] : [])));
}
