// The pages that a person writes down, such as `1-3, 7`.

/** The pages that there are, in the order written: none past the last one. Nothing when a part can't be told. */
export function parsePageRange(text: string, count: number): number[] | undefined {
  const pages: number[] = [];
  let isEmpty = true;
  for (const part of text.split(/[,;]/).map(each => each.trim())) {
    if (part === '') continue;
    const [, first, dash, last] = /^(\d*)\s*([-–]?)\s*(\d*)$/.exec(part) ?? [];
    if (!first && !last) return undefined;
    const from = first ? Number(first) : 1;
    const to = last ? Number(last) : dash ? Math.max(count, from) : from;
    if (from < 1 || from > to) return undefined;
    isEmpty = false;
    for (let page = from; page <= Math.min(to, count); page++) pages.push(page);
  }
  return isEmpty ? undefined : pages;
}

/** The places, counted from 1, of the pages that people call by these numbers; those left out have none. */
export const pagesCalled = (written: readonly number[], numbers?: readonly number[]): readonly number[] =>
  numbers ? written.map(number => numbers.indexOf(number) + 1).filter(place => place > 0) : written;
