// Measures the text of cells where scripts run, which have no fonts: by the widths that were measured elsewhere.
import { pageStyle } from '#pptx/generate/css/computed-style.ts';
import { tableMeasure, type WidthTables } from '#pptx/generate/html-slide/layout/width-tables.ts';
import type { SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

export function measurerOf(widths: WidthTables): TextMeasurer {
  const { widthPx, lineHeightPx } = tableMeasure(widths);
  const look = ({ family, size, bold = false }: SceneFont) => ({
    ...pageStyle.look,
    family,
    sizePx: size,
    bold,
  });
  return {
    measure: (text, font) => widthPx(text, look(font)),
    fontMetrics: font => ({ ascent: lineHeightPx(look(font)), descent: 0 }),
  };
}
