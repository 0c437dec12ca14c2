// Lists as models write them, set as the rules of Markdown want them.

const entry = /^(\s*)([-*+•]|\d{1,9}[.)])(\s+)(?=\S)/;

const dated = /^((?:\s*[-*+•>]\s)*\s*\d{1,2})\.(?=\s+(\p{L}+)\s+\d{4}\b)/u;

/** Languages that write a day as "3. Januar 2027", which would begin a list. */
const languages = ['de', 'de-AT', 'da', 'nb', 'is', 'fi', 'et', 'lv', 'cs', 'sk', 'sl', 'hr'];
let months: ReadonlySet<string> | undefined;

const monthsOf = (language: string): readonly string[] => {
  const format = new Intl.DateTimeFormat(language, { day: 'numeric', month: 'long', timeZone: 'UTC' });
  return Array.from({ length: 12 }, (_, month) =>
    format
      .formatToParts(Date.UTC(2024, month))
      .find(({ type }) => type === 'month')!
      .value.toLowerCase(),
  );
};

const withPlainDate = (line: string): string =>
  line.replace(dated, (all, day: string, month: string) => {
    months ??= new Set(languages.flatMap(monthsOf));
    return months.has(month.toLowerCase()) ? `${day}\\.` : all;
  });

interface Level {
  /** Where its mark stood, and where its text stands now. */
  readonly from: number;
  readonly text: number;
}

/**
 * An entry that stands a little further in belongs to the one above, and "•" begins one, too; a date begins none. Each line
 * stays a line.
 */
export function evenLists(text: string): string {
  let open: Level[] = [];
  let moved = 0;
  let fence: string | undefined;
  return text
    .split('\n')
    .map(written => {
      const [, mark] = /^\s*(`{3,}|~{3,})/.exec(written) ?? [];
      if (fence !== undefined) {
        if (mark?.startsWith(fence) && written.trim() === mark) fence = undefined;
        return shifted(written, moved);
      }
      fence = mark;
      const line = withPlainDate(written);
      const [all, blanks, sign, gap] = entry.exec(line) ?? [];
      if (all === undefined) {
        if (/^\S/.test(line)) {
          open = [];
          moved = 0;
        }
        return shifted(line, moved);
      }
      const from = blanks!.replaceAll('\t', '    ').length;
      open = open.filter(level => level.from < from);
      const above = open.at(-1);
      if (above === undefined && from > 3) return line;
      const indent = above ? above.text : from;
      moved = indent - from;
      open.push({ from, text: indent + sign!.length + Math.min(gap!.length, 1) });
      return `${' '.repeat(indent)}${sign === '•' ? '-' : sign} ${line.slice(all.length)}`;
    })
    .join('\n');
}

/** Whatever belongs to an entry goes along with it. */
const shifted = (line: string, by: number): string =>
  by > 0 && /^\s+\S/.test(line) ? ' '.repeat(by) + line : line;
