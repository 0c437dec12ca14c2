// Measures text on a canvas, as the painter will draw it.
import { displayRevision } from '#painting/fonts/display-families.ts';
import { arabicShare } from '#painting/fonts/missing-faces.ts';
import { noteLetters } from '#painting/fonts/rare-letters.ts';
import { arabicFamily, type FaceLines, substituteOf, twinOf } from '#painting/fonts/twins.ts';
import { exactFontCss, exactSize } from '#painting/scene/font-css.ts';
import { graphemeSegments, isSimpleScript } from '#painting/scene/graphemes.ts';
import type { SceneFont } from '#types/scene.ts';
import type { FontMetrics, FontTableMetrics, TextMeasurer } from '#types/text-measurer.ts';
import { noLigatures, type PaintContext, setContextFont, takesFeatures } from './context-font.ts';

const mostWidths = 50_000;

/** Canvases round the ink of letters to their pixels, and that of larger ones more coarsely. */
const inkSize = 250;

const ligature = /^[ft][bfhijklt]$/;

/** Chinese, Japanese and Korean letters, each of which fills a square. */
const squares = /[\u3001-\u3029\u3041-\u30ff\u3400-\u4dbf\u4e00-\u9fff\uac00-\ud7a3\uff01-\uff5e]/g;
const arabic = /[\u0620-\u06ff\ufb50-\ufeff]/g;
/** A letter that no typeface has. */
const unknown = '\u{2fffd}';

/** What the tables say of the brought face that shows a family which is missing here: its box gives it away. */
function standIn({ family, size }: SceneFont, box: FontMetrics): FaceLines | undefined {
  const { lines } = substituteOf(family);
  const isIts = (one: number, other: number) => Math.abs(one / size - other) < 0.005;
  return isIts(box.ascent, lines.ascent) && isIts(box.descent, lines.descent) ? lines : undefined;
}

/** Neighboring texts mostly share their face, whose widths are then at hand. */
interface LastFace extends Pick<SceneFont, 'fontFeatureSettings' | 'kerning'> {
  readonly face: string;
  readonly known: Map<string, number>;
}

/** What a measurer found so far, in ems. All of it is forgotten when a family shows in another face, and when it is too much. */
class Measured {
  #widths = new Map<string, Map<string, number>>();
  #boxes = new Map<string, FontMetrics | undefined>();
  #kept = 0;
  #revision = displayRevision();
  #last: LastFace | undefined;

