// Lists as models write them, set as the rules of Markdown want them.

const entry = /^(\s*)([-*+•]|\d{1,9}[.)])(\s+)(?=\S)/;

interface Level {
  /** Where its mark stood, and where its text stands now. */
  readonly from: number;
  readonly text: number;
}

/**
 * An entry that stands a little further in belongs to the one above, and "•" begins one, too. Each line stays a line.
 */
export function evenLists(text: string): string {
  let open: Level[] = [];
  let moved = 0;
  let fence: string | undefined;
  return text
    .split('\n')
    .map(line => {
      const [, mark] = /^\s*(`{3,}|~{3,})/.exec(line) ?? [];
      if (fence !== undefined) {
        if (mark?.startsWith(fence) && line.trim() === mark) fence = undefined;
        return shifted(line, moved);
      }
      fence = mark;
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
