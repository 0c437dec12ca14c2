// The look of a cell's text in the field over it, so that it stays in its place when somebody begins to edit it.
import { pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import { fontCss } from '#painting/scene/font-css.ts';
import { sceneFont } from '#xlsx/grid/text/scene-font.ts';
import type { CellFont } from '#xlsx/model/style.ts';

export function setFieldFont({ style }: HTMLElement, font: CellFont, zoom: number): void {
  const drawn = sceneFont(font, zoom);
  style.font = fontCss(drawn);
  const measure = pageMeasurer();
  const [line, face] = [measure.fontTableMetrics(drawn), measure.fontMetrics(drawn)];
  if (!line || !face) return;
  const height = Math.round(line.ascent + line.descent);
  const [ascent, descent] = [Math.round(face.ascent), Math.round(face.descent)];
  style.lineHeight = `${height}px`;
  // The browser shares out what a line has beyond its letters evenly.
  const below = height - ascent - Math.floor((height - ascent - descent) / 2);
  style.setProperty('--lower', `${Math.round(below - line.descent)}px`);
}
