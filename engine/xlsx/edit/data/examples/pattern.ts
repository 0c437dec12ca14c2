// How a text is put together from the fields beside it, told from examples: "A. Smith" is the first letter of the first
// word, a point, a blank, and the last word.

export interface Example {
  readonly fields: readonly string[];
  readonly text: string;
}

/** Gives the text for other fields; nothing where these lack a part of it. */
export type Pattern = (fields: readonly string[]) => string | undefined;

/** The simplest pattern that gives all examples; nothing where they have none in common. */
export function patternOf(examples: readonly Example[]): Pattern | undefined {
  // Most examples only confirm the first: those that don't are looked at together with it.
  const looked: Example[] = [];
  let next: Example | undefined = examples[0];
  while (next && looked.length < mostLooked) {
    looked.push(next);
    const pattern = simplest(looked);
    if (!pattern) return undefined;
    next = examples.find(({ fields, text }) => pattern(fields) !== text);
    if (!next) return pattern;
  }
  return undefined;
}

const mostLooked = 6;

interface Piece {
  readonly take: Pattern;
  /** Simple ones are meant more often. */
  readonly cost: number;
}

type Cut = readonly [take: (text: string) => string | undefined, cost: number];

/** What parts a text into words, numbers, or fields of its own. */
const parts: readonly (readonly [RegExp, number])[] = [
  [/[\p{L}\p{M}\p{N}'’]+/gu, 1],
  [/\d+/g, 1.05],
  [/[^,]+/g, 0.95],
  [/[^;]+/g, 0.95],
  [/[^-]+/g, 1.1],
  [/[^/\\]+/g, 1.1],
  [/[^@]+/g, 0.95],
  [/[^.]+/g, 1.1],
  [/[^:]+/g, 0.95],
  [/[^()]+/g, 0.95],
  [/\S+/g, 1.15],
];

const capitalized = (text: string) =>
  text.toLowerCase().replace(/(?<![\p{L}\p{M}\p{N}'’])\p{L}/gu, letter => letter.toUpperCase());

const cases: readonly (readonly [(text: string) => string, number])[] = [
  [text => text, 0],
  [text => text.toLowerCase(), 0.2],
  [text => text.toUpperCase(), 0.2],
  [capitalized, 0.2],
];

/** The whole text, its parts counted from both ends, all behind or before one, and so many letters of any of these. */
function cutsOf(text: string): readonly Cut[] {
  const whole: Cut[] = [[each => each.trim(), 0.9]];
  for (const [part, cost] of parts) {
    const count = [...text.matchAll(part)].length;
    if (count < 2 && text.match(part)?.[0] === text) continue;
    for (let at = 0; at < Math.min(count, 8); at++) {
      const found = (each: string, place: number) => [...each.matchAll(part)].at(place);
      const end = at - count;
      whole.push([each => found(each, at)?.[0].trim(), cost + at * 0.05]);
      whole.push([each => found(each, end)?.[0].trim(), cost + 0.02 - (end + 1) * 0.05]);
      const from = (each: string) => found(each, at)?.index;
      if (at > 0) whole.push([each => cutAt(each, from(each)), cost + 0.4 + at * 0.05]);
      const to = (each: string) => found(each, end)?.index;
      if (end === -1 && count > 1) whole.push([each => cutAt(each, to(each), 0), cost + 0.4]);
    }
  }
  const counts = Array.from({ length: Math.min(text.length, 6) }, (_, at) => at + 1);
  const short = whole.flatMap(([take, cost]): Cut[] =>
    counts.flatMap((count): Cut[] => [
      [each => letters(take(each), count, 0, count), cost + 0.5],
      [each => letters(take(each), count, -count), cost + 0.6],
    ]),
  );
  return [...whole, ...short, ...placesOf(text)];
}

/** Some of more letters than that. "Bob " are three letters of a name, not four of a text. */
function letters(text: string | undefined, count: number, from: number, to?: number): string | undefined {
  if (!text || text.length <= count) return undefined;
  const found = text.slice(from, to);
  return found === found.trim() ? found : undefined;
}

const cutAt = (text: string, at: number | undefined, from = at) =>
  at === undefined ? undefined : (from === 0 ? text.slice(0, at) : text.slice(at)).trim();

/** Codes are cut by places. */
function placesOf(text: string): readonly Cut[] {
  if (text.length > 24) return [];
  return Array.from(text).flatMap((_, from) =>
    Array.from({ length: text.length - from }, (_, more): Cut => {
      const to = from + more + 1;
      return [each => (each.length >= to ? each.slice(from, to) : undefined), more === 0 ? 3 : 2];
    }),
  );
}

/** Only those that occur in each example's text. */
function piecesOf(examples: readonly Example[]): readonly Piece[] {
  const [{ fields }] = examples as readonly [Example];
  return fields.flatMap((field, column) =>
    cutsOf(field).flatMap(([cut, cost]) =>
      cases.flatMap(([inCase, more]): readonly Piece[] => {
        const take = (each: readonly string[]) => {
          const found = cut(each[column] ?? '');
          return found ? inCase(found) : undefined;
        };
        const occurs = examples.every(each => {
          const found = take(each.fields);
          return found !== undefined && each.text.includes(found);
        });
        return occurs ? [{ take, cost: cost + more + column * 0.01 }] : [];
      }),
    ),
  );
}

interface Way {
  /** How far each example's text is put together. */
  readonly reached: readonly number[];
  readonly cost: number;
  readonly pieces: readonly (Piece | string)[];
}

/** One that is the same in all texts. */
const isLetter = (piece: Piece | string | undefined) =>
  typeof piece === 'string' && /[\p{L}\p{N}]/u.test(piece);

/** Goes through the texts of all examples at once, from piece to piece. */
function simplest(examples: readonly Example[]): Pattern | undefined {
  const texts = examples.map(({ text }) => text);
  const [first = ''] = texts;
  const pieces = piecesOf(examples).map(piece => ({
    piece,
    found: examples.map(({ fields }) => piece.take(fields)!),
  }));
  const ways = Array.from({ length: first.length + 1 }, () => new Map<string, Way>());
  const offer = (way: Way) => {
    const key = `${isLetter(way.pieces.at(-1))} ${way.reached.join()}`;
    const known = ways[way.reached[0]!]!.get(key);
    if (!known || known.cost > way.cost) ways[way.reached[0]!]!.set(key, way);
  };
  offer({ reached: texts.map(() => 0), cost: 0, pieces: [] });
  for (let at = 0; at < first.length; at++) {
    for (const { reached, cost, pieces: before } of ways[at]!.values()) {
      for (const { piece, found } of pieces) {
        if (!texts.every((text, each) => text.startsWith(found[each]!, reached[each]))) continue;
        const next = reached.map((from, each) => from + found[each]!.length);
        offer({ reached: next, cost: cost + piece.cost, pieces: [...before, piece] });
      }
      const sign = first[at]!;
      if (!texts.every((text, each) => text[reached[each]!] === sign)) continue;
      const own = isLetter(sign) ? (isLetter(before.at(-1)) ? 0.5 : 3) : 0.4;
      offer({ reached: reached.map(from => from + 1), cost: cost + own, pieces: [...before, sign] });
    }
  }
  const whole = [...ways.at(-1)!.values()].filter(({ reached }) =>
    reached.every((end, each) => end === texts[each]!.length),
  );
  const best = whole.sort((one, other) => one.cost - other.cost)[0];
  return best && isTold(best, first) ? joined(best.pieces) : undefined;
}

/** What is mostly the same everywhere, or made of single letters, has nothing to do with the fields. */
function isTold({ pieces }: Way, text: string): boolean {
  const fixed = pieces.filter(isLetter).length;
  const taken = pieces.filter(piece => typeof piece !== 'string');
  return taken.length > 0 && taken.every(({ cost }) => cost < 3) && text.length > fixed;
}

const joined =
  (pieces: readonly (Piece | string)[]): Pattern =>
  fields => {
    const found = pieces.map(piece => (typeof piece === 'string' ? piece : piece.take(fields)));
    return found.includes(undefined) ? undefined : found.join('');
  };
