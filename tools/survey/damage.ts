// Damages documents at random, as broken disks, cut transfers and careless programs do.
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';

/** Numbers from 0 to 1, the same for each seed. */
export function randomFrom(seed: number): () => number {
  let state = seed;
  return () => {
    // `| 0` keeps the state within 32 bits, so that a seed gives the same row of numbers however
    // long it runs.
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    // `>>> 0` takes the sign away, and the division keeps the result below 1. Thus
    // `Math.floor(random() * n)` never reaches n and is a valid index.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

const odd = [
  '',
  '0',
  '-1',
  '1',
  '2147483648',
  '99999999999999999999',
  '1e308',
  'NaN',
  'true',
  'rId1',
  '../x',
  'ÿ&amp;',
];

type Damage = (text: string, random: () => number) => string;

const place = (text: string, random: () => number) => Math.floor(random() * text.length);

/** Another value for one of the attributes. */
const oddValue: Damage = (text, random) => {
  // The first attribute from here on is changed; behind the last one the text stays as it is.
  const from = place(text, random);
  const value = odd[Math.floor(random() * odd.length)]!;
  return text.slice(0, from) + text.slice(from).replace(/="[^"]*"/, `="${value}"`);
};

/** An element that has nothing in it, over and over. */
const repeated: Damage = (text, random) => {
  const from = place(text, random);
  // A power of ten from 1 to 100,000: a random 0.3 gives an exponent of 2, so 100 copies.
  const times = 10 ** Math.ceil(random() * 5);
  return text.slice(0, from) + text.slice(from).replace(/<[^<>/]+\/>/, each => each.repeat(times));
};

const cutShort: Damage = (text, random) => text.slice(0, place(text, random));

const lostPiece: Damage = (text, random) => {
  const from = place(text, random);
  return text.slice(0, from) + text.slice(from + Math.ceil(random() * 500));
};

/** Still well-formed, but without what the rest counts on. */
const lostElement: Damage = (text, random) => {
  const from = place(text, random);
  // Takes an element that holds no other element, or one that closes itself, so the tags around it
  // still match.
  return text.slice(0, from) + text.slice(from).replace(/<([\w:]+)(?: [^<>]*)?>[^<]*<\/\1>|<[^<>/]+\/>/, '');
};

const swappedNames: Damage = (text, random) => {
  const names = [...new Set(text.match(/<[\w:]+/g) ?? [])];
  const pick = () => names[Math.floor(random() * names.length)] ?? '<x';
  // The second name loses its `<` here, the first one in the expression below. Both may turn out
  // the same, and then nothing changes.
  const [from, to] = [pick(), pick().slice(1)];
  // The sign looked for after the name keeps `a:p` from matching the start of `a:pPr`.
  return text.replaceAll(new RegExp(`(</?)${from.slice(1)}(?=[\\s/>])`, 'g'), `$1${to}`);
};

/**
 * Repeats are weights: an odd value comes up three times in nine, a lost element twice.
 */
const damages = [
  oddValue,
  oddValue,
  oddValue,
  lostElement,
  lostElement,
  repeated,
  cutShort,
  lostPiece,
  swappedNames,
];

/** The document with one to four things wrong. */
export function damaged(file: Uint8Array, random: () => number): Uint8Array {
  // One in ten is harmed in the bytes of the package itself. The XOR is with 1 to 255, never 0, so
  // each hit changes its byte; the copy leaves the caller's file alone.
  if (random() < 0.1) {
    const bytes = file.slice();
    for (let times = 0; times < 5; times++)
      bytes[Math.floor(random() * bytes.length)] ^= 1 + Math.floor(random() * 255);
    return bytes;
  }
  const parts = unzipSync(file);
  for (let times = Math.ceil(random() * 4); times > 0; times--) {
    // Listed anew in each round, as the round before may have deleted a part.
    const names = Object.keys(parts).filter(name => /\.(?:xml|rels)$/.test(name));
    const name = names[Math.floor(random() * names.length)];
    if (name === undefined) break;
    if (random() < 0.1) delete parts[name];
    else {
      const damage = damages[Math.floor(random() * damages.length)]!;
      parts[name] = strToU8(damage(strFromU8(parts[name]!), random));
    }
  }
  return zipSync(parts, { level: 1 });
}
