// Text as Word measures it: every letter as wide as its face says, without kerning unless the run asks for it, and
// lines as high as the face's own tables say.
import { remembered } from '#core/lists/remembered.ts';
import type { Font } from '#docx/model/font.ts';
import { displayRevision } from '#painting/fonts/display-families.ts';
import { missingFace } from '#painting/fonts/missing-faces.ts';
import { graphemeSegments, isSimpleScript } from '#painting/scene/graphemes.ts';
import type { SceneFont } from '#types/scene.ts';
import type { FontMetrics, TextMeasurer } from '#types/text-measurer.ts';
import { eastAsianLines, symbolLines } from './face-lines.ts';

export interface WordMeasurer extends TextMeasurer {
  fontMetrics(font: SceneFont): LineMetrics;
}

/** Ascent and descent each hold half of the gap that the face asks for between lines, if it does. */
interface LineMetrics extends FontMetrics {
  readonly lineGap?: number;
}

/** Space that faces made for Chinese, Japanese and Korean get above and below their lines, as a share of their height. */
const EAST_ASIAN_LEADING = 0.3;

let measurerOver = remembered(wordMeasurer);
let revision = displayRevision();

/** The one Word measurer over a host's: what it learned of a font serves all documents, until faces arrive. */
export function createWordTextMeasurer(host: TextMeasurer): WordMeasurer {
  if (revision !== displayRevision()) measurerOver = remembered(wordMeasurer);
  revision = displayRevision();
  return measurerOver(host);
}

interface Face {
  /** Of the characters below U+0250, as they are asked for. */
  readonly advances: Float64Array;
  readonly scale: number;
  metrics?: LineMetrics;
}

function wordMeasurer(host: TextMeasurer): WordMeasurer {
  const faces = new WeakMap<SceneFont, Face>();
  const faceOf = (font: SceneFont): Face => {
    let face = faces.get(font);
    if (!face) {
      const missing = missingFace(font, host.fontMetrics(font));
      const scale = (font.scaleX && font.scaleX > 0 ? font.scaleX : 1) * (missing?.widens ?? 1);
      const { size } = font;
      const { ascent, descent } = missing ?? {};
      const metrics = ascent && descent && { ascent: ascent * size, descent: descent * size };
      faces.set(
        font,
        (face = { advances: new Float64Array(0x250).fill(-1), scale, ...(metrics && { metrics }) }),
      );
    }
    return face;
  };

  function measure(text: string, font: SceneFont): number {
    const face = faceOf(font);
    if (font.letterSpacing || font.kerning !== false || !host.glyphAdvance) {
      return host.measure(text, font) * face.scale;
    }
    let width = 0;
    for (let at = 0; at < text.length; at++) {
      const code = text.charCodeAt(at);
      if (code < 0x20 || code >= 0x250) return measureOther(text, font) * face.scale;
      let advance = face.advances[code]!;
      if (advance < 0) {
        advance = host.glyphAdvance(text[at]!, font) ?? host.measure(text[at]!, font);
        face.advances[code] = advance;
      }
      width += advance;
    }
    return width * face.scale;
  }

  function measureOther(text: string, font: SceneFont): number {
    if (!isSimpleScript(text)) return host.measure(text, font);
    let width = 0;
    for (const character of graphemeSegments(text))
      width += host.glyphAdvance?.(character, font) ?? Number.NaN;
    return Number.isFinite(width) ? width : host.measure(text, font);
  }

  function fontMetrics(font: SceneFont): LineMetrics {
    const face = faceOf(font);
    face.metrics ??= lineMetrics(font);
    return face.metrics;
  }

  function lineMetrics(font: SceneFont): LineMetrics {
    const symbol = symbolLines((font as Font).runFamily);
    if (symbol) return { ascent: symbol.ascent * font.size, descent: symbol.descent * font.size };
    const own = eastAsianLines(font.family);
    if (own) {
      const extra = (EAST_ASIAN_LEADING * (own.ascent + own.descent)) / 2;
      return { ascent: (own.ascent + extra) * font.size, descent: (own.descent + extra) * font.size };
    }
    const table = host.fontTableMetrics?.(font);
    if (!table) return host.fontMetrics(font) ?? { ascent: 0.95 * font.size, descent: 0.25 * font.size };
    return table;
  }

  return { ...host, measure, fontMetrics };
}
