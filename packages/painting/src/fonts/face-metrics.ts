// What the tables of one face say of its lines, in ems.
import type { FontTables } from './font-file.ts';

export interface FaceMetrics {
  readonly ascent: number;
  readonly descent: number;
  readonly lineGap: number;
  readonly strikeoutPosition: number;
  readonly strikeoutSize: number;
  /** Below the baseline, where the face has an underline. */
  readonly underlinePosition: number;
  readonly underlineSize: number;
  readonly eastAsian?: boolean;
}

export const metricTables = ['head', 'hhea', 'OS/2', 'post'] as const;

/** Nothing for a face without a usable head or line table. */
export function faceMetrics(tables: FontTables): FaceMetrics | undefined {
  const head = tables.get('head');
  const hhea = tables.get('hhea');
  const os2 = tables.get('OS/2');
  const post = tables.get('post');
  const em = head && head.byteLength >= 20 ? head.getUint16(18) : 0;
  if (!em || !hhea || hhea.byteLength < 10) return undefined;
  let lines = [hhea.getInt16(4), -hhea.getInt16(6), hhea.getInt16(8)];
  if (lines[0]! + lines[1]! <= 0 && os2 && os2.byteLength >= 78) {
    lines = [os2.getUint16(74), os2.getUint16(76), 0];
  }
  const [ascent, descent, lineGap] = lines.map(value => value / em) as [number, number, number];
  const eastAsian = os2 && os2.byteLength >= 86 && (os2.getUint32(78) & 0x3e0000) !== 0;
  return {
    ascent,
    descent,
    lineGap: Math.max(0, lineGap),
    strikeoutPosition: os2 && os2.byteLength >= 30 ? os2.getInt16(28) / em : 0.25,
    strikeoutSize: os2 && os2.byteLength >= 30 ? os2.getInt16(26) / em : 0.05,
    underlinePosition: post && post.byteLength >= 12 ? -post.getInt16(8) / em : 0.1,
    underlineSize: post && post.byteLength >= 12 ? post.getInt16(10) / em : 0.05,
    ...(eastAsian && { eastAsian }),
  };
}
