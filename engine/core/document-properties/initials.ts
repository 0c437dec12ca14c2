/** The letters that stand for the author of a comment. */
export const initialsOf = (name: string): string =>
  name
    .split(/[\s,.-]+/)
    .map(word => [...word][0] ?? '')
    .join('')
    .toUpperCase();
