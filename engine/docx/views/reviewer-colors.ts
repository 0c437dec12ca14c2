// The colors by which reviewers are told apart.

const REVIEWER_COLORS = [
  '#b5082e',
  '#2e74b5',
  '#5b2d90',
  '#387025',
  '#a64d00',
  '#1f6f8b',
  '#8f3f71',
  '#7a6a00',
] as const;

/**
 * Gives each reviewer a color: the current user the first, the others theirs in the order in which they appear.
 * Reviewers that turn up later get the next ones, and everybody keeps what they have.
 */
export function reviewerColors(names: Iterable<string>, currentUser = ''): (name: string) => string {
  const order = [...new Set([...(currentUser ? [currentUser] : []), ...names])];
  const places = new Map(order.map((name, index) => [name, index]));
  return name => {
    let place = places.get(name);
    if (place === undefined) places.set(name, (place = places.size));
    return REVIEWER_COLORS[place % REVIEWER_COLORS.length]!;
  };
}
