// Which line of a text became which while a person typed.

/**
 * For each typed line the one that it was before; nothing for new lines. Lines that are found nowhere were taken out. The
 * first line always goes on: what is typed before it becomes that line, and its own text a new one.
 */
export function earlierLines(
  before: readonly string[],
  typed: readonly string[],
): readonly (number | undefined)[] {
  const common = commonLengths(before, typed);
  const found: (number | undefined)[] = [];
  let from = 0;
  /** The lines between those that stayed are the same ones, as far as they go. */
  const pass = (fromEnd: number, typedEnd: number) => {
    while (found.length < typedEnd) found.push(from < fromEnd ? from++ : undefined);
    from = fromEnd;
  };
  for (let [one, other] = [0, 0]; one < before.length && other < typed.length; ) {
    const isPair = before[one] === typed[other] && common[one]![other]! > common[one + 1]![other + 1]!;
    if (isPair) {
      pass(one, other);
      found.push(from++);
      one++;
      other++;
    } else if (common[one + 1]![other]! >= common[one]![other + 1]!) one++;
    else other++;
  }
  pass(before.length, typed.length);
  const isBefore = found.length > 0 && before.length > 0 && found[0] !== 0;
  return isBefore ? typed.map((_, at) => (at < before.length ? at : undefined)) : found;
}

/** How many lines the rests of two texts have in common, from each pair of lines on. */
function commonLengths(one: readonly string[], other: readonly string[]): readonly (readonly number[])[] {
  const lengths = Array.from({ length: one.length + 1 }, () => new Array<number>(other.length + 1).fill(0));
  for (let i = one.length - 1; i >= 0; i--)
    for (let j = other.length - 1; j >= 0; j--)
      lengths[i]![j] =
        one[i] === other[j]
          ? lengths[i + 1]![j + 1]! + 1
          : Math.max(lengths[i + 1]![j]!, lengths[i]![j + 1]!);
  return lengths;
}
