// Ids of new points in a diagram's data. They follow from a seed: an edit that is done again, such as when its document is
// saved, gives the same ones, and later edits find what it made.

export type NewId = () => string;

/** GUIDs in braces, always the same ones for a seed. */
export function seededIds(seed: string): NewId {
  const next = randomWords(hashed(seed));
  return () => {
    const digits = [next(), next(), next(), next()].map(word => word.toString(16).padStart(8, '0')).join('');
    const variant = ((Number.parseInt(digits[16]!, 16) & 3) | 8).toString(16);
    const parts = [
      digits.slice(0, 8),
      digits.slice(8, 12),
      `4${digits.slice(13, 16)}`,
      variant + digits.slice(17, 20),
      digits.slice(20),
    ];
    return `{${parts.join('-').toUpperCase()}}`;
  };
}

/** Always the same number for a text, below 2³². */
export const numberFor = (text: string): number => hashed(text)[0] >>> 0;

type Words = readonly [number, number, number, number];

/** The public-domain hash "cyrb128" over UTF-16 code units. */
function hashed(text: string): Words {
  const multiply = Math.imul;
  let [a, b, c, d]: [number, number, number, number] = [1779033703, 3144134277, 1013904242, 2773480762];
  for (let at = 0; at < text.length; at++) {
    const code = text.charCodeAt(at);
    a = b ^ multiply(a ^ code, 597399067);
    b = c ^ multiply(b ^ code, 2869860233);
    c = d ^ multiply(c ^ code, 951274213);
    d = a ^ multiply(d ^ code, 2716044179);
  }
  a = multiply(c ^ (a >>> 18), 597399067);
  b = multiply(d ^ (b >>> 22), 2869860233);
  c = multiply(a ^ (c >>> 17), 951274213);
  d = multiply(b ^ (d >>> 19), 2716044179);
  return [a ^ b ^ c ^ d, b ^ a, c ^ a, d ^ a];
}

/** The generator "sfc32": words of 32 bits. */
function randomWords([first, second, third, count]: Words): () => number {
  let [a, b, c, d] = [first, second, third, count];
  return () => {
    const word = (a + b + d) | 0;
    d = (d + 1) | 0;
    a = b ^ (b >>> 9);
    b = (c + (c << 3)) | 0;
    c = (c << 21) | (c >>> 11);
    c = (c + word) | 0;
    return word >>> 0;
  };
}
