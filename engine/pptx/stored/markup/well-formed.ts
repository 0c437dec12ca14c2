// Tells whether a part's markup can be read by other programs.
import { parseXml, strictPart } from '#core/xml/parse.ts';

/** What is wrong with the XML of a part's bytes first; nothing when it is sound. */
export function partXmlWellFormedError(bytes: Uint8Array): string | undefined {
  try {
    strictPart(parseXml(bytes), '');
    return undefined;
  } catch (error) {
    return (error as { reason?: string }).reason ?? String(error);
  }
}
