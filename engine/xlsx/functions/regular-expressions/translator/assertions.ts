// What a pattern may ask of a place between two characters.
import type { Accepts, Holds } from '#xlsx/functions/regular-expressions/engine/tree.ts';
import { shortClasses } from './characters.ts';
import { type Flags, fail, type PatternReader } from './reader.ts';

const [lineFeed, carriageReturn] = [10, 13];

/** Whether a character ends a line. */
export const endsLine =
  ({ R }: Flags): Accepts =>
  code =>
    code === lineFeed || (R && code === carriageReturn);

const insideLineEnd: Holds = (before, after) => before === carriageReturn && after === lineFeed;

export function lineStart(flags: Flags): Holds {
  if (!flags.m) return before => before === undefined;
  return (before, after) =>
    before === undefined || (endsLine(flags)(before) && !(flags.R && insideLineEnd(before, after)));
}

export function lineEnd(flags: Flags): Holds {
  if (!flags.m) return (_, after) => after === undefined;
  return (before, after) =>
    after === undefined || (endsLine(flags)(after) && !(flags.R && insideLineEnd(before, after)));
}

/** Of the places around words: tells of the characters before and after whether they belong to words. */
const wordPlaces: Readonly<Record<string, (before: boolean, after: boolean) => boolean>> = {
  b: (before, after) => before !== after,
  B: (before, after) => before === after,
  start: (before, after) => !before && after,
  end: (before, after) => before && !after,
  'start-half': before => !before,
  'end-half': (_, after) => !after,
};

function wordPlace(name: string, { u }: Flags): Holds {
  const holds = Object.hasOwn(wordPlaces, name) ? wordPlaces[name] : fail();
  const isWord = shortClasses[u ? 'unicode' : 'ascii'].w;
  const belongs = (code: number | undefined) => code !== undefined && isWord(code);
  return (before, after) => holds(belongs(before), belongs(after));
}

/** A name in braces behind "\b"; anything else in braces counts repetitions. */
function boundaryName(reader: PatternReader, flags: Flags): string | undefined {
  return reader.attempt(() => {
    if (!reader.take('{')) return undefined;
    if (reader.peek() === undefined) fail();
    reader.skipSpace(flags);
    if (!/^[a-z-]$/i.test(reader.peek() ?? '')) return undefined;
    const name = reader.until('}');
    return flags.x ? name.replace(/\s/g, '') : name;
  });
}

/** The assertion behind a backslash, or nothing when something else stands there. */
export function escapedAssertion(reader: PatternReader, flags: Flags): Holds | undefined {
  if (reader.take('A')) return before => before === undefined;
  if (reader.take('z')) return (_, after) => after === undefined;
  if (reader.take('B')) return wordPlace('B', flags);
  if (reader.take('<')) return wordPlace('start', flags);
  if (reader.take('>')) return wordPlace('end', flags);
  return reader.take('b') ? wordPlace(boundaryName(reader, flags) ?? 'b', flags) : undefined;
}
