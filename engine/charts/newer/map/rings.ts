// Outlines of regions as short texts: each point by its distance from the last one, both directions in one number.
const letters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_-';
const values = new Map([...letters].map((letter, value) => [letter.charCodeAt(0), value]));

/** The unit of stored charts, in parts of a degree. */
const fineUnits = 100_000;

/** No distance on earth takes more letters. */
const mostLetters = 11;

/** Longitude and latitude of each point in turn, in degrees. A text that ends too early gives the points before its end. */
export function decodeRing(text: string, units = fineUnits): number[] {
  const ring: number[] = [];
  let [x, y, at] = [0, 0, 0];
  while (at < text.length) {
    let [number, scale, count, value] = [0, 1, 0, 32];
    while (value >= 32 && at < text.length) {
      if (++count > mostLetters) return ring;
      value = values.get(text.charCodeAt(at++)) ?? 0;
      number += (value & 31) * scale;
      scale *= 32;
    }
    const [across, up] = pairOf(number);
    x += signed(across);
    y += signed(up);
    ring.push(x / units, y / units);
  }
  return ring;
}

/** Numbers are counted along the diagonals of a grid. */
function pairOf(number: number): readonly [number, number] {
  let diagonal = Math.floor((Math.sqrt(8 * number + 1) - 1) / 2);
  while ((diagonal * (diagonal + 1)) / 2 > number) diagonal--;
  while (((diagonal + 1) * (diagonal + 2)) / 2 <= number) diagonal++;
  const second = number - (diagonal * (diagonal + 1)) / 2;
  return [diagonal - second, second];
}

/** 0, -1, 1, -2, 2 … */
const signed = (value: number) => (value % 2 === 0 ? value / 2 : -(value + 1) / 2);

export function encodeRing(ring: readonly number[], units = fineUnits): string {
  const counted = (value: number) => (value < 0 ? -2 * value - 1 : 2 * value);
  let [x, y, text] = [0, 0, ''];
  for (let at = 0; at + 1 < ring.length; at += 2) {
    const [nextX, nextY] = [Math.round(ring[at]! * units), Math.round(ring[at + 1]! * units)];
    const [across, up] = [counted(nextX - x), counted(nextY - y)];
    let number = ((across + up) * (across + up + 1)) / 2 + up;
    do {
      const rest = Math.floor(number / 32);
      text += letters[(number % 32) + (rest > 0 ? 32 : 0)];
      number = rest;
    } while (number > 0);
    [x, y] = [nextX, nextY];
  }
  return text;
}
