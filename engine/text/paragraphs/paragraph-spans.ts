// Cuts a paragraph's runs into spans: stretches that one font shows.

import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { SlideLink } from '#drawing/model/links.ts';
import type { CharacterLook, SlideTextLine, SlideTextRun } from '#drawing/model/text.ts';
import { symbolText } from '#drawing/text/symbol-characters.ts';
import type { FontContext } from '#text/model/text-context.ts';
import type { ShownAs, TextSpan } from '#text/model/text-layout.ts';
import { equationBox } from '#text/paragraphs/equation-box.ts';
import type { PrintedLink, SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { runFont, usualSize } from './run-font.ts';
import { scriptSpans } from './scripts.ts';

export interface SpanContext extends FontContext {
  /** By how much a body that shrinks its text scales every size. */
  readonly fontScale: number;
  /** What a field shows now; nothing where its stored text stands. */
  readonly fieldText?: (run: SlideTextRun) => string | undefined;
  /** Where a link leads on paper; without it, only web addresses lead anywhere. */
  readonly linkOf?: (link: SlideLink) => PrintedLink | undefined;
  readonly measure: TextMeasurer;
  /** Letters stand upright below one another. */
  readonly stacked?: boolean;
  readonly pictureUri?: (imageData: string, contentType: string | undefined) => string | undefined;
  /** Those of the body so far. What measurers know of a font they keep by its record, and runs by the thousand share few. */
  readonly fonts?: Map<string, SceneFont>;
}

/** Small capitals and raised or lowered text, beside the text around them. */
const smallCapitals = 0.8;
const scriptSize = 0.65;

/** In points. Text that was scaled to fit its shape has whole sizes again. */
export function drawnSize({ fontSize = usualSize }: CharacterLook, fontScale: number): number {
  return fontScale === 1 ? fontSize : Math.max(1, Math.round(fontSize * fontScale));
}

/** Together the spans are the paragraph's text. An empty paragraph has one that is as high as its text would be. */
export function paragraphSpans(paragraph: SlideTextLine, context: SpanContext): readonly TextSpan[] {
  const spans: TextSpan[] = [];
  let start = 0;
  for (const [index, run] of paragraph.runs.entries()) {
    if (run.text === '') continue;
    for (const part of partsOf(run, context)) {
      spans.push(spanOf(run, part, { run: index, start }, context));
      start += part.text.length;
    }
  }
  if (spans.length) return spans;
  return [spanOf(paragraph, { text: '', script: 'latin' }, { start: 0 }, context)];
}

interface Part {
  readonly text: string;
  readonly script: ReturnType<typeof scriptSpans>[number]['script'];
  readonly shownAs?: ShownAs;
  readonly scale?: number;
}

function partsOf(run: SlideTextRun, context: SpanContext): readonly Part[] {
  const { fieldText, stacked } = context;
  const field = run.fieldType === undefined ? undefined : fieldText?.(run);
  const standIn: ShownAs | undefined =
    field === undefined ? equationOf(run, context) : { kind: 'field', text: field };
  if (standIn) {
    // Line breaks beside a field or an equation are part of its run.
    const pieces = run.text.split(/(^\v+|\v+$)/).filter(text => text !== '');
    return (pieces.length > 0 ? pieces : ['']).map(text => ({
      text,
      script: 'latin',
      ...(!text.startsWith('\v') && { shownAs: standIn }),
    }));
  }
  const symbols = symbolFontOf(run);
  if (symbols) return [{ text: run.text, script: 'latin', shownAs: { kind: 'symbols', font: symbols } }];
  const pieces = run.symbolFont === undefined ? [] : run.text.split(signs).filter(text => text !== '');
  if (pieces.length > 1) return pieces.flatMap(text => partsOf({ ...run, text }, context));
  const parts = scriptSpans(run.text, run.lang);
  if (stacked) return parts.map(part => ({ ...part, shownAs: { kind: 'stacked' } }));
  if (run.allCaps) return parts.map(part => ({ ...part, shownAs: { kind: 'capitals' } }));
  return run.smallCaps ? parts.flatMap(smallCapsParts) : parts;
}

function equationOf(run: SlideTextRun, context: SpanContext): ShownAs | undefined {
  const markup = run.equation;
  if (!markup || context.stacked) return undefined;
  const size = { size: run.fontSize ?? usualSize, scale: context.fontScale, colors: context.colors };
  const box = equationBox(markup, size, context.measure);
  return box && { kind: 'equation', box };
}

/** Codes that only symbol fonts have. */
const signs = /([\uf000-\uf0ff]+)/;

/** Letters of a symbol font are signs, which few systems have the font for. */
function symbolFontOf({ text, fontName, symbolFont }: SlideTextRun): string | undefined {
  if (fontName && symbolText(text, fontName) !== undefined) return fontName;
  const isSign = /^\s*[\u0080-\u00ff\uf000-\uf0ff]\s*$/.test(text);
  return isSign && symbolFont && symbolText(text, symbolFont) !== undefined ? symbolFont : undefined;
}

const smallLetters = /(\p{Ll}+)/u;

const smallCapsParts = ({ text, script }: Part): readonly Part[] =>
  text
    .split(smallLetters)
    .filter(part => part !== '')
    .map(part =>
      smallLetters.test(part)
        ? { text: part, script, shownAs: { kind: 'capitals' }, scale: smallCapitals }
        : { text: part, script },
    );

function spanOf(
  run: SlideTextRun | SlideTextLine,
  { text, script, shownAs, scale = 1 }: Part,
  place: Pick<TextSpan, 'run' | 'start'>,
  context: SpanContext,
): TextSpan {
  const lineSize = drawnSize(run, context.fontScale);
  const size = lineSize * scale * (run.baseline ? scriptSize : 1);
  const highlight = resolveColorText(run.highlightColor, context.colors);
  const target = 'hyperlink' in run ? run.hyperlink : undefined;
  const webLink = target?.kind === 'url' ? { uri: target.url } : undefined;
  const link = target && context.linkOf ? context.linkOf(target) : webLink;
  const { textPictureFill: fill } = run;
  const uri = fill?.imageData && context.pictureUri?.(fill.imageData, fill.imageContentType);
  const font = sharedFont(runFont(run, size, script, context), context.fonts);
  return {
    ...place,
    text,
    font: uri ? { ...font, noFill: true } : font,
    lineSize,
    ...(run.baseline && { raise: (run.baseline / 100) * lineSize }),
    ...(highlight && { highlight }),
    ...(uri && fill && { picture: { uri, fill } }),
    ...(link && { hyperlink: link }),
    ...(shownAs && { shownAs }),
  };
}

function sharedFont(font: SceneFont, fonts: SpanContext['fonts']): SceneFont {
  if (!fonts) return font;
  const key = JSON.stringify(font);
  const known = fonts.get(key);
  if (!known) fonts.set(key, font);
  return known ?? font;
}
