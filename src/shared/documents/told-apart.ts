// Names of files in a list that shows nothing else of them.

interface NamedFile {
  readonly name: string;
  /** Nothing for what was never saved. */
  readonly path?: string | null | undefined;
}

/** Files of the same name bear their folder's, too, or else their whole path. */
export function toldApart(files: readonly NamedFile[]): readonly string[] {
  const named = files.map(({ name, path }) => {
    const folder = path?.split(/[/\\]/).at(-2);
    return { name, inFolder: folder ? `${name} – ${folder}` : name, path: path ?? name };
  });
  const isAlone = (label: 'name' | 'inFolder', text: string) =>
    named.filter(other => other[label] === text).length === 1;
  return named.map(({ name, inFolder, path }) => {
    if (isAlone('name', name)) return name;
    return isAlone('inFolder', inFolder) ? inFolder : path;
  });
}

const inWord = /[\p{L}\p{N}]/u;

/** How many letters two names begin with alike; a word that goes on differently counts from its beginning. */
export function sameStart(one: string, other: string): number {
  let at = 0;
  while (at < one.length && one[at] === other[at]) at++;
  const isCut = [one, other].some(name => inWord.test(name[at] ?? ''));
  while (isCut && at > 0 && inWord.test(one[at - 1]!)) at--;
  return at;
}
