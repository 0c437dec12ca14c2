// Carries a page's stored entries from one origin to another. The snippets run in the pages themselves.

type Entry = readonly [key: string, value: string];

/** Yields the page's entries as JSON. */
export const readStorageScript = 'JSON.stringify(Object.entries(localStorage))';

/** Stores what the page doesn't hold yet, and yields how many entries that were. */
export function writeStorageScript(entries: readonly unknown[]): string {
  // In a script, these two would end a line inside a text.
  const json = JSON.stringify(entries).replace(
    /[\u2028\u2029]/g,
    found => `\\u${found.charCodeAt(0).toString(16)}`,
  );
  return `(() => {
  let written = 0;
  for (const [key, value] of ${json}) {
    if (typeof key !== 'string' || typeof value !== 'string' || localStorage.getItem(key) !== null) continue;
    localStorage.setItem(key, value);
    written++;
  }
  return written;
})()`;
}

/** The pairs of texts in the answer of `readStorageScript`; nothing from any other input. */
export function parseStorageEntries(json: unknown): readonly Entry[] {
  if (typeof json !== 'string') return [];
  try {
    const entries: unknown = JSON.parse(json);
    return Array.isArray(entries) ? entries.filter(isEntry) : [];
  } catch {
    return [];
  }
}

const isEntry = (entry: unknown): entry is Entry =>
  Array.isArray(entry) && entry.length === 2 && entry.every(text => typeof text === 'string');
