// Numbers by the pictures of fields, such as `$#,##0.00` or `0 'days'`. They aren't those of cells: letters and all signs but
// a few stand for themselves, and a percent sign is no more than that.

const PLACE = /[0#x]/;

/** What a picture shows for each of its signs. */
type Piece =
  | { readonly kind: 'text'; readonly text: string }
  | { readonly kind: 'place'; readonly sign: string; readonly isFraction: boolean }
  | { readonly kind: 'point' }
  | { readonly kind: 'sign'; readonly sign: string };

interface Picture {
  readonly pieces: readonly Piece[];
  readonly hasThousands: boolean;
}

/** A number as a picture asks for it. After semicolons may stand others, for negative numbers and for 0. */
export function pictureText(value: number, picture: string): string {
  const [plain = '', negative, zero] = picture
    .match(/(?:'[^']*'?|[^;'])*(?:;|$)/g)!
    .map(part => part.replace(/;$/, ''));
  if (value === 0 && zero) return written(0, readPicture(zero), false);
  if (value < 0 && negative) return written(-value, readPicture(negative), false);
  return written(Math.abs(value), readPicture(plain), value < 0);
}

function readPicture(text: string): Picture {
  const pieces: Piece[] = [];
  let hasThousands = false;
  let isFraction = false;
  const hasPlaces = () => pieces.some(piece => piece.kind === 'place');
  for (let at = 0; at < text.length; at++) {
    const sign = text[at]!;
    const isBeforePlace = PLACE.test(text[at + 1] ?? '');
    if (sign === "'") {
      const end = text.indexOf("'", at + 1);
      pieces.push({ kind: 'text', text: text.slice(at + 1, end < 0 ? undefined : end) });
      at = end < 0 ? text.length : end;
    } else if (PLACE.test(sign)) pieces.push({ kind: 'place', sign, isFraction });
    else if (sign === '.' && isBeforePlace && !isFraction) {
      isFraction = true;
      pieces.push({ kind: 'point' });
    } else if (sign === ',' && isBeforePlace) hasThousands = true;
    else if (/[-+]/.test(sign) && !hasPlaces()) pieces.push({ kind: 'sign', sign });
    else pieces.push({ kind: 'text', text: sign });
  }
  return { pieces, hasThousands };
}

function written(value: number, { pieces, hasThousands }: Picture, isNegative: boolean): string {
  const places = pieces.filter(piece => piece.kind === 'place');
  const fractions = places.filter(place => place.isFraction);
  const [whole = '', fraction = ''] = rounded(value, fractions.length).split('.');
  const digits = whole === '0' ? '' : whole;
  // Digits that nobody has to see at the end.
  const shown = fractions.reduce(
    (last, { sign }, at) => (sign !== '#' || /[1-9]/.test(fraction.slice(at)) ? at + 1 : last),
    0,
  );
  const isMinus = isNegative && /[1-9]/.test(whole + fraction);
  const wholePlaces = places.length - fractions.length;
  let left = wholePlaces;
  let passed = 0;
  const grouped = (from: number, to: number) =>
    [...digits.slice(from, to)]
      .map((digit, at) => {
        const behind = digits.length - from - at - 1;
        return hasThousands && behind > 0 && behind % 3 === 0 ? `${digit},` : digit;
      })
      .join('');
  const text = pieces.map(piece => {
    if (piece.kind === 'text') return piece.text;
    if (piece.kind === 'sign') return isMinus ? '-' : piece.sign === '+' && value !== 0 ? '+' : '';
    if (piece.kind === 'point')
      return (wholePlaces > 0 ? '' : grouped(0, digits.length)) + (shown > 0 ? '.' : '');
    if (piece.isFraction) return passed++ < shown ? fraction[passed - 1]! : '';
    left--;
    const at = digits.length - left - 1;
    if (at < 0) return piece.sign === '0' ? '0' : '';
    // The first place also takes the digits for which there is none.
    return grouped(left === wholePlaces - 1 && piece.sign !== 'x' ? 0 : at, at + 1);
  });
  const hasSign = pieces.some(piece => piece.kind === 'sign');
  return (isMinus && !hasSign ? '-' : '') + text.join('');
}

/** Halves go up, however a computer stores them. */
function rounded(value: number, digits: number): string {
  const scale = 10 ** digits;
  const whole = Math.round(value * scale * (1 + Number.EPSILON));
  return Number.isSafeInteger(whole) ? (whole / scale).toFixed(digits) : value.toFixed(digits);
}
