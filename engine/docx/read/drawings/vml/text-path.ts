// Text that is stretched to fill a frame, as watermarks are.
import type { Font } from '#docx/model/font.ts';
import type { TextPrimitive } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

const PROBE = 100;

/** The text with its em box as high and its advance as wide as the frame; none for text without width. */
export function vmlTextPathPrimitives(
  text: string,
  width: number,
  height: number,
  rotation: number,
  measure: TextMeasurer,
  font: Font,
): TextPrimitive[] {
  const probe = { ...font, size: PROBE };
  const advance = measure.measure(text, probe) / PROBE;
  const table = measure.fontTableMetrics?.(probe);
  // The measurer's ascent and descent each hold half of the gap between lines.
  const gap = (table?.lineGap ?? 0) / 2;
  const ascent = table ? (table.ascent - gap) / PROBE : 0.8;
  const descent = table ? (table.descent - gap) / PROBE : 0.2;
  if (!(advance > 0) || !(ascent + descent > 0)) return [];
  const size = height / (ascent + descent);
  return [
    {
      kind: 'text',
      x: -width / 2,
      y: ascent * size - height / 2,
      text,
      font: { ...font, size, scaleX: width / (advance * size) },
      transform: { x: width / 2, y: height / 2, rotation },
    },
  ];
}
