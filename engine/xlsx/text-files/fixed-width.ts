// Text whose columns are parted by blanks alone. A character is what the eye sees: an emoji or an accented letter
// counts once.

const segments = new Intl.Segmenter();

const charactersOf = (line: string): readonly string[] =>
  /^[\x20-\x7e]*$/.test(line) ? line.split('') : Array.from(segments.segment(line), ({ segment }) => segment);

const linesOf = (text: string): readonly string[] => text.replace(/^\uFEFF/, '').split(/\r\n|\r|\n/);

const sampledLines = 100;

/** Where the columns of the first lines begin, as counts of the characters before them. */
export function proposeFixedWidthBreaks(text: string, lines = sampledLines): readonly number[] {
  const sampled = linesOf(text).slice(0, lines).map(charactersOf);
  const longest = Math.max(0, ...sampled.map(({ length }) => length));
  const isBlank = Array.from({ length: longest }, (_, at) =>
    sampled.every(line => (line[at] ?? ' ') === ' '),
  );
  const last = isBlank.lastIndexOf(false);
  return isBlank.flatMap((blank, at) => (at > 0 && blank && !isBlank[at - 1] && at < last ? [at] : []));
}

/** Rows of fields without the blanks around them; empty ones at a row's end are left out. */
export function fixedWidthRows(text: string, breaks: readonly number[]): readonly string[][] {
  const lines = linesOf(text);
  const kept = lines.at(-1) === '' ? lines.slice(0, -1) : lines;
  return kept.map(line => {
    const characters = charactersOf(line);
    const cuts = [0, ...breaks.filter(at => at > 0)];
    const fields = cuts.map((from, at) =>
      characters
        .slice(from, cuts[at + 1])
        .join('')
        .replace(/^ +| +$/g, ''),
    );
    while (fields.length > 1 && fields.at(-1) === '') fields.pop();
    return fields;
  });
}
