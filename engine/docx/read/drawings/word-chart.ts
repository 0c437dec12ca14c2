// The chart in a part of a Word document, in the document's theme.
import type { Chart } from '#charts/model/chart.ts';
import { storedChart } from '#charts/stored-chart.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { relatedRoot } from '#docx/read/scope.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import { readFormatScheme } from '#drawing/theme/format-scheme.ts';
import { readThemeScheme } from '#drawing/theme/theme-scheme.ts';

/** Nothing where the part holds none that can be drawn. */
export function wordChart(
  { package: source, part: main }: Pick<WordDocumentModel, 'package' | 'part'>,
  part: string,
): { readonly chart: Chart | undefined; readonly colors: ColorsBySlot } {
  // The theme hangs on the main document part, while the other related parts below are looked up
  // from the chart's own part.
  const themeRoot = relatedRoot(source, main, 'theme');
  const theme = readThemeScheme(themeRoot);
  // Handed over as a function, so none of the chart's parts are read until storedChart asks for
  // them.
  const readParts = () => {
    const drawn = source.related(part, 'chartUserShapes');
    // A relationship can name a part that the package lacks, so its presence is checked before its
    // XML is read.
    const drawing =
      drawn !== undefined && source.has(drawn) ? { part: drawn, root: source.xml(drawn) } : undefined;
    const related = (kind: string) => relatedRoot(source, part, kind);
    return {
      root: source.xml(part),
      themeOverride: related('themeOverride'),
      style: related('chartStyle'),
      palette: related('chartColorStyle'),
      drawing,
    };
  };
  const chart = storedChart(readParts, { theme, formats: readFormatScheme(themeRoot), colors: {} });
  // The theme's colors are returned even when chart is undefined.
  return { chart, colors: theme.colors };
}
