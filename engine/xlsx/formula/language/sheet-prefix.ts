// Sheet names before references: 'Q1 data'!A1, Jan:Mar!A1, [1]Rates!A1.

const apart = /^('(?:[^']|'')*'):('(?:[^']|'')*'|[^']+)$|^([^']+):('(?:[^']|'')*')$/;

/** Without its quotes, each doubled quote made one. */
export function unquote(text: string): string {
  return text.startsWith("'") && text.endsWith("'") && text.length > 1
    ? text.slice(1, -1).replaceAll("''", "'")
    : text;
}

/** Whether the prefix names a sheet of another workbook. */
export function isExternalPrefix(prefix: string): boolean {
  return /^'?\[/.test(prefix) || /^'[^']*\[/.test(prefix);
}

/** The sheets that a prefix names: none (another workbook), one, or the first and last of a span of tabs. */
export function prefixSheets(prefix: string): readonly string[] {
  if (isExternalPrefix(prefix)) return [];
  const ends = apart.exec(prefix);
  if (ends) return [unquote(ends[1] ?? ends[3]), unquote(ends[2] ?? ends[4])];
  const name = unquote(prefix);
  const colon = name.indexOf(':');
  return colon < 0 ? [name] : [name.slice(0, colon), name.slice(colon + 1)];
}