  #forget(): void {
    this.#widths = new Map();
    this.#boxes = new Map();
    this.#kept = 0;
    this.#last = undefined;
    this.#revision = displayRevision();
  }

  /** To be called before anything is looked up. */
  refresh(): void {
    if (this.#revision !== displayRevision()) this.#forget();
  }

  /** Of a face with its kerning and features, by text. */
  widths(font: SceneFont, face: string): Map<string, number> {
    const { fontFeatureSettings: features, kerning } = font;
    const last = this.#last;
    if (last?.face === face && last.fontFeatureSettings === features && last.kerning === kerning)
      return last.known;
    const key = `${face}\0${features ?? ''}${kerning === false ? '\0' : ''}`;
    const known = this.#widths.get(key) ?? new Map<string, number>();
    this.#widths.set(key, known);
    this.#last = { face, fontFeatureSettings: features, kerning, known };
    return known;
  }

  /** `known` are the widths of the text's face. */
  keep(known: Map<string, number>, text: string, width: number): number {
    if (++this.#kept > mostWidths) this.#forget();
    else known.set(text, width);
    return width;
  }

  /** The box of a face around a text. */
  box(face: string, text: string, measure: () => FontMetrics | undefined): FontMetrics | undefined {
    const key = `${face}\0${text}`;
    if (!this.#boxes.has(key)) this.#boxes.set(key, measure());
    return this.#boxes.get(key);
  }
}

/** The families that the application brings along are known everywhere. */
const broughtLines = (font: SceneFont): FaceLines | undefined => twinOf(font.family)?.lines;

/** Its functions may be handed on by themselves. */
class CanvasMeasurer implements Required<TextMeasurer> {
  readonly appliesFontFeatures: boolean;
  readonly #context: PaintContext;
  readonly #measured = new Measured();

  constructor(context: PaintContext) {
    this.#context = context;
    this.appliesFontFeatures = takesFeatures(context);
  }

  readonly measure = (text: string, font: SceneFont): number => {
    if (text === '' || !(font.size > 0)) return 0;
    this.#measured.refresh();
    const face = exactFontCss(font);
    const spacing = font.letterSpacing ? font.letterSpacing * graphemeSegments(text).length : 0;
    const known = this.#measured.widths(font, face);
    const width = known.get(text);
    if (width !== undefined) return width * font.size + spacing;
    const hasPairs = font.kerning !== false && font.fontFeatureSettings === noLigatures;
    const shaped = font.kerning !== false || (font.fontFeatureSettings && this.appliesFontFeatures);
    const isWhole = !isSimpleScript(text) || (shaped && !hasPairs);
    const ems = isWhole
      ? this.#shapedWidth(text, font, face)
      : this.#measured.keep(known, text, this.#widthByLetters(text, font, face, hasPairs));
    return ems * font.size + spacing;
  };

  /** In ems, as the canvas shapes the text. */
  #shapedWidth(text: string, font: SceneFont, face: string): number {
    const known = this.#measured.widths(font, face);
    const width = known.get(text);
    if (width !== undefined) return width;
    noteLetters(text);
    setContextFont(this.#context, font, face);
    const shown = this.#context.measureText(text).width / exactSize;
    const ems = shown + this.#missingSquares(text) - this.#tooWideArabic(text, font, shown);
    return this.#measured.keep(known, text, ems);
  }

  /** `hasPairs`: letters are kerned, but form no ligatures. */
  #widthByLetters(text: string, font: SceneFont, face: string, hasPairs: boolean): number {
    let ems = 0;
    let before = '';
    for (const character of graphemeSegments(text)) {
      ems += this.#shapedWidth(character, font, face);
      if (hasPairs && before !== '') ems += this.#pairKerning(before, character, font, face);
      before = character;
    }
    return ems;
  }

  /**
   * What stands between two letters, in ems. Not every canvas can leave ligatures out, so that texts without them are
   * measured by their pairs; those that could be ligatures aren't kerned.
   */
  #pairKerning(one: string, other: string, font: SceneFont, face: string): number {
    const pair = one + other;
    if (ligature.test(pair)) return 0;
    const { fontFeatureSettings: _, ...kerned } = font;
    const together = this.#shapedWidth(pair, kerned, face);
    return together - this.#shapedWidth(one, font, face) - this.#shapedWidth(other, font, face);
  }

  /** By how much the brought face of Arabic letters is wider than the one that is missing. */
  #tooWideArabic(text: string, font: SceneFont, shown: number): number {
    const [letter] = text.match(arabic) ?? [];
    if (letter === undefined) return 0;
    const context = this.#context;
    const own = context.measureText(letter).width;
    const others = context.measureText(text.replace(arabic, '')).width / exactSize;
    setContextFont(context, font, exactFontCss({ ...font, family: arabicFamily }));
    const isBrought = context.measureText(letter).width === own;
    return isBrought ? (shown - others) * (1 - arabicShare(font.family)) : 0;
  }

  /** Where no typeface has them, small signs show in place of letters; lines still end as if those were there. */
  #missingSquares(text: string): number {
    const found = text.match(squares);
    if (!found) return 0;
    const sign = this.#context.measureText(unknown).width;
    const isMissing = sign < exactSize && this.#context.measureText(found[0]).width === sign;
    return isMissing ? found.length * (1 - sign / exactSize) : 0;
  }

  readonly glyphAdvance = (character: string, font: SceneFont): number => {
    this.#measured.refresh();
    return this.#shapedWidth(character, font, exactFontCss(font)) * font.size;
  };

  readonly fontMetrics = (font: SceneFont, text = 'Hg'): FontMetrics | undefined => {
    this.#measured.refresh();
    const face = exactFontCss(font);
    const ems = this.#measured.box(face, text, () => this.#box(font, face, text));
    return ems && { ascent: ems.ascent * font.size, descent: ems.descent * font.size };
  };

  /** In ems; nothing where the canvas doesn't tell. */
  #box(font: SceneFont, face: string, text: string): FontMetrics | undefined {
    setContextFont(this.#context, font, face);
    const box = this.#context.measureText(text || 'Hg');
    const ascent = box.fontBoundingBoxAscent / exactSize;
    const descent = box.fontBoundingBoxDescent / exactSize;
    const isUsable = Number.isFinite(ascent) && Number.isFinite(descent) && ascent > 0 && descent >= 0;
    return isUsable ? { ascent, descent } : undefined;
  }

  readonly inkHeight = (text: string, font: SceneFont): FontMetrics | undefined => {
    setContextFont(this.#context, font, exactFontCss(font).replace(`${exactSize}px`, `${inkSize}px`));
    const { actualBoundingBoxAscent: above, actualBoundingBoxDescent: below } =
      this.#context.measureText(text);
    const ems = font.size / inkSize;
    return Number.isFinite(above) && Number.isFinite(below)
      ? { ascent: above * ems, descent: below * ems }
      : undefined;
  };

  readonly fontTableMetrics = (font: SceneFont): FontTableMetrics | undefined => {
    const brought = broughtLines(font);
    const box = brought ? undefined : this.fontMetrics(font);
    const face = brought ?? (box && standIn(font, box));
    if (!face) return box && { ...box, lineGap: 0 };
    const { ascent, descent, lineGap } = face;
    return {
      ascent: (ascent + lineGap / 2) * font.size,
      descent: (descent + lineGap / 2) * font.size,
      lineGap: lineGap * font.size,
    };
  };

  readonly fontDescender = (font: SceneFont): number | undefined => broughtLines(font)?.descent;

  readonly strikeoutMetrics = (font: SceneFont): ReturnType<Required<TextMeasurer>['strikeoutMetrics']> => {
    const face = broughtLines(font);
    return face && { position: face.strikeoutPosition, size: face.strikeoutSize };
  };
}

/** A measurer over any canvas context, which nobody else may draw with. */
export const canvasMeasurer = (context: PaintContext): Required<TextMeasurer> => new CanvasMeasurer(context);
