// Texts as they come along from PDFs and terminals, with signs that XML has no place for.
import { unzipSync } from 'fflate';
import { SaxesParser } from 'saxes';

const signs = '\u0002\uFFFE\uD83D';

/** The record once for each text in it, which holds such signs then. */
export function withForbiddenSigns<Given>(record: Given): readonly Given[] {
  if (typeof record === 'string') return [`${record.slice(0, 1)}${signs}${record.slice(1)}` as Given];
  if (typeof record !== 'object' || record === null) return [];
  return Object.entries(record).flatMap(([key, value]) =>
    withForbiddenSigns(value).map(
      changed =>
        (Array.isArray(record) ? record.with(Number(key), changed) : { ...record, [key]: changed }) as Given,
    ),
  );
}

/** An edit is refused where what was changed isn't a text, but a name or a choice. */
export function isDone(edit: () => unknown): boolean {
  try {
    edit();
    return true;
  } catch {
    return false;
  }
}

/** What a reader of XML says against the parts of a file. */
export function malformedParts(file: Uint8Array): readonly string[] {
  const found: string[] = [];
  for (const [name, bytes] of Object.entries(unzipSync(file))) {
    if (!/\.(?:xml|rels)$/.test(name)) continue;
    const parser = new SaxesParser({ xmlns: true });
    parser.on('error', error => found.push(`${name}: ${error.message}`));
    parser.write(new TextDecoder().decode(bytes)).close();
  }
  return found;
}
