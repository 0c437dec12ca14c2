// Borders of round dots: around pictures, their first dot lies at the other end of the side that closes the ring, and the
// others follow counter-clockwise.
import type { Outline } from '#drawing/model/paint.ts';
import type { PathCommand, PathPrimitive, Primitive } from '#types/scene.ts';

/** The border as it is drawn; nothing else changes. */
export function withRoundDots(
  painted: readonly Primitive[],
  { dashStyle, lineCap }: Outline,
): readonly Primitive[] {
  if (dashStyle !== 'dot' || lineCap !== 'rnd') return painted;
  return painted.map(item => (item.kind === 'path' && item.stroke && item.dash ? turnedAround(item) : item));
}

function turnedAround(border: PathPrimitive): PathPrimitive {
  const { dash = [], strokeWidth = 1, commands } = border;
  const period = dash.reduce((sum, length) => sum + length, 0);
  const dashOffset = (((period - strokeWidth) % period) + period) % period;
  return { ...border, commands: reversedRing(commands), ...(dashOffset && { dashOffset }) };
}

/** The same closed outline the other way round, from the same beginning; others stay as they are. */
function reversedRing(commands: readonly PathCommand[]): readonly PathCommand[] {
  const isOneRing = commands.filter(([name]) => name === 'M').length === 1 && commands.at(-1)?.[0] === 'Z';
  if (!isOneRing) return commands;
  const sides = commands.slice(0, -1);
  const ends = sides.map(side => side.slice(-2) as [number, number]);
  const back = sides.slice(1).map((side, at): PathCommand => {
    const [name, ...numbers] = side as readonly [string, ...number[]];
    const [x, y] = ends[at]!;
    if (name === 'C') return ['C', numbers[2]!, numbers[3]!, numbers[0]!, numbers[1]!, x, y];
    return name === 'Q' ? ['Q', numbers[0]!, numbers[1]!, x, y] : ['L', x, y];
  });
  return [['M', ...ends[0]!], ['L', ...ends.at(-1)!], ...back.toReversed(), ['Z']];
}
