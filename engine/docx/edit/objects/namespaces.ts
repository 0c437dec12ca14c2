// The namespaces under which drawings are written.
import { emuPerPoint } from '#types/units.ts';

/**
 * The keys are the very prefixes that `declared` writes, so renaming one changes the markup.
 */
export const namespaces = {
  a: 'http://schemas.openxmlformats.org/drawingml/2006/main',
  pic: 'http://schemas.openxmlformats.org/drawingml/2006/picture',
  r: 'http://schemas.openxmlformats.org/officeDocument/2006/relationships',
  wp: 'http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing',
  wps: 'http://schemas.microsoft.com/office/word/2010/wordprocessingShape',
  wpg: 'http://schemas.microsoft.com/office/word/2010/wordprocessingGroup',
  mc: 'http://schemas.openxmlformats.org/markup-compatibility/2006',
  a14: 'http://schemas.microsoft.com/office/drawing/2010/main',
  asvg: 'http://schemas.microsoft.com/office/drawing/2016/SVG/main',
  adec: 'http://schemas.microsoft.com/office/drawing/2017/decorative',
} as const;

/**
 * Each declaration starts with a space, so the result goes straight after a tag name; without
 * prefixes it is empty.
 */
export const declared = (...prefixes: readonly (keyof typeof namespaces)[]): string =>
  prefixes.map(prefix => ` xmlns:${prefix}="${namespaces[prefix]}"`).join('');

/**
 * Rounded, because drawing markup takes whole EMU: a third of a point becomes 4233.
 */
export const emu = (points: number): number => Math.round(points * emuPerPoint);
