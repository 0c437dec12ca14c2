// A command with its arguments, as people copy it from a server's description. No shell ever reads it.

/** Blanks part it, but not within quotes; all other signs stand for themselves. */
export const splitCommand = (line: string): readonly string[] =>
  (line.match(/(?:"[^"]*"?|'[^']*'?|[^\s"'])+/g) ?? []).map(part =>
    part.replace(/"([^"]*)"?|'([^']*)'?/g, (_, double, single) => double ?? single ?? ''),
  );

const quoted = (part: string): string => {
  if (part && !/[\s"']/.test(part)) return part;
  const pieces = part.split('"').map(piece => (piece ? `"${piece}"` : ''));
  return part ? pieces.join(`'"'`) : '""';
};

export const joinCommand = (parts: readonly string[]): string => parts.map(quoted).join(' ');

/** Lines of names and values, such as variables; the first sign parts them. */
export const pairsIn = (text: string, sign: string): Readonly<Record<string, string>> =>
  Object.fromEntries(
    text
      .split('\n')
      .map(line => [line.slice(0, Math.max(0, line.indexOf(sign))).trim(), valueBehind(line, sign)] as const)
      .filter(([name]) => name),
  );

const valueBehind = (line: string, sign: string) => line.slice(line.indexOf(sign) + sign.length).trim();

export const pairsText = (pairs: Readonly<Record<string, string>>, sign: string): string =>
  Object.entries(pairs)
    .map(([name, value]) => `${name}${sign}${value}`)
    .join('\n');
