// Measures text on a canvas, as the painter will draw it.
import { displayRevision } from '#painting/fonts/display-families.ts';
import { arabicShare } from '#painting/fonts/missing-faces.ts';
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

/** A measurer over any canvas context, which nobody else may draw with. */
export function canvasMeasurer(context: PaintContext): Required<TextMeasurer> {
  const appliesFontFeatures = takesFeatures(context);
  let widths = new Map<string, Map<string, number>>();
  let boxes = new Map<string, FontMetrics | undefined>();
  let kept = 0;
  let revision = displayRevision();
  let last: LastFace | undefined;

  const forget = () => {
    widths = new Map();
    boxes = new Map();
    kept = 0;
    last = undefined;
    revision = displayRevision();
  };

  /** What was measured of a face with its kerning and features, in ems by text. */
  function widthsOf(font: SceneFont, face: string): Map<string, number> {
    const { fontFeatureSettings: features, kerning } = font;
    if (last?.face === face && last.fontFeatureSettings === features && last.kerning === kerning)
      return last.known;
    const key = `${face}\0${features ?? ''}${kerning === false ? '\0' : ''}`;
    const known = widths.get(key) ?? new Map<string, number>();
    widths.set(key, known);
    last = { face, fontFeatureSettings: features, kerning, known };
    return known;
  }

  function keep(known: Map<string, number>, text: string, width: number): number {
    if (++kept > mostWidths) forget();
    else known.set(text, width);
    return width;
  }

  /** In ems, as the canvas shapes the text. */
  function emWidth(text: string, font: SceneFont, face: string): number {
    const known = widthsOf(font, face);
    const width = known.get(text);
    if (width !== undefined) return width;
    setContextFont(context, font, face);
    const shown = context.measureText(text).width / exactSize;
    return keep(known, text, shown + missingSquares(text) - tooWideArabic(text, font, shown));
  }

  /** By how much the brought face of Arabic letters is wider than the one that is missing. */
  function tooWideArabic(text: string, font: SceneFont, shown: number): number {
    const [letter] = text.match(arabic) ?? [];
    if (letter === undefined) return 0;
    const own = context.measureText(letter).width;
    const others = context.measureText(text.replace(arabic, '')).width / exactSize;
    setContextFont(context, font, exactFontCss({ ...font, family: arabicFamily }));
    const isBrought = context.measureText(letter).width === own;
    return isBrought ? (shown - others) * (1 - arabicShare(font.family)) : 0;
  }

  /** Where no typeface has them, small signs show in place of letters; lines still end as if those were there. */
  function missingSquares(text: string): number {
    const found = text.match(squares);
    if (!found) return 0;
    const sign = context.measureText(unknown).width;
    const isMissing = sign < exactSize && context.measureText(found[0]).width === sign;
    return isMissing ? found.length * (1 - sign / exactSize) : 0;
  }

  function measure(text: string, font: SceneFont): number {
    if (text === '' || !(font.size > 0)) return 0;
    if (revision !== displayRevision()) forget();
    const face = exactFontCss(font);
    const spacing = font.letterSpacing ? font.letterSpacing * graphemeSegments(text).length : 0;
    const known = widthsOf(font, face);
    const width = known.get(text);
    if (width !== undefined) return width * font.size + spacing;
    const hasPairs = font.kerning !== false && font.fontFeatureSettings === noLigatures;
    const shaped = font.kerning !== false || (font.fontFeatureSettings && appliesFontFeatures);
    if (!isSimpleScript(text) || (shaped && !hasPairs)) {
      return emWidth(text, font, face) * font.size + spacing;
    }
    let ems = 0;
    let before = '';
    for (const character of graphemeSegments(text)) {
      ems += emWidth(character, font, face);
      if (hasPairs && before !== '') ems += pairKerning(before, character, font, face);
      before = character;
    }
    return keep(known, text, ems) * font.size + spacing;
  }

  /**
   * What stands between two letters, in ems. Not every canvas can leave ligatures out, so that texts without them are
   * measured by their pairs; those that could be ligatures aren't kerned.
   */
  function pairKerning(one: string, other: string, font: SceneFont, face: string): number {
    const pair = one + other;
    if (ligature.test(pair)) return 0;
    const { fontFeatureSettings: _, ...kerned } = font;
    const together = widthsOf(kerned, face).get(pair) ?? emWidth(pair, kerned, face);
    return together - emWidth(one, font, face) - emWidth(other, font, face);
  }

  /** The families that the application brings along are known everywhere. */
  const tableMetrics = (font: SceneFont): FaceLines | undefined => twinOf(font.family)?.lines;

  function fontMetrics(font: SceneFont, text = 'Hg'): FontMetrics | undefined {
    if (revision !== displayRevision()) forget();
    const face = exactFontCss(font);
    const key = `${face}\0${text}`;
    if (!boxes.has(key)) {
      setContextFont(context, font, face);
      const box = context.measureText(text || 'Hg');
      const ascent = box.fontBoundingBoxAscent / exactSize;
      const descent = box.fontBoundingBoxDescent / exactSize;
      const usable = Number.isFinite(ascent) && Number.isFinite(descent) && ascent > 0 && descent >= 0;
      boxes.set(key, usable ? { ascent, descent } : undefined);
    }
    const ems = boxes.get(key);
    return ems && { ascent: ems.ascent * font.size, descent: ems.descent * font.size };
  }

  return {
    appliesFontFeatures,
    measure,
    fontMetrics,
    inkHeight(text, font) {
      setContextFont(context, font, exactFontCss(font).replace(`${exactSize}px`, `${inkSize}px`));
      const { actualBoundingBoxAscent: above, actualBoundingBoxDescent: below } = context.measureText(text);
      const ems = font.size / inkSize;
      return Number.isFinite(above) && Number.isFinite(below)
        ? { ascent: above * ems, descent: below * ems }
        : undefined;
    },
    glyphAdvance(character, font) {
      if (revision !== displayRevision()) forget();
      return emWidth(character, font, exactFontCss(font)) * font.size;
    },
    fontTableMetrics(font): FontTableMetrics | undefined {
      const box = tableMetrics(font) ? undefined : fontMetrics(font);
      const face = tableMetrics(font) ?? (box && standIn(font, box));
      if (!face) return box && { ...box, lineGap: 0 };
      const { ascent, descent, lineGap } = face;
      return {
        ascent: (ascent + lineGap / 2) * font.size,
        descent: (descent + lineGap / 2) * font.size,
        lineGap: lineGap * font.size,
      };
    },
    fontDescender: font => tableMetrics(font)?.descent,
    strikeoutMetrics(font) {
      const face = tableMetrics(font);
      return face && { position: face.strikeoutPosition, size: face.strikeoutSize };
    },
  };
}
