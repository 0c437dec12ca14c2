// Numbers as fractions: "# ?/?", "??/100".
import { FIGURE_SPACE, SLASH_SPACE } from './marks.ts';
import { fillWhole, literalText, type Rendered } from './render-number.ts';
import type { FormatToken } from './tokens.ts';

/**
 * The numbers are indexes into the section's tokens, in ascending order. `whole` is empty for a
 * plain fraction such as "?/?", and `denominator` is empty when `fixed` is set.
 */
interface FractionLayout {
  readonly whole: readonly number[];
  readonly numerator: readonly number[];
  readonly slash: number;
  readonly denominator: readonly number[];
  /** Of a denominator that the code gives as a number. */
  readonly fixed: number | undefined;
}

/** Where the parts of a fraction lie, or nothing when the section shows none. */
export function fractionLayout(tokens: readonly FormatToken[]): FractionLayout | undefined {
  const slash = tokens.findIndex(token => token.type === 'slash');
  if (slash < 0) return undefined;
  const isDigit = (index: number) => tokens[index]?.type === 'digit';
  const isBetween = (index: number) => isSign(tokens[index]);
  const numerator: number[] = [];
  // Walks outwards from the slash, past literals and spacers, so text between the digits and the
  // bar doesn't hide them. The first other token ends a run of digits.
  let at = slash - 1;
  while (isBetween(at)) at--;
  while (isDigit(at)) numerator.unshift(at--);
  const denominator: number[] = [];
  at = slash + 1;
  while (isBetween(at)) at++;
  const given = tokens[at]?.type === 'denominator' ? Number(tokens[at].text) : undefined;
  while (isDigit(at)) denominator.push(at++);
  if (numerator.length === 0 || (denominator.length === 0 && given === undefined)) return undefined;
  const whole = tokens.flatMap((token, index) =>
    token.type === 'digit' && index < numerator[0] ? [index] : [],
  );
  return { whole, numerator, slash, denominator, fixed: given };
}

const isSign = (token: FormatToken | undefined) => token?.type === 'literal' || token?.type === 'spacer';

/** The text of a number that isn't negative. */
export function renderFraction(
  tokens: readonly FormatToken[],
  layout: FractionLayout,
  value: number,
): Rendered {
  const { whole, numerator, slash, denominator, fixed } = layout;
  const mixed = whole.length > 0;
  // Without whole places everything goes into the numerator: 2.5 in "?/?" becomes 5/2.
  const base = mixed ? Math.floor(value) : 0;
  const largest = 10 ** Math.min(denominator.length, 15) - 1;
  // Drops the noise of the subtraction: 2.3 - 2 gives 0.2999999999999998, which becomes 0.3 again.
  const rest = Number((value - base).toPrecision(15));
  const [near, bottom] = fixed === undefined ? approximate(rest, largest) : [Math.round(rest * fixed), fixed];
  // Rounding can fill the fraction up: 2.996 in "# ??/100" gives 100/100, which must show as 3.
  const carried = mixed && near >= bottom;
  const units = carried ? base + 1 : base;
  const top = carried ? 0 : near;
  const texts = new Map<number, string>();
  const zero = units === 0 && top === 0;
  // An empty string leaves a whole part of zero out beside a fraction, so 0.5 in "# ?/?" is 1/2; a
  // value shown as zero still gets its "0".
  fillWhole(tokens, whole, units > 0 || (mixed && top === 0) ? String(units) : '', '', texts);
  const has = (places: readonly number[], digit: string) =>
    places.some(place => tokens[place]!.text === digit);
  // Digits that stand below each other leave room where nothing is shown.
  const room = (width: string) => (has([...whole, ...numerator, ...denominator], '?') ? width : '');
  const showsFraction = !mixed || top > 0 || has(numerator, '0');
  const showsWhole = units > 0 || top === 0 || has(whole, '0');
  if (mixed && !(showsWhole && showsFraction)) {
    // The sign between them belongs to the part that isn't there.
    for (let at = whole.at(-1)! + 1; at < numerator[0]!; at++) {
      if (isSign(tokens[at])) texts.set(at, room(' '.repeat(literalText(tokens[at]!).length)));
    }
  }
  if (!showsFraction) {
    // Before a fixed denominator the room is kept even without a "?" in the code.
    const blank = fixed === undefined ? room : (width: string) => width;
    for (const place of numerator) texts.set(place, blank(FIGURE_SPACE));
    texts.set(slash, blank(SLASH_SPACE));
    for (const place of denominator) texts.set(place, blank(FIGURE_SPACE));
    tokens.forEach((token, index) => {
      if (token.type === 'denominator') texts.set(index, FIGURE_SPACE.repeat(token.text.length));
    });
  } else {
    fillWhole(tokens, numerator, String(top), '', texts);
    // A fixed denominator has no entry in `texts`; its token's own text is shown by the join
    // below.
    if (fixed === undefined) fillDenominator(tokens, denominator, bottom, texts);
  }
  return { text: tokens.map((token, index) => texts.get(index) ?? literalText(token)).join(''), zero };
}

/** Denominators stand left in their places, so that fractions line up at the bar. */
function fillDenominator(
  tokens: readonly FormatToken[],
  places: readonly number[],
  value: number,
  texts: Map<number, string>,
): void {
  // Each "0" place asks for a digit, so 5 in "00" is written 05, while 8 in "??" is followed by a
  // figure space.
  const zeros = places.filter(place => tokens[place].text === '0').length;
  const digits = String(value).padStart(zeros, '0');
  places.forEach((place, index) => {
    const last = index === places.length - 1;
    const own = last ? digits.slice(index) : (digits[index] ?? '');
    texts.set(place, own || (tokens[place].text === '?' ? FIGURE_SPACE : ''));
  });
}

/** The best numerator and denominator for a number, with a denominator up to `largest`. */
function approximate(value: number, largest: number): [number, number] {
  if (!(value > 0) || value === Number.POSITIVE_INFINITY) return [0, 1];
  // Expands the value as a continued fraction; `before` and `last` are its two latest
  // approximations, started from 0/1 and 1/0 so that the first round yields the whole part over 1.
  let [before, last] = [
    [0, 1],
    [1, 0],
  ];
  let rest = value;
  for (let round = 0; round < 64; round++) {
    const whole = Math.floor(rest);
    const next = [whole * last[0] + before[0], whole * last[1] + before[1]];
    if (next[1] > largest || next[0] > Number.MAX_SAFE_INTEGER) break;
    [before, last] = [last, next];
    // Stopping here also keeps the next line from dividing by zero.
    if (rest - whole < 1e-12) return [last[0], last[1]];
    rest = 1 / (rest - whole);
  }
  // Still 1/0 when the first round broke off, because the value is beyond the safe integers.
  if (last[1] === 0) return [Math.round(value), 1];
  // The step that broke off was too long, but a shorter one may fit and come closer. For 0.305 up
  // to 9, `before` is 0/1 and `last` 1/3; two steps give 2/7, which is nearer than 1/3.
  const steps = Math.floor((largest - before[1]) / last[1]);
  const between = [before[0] + steps * last[0], before[1] + steps * last[1]];
  const distance = (pair: readonly number[]) => Math.abs(pair[0] / pair[1] - value);
  return between[1] > 0 && distance(between) < distance(last) ? [between[0], between[1]] : [last[0], last[1]];
}
