// A formula names a workbook that isn't there, and the person chose another file for it.

/** What was typed, and what the file is called that was chosen. */
export type RenamedFile = readonly [typed: string, chosen: string];

/** The formula with the name of the file that was chosen; the folder that was typed before the old one goes. */
export function renamedFile(text: string, [typed, chosen]: RenamedFile): string {
  const old = typed.slice(Math.max(typed.lastIndexOf('/'), typed.lastIndexOf('\\')) + 1);
  const plain = old.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
  const inPrefix = new RegExp(
    `'?[^'"=,;(!]*\\[${plain}\\]([^'!]*)'?!|(?<![^'"=,;(!+*/^&<> -])'?${plain}'?!`,
    'gi',
  );
  return text.replace(inPrefix, (_, sheet = '') => `'[${chosen.replaceAll("'", "''")}]${sheet}'!`);
}
