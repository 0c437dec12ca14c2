// How many arguments a function takes, read from the list that people see while they type its call.
import type { ArgumentCounts } from './contract.ts';

const mostArguments = 255;

/** Such as 3 to 255 for "sum_range, criteria_range1, criteria1, …". */
export function argumentCounts(args: string): ArgumentCounts {
  const listed = args.split(/,\s*/).filter(argument => argument && !/^\[?…\]?$/.test(argument));
  const min = args
    .replace(/\[[^\]]*\]/g, '')
    .split(/,\s*/)
    .filter(argument => argument && argument !== '…').length;
  if (!args.includes('…')) return { min, max: listed.length };
  const repeated = repeatedAtEnd(listed);
  return { min, max: listed.length + Math.floor((mostArguments - listed.length) / repeated) * repeated };
}

/** How many of the last arguments come again together: those that share the last one's number. */
function repeatedAtEnd(listed: readonly string[]): number {
  const numberOf = (argument: string | undefined) => /\d+(?=\]?$)/.exec(argument ?? '')?.[0];
  const last = numberOf(listed.at(-1));
  let count = 1;
  while (last && numberOf(listed.at(-count - 1)) === last) count++;
  return count;
}
