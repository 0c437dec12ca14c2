// What empty placeholders ask for. These texts are shown only while a person edits, and never become the slide's own.

import type { CharacterLook, LevelStyle, SlideTextLine } from '#drawing/model/text.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { tr } from '#types/tr.ts';
import { matchLayoutPlaceholder, placeholderFamily } from './layout-match.ts';
import { hasText, holdsContent } from './visible-shape.ts';

/** The usual prompts by their keys. */
const PLACEHOLDER_PROMPTS = {
  placeholderPromptTitle: tr('Click to add title'),
  placeholderPromptSubtitle: tr('Click to add subtitle'),
  placeholderPromptPicture: tr('Click icon to add picture'),
  placeholderPromptChart: tr('Click icon to add chart'),
  placeholderPromptTable: tr('Click icon to add table'),
  placeholderPromptMedia: tr('Click icon to add media'),
  placeholderPromptSmartArt: tr('Click icon to add SmartArt graphic'),
  placeholderPromptText: tr('Click to add text'),
} as const;

export type PromptKey = keyof typeof PLACEHOLDER_PROMPTS;

const keys: Readonly<Record<string, PromptKey | undefined>> = {
  TITLE: 'placeholderPromptTitle',
  SUBTITLE: 'placeholderPromptSubtitle',
  PICTURE: 'placeholderPromptPicture',
  CLIP_ART: 'placeholderPromptPicture',
  CHART: 'placeholderPromptChart',
  TABLE: 'placeholderPromptTable',
  MEDIA_CLIP: 'placeholderPromptMedia',
  ORG_CHART: 'placeholderPromptSmartArt',
};

const silent = new Set(['HEADER', 'FOOTER', 'DATE', 'SLIDE_NUMBER']);

/** Nothing for placeholders that fill themselves, such as the slide's number. */
function defaultPromptKey(shape: SlideShape): PromptKey | undefined {
  const family = placeholderFamily(shape);
  return silent.has(family) ? undefined : (keys[family] ?? 'placeholderPromptText');
}

const promptLine = (text: string): SlideTextLine => ({ text, level: 0, runs: [{ text }] });

/** The lines that the placeholder shows while it is empty: those of its layout's own prompt, else the usual one. */
export function resolvePlaceholderPromptLines(
  shape: SlideShape,
  layoutPlaceholders: readonly SlideShape[],
  translate: (key: PromptKey) => string = key => PLACEHOLDER_PROMPTS[key],
): readonly SlideTextLine[] | undefined {
  if (!shape.isPlaceholder) return undefined;
  const source = matchLayoutPlaceholder(shape, layoutPlaceholders);
  if (source?.placeholderHasCustomPrompt) {
    const { textLines: lines = [], textContent: text } = source;
    if (lines.some(line => line.text.trim() !== '')) return lines;
    if (text.trim() !== '') return [promptLine(text.trim())];
    if (text !== '' || lines.some(line => line.text !== '')) return [promptLine(' ')];
  }
  const key = defaultPromptKey(shape);
  return key && [promptLine(translate(key))];
}

const deepestLevel = 8;

/** An empty line in the style of that outline level; nothing where the placeholder has none. */
function placeholderLevelLine(shape: SlideShape, level: number): SlideTextLine | undefined {
  const nearest = Math.min(deepestLevel, Math.max(0, Math.round(level)));
  const style = shape.placeholderLevelStyles?.find(each => each.level === nearest);
  return style && { ...style, text: '', runs: [] };
}

/** Lines without a size of their own look as the placeholder's levels say. */
function withPromptLevelStyle(shape: SlideShape): SlideShape {
  const lines = shape.textLines ?? [];
  if (!shape.placeholderLevelStyles || lines.every(line => line.fontSize !== undefined)) return shape;
  const textLines = lines.map(line => {
    const style = line.fontSize === undefined ? placeholderLevelLine(shape, line.level) : undefined;
    return style ? { ...style, ...line, runs: line.runs.map(run => ({ ...lookOf(style), ...run })) } : line;
  });
  return { ...shape, textLines };
}

/** What of a level's style is about characters; runs carry the rest nowhere. */
function lookOf(style: CharacterLook & Partial<LevelStyle>): CharacterLook {
  const { fontSize, fontName, eastAsianFontName, complexScriptFontName, color } = style;
  const { bold, italic, underline, underlineStyle, allCaps } = style;
  const look = {
    ...{ fontSize, fontName, eastAsianFontName, complexScriptFontName, color },
    ...{ bold, italic, underline, underlineStyle, allCaps },
  };
  return Object.fromEntries(Object.entries(look).filter(([, value]) => value !== undefined));
}

const withLines = (shape: SlideShape, textLines: readonly SlideTextLine[]): SlideShape => ({
  ...shape,
  textContent: textLines.map(line => line.text).join('\n'),
  textLines,
});

interface Prompted {
  readonly shape: SlideShape;
  /** Where the words come from: they may change while the slide's placeholder stays. */
  readonly source: SlideShape | undefined;
}

const prompted = new WeakMap<SlideShape, Prompted>();

/** An empty placeholder with its prompt for text; any other shape stays the same record. */
export function withPlaceholderPrompt(
  shape: SlideShape,
  layoutPlaceholders: readonly SlideShape[],
): SlideShape {
  const source = matchLayoutPlaceholder(shape, layoutPlaceholders);
  const known = prompted.get(shape);
  if (known && known.source === source) return known.shape;
  const lines = resolvePlaceholderPromptLines(shape, layoutPlaceholders);
  const result = lines ? withPromptLevelStyle(withLines(shape, lines)) : shape;
  prompted.set(shape, { shape: result, source });
  return result;
}

/** A shape of a diagram with what asks for its text; any other shape stays the same record. */
export function withDiagramPrompt(shape: SlideShape): SlideShape {
  const { smartArtPrompt: text } = shape;
  if (text === undefined || hasText(shape)) return shape;
  const known = prompted.get(shape);
  if (known) return known.shape;
  const line = { ...shape.textLines?.[0], text, level: 0 };
  const result = withLines(shape, [{ ...line, runs: [{ ...lookOf(line), text }] }]);
  prompted.set(shape, { shape: result, source: undefined });
  return result;
}

const masterPrompts: Readonly<Record<string, string>> = {
  TITLE: tr('Click to edit Master title style'),
  CENTER_TITLE: tr('Click to edit Master title style'),
  SUBTITLE: tr('Click to edit Master subtitle style'),
  BODY: tr('Click to edit Master text styles'),
  OBJECT: tr('Click to edit Master text styles'),
  FOOTER: tr('Footer'),
  HEADER: tr('Header'),
  DATE: tr('Date'),
  SLIDE_NUMBER: '‹#›',
};

/** An empty placeholder of a master with the text that stands for what slides will hold. */
export function withMasterPlaceholderPrompt(shape: SlideShape): SlideShape {
  const text = masterPrompts[shape.placeholderType ?? ''];
  if (text === undefined || hasText(shape) || holdsContent(shape)) return shape;
  const { fontSizePt: fontSize, fontBold: bold = false } = shape;
  const style = placeholderLevelLine(shape, 0);
  const look = { ...(style && lookOf(style)), ...(fontSize !== undefined && { fontSize }), bold };
  return withLines(shape, [{ ...shape.textLines?.[0], ...look, text, level: 0, runs: [{ ...look, text }] }]);
}
