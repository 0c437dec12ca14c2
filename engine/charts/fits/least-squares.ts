// Coefficients by which columns of numbers come closest to a row of observed ones.

/**
 * One coefficient for each column; nothing where the columns don't tell it, such as two columns that say the same.
 * Every column is made independent of those before it, twice, since once leaves rests of rounding.
 */
export function leastSquares(
  columns: readonly (readonly number[])[],
  observed: readonly number[],
): number[] | undefined {
  const independent: number[][] = [];
  const shares: number[][] = columns.map(() => columns.map(() => 0));
  const least = 2 ** -52 * Math.max(observed.length, columns.length);
  for (const [index, column] of columns.entries()) {
    const rest = [...column];
    for (let pass = 0; pass < 2; pass++) {
      for (const [place, other] of independent.entries()) {
        const share = product(other, rest);
        shares[place]![index]! += share;
        for (let row = 0; row < rest.length; row++) rest[row]! -= share * other[row]!;
      }
    }
    const length = Math.sqrt(product(rest, rest));
    if (!(length > least * Math.sqrt(product(column, column))) || !Number.isFinite(length)) return undefined;
    shares[index]![index] = length;
    independent.push(rest.map(value => value / length));
  }
  const coefficients = independent.map(column => product(column, observed));
  for (let index = columns.length - 1; index >= 0; index--) {
    for (let later = index + 1; later < columns.length; later++) {
      coefficients[index]! -= shares[index]![later]! * coefficients[later]!;
    }
    coefficients[index]! /= shares[index]![index]!;
  }
  return coefficients.every(Number.isFinite) ? coefficients : undefined;
}

const product = (one: readonly number[], other: readonly number[]): number =>
  one.reduce((sum, value, index) => sum + value * other[index]!, 0);
