// Marks in front of paths that are kept as texts: `[F:0]` for one that isn't filled, `[F:lighten]` for one that is filled in
// another way, then `[S:0]` for one that no line follows.
import type { OutlinePath } from './outline-paths.ts';

type PathPaint = Pick<OutlinePath, 'fill' | 'stroke'>;

const ways: ReadonlySet<string> = new Set(['lighten', 'lightenLess', 'darken', 'darkenLess']);

export const pathMarks = ({ fill, stroke }: PathPaint): string =>
  `${fill === 'norm' ? '' : `[F:${fill === 'none' ? '0' : fill}]`}${stroke ? '' : '[S:0]'}`;

/** A path apart from its marks. */
export function readPathMarks(text: string): PathPaint & { readonly data: string } {
  const [found, way, unstroked] = /^(?:\[F:(\w+)\])?(\[S:0\])?/.exec(text)!;
  const fill = way === '0' ? 'none' : way && ways.has(way) ? (way as PathPaint['fill']) : 'norm';
  return { fill, stroke: !unstroked, data: text.slice(found.length) };
}
