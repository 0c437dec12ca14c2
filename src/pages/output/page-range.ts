// The pages that a person writes down, such as `1-3, 7`.

/** Page numbers in the order written; nothing when a part can't be told or names a page that there isn't. */
export function parsePageRange(text: string, count: number): number[] | undefined {
  const pages: number[] = [];
  for (const part of text.split(/[,;]/).map(each => each.trim())) {
    if (part === '') continue;
    const [, first, dash, last] = /^(\d*)\s*([-–]?)\s*(\d*)$/.exec(part) ?? [];
    if (!first && !last) return undefined;
    const from = first ? Number(first) : 1;
    const to = last ? Number(last) : dash ? count : from;
    if (from < 1 || to > count || from > to) return undefined;
    for (let page = from; page <= to; page++) pages.push(page);
  }
  return pages.length ? pages : undefined;
}
