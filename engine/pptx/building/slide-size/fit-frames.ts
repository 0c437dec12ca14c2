// Where a frame lies after its slide has changed its size: exact arithmetic in whole EMU, one axis at a time.

/** A frame along one axis. */
export interface Span {
  readonly offset: number;
  readonly extent: number;
}

/** A slide's extent along one axis, before and after. */
export interface AxisChange {
  readonly from: number;
  readonly to: number;
}

/** A scale as a quotient, so that nothing is lost on the way. */
export interface Scale {
  readonly numerator: number;
  readonly denominator: number;
}

/** The nearest whole number to a quotient; a half goes up. */
function roundQuotient(dividend: bigint, divisor: bigint): bigint {
  return floorQuotient(2n * dividend + divisor, 2n * divisor);
}

function floorQuotient(dividend: bigint, divisor: bigint): bigint {
  const quotient = dividend / divisor;
  return dividend % divisor < 0n ? quotient - 1n : quotient;
}

export function scaleExtent(extent: number, { numerator, denominator }: Scale): number {
  return Number(roundQuotient(BigInt(extent) * BigInt(numerator), BigInt(denominator)));
}

/** A frame of a new extent whose center keeps its place in relation to the slide. */
export function placeFrameAxis(span: Span, extent: number, change: AxisChange): Span {
  const [from, to] = [BigInt(change.from), BigInt(change.to)];
  const center = centerFromMiddle(span, change.from);
  const dividend = to * from + 2n * center * to - BigInt(extent) * from;
  const divisor = 2n * from;
  const rest = dividend % divisor;
  const isHalf = rest === from || rest === -from;
  const offset = isHalf
    ? offsetAtHalf((Number(center) + change.from / 2) / change.from, to, BigInt(extent))
    : roundQuotient(dividend, divisor);
  return { offset: Number(offset), extent };
}

/** A frame that is scaled like everything else on the slide, which then lies in the middle of the new one. */
export function fitSlideFrameAxis(span: Span, change: AxisChange, scale: Scale): Span {
  const [from, to] = [BigInt(change.from), BigInt(change.to)];
  const [numerator, denominator] = [BigInt(scale.numerator), BigInt(scale.denominator)];
  const extent = roundQuotient(BigInt(span.extent) * numerator, denominator);
  const center = centerFromMiddle(span, change.from);
  const inside = roundQuotient(
    from * numerator + 2n * center * numerator - extent * denominator,
    2n * denominator,
  );
  const offset = roundQuotient(
    2n * inside * denominator + to * denominator - from * numerator,
    2n * denominator,
  );
  return { offset: Number(offset), extent: Number(extent) };
}

/** How far a frame's center lies from its slide's; half a unit counts as a whole one. */
function centerFromMiddle({ offset, extent }: Span, slide: number): bigint {
  return -floorQuotient(-(2n * BigInt(offset) + BigInt(extent) - BigInt(slide)), 2n);
}

/**
 * Office keeps a center as a fraction of the slide in double precision. Between two whole offsets that fraction's
 * last bit decides, so it is taken as the exact number that it stands for.
 */
function offsetAtHalf(center: number, to: bigint, extent: bigint): bigint {
  const bits = 200;
  const exact = BigInt(center * 2 ** bits);
  return (2n * exact * to + ((1n - extent) << BigInt(bits))) >> BigInt(bits + 1);
}

/** The attributes that hold lengths of text, by element. */
const textLengths: readonly (readonly [elements: RegExp, attributes: readonly string[]])[] = [
  [/^(?:defRPr|rPr|endParaRPr)$/, ['sz']],
  [/^(?:lvl[1-9]pPr|pPr)$/, ['marL', 'marR', 'indent', 'defTabSz']],
  [/^(?:spcPts|buSzPts)$/, ['val']],
  [/^tab$/, ['pos']],
];

/** Those that hold places and sizes of shapes, and the margins of their text. */
const shapeLengths: typeof textLengths = [
  [/^(?:off|chOff)$/, ['x', 'y']],
  [/^(?:ext|chExt)$/, ['cx', 'cy']],
  [/^bodyPr$/, ['lIns', 'tIns', 'rIns', 'bIns']],
];

/** Markup with the sizes, indents, spacing and tab stops of its text scaled. */
export const scaleTextStyleAttributes = (markup: string, factor: number): string =>
  scaled(markup, factor, textLengths);

/** Markup with all its shapes and their text scaled, as in the drawing of a diagram. */
export const scaleDrawing = (markup: string, factor: number): string =>
  scaled(markup, factor, [...textLengths, ...shapeLengths]);

function scaled(markup: string, factor: number, lengths: typeof textLengths): string {
  return markup.replace(/<(?:[\w.-]+:)?([A-Za-z]\w*)\s[^<>]*>/g, (tag, name: string) => {
    const names = lengths.find(([elements]) => elements.test(name))?.[1];
    if (names === undefined) return tag;
    return tag.replace(
      /(\s)(\w+)(\s*=\s*["'])(-?)(\d+)(?=["'])/g,
      (whole, space, key, equals, sign, digits) =>
        names.includes(key) ? `${space}${key}${equals}${sign}${Math.round(Number(digits) * factor)}` : whole,
    );
  });
}
