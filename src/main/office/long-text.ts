// What of a long document a model is told at once: all of it goes along with each of its further steps.

/** Of one answer, in letters. */
export const longestText = 300_000;
/** Of an edit's answer: what was read before is known. */
export const longestAfterEdit = 100_000;

export const lettersIn = (lines: readonly string[]): number =>
  lines.reduce((sum, line) => sum + line.length + 1, 0);

/** Of a presentation's lines, those with which its slides begin. */
const headings = (lines: readonly string[]): readonly number[] =>
  lines.flatMap((line, at) => (/^# Slide \d+ \(slideIndex \d+\)$/.test(line) ? [at] : []));

/** Whole slides from one on, as many as fit; with the first one comes what the presentation says of itself. */
export function slidesFrom(lines: readonly string[], from = 0, most = longestText): readonly string[] {
  const starts = headings(lines);
  if (from > 0 && from >= starts.length)
    throw new Error(`The presentation has only ${starts.length} slides.`);
  let [end, length] = [from, 0];
  for (; end < starts.length; end++) {
    length += lettersIn(lines.slice(starts[end], starts[end + 1]));
    if (length > most && end > from) break;
  }
  const shown = lines.slice(from === 0 ? 0 : starts[from], starts[end]);
  const more = starts.length - end;
  return more > 0 ? [...shown, `… ${more} more slides: read on with from ${end}.`] : shown;
}

/** The same lines; of a long presentation without what slides say that are as they were. */
export function changedSlidesOnly(
  lines: readonly string[],
  isChanged: (slideIndex: number) => boolean,
  most = longestAfterEdit,
): readonly string[] {
  if (lettersIn(lines) <= most) return lines;
  const starts = headings(lines);
  const slides = starts.flatMap((start, index) =>
    isChanged(index) ? lines.slice(start, starts[index + 1]) : `${lines[start]}: as before`,
  );
  return [...lines.slice(0, starts[0]), ...slides];
}
