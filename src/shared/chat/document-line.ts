// A message that is sent beside a document ends with a line that names it.

const line = /\s*(?:^|\n)Open document: ("[^\n]*")\s*$/;

export const withDocument = (text: string, path: string): string =>
  `${text}\n\nOpen document: ${JSON.stringify(path)}`;

/** Stands for the path of a new document: no tool reaches it, and the project may have another one of that name. */
export const unsavedDocument = (name: string): string => `not saved yet/${name}`;

export const withoutDocument = (text: string): string => text.replace(line, '');

export function documentOf(text: string): string | undefined {
  const found = line.exec(text);
  if (!found) return undefined;
  try {
    return JSON.parse(found[1]!) as string;
  } catch {
    return undefined;
  }
}
