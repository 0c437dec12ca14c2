// Names of a table's columns: each is there once, whatever its case.

/** The wanted name, with a number behind it where it is taken; "Column1" for none. Takes note of it in lower case. */
export function freeColumnName(wanted: string, taken: Set<string>): string {
  let name = wanted || 'Column1';
  for (let number = 2; taken.has(name.toLowerCase()); number++) name = (wanted || 'Column') + number;
  taken.add(name.toLowerCase());
  return name;
}

/** What a header cell's value gives as a name; nothing for an empty one. */
export function headerText(value: unknown): string {
  const text = typeof value === 'boolean' ? String(value).toUpperCase() : String(value ?? '');
  return text.trim() === '' ? '' : text;
}
