// What helps a person to call a worksheet function: its arguments, and what it gives.
import { tr } from '#types/tr.ts';
import { functionRecords } from '#xlsx/functions/registry.ts';

/** In alphabetical order; what only files write isn't among them. */
export const functionNames: readonly string[] = [...functionRecords.keys()]
  .filter(name => !name.startsWith('_'))
  .sort();

const namesIn = (args: string): readonly string[] => (args ? args.split(', ') : []);

/** The names of a function's arguments; nothing for a name that is no function. */
export const argumentsOf = (name: string): readonly string[] | undefined => {
  const args = functionRecords.get(name.toUpperCase())?.args;
  return args === undefined ? undefined : namesIn(args);
};

/** An argument may stand in brackets, and have a number. */
const argumentParts = /^(\[?)(.*?)(\d*)(\]?)$/;
const wordOf = (argument: string) => `${argumentParts.exec(argument)?.[2]} ¦argument`;

/** An argument's name as the person reads it. */
export const shownArgument = (argument: string): string =>
  argument.replace(argumentParts, (_, ...[before, , number, after]: string[]) =>
    [before, tr(wordOf(argument)), number, after].join(''),
  );

/** What is to be translated of them; letters such as x are the same everywhere. */
export const argumentWords: ReadonlySet<string> = new Set(
  [...functionRecords.values()]
    .flatMap(({ args }) => namesIn(args))
    .map(wordOf)
    .filter(word => /^\w\w/.test(word)),
);

/** Nothing for a name that is no function. */
export function purposeOf(name: string): string | undefined {
  const purpose = functionRecords.get(name.toUpperCase())?.purpose;
  return purpose && tr(purpose);
}
