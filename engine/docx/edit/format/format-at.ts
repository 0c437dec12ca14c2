// The look of the text at the caret or over a selection, as the ribbon shows it.
import { descendants, numberAttr } from '#core/xml/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { isCaret, ordered, type WordSelection } from '#docx/edit/document/positions.ts';
import { selectedParts } from '#docx/edit/document/selected-text.ts';
import type { Font } from '#docx/model/font.ts';
import type { ParagraphStyle, WordParagraph } from '#docx/model/paragraph.ts';
import type { WordTextRun } from '#docx/model/run.ts';
import type { WordFont } from '#docx/read/fonts/word-font.ts';

export interface TextFormat {
  /** Absent where the selection has several. */
  readonly family?: string;
  readonly size?: number;
  readonly bold: boolean;
  readonly italic: boolean;
  readonly underline: boolean;
  readonly strike: boolean;
  readonly color: string;
  readonly verticalAlign: 'baseline' | 'superscript' | 'subscript';
  readonly highlight: string;
  /** What only the font dialog shows; of the first selected text. */
  readonly details: TextDetails;
}

export interface TextDetails {
  /** Such as `single`, `double` or `words`; `none` without a line. */
  readonly underlineStyle: string;
  readonly underlineColor?: string;
  readonly doubleStrike: boolean;
  readonly smallCaps: boolean;
  readonly caps: boolean;
  readonly hidden: boolean;
  /** The width of letters, in percent of their own. */
  readonly scale: number;
  /** Points between letters, and points by which they are raised. */
  readonly spacing: number;
  readonly position: number;
  readonly kerning: boolean;
  readonly outline: boolean;
  readonly shadow: boolean;
  readonly glow: boolean;
  readonly reflection: boolean;
  /** How these effects look now. */
  readonly effects: Pick<Font, 'textOutline' | 'shadow' | 'glow' | 'reflection' | 'gradientFill' | 'noFill'>;
  /** The forms of letters that the font is asked for, as pages name them. */
  readonly features: string;
}

export interface FormatAt {
  readonly text: TextFormat;
  /** Of the first selected paragraph. */
  readonly paragraph: ParagraphStyle | undefined;
  /** The character style that all of the text has. */
  readonly textStyle?: string;
  readonly list: Pick<WordParagraph, 'listMarker' | 'listFormat'>;
}

/** A note's mark has a look of its own, which typed text doesn't take on. */
const isText = (run: WordTextRun) =>
  !run.numberingMarker && !run.numberingMarkerTab && !run.noteReference && run.text !== '';

export function formatAt(document: WordEditingDocument, selection: WordSelection): FormatAt {
  const { start } = ordered(selection);
  const model = paragraphModel(document, start.paragraph);
  const runs = isCaret(selection)
    ? [runBefore(model, start.offset)].filter(run => run !== undefined)
    : selectedRuns(document, selection);
  const usual = model?.paragraphMarkFont ?? document.model.defaultFont;
  const textStyle = runs[0]?.characterStyle;
  const isStyled = textStyle !== undefined && runs.every(run => run.characterStyle === textStyle);
  return {
    ...(isStyled && { textStyle }),
    text: commonFormat(runs, usual),
    paragraph: model?.style,
    list: {
      ...(model?.listMarker !== undefined && { listMarker: model.listMarker }),
      ...(model?.listFormat !== undefined && { listFormat: model.listFormat }),
    },
  };
}

/** Typed text goes on with the character before the caret, at a paragraph's beginning with the one behind it. */
function runBefore(model: WordParagraph | undefined, offset: number): WordTextRun | undefined {
  const runs = model?.runs.filter(isText) ?? [];
  return runs.find(run => run.source.offset! + run.text.length >= Math.max(offset, 1)) ?? runs.at(-1);
}

function selectedRuns(document: WordEditingDocument, selection: WordSelection): readonly WordTextRun[] {
  return selectedParts(document, selection).flatMap(({ paragraph, from, to }) =>
    (paragraphModel(document, paragraph)?.runs ?? []).filter(run => {
      const start = run.source.offset ?? 0;
      return isText(run) && start < to && start + run.text.length > from;
    }),
  );
}

/** Letters of an equation state their own size. */
function fontOf({ font, math }: WordTextRun): Font {
  const [stated] = math ? descendants(math.node, 'sz') : [];
  return stated ? { ...font, runSize: numberAttr(stated, 'val', font.size * 2) / 2 } : font;
}

/** What is drawn may come from another font than the one that the run names. */
const familyOf = ({ runFamily, family }: Font) => runFamily ?? family;
const sizeOf = ({ runSize, size }: Font) => runSize ?? size;

function commonFormat(runs: readonly WordTextRun[], usual: Font): TextFormat {
  const fonts = runs.length > 0 ? runs.map(fontOf) : [usual];
  const font = fonts[0]!;
  const family = familyOf(font);
  const size = sizeOf(font);
  return {
    ...(fonts.every(each => familyOf(each) === family) && { family }),
    ...(fonts.every(each => sizeOf(each) === size) && { size }),
    bold: fonts.every(each => each.runBold ?? each.bold === true),
    italic: fonts.every(each => each.runItalic ?? each.italic === true),
    underline: fonts.every(each => Boolean(each.underline)),
    strike: fonts.every(each => each.strike === true),
    color: font.color,
    verticalAlign: font.verticalAlign ?? 'baseline',
    highlight: runs[0]?.highlight?.toLowerCase() ?? 'none',
    details: detailsOf(font, runs[0]),
  };
}

/** The look of a font by itself, such as that of a style. */
export const formatOfFont = (font: WordFont): TextFormat => ({
  ...commonFormat([], font),
  highlight: font.highlight?.toLowerCase() ?? 'none',
  details: detailsOf(font, font),
});

function detailsOf(
  font: Font,
  run: Pick<WordFont, 'smallCaps' | 'caps' | 'hidden' | 'position'> | undefined,
): TextDetails {
  const { underline, underlineStyle, underlineColor, doubleStrike, scaleX = 1, letterSpacing = 0 } = font;
  return {
    underlineStyle:
      underlineStyle ?? (typeof underline === 'string' ? underline : underline ? 'single' : 'none'),
    ...(underlineColor && { underlineColor }),
    doubleStrike: doubleStrike === true,
    smallCaps: run?.smallCaps === true,
    caps: run?.caps === true,
    hidden: run?.hidden === true,
    scale: Math.round(scaleX * 100),
    spacing: letterSpacing,
    position: run?.position ?? 0,
    kerning: font.kerning !== false,
    outline: font.textOutline !== undefined,
    shadow: font.shadow !== undefined,
    glow: font.glow !== undefined,
    reflection: font.reflection !== undefined,
    effects: font,
    features: font.fontFeatureSettings ?? '',
  };
}
