// Edits as a hasty model sends them: without a field, with null in its place, or with something else than its number.
import { unzipSync } from 'fflate';

/** A record with one field changed, and the name of that field. */
interface Changed<Given> {
  readonly field: string;
  readonly record: Given;
}

/** The record once for each way to get one of its fields wrong. */
export const withOtherFields = <Given extends object>(record: Given): readonly Changed<Given>[] =>
  Object.entries(record).flatMap(([field, value]) =>
    [undefined, null, ...(typeof value === 'number' ? [value + 0.5, 'three'] : [])].map(other => ({
      field,
      record: { ...record, [field]: other },
    })),
  );

/**
 * What is wrong when such an edit answers with an error that doesn't tell which field is meant. `asked` runs it and gives
 * the saved file, where it was taken.
 */
export async function faultsOf(
  { field, record }: Changed<object>,
  asked: (record: object) => Uint8Array | Promise<Uint8Array>,
): Promise<readonly string[]> {
  const told = JSON.stringify(record, (_, value) => (value === undefined ? 'missing' : value)).slice(0, 300);
  try {
    return strayValues(await asked(record)).map(found => `${told}: ${found}`);
  } catch (error) {
    const { message } = error as Error;
    const isTold = !(error instanceof TypeError || error instanceof RangeError) && !/undefined/.test(message);
    return isTold || message.includes(field) ? [] : [`${told}: ${message}`];
  }
}

/** What gets into a file when a missing value is taken for a text, or a half number for a whole one. */
function strayValues(file: Uint8Array): readonly string[] {
  return Object.entries(unzipSync(file)).flatMap(([name, bytes]) => {
    if (!/\.(?:xml|rels)$/.test(name)) return [];
    const xml = new TextDecoder().decode(bytes);
    const found = [
      // Rules of diagrams may have “NaN” for a factor that they don’t need.
      ...xml.matchAll(/<(?!dgm:)[^>]+? [\w:]+="(?:undefined|null|NaN|-?Infinity|\[object Object\])"/g),
      ...xml.matchAll(/>(?:undefined|NaN|\[object Object\])</g),
      ...xml.matchAll(/<(?!w:format)(?:w|a|p):[^>]+? [\w:]+="-?\d+\.\d+"/g),
    ];
    return found.map(([text]) => `${name} ${text.slice(-120)}`);
  });
}
