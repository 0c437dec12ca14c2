// Some text files begin with a line such as `sep=;`, which tells what parts their fields and is none of their rows.

export interface MarkedText {
  /** That line with its end; nothing where there is none. */
  readonly line: string;
  readonly delimiter: string | undefined;
  readonly rows: string;
}

export function readSeparatorLine(text: string): MarkedText {
  const [line = '', delimiter] = /^"?sep=([^\r\n"])"?(?:\r\n?|\n|$)/i.exec(text) ?? [];
  return { line, delimiter, rows: text.slice(line.length) };
}
