// Field instructions cut into their words.

/** The field's name and arguments; a quoted argument is one token without its quotes, a switch one of its own. */
export const fieldTokens = (code: string): string[] =>
  Array.from(code.matchAll(token), ([, quoted, word]) => word ?? unquoted(quoted!));

// The switches of formats need no blanks around them: `MERGEFIELD Price\#0.00`.
const token = /"((?:[^"\\]|\\.|"")*)(?:"|$)|(\\[#@*]|(?:\\\\|(?!\\[#@*])[^\s"])+)/g;

/** A quoted text as it is meant. */
export const unquoted = (text: string): string => text.replace(/""/g, '"').replace(/\\(["\\])/g, '$1');

/** Where the tokens stand in the code, without their quotes. */
export const tokenPlaces = (code: string): readonly { readonly start: number; readonly end: number }[] =>
  Array.from(code.matchAll(token), ({ index, 0: whole, 1: quoted }) => {
    const start = quoted === undefined ? index : index + 1;
    return { start, end: start + (quoted ?? whole).length };
  });

/** The name in upper case and the tokens after it. */
export function fieldParts(code: string): { readonly name: string; readonly args: readonly string[] } {
  const [name = '', ...args] = fieldTokens(code);
  return { name: name.toUpperCase(), args };
}

const isSwitch = (token: string) => token.startsWith('\\');

/** The first token that is no switch. */
export const firstArgument = (args: readonly string[]): string | undefined =>
  args.find(each => !isSwitch(each));

/** The argument of a switch in an instruction, such as that of `\\o` by the letter "o". */
export const argument = (code: string, letter: string): string | undefined =>
  switchArgument(fieldTokens(code), letter);

/** Whether a switch stands there, in either case. */
export const hasSwitch = (args: readonly string[], name: string): boolean =>
  args.some(each => each.toLowerCase() === `\\${name}`);

/** The token behind a switch, given as its letter or sign. */
export function switchArgument(args: readonly string[], name: string): string | undefined {
  const at = args.findIndex(each => each.toLowerCase() === `\\${name}`);
  return at < 0 ? undefined : args[at + 1];
}

/** The switches of an instruction but those of these letters, each with its argument and a blank before it. */
export const otherSwitches = (code: string, letters: string): string =>
  Array.from(code.matchAll(/\\([a-z])(?:\s+(?:"(?:[^"\\]|\\.|"")*"|[^\s"\\]+))?/gi))
    .filter(([, letter]) => !letters.includes(letter!.toLowerCase()))
    .map(([whole]) => ` ${whole}`)
    .join('');

/** The bookmark that a REF or PAGEREF field names. */
export function referenceTarget(code: string): string | undefined {
  const found = /^\s*([a-z]+)\s*(?:"((?:[^"]|"")*)"|([^\s\\]+))/i.exec(code);
  if (!found || !['REF', 'PAGEREF'].includes(found[1]!.toUpperCase())) return undefined;
  return (found[2]?.replace(/""/g, '"') ?? found[3]!).trim() || undefined;
}

/** What a letter's question (ASK) or SET says under a name that references use like a bookmark's. */
export function namedText(code: string): { readonly name: string; readonly text: string } | undefined {
  const { name, args } = /^\s*(?:ASK|SET)\s/i.test(code) ? fieldParts(code) : none;
  const [named, said = ''] = args;
  if (named === undefined) return undefined;
  return { name: named, text: name === 'SET' ? said : (switchArgument(args, 'd') ?? '') };
}

const none = { name: '', args: [] as readonly string[] };
