// What can still be read of a damaged XML text.
import { MalformedXmlError } from './errors.ts';
import { END, START, XmlTokens } from './tokens.ts';
import { TreeReader } from './tree-reader.ts';

const strayAmpersand = /&(?!(?:#x[0-9a-f]+|#\d+|[a-z_][\w.-]*);)/gi;

/** The text up to where it can't be read, with all elements closed that are open there: well-formed in any case. */
export function readableXml(damaged: string): string {
  const text = damaged.replace(strayAmpersand, '&amp;');
  const { end, open } = readablePart(text);
  const closing = open.reverse().map(name => `</${name}>`);
  return end > 0 ? text.slice(0, end) + closing.join('') : '<empty/>';
}

/** How much of a text is XML. */
export const readableLength = (text: string): number => readablePart(text).end;

/** Where the text can't be read any longer, and the elements that are open there; 0 where none began. */
function readablePart(text: string): { readonly end: number; readonly open: string[] } {
  const tokens = new XmlTokens(text);
  const reader = new TreeReader(tokens, () => false);
  const open: string[] = [];
  let end = 0;
  let hasRoot = false;
  try {
    for (let kind = tokens.next(); kind; kind = tokens.next()) {
      reader.take(kind);
      if (reader.malformation !== undefined) break;
      if (kind === START) open.push(text.slice(tokens.start + 1, tokens.nameEnd));
      if (kind === END) open.pop();
      hasRoot ||= kind === START;
      end = tokens.end;
    }
  } catch (error) {
    if (!(error instanceof MalformedXmlError)) throw error;
  }
  return { end: hasRoot ? end : 0, open };
}
