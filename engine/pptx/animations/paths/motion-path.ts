// The way along which an effect leads a shape, read from its stored text and written back. Points are shares of the slide,
// and count from where the shape stands.

export interface PathPoint {
  readonly x: number;
  readonly y: number;
}

/** A line, or a curve with its two control points. */
export type PathSegment =
  | { readonly kind: 'L'; readonly to: PathPoint }
  | { readonly kind: 'C'; readonly c1: PathPoint; readonly c2: PathPoint; readonly to: PathPoint };

export interface MotionPath {
  readonly start: PathPoint;
  readonly segments: readonly PathSegment[];
  readonly closed: boolean;
}

const token = /\s*,?\s*([A-Za-z]|[-+]?(?:\d+\.?\d*|\.\d+)(?:[eE][-+]?\d+)?)\s*/y;

/** Nothing for texts that hold no path, several of them, or anything else. */
export function readMotionPath(text: string): MotionPath | undefined {
  const tokens = tokensOf(text.trim());
  const numbers = () => {
    const found: number[] = [];
    while (tokens && typeof tokens[0] === 'number') found.push(tokens.shift() as number);
    return found;
  };
  if (tokens?.shift()?.toString().toUpperCase() !== 'M') return undefined;
  const [x, y, ...more] = numbers();
  if (x === undefined || y === undefined) return undefined;
  const start = { x, y };
  const segments: PathSegment[] = [];
  // Points behind the first are lines to them.
  let letter: string | undefined = more.length > 0 ? 'L' : undefined;
  let values = more;
  let closed = false;
  for (;;) {
    if (letter !== undefined && !addSegments(segments, start, letter, values)) return undefined;
    letter = tokens.shift() as string | undefined;
    if (letter === undefined || /^[ez]$/i.test(letter)) break;
    values = numbers();
  }
  if (letter?.toUpperCase() === 'Z') closed = true;
  const isOver = tokens.every(each => /^[ez]$/i.test(String(each)));
  return isOver && segments.length > 0 ? { start, segments, closed } : undefined;
}

function tokensOf(text: string): (string | number)[] | undefined {
  const found: (string | number)[] = [];
  token.lastIndex = 0;
  while (token.lastIndex < text.length) {
    const match = token.exec(text);
    if (!match || Math.abs(Number(match[1])) === Infinity) return undefined;
    found.push(/^[A-Za-z]$/.test(match[1]!) ? match[1]! : Number(match[1]));
  }
  return found;
}

/** Small letters count from the point before. */
function addSegments(
  segments: PathSegment[],
  start: PathPoint,
  letter: string,
  values: readonly number[],
): boolean {
  const kind = letter.toUpperCase();
  const size = kind === 'C' ? 6 : kind === 'L' ? 2 : 0;
  if (size === 0 || values.length === 0 || values.length % size !== 0) return false;
  for (let at = 0; at < values.length; at += size) {
    const from = letter === kind ? { x: 0, y: 0 } : (segments.at(-1)?.to ?? start);
    const point = (index: number): PathPoint => ({
      x: from.x + values[at + 2 * index]!,
      y: from.y + values[at + 2 * index + 1]!,
    });
    segments.push(
      kind === 'L' ? { kind, to: point(0) } : { kind: 'C', c1: point(0), c2: point(1), to: point(2) },
    );
  }
  return true;
}

/** Its start, then the points of each segment, with those that only pull at it. */
export function pointsOf({ start, segments }: MotionPath): readonly PathPoint[] {
  return [start, ...segments.flatMap(each => (each.kind === 'C' ? [each.c1, each.c2, each.to] : [each.to]))];
}

/** The path with each of its points moved. */
export function mapPath(path: MotionPath, change: (point: PathPoint) => PathPoint): MotionPath {
  return {
    ...path,
    start: change(path.start),
    segments: path.segments.map(each =>
      each.kind === 'C'
        ? { kind: 'C', c1: change(each.c1), c2: change(each.c2), to: change(each.to) }
        : { kind: 'L', to: change(each.to) },
    ),
  };
}

/** The other way round: it ends where it began. */
/** The same way from another start; nothing for a text that holds none. */
export function shiftedPath(text: string, { x, y }: PathPoint): string | undefined {
  const path = readMotionPath(text);
  return path && writeMotionPath(mapPath(path, point => ({ x: point.x + x, y: point.y + y })));
}

export function reversed(path: MotionPath): MotionPath {
  const ends = [path.start, ...path.segments.map(({ to }) => to)];
  const segments = path.segments
    .map((each, index): PathSegment => {
      const to = ends[index]!;
      return each.kind === 'C' ? { kind: 'C', c1: each.c2, c2: each.c1, to } : { kind: 'L', to };
    })
    .reverse();
  return { ...path, start: ends.at(-1)!, segments };
}

/** Five decimals; what would vanish there is written with an exponent. */
export function pathNumber(value: number): string {
  if (value !== 0 && Math.abs(value) < 0.000005) {
    const [mantissa = '', exponent = ''] = value.toExponential(5).split('e');
    return `${Number(mantissa)}E${exponent.replace('+', '')}`;
  }
  const rounded = Math.round(value * 100000) / 100000 || 0;
  // Numbers this small would come out with an exponent.
  return rounded.toFixed(5).replace(/\.?0+$/, '');
}

export function writeMotionPath({ start, segments, closed }: MotionPath): string {
  const text = ({ x, y }: PathPoint) => [pathNumber(x), pathNumber(y)];
  return [
    'M',
    ...text(start),
    ...segments.flatMap(each =>
      each.kind === 'C'
        ? ['C', ...text(each.c1), ...text(each.c2), ...text(each.to)]
        : ['L', ...text(each.to)],
    ),
    ...(closed ? ['Z'] : []),
    '',
  ].join(' ');
}
