// Tools that change workbooks at random try one seed after another, so that whatever they find comes again.

/** A whole number from 0 up to `below`, without it. */
export type Random = (below: number) => number;

export function randomFrom(seed: number): Random {
  let state = Math.imul(seed + 1, 0x9e3779b1);
  return below => {
    state = Math.imul(state ^ (state >>> 15), 0x2c1b3c6d) + 0x6d2b79f5;
    return ((state ^ (state >>> 13)) >>> 0) % below;
  };
}

export const oneOf = <Value>(random: Random, values: Readonly<Record<string, Value>>): [string, Value] =>
  Object.entries(values)[random(Object.keys(values).length)]!;

/** Tries as many seeds as the command line says, from its second number on, and ends the process with what was found. */
export function trySeeds(what: string, tried: (seed: number) => string | undefined): never {
  const [count = 300, begin = 0] = process.argv.slice(2).map(Number);
  let faulty = 0;
  for (let seed = begin; seed < begin + count; seed++) {
    const found = tried(seed);
    if (found === undefined) continue;
    faulty++;
    console.log(`${seed}: ${found}`);
  }
  console.log(`${count} ${what}, ${faulty} with a fault`);
  process.exit(faulty > 0 ? 1 : 0);
}
