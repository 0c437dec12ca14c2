// The cells that references of a chart name, and how they are written: 'Q1 data'!$A$2:$A$9.

export interface SheetArea {
  readonly sheet: string;
  readonly top: number;
  readonly left: number;
  readonly bottom: number;
  readonly right: number;
}

const corners = /^\$?([A-Za-z]{1,3})\$?(\d{1,7})(?::\$?([A-Za-z]{1,3})\$?(\d{1,7}))?$/;

const columnNumber = (letters: string) =>
  [...letters.toUpperCase()].reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0);

function columnLetters(column: number): string {
  const rest = Math.floor((column - 1) / 26);
  return (rest > 0 ? columnLetters(rest) : '') + String.fromCharCode(65 + ((column - 1) % 26));
}

/** The pieces of a union; signs within a quoted sheet name divide nothing. People also type semicolons. */
export const piecesOf = (reference: string): readonly string[] =>
  reference
    .trim()
    .replace(/^\(([\s\S]*)\)$/, '$1')
    .match(/(?:'(?:[^']|'')*'|[^,;'])+/g) ?? [];

/** Nothing for names, whole rows and columns, and whatever else is no plain area of a sheet. */
export function areasOf(reference: string): readonly SheetArea[] | undefined {
  const areas = piecesOf(reference).map(areaOf);
  return areas.length > 0 && areas.every(area => area !== undefined) ? areas : undefined;
}

function areaOf(text: string): SheetArea | undefined {
  const mark = text.lastIndexOf('!');
  const found = corners.exec(text.slice(mark + 1).trim());
  if (mark < 1 || !found) return undefined;
  const [, left, top, right = left, bottom = top] = found as unknown as [string, string, string];
  const [across, down] = [[left, right].map(columnNumber), [top, bottom].map(Number)];
  const sheet = text
    .slice(0, mark)
    .trim()
    .replace(/^'([\s\S]*)'$/, '$1')
    .replaceAll("''", "'");
  return {
    sheet,
    top: Math.min(...down),
    left: Math.min(...across),
    bottom: Math.max(...down),
    right: Math.max(...across),
  };
}

/** Names that could be taken for something else stand in quotes. */
const isPlain = (name: string) =>
  /^[A-Za-z_][\w.]*$/.test(name) && !/^(?:true|false|[a-z]{1,3}\d*|r\d*c\d*)$/i.test(name);

export function areaText({ sheet, top, left, bottom, right }: SheetArea): string {
  const name = isPlain(sheet) ? sheet : `'${sheet.replaceAll("'", "''")}'`;
  const cell = (row: number, column: number) => `$${columnLetters(column)}$${row}`;
  const end = top === bottom && left === right ? '' : `:${cell(bottom, right)}`;
  return `${name}!${cell(top, left)}${end}`;
}

/** As one reference: several areas stand in parentheses. */
export const unionText = (areas: readonly SheetArea[]): string =>
  areas.length === 1 ? areaText(areas[0]!) : `(${areas.map(areaText).join()})`;
